// Creates timers that call a block, with the timer as its argument.
#pragma once
#include "platform/Foundation/RunLoops/NSTimer.h"

using NSTimerBlock = std::function<void(const Ref<NSTimer>&)>;

Ref<NSTimer> timerWithTimeIntervalRepeatsBlock(NSTimeInterval interval, bool repeats, NSTimerBlock block);
// Creates a timer and starts it on the calling thread, in the default mode.
Ref<NSTimer> scheduledTimerWithTimeIntervalRepeatsBlock(NSTimeInterval interval, bool repeats, NSTimerBlock block);
