// Recognizes a finger that stays in one place for a while. After that, the finger may move.
#pragma once
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"

class UILongPressGestureRecognizer : public UIGestureRecognizer {
  OBJECT(UILongPressGestureRecognizer, UIGestureRecognizer)
  UILongPressGestureRecognizer();
  PROPERTY(double, minimumPressDuration, setMinimumPressDuration)
  PROPERTY(CGFloat, allowableMovement, setAllowableMovement)         // before the press is recognized
  PROPERTY(uint64_t, numberOfTapsRequired, setNumberOfTapsRequired)  // taps that must precede the press
  PROPERTY(uint64_t, numberOfTouchesRequired, setNumberOfTouchesRequired)
  // A finger that stops the scrolling may press what has stopped under it, but only if it must rest there first.
  bool acceptsStrayTouches() const override { return minimumPressDuration_ > 0; }

 protected:
  void touchesBegan() override;
  void touchesMoved() override;
  void touchesEnded() override;
  void timerFired() override;
  void reset() override { taps_ = 0; }
  uint64_t maximumTouches() const override { return numberOfTouchesRequired_; }

 private:
  CGPoint start_;
  uint64_t taps_ = 0;
};
