// What a run loop is to call, in the order of time and arrival. Any thread may add to it.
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
    Array modes;  // none: the default one
    // What a delayed send sends. It is called off by these.
    Object target;
    Selector selector;
    Object argument;
  };
  using CallId = std::pair<int64_t, uint64_t>;  // its time by the clock's uptime, its number

  CallId add(int64_t uptime, Call call);
  CallId add(Call call);  // due at once
  void cancel(CallId place);
  void cancel(const std::function<bool(const Call&)>& chosen);
  void close();  // the thread ends: nothing is called any more

  // For the loop, on its own thread.
  bool runDueCalls(Key mode);  // all that waited before; what they add is for the next turn
  // Sleeps until a call is due, something else happens, or the time has come. False: it had come already.
  bool sleepUntilDue(Key mode, int64_t limit, const std::function<void()>& beforeSleep);
  void addCommonMode(Key mode);

 private:
  using Calls = std::map<CallId, Call>;

  bool runsInMode(Key mode, const Call& call) const;
  Calls::node_type takeDueCall(Key mode, CallId last);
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
