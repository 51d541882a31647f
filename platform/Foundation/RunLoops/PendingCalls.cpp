/*
 * Stores calls in a map sorted by due time and then by serial number. Any thread adds or cancels
 * calls under `lock_`, and adding wakes the owning thread, which takes due calls out one by one
 * and otherwise sleeps. Calls run and are destroyed without the lock, so they may add or cancel
 * others. A registry of all instances serves to wake every thread when the shared clock skips
 * ahead.
 */
#include "platform/Foundation/RunLoops/PendingCalls.h"

#include <algorithm>
#include <limits>
#include <set>

#include "platform/Foundation/RunLoops/DesktopEvents.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/Time/Clock.h"
#include "platform/Runtime/Values/NSString.h"

namespace {

struct Registry {  // the pending calls of all threads
  std::mutex lock;
  std::set<PendingCalls*> calls;
};
Registry& registry() {
  // Never destroyed, so threads that end late in the program's exit can still unregister.
  static auto& registry = *new Registry;
  return registry;
}

}  // namespace

PendingCalls::PendingCalls() {
  std::lock_guard guard(registry().lock);
  registry().calls.insert(this);
}
PendingCalls::~PendingCalls() {
  std::lock_guard guard(registry().lock);
  registry().calls.erase(this);
}

PendingCalls::CallId PendingCalls::add(Call call) { return add(Clock::current().uptime(), std::move(call)); }

PendingCalls::CallId PendingCalls::add(int64_t uptime, Call call) {
  std::lock_guard guard(lock_);
  // The number keeps calls with the same due time in the order they were added. It starts at 1, so
  // a default id of {0, 0} matches no call.
  CallId id{uptime, ++lastNumber_};
  if (closed_) return id;
  calls_.emplace(id, std::move(call));
  wakeThread();
  return id;
}
// The caller must hold `lock_`, which guards `servesEvents_`. That flag tells in which of two ways
// the thread sleeps.
void PendingCalls::wakeThread() {
  if (servesEvents_)
    DesktopEvents::wakeEventThread();
  else
    woken_.notify_one();
}
void PendingCalls::wakeAllThreads() {
  // Locks the registry first and then each instance. The caller must not hold its own `lock_`, or
  // this would deadlock.
  std::lock_guard guard(registry().lock);
  for (auto calls : registry().calls) {
    std::lock_guard callsGuard(calls->lock_);
    calls->wakeThread();
  }
}

// Destroying a call may run any destructor. So the functions below declare `removed` before `guard`: it is destroyed
// after the lock has been released.

void PendingCalls::cancel(CallId id) {
  Calls::node_type removed;
  std::lock_guard guard(lock_);
  removed = calls_.extract(id);
}
void PendingCalls::cancel(const std::function<bool(const Call&)>& matches) {
  std::vector<Calls::node_type> removed;
  std::lock_guard guard(lock_);
  for (auto i = calls_.begin(); i != calls_.end();) {
    // Advances first, because extracting an element invalidates its iterator. `matches` runs under
    // the lock, so it must not call back into this object.
    auto call = i++;
    if (matches(call->second)) removed.push_back(calls_.extract(call));
  }
}
void PendingCalls::close() {
  Calls removed;
  std::lock_guard guard(lock_);
  // Set under the same lock as the swap, so no call can slip in between. Calls that are added
  // while the removed ones are destroyed are ignored, too.
  closed_ = true;
  removed.swap(calls_);
}

bool PendingCalls::runDueCalls(Key mode) {
  // Marks the end of this pass. If the last number is 7, a call added by a running call gets 8 and
  // is left for the next pass. Otherwise a call that keeps adding itself would hold the loop here
  // forever.
  CallId newest{Clock::current().uptime(), 0};
  {
    std::lock_guard guard(lock_);
    newest.second = lastNumber_;
  }
  bool ran = false;
  // Searches from the start each time, because the call that has just run may have cancelled
  // others.
  while (auto due = takeDueCall(mode, newest)) {
    due.mapped().run();
    ran = true;
  }
  return ran;
}
PendingCalls::Calls::node_type PendingCalls::takeDueCall(Key mode, CallId newest) {
  std::lock_guard guard(lock_);
  for (auto i = calls_.begin(); i != calls_.end() && i->first.first <= newest.first; ++i)
    if (i->first.second <= newest.second && runsInMode(mode, i->second)) return calls_.extract(i);
  return {};
}
// The caller must hold `lock_`. Without a call for this mode, the result is the maximum, so the
// limit alone decides how long to sleep.
int64_t PendingCalls::nextDueTime(Key mode) const {
  for (auto& [id, call] : calls_)
    if (runsInMode(mode, call)) return id.first;
  return std::numeric_limits<int64_t>::max();
}

bool PendingCalls::sleepUntilDue(Key mode, int64_t limit, const std::function<void()>& beforeSleep) {
  auto& clock = Clock::current();
  std::unique_lock guard(lock_);
  auto next = nextDueTime(mode), now = clock.uptime();
  // A call that is due exactly at the limit still counts, but without a due call the limit has
  // then passed.
  if (next <= now) return now <= limit;
  if (limit <= now) return false;
  auto wakeTime = std::min(next, limit);
  if (clock.skipTo(wakeTime)) {
    // `wakeAllThreads` locks every instance, including this one.
    guard.unlock();
    wakeAllThreads();  // the clock is the same for all threads, so their calls may be due, too
    return true;
  }

  // Limits each sleep to an hour, because the sum of the present time and a huge duration would overflow.
  constexpr int64_t hour = 3600'000'000'000;
  auto duration = std::min(wakeTime - now, hour);
  if (!DesktopEvents::isEventThread()) {
    // The wait may end early. That does no harm, because the result only says that the caller
    // should look again. The lock is held from the check above until the wait begins, so no added
    // call goes unnoticed.
    woken_.wait_for(guard, std::chrono::nanoseconds(duration));
    return true;
  }
  auto previous = std::exchange(servesEvents_, true);  // an event handler may run a nested loop
  guard.unlock();
  DesktopEvents::waitAndProcess(duration, beforeSleep);
  guard.lock();
  // Restores the former value instead of false: after a nested loop, the outer one is still
  // waiting for events and must be woken that way.
  servesEvents_ = previous;
  return true;
}

void PendingCalls::addCommonMode(Key mode) {
  std::lock_guard guard(lock_);
  commonModes_.emplace_back(mode);
}
bool PendingCalls::runsInMode(Key mode, const Call& call) const {
  if (!call.modes) return mode == NSDefaultRunLoopMode;
  // The default mode, too, counts as common only after `addCommonMode`. A call with an empty list
  // of modes runs in none.
  bool isCommon = std::find(commonModes_.begin(), commonModes_.end(), mode) != commonModes_.end();
  return std::any_of(call.modes->begin(), call.modes->end(), [&](auto& name) {
    Key callMode = as<NSString>(name);
    return callMode == mode || (isCommon && callMode == NSRunLoopCommonModes);
  });
}
