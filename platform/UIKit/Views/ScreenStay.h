// What a screen has been told of its stay before the viewer, and who tells it the rest:
//   it begins to come     viewWillAppear       isShown
//   it is there           viewDidAppear        isShown, hasAppeared
//   it begins to leave    viewWillDisappear
//   it has gone           viewDidDisappear
//
// It may turn back on the way, and is told so at once. Pushed, and covered half way by a presented screen, it hears:
// will appear, will disappear, did disappear. Popped while it is covered, it hears no more; popped after it has come
// back, all four. Another push covers nobody half way: it ends the first one, so that the screen hears all four.
#pragma once
#include <algorithm>
#include <cstdint>

class ScreenStay {
 public:
  // Whoever begins a way in or out ends it, too. When several begin the same one, the last of them in this list does.
  enum class Teller : uint8_t {
    Nobody,     // it is over
    Window,     // the view was put there, or taken out, without a word: over once it is laid out, or gone
    Host,       // tells the screen by hand, and may leave out the end
    Container,  // what becomes of a container becomes of all that lies in it
    Successor   // a sibling that takes its place: what becomes of the container doesn't concern it any more
  };

  // Both answer whether the screen is to be told: who has been told isn't told again.
  bool beginTransition(bool shows, bool animated, Teller teller) {
    if (shows == isShown_) {
      if (isInTransition()) teller_ = std::max(teller_, teller);
      return false;
    }
    isShown_ = shows;
    isAnimated_ = animated;
    teller_ = teller;
    return true;
  }
  bool endTransition(Teller teller) {
    if (!isInTransition() || teller != teller_) return false;
    teller_ = Teller::Nobody;
    return true;
  }
  void setShown(bool shows) {  // by hand, that it is there or has gone
    isShown_ = shows;
    teller_ = Teller::Nobody;
  }

  bool isShown() const { return isShown_; }
  bool hasAppeared() const { return isShown_ && !isInTransition(); }
  bool isInTransition() const { return teller_ != Teller::Nobody; }
  bool isAnimated() const { return isAnimated_; }
  Teller teller() const { return teller_; }

  // Before the viewer's eyes, from the first word of it until all has arrived.
  bool isMoving() const { return teller_ >= Teller::Container; }
  bool isComing() const { return isShown_ && isMoving(); }
  bool isLeaving() const { return !isShown_ && isMoving(); }

 private:
  bool isShown_ = false, isAnimated_ = false;
  Teller teller_ = Teller::Nobody;
};
