// Somebody sets the date. The time since the start of the device goes on as ever.
#pragma once
#include "platform/Foundation/Time/Clock.h"

class WrongClock : public Clock {
 public:
  WrongClock() : right_(replacement.exchange(this)) {}
  ~WrongClock() { replacement = right_; }
  double date() const override { return right_->date() + wrongBy; }
  int64_t uptime() const override { return right_->uptime(); }
  int64_t sinceBoot() const override { return right_->sinceBoot(); }
  bool skipTo(int64_t uptime) override { return right_->skipTo(uptime); }

  double wrongBy = 0;  // in seconds

 private:
  Clock* right_;
};
