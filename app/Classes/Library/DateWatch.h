// Detects whether the device's date can be trusted for decisions that can't be undone, like deleting expired films. The
// date may be wrong after the application's start, and for a moment whenever somebody sets it.
#pragma once

class DateWatch {
 public:
  DateWatch();
  // Call this about once a second. Returns by how many seconds the date was set since the last call, or 0 if it was
  // less than a minute.
  double detectChange();
  bool wasSet() const;                   // in the last ten minutes
  bool isSettled() const;                // ten minutes after the start or the last change
  bool isSinceStart(double date) const;  // between the application's start and now

 private:
  // In seconds since the device's boot, which don't depend on the date.
  double startTime_, settledTime_;
  double bootDate_;  // date of the device's boot, computed at the last check
  bool wasSet_ = false;
};
