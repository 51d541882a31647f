// Recognizes fingers that drag, and measures how far and how fast they move.
#pragma once
#include "platform/UIKit/Gestures/Motion.h"
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"

class UIPanGestureRecognizer : public UIGestureRecognizer {
  OBJECT(UIPanGestureRecognizer, UIGestureRecognizer)
  UIPanGestureRecognizer();
  PROPERTY(uint64_t, minimumNumberOfTouches, setMinimumNumberOfTouches)
  PROPERTY(uint64_t, maximumNumberOfTouches, setMaximumNumberOfTouches)

  CGPoint translationInView(const Ref<UIView>& view) const;
  void setTranslationInView(CGPoint translation, const Ref<UIView>& view);  // further movement is added to it
  CGPoint velocityInView(const Ref<UIView>& view) const;                    // in points per second

 protected:
  void touchesBegan() override;
  void touchesMoved() override;
  void touchesEnded() override;
  void reset() override;
  uint64_t maximumTouches() const override { return maximumNumberOfTouches_; }

 private:
  void updateTranslation();
  CGPoint translation_, translationOrigin_;  // in the window; the difference of the two is the translation
  std::vector<std::pair<Ref<UITouch>, CGPoint>> fingers_;  // each finger with its latest location
  Motion motion_;
};
