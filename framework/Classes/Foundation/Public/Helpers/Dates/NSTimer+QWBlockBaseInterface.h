// Create timers that call a block, with the timer as its argument.
#pragma once
#include "platform/Foundation/RunLoops/NSTimer.h"

using NSTimerBlock = std::function<void(const Ref<NSTimer>&)>;

Ref<NSTimer> timerWithTimeIntervalRepeatsBlock(NSTimeInterval interval, bool repeats, NSTimerBlock block);
// Also starts the timer, on the calling thread and in the default mode.
Ref<NSTimer> scheduledTimerWithTimeIntervalRepeatsBlock(NSTimeInterval interval, bool repeats, NSTimerBlock block);
