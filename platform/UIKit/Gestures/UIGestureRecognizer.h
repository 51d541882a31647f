// Recognizes one kind of gesture in the touches of its view. It calls its targets when the gesture begins, changes,
// ends or is cancelled, but not if it fails.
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
  // By default, a gesture that begins cancels the other gestures of its touches. Both continue if the delegate of one
  // of them returns true here.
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

  // Targets are weak references. Their action receives the recognizer.
  void addTargetAction(const Object& target, Selector action);
  void removeTargetAction(const Object& target, Selector action);  // null stands for all targets or actions

  READONLY(UIGestureRecognizerState, state)
  READONLY(Ref<UIView>, view)
  ACCESSORS(bool, enabled, setEnabled)  // disabling it cancels the current gesture
  PROPERTY(Weak<UIGestureRecognizerDelegate>, delegate, setDelegate)
  void requireGestureRecognizerToFail(const Ref<UIGestureRecognizer>& other);  // begins only after `other` has failed

  CGPoint locationInView(const Ref<UIView>& view) const;  // the center of the touches
  READONLY(uint64_t, numberOfTouches)
  CGPoint locationOfTouchInView(uint64_t index, const Ref<UIView>& view) const;

  // These functions are called by the classes that deliver touches, by the view and by the timer.
  bool shouldReceiveTouch(const Ref<UITouch>& touch);
  void handleEvent(const Ref<UIEvent>& event);
  void resetIfOver();
  void setView(const Ref<UIView>& view);
  void handleTimeout();
  OPERATION("handleTimeout", handleTimeout)
  // A stray touch wasn't meant for the view under the finger, for example because the finger only stops the scrolling.
  // Gestures that move or zoom the whole view accept it, whatever lies under the finger. Most others don't.
  virtual bool acceptsStrayTouches() const;

 protected:
  // Subclasses examine the touches in these functions and call `setState`.
  virtual void touchesBegan() {}
  virtual void touchesMoved() {}
  virtual void touchesEnded() {}
  virtual void timerFired() {}
  virtual void reset() {}  // called after a gesture, before the next one can begin
  virtual bool canRejoin(const UITouch&) const { return false; }  // whether an ignored finger takes part again
  virtual uint64_t maximumTouches() const { return UINT64_MAX; }  // further ones are ignored once the gesture has begun
  virtual bool canPreventGestureRecognizer(const Ref<UIGestureRecognizer>&) const { return true; }

  void setState(UIGestureRecognizerState state);
  void fail() { setState(UIGestureRecognizerStateFailed); }
  void ignoreTouch(const Ref<UITouch>& finger);
  void startTimer(double seconds);  // calls `timerFired`, unless the gesture ends before
  bool isOver() const { return state_ >= UIGestureRecognizerStateEnded; }
  bool hasBegun() const;                          // also true while it waits for other recognizers to fail
  CGPoint location() const { return location_; }  // in the window
  std::vector<Ref<UITouch>> touchesDown() const;
  CGFloat farthestMovement() const;  // of any finger, from where it touched the screen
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
  void dropTouchesOfEndedGesture();
  bool tracksTouch(const Ref<UITouch>& touch) const;
  static bool isInActiveGesture(const Ref<UITouch>& finger);
  void cancelOtherRecognizers();
  void notifyWaitingRecognizers();
  void cancelGesture();

  std::vector<Action> actions_;
  UIGestureRecognizerState state_ = UIGestureRecognizerStatePossible;
  Weak<UIView> view_;
  bool enabled_;

  std::vector<Ref<UITouch>> touches_;  // touches since the last `reset`, without ignored ones
  CGPoint location_;
  double eventTime_ = 0;
  // Recognizers that must fail before this one can begin, and those that wait for this one to fail.
  std::vector<Weak<UIGestureRecognizer>> mustFailFirst_, waitingForThis_;
  std::vector<UIGestureRecognizerState> deferredStates_;  // to be set once `mustFailFirst_` have failed
};
