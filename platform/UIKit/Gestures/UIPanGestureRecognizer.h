// Finds fingers that drag, and says how far and how fast.
#pragma once
#include "platform/UIKit/Gestures/Motion.h"
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"

class UIPanGestureRecognizer : public UIGestureRecognizer {
  OBJECT(UIPanGestureRecognizer, UIGestureRecognizer)
  UIPanGestureRecognizer();
  PROPERTY(uint64_t, minimumNumberOfTouches, setMinimumNumberOfTouches)
  PROPERTY(uint64_t, maximumNumberOfTouches, setMaximumNumberOfTouches)

  CGPoint translationInView(const Ref<UIView>& view) const;
  void setTranslationInView(CGPoint translation, const Ref<UIView>& view);  // it is counted from there on
  CGPoint velocityInView(const Ref<UIView>& view) const;                    // in points a second

 protected:
  void touchesBegan() override;
  void touchesMoved() override;
  void touchesEnded() override;
  void reset() override;
  uint64_t maximumTouches() const override { return maximumNumberOfTouches_; }

 private:
  void updateTranslation();
  CGPoint translation_, translationOrigin_;                // in the window
  std::vector<std::pair<Ref<UITouch>, CGPoint>> fingers_;  // and where they were last
  Motion motion_;
};
