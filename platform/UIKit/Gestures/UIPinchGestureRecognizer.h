// Finds two fingers that move apart or together.
#pragma once
#include "platform/UIKit/Gestures/Motion.h"
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"

class UIPinchGestureRecognizer : public UIGestureRecognizer {
  OBJECT(UIPinchGestureRecognizer, UIGestureRecognizer)
  ACCESSORS(CGFloat, scale, setScale)  // of the fingers' distance; it is counted from the value that is set
  READONLY(CGFloat, velocity)          // of the scale, a second; positive while they spread

 protected:
  void touchesBegan() override;
  void touchesMoved() override;
  void touchesEnded() override;
  void reset() override;
  uint64_t maximumTouches() const override { return 2; }

 private:
  CGFloat fingerDistance() const;
  void updateReferenceDistance();
  CGPoint start_;                  // of the first finger
  CGFloat referenceDistance_ = 0;  // the distance that is a scale of 1
  CGFloat scale_ = 1;
  Motion motion_;
};
