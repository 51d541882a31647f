// The part of UIWindow that shows view controllers.
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Views/UIWindow.h"

void UIWindow::setHidden(bool hidden) {
  auto affected = hidden == this->hidden() ? std::vector<Ref<UIViewController>>() : controllers();
  if (hidden)
    for (auto& c : affected) c->beginAppearanceTransitionAnimated(false, false);
  UIView::setHidden(hidden);
  if (screen() && !hidden)
    insertLayerByLevel();
  else
    layer()->removeFromSuperlayer();
  change_.runWhenIdle([=, self = Ref<UIWindow>(this)] {
    for (auto& c : affected) hidden ? c->endAppearanceTransition() : self->showController(*c);
  });
}

Ref<UIViewController> UIWindow::rootViewController() const { return rootViewController_; }
void UIWindow::setRootViewController(Ref<UIViewController> controller) {
  auto previous = rootViewController_;
  if (controller == previous) return;
  if (previous && previous->presentedViewController())
    previous->dismissViewControllerAnimatedCompletion(false, nullptr);
  change("rootViewController", [&] { rootViewController_ = controller; });
  auto showNext = [=, self = Ref<UIWindow>(this)] {
    self->change_.runWhenIdle([=] {
      if (previous && previous->isViewLoaded()) previous->view()->removeFromSuperview();
      if (controller && controller == self->rootViewController() && !self->hidden()) self->showController(*controller);
    });
  };
  previous ? previous->queueChange(showNext) : showNext();
}
std::vector<Ref<UIViewController>> UIWindow::controllers() const {
  std::vector<Ref<UIViewController>> controllers;
  for (auto c = rootViewController_; c; c = c->presentedViewController()) controllers.push_back(c);
  return controllers;
}
void UIWindow::showController(UIViewController& controller) {
  auto view = controller.isViewLoaded() ? controller.view() : nullptr;
  if (controller.presentedViewController() && view && !view->superview()) return;  // another controller covers it
  controller.beginAppearanceTransitionAnimated(true, false);
  view = controller.view();
  if (!view->superview()) {
    view->setFrame(bounds());
    view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    insertSubviewAtIndex(view, 0);
  }
  view->layoutIfNeeded();
  controller.endAppearanceTransition();
}
