#include "platform/UIKit/Views/UIWindow.h"

#include "platform/Runtime/Values/NSArray.h"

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

CGFloat UIWindow::windowLevel() const { return windowLevel_; }
void UIWindow::setWindowLevel(CGFloat level) {
  change("windowLevel", [&] { windowLevel_ = level; });
  if (screen() && !hidden()) insertLayerByLevel();
}

void UIWindow::insertLayerByLevel() {
  layer()->removeFromSuperlayer();
  auto& stage = screen()->stage();
  size_t index = 0;
  for (auto& l : stage->sublayers()) {
    auto other = as<UIWindow>(as<CALayer>(l)->delegate());
    if (other && other->windowLevel() > windowLevel()) break;
    ++index;
  }
  stage->insertSublayerAtIndex(layer(), index);
}

void UIWindow::makeKeyAndVisible() {
  setHidden(false);
  makeKeyWindow();
}
void UIWindow::setFirstResponder(const Ref<UIResponder>& responder) {
  auto previous = firstResponder();
  if (previous == responder) return;
  firstResponder_ = responder;
  if (previous) previous->didResignFirstResponder();
  if (responder && firstResponder() == responder) responder->didBecomeFirstResponder();
}
