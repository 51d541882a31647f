#include "platform/Foundation/RunLoops/NSRunLoop.h"

#include <limits>
#include <optional>

#include "platform/Foundation/RunLoops/DesktopEvents.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/Foundation/RunLoops/PendingCalls.h"
#include "platform/Foundation/Time/Clock.h"

IMPLEMENT(NSRunLoop)

NSRunLoop::NSRunLoop() : pendingCalls_(std::make_unique<PendingCalls>()) { addCommonMode(NSDefaultRunLoopMode); }
NSRunLoop::~NSRunLoop() {}

Ref<NSRunLoop> NSRunLoop::currentRunLoop() { return NSThread::currentThread()->runLoop(); }
Ref<NSRunLoop> NSRunLoop::mainRunLoop() { return NSThread::mainThread()->runLoop(); }

void NSRunLoop::run() { runFor(std::numeric_limits<double>::infinity()); }
void NSRunLoop::runFor(NSTimeInterval seconds) {
  auto limit = Clock::current().uptimeAfter(seconds);
  do runOnePass(mode_);
  while (!std::exchange(stopped_, false) && waitForDueCallUntil(limit, mode_));
}
void NSRunLoop::stop() {
  performInModesBlock(arrayOf(NSRunLoopCommonModes), [this] { stopped_ = true; });
}
bool NSRunLoop::runModeBeforeDate(Key mode, const Ref<NSDate>& date) {
  auto limit = Clock::current().uptimeAfter(date->timeIntervalSinceNow());
  std::string ownMode(mode);
  return runOnePass(ownMode) || (waitForDueCallUntil(limit, ownMode) && runOnePass(ownMode));
}

bool NSRunLoop::runOnePass(const std::string& mode) {
  Turn turn;
  if (DesktopEvents::isEventThread()) DesktopEvents::processPending();
  bool ran = pendingCalls_->runDueCalls(std::string(mode));  // a copy, because a call may change `mode_`
  notifyEndOfPass();
  return ran;
}
bool NSRunLoop::waitForDueCallUntil(int64_t limit, Key mode) {
  // While the loop waits, it also processes desktop events. Before it sleeps again, it ends the pass like `runOnePass`:
  // it calls the callbacks, and the end of `turn` destroys objects that were released meanwhile.
  std::optional<Turn> turn(std::in_place);
  return pendingCalls_->sleepUntilDue(mode, limit, [&] {
    if (Turn::current != &*turn) return;  // a nested run loop in an event handler is about to sleep
    notifyEndOfPass();
    turn.reset();
    turn.emplace();
  });
}
void NSRunLoop::notifyEndOfPass() {
  for (auto& callback : std::vector(passCallbacks_))
    if (auto call = callback.lock()) (*call)();
}
NSRunLoop::PassCallback NSRunLoop::callAfterEachPass(std::function<void()> run) {
  std::erase_if(passCallbacks_, [](auto& each) { return each.expired(); });
  auto callback = std::make_shared<std::function<void()>>(std::move(run));
  passCallbacks_.push_back(callback);
  return callback;
}

void NSRunLoop::addTimerForMode(const Ref<NSTimer>& timer, Key mode) { timer->scheduleInRunLoop(this, mode); }
void NSRunLoop::performInModesBlock(const Array& modes, std::function<void()> block) {
  pendingCalls_->add({std::move(block), modes, {}, {}, {}});
}

void NSRunLoop::setCurrentMode(Key mode) {
  mode_ = mode;
  performInModesBlock(arrayOf(mode_), [] {});  // wakes the loop, so that it looks for calls in the new mode
}
void NSRunLoop::addCommonMode(Key mode) { pendingCalls_->addCommonMode(mode); }
