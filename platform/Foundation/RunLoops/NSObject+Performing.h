// Calls operations by name: at once, after a delay, or on the main thread. The receiver and the argument are retained
// until then.
#pragma once
#include "platform/Foundation/Time/NSDate.h"

// Reports a failed assertion if the receiver doesn't implement the operation.
Object performSelectorWithObject(const Object& receiver, Selector selector, const Object& argument);

// The current thread's run loop calls the operation, so it never runs before these functions return, even if the delay
// is 0. Without `modes`, it runs in the default mode.
void performSelectorWithObjectAfterDelay(const Object& receiver, Selector selector, const Object& argument,
                                         NSTimeInterval delay);
void performSelectorWithObjectAfterDelayInModes(const Object& receiver, Selector selector, const Object& argument,
                                                NSTimeInterval delay, const Array& modes);
// These cancel delayed calls of the current thread: all calls to the target, or only those with the same operation and
// an equal argument.
void cancelPreviousPerformRequestsWithTarget(const Object& target);
void cancelPreviousPerformRequestsWithTargetSelectorObject(const Object& target, Selector selector,
                                                           const Object& argument);

// Without `modes`, the operation runs in the common modes. With `wait`, the function returns when the operation has
// run; if called on the main thread, it runs the operation at once.
void performSelectorOnMainThreadWithObjectWaitUntilDone(const Object& receiver, Selector selector,
                                                        const Object& argument, bool wait);
void performSelectorOnMainThreadWithObjectWaitUntilDoneModes(const Object& receiver, Selector selector,
                                                             const Object& argument, bool wait, const Array& modes);
