// Recognizes a drag like its base class, but ignores fingers that only rest or tremble meanwhile. So a thumb that holds
// the device doesn't slow down the other hand.
#pragma once
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"

class DragGestureRecognizer : public UIPanGestureRecognizer {
  OBJECT(DragGestureRecognizer, UIPanGestureRecognizer)

 protected:
  void touchesBegan() override;
  void touchesMoved() override;
  void reset() override;
  bool canRejoin(const UITouch& finger) const override;

  std::vector<Ref<UITouch>> fingersOnView() const;  // including ignored ones
  bool isAnyOfSeveralFingersMoving() const;         // also true if one has moved since the latest finger joined

 private:
  struct Finger {
    Ref<UITouch> touch;
    CGPoint start = {};    // where it was when the latest finger joined
    CGFloat distance = 0;  // the farthest that it has been from `start`

    CGFloat distanceNow() const;
  };
  void removeLiftedFingers();
  CGFloat farthestFingerMovement() const;
  std::vector<Finger> fingers_;
};
