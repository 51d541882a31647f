// Writes what the screen shows as a PNG, once all that it loads has come and nothing has moved for a moment, and ends
// the application.
#pragma once
#include "platform/Runtime/Runtime.h"

class SettledPicture : public NSObject {
  OBJECT(SettledPicture, NSObject)
  static void writeToFile(const String& path);

  void look();
  OPERATION("look", look)

 private:
  void scheduleCheck();
  std::string path_;
  double startTime_ = 0;
};
