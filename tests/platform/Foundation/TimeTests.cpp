#include <gtest/gtest.h>

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "tests/Log.h"
#include "tests/platform/Foundation/Diary.h"

namespace {

struct Time : testing::Test {
  void later(const char* what, double delay, const Array& modes = nullptr) {
    performSelectorWithObjectAfterDelayInModes(diary, "note:", what, delay, modes);
  }
  Ref<NSTimer> timer(double interval, const char* what, bool repeats) {
    return NSTimer::scheduledTimerWithTimeIntervalTargetSelectorUserInfoRepeats(interval, diary, "ring:", what,
                                                                                repeats);
  }
  SteppedClock clock;
  Ref<Diary> diary = make<Diary>();
  Ref<NSRunLoop> loop = NSRunLoop::mainRunLoop();
};

TEST_F(Time, ADateCountsSecondsOfTheClock) {
  auto now = NSDate::date();
  EXPECT_EQ(now->description()->utf8(), "2015-04-01 12:00:00 +0000");
  EXPECT_EQ(NSDate::dateWithTimeIntervalSince1970(-0.5)->description()->utf8(), "1969-12-31 23:59:59 +0000");
  clock.step(7200);
  EXPECT_EQ(now->timeIntervalSinceNow(), -7200);
  auto later = now->dateByAddingTimeInterval(7200);
  EXPECT_EQ(now->compare(later), -1);
  EXPECT_TRUE(equal(later, NSDate::date()));
}

TEST_F(Time, WhatIsDueRunsInTheOrderOfItsTimeThenOfTheCalls) {
  later("third", 0.3);
  later("first", 0.1);
  later("at once", 0);
  later("also third", 0.3);
  EXPECT_EQ(diary->take(), "") << "never inside the call";
  clock.step(0.2);
  EXPECT_EQ(diary->take(), "at once@0 first@0.1 ");
  clock.step(0.1);
  EXPECT_EQ(diary->take(), "third@0.3 also third@0.3 ");
}

TEST_F(Time, WhatACallBringsAboutRunsAtItsOwnTimeOnALaterTurn) {
  auto turnEnd = loop->callAfterEachPass([&] { later("settled", 5); });
  loop->performBlock([&] {
    later("chained", 0.1);
    loop->performBlock([&] { diary->note("next turn"); });
    loop->performBlock([&] { turnEnd = nullptr; });
  });
  clock.step(5);
  EXPECT_EQ(diary->take(), "next turn@0 chained@0.1 settled@5 ");
}

TEST_F(Time, DelayedSendsAreCalledOffByTheirTarget) {
  auto other = make<Diary>();
  performSelectorWithObjectAfterDelay(other, "note:", "stays", 1);
  later("a", 1);
  later("b", 1);
  later("a", 2);
  cancelPreviousPerformRequestsWithTargetSelectorObject(diary, "note:", "a");
  clock.step(2);
  EXPECT_EQ(diary->take(), "b@1 ");
  EXPECT_EQ(other->take(), "stays@1 ");

  later("gone", 1);
  loop->performBlock([&] { cancelPreviousPerformRequestsWithTarget(diary); });
  later("gone as well, though it was due in the same turn", 0);
  clock.step(1);
  EXPECT_EQ(diary->take(), "");
}

TEST_F(Time, AnOperationThatIsNotAnsweredIsReported) {
  Log log;
  performSelectorWithObjectAfterDelay(diary, "forgotten:", nullptr, 1);
  clock.step(1);
  EXPECT_TRUE(log.has("Diary doesn't implement forgotten:"));
}

TEST_F(Time, ATimerRingsAtWholeMultiplesUntilItIsInvalidated) {
  diary->rings = 4;
  Weak<NSTimer> once = timer(0.25, "once", false), thrice = timer(0.1, "thrice", true);
  clock.step(10);
  EXPECT_EQ(diary->take(), "thrice@0.1 thrice@0.2 once@0.25 thrice@0.3 ");
  EXPECT_FALSE(once) << "the loop lets go of timers that are over";
  EXPECT_FALSE(thrice);

  diary->rings = 60;
  thrice = timer(1. / 60, "frame", true);
  clock.step(1);
  EXPECT_FALSE(thrice) << "a second has sixty of them";
}

TEST_F(Time, WhatBelongsToAnotherModeWaits) {
  loop->addCommonMode("tracking");
  later("default", 0.1);
  later("common", 0.1, arrayOf(NSRunLoopCommonModes));
  later("modal", 0.1, arrayOf("modal", "tracking"));
  loop->setCurrentMode("tracking");
  clock.step(1);
  EXPECT_EQ(diary->take(), "common@0.1 modal@0.1 ");
  later("common", 0, arrayOf(NSRunLoopCommonModes));
  later("modal", 0, arrayOf("modal"));
  EXPECT_TRUE(loop->runModeBeforeDate("modal", NSDate::date()));
  EXPECT_EQ(diary->take(), "modal@1 ");
  loop->setCurrentMode(NSDefaultRunLoopMode);
  clock.step();
  EXPECT_EQ(diary->take(), "default@1 common@1 ");
}

}  // namespace
