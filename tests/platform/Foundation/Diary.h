// An object that records the calls it receives, and their times.
#pragma once
#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/Runtime/Values/Values.h"
#include "tests/SteppedClock.h"

class Diary : public NSObject {
  OBJECT(Diary, NSObject)
  void note(const String& entry);
  OPERATION("note:", note)
  void ring(const Ref<NSTimer>& timer);  // records the timer's user info, and invalidates the timer at the last call
  OPERATION("ring:", ring)
  String answer(const String& question) { return format("%@!", question); }
  OPERATION("answer:", answer)
  String join(const String& first, const String& second);  // records its result
  OPERATION("join:with:", join)

  std::string take() { return std::exchange(text_, {}); }

  int rings = 0;

 private:
  std::string text_;
};
