#include "tests/platform/Foundation/Diary.h"

IMPLEMENT(Diary)

void Diary::note(const String& entry) {
  text_ += format("%@@%g ", entry, double(Clock::current().uptime()) / 1e9)->utf8();
}
void Diary::ring(const Ref<NSTimer>& timer) {
  note(as<NSString>(timer->userInfo()));
  // Set `rings` before the timer fires: counting down from 0 gives -1, which doesn't stop the
  // timer.
  if (--rings == 0) timer->invalidate();
}
String Diary::join(const String& first, const String& second) {
  auto joined = format("%@+%@", first, second);
  note(joined);
  return joined;
}
