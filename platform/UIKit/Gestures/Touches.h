// The fingers on the screen. It makes touches and events of what the desktop's devices do, and hands them to the
// windows, and from there to recognizers and views.
#pragma once
#include "platform/UIKit/Gestures/UIEvent.h"

class Touches {
 public:
  static constexpr CGFloat slack = 10;             // a finger that means to rest moves less
  static constexpr CGFloat reachOfDoubleTap = 45;  // how far apart its taps may lie

  static void point(const std::vector<PointerInput>& inputs);  // at one moment
  static void press(const KeyInput& input);
  static std::function<void()> answerTo(const KeyInput& input);  // that of a dialog in front, if there is one
  static void turnWheel(const WheelInput& input);                // scrolls what lies under it, or pinches there
  static CGPoint wheelPlace();                                   // of the latest turn, on the screen
  static bool isWheelGoingOn();  // two fingers on a touchpad push it on in many small steps
  static bool isAnyDown();
  static bool areUnderWay();  // also while the last one leaves: what happens then is its doing

  // A window hands on its touches: recognizers see them first, and may take them from the views.
  static void deliver(UIWindow& window, const Ref<UIEvent>& event);
  static void takeFromView(const Ref<UITouch>& touch);

 private:
  static Ref<UITouch> touchOf(int finger);
  static bool moves(const UITouch& touch, const PointerInput& input);
  static void moveTogether(const std::vector<PointerInput>& inputs);
  static void comeDown(const PointerInput& input);
  static void leave(const PointerInput& input);
  static Ref<UITouch> begin(const PointerInput& input);
  static void move(UITouch& touch, UITouchPhase phase, const PointerInput& input);
  static void send(const std::vector<Ref<UITouch>>& changed, double time);
  static void letReachView(const Ref<UITouch>& touch);  // now or soon
  static void tellViews(const std::vector<Ref<UITouch>>& touches, UITouchPhase phase, const Ref<UIEvent>& event);
};
