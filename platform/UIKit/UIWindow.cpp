#include "platform/UIKit/UIWindow.h"

IMPLEMENT(UIWindow)

void UIWindow::init(CGRect frame) {
  UIView::init(frame);
  window_ = this;
  setHidden(true);
  setScreen(UIScreen::mainScreen());
}

Ref<UIResponder> UIWindow::nextResponder() const { return {}; }
