// Detects whether the device's date can be trusted for decisions that can't be undone, like deleting expired films. The
// date may be wrong after the application's start, and for a moment whenever somebody sets it. After the device has
// slept, the application must first learn what has changed meanwhile, for example that a rental was extended.
#pragma once
#include <limits>

class DateWatch {
 public:
  DateWatch();
  // Returns how many seconds the device's date was moved since the last call, such as -3600 if somebody has set it back
  // by an hour. Returns 0 for less than a minute. Must be called about once a second.
  double detectChange();
  bool wasSet() const;                   // in the last ten minutes
  bool isSettled() const;                // ten minutes after the start, the last change or the device's last sleep
  bool isSinceStart(double date) const;  // between the application's start and now

 private:
  // In seconds since the device's boot, which don't depend on the date.
  double startTime_, settledTime_;
  double lastCheck_ = std::numeric_limits<double>::infinity();  // until the first one
  double bootDate_;                                             // date of the device's boot, computed at the last check
  bool wasSet_ = false;
};
