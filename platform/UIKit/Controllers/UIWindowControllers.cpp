// The screens that a window shows.
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Views/UIWindow.h"

void UIWindow::setHidden(bool hidden) {
  auto concerned = hidden == this->hidden() ? std::vector<Ref<UIViewController>>() : controllers();
  if (hidden)
    for (auto& c : concerned) c->beginAppearanceTransitionAnimated(false, false);
  UIView::setHidden(hidden);
  if (screen() && !hidden)
    takePlaceOnScreen();
  else
    layer()->removeFromSuperlayer();
  change_.begin([=, self = Ref<UIWindow>(this)] {
    for (auto& c : concerned) hidden ? c->endAppearanceTransition() : self->show(*c);
  });
}

Ref<UIViewController> UIWindow::rootViewController() const { return rootViewController_; }
void UIWindow::setRootViewController(Ref<UIViewController> controller) {
  auto former = rootViewController_;
  if (controller == former) return;
  if (former && former->presentedViewController()) former->dismissViewControllerAnimatedCompletion(false, nullptr);
  change("rootViewController", [&] { rootViewController_ = controller; });
  auto exchange = [=, self = Ref<UIWindow>(this)] {
    self->change_.begin([=] {
      if (former && former->isViewLoaded()) former->view()->removeFromSuperview();
      if (controller && controller == self->rootViewController() && !self->hidden()) self->show(*controller);
    });
  };
  former ? former->changeInTurn(exchange) : exchange();
}
std::vector<Ref<UIViewController>> UIWindow::controllers() const {
  std::vector<Ref<UIViewController>> all;
  for (auto c = rootViewController_; c; c = c->presentedViewController()) all.push_back(c);
  return all;
}
void UIWindow::show(UIViewController& controller) {
  auto view = controller.isViewLoaded() ? controller.view() : nullptr;
  if (controller.presentedViewController() && view && !view->superview()) return;  // covered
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
