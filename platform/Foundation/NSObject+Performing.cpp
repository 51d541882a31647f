/*
 * Sends selectors to an object after a delay or on another thread. Delayed calls are stored in the
 * pending calls of the current thread's run loop, where the cancel functions look for them, so a
 * call must be cancelled on the thread that scheduled it. Calls for a given thread go through
 * `perform`, which hands that thread a block.
 */
#include "platform/Foundation/Clock.h"
#include "platform/Foundation/NSObject+Performing.h"
#include "platform/Foundation/NSRunLoop.h"
#include "platform/Foundation/NSThread.h"
#include "platform/Foundation/PendingCalls.h"

namespace {

void perform(NSObject& receiver, Selector selector, const Ref<NSThread>& thread, const Object& argument, bool wait,
             const Array& modes) {
  // The receiver comes as a plain reference, so the block holds an `Object` to keep it alive until
  // the thread gets to it.
  auto block = [kept = Object(&receiver), selector, argument] { return send(*kept, selector, {argument}); };
  thread->performBlockWaitUntilDoneModes(block, wait, modes);
}
PendingCalls& calls() { return NSRunLoop::currentRunLoop()->calls(); }

}  // namespace

void performSelectorWithObjectAfterDelay(NSObject& receiver, Selector selector, const Object& argument,
                                         NSTimeInterval delay) {
  performSelectorWithObjectAfterDelayInModes(receiver, selector, argument, delay, nullptr);
}
void performSelectorWithObjectAfterDelayInModes(NSObject& receiver, Selector selector, const Object& argument,
                                                NSTimeInterval delay, const Array& modes) {
  Object kept(&receiver);
  // Target, selector and argument are stored beside the block, because the cancel functions
  // compare them and can't look into a lambda.
  calls().add(Clock::current().uptimeIn(delay),
              {[=] { send(*kept, selector, {argument}); }, modes, kept, selector, argument});
}

void cancelPreviousPerformRequestsWithTarget(NSObject& target) {
  calls().callOff([&](auto& call) { return call.target == &target; });
}
void cancelPreviousPerformRequestsWithTargetSelectorObject(NSObject& target, Selector selector,
                                                           const Object& argument) {
  calls().callOff([&](auto& call) {
    // The target must be the very same object, but the argument only an equal one.
    return call.target == &target && call.selector == selector && equal(call.argument, argument);
  });
}

void performSelectorOnMainThreadWithObjectWaitUntilDone(NSObject& receiver, Selector selector, const Object& argument,
                                                        bool wait) {
  perform(receiver, selector, NSThread::mainThread(), argument, wait, nullptr);
}
void performSelectorOnMainThreadWithObjectWaitUntilDoneModes(NSObject& receiver, Selector selector,
                                                             const Object& argument, bool wait, const Array& modes) {
  perform(receiver, selector, NSThread::mainThread(), argument, wait, modes);
}
void performSelectorOnThreadWithObjectWaitUntilDone(NSObject& receiver, Selector selector, const Ref<NSThread>& thread,
                                                    const Object& argument, bool wait) {
  perform(receiver, selector, thread, argument, wait, nullptr);
}
