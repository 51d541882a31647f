// The fingers on the screen. This class turns input from the desktop into touches and events, and delivers them to
// windows, gesture recognizers and views.
#pragma once
#include "platform/UIKit/Gestures/UIEvent.h"

class Touches {
 public:
  static constexpr CGFloat dragThreshold = 10;      // a finger that moves less counts as resting
  static constexpr CGFloat doubleTapDistance = 45;  // the maximum distance between the two taps

  static void handlePointers(const std::vector<PointerInput>& inputs);  // inputs that happened at the same moment
  static void handleKey(const KeyInput& input);
  // Returns what a dialog in front does when this key is pressed, or null.
  static std::function<void()> dialogActionForKey(const KeyInput& input);
  static void handleWheel(const WheelInput& input);  // scrolls or pinches the view under the pointer
  static CGPoint wheelPosition();  // the pointer's position on the screen when the wheel was last turned
  // Returns false for the first of the many small turns that a touchpad reports for one push, and true for the others.
  // Only meaningful while such a turn is being handled.
  static bool isWheelContinuing();
  static bool isAnyDown();
  static bool areBeingHandled();  // true from the first touch until the end of the last one has been handled

  // Delivers a window's touches. Gesture recognizers receive them first, and can cancel them for the views.
  static void deliverToWindow(UIWindow& window, const Ref<UIEvent>& event);
  static void cancelInView(const Ref<UITouch>& touch);

 private:
  static Ref<UITouch> touchOfFinger(int finger);
  static bool hasMoved(const UITouch& touch, const PointerInput& input);
  static void moveTouches(const std::vector<PointerInput>& inputs);
  static void beginTouch(const PointerInput& input);
  static void endTouch(const PointerInput& input);
  static Ref<UITouch> createTouch(const PointerInput& input);
  static Ref<UIView> viewStoppedByFinger(const Ref<UIView>& touched, double time);
  static void updateTouch(UITouch& touch, UITouchPhase phase, const PointerInput& input);
  static void sendToWindows(const std::vector<Ref<UITouch>>& changed, double time);
  static void scheduleDeliveryToView(const Ref<UITouch>& touch);  // immediately or after a short delay
  static void notifyViews(const std::vector<Ref<UITouch>>& touches, UITouchPhase phase, const Ref<UIEvent>& event);
};
