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
  using Place = std::pair<int64_t, uint64_t>;  // its time by the clock's uptime, its number

  Place add(int64_t uptime, Call call);
  Place add(Call call);  // due at once
  void callOff(Place place);
  void callOff(const std::function<bool(const Call&)>& chosen);
  void close();  // the thread ends: nothing is called any more

  // For the loop, on its own thread.
  bool runDue(Key mode);  // all that waited before; what they add is for the next turn
  // Sleeps until a call is due, something else happens, or the time has come. False: it had come already.
  bool sleep(Key mode, int64_t limit, const std::function<void()>& beforeSleep);
  void addCommonMode(Key mode);

 private:
  using Calls = std::map<Place, Call>;

  bool runsIn(Key mode, const Call& call) const;
  Calls::node_type takeDue(Key mode, Place last);
  int64_t nextDue(Key mode) const;
  void wake();
  static void wakeAll();

  std::mutex lock_;
  std::condition_variable woken_;
  Calls calls_;
  uint64_t count_ = 0;
  bool closed_ = false, servesEvents_ = false;
  std::vector<std::string> commonModes_;
};
