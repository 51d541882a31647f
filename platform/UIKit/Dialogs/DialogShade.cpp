#include "platform/UIKit/Dialogs/DialogShade.h"

#include <cmath>

#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(DialogShade)

void DialogShade::coverWindow(const Ref<UIWindow>& window) {
  setFrame(window->bounds());
  setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  window->addSubview(this);
}
CGRect DialogShade::uncoveredBounds() const {
  auto area = bounds();
  area.size.height -= Keyboard::current().heightInWindow(window());
  return area;
}

// Once the dialog is closing, touches reach the views behind it. Only touches near the last one are still caught, since
// they may be the second tap of a double tap that closed the dialog.
Ref<UIView> DialogShade::hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) {
  if (onTouch) lastTouch_ = point;
  bool isNear = std::hypot(point.x - lastTouch_.x, point.y - lastTouch_.y) < Touches::doubleTapDistance;
  auto hit = UIControl::hitTestWithEvent(point, event);
  if (hit.root() == this && !isNear) return {};
  if (hit.root() != this || !passthroughViews) return hit;
  for (auto& v : passthroughViews) {
    auto view = as<UIView>(v);
    if (view && view->window() == window() && view->hitTestWithEvent(convertPointToView(point, view), event)) return {};
  }
  return hit;
}
// Only touches of the shade itself close the dialog. Touches of views inside it arrive here, too, if those views don't
// handle them. A second tap is ignored, since it may belong to the double tap that opened the dialog.
bool DialogShade::beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>&) {
  return touch->view().root() == this && touch->tapCount() == 1;
}
void DialogShade::endTrackingWithTouchWithEvent(const Ref<UITouch>&, const Ref<UIEvent>&) {
  if (auto close = onTouch) close();
}
std::function<void()> DialogShade::actionForKey(const KeyInput& key) {
  bool closes = key.key == KeyInput::Key::Escape || (closesWithReturn && key.key == KeyInput::Key::Return);
  return closes ? onTouch : nullptr;
}
void DialogShade::layoutSubviews() {
  UIControl::layoutSubviews();
  if (layOutDialog) layOutDialog();
}
