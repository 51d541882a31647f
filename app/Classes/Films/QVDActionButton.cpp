#include "app/Classes/Films/QVDActionButton.h"

IMPLEMENT(QVDActionButton)

bool QVDActionButton::beginTrackingWithTouchWithEvent(const Ref<UITouch>& touch, const Ref<UIEvent>& event) {
  return touch->tapCount() == 1 && super::beginTrackingWithTouchWithEvent(touch, event);
}
