#include <gtest/gtest.h>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controls/UIButton.h"
#include "platform/UIKit/Dialogs/UIActionSheet.h"
#include "platform/UIKit/Dialogs/UIPopoverController.h"
#include "platform/UIKit/Text/UITextField.h"
#include "tests/Finger.h"

namespace {

// Records the calls that popovers and action sheets make to their delegates.
class ChoiceListener : public NSObject, public UIPopoverControllerDelegate, public UIActionSheetDelegate {
  OBJECT(ChoiceListener, NSObject)
  bool popoverControllerShouldDismissPopover(const Ref<UIPopoverController>&) override {
    calls += "may it go? ";
    return allowsDismissal;
  }
  void popoverControllerDidDismissPopover(const Ref<UIPopoverController>&) override { calls += "gone "; }
  void willPresentActionSheet(const Ref<UIActionSheet>&) override { calls += "comes "; }
  void actionSheetClickedButtonAtIndex(const Ref<UIActionSheet>&, int64_t index) override {
    calls += "pressed " + std::to_string(index) + " ";
  }
  void actionSheetDidDismissWithButtonIndex(const Ref<UIActionSheet>& sheet, int64_t index) override {
    calls += (sheet->visible() ? "still there " : "gone ") + std::to_string(index) + " ";
  }
  std::string takeCalls() { return std::exchange(calls, {}); }
  std::string calls;
  bool allowsDismissal = true;
};
IMPLEMENT(ChoiceListener)

class RecordingController : public UIViewController {
  OBJECT(RecordingController, UIViewController)
  void viewWillAppear(bool animated) override {
    UIViewController::viewWillAppear(animated), calls += "comes ";
    if (onAppear) onAppear();
  }
  void viewDidAppear(bool animated) override { UIViewController::viewDidAppear(animated), calls += "here "; }
  void viewWillDisappear(bool animated) override { UIViewController::viewWillDisappear(animated), calls += "leaves "; }
  void viewDidDisappear(bool animated) override { UIViewController::viewDidDisappear(animated), calls += "gone "; }
  std::string calls;
  std::function<void()> onAppear;
};
IMPLEMENT(RecordingController)

TEST(PopoverPlaces, FitTheAvailableSpaceAndPointToTheMiddle) {
  constexpr CGRect availableRect{{8, 8}, {752, 1008}};
  constexpr uint64_t any = UIPopoverArrowDirectionAny, upOrDown = 3;
  const struct {
    CGRect target;
    CGSize size;
    uint64_t permitted;
    UIPopoverArrowDirection arrow;
    CGRect panel;
    CGPoint tip;
  } cases[] = {
      {{{300, 100}, {100, 40}}, {320, 400}, any, UIPopoverArrowDirectionUp, {{190, 152}, {320, 400}}, {350, 140}},
      {{{300, 900}, {100, 40}}, {320, 400}, any, UIPopoverArrowDirectionDown, {{190, 488}, {320, 400}}, {350, 900}},
      {{{0, 100}, {20, 40}}, {320, 400}, upOrDown, UIPopoverArrowDirectionUp, {{8, 152}, {320, 400}}, {33, 140}},
      {{{10, 200}, {40, 600}}, {320, 400}, any, UIPopoverArrowDirectionLeft, {{62, 300}, {320, 400}}, {50, 500}},
      {{{0, 300}, {768, 200}}, {320, 1100}, any, UIPopoverArrowDirectionUp, {{224, 512}, {320, 504}}, {384, 500}},
      {{{0, 0}, {768, 1024}}, {320, 400}, any, UIPopoverArrowDirectionNone, {{224, 312}, {320, 400}}, {}},
      {{{300, 100}, {100, 40}}, {320, 400}, 0, UIPopoverArrowDirectionNone, {{190, 8}, {320, 400}}, {}},
  };
  for (auto& c : cases) {
    auto found = PopoverPosition::findBest(c.target, c.size, availableRect, c.permitted);
    EXPECT_EQ(found.arrow, c.arrow) << &c - cases;
    EXPECT_EQ(found.panel, c.panel) << &c - cases;
    EXPECT_EQ(found.tip, c.tip) << &c - cases;
  }
}

class Popovers : public testing::Test, protected Screen {
 protected:
  Popovers() {
    DeviceProfile::current().orientation = UIInterfaceOrientationPortrait;
    window->setFrame(UIScreen::mainScreen()->bounds());
    window->addSubview(source);
    content->setContentSizeForViewInPopover({300, 200});
    popover->setDelegate(listener);
  }
  ~Popovers() override { DeviceProfile::current() = DeviceProfile::tablet(); }
  void show() {
    popover->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(source->bounds(), source,
                                                                          UIPopoverArrowDirectionAny, true);
    clock.step(1);
  }
  CGRect contentFrame() { return content->view()->convertRectToView(content->view()->bounds(), window); }

