// Operations sent by name: now, later, or on the main thread. The receiver and the argument are kept until then.
#pragma once
#include "platform/Foundation/Time/NSDate.h"

// An operation that is not answered is reported.
Object performSelectorWithObject(const Object& receiver, Selector selector, const Object& argument);

// On the calling thread, on a later turn of its run loop even without a delay; in the default mode unless modes are
// given.
void performSelectorWithObjectAfterDelay(const Object& receiver, Selector selector, const Object& argument,
                                         NSTimeInterval delay);
void performSelectorWithObjectAfterDelayInModes(const Object& receiver, Selector selector, const Object& argument,
                                                NSTimeInterval delay, const Array& modes);
// Call off the delayed sends of the calling thread: all to the receiver, or those of one operation and argument.
void cancelPreviousPerformRequestsWithTarget(const Object& target);
void cancelPreviousPerformRequestsWithTargetSelectorObject(const Object& target, Selector selector,
                                                           const Object& argument);

// In the common modes unless others are given. Waiting for the own thread sends at once.
void performSelectorOnMainThreadWithObjectWaitUntilDone(const Object& receiver, Selector selector,
                                                        const Object& argument, bool wait);
void performSelectorOnMainThreadWithObjectWaitUntilDoneModes(const Object& receiver, Selector selector,
                                                             const Object& argument, bool wait, const Array& modes);
