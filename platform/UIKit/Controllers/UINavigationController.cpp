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

// The controller's own view: the screens lie in it, and the bars over them.
class NavigationView : public UIView {
  OBJECT(NavigationView, UIView)
  void layoutSubviews() override {
    UIView::layoutSubviews();
    if (auto shown = controller.get()) shown->layOut();
  }
  Weak<UINavigationController> controller;
};
IMPLEMENT(NavigationView)

UINavigationController::UINavigationController() { stack_ = make<NSArray>(); }
void UINavigationController::init(const String& nibName, const Ref<NSBundle>& bundle) {
  UIViewController::init(nibName, bundle);
  auto room = UIScreen::mainScreen()->bounds();
  bar_ = make<UINavigationBar>(CGRectMake(0, 0, room.size.width, 44));
  bar_->setDelegate(this);
  toolbar_ = make<UIToolbar>(CGRectMake(0, room.size.height - 44, room.size.width, 44));
  toolbar_->setHidden(true);
  swipe_ = make<BackSwipe>(this, "followFinger", [self = Weak<UINavigationController>(this)] {
    auto known = self.get();
    return known && known->mayBePulled();
  });
}
void UINavigationController::init(const Ref<UIViewController>& rootViewController) {
  init();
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
  view->addGestureRecognizer(swipe_);
  setView(view);
}
void UINavigationController::viewWillAppear(bool animated) {
  UIViewController::viewWillAppear(animated);
  placeTop();
}

// ---- the stack

Array UINavigationController::viewControllers() const { return stack_; }
void UINavigationController::setViewControllers(Array controllers) { setViewControllersAnimated(controllers, false); }
void UINavigationController::setViewControllersAnimated(const Array& controllers, bool animated) {
  show(listOf<UIViewController>(controllers), animated);
}
Ref<UIViewController> UINavigationController::topViewController() const {
  return as<UIViewController>(stack_->lastObject());
}
Ref<UIViewController> UINavigationController::visibleViewController() const {
  auto presented = presentedViewController();
  return presented ? presented : topViewController();
}

Ref<UITabBarItem> UINavigationController::tabBarItem() const {
  auto own = UIViewController::tabBarItem();
  auto root = as<UIViewController>(stack_->firstObject());
  return root && !own->title() && !own->image() ? root->tabBarItem() : own;
}

void UINavigationController::pushViewControllerAnimated(const Ref<UIViewController>& controller, bool animated) {
  exchangeable<&UINavigationController::pushViewControllerAnimated>(
      *this,
      [&](const Ref<UIViewController>& controller, bool animated) {
        comeBack();
        if (!controller || stack_->indexOfObjectIdenticalTo(controller) != NSNotFound)
          return assertionFailure("a controller is pushed that is missing, or already on the stack");
        show(stack_->arrayByAddingObject(controller), animated);
      },
      controller, animated);
}
Ref<UIViewController> UINavigationController::popViewControllerAnimated(bool animated) {
  return exchangeable<&UINavigationController::popViewControllerAnimated>(
      *this,
      [&](bool animated) -> Ref<UIViewController> {
        takeBack();
        if (stack_->count() < 2) return {};
        auto popped = topViewController();
        show(stack_->subarrayWithRange({0, stack_->count() - 1}), animated);
        return popped;
      },
      animated);
}
Array UINavigationController::popToViewControllerAnimated(const Ref<UIViewController>& controller, bool animated) {
  return exchangeable<&UINavigationController::popToViewControllerAnimated>(
      *this,
      [&](const Ref<UIViewController>& controller, bool animated) -> Array {
        takeBack();
        auto place = stack_->indexOfObjectIdenticalTo(controller);
        if (place == NSNotFound) {
          assertionFailure("a controller to go back to is not on the stack");
          return {};
        }
        if (place + 1 == stack_->count()) return {};
        auto popped = stack_->subarrayWithRange({place + 1, stack_->count() - place - 1});
        show(stack_->subarrayWithRange({0, place + 1}), animated);
        return popped;
      },
      controller, animated);
}
Array UINavigationController::popToRootViewControllerAnimated(bool animated) {
  return exchangeable<&UINavigationController::popToRootViewControllerAnimated>(
      *this,
      [&](bool animated) -> Array {
        takeBack();
        if (stack_->count() < 2) return {};
        auto popped = stack_->subarrayWithRange({1, stack_->count() - 1});
        show(stack_->subarrayWithRange({0, 1}), animated);
        return popped;
      },
      animated);
}
bool UINavigationController::navigationBarShouldPopItem(Bar, Item) {
  popViewControllerAnimated(true);
  return false;  // the bar follows the stack
}

