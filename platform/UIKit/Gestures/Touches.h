// The fingers on the screen. It makes touches and events of what the desktop's devices do, and hands them to the
// windows, and from there to recognizers and views.
#pragma once
#include "platform/UIKit/Gestures/UIEvent.h"

class Touches {
 public:
  static constexpr CGFloat slack = 10;              // a finger that means to rest moves less
  static constexpr CGFloat doubleTapDistance = 45;  // how far apart its taps may lie

  static void handlePointers(const std::vector<PointerInput>& inputs);  // at one moment
  static void handleKey(const KeyInput& input);
  static std::function<void()> dialogActionForKey(const KeyInput& input);  // that of a dialog in front, if there is one
  static void handleWheel(const WheelInput& input);  // scrolls what lies under it, or pinches there
  static CGPoint wheelPosition();                    // of the latest turn, on the screen
  static bool isWheelContinuing();                   // two fingers on a touchpad push it on in many small steps
  static bool isAnyDown();
  static bool areBeingHandled();  // also while the last one leaves: what happens then is its doing

  // A window hands on its touches: recognizers see them first, and may take them from the views.
  static void deliverToWindow(UIWindow& window, const Ref<UIEvent>& event);
  static void cancelInView(const Ref<UITouch>& touch);

 private:
  static Ref<UITouch> touchOfFinger(int finger);
  static bool hasMoved(const UITouch& touch, const PointerInput& input);
  static void moveTouches(const std::vector<PointerInput>& inputs);
  static void beginTouch(const PointerInput& input);
  static void endTouch(const PointerInput& input);
  static Ref<UITouch> createTouch(const PointerInput& input);
  static void updateTouch(UITouch& touch, UITouchPhase phase, const PointerInput& input);
  static void sendToWindows(const std::vector<Ref<UITouch>>& changed, double time);
  static void scheduleViewDelivery(const Ref<UITouch>& touch);  // now or soon
  static void notifyViews(const std::vector<Ref<UITouch>>& touches, UITouchPhase phase, const Ref<UIEvent>& event);
};
