// Recognizes a drag like its base class, but ignores fingers that only rest or tremble. So a thumb that holds the
// device doesn't slow down a drag by the other hand.
#pragma once
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"

class DragGestureRecognizer : public UIPanGestureRecognizer {
  OBJECT(DragGestureRecognizer, UIPanGestureRecognizer)

 protected:
  void touchesBegan() override;
  void touchesMoved() override;
  void reset() override;
  bool canRejoin(const UITouch& finger) const override;

  std::vector<Ref<UITouch>> fingersOnView() const;  // all fingers, including ignored ones
  bool isAnyOfSeveralFingersMoving() const;         // since the latest one joined

 private:
  struct Finger {
    Ref<UITouch> touch;
    CGPoint start = {};    // the finger's position when the latest finger joined
    CGFloat distance = 0;  // the greatest distance from `start` so far

    CGFloat distanceNow() const;
  };
  void removeLiftedFingers();
  CGFloat farthestFingerMovement() const;
  std::vector<Finger> fingers_;
};