// Of the width, to the left: where the lower one of two screens lies. One that was about to be covered goes back from
// where it shows.
static constexpr CGFloat lowerPart = 0.3;
static CGFloat startOnTheWayBack(const Ref<UIViewController>& screen) {
  auto view = screen && screen->isViewLoaded() ? screen->view() : nullptr;
  if (!view || !view->window()) return -lowerPart;
  auto width = view->superview()->bounds().size.width;
  return std::clamp(view->layer()->presentationLayer()->position().x / width - 0.5, -lowerPart, 0.0);
}

void UINavigationController::show(const Array& stack, bool animated) {
  auto wayBack = startOnTheWayBack(as<UIViewController>(stack->lastObject()));
  movement_.finish();
  auto arriving = without(stack, stack_), leaving = without(stack_, stack);
  for (auto& c : leaving) as<UIViewController>(c)->willMoveToParentViewController(nullptr);
  for (auto& c : arriving) addChildViewController(as<UIViewController>(c));
  auto root = stack_->firstObject();
  change("viewControllers", [&] { stack_ = stack; });
  if (auto tabs = root != stack_->firstObject() ? tabBarController() : nullptr) tabs->showItems();

  auto top = topViewController();
  bool moves = animated && isHere();
  if (!pull_ || pull_->arrived) showItems(moves);  // else once the finger has decided

  auto settle = [self = Ref<UINavigationController>(this), arriving, leaving] {
    for (auto& c : without(leaving, self->stack_))  // unless it has come back, or another one has taken it
      if (auto left = as<UIViewController>(c); left->parentViewController() == self)
        left->removeFromParentViewController();
    for (auto& c : arriving) as<UIViewController>(c)->didMoveToParentViewController(self);
  };
  bool forward = !top || arriving->indexOfObjectIdenticalTo(top) != NSNotFound;
  CGFloat begin = forward ? 1 : wayBack;
  movement_.begin([=, self = Ref<UINavigationController>(this)] { self->exchangeTop(top, begin, moves, settle); });
}

void UINavigationController::showItems(bool animated) {
  std::vector<Object> items;
  for (auto& c : stack_) items.push_back(as<UIViewController>(c)->navigationItem());
  bar_->setItemsAnimated(make<NSArray>(std::move(items)), animated);
  auto top = topViewController();
  toolbar_->setItemsAnimated(top ? top->toolbarItems() : Array(), animated);
}

// The new top comes in from the right, or from below the former one on the way back. It begins at that part of the
// width.
void UINavigationController::exchangeTop(const Ref<UIViewController>& to, CGFloat begin, bool animated,
                                         const ScreenChange::Step& then) {
  movement_.finish();
  animated = animated && isHere();  // it may have been covered before its turn came
  auto from = std::exchange(shown_, to);
  if (from == to) return then();
  auto told = delegate();
  if (told && to) told->navigationControllerWillShowViewControllerAnimated(this, to, animated);

  CGFloat width = isViewLoaded() ? view()->bounds().size.width : 0;
  auto shift = [](const Ref<UIViewController>& screen, CGFloat by) {
    if (screen) screen->view()->setCenter({screen->view()->center().x + by, screen->view()->center().y});
  };
  bool forward = begin > 0;
  bool isPulled = pull_ && !pull_->arrived;
  auto place = [&] {
    placeTop();
    if (animated && from && to && !forward) view()->insertSubviewBelowSubview(to->view(), from->view());
  };
  auto start = [&] {
    if (!animated || isPulled) return;
    if (to && !forward) to->view()->layer()->removeAnimationForKey("position");
    shift(to, width * begin);
  };
  auto movement = [&] {
    if (!animated) return;
    shift(to, -width * begin);
    bool stillComes = from && from->view()->layer()->animationForKey("position");  // and goes on below the next one
    shift(from, !forward ? width : stillComes ? 0 : -width * lowerPart);
  };
  auto end = [self = Ref<UINavigationController>(this), to, told, animated, then] {
    then();
    if (told && to && !to->isLeaving()) told->navigationControllerDidShowViewControllerAnimated(self, to, animated);
  };
  ChildExchange exchange{.container = this,
                         .from = {from},
                         .to = {to},
                         .animated = animated,
                         .place = place,
                         .start = start,
                         .movement = movement,
                         .end = end};
  if (isPulled) exchange.transition = [pull = pull_](const ScreenChange::Step& arrived) { pull->arrived = arrived; };
  exchange.run(movement_);
}

