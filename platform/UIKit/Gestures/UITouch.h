// A finger on the screen, from the moment it comes down until it leaves. It stays with the view that it came down on.
#pragma once
#include "platform/UIKit/Views/UIView.h"

enum UITouchPhase : int64_t {
  UITouchPhaseBegan,
  UITouchPhaseMoved,
  UITouchPhaseStationary,
  UITouchPhaseEnded,
  UITouchPhaseCancelled
};

class UIGestureRecognizer;

class UITouch : public NSObject {
  OBJECT(UITouch, NSObject)
  READONLY(UITouchPhase, phase)
  READONLY(double, timestamp)  // of its last change, in media time
  READONLY(uint64_t, tapCount)
  READONLY(Ref<UIWindow>, window)
  READONLY(Ref<UIView>, view)
  READONLY(Array, gestureRecognizers)  // those that see it, from the view outwards

  // In the window's space where no view is given.
  CGPoint locationInView(const Ref<UIView>& view) const;

  bool isDown() const { return phase_ < UITouchPhaseEnded; }
  bool mayBeTap() const { return mayBeTap_; }  // it has never gone further than a finger that means to rest
  bool isWithView() const { return toView_ == ToView::Comes; }  // and not with a gesture

  void reachView();  // that of a finger which rests on what can be scrolled
  OPERATION("reachView", reachView)

 private:
  friend class Touches;
  UITouchPhase phase_ = UITouchPhaseBegan;
  double timestamp_ = 0;
  uint64_t tapCount_ = 1;
  Weak<UIWindow> window_;
  Weak<UIView> view_;
  std::vector<Weak<UIGestureRecognizer>> gestureRecognizers_;  // they keep it, and go with their views
  CGPoint placeOf(CGPoint inWindow) const { return {inWindow.x + wayToGo_.x, inWindow.y + wayToGo_.y}; }
  CGPoint location_, began_;  // in the window
  bool mayBeTap_ = true;
  CGPoint wayToGo_;  // of what was on its way when it was touched
  int finger_ = 0;
  enum class ToView : uint8_t { NotYet, Waits, Comes, NoMore } toView_ = ToView::NotYet;  // a gesture may take it
};
