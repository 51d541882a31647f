#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Private/QWResourceManager+UIUpdate.h"
#include "framework/Classes/UI/Public/Controllers/Containers/ChildList.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWTransition.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Controllers/ChildExchange.h"

IMPLEMENT(QWContainerViewController)

void QWContainerViewController::init(const Array& viewControllers) {
  super::init();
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

// ---- children

Array QWContainerViewController::viewControllers() const { return viewControllers_; }
void QWContainerViewController::setViewControllers(Array viewControllers) {
  replaceViewControllers(viewControllers, 0);
  if (isViewDisplayed()) presentViewControllerAtIndexWithTransition(selectedIndex(), 0);
}
void QWContainerViewController::replaceViewControllers(const Array& viewControllers, uint64_t selectedIndex) {
  auto oldChildren = viewControllers_, newChildren = listOf<UIViewController>(viewControllers);
  change("viewControllers", [&] { viewControllers_ = newChildren; });
  releaseChildren(*this, without(oldChildren, newChildren));
  adoptChildren(*this, newChildren);
  if (newChildren->count()) assignSelectedIndex(selectedIndex);
  for (auto& c : newChildren)
    if (auto child = as<UIViewController>(c); child != selectedViewController() && showsView(child))
      child->view()->removeFromSuperview();
  if (!newChildren->count() && oldChildren && oldChildren->count()) removeBarItems();
}

Ref<UIViewController> QWContainerViewController::childAtIndex(uint64_t index) const {
  bool exists = viewControllers_ && index < viewControllers_->count();
  return exists ? as<UIViewController>(viewControllers_->objectAtIndex(index)) : nullptr;
}
Ref<UIViewController> QWContainerViewController::selectedViewController() const { return childAtIndex(selectedIndex_); }
uint64_t QWContainerViewController::selectedIndex() const { return selectedIndex_; }
void QWContainerViewController::assignSelectedIndex(uint64_t index) {
  change("selectedIndex", [&] { selectedIndex_ = index; });
}
void QWContainerViewController::setSelectedIndex(uint64_t index) {
  if (!childAtIndex(index)) return;
  assignSelectedIndex(index);
  if (isViewDisplayed()) presentViewControllerAtIndexWithTransition(index, 0);
}

// ---- replacing the child that is shown

void QWContainerViewController::presentViewControllerAtIndexWithTransition(uint64_t index, int64_t transition) {
  presentViewControllerAtIndexWithTransitionCompletion(index, transition, nullptr);
}
void QWContainerViewController::presentViewControllerAtIndexWithTransitionCompletion(
    uint64_t index, int64_t transition, const std::function<void()>& completion) {
  if (!isViewLoaded()) return assignSelectedIndex(index);
  auto newChild = childAtIndex(index);
  if (!newChild) return;
  auto oldChild = index == selectedIndex_ ? nullptr : selectedViewController();
  assignSelectedIndex(index);
  childChange_.runWhenIdle([=, self = Ref<QWContainerViewController>(this)] {
    self->replaceChild(oldChild, newChild, transition, completion);
  });
}

bool QWContainerViewController::showsView(const Ref<UIViewController>& child) const {
  return child && child->isViewLoaded() && containerView() && child->view()->superview() == containerView();
}
void QWContainerViewController::replaceChild(const Ref<UIViewController>& oldChild,
                                             const Ref<UIViewController>& newChild, int64_t transition,
                                             const std::function<void()>& completion) {
  bool wasRemoved = containerViewController(*newChild).root() != this;
  if (wasRemoved || (newChild == frontmostChild_.get() && showsView(newChild))) return;
  bool isAnimated = transition && isShown();
  ChildExchange{.container = this,
                .from = {showsView(oldChild) ? oldChild : nullptr},
                .to = {newChild},
                .animated = isAnimated,
                .placeViews = [&] { addViewOfChild(newChild); },
                .runTransition =
                    [&](const std::function<void()>& endTransition) { animateTransition(transition, endTransition); },
                .completion =
                    [=] {
                      if (!completion) return;
                      isAnimated ? completion() : NSRunLoop::mainRunLoop()->performBlock(completion);
                    }}
      .run(childChange_);
  if (newChild == selectedViewController()) updateBars();
}
void QWContainerViewController::addViewOfChild(const Ref<UIViewController>& child) {
  if (containerViewController(*child).root() != this) return;  // it was removed in a notification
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

void QWContainerViewController::animateTransition(int64_t transition, const std::function<void()>& completion) {
  for (auto& entry : transitions) {
    if (entry.transition != transition) continue;
    auto animation = make<QWTransition>();
    animation->setType(entry.type);
    animation->setSubtype(entry.subtype);
    animation->setDuration(duration);
    animation->setTimingFunction(CAMediaTimingFunction::functionWithName(kCAMediaTimingFunctionEaseInEaseOut));
    animation->setEndBlock(completion);
    return containerView()->layer()->addAnimationForKey(animation, kCATransition);
  }
  UIView::transitionWithViewDurationOptionsAnimationsCompletion(containerView(), duration, uint64_t(transition),
                                                                nullptr, [completion](bool) { completion(); });
}

// ---- view events. The selected child receives the same events as the container, also if the container's functions are
// called directly.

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
  if (!isViewDisplayed()) return;  // the call above may have shown another screen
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

// Styles only the container itself, because the children reload their own styles.
static void reloadContainerStyle(QWContainerViewController& container) { container.reapplyStylesheet(); }
[[maybe_unused]] static const bool extended =
    QWContainerViewController::theClass().extend({operation<reloadContainerStyle>("resourceManagerReloadUI")});
