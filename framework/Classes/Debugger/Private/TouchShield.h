// Lies over a screen and keeps touches from it. Only the recognizers that it is made for hear them, and what scrolls.
#pragma once
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Views/UIView.h"

class UIScrollView;

class TouchShield : public UIView {
  OBJECT(TouchShield, UIView)
  void init(const Array& hearing);  // the list may still grow
  void cover(const Ref<UIView>& screen);
  void uncover();

  Ref<UIView> hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) override;
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  Ref<UIResponder> nextResponder() const override { return {}; }  // nobody is passed the touches

 private:
  Ref<UIScrollView> scrollViewAt(CGPoint point, const Ref<UIEvent>& event);
  void moveToFront();

  Array recognizers_;
  bool ignoresTouches_ = false;
  Ref<TouchShield> scrollViewShield_;  // takes the touches there: those of the screen's own view scroll nothing
  NSRunLoop::PassCallback turnEnd_;
};
