// A finger that comes in from the left edge, to pull the top screen of a stack away.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"

class BackSwipe : public UIPanGestureRecognizer {
  OBJECT(BackSwipe, UIPanGestureRecognizer)
  using Question = std::function<bool()>;
  void init(const Object& target, Selector action, Question leadsBack);

 protected:
  void touchesBegan() override;
  void touchesMoved() override;

 private:
  Question leadsBack_;
  CGPoint start_;
};

struct PulledScreen {
  void moveTo(CGFloat x) const;

  Ref<UIViewController> screen;
  Array former, next;          // the stack with it, and without
  ScreenChange::Step arrived;  // there once the exchange has begun
};
