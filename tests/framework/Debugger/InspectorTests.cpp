// Operates the inspector of a screen by touches. Checks what it shows, and that the screen is unchanged when it closes.
#include "framework/Classes/Debugger/Public/QWInlineDebuggerController.h"
#include "framework/Classes/Debugger/Public/UIView+QWViewController.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/QWConfiguration.h"
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWPopoverController.h"
#include "platform/UIKit/Controllers/UITabBarController.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "tests/framework/UI/Containers/Screens.h"

namespace {

// Registers itself as the target of its own touch-up event, so taps counts the touches that really
// arrive. OPERATION makes count reachable by the name "count", which both this registration and
// the gesture recognizer in BlocksTouchesOnTheScreen need.
class CountingButton : public UIButton {
  OBJECT(CountingButton, UIButton)
  void init(CGRect frame) override {
    super::init(frame);
    addTargetActionForControlEvents(this, "count", UIControlEventTouchUpInside);
  }
  void count() { ++taps; }
  OPERATION("count", count)
  int taps = 0;
};
IMPLEMENT(CountingButton)

template <class T>
Ref<T> addedSubview(const Ref<UIView>& parent, CGRect frame) {
  // The new view goes in front of the subviews that parent already has, so where frames overlap,
  // the order of calls decides which view is on top.
  auto view = make<T>(frame);
  parent->addSubview(view);
  return view;
}
// The button has no target and no action, because the tests compare nothing but its title in the
// bar.
Ref<UIBarButtonItem> button(const char* title) {
  return make<UIBarButtonItem>(title, UIBarButtonItemStylePlain, nullptr, Selector());
}

// The members first and second are created before the constructor's body runs, so both controllers
// already exist when the inspector is enabled. The configuration is a shared instance, so the
// destructor has to turn the setting off again, or it would leak into later tests.
class Inspecting : public ContainerTest {
 protected:
  Inspecting() { configuration()->setInlineDebuggerEnabled(true); }
  ~Inspecting() override { configuration()->setInlineDebuggerEnabled(false); }
  static Ref<QWConfiguration> configuration() { return sharedInstance<QWConfiguration>(); }

  // Switches the inspector over by a double tap on the navigation bar: one call opens it and the
  // next closes it. A test must therefore know the current state before it calls this.
  void tapBarTwice() {
    screen.clock.step(2);  // so the next tap isn't counted together with earlier ones
    screen.finger.tap({160, 40});
    screen.finger.tapAgain();
    settle();
  }
  // Lets time pass first, so that two calls at the same point are two single taps and not a double
  // tap.
  void tap(CGPoint at) {
    screen.clock.step(2);
    screen.finger.tap(at);
    settle();
  }
  // Asks the inspector of first, even if another screen is on top. Tests that inspect second or a
  // container have to go to that controller themselves.
  Ref<UIView> markedView() const { return first->inlineDebuggerController()->debuggingView(); }
  // Compares with 1 instead of accepting any nonzero value, so it also checks that a state set to
  // another number is stored as 1.
  bool isInspected() const { return first->inlineDebuggerController()->state() == 1; }

