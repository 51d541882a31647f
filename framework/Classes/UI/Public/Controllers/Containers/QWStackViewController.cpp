#include "framework/Classes/UI/Public/Controllers/Containers/QWStackViewController.h"

#include "framework/Classes/UI/Public/Controllers/Containers/ChildList.h"

IMPLEMENT(QWStackViewController)

void QWStackViewController::init(const Array& viewControllers) {
  init();
  setViewControllers(viewControllers);
}

Array QWStackViewController::viewControllers() const { return viewControllers_; }
void QWStackViewController::setViewControllers(Array viewControllers) {
  auto former = viewControllers_, next = listOf<UIViewController>(viewControllers);
  change("viewControllers", [&] { viewControllers_ = next; });
  takeIn(*this, next);
  exchange_.runInTurn([=, self = Ref<QWStackViewController>(this)] { self->exchange(former); });
}
void QWStackViewController::exchange(const Array& former) {
  letGo(*this, without(former, viewControllers_));
  if (!isViewLoaded()) return;
  loadViews(viewControllers_);
  for (auto& child : Array(viewControllers_)) placeChild(as<UIViewController>(child)->view());
}
// Children that are there already stay below what others have laid over them.
void QWStackViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  loadViews(viewControllers_);
  for (auto& object : viewControllers_ ? viewControllers_ : make<NSArray>())
    if (auto child = as<UIViewController>(object)->view(); child->superview() != view()) placeChild(child);
}
void QWStackViewController::placeChild(const Ref<UIView>& child) {
  child->setFrame(view()->bounds());
  child->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  view()->addSubview(child);
}
