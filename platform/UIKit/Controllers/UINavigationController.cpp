#include "platform/UIKit/Controllers/UINavigationController.h"

#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Controllers/BackSwipe.h"
#include "platform/UIKit/Controllers/ChildExchange.h"
#include "platform/UIKit/Controllers/UITabBarController.h"
#include "platform/UIKit/Views/ListOf.h"

IMPLEMENT(UINavigationController)

// The controller's view. It contains the top screen, with the bars in front.
class NavigationView : public UIView {
  OBJECT(NavigationView, UIView)
  void layoutSubviews() override {
    UIView::layoutSubviews();
    if (auto navigation = controller.get()) navigation->layOutWithPendingAnimation();
  }
  Weak<UINavigationController> controller;
};
IMPLEMENT(NavigationView)

UINavigationController::UINavigationController() { stack_ = make<NSArray>(); }
void UINavigationController::init(const String& nibName, const Ref<NSBundle>& bundle) {
  UIViewController::init(nibName, bundle);
  auto bounds = UIScreen::mainScreen()->bounds();
  bar_ = make<UINavigationBar>(CGRectMake(0, 0, bounds.size.width, 44));
  bar_->setDelegate(this);
  toolbar_ = make<UIToolbar>(CGRectMake(0, bounds.size.height - 44, bounds.size.width, 44));
  toolbar_->setHidden(true);
  swipeRecognizer_ = make<BackSwipe>(this, "handleBackSwipe", [self = Weak<UINavigationController>(this)] {
    auto navigation = self.get();
    return navigation && navigation->canSwipeBack();
  });
}
void UINavigationController::init(const Ref<UIViewController>& rootViewController) {
  super::init();
  if (rootViewController) pushViewControllerAnimated(rootViewController, false);
}

void UINavigationController::loadView() {
  auto view = make<NavigationView>(UIScreen::mainScreen()->bounds());
  view->controller = this;
  view->setClipsToBounds(true);
  view->setBackgroundColor(UIColor::whiteColor());
  view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  view->addSubview(toolbar_);
  view->addSubview(bar_);
  view->addGestureRecognizer(swipeRecognizer_);
  setView(view);
}
void UINavigationController::viewWillAppear(bool animated) {
  UIViewController::viewWillAppear(animated);
  insertScreenView();
}

// ---- the stack

Array UINavigationController::viewControllers() const { return stack_; }
void UINavigationController::setViewControllers(Array controllers) { setViewControllersAnimated(controllers, false); }
void UINavigationController::setViewControllersAnimated(const Array& controllers, bool animated) {
  showStack(listOf<UIViewController>(controllers), animated);
}
Ref<UIViewController> UINavigationController::topViewController() const {
  return as<UIViewController>(stack_->lastObject());
}
Ref<UIViewController> UINavigationController::visibleViewController() const {
  auto presented = presentedViewController();
  return presented ? presented : topViewController();
}

Ref<UITabBarItem> UINavigationController::tabBarItem() const {
  auto ownItem = UIViewController::tabBarItem();
  auto root = as<UIViewController>(stack_->firstObject());
  return root && !ownItem->title() && !ownItem->image() ? root->tabBarItem() : ownItem;
}

void UINavigationController::pushViewControllerAnimated(const Ref<UIViewController>& controller, bool animated) {
  exchangeable<&UINavigationController::pushViewControllerAnimated>(
      *this,
      [&](const Ref<UIViewController>& controller, bool animated) {
        putSwipedScreenBack();
        if (!controller || stack_->indexOfObjectIdenticalTo(controller) != NSNotFound)
          return assertionFailure("can't push: the controller is missing or already on the stack");
        showStack(stack_->arrayByAddingObject(controller), animated);
      },
      controller, animated);
}
Ref<UIViewController> UINavigationController::popViewControllerAnimated(bool animated) {
  return exchangeable<&UINavigationController::popViewControllerAnimated>(
      *this,
      [&](bool animated) -> Ref<UIViewController> {
        cancelSwipeBack();
        if (stack_->count() < 2) return {};
        auto popped = topViewController();
        showStack(stack_->subarrayWithRange({0, stack_->count() - 1}), animated);
        return popped;
      },
      animated);
}
Array UINavigationController::popToViewControllerAnimated(const Ref<UIViewController>& controller, bool animated) {
  return exchangeable<&UINavigationController::popToViewControllerAnimated>(
      *this,
      [&](const Ref<UIViewController>& controller, bool animated) -> Array {
        cancelSwipeBack();
        auto index = stack_->indexOfObjectIdenticalTo(controller);
        if (index == NSNotFound) {
          assertionFailure("can't pop: the controller isn't on the stack");
          return {};
        }
        if (index + 1 == stack_->count()) return {};
        auto popped = stack_->subarrayWithRange({index + 1, stack_->count() - index - 1});
        showStack(stack_->subarrayWithRange({0, index + 1}), animated);
        return popped;
      },
      controller, animated);
}
Array UINavigationController::popToRootViewControllerAnimated(bool animated) {
  return exchangeable<&UINavigationController::popToRootViewControllerAnimated>(
      *this,
      [&](bool animated) -> Array {
        cancelSwipeBack();
        if (stack_->count() < 2) return {};
        auto popped = stack_->subarrayWithRange({1, stack_->count() - 1});
        showStack(stack_->subarrayWithRange({0, 1}), animated);
        return popped;
      },
      animated);
}
bool UINavigationController::navigationBarShouldPopItem(Bar, Item) {
  popViewControllerAnimated(true);
  return false;  // the pop has updated the bar already
}

