// Calls its target once for each frame of the screen.
#pragma once
#include "platform/Foundation/RunLoops/NSTimer.h"

class CADisplayLink : public NSObject {
  OBJECT(CADisplayLink, NSObject)
  static Ref<CADisplayLink> displayLinkWithTargetSelector(const Object& target, Selector selector);

  // Calls the target while the run loop runs in `mode`. A link can be added for several modes. It retains its target
  // until it is invalidated.
  void addToRunLoopForMode(const Ref<NSRunLoop>& loop, Key mode);
  void invalidate();

  PROPERTY(bool, paused, setPaused)
  READONLY(double, timestamp)  // the media time of the current frame
  READONLY(double, duration)   // the seconds between two frames

  void tick(const Ref<NSTimer>& timer);
  OPERATION("tick:", tick)

 private:
  Object target_;
  Selector selector_;
  std::vector<Ref<NSTimer>> timers_;  // one for each mode
  double timestamp_ = 0;
};
