#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/UI/Public/Controllers/Containers/ChildList.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWTransition.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Controllers/ChildExchange.h"

IMPLEMENT(QWContainerViewController)

void QWContainerViewController::init(const Array& viewControllers) {
  init();
  setViewControllers(viewControllers);
}
void QWContainerViewController::postInit() {
  super::postInit();
  setPresentsSelectedViewControllerItemsInNavigationBar(true);
  setPresentsSelectedViewControllerItemsInToolbar(true);
  setSubControllerNavigationItemBindings(format("subControllerNavigationItemBindings_<%p>", this));
}
void QWContainerViewController::dealloc() {
  removeAllBindingsForContext(subControllerNavigationItemBindings());
  super::dealloc();
}

// ---- the children

Array QWContainerViewController::viewControllers() const { return viewControllers_; }
void QWContainerViewController::setViewControllers(Array viewControllers) {
  replaceViewControllers(viewControllers, 0);
  if (isViewDisplayed()) presentViewControllerAtIndexWithTransition(selectedIndex(), 0);
}
void QWContainerViewController::replaceViewControllers(const Array& viewControllers, uint64_t selectedIndex) {
  auto former = viewControllers_, next = listOf<UIViewController>(viewControllers);
  change("viewControllers", [&] { viewControllers_ = next; });
  letGo(*this, without(former, next));
  adoptChildren(*this, next);
  if (next->count()) storeSelectedIndex(selectedIndex);
  for (auto& c : next)
    if (auto child = as<UIViewController>(c); child != selectedViewController() && showsView(child))
      child->view()->removeFromSuperview();
  if (!next->count() && former && former->count()) clearBars();
}

Ref<UIViewController> QWContainerViewController::childAtIndex(uint64_t index) const {
  bool isThere = viewControllers_ && index < viewControllers_->count();
  return isThere ? as<UIViewController>(viewControllers_->objectAtIndex(index)) : nullptr;
}
Ref<UIViewController> QWContainerViewController::selectedViewController() const { return childAtIndex(selectedIndex_); }
uint64_t QWContainerViewController::selectedIndex() const { return selectedIndex_; }
void QWContainerViewController::storeSelectedIndex(uint64_t index) {
  change("selectedIndex", [&] { selectedIndex_ = index; });
}
void QWContainerViewController::setSelectedIndex(uint64_t index) {
  if (!childAtIndex(index)) return;
  storeSelectedIndex(index);
  if (isViewDisplayed()) presentViewControllerAtIndexWithTransition(index, 0);
}

// ---- one child in another's place

void QWContainerViewController::presentViewControllerAtIndexWithTransition(uint64_t index, int64_t transition) {
  presentViewControllerAtIndexWithTransitionCompletion(index, transition, nullptr);
}
void QWContainerViewController::presentViewControllerAtIndexWithTransitionCompletion(
    uint64_t index, int64_t transition, const std::function<void()>& completion) {
  if (!isViewLoaded()) return storeSelectedIndex(index);
  auto next = childAtIndex(index);
  if (!next) return;
  auto former = index == selectedIndex_ ? nullptr : selectedViewController();
  storeSelectedIndex(index);
  childChange_.runInTurn(
      [=, self = Ref<QWContainerViewController>(this)] { self->replaceChild(former, next, transition, completion); });
}

bool QWContainerViewController::showsView(const Ref<UIViewController>& child) const {
  return child && child->isViewLoaded() && containerView() && child->view()->superview() == containerView();
}
void QWContainerViewController::replaceChild(const Ref<UIViewController>& former, const Ref<UIViewController>& next,
                                             int64_t transition, const std::function<void()>& completion) {
  bool hasLeft = containerViewController(*next).root() != this;
  if (hasLeft || (next == frontmostChild_.get() && showsView(next))) return;
  bool moves = transition && isShown();
  ChildExchange{.container = this,
                .from = {showsView(former) ? former : nullptr},
                .to = {next},
                .animated = moves,
                .placeViews = [&] { addViewOfChild(next); },
                .runTransition = [&](const std::function<void()>& arrived) { animateTransition(transition, arrived); },
                .completion =
                    [=] {
                      if (!completion) return;
                      moves ? completion() : NSRunLoop::mainRunLoop()->performBlock(completion);
                    }}
      .run(childChange_);
  if (next == selectedViewController()) updateBars();
}
void QWContainerViewController::addViewOfChild(const Ref<UIViewController>& child) {
  if (containerViewController(*child).root() != this) return;  // it has left as it came
  auto view = child->view();
  view->setFrame(containerView()->bounds());
  view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  containerView()->addSubview(view);
  frontmostChild_ = child;
}

static constexpr double duration = 0.4f;
static constexpr struct {
  int64_t transition;
  const char *type, *subtype;
} transitions[] = {{QWContainerTransitionPushFromRight, kCATransitionPush, kCATransitionFromRight},
                   {QWContainerTransitionPushFromLeft, kCATransitionPush, kCATransitionFromLeft},
                   {QWContainerTransitionMoveInFromBottom, kCATransitionMoveIn, kCATransitionFromBottom},
                   {QWContainerTransitionRevealFromTop, kCATransitionReveal, kCATransitionFromTop}};

void QWContainerViewController::animateTransition(int64_t transition, const std::function<void()>& arrived) {
  for (auto& own : transitions) {
    if (own.transition != transition) continue;
    auto movement = make<QWTransition>();
    movement->setType(own.type);
    movement->setSubtype(own.subtype);
    movement->setDuration(duration);
    movement->setTimingFunction(CAMediaTimingFunction::functionWithName(kCAMediaTimingFunctionEaseInEaseOut));
    movement->setEndBlock(arrived);
    return containerView()->layer()->addAnimationForKey(movement, kCATransition);
  }
  UIView::transitionWithViewDurationOptionsAnimationsCompletion(containerView(), duration, uint64_t(transition),
                                                                nullptr, [arrived](bool) { arrived(); });
}

// ---- its own view, and coming and going. A child in it hears of the same, also when somebody tells the container by
// hand.

void QWContainerViewController::loadView() {
  super::loadView();
  if (containerView()) return;
  auto container = make<UIView>(view()->bounds());
  container->setBackgroundColor(view()->backgroundColor());
  container->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  container->setClipsToBounds(true);
  setContainerView(container);
  view()->addSubview(container);
}
void QWContainerViewController::viewDidUnload() {
  super::viewDidUnload();
  setContainerView(nullptr);
}
void QWContainerViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (!isViewDisplayed()) return;  // it has been covered again
  auto child = selectedViewController();
  if (showsView(child) && child == frontmostChild_.get())
    return child->beginAppearanceTransitionAnimated(true, animated);
  UIView::performWithoutAnimation([&] { presentViewControllerAtIndexWithTransition(selectedIndex(), 0); });
}
void QWContainerViewController::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  if (auto child = selectedViewController(); showsView(child)) child->endAppearanceTransition();
}
void QWContainerViewController::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  if (auto child = selectedViewController(); showsView(child))
    child->beginAppearanceTransitionAnimated(false, animated);
}
void QWContainerViewController::viewDidDisappear(bool animated) {
  super::viewDidDisappear(animated);
  if (auto child = selectedViewController(); showsView(child)) child->endAppearanceTransition();
  removeAllBindingsForContext(subControllerNavigationItemBindings());
}

// The children renew themselves.
static void restyle(QWContainerViewController& container) { container.reapplyStylesheet(); }
[[maybe_unused]] static const bool extended =
    QWContainerViewController::theClass().extend({operation<restyle>("resourceManagerReloadUI")});