// While the next screen covers a screen, the covered one moves to the left by this fraction of the width.
static constexpr CGFloat coveredOffset = 0.3;
// Returns the offset from which a covered screen slides back, as a fraction of the width. A screen that is still moving
// continues from its current offset.
static CGFloat offsetBeforeReturn(const Ref<UIViewController>& screen) {
  auto view = screen && screen->isViewLoaded() ? screen->view() : nullptr;
  if (!view || !view->window()) return -coveredOffset;
  auto width = view->superview()->bounds().size.width;
  return std::clamp(view->layer()->presentationLayer()->position().x / width - 0.5, -coveredOffset, 0.0);
}

void UINavigationController::showStack(const Array& stack, bool animated) {
  auto returnOffset = offsetBeforeReturn(as<UIViewController>(stack->lastObject()));
  transition_.finish();
  auto added = without(stack, stack_), removed = without(stack_, stack);
  for (auto& c : removed) as<UIViewController>(c)->willMoveToParentViewController(nullptr);
  for (auto& c : added) addChildViewController(as<UIViewController>(c));
  auto previousRoot = stack_->firstObject();
  change("viewControllers", [&] { stack_ = stack; });
  if (auto tabs = previousRoot != stack_->firstObject() ? tabBarController() : nullptr) tabs->updateTabs();

  auto top = topViewController();
  bool moves = animated && hasAppeared();
  if (!swipedScreen_ || swipedScreen_->finish) updateBarItems(moves);  // a swipe updates the bars at its end

  auto updateParents = [self = Ref<UINavigationController>(this), added, removed] {
    for (auto& c : without(removed, self->stack_))  // it may be on the stack again, or have a new parent
      if (auto controller = as<UIViewController>(c); controller->parentViewController() == self)
        controller->removeFromParentViewController();
    for (auto& c : added) as<UIViewController>(c)->didMoveToParentViewController(self);
  };
  bool isForward = !top || added->indexOfObjectIdenticalTo(top) != NSNotFound;
  CGFloat startOffset = isForward ? 1 : returnOffset;
  transition_.runWhenIdle([=, self = Ref<UINavigationController>(this)] {
    self->replaceShownScreen(top, startOffset, moves, updateParents);
  });
}

void UINavigationController::updateBarItems(bool animated) {
  std::vector<Object> items;
  for (auto& c : stack_) items.push_back(as<UIViewController>(c)->navigationItem());
  bar_->setItemsAnimated(make<NSArray>(std::move(items)), animated);
  auto top = topViewController();
  toolbar_->setItemsAnimated(top ? top->toolbarItems() : Array(), animated);
}

// Slides in the new top screen: from the right after a push, from behind the previous one after a pop. `startOffset` is
// its first offset, as a fraction of the width. After a swipe back, the new screen is already in place, so only the
// previous one moves.
void UINavigationController::replaceShownScreen(const Ref<UIViewController>& to, CGFloat startOffset, bool animated,
                                                const ScreenChange::Step& then) {
  transition_.finish();
  animated = animated && hasAppeared();  // the controller may have been covered since the call
  auto from = std::exchange(shown_, to);
  if (from == to) return then();
  auto delegate = this->delegate();
  if (delegate && to) delegate->navigationControllerWillShowViewControllerAnimated(this, to, animated);

  CGFloat width = isViewLoaded() ? view()->bounds().size.width : 0;
  auto shift = [](const Ref<UIViewController>& screen, CGFloat by) {
    if (screen) screen->view()->setCenter({screen->view()->center().x + by, screen->view()->center().y});
  };
  bool isForward = startOffset > 0;
  bool isSwiped = swipedScreen_ && !swipedScreen_->finish;
  auto placeViews = [&] {
    insertScreenView();
    if (animated && from && to && !isForward) view()->insertSubviewBelowSubview(to->view(), from->view());
  };
  auto moveToStart = [&] {
    if (!animated || isSwiped) return;
    if (to && !isForward) to->view()->layer()->removeAnimationForKey("position");
    shift(to, width * startOffset);
  };
  auto animate = [&] {
    if (!animated) return;
    shift(to, -width * startOffset);
    bool isSlidingIn = from && from->view()->layer()->animationForKey("position");  // it continues behind the new one
    shift(from, !isForward ? width : isSlidingIn ? 0 : -width * coveredOffset);
  };
  auto completion = [self = Ref<UINavigationController>(this), to, delegate, animated, then] {
    then();
    if (delegate && to && !to->isTransitioningOut())
      delegate->navigationControllerDidShowViewControllerAnimated(self, to, animated);
  };
  ChildExchange exchange{.container = this,
                         .from = {from},
                         .to = {to},
                         .animated = animated,
                         .placeViews = placeViews,
                         .moveToStart = moveToStart,
                         .animate = animate,
                         .completion = completion};
  if (isSwiped)
    exchange.runTransition = [swiped = swipedScreen_](const ScreenChange::Step& finish) { swiped->finish = finish; };
  exchange.run(transition_);
}

