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
  bool isDeliveredToView() const { return delivery_ == Delivery::Comes; }  // and not with a gesture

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
  CGPoint correctedLocation(CGPoint inWindow) const {
    return {inWindow.x + remainingMove_.x, inWindow.y + remainingMove_.y};
  }
  CGPoint location_, start_;  // in the window
  bool mayBeTap_ = true;
  CGPoint remainingMove_;  // of what was on its way when it was touched
  int finger_ = 0;
  enum class Delivery : uint8_t { NotYet, Waits, Comes, NoMore } delivery_ = Delivery::NotYet;  // a gesture may take it
};
