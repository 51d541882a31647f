// Tells whether the device's date can be trusted with what can't be undone. It may be wrong after a start, and for a
// moment whenever somebody sets it.
#pragma once

class DateWatch {
 public:
  DateWatch();
  // Every second or so. Answers by how much the date was set since, and 0 for less than a minute.
  double detectChange();
  bool wasSet() const;                   // during the last ten minutes
  bool isSettled() const;                // it wasn't, and the start is as long ago
  bool isSinceStart(double date) const;  // after the start, by the date as it is now

 private:
  // All but the date in seconds since the device was started, which nobody sets.
  double startTime_, settledTime_;
  double bootDate_;  // the date of the device's start, as it follows from that of the last look
  bool wasSet_ = false;
};
