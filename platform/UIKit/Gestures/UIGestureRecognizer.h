// Finds one kind of gesture in the touches of its view, and tells its targets whenever its state changes.
#pragma once
#include "platform/UIKit/Gestures/UITouch.h"

enum UIGestureRecognizerState : int64_t {
  UIGestureRecognizerStatePossible,
  UIGestureRecognizerStateBegan,
  UIGestureRecognizerStateChanged,
  UIGestureRecognizerStateEnded,
  UIGestureRecognizerStateCancelled,
  UIGestureRecognizerStateFailed,
  UIGestureRecognizerStateRecognized = UIGestureRecognizerStateEnded
};

class UIGestureRecognizer;

class UIGestureRecognizerDelegate {
 public:
  using Recognizer = const Ref<UIGestureRecognizer>&;
  virtual bool gestureRecognizerShouldBegin(Recognizer) { return true; }
  virtual bool gestureRecognizerShouldReceiveTouch(Recognizer, const Ref<UITouch>&) { return true; }
  // Otherwise one gesture ends the search for others in its touches. It is enough when one side agrees.
  virtual bool gestureRecognizerShouldRecognizeSimultaneouslyWithGestureRecognizer(Recognizer, Recognizer) {
    return false;
  }

 protected:
  ~UIGestureRecognizerDelegate() = default;
};

class UIGestureRecognizer : public NSObject {
  OBJECT(UIGestureRecognizer, NSObject)
  UIGestureRecognizer() { enabled_ = true; }
  void init() override {}
  void init(const Object& target, Selector action) { addTargetAction(target, action); }

  // Targets are not owned. The action gets the recognizer.
  void addTargetAction(const Object& target, Selector action);
  void removeTargetAction(const Object& target, Selector action);  // nothing stands for all

  READONLY(UIGestureRecognizerState, state)
  READONLY(Ref<UIView>, view)
  ACCESSORS(bool, enabled, setEnabled)  // turning it off cancels a gesture under way
  PROPERTY(Weak<UIGestureRecognizerDelegate>, delegate, setDelegate)
  void requireGestureRecognizerToFail(const Ref<UIGestureRecognizer>& other);  // this one waits until it is known

  CGPoint locationInView(const Ref<UIView>& view) const;  // between its touches
  READONLY(uint64_t, numberOfTouches)
  CGPoint locationOfTouchInView(uint64_t index, const Ref<UIView>& view) const;

  // What the touches and the view bring.
  bool shouldReceiveTouch(const Ref<UITouch>& touch);
  void handleEvent(const Ref<UIEvent>& event);
  void resetIfOver();
  void setView(const Ref<UIView>& view);
  void endWait();
  OPERATION("endWait", endWait)

 protected:
  // A subclass looks at its touches here and sets the state that it finds.
  virtual void touchesBegan() {}
  virtual void touchesMoved() {}
  virtual void touchesEnded() {}
  virtual void timerFired() {}
  virtual void reset() {}                                         // before the next gesture
  virtual bool canRejoin(const UITouch&) const { return false; }  // whether a finger that moves takes part again
  virtual uint64_t maximumTouches() const { return UINT64_MAX; }  // that can take part once it has begun
  virtual bool canPreventGestureRecognizer(const Ref<UIGestureRecognizer>&) const { return true; }

  void setState(UIGestureRecognizerState state);
  void fail() { setState(UIGestureRecognizerStateFailed); }
  void ignoreTouch(const Ref<UITouch>& finger);  // it has no part in the gesture
  void startTimer(double seconds);               // for timeIsUp, unless the gesture is decided before
  bool isOver() const { return state_ >= UIGestureRecognizerStateEnded; }
  bool hasBegun() const;                          // or would have, if it did not wait for others
  CGPoint location() const { return location_; }  // in the window
  std::vector<Ref<UITouch>> touchesDown() const;
  bool mayBeTap() const;  // none of its fingers has moved too far
  double eventTime() const { return eventTime_; }

 private:
  struct Action {
    Weak<NSObject> target;
    Selector selector;
  };
  void changeState(UIGestureRecognizerState state);
  bool shouldBegin();
  bool isWaitingForOthers() const;
  void addTouch(const Ref<UITouch>& touch);
  bool canJoin(const Ref<UITouch>& touch) const;
  void dropIdleTouches();
  bool tracksTouch(const Ref<UITouch>& touch) const;
  static bool isInActiveGesture(const Ref<UITouch>& finger);
  void cancelOtherRecognizers();
  void notifyWaitingRecognizers();
  void cancelGesture();

  std::vector<Action> actions_;
  UIGestureRecognizerState state_ = UIGestureRecognizerStatePossible;
  Weak<UIView> view_;
  bool enabled_;

  std::vector<Ref<UITouch>> touches_;  // since the last reset
  CGPoint location_;
  double eventTime_ = 0;
  std::vector<Weak<UIGestureRecognizer>> mustFailFirst_,
      waitingForThis_;                                    // those that must fail, and those for which this one must
  std::vector<UIGestureRecognizerState> deferredStates_;  // that it would have taken meanwhile
};