// ---- layout

void UINavigationController::insertScreenView() {
  auto top = shown_;
  if (!top || !isViewLoaded()) return;
  auto shownView = top->view();
  if (shownView->superview() == view() || top != shown_) return;  // loading the view may have pushed another screen
  shownView->setFrame(setBarInsetsAndReturnFrame(*top));
  view()->insertSubviewBelowSubview(shownView, toolbar_);
  if (top != shown_) shownView->removeFromSuperview();  // viewWillAppear may have pushed another screen, too
}

CGRect UINavigationController::setBarInsetsAndReturnFrame(UIViewController& controller) const {
  auto bounds = view()->bounds();
  auto edges = controller.edgesForExtendedLayout();
  CGFloat top = barHidden_ ? 0 : bar_->sizeThatFits(bounds.size).height;
  CGFloat bottom = toolbarHidden_ ? 0 : toolbar_->sizeThatFits(bounds.size).height;
  bool underBar = (edges & UIRectEdgeTop) && bar_->translucent();
  bool underToolbar = (edges & UIRectEdgeBottom) && toolbar_->translucent();
  controller.setBarInsets({underBar ? top : 0, 0, underToolbar ? bottom : 0, 0});
  return UIEdgeInsetsInsetRect(bounds, {underBar ? 0 : top, 0, underToolbar ? 0 : bottom, 0});
}
void UINavigationController::layOutBarsAndScreen() {
  auto size = view()->bounds().size;
  auto barSize = bar_->sizeThatFits(size), toolbarSize = toolbar_->sizeThatFits(size);
  bar_->setFrame({{0, barHidden_ ? -barSize.height : 0}, barSize});
  toolbar_->setFrame({{0, size.height - (toolbarHidden_ ? 0 : toolbarSize.height)}, toolbarSize});
  insertScreenView();
  if (auto top = shown_) top->view()->setFrame(setBarInsetsAndReturnFrame(*top));
}

// ---- the bars

Ref<UINavigationBar> UINavigationController::navigationBar() const { return bar_; }
Ref<UIToolbar> UINavigationController::toolbar() const { return toolbar_; }
bool UINavigationController::navigationBarHidden() const { return barHidden_; }
void UINavigationController::setNavigationBarHidden(bool hidden) { setNavigationBarHiddenAnimated(hidden, false); }
void UINavigationController::setNavigationBarHiddenAnimated(bool hidden, bool animated) {
  setBarHidden(barHidden_, "navigationBarHidden", bar_, hidden, animated);
}
bool UINavigationController::toolbarHidden() const { return toolbarHidden_; }
void UINavigationController::setToolbarHidden(bool hidden) {
  exchangeable<&UINavigationController::setToolbarHidden>(
      *this, [&](bool hidden) { setBarHidden(toolbarHidden_, "toolbarHidden", toolbar_, hidden, false); }, hidden);
}
void UINavigationController::setToolbarHiddenAnimated(bool hidden, bool animated) {
  exchangeable<&UINavigationController::setToolbarHiddenAnimated>(
      *this,
      [&](bool hidden, bool animated) { setBarHidden(toolbarHidden_, "toolbarHidden", toolbar_, hidden, animated); },
      hidden, animated);
}
// The bars only move in the next layout. A screen may hide a bar and show it again before that, and then the bar stays
// where it is.
void UINavigationController::setBarHidden(bool& state, const char* key, const Ref<UIView>& bar, bool hidden,
                                          bool animated) {
  if (state == hidden) return;
  change(key, [&] { state = hidden; });
  bool moves = animated && isViewLoaded() && view()->window();
  if (!hidden || !moves) bar->setHidden(hidden);
  animatesNextLayout_ |= moves;
  if (isViewLoaded()) view()->setNeedsLayout();
}
void UINavigationController::layOutWithPendingAnimation() {
  if (!std::exchange(animatesNextLayout_, false)) return layOutBarsAndScreen();
  UIView::animateWithDurationAnimationsCompletion(
      ScreenChange::duration,
      [&] {
        layOutBarsAndScreen();
        if (shown_) shown_->view()->layoutIfNeeded();  // the screen's content moves with the bars
      },
      [self = Ref<UINavigationController>(this)](bool) {
        auto updateHidden = [](const Ref<UIView>& bar, bool hidden) {
          if (!bar->layer()->animationForKey("position")) bar->setHidden(hidden);  // otherwise the bar is moving again
        };
        updateHidden(self->bar_, self->barHidden_);
        updateHidden(self->toolbar_, self->toolbarHidden_);
      });
}
