// Blocks that run later on behalf of an object, and operations sent later or elsewhere with several arguments. Without
// a receiver nothing happens.
#pragma once
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Runtime/Values/NSArray.h"

class NSThread;

// The block is called off when the receiver dies, which it does not keep from dying. It runs on the calling thread, in
// the default mode unless modes are given.
void performBlockAfterDelay(const Object& receiver, std::function<void()> block, NSTimeInterval delay);
void performBlockAfterDelayInModes(const Object& receiver, std::function<void()> block, NSTimeInterval delay,
                                   const Array& modes);
// On a later turn, also when this is the main thread; in the common modes unless others are given.
void performBlockOnMainThread(const Object& receiver, std::function<void()> block);
void performBlockOnMainThreadInModes(const Object& receiver, std::function<void()> block, const Array& modes);
void cancelPeformBlock(const Object& receiver);  // all that it still has waiting

// Lists of arguments end at the first that is nothing. What an operation does not get is nothing; what it does not take
// is left out.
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
