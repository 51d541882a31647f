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
  do runOnePass();
  while (!std::exchange(stopped_, false) && waitUntil(limit));
}
void NSRunLoop::stop() {
  performInModesBlock(arrayOf(NSRunLoopCommonModes), [this] { stopped_ = true; });
}
bool NSRunLoop::runModeBeforeDate(Key mode, const Ref<NSDate>& date) {
  auto limit = Clock::current().uptimeAfter(date->timeIntervalSinceNow());
  struct Inner {
    std::string &current, outer;
    ~Inner() { current = outer; }
  } inner{mode_, std::exchange(mode_, std::string(mode))};
  return runOnePass() || (waitUntil(limit) && runOnePass());
}

bool NSRunLoop::runOnePass() {
  Turn turn;
  if (DesktopEvents::isEventThread()) DesktopEvents::processPending();
  bool ran = pendingCalls_->runDueCalls(mode_);
  notifyEndOfPass();
  return ran;
}
bool NSRunLoop::waitUntil(int64_t limit) {
  // Events are served while the loop waits. What they did is finished before it sleeps on.
  std::optional<Turn> turn(std::in_place);
  return pendingCalls_->sleepUntilDue(mode_, limit, [&] {
    if (Turn::current != &*turn) return;  // a loop inside of an event's handler sleeps
    notifyEndOfPass();
    turn.reset();
    turn.emplace();
  });
}
void NSRunLoop::notifyEndOfPass() {
  for (auto& each : std::vector(passCallbacks_))
    if (auto run = each.lock()) (*run)();
}
NSRunLoop::PassCallback NSRunLoop::callAfterEachPass(std::function<void()> run) {
  std::erase_if(passCallbacks_, [](auto& each) { return each.expired(); });
  auto end = std::make_shared<std::function<void()>>(std::move(run));
  passCallbacks_.push_back(end);
  return end;
}

void NSRunLoop::addTimerForMode(const Ref<NSTimer>& timer, Key mode) { timer->scheduleInRunLoop(this, mode); }
void NSRunLoop::performInModesBlock(const Array& modes, std::function<void()> block) {
  pendingCalls_->add({std::move(block), modes, {}, {}, {}});
}

void NSRunLoop::setCurrentMode(Key mode) {
  mode_ = mode;
  performInModesBlock(arrayOf(mode_), [] {});  // a loop that sleeps looks for what is due in this mode
}
void NSRunLoop::addCommonMode(Key mode) { pendingCalls_->addCommonMode(mode); }
