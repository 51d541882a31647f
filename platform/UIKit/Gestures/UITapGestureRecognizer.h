// Recognizes short touches in one place: a single tap, or several in quick succession.
#pragma once
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"

class UITapGestureRecognizer : public UIGestureRecognizer {
  OBJECT(UITapGestureRecognizer, UIGestureRecognizer)
  UITapGestureRecognizer() { numberOfTapsRequired_ = numberOfTouchesRequired_ = 1; }
  PROPERTY(uint64_t, numberOfTapsRequired, setNumberOfTapsRequired)
  PROPERTY(uint64_t, numberOfTouchesRequired, setNumberOfTouchesRequired)

 protected:
  void touchesBegan() override;
  void touchesMoved() override;
  void touchesEnded() override;
  void timerFired() override { fail(); }
  void reset() override { taps_ = fingers_ = 0; }
  bool canPreventGestureRecognizer(const Ref<UIGestureRecognizer>& other) const override;

 private:
  bool isFarFromFirstTap() const;
  CGPoint firstTap_;
  uint64_t taps_ = 0, fingers_ = 0;  // the number of completed taps, and the most fingers of the current tap
};
