// A finger on the screen, from the moment it touches the screen until it is lifted. It always belongs to the view where
// it started.
#pragma once
#include "platform/UIKit/Views/UIView.h"

enum UITouchPhase : int64_t {
  UITouchPhaseBegan,
  UITouchPhaseMoved,
  UITouchPhaseStationary,
  UITouchPhaseEnded,
  UITouchPhaseCancelled
};

class UIGestureRecognizer;

class UITouch : public NSObject {
  OBJECT(UITouch, NSObject)
  READONLY(UITouchPhase, phase)
  READONLY(double, timestamp)  // of the latest event, comparable with `CACurrentMediaTime()`
  READONLY(uint64_t, tapCount)
  READONLY(Ref<UIWindow>, window)
  READONLY(Ref<UIView>, view)
  READONLY(Array, gestureRecognizers)  // the recognizers that receive this touch, from the touched view outwards

  // Returns window coordinates if `view` is null.
  CGPoint locationInView(const Ref<UIView>& view) const;

  bool isDown() const { return phase_ < UITouchPhaseEnded; }
  CGFloat farthestMovement() const { return farthestMovement_; }  // from where the finger touched the screen
  bool mayBeTap() const;  // false once the finger has moved too far for a tap that opens something
  Ref<UIView> stoppedView() const { return stoppedView_; }  // the view whose scrolling this finger stops, or null
  // False while the touch is delayed, and after a gesture has taken it.
  bool isDeliveredToView() const { return delivery_ == Delivery::Active; }

  // Delivers a touch that was delayed because it might have been the start of scrolling.
  void deliverDelayedTouch();
  OPERATION("deliverDelayedTouch", deliverDelayedTouch)

 private:
  friend class Touches;
  UITouchPhase phase_ = UITouchPhaseBegan;
  double timestamp_ = 0;
  uint64_t tapCount_ = 1;
  Weak<UIWindow> window_;
  Weak<UIView> view_;
  std::vector<Weak<UIGestureRecognizer>> gestureRecognizers_;  // weak, because recognizers retain their touches
  CGPoint correctedLocation(CGPoint inWindow) const {
    return {inWindow.x + remainingMove_.x, inWindow.y + remainingMove_.y};
  }
  CGPoint location_, start_;  // current and initial location in the window
  CGFloat farthestMovement_ = 0;
  double startTime_ = 0;
  Weak<UIView> stoppedView_;
  CGPoint remainingMove_;  // the distance that the touched view had yet to move until the end of its animation
  int finger_ = 0;
  // Whether the touched view receives this touch.
  enum class Delivery : uint8_t { Undecided, Delayed, Active, Ended } delivery_ = Delivery::Undecided;
};
