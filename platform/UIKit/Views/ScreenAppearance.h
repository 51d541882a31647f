// Tracks whether a screen is visible, which of its appearance methods were called, and who calls the next one:
//   starts to appear      viewWillAppear       isShown
//   has appeared          viewDidAppear        isShown, hasAppeared
//   starts to disappear   viewWillDisappear
//   has disappeared       viewDidDisappear
//
// A transition can be reversed before it ends. For example, a screen is pushed, and another one is presented over it
// before the push has ended. The pushed screen then receives viewWillAppear, viewWillDisappear and viewDidDisappear. If
// it is popped while it is covered, it receives no further call. A second push doesn't reverse the first one but
// completes it, so the first screen receives all four calls.
#pragma once
#include <algorithm>
#include <cstdint>

class ScreenAppearance {
 public:
  // The part of the system that calls the appearance methods of a screen. The part that begins a transition also ends
  // it. If several begin the same transition, the last one in this list ends it.
  enum class Notifier : uint8_t {
    None,       // there is no transition
    Window,     // the view was added or removed directly; the transition ends with its next layout or its removal
    Host,       // other code calls the appearance methods itself, and may omit the last one
    Container,  // a container shows the screen, or appears or disappears with it
    Successor   // a sibling replaces the screen, and changes of the container no longer affect it
  };

  // `beginTransition` and `endTransition` return whether the caller has to notify the screen. Otherwise, that has
  // already happened, or another notifier does it.
  bool beginTransition(bool appears, bool animated, Notifier notifier) {
    if (appears == isShown_) {
      if (isInTransition()) notifier_ = std::max(notifier_, notifier);
      return false;
    }
    isShown_ = appears;
    isAnimated_ = animated;
    notifier_ = notifier;
    return true;
  }
  bool endTransition(Notifier notifier) {
    if (!isInTransition() || notifier != notifier_) return false;
    notifier_ = Notifier::None;
    return true;
  }
  void setShown(bool appears) {  // for other code that calls viewDidAppear or viewDidDisappear itself
    isShown_ = appears;
    notifier_ = Notifier::None;
  }

  bool isShown() const { return isShown_; }
  bool hasAppeared() const { return isShown_ && !isInTransition(); }
  bool isInTransition() const { return notifier_ != Notifier::None; }
  bool isAnimated() const { return isAnimated_; }
  Notifier notifier() const { return notifier_; }

  // True while the user sees the screen appear or disappear, from the first call until the end of the animation.
  bool isMoving() const { return notifier_ >= Notifier::Container; }
  bool isTransitioningIn() const { return isShown_ && isMoving(); }
  bool isTransitioningOut() const { return !isShown_ && isMoving(); }

 private:
  bool isShown_ = false, isAnimated_ = false;
  Notifier notifier_ = Notifier::None;
};
