// Finds the finger that chooses an item of a list. It takes the touch from nobody: views have it as well, and another
// gesture that finds itself in it ends this one.
#pragma once
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"
#include "platform/UIKit/Lists/ListView.h"

class ChoosingGestureRecognizer : public UIGestureRecognizer, public UIGestureRecognizerDelegate {
  OBJECT(ChoosingGestureRecognizer, UIGestureRecognizer)
  void init() override { setDelegate(this); }

  bool gestureRecognizerShouldReceiveTouch(Recognizer, const Ref<UITouch>& touch) override;

 protected:
  void touchesBegan() override;
  void touchesMoved() override;
  void touchesEnded() override;
  void timerFired() override;
  void reset() override;

 private:
  void cancelSelection();
  Ref<ListView> list() const { return as<ListView>(view()); }
  Ref<UITouch> touch_;    // the latest
  double touchTime_ = 0;  // when it came down
  Weak<ListCell> cell_;
};
