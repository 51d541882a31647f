#include "framework/Classes/UI/Public/Controllers/Containers/QWStackViewController.h"

#include "framework/Classes/UI/Public/Controllers/Containers/ChildList.h"

IMPLEMENT(QWStackViewController)

void QWStackViewController::init(const Array& viewControllers) {
  super::init();
  setViewControllers(viewControllers);
}

Array QWStackViewController::viewControllers() const { return viewControllers_; }
void QWStackViewController::setViewControllers(Array viewControllers) {
  auto oldChildren = viewControllers_, newChildren = listOf<UIViewController>(viewControllers);
  change("viewControllers", [&] { viewControllers_ = newChildren; });
  adoptChildren(*this, newChildren);
  childrenChange_.runWhenIdle([=, self = Ref<QWStackViewController>(this)] { self->replaceChildren(oldChildren); });
}
void QWStackViewController::replaceChildren(const Array& oldChildren) {
  releaseChildren(*this, without(oldChildren, viewControllers_));
  if (!isViewLoaded()) return;
  loadViews(viewControllers_);
  for (auto& child : Array(viewControllers_)) addChildView(as<UIViewController>(child)->view());
}
// Only adds missing views. The others keep their order, so views that were put above them stay there.
void QWStackViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  loadViews(viewControllers_);
  for (auto& object : viewControllers_ ? viewControllers_ : make<NSArray>())
    if (auto child = as<UIViewController>(object)->view(); child->superview() != view()) addChildView(child);
}
void QWStackViewController::addChildView(const Ref<UIView>& child) {
  child->setFrame(view()->bounds());
  child->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  view()->addSubview(child);
}
