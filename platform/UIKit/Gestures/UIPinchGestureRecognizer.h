// Recognizes two fingers that move apart or together.
#pragma once
#include "platform/UIKit/Gestures/Motion.h"
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"

class UIPinchGestureRecognizer : public UIGestureRecognizer {
  OBJECT(UIPinchGestureRecognizer, UIGestureRecognizer)
  // The factor by which the distance of the fingers has changed. After `scale` has been set, it changes from that value
  // on.
  ACCESSORS(CGFloat, scale, setScale)
  READONLY(CGFloat, velocity)  // the change of `scale` per second, positive while the fingers move apart
  bool acceptsStrayTouches() const override { return true; }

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
  CGFloat referenceDistance_ = 0;  // the distance at which `scale` is 1
  CGFloat scale_ = 1;
  Motion motion_;
};
