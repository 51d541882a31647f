/*
 * Shows and hides windows, passes events to their views and keeps controllers informed about
 * appearing and disappearing. Visibility changes and root controller exchanges both finish in
 * blocks given to `change_`, which hold a reference to the window. Such a block may find that the
 * root controller has changed again, so it checks before showing one.
 */
#include "platform/UIKit/Application/UIWindow.h"

#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Text/UITextInput.h"

IMPLEMENT(UIWindow)

void UIWindow::init(CGRect frame) {
  UIView::init(frame);
  window_ = this;
  // Calls the base class, since the override would already involve the screen and the controllers.
  // A window stays hidden until `setHidden(false)`.
  UIView::setHidden(true);
  setScreen(UIScreen::mainScreen());
}
void UIWindow::dealloc() {
  layer()->removeFromSuperlayer();
  UIView::dealloc();
}

void UIWindow::setHidden(bool hidden) {
  // Controllers are only told if the visibility really changes. The list is taken now, so the
  // block below ends the transition for the same controllers that began it.
  auto concerned = hidden == this->hidden() ? std::vector<Ref<UIViewController>>() : controllers();
  if (hidden)
    for (auto& c : concerned) c->beginAppearanceTransitionAnimated(false, false);
  UIView::setHidden(hidden);
  if (auto screen = this->screen(); screen && !hidden)
    screen->show(*this);
  else
    layer()->removeFromSuperlayer();
  change_.begin([=, self = Ref<UIWindow>(this)] {
    for (auto& c : concerned) hidden ? c->endAppearanceTransition() : self->show(*c);
  });
}

CGFloat UIWindow::windowLevel() const { return windowLevel_; }
void UIWindow::setWindowLevel(CGFloat level) {
  change("windowLevel", [&] { windowLevel_ = level; });
  // A visible window is handed to the screen again after its level is stored, so that it can be
  // placed by the new level.
  if (auto screen = this->screen(); screen && !hidden()) screen->show(*this);
}

void UIWindow::makeKeyAndVisible() {
  // Comes first because `keyWindow` passes over hidden windows.
  setHidden(false);
  makeKeyWindow();
}
void UIWindow::makeKeyWindow() { UIApplication::sharedApplication()->setKeyWindow(this); }
bool UIWindow::isKeyWindow() const { return UIApplication::sharedApplication()->keyWindow().root() == this; }

void UIWindow::sendEvent(const Ref<UIEvent>& event) {
  if (event->type() == UIEventTypeTouches) return Touches::deliver(*this, event);
  if (auto typing = as<UIKeyInput>(Object(firstResponder()))) typing->pressKey(event->key());
}
void UIWindow::setFirstResponder(const Ref<UIResponder>& responder) {
  auto former = firstResponder();
  if (former == responder) return;
  // Stored before the former responder is told, so its callback already sees the new one. That
  // callback may choose yet another responder, which is why the next notification checks again.
  firstResponder_ = responder;
  if (former) former->didResignFirstResponder();
  if (responder && firstResponder() == responder) responder->didBecomeFirstResponder();
}

// ---- controllers

Ref<UIViewController> UIWindow::rootViewController() const { return rootViewController_; }
void UIWindow::setRootViewController(Ref<UIViewController> controller) {
  auto former = rootViewController_;
  if (controller == former) return;
  if (former && former->presentedViewController()) former->dismissViewControllerAnimatedCompletion(false, nullptr);
  change("rootViewController", [&] { rootViewController_ = controller; });
  auto exchange = [=, self = Ref<UIWindow>(this)] {
    self->change_.begin([=] {
      if (former && former->isViewLoaded()) former->view()->removeFromSuperview();
      // If the root changes from A to B and soon to C, the block for B may run when C is already
      // the root. B is then not shown.
      if (controller && controller == self->rootViewController() && !self->hidden()) self->show(*controller);
    });
  };
  // The former controller decides when the exchange runs, so that it takes its turn among that
  // controller's own changes.
  former ? former->changeInTurn(exchange) : exchange();
}
std::vector<Ref<UIViewController>> UIWindow::controllers() const {
  std::vector<Ref<UIViewController>> all;
  for (auto c = rootViewController_; c; c = c->presentedViewController()) all.push_back(c);
  return all;
}
void UIWindow::show(UIViewController& controller) {
  auto view = controller.isViewLoaded() ? controller.view() : nullptr;
  // A loaded view without a superview has been taken out by the controller presented over it, and
  // must not be put back underneath.
  if (controller.presentedViewController() && view && !view->superview()) return;  // covered
  controller.beginAppearanceTransitionAnimated(true, false);
  // Loads the view if needed. Only a view without a superview is resized and inserted, at the
  // back, so that it doesn't cover other subviews.
  view = controller.view();
  if (!view->superview()) {
    view->setFrame(bounds());
    view->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    insertSubviewAtIndex(view, 0);
  }
  view->layoutIfNeeded();
  controller.endAppearanceTransition();
}

Ref<UIResponder> UIWindow::nextResponder() const { return UIApplication::sharedApplication(); }
