// An object that writes down what it is told, and when.
#pragma once
#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/Runtime/Values/Values.h"
#include "tests/SteppedClock.h"

class Diary : public NSObject {
  OBJECT(Diary, NSObject)
  void note(const String& what);
  OPERATION("note:", note)
  void ring(const Ref<NSTimer>& timer);  // notes its information, and ends it with the last ring
  OPERATION("ring:", ring)
  String answer(const String& question) { return format("%@!", question); }
  OPERATION("answer:", answer)
  String join(const String& first, const String& second);  // notes its answer
  OPERATION("join:with:", join)

  std::string take() { return std::exchange(text_, {}); }

  int rings = 0;

 private:
  std::string text_;
};
