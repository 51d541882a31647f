// Writes a screenshot as a PNG file and terminates the application. It waits until everything is loaded and nothing
// moves any more, but at most 10 seconds.
#pragma once
#include "platform/Runtime/Runtime.h"

class DelayedScreenshot : public NSObject {
  OBJECT(DelayedScreenshot, NSObject)
  static void writeToFile(const String& path);

  void writeWhenSettled();
  OPERATION("writeWhenSettled", writeWhenSettled)

 private:
  void scheduleSettledCheck();
  std::string path_;
  double startTime_ = 0;
};
