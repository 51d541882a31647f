// Runs blocks later for an object, and calls operations with several arguments: at once, later or on other threads. If
// the receiver is null, nothing happens.
#pragma once
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Runtime/Values/NSArray.h"

class NSThread;

// Runs the block on the calling thread, in the default mode unless modes are given. The receiver isn't retained. If it
// is destroyed first, the block is cancelled.
void performBlockAfterDelay(const Object& receiver, std::function<void()> block, NSTimeInterval delay);
void performBlockAfterDelayInModes(const Object& receiver, std::function<void()> block, NSTimeInterval delay,
                                   const Array& modes);
// Runs the block in a later pass of the main run loop, even if called on the main thread. Uses the common modes unless
// others are given.
void performBlockOnMainThread(const Object& receiver, std::function<void()> block);
void performBlockOnMainThreadInModes(const Object& receiver, std::function<void()> block, const Array& modes);
void cancelPeformBlock(const Object& receiver);  // cancels all waiting blocks of the receiver

// The arguments end at the first null. An operation with more parameters gets null for the others, and superfluous
// arguments are ignored.
void performSelectorWithObjectWithObjectAfterDelay(const Object& receiver, Selector selector, const Object& first,
                                                   const Object& second, NSTimeInterval delay);
void performSelectorOnMainThreadWithObjectWithObjectWaitUntilDone(const Object& receiver, Selector selector,
                                                                  const Object& first, const Object& second, bool wait);
void performSelectorOnMainThreadWithObjectWithObjectWithObjectWaitUntilDone(const Object& receiver, Selector selector,
                                                                            const Object& first, const Object& second,
                                                                            const Object& third, bool wait);
Object performSelectorWithObjects(const Object& receiver, Selector selector, const Array& objects);
Object performSelectorOnThreadWithObjectsWaitUntilDone(const Object& receiver, Selector selector,
                                                       const Ref<NSThread>& thread, const Array& objects, bool wait);
