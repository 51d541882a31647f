#include "platform/UIKit/UIWindow.h"

#include "platform/UIKit/Touches.h"
#include "platform/UIKit/UIApplication.h"
#include "platform/UIKit/UITextInput.h"
#include "platform/UIKit/UIViewController.h"

IMPLEMENT(UIWindow)

void UIWindow::init(CGRect frame) {
  UIView::init(frame);
  window_ = this;
  UIView::setHidden(true);
  setScreen(UIScreen::mainScreen());
}
void UIWindow::dealloc() {
  layer()->removeFromSuperlayer();
  UIView::dealloc();
}

void UIWindow::setHidden(bool hidden) {
  bool changes = hidden != this->hidden();
  auto root = rootViewController_;
  if (changes && hidden && root) root->beginAppearanceTransitionAnimated(false, false);
  UIView::setHidden(hidden);
  hidden ? layer()->removeFromSuperlayer() : screen()->show(*this);
  if (!changes || !root) return;
  hidden ? root->endAppearanceTransition() : placeRoot();
}

Ref<UIViewController> UIWindow::rootViewController() const { return rootViewController_; }
void UIWindow::setRootViewController(Ref<UIViewController> controller) {
  auto former = rootViewController_;
  if (controller == former) return;
  if (former && former->presentedViewController()) former->dismissViewControllerAnimatedCompletion(false, nullptr);
  change("rootViewController", [&] { rootViewController_ = controller; });
  if (former && former->isViewLoaded()) former->view()->removeFromSuperview();
  if (controller && !hidden()) placeRoot();
}
void UIWindow::placeRoot() {
  Ref<UIViewController> root = rootViewController_;
  if (root->presentedViewController() && !root->view()->superview()) return;  // covered
  root->beginAppearanceTransitionAnimated(true, false);
  root->view()->setFrame(bounds());
  if (root->view()->superview().root() != this) insertSubviewAtIndex(root->view(), 0);
  root->view()->layoutIfNeeded();
  root->endAppearanceTransition();
}
CGFloat UIWindow::windowLevel() const { return windowLevel_; }
void UIWindow::setWindowLevel(CGFloat level) {
  change("windowLevel", [&] { windowLevel_ = level; });
  if (!hidden()) screen()->show(*this);
}

void UIWindow::makeKeyAndVisible() {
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
  firstResponder_ = responder;
  if (former) former->didResignFirstResponder();
  if (responder && firstResponder() == responder) responder->didBecomeFirstResponder();
}

Ref<UIResponder> UIWindow::nextResponder() const { return UIApplication::sharedApplication(); }
