/*
 * Calls operations by selector, with a check that the receiver implements them. Delayed calls wait
 * in the current thread's run loop and those for the main thread are handed to it as a block; both
 * end in `performSelectorWithObject`. A null receiver turns each of these calls into nothing.
 */
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Foundation/RunLoops/PendingCalls.h"
#include "platform/Foundation/Time/Clock.h"
#include "platform/Runtime/Log.h"

Object performSelectorWithObject(const Object& receiver, Selector selector, const Object& argument) {
  if (!receiver) return {};
  if (!hasOperation(*receiver, selector))
    assertionFailure(receiver->isa().name() + " doesn't implement " + std::string(Key(selector)));
  return send(*receiver, selector, {argument});
}

static PendingCalls& calls() { return NSRunLoop::currentRunLoop()->pendingCalls(); }

void performSelectorWithObjectAfterDelay(const Object& receiver, Selector selector, const Object& argument,
                                         NSTimeInterval delay) {
  performSelectorWithObjectAfterDelayInModes(receiver, selector, argument, delay, nullptr);
}
void performSelectorWithObjectAfterDelayInModes(const Object& receiver, Selector selector, const Object& argument,
                                                NSTimeInterval delay, const Array& modes) {
  if (!receiver) return;
  // The check for the operation happens when the call is due, not when it is scheduled, so a
  // missing operation is reported from the run loop.
  auto run = [=] { performSelectorWithObject(receiver, selector, argument); };
  // The cancel functions compare the receiver, selector and argument, which they couldn't read
  // from the block.
  calls().add(Clock::current().uptimeAfter(delay), {run, modes, receiver, selector, argument});
}

void cancelPreviousPerformRequestsWithTarget(const Object& target) {
  // Blocks from `performInModesBlock` are in the same list without a target. The test for null
  // keeps a null target from matching and cancelling them.
  calls().cancel([&](auto& call) { return target && call.target == target; });
}
void cancelPreviousPerformRequestsWithTargetSelectorObject(const Object& target, Selector selector,
                                                           const Object& argument) {
  calls().cancel([&](auto& call) {
    // An equal argument is enough, so another string with the same text cancels the call too.
    return target && call.target == target && call.selector == selector && equal(call.argument, argument);
  });
}

void performSelectorOnMainThreadWithObjectWaitUntilDone(const Object& receiver, Selector selector,
                                                        const Object& argument, bool wait) {
  performSelectorOnMainThreadWithObjectWaitUntilDoneModes(receiver, selector, argument, wait, nullptr);
}
void performSelectorOnMainThreadWithObjectWaitUntilDoneModes(const Object& receiver, Selector selector,
                                                             const Object& argument, bool wait, const Array& modes) {
  if (!receiver) return;
  // Captures copies, because without `wait` this function returns before the block runs, and the
  // caller's variables may be gone by then.
  auto run = [=] { return performSelectorWithObject(receiver, selector, argument); };
  NSThread::mainThread()->performBlockWaitUntilDoneModes(run, wait, modes);
}
