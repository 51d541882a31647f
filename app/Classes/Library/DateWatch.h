// Detects whether the device's date can be trusted for decisions that can't be undone, like deleting expired films. The
// date may be wrong after the application's start, and for a moment whenever somebody sets it.
#pragma once
#include <cstdint>

class DateWatch {
 public:
  DateWatch();
  // Returns how many seconds the device's date was moved since the last call, such as -3600 if somebody has set it back
  // by an hour. Returns 0 for less than a minute. Must be called about once a second.
  double detectChange();
  bool wasSet() const;                   // in the last ten minutes
  bool isSettled() const;                // ten minutes after the start or the last change
  bool isSinceStart(double date) const;  // between the application's start and now

 private:
  double startTime_;     // in seconds since the device's boot, which don't depend on the date
  int64_t settledTime_;  // uptime, which excludes the time that the device sleeps
  double bootDate_;      // date of the device's boot, computed at the last check
  bool wasSet_ = false;
};