  Ref<UIView> source = make<UIView>(CGRectMake(300, 100, 100, 40));
  Ref<RecordingController> content = make<RecordingController>();
  Ref<UIPopoverController> popover = make<UIPopoverController>(content);
  Ref<ChoiceListener> listener = make<ChoiceListener>();
};

TEST_F(Popovers, CloseWhenSomethingOutsideIsTouched) {
  show();
  EXPECT_EQ(content->calls, "comes here ");
  finger.tap({350, 200});
  EXPECT_EQ(listener->takeCalls(), "") << "a touch inside must not close the popover";
  listener->allowsDismissal = false;
  finger.tap({20, 900});
  clock.step(1);
  EXPECT_EQ(listener->takeCalls(), "may it go? ");
  EXPECT_TRUE(popover->popoverVisible());

  listener->allowsDismissal = true;
  finger.tap({20, 900});
  finger.tapAgain();
  clock.step(1);
  EXPECT_EQ(listener->takeCalls(), "may it go? gone ");
  EXPECT_EQ(content->calls, "comes here leaves gone ");

  show();
  popover->dismissPopoverAnimated(true);
  show();  // while it is still disappearing
  EXPECT_TRUE(popover->popoverVisible());
  EXPECT_EQ(contentFrame().size, CGSizeMake(300, 200));
  popover->dismissPopoverAnimated(false);
  EXPECT_EQ(listener->takeCalls(), "") << "the delegate isn't called if the program closes the popover";
  EXPECT_FALSE(content->view()->window());
}

TEST_F(Popovers, PassTouchesOnAsSoonAsTheyClose) {
  auto button = make<UIButton>(CGRectMake(10, 800, 100, 30));
  window->addSubview(button);
  show();
  finger.tap({20, 810});
  clock.step(0.1);
  finger.down({20, 810});
  EXPECT_FALSE(button->isTracking()) << "the second tap of a double tap must be ignored";
  finger.up();
  finger.down({100, 810});
  EXPECT_TRUE(button->isTracking());
  finger.up();
  clock.step(1);
}

// The content may close its popover while it appears, for example because there is nothing to choose from.
TEST_F(Popovers, MayBeClosedWhileTheirContentAppears) {
  content->onAppear = [&] { popover->dismissPopoverAnimated(true); };
  show();
  EXPECT_FALSE(popover->popoverVisible());
  EXPECT_FALSE(content->view()->window());
  EXPECT_TRUE(content->calls.ends_with("leaves gone ")) << content->calls;
  content->onAppear = nullptr;
  show();
  EXPECT_TRUE(popover->popoverVisible() && content->view()->window());
  popover->dismissPopoverAnimated(false);
}

TEST_F(Popovers, PassTouchesToPassthroughViews) {
  auto field = make<UITextField>(CGRectMake(10, 800, 100, 30));
  window->addSubview(field);
  popover->setPassthroughViews(arrayOf(field));
  show();
  finger.tap({20, 810});
  EXPECT_TRUE(field->isEditing());
  EXPECT_TRUE(popover->popoverVisible());
  popover->dismissPopoverAnimated(false);
}

TEST_F(Popovers, AdaptToTheirContentSourceAndKeyboard) {
  show();
  EXPECT_EQ(contentFrame(), CGRectMake(200, 152, 300, 200));
  content->setContentSizeForViewInPopover({400, 300});
  clock.step(1);
  EXPECT_EQ(contentFrame(), CGRectMake(150, 152, 400, 300));
  source->setFrame(CGRectMake(300, 900, 200, 40));
  clock.step(1);
  EXPECT_EQ(CGRectGetMaxY(contentFrame()), 900 - 12);
  EXPECT_EQ(CGRectGetMidX(contentFrame()), 400);

  auto field = make<UITextField>(CGRectMake(0, 0, 100, 30));
  content->view()->addSubview(field);
  field->becomeFirstResponder();
  clock.step(1);
  EXPECT_LE(CGRectGetMaxY(contentFrame()), 1024 - 264) << "above the keyboard";

  Weak<UIPopoverController> openPopover = std::exchange(popover, nullptr);
  clock.step(1);
  ASSERT_TRUE(openPopover) << "a visible popover needs no owner";
  source->removeFromSuperview();
  window->setFrame(CGRectMake(0, 0, 1024, 768));  // this also updates the popover's position
  clock.step(1);
  EXPECT_FALSE(openPopover) << "the popover must close when its source is removed";
  EXPECT_FALSE(field->window());
}

TEST_F(Popovers, FollowABarItemWhoseViewIsReplaced) {
  auto page = make<UIViewController>();
  auto item = make<UIBarButtonItem>("More", UIBarButtonItemStylePlain, Object(), Selector());
  page->navigationItem()->setRightBarButtonItem(item);
  window->setRootViewController(make<UINavigationController>(page));
  clock.step(1);
  popover->presentPopoverFromBarButtonItemPermittedArrowDirectionsAnimated(item, UIPopoverArrowDirectionAny, true);
  item->setTitle("Everything");  // the bar creates a new view for the item
  clock.step(1);
  EXPECT_TRUE(popover->popoverVisible());
  EXPECT_EQ(popover->popoverArrowDirection(), UIPopoverArrowDirectionUp);
  page->navigationItem()->setRightBarButtonItem(nullptr);
  clock.step(1);
  EXPECT_FALSE(popover->popoverVisible());
  window->setRootViewController(nullptr);
}

class Choices : public Popovers, public testing::WithParamInterface<bool> {
 protected:
  Choices() {
    if (!GetParam()) DeviceProfile::current() = DeviceProfile::phone();
    window->setFrame(UIScreen::mainScreen()->bounds());
    sheet->setDelegate(listener);
    for (auto title : {"Play", "Delete", "Cancel"}) sheet->addButtonWithTitle(title);
    sheet->setDestructiveButtonIndex(1);
    sheet->setCancelButtonIndex(2);
  }
  void choose() {
    sheet->showFromRectInViewAnimated(source->bounds(), source, true);
    clock.step(1);
  }
  Ref<UIActionSheet> sheet = make<UIActionSheet>();
};
INSTANTIATE_TEST_SUITE_P(Devices, Choices, testing::Bool(),
                         [](auto& device) { return device.param ? "Tablet" : "Phone"; });

TEST_P(Choices, ReportThePressedButton) {
  choose();
  tapButton("Delete");
  finger.tapAgain();
  clock.step(1);
  EXPECT_EQ(listener->takeCalls(), "comes pressed 1 gone 1 ");

  choose();
  finger.tap({5, 5});
  finger.tapAgain();
  clock.step(1);
  EXPECT_EQ(listener->takeCalls(), "comes pressed 2 gone 2 ") << "a tap outside must cancel";

  auto field = make<UITextField>(CGRectMake(0, 0, 100, 30));
  window->addSubview(field);
  field->becomeFirstResponder();
  choose();
  type("x");
  press(KeyInput::Key::Escape);
  clock.step(1);
  EXPECT_EQ(listener->takeCalls(), "comes pressed 2 gone 2 ") << "Escape must cancel";
  EXPECT_EQ(field->text()->utf8(), "") << "the field is behind the action sheet";

  choose();
  press(KeyInput::Key::Return);
  clock.step(1);
  EXPECT_EQ(listener->takeCalls(), GetParam() ? "comes " : "comes pressed 2 gone 2 ")
      << "Return must press Cancel only on a phone, where it is bold";
  press(KeyInput::Key::Escape);
  clock.step(1);
  listener->takeCalls();

  choose();
  sheet->dismissWithClickedButtonIndexAnimated(0, false);
  EXPECT_EQ(listener->takeCalls(), "comes gone 0 ");

  choose();
  Weak<UIActionSheet> openSheet = std::exchange(sheet, nullptr);
  ASSERT_TRUE(openSheet) << "a visible action sheet needs no owner";
  tapButton("Play");
  clock.step(1);
  EXPECT_FALSE(openSheet);
}

TEST_P(Choices, IgnoreTheSecondTapWhileTheyAppear) {
  window->addSubview(source);
  finger.tap({5, 5});
  sheet->showFromRectInViewAnimated(source->bounds(), source, true);
  clock.step(0.15);
  auto button = sheet->buttonAtIndex(0);
  auto hasFullyAppeared = [&] {
    for (Ref<UIView> v = button; v; v = v->superview())
      if (auto visibleLayer = v->layer()->presentationLayer();
          visibleLayer->opacity() < 1 || visibleLayer->position() != v->center())
        return false;
    return true;
  };
  EXPECT_FALSE(hasFullyAppeared());
  finger.tapAgain();
  clock.step(1);
  EXPECT_TRUE(hasFullyAppeared());
  EXPECT_EQ(listener->takeCalls(), "comes ");
  sheet->dismissWithClickedButtonIndexAnimated(0, false);
}

TEST_P(Choices, CanBeScrolledToTheLastButton) {
  for (int i = 0; i < 40; ++i) sheet->addButtonWithTitle("Another");
  sheet->addButtonWithTitle("Last");
  choose();
  auto list = sheet->buttonAtIndex(0)->superview();
  auto middle = list->superview()->convertPointToView(list->center(), window);
  for (int i = 0; i < 12; ++i) {
    finger.drag(middle, {middle.x, middle.y - 200}, 0.1);
    clock.step(3);
  }
  tapButton("Last");
  clock.step(1);
  EXPECT_EQ(listener->takeCalls(), "comes pressed 43 gone 43 ");
}

}  // namespace
