// Recognizes a swipe from the left edge, which pops the top screen of a navigation controller.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"

class BackSwipe : public UIPanGestureRecognizer {
  OBJECT(BackSwipe, UIPanGestureRecognizer)
  using Condition = std::function<bool()>;
  void init(const Object& target, Selector action, Condition canSwipeBack);
  bool acceptsStrayTouches() const override { return true; }

 protected:
  void touchesBegan() override;
  void touchesMoved() override;

 private:
  Condition canSwipeBack_;
  CGPoint start_;
};

// The screen that a finger is swiping away.
struct SwipedScreen {
  void moveTo(CGFloat x) const;

  Ref<UIViewController> screen;
  Array stackBefore, stackAfter;  // with and without this screen
  ScreenChange::Step finish;      // ends the transition to the screen below; empty until that has begun
};
