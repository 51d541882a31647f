#include "platform/Foundation/RunLoops/NSRunLoop.h"

#include <limits>
#include <optional>

#include "platform/Foundation/RunLoops/DesktopEvents.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/Foundation/RunLoops/PendingCalls.h"
#include "platform/Foundation/Time/Clock.h"

IMPLEMENT(NSRunLoop)

NSRunLoop::NSRunLoop() : calls_(std::make_unique<PendingCalls>()) { addCommonMode(NSDefaultRunLoopMode); }
NSRunLoop::~NSRunLoop() {}

Ref<NSRunLoop> NSRunLoop::currentRunLoop() { return NSThread::currentThread()->runLoop(); }
Ref<NSRunLoop> NSRunLoop::mainRunLoop() { return NSThread::mainThread()->runLoop(); }

void NSRunLoop::run() { runFor(std::numeric_limits<double>::infinity()); }
void NSRunLoop::runFor(NSTimeInterval seconds) {
  auto limit = Clock::current().uptimeIn(seconds);
  do turn();
  while (!std::exchange(stopped_, false) && wait(limit));
}
void NSRunLoop::stop() {
  performInModesBlock(arrayOf(NSRunLoopCommonModes), [this] { stopped_ = true; });
}
bool NSRunLoop::runModeBeforeDate(Key mode, const Ref<NSDate>& date) {
  auto limit = Clock::current().uptimeIn(date->timeIntervalSinceNow());
  struct Inner {
    std::string &current, outer;
    ~Inner() { current = outer; }
  } inner{mode_, std::exchange(mode_, std::string(mode))};
  return turn() || (wait(limit) && turn());
}

bool NSRunLoop::turn() {
  Turn turn;
  if (DesktopEvents::arriveHere()) DesktopEvents::serve();
  bool ran = calls_->runDue(mode_);
  endTurn();
  return ran;
}
bool NSRunLoop::wait(int64_t limit) {
  // Events are served while the loop waits. What they did is finished before it sleeps on.
  std::optional<Turn> turn(std::in_place);
  return calls_->sleep(mode_, limit, [&] {
    if (Turn::current != &*turn) return;  // a loop inside of an event's handler sleeps
    endTurn();
    turn.reset();
    turn.emplace();
  });
}
void NSRunLoop::endTurn() {
  for (auto& each : std::vector(turnEnds_))
    if (auto run = each.lock()) (*run)();
}
NSRunLoop::TurnEnd NSRunLoop::whenTurnsEnd(std::function<void()> run) {
  std::erase_if(turnEnds_, [](auto& each) { return each.expired(); });
  auto end = std::make_shared<std::function<void()>>(std::move(run));
  turnEnds_.push_back(end);
  return end;
}

void NSRunLoop::addTimerForMode(const Ref<NSTimer>& timer, Key mode) { timer->enter(this, mode); }
void NSRunLoop::performInModesBlock(const Array& modes, std::function<void()> block) {
  calls_->add({std::move(block), modes, {}, {}, {}});
}

void NSRunLoop::setCurrentMode(Key mode) {
  mode_ = mode;
  performInModesBlock(arrayOf(mode_), [] {});  // a loop that sleeps looks for what is due in this mode
}
void NSRunLoop::addCommonMode(Key mode) { calls_->addCommonMode(mode); }
