#include "platform/UIKit/Gestures/UITouch.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(UITouch)

UITouchPhase UITouch::phase() const { return phase_; }
double UITouch::timestamp() const { return timestamp_; }
uint64_t UITouch::tapCount() const { return tapCount_; }
Ref<UIWindow> UITouch::window() const { return window_; }
Ref<UIView> UITouch::view() const { return view_; }
Array UITouch::gestureRecognizers() const { return gestureRecognizers_; }

static CGPoint convert(const Ref<UIWindow>& window, CGPoint point, const Ref<UIView>& view) {
  return window && view ? window->convertPointToView(point, view) : point;
}
CGPoint UITouch::locationInView(const Ref<UIView>& view) const { return convert(window_, location_, view); }
