// Timers that run a block, which gets the timer.
#pragma once
#include "platform/Foundation/RunLoops/NSTimer.h"

using NSTimerBlock = std::function<void(const Ref<NSTimer>&)>;

Ref<NSTimer> timerWithTimeIntervalRepeatsBlock(NSTimeInterval interval, bool repeats, NSTimerBlock block);
// Running on the calling thread, in the default mode.
Ref<NSTimer> scheduledTimerWithTimeIntervalRepeatsBlock(NSTimeInterval interval, bool repeats, NSTimerBlock block);
