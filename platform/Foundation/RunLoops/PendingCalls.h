// The calls that a run loop has to make, ordered by time. Any thread may add calls.
#pragma once
#include <condition_variable>
#include <map>
#include <mutex>

#include "platform/Runtime/Values/NSArray.h"

class PendingCalls {
 public:
  PendingCalls();
  ~PendingCalls();

  struct Call {
    std::function<void()> run;
    Array modes;  // null for the default mode
    // These are only set for delayed calls of an operation, which can be cancelled by them.
    Object target;
    Selector selector;
    Object argument;
  };
  using CallId = std::pair<int64_t, uint64_t>;  // when it is due, in nanoseconds of uptime, and a serial number

  CallId add(int64_t uptime, Call call);
  CallId add(Call call);  // due now
  void cancel(CallId id);
  void cancel(const std::function<bool(const Call&)>& matches);
  void close();  // removes all calls and ignores new ones, because the thread ends

  // Only the run loop calls the following functions, on its own thread.
  bool runDueCalls(Key mode);  // returns false if none was due; calls added meanwhile wait for the next pass
  // Sleeps until a call is due, something else wakes the thread, or the uptime reaches `limit`. Returns false if
  // `limit` has passed already.
  bool sleepUntilDue(Key mode, int64_t limit, const std::function<void()>& beforeSleep);
  void addCommonMode(Key mode);

 private:
  using Calls = std::map<CallId, Call>;

  bool runsInMode(Key mode, const Call& call) const;
  Calls::node_type takeDueCall(Key mode, CallId newest);
  int64_t nextDueTime(Key mode) const;
  void wakeThread();
  static void wakeAllThreads();

  std::mutex lock_;
  std::condition_variable woken_;
  Calls calls_;
  uint64_t lastNumber_ = 0;
  bool closed_ = false, servesEvents_ = false;
  std::vector<std::string> commonModes_;
};
