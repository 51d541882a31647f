// Recognizes a finger that moves fast and straight in one direction.
#pragma once
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"

enum UISwipeGestureRecognizerDirection : uint64_t {
  UISwipeGestureRecognizerDirectionRight = 1,
  UISwipeGestureRecognizerDirectionLeft = 2,
  UISwipeGestureRecognizerDirectionUp = 4,
  UISwipeGestureRecognizerDirectionDown = 8
};

class UISwipeGestureRecognizer : public UIGestureRecognizer {
  OBJECT(UISwipeGestureRecognizer, UIGestureRecognizer)
  UISwipeGestureRecognizer();
  PROPERTY(UISwipeGestureRecognizerDirection, direction, setDirection)  // several directions can be combined
  PROPERTY(uint64_t, numberOfTouchesRequired, setNumberOfTouchesRequired)

 protected:
  void touchesBegan() override;
  void touchesMoved() override;
  void touchesEnded() override;

 private:
  CGPoint start_;
  double startTime_ = 0;
};
