// Covers a screen, so that its views get no touches. Only the given gesture recognizers and scroll views still react.
#pragma once
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/UIKit/Views/UIView.h"

class UIScrollView;

class TouchShield : public UIView {
  OBJECT(TouchShield, UIView)
  void init(const Array& recognizers);  // recognizers can be added to the array later
  void cover(const Ref<UIView>& screen);
  void uncover();

  Ref<UIView> hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) override;
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  Ref<UIResponder> nextResponder() const override { return {}; }  // touches aren't passed on

 private:
  Ref<UIScrollView> scrollViewAt(CGPoint point, const Ref<UIEvent>& event);
  void moveToFront();

  Array recognizers_;
  bool ignoresTouches_ = false;
  // A second shield inside the touched scroll view. The scroll view wouldn't scroll if the shield above it received the
  // touch.
  Ref<TouchShield> scrollViewShield_;
  NSRunLoop::PassCallback passCallback_;
};
