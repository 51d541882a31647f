// Calls its target once for each frame of the screen.
#pragma once
#include "platform/Foundation/RunLoops/NSTimer.h"

class CADisplayLink : public NSObject {
  OBJECT(CADisplayLink, NSObject)
  static Ref<CADisplayLink> displayLinkWithTargetSelector(const Object& target, Selector selector);

  // It runs in the modes that it has been added for, and owns its target until it is invalidated.
  void addToRunLoopForMode(const Ref<NSRunLoop>& loop, Key mode);
  void invalidate();

  PROPERTY(bool, paused, setPaused)
  READONLY(double, timestamp)  // of this frame, in media time
  READONLY(double, duration)   // from one to the next

  void tick(const Ref<NSTimer>& timer);
  OPERATION("tick:", tick)

 private:
  Object target_;
  Selector selector_;
  std::vector<Ref<NSTimer>> timers_;  // one a mode
  double timestamp_ = 0;
};