  Ref<QWViewController> first = child("First"), second = child("Second");
};

TEST_F(Inspecting, OnlyWorksWhenEnabled) {
  configuration()->setInlineDebuggerEnabled(false);
  show(first);
  navigation->pushViewControllerAnimated(second, false);
  tapBarTwice();
  EXPECT_FALSE(second->inlineDebuggerController()->state());

  // The screen is already visible at this point and isn't shown again, so the setting must take
  // effect on a bar that is in use.
  configuration()->setInlineDebuggerEnabled(true);
  tapBarTwice();
  EXPECT_TRUE(second->inlineDebuggerController()->state());
  EXPECT_FALSE(isInspected()) << "the first screen is covered";
  // Turning the setting off must end a running inspection and also take the recognizer off the
  // bar, where it would otherwise keep receiving taps.
  configuration()->setInlineDebuggerEnabled(false);
  EXPECT_FALSE(second->inlineDebuggerController()->state());
  EXPECT_EQ(navigation->navigationBar()->gestureRecognizers()->count(), 0u);
}

// A navigation item holds a single right button and a list of right buttons independently of each
// other. The inspector replaces both, so it has to bring both back when it closes.
TEST_F(Inspecting, ReplacesAndRestoresTheButtonsOfTheBar) {
  auto item = first->navigationItem();
  item->setRightBarButtonItem(button("Single"));
  auto save = button("Save");
  item->setRightBarButtonItems(arrayOf(save));
  show(first);
  tapBarTwice();
  EXPECT_EQ(barOf(*first), "First: Inspector");
  // The bar shows "Inspector" although the single button is empty, so the screen's own single
  // button can't come through while the inspector is open.
  EXPECT_FALSE(item->rightBarButtonItem());
  EXPECT_EQ(buttonOnSide(*item, QWBarSide::Left)->title()->utf8(), "Documents");
  tapBarTwice();
  EXPECT_EQ(barOf(*first), "First: Save");
  // The list must be null again as it was before, not an empty array.
  EXPECT_FALSE(item->leftBarButtonItems());
  // Removing the list uncovers the single button. If the inspector had restored no more than the
  // visible "Save", nothing would be left to show here.
  item->setRightBarButtonItems(nullptr);
  EXPECT_EQ(barOf(*first), "First: Single");
}

TEST_F(Inspecting, RestoresButtonsThatTheScreenHasChangedMeanwhile) {
  // Gives the right button a text colour, so that applying the style has a visible effect: a
  // styled button gets a UIButton as its custom view, which is checked on edit below.
  QWStyleManager::defaultManager()->loadContentOfFile(
      folder.write("a.style",
                   "{'QWViewController':{'navigationController':{'navigationBar':{'rightBarButtonItem':"
                   "{'defaultTextColor':'0xFF0000'}}}}}"));
  first->setRightButton(button("Save"));
  show(first);
  tapBarTwice();
  auto edit = button("Edit");
  // A button set during the inspection must not push the inspector's button off the bar, but it
  // must replace "Save" as the one that returns on closing.
  first->setRightButton(edit);
  first->applyStyleForNavigation();  // as turning the device does
  EXPECT_EQ(barOf(*first), "First: Inspector");
  tapBarTwice();
  EXPECT_EQ(barOf(*first), "First: Edit");
  ASSERT_TRUE(is<UIButton>(edit->customView())) << "the style must also apply to the new button";
  tapBarTwice();
  // Hiding the back button concerns the screen's own bar. The inspector's "Documents" button still
  // has to appear on the left, and after closing, the left side is empty even though a left button
  // was set meanwhile.
  first->navigationItem()->setHidesBackButton(true);
  first->setLeftButton(button("Back"));
  first->applyStyleForNavigation();
  EXPECT_EQ(buttonOnSide(*first->navigationItem(), QWBarSide::Left)->title()->utf8(), "Documents");
  tapBarTwice();
  EXPECT_FALSE(buttonOnSide(*first->navigationItem(), QWBarSide::Left));
}

// Follows the inspection through a push, a pop and a move into a container. Whenever its screen
// leaves the top, the inspection must end and return the buttons, and the bar must never collect a
// second recognizer.
TEST_F(Inspecting, EndsWithTheScreen) {
  first->setRightButton(button("Save"));
  show(first);
  tapBarTwice();
  navigation->pushViewControllerAnimated(second, true);
  settle();
  // The buttons of first are back although it is covered now, so they are right when it returns.
  EXPECT_EQ(barOf(*first), "First: Save");
  tapBarTwice();
  EXPECT_TRUE(second->inlineDebuggerController()->state());
  navigation->popViewControllerAnimated(true);
  settle();
  // The double tap switches over, so the inspector being open afterwards also proves that it was
  // closed after the pop.
  tapBarTwice();
  EXPECT_TRUE(isInspected());
  EXPECT_FALSE(second->inlineDebuggerController()->state());

  // No disappearance comes before this call. It must neither end the inspection nor add another
  // recognizer to the bar, which would make a double tap open and close the inspector at once.
  first->viewWillAppear(false);  // called again, as after a swipe back that was cancelled
  EXPECT_TRUE(isInspected());
  EXPECT_EQ(navigation->navigationBar()->gestureRecognizers()->count(), 1u);
  // As a child, first no longer sits directly in the navigation controller, so the container's
  // inspector takes over the bar. The count stays at 1 because the recognizer of first has to go
  // when that of the container comes.
  auto container = make<QWContainerViewController>(arrayOf(first));
  navigation->setViewControllers(arrayOf(container));
  settle();
  EXPECT_FALSE(isInspected());
  EXPECT_EQ(barOf(*container), "First: Save");
  EXPECT_EQ(navigation->navigationBar()->gestureRecognizers()->count(), 1u);
  tapBarTwice();
  EXPECT_EQ(barOf(*container), "First: Inspector");
  // Taking the inspector away while it is open must close it first, or its buttons and its
  // recognizer would remain on the bar with nothing to handle them.
  container->setInlineDebuggerController(nullptr);
  EXPECT_EQ(barOf(*container), "First: Save");
  EXPECT_EQ(navigation->navigationBar()->gestureRecognizers()->count(), 0u);
}

TEST_F(Inspecting, StartsAndEndsWhenItsStateIsSet) {
  first->setRightButton(button("Save"));
  show(first);
  auto state = make<QWProperty>(first->inlineDebuggerController(), "state");  // set like on the inspector's own page
  // Any nonzero number opens the inspector, and 7 is stored as 1. Setting the property has the
  // same effects as the double tap, including the buttons and the first marked view, which is the
  // view of the screen.
  state->setValue(box(7));
  EXPECT_TRUE(isInspected());
  EXPECT_EQ(barOf(*first), "First: Inspector");
  EXPECT_EQ(markedView(), first->view());
  state->setValue(box(0));
  EXPECT_EQ(barOf(*first), "First: Save");
  state->setValue(box(1));
  // An inspection that was started by setting the state can be ended by touch.
  tapBarTwice();
  EXPECT_FALSE(isInspected());
  EXPECT_EQ(barOf(*first), "First: Save");
}

TEST_F(Inspecting, BlocksTouchesOnTheScreen) {
  show(first);
  // This button covers y from 100 to 150 and the scroll view y from 200 to 400, so the taps of
  // tapAll at 120 and 300 each hit a different button.
  auto topButton = addedSubview<CountingButton>(first->view(), CGRectMake(0, 100, 100, 50));
  auto scrollView = addedSubview<UIScrollView>(first->view(), CGRectMake(0, 200, 320, 200));
  scrollView->setContentSize({320, 1000});
  auto innerButton = addedSubview<CountingButton>(scrollView, CGRectMake(0, 0, 320, 900));
  auto tapAll = [&] {
    for (CGFloat y : {120, 300}) tap({50, y});
    return topButton->taps + innerButton->taps;
  };
  EXPECT_EQ(tapAll(), 2);
  // Adds a second way to raise topButton's count: the recognizer sits on the view of the screen,
  // so it would also react to taps beside the button. The inspector must hold back recognizers as
  // well as controls.
  auto recognizer = make<UITapGestureRecognizer>(topButton, "count");
  first->view()->addGestureRecognizer(recognizer);
  tapBarTwice();
  // The sum stays at 2 from before the inspection. The taps have marked views instead, and
  // innerButton is the marked one because tapAll taps at 300 last.
  EXPECT_EQ(tapAll(), 2);
  EXPECT_EQ(markedView(), innerButton);
  // Scrolling still works during the inspection. The finger moves 100 points, and the check asks
  // for just over 50 because a scroll view may use up part of the way to recognize the drag.
  screen.finger.drag({50, 350}, {50, 250});
  settle();
  EXPECT_GT(scrollView->contentOffset().y, 50);
  // Covers topButton and arrives after the inspection has begun, so blocking can't rest on a list
  // of views made at the start.
  auto addedButton = addedSubview<CountingButton>(first->view(), CGRectMake(0, 100, 100, 50));
  tap({50, 120});
  EXPECT_EQ(addedButton->taps, 0);
  EXPECT_EQ(markedView(), addedButton);

  configuration()->setInlineDebuggerEnabled(false);  // the marked view stays marked
  addedButton->removeFromSuperview();
  // With the recognizer and the covering button gone, each of the two taps reaches exactly one
  // button, which raises the sum from 2 to 4.
  first->view()->removeGestureRecognizer(recognizer);
  EXPECT_EQ(tapAll(), 4);
}

TEST_F(Inspecting, MarksTheViewsUnderTheFingerInTurn) {
  show(first);
  auto below = addedSubview<UIView>(first->view(), CGRectMake(100, 100, 200, 200));
  auto above = addedSubview<UIView>(first->view(), CGRectMake(100, 100, 100, 200));
  // Lies in front of the other two but is fully transparent, so it is passed over and never
  // expected as the marked view.
  addedSubview<UIView>(first->view(), CGRectMake(100, 100, 200, 200))->setAlpha(0);
  auto faint = addedSubview<UIView>(first->view(), CGRectMake(0, 300, 50, 50));
  // UIKit ignores views with an alpha below 0.01 in hit tests, so this is the faintest value at
  // which a view can still be found.
  faint->setAlpha(0.01);
  tapBarTwice();
  EXPECT_EQ(markedView(), first->view());
  CGPoint sharedPoint{150, 200};
  // Repeated taps on one point go from the front view to the one behind it and then start again at
  // the front. The view of the screen contains the point too, but isn't part of the turn as long
  // as other views are there.
  for (auto& expected : {above, below, above}) {
    tap(sharedPoint);
    EXPECT_EQ(markedView(), expected);
  }
  tap({20, 320});
  EXPECT_EQ(markedView(), faint);
  // Nothing but the view of the screen lies at this point, so a second tap has no other view to go
  // to and keeps the mark.
  for (int i = 0; i < 2; ++i) {
    tap({20, 200});
    EXPECT_EQ(markedView(), first->view());
  }

  // While the finger moves, the front view under it is marked, without taking turns. At x = 150
  // that is above, and at x = 250 it is below, because above ends at x = 200.
  screen.finger.down(sharedPoint);
  screen.clock.step(1);
  screen.finger.move({150, 210});
  EXPECT_EQ(markedView(), above);
  screen.finger.move({250, 200});
  EXPECT_EQ(markedView(), below);
  screen.finger.move({250, 10});  // as far out of the screen's view as possible
  screen.finger.move({250, 600});
  EXPECT_TRUE(markedView());
  screen.finger.up();
  // The turn starts at the front again after a drag.
  tap(sharedPoint);
  EXPECT_EQ(markedView(), above);
}

// The caption holds the class and the frame in the coordinates of the superview. It must follow
// later changes of the frame without another tap.
TEST_F(Inspecting, DescribesTheMarkedView) {
  show(first);
  auto view = addedSubview<UIScrollView>(first->view(), CGRectMake(10, 100, 200, 200));
  tapBarTwice();
  tap({50, 150});
  auto caption = first->inlineDebuggerController()->highlightLabel();
  EXPECT_EQ(caption->text()->utf8(), "UIScrollView\n{{10, 100}, {200, 200}}");
  view->setFrame(CGRectMake(10, 90, 200.5, 200));
  EXPECT_EQ(caption->text()->utf8(), "UIScrollView\n{{10, 90}, {200.5, 200}}");
  // Converting to a null view gives window coordinates, in which the bar's lower edge can be
  // compared.
  auto captionFrame = caption->convertRectToView(caption->bounds(), nullptr);
  EXPECT_GE(captionFrame.origin.y, 44) << "the bar mustn't cover the caption";
  // The caption is centred on the screen and not on the marked view, whose own centre is at 10 +
  // 200.5 / 2 = 110.25.
  EXPECT_EQ(CGRectGetMidX(captionFrame), 160);
  tapBarTwice();
  // The caption must leave the view tree on closing, and the marked view must not keep any subview
  // that was added for marking.
  EXPECT_FALSE(caption->superview());
  EXPECT_EQ(view->subviews()->count(), 0u);
}

TEST_F(Inspecting, OpensAPageForTheMarkedView) {
  show(first);
  tapBarTwice();
  screen.tapButton("Inspector");
  settle();
  auto presented = as<UINavigationController>(navigation->presentedViewController());
  ASSERT_TRUE(presented);
  // Nothing has been tapped since the inspector opened, so the page describes the view of the
  // screen, named by its class and address.
  EXPECT_TRUE(equal(presented->topViewController()->title(), format("UIView <%p>", first->view().root())));
  screen.tapButton("Done");
  settle();
  EXPECT_FALSE(navigation->presentedViewController());
  if (!isInspected()) tapBarTwice();  // the page has covered the screen
  screen.tapButton("Documents");
  settle();
  ASSERT_TRUE(navigation->presentedViewController());
  screen.tapButton("Done");
  settle();
  EXPECT_FALSE(navigation->presentedViewController());
}

TEST_F(Inspecting, FindsTheControllerOfAView) {
  auto container = make<QWContainerViewController>(arrayOf(first));
  auto tabs = make<UITabBarController>();
  auto other = child("Other tab");
  tabs->setViewControllers(arrayOf(make<UINavigationController>(Ref<UIViewController>(container)), other));
  screen.window->setRootViewController(tabs);
  settle();
  // Both views are the first subviews of their parents, which gives the last two indexes of the
  // path checked below.
  auto inner = addedSubview<UIView>(addedSubview<UIView>(first->view(), CGRect()), CGRect());
  EXPECT_EQ(findParentActivity(inner), first);
  EXPECT_EQ(findParentActivity(container->containerView()), container);
  EXPECT_FALSE(findParentActivity(make<UIView>()));
  // Asking a controller for its view would load it. The search must therefore skip controllers
  // whose view isn't loaded, or inspecting would change the app.
  EXPECT_FALSE(other->isViewLoaded());
  // The path lists the index of the view in each superview, starting below the window. The window
  // itself has an empty path, and the root view has "0".
  auto path = computeMetricsPath(inner)->utf8();
  EXPECT_EQ(path.substr(path.size() - 4), "/0/0");
  EXPECT_EQ(computeMetricsPath(screen.window)->utf8(), "");
  EXPECT_EQ(computeMetricsPath(tabs->view())->utf8(), "0");

  // The popover shows second outside the tab and navigation controllers, so a search through their
  // children alone wouldn't find it.
  auto popover = make<QWPopoverController>(second, CGSize{100, 100});
  popover->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(CGRectMake(0, 0, 10, 10), first->view(),
                                                                        UIPopoverArrowDirectionAny, false);
  EXPECT_EQ(findParentActivity(second->view()), second);
  popover->dismissPopoverAnimated(false);
  settle();
}

}  // namespace
