/*
 * Answers questions about one finger from the fields that `Touches` can write as a friend. The
 * window, the view and the recognizers are held weakly, so a touch doesn't keep them alive.
 */
#include "platform/UIKit/Gestures/UITouch.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(UITouch)

UITouchPhase UITouch::phase() const { return phase_; }
double UITouch::timestamp() const { return timestamp_; }
uint64_t UITouch::tapCount() const { return tapCount_; }
Ref<UIWindow> UITouch::window() const { return window_; }
Ref<UIView> UITouch::view() const { return view_; }
Array UITouch::gestureRecognizers() const {
  std::vector<Object> recognizers;
  // Recognizers that no longer exist are left out, and the others keep their order.
  for (auto& each : gestureRecognizers_)
    if (auto recognizer = each.get()) recognizers.push_back(recognizer);
  return make<NSArray>(std::move(recognizers));
}

bool UITouch::mayBeTap() const { return farthestMovement_ <= Touches::dragThreshold; }

// Once the window is gone, the point stays in window coordinates even if a view is given.
static CGPoint convert(const Ref<UIWindow>& window, CGPoint point, const Ref<UIView>& view) {
  return window && view ? window->convertPointToView(point, view) : point;
}
CGPoint UITouch::locationInView(const Ref<UIView>& view) const { return convert(window_, location_, view); }
