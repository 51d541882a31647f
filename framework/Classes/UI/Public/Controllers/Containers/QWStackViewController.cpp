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
  letGo(*this, without(former, next));
  takeIn(*this, next);
  if (isViewLoaded()) placeChildren();
}
void QWStackViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  placeChildren();
}
void QWStackViewController::placeChildren() {
  for (auto& object : viewControllers_ ? viewControllers_ : make<NSArray>()) {
    auto child = as<UIViewController>(object)->view();
    child->setFrame(view()->bounds());
    child->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    view()->addSubview(child);
  }
}
