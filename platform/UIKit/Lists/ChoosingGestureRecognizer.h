// Highlights and selects the item of a list that is tapped. Views in the cell receive the touch as well. If another
// gesture, such as scrolling, begins with the same touch, nothing is selected.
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
  Ref<ListView> listView() const { return as<ListView>(view()); }
  Ref<UITouch> touch_;    // the finger that touched the list last
  double touchTime_ = 0;  // when `touch_` began
  Weak<ListCell> cell_;
};