// ---- layout

void UINavigationController::placeTop() {
  auto top = shown_;
  if (!top || !isViewLoaded()) return;
  auto shown = top->view();
  if (shown->superview() == view() || top != shown_) return;  // it may have pushed another while it was loaded
  shown->setFrame(frameOf(*top));
  view()->insertSubviewBelowSubview(shown, toolbar_);
  if (top != shown_) shown->removeFromSuperview();  // or while it was told that it comes
}

CGRect UINavigationController::frameOf(UIViewController& controller) const {
  auto room = view()->bounds();
  auto edges = controller.edgesForExtendedLayout();
  CGFloat top = barHidden_ ? 0 : bar_->sizeThatFits(room.size).height;
  CGFloat bottom = toolbarHidden_ ? 0 : toolbar_->sizeThatFits(room.size).height;
  bool underBar = (edges & UIRectEdgeTop) && bar_->translucent();
  bool underToolbar = (edges & UIRectEdgeBottom) && toolbar_->translucent();
  controller.setBarInsets({underBar ? top : 0, 0, underToolbar ? bottom : 0, 0});
  return UIEdgeInsetsInsetRect(room, {underBar ? 0 : top, 0, underToolbar ? 0 : bottom, 0});
}
void UINavigationController::arrange() {
  auto room = view()->bounds().size;
  auto barSize = bar_->sizeThatFits(room), toolbarSize = toolbar_->sizeThatFits(room);
  bar_->setFrame({{0, barHidden_ ? -barSize.height : 0}, barSize});
  toolbar_->setFrame({{0, room.height - (toolbarHidden_ ? 0 : toolbarSize.height)}, toolbarSize});
  placeTop();
  if (auto top = shown_) top->view()->setFrame(frameOf(*top));
}

// ---- the bars

Ref<UINavigationBar> UINavigationController::navigationBar() const { return bar_; }
Ref<UIToolbar> UINavigationController::toolbar() const { return toolbar_; }
bool UINavigationController::navigationBarHidden() const { return barHidden_; }
void UINavigationController::setNavigationBarHidden(bool hidden) { setNavigationBarHiddenAnimated(hidden, false); }
void UINavigationController::setNavigationBarHiddenAnimated(bool hidden, bool animated) {
  hideBar(barHidden_, "navigationBarHidden", bar_, hidden, animated);
}
bool UINavigationController::toolbarHidden() const { return toolbarHidden_; }
void UINavigationController::setToolbarHidden(bool hidden) {
  exchangeable<&UINavigationController::setToolbarHidden>(
      *this, [&](bool hidden) { hideBar(toolbarHidden_, "toolbarHidden", toolbar_, hidden, false); }, hidden);
}
void UINavigationController::setToolbarHiddenAnimated(bool hidden, bool animated) {
  exchangeable<&UINavigationController::setToolbarHiddenAnimated>(
      *this, [&](bool hidden, bool animated) { hideBar(toolbarHidden_, "toolbarHidden", toolbar_, hidden, animated); },
      hidden, animated);
}
// The bars move when the layout comes: a screen may hide and show them again while it is laid out itself.
void UINavigationController::hideBar(bool& state, const char* key, const Ref<UIView>& bar, bool hidden, bool animated) {
  if (state == hidden) return;
  change(key, [&] { state = hidden; });
  bool moves = animated && isViewLoaded() && view()->window();
  if (!hidden || !moves) bar->setHidden(hidden);
  barsMove_ |= moves;
  if (isViewLoaded()) view()->setNeedsLayout();
}
void UINavigationController::layOut() {
  if (!std::exchange(barsMove_, false)) return arrange();
  UIView::animateWithDurationAnimationsCompletion(
      ScreenChange::duration,
      [&] {
        arrange();
        if (shown_) shown_->view()->layoutIfNeeded();  // what lies below the bars moves with them
      },
      [self = Ref<UINavigationController>(this)](bool) {
        auto arrive = [](const Ref<UIView>& bar, bool hidden) {
          if (!bar->layer()->animationForKey("position")) bar->setHidden(hidden);  // it may have been sent back
        };
        arrive(self->bar_, self->barHidden_);
        arrive(self->toolbar_, self->toolbarHidden_);
      });
}
