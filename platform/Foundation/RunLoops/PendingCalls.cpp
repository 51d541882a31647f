#include "platform/Foundation/RunLoops/PendingCalls.h"

#include <algorithm>
#include <limits>
#include <set>

#include "platform/Foundation/RunLoops/DesktopEvents.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/Time/Clock.h"
#include "platform/Runtime/Values/NSString.h"

namespace {

struct All {  // of every thread
  std::mutex lock;
  std::set<PendingCalls*> calls;
};
All& all() {
  static auto& all = *new All;
  return all;
}

}  // namespace

PendingCalls::PendingCalls() {
  std::lock_guard guard(all().lock);
  all().calls.insert(this);
}
PendingCalls::~PendingCalls() {
  std::lock_guard guard(all().lock);
  all().calls.erase(this);
}

PendingCalls::CallId PendingCalls::add(Call call) { return add(Clock::current().uptime(), std::move(call)); }

PendingCalls::CallId PendingCalls::add(int64_t uptime, Call call) {
  std::lock_guard guard(lock_);
  CallId place{uptime, ++lastNumber_};
  if (closed_) return place;
  calls_.emplace(place, std::move(call));
  wakeThread();
  return place;
}
void PendingCalls::wakeThread() {
  if (servesEvents_)
    DesktopEvents::wakeEventThread();
  else
    woken_.notify_one();
}
void PendingCalls::wakeAllThreads() {
  std::lock_guard guard(all().lock);
  for (auto calls : all().calls) {
    std::lock_guard asleepOrAwake(calls->lock_);
    calls->wakeThread();
  }
}

// A call that is dropped may let go of anything, so that this is done without the lock.

void PendingCalls::cancel(CallId place) {
  Calls::node_type dropped;
  std::lock_guard guard(lock_);
  dropped = calls_.extract(place);
}
void PendingCalls::cancel(const std::function<bool(const Call&)>& chosen) {
  std::vector<Calls::node_type> dropped;
  std::lock_guard guard(lock_);
  for (auto i = calls_.begin(); i != calls_.end();) {
    auto call = i++;
    if (chosen(call->second)) dropped.push_back(calls_.extract(call));
  }
}
void PendingCalls::close() {
  Calls dropped;
  std::lock_guard guard(lock_);
  closed_ = true;
  dropped.swap(calls_);
}

bool PendingCalls::runDueCalls(Key mode) {
  CallId last{Clock::current().uptime(), 0};
  {
    std::lock_guard guard(lock_);
    last.second = lastNumber_;
  }
  bool ran = false;
  while (auto due = takeDueCall(mode, last)) {
    due.mapped().run();
    ran = true;
  }
  return ran;
}
PendingCalls::Calls::node_type PendingCalls::takeDueCall(Key mode, CallId last) {
  std::lock_guard guard(lock_);
  for (auto i = calls_.begin(); i != calls_.end() && i->first.first <= last.first; ++i)
    if (i->first.second <= last.second && runsInMode(mode, i->second)) return calls_.extract(i);
  return {};
}
int64_t PendingCalls::nextDueTime(Key mode) const {
  for (auto& [place, call] : calls_)
    if (runsInMode(mode, call)) return place.first;
  return std::numeric_limits<int64_t>::max();
}

bool PendingCalls::sleepUntilDue(Key mode, int64_t limit, const std::function<void()>& beforeSleep) {
  auto& clock = Clock::current();
  std::unique_lock guard(lock_);
  auto next = nextDueTime(mode), now = clock.uptime();
  if (next <= now) return now <= limit;
  if (limit <= now) return false;
  auto until = std::min(next, limit);
  if (clock.skipTo(until)) {
    guard.unlock();
    wakeAllThreads();  // for them it is later too
    return true;
  }

  constexpr int64_t hour = 3600'000'000'000;  // waking up for nothing does no harm, a sum that overflows does
  auto patience = std::min(until - now, hour);
  if (!DesktopEvents::isEventThread()) {
    woken_.wait_for(guard, std::chrono::nanoseconds(patience));
    return true;
  }
  auto outer = std::exchange(servesEvents_, true);  // a handler may run the loop once more
  guard.unlock();
  DesktopEvents::waitAndProcess(patience, beforeSleep);
  guard.lock();
  servesEvents_ = outer;
  return true;
}

void PendingCalls::addCommonMode(Key mode) {
  std::lock_guard guard(lock_);
  commonModes_.emplace_back(mode);
}
bool PendingCalls::runsInMode(Key mode, const Call& call) const {
  if (!call.modes) return mode == NSDefaultRunLoopMode;
  bool common = std::find(commonModes_.begin(), commonModes_.end(), mode) != commonModes_.end();
  return std::any_of(call.modes->begin(), call.modes->end(), [&](auto& each) {
    Key name = as<NSString>(each);
    return name == mode || (common && name == NSRunLoopCommonModes);
  });
}
