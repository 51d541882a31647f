/*
 * Checks dates, delayed calls, timers and run loop modes against a clock that moves only when a
 * test steps it. Calls and timers are scheduled on the main run loop, clock.step() lets the due
 * ones run, and the diary records each entry with the time at which it ran. Taking the entries
 * also empties the diary, so each expectation covers just what happened since the last one.
 */
#include <gtest/gtest.h>

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "tests/Log.h"
#include "tests/platform/Foundation/Diary.h"

namespace {

struct Time : testing::Test {
  // Null modes mean the default mode only: such a call waits while the loop is in another mode.
  void noteAfterDelay(const char* entry, double delay, const Array& modes = nullptr) {
    performSelectorWithObjectAfterDelayInModes(diary, "note:", entry, delay, modes);
  }
  Ref<NSTimer> timer(double interval, const char* entry, bool repeats) {
    return NSTimer::scheduledTimerWithTimeIntervalTargetSelectorUserInfoRepeats(interval, diary, "ring:", entry,
                                                                                repeats);
  }
  // The clock is declared first, so it is in place before the other members are made and outlives
  // them.
  SteppedClock clock;
  Ref<Diary> diary = make<Diary>();
  Ref<NSRunLoop> loop = NSRunLoop::mainRunLoop();
};

TEST_F(Time, DatesFollowTheClock) {
  auto now = NSDate::date();
  EXPECT_EQ(now->description()->utf8(), "2015-04-01 12:00:00 +0000");
  // Half a second before 1970 is rounded down to 23:59:59, not towards zero to 00:00:00.
  EXPECT_EQ(NSDate::dateWithTimeIntervalSince1970(-0.5)->description()->utf8(), "1969-12-31 23:59:59 +0000");
  clock.step(7200);
  EXPECT_EQ(now->timeIntervalSinceNow(), -7200);
  auto twoHoursLater = now->dateByAddingTimeInterval(7200);
  EXPECT_EQ(now->compare(twoHoursLater), -1);
  EXPECT_TRUE(equal(twoHoursLater, NSDate::date()));
}

TEST_F(Time, DelayedCallsRunByTimeAndThenInTheirOrder) {
  noteAfterDelay("third", 0.3);
  noteAfterDelay("first", 0.1);
  noteAfterDelay("at once", 0);
  noteAfterDelay("also third", 0.3);
  EXPECT_EQ(diary->take(), "") << "must not run inside the call";
  // One step covers several due times, and each call sees its own: "first" runs at 0.1, not at 0.2
  // where the step ends.
  clock.step(0.2);
  EXPECT_EQ(diary->take(), "at once@0 first@0.1 ");
  clock.step(0.1);
  EXPECT_EQ(diary->take(), "third@0.3 also third@0.3 ");
}

TEST_F(Time, CallsScheduledByACallRunInALaterPass) {
  // The first pass, at 0, runs the outer block, and the callback then schedules "settled" for 5.
  // The inner blocks run in the next pass, where the callback is removed before it can schedule a
  // second entry. If they ran in the first pass already, "settled" would be absent.
  auto passCallback = loop->callAfterEachPass([&] { noteAfterDelay("settled", 5); });
  loop->performBlock([&] {
    noteAfterDelay("chained", 0.1);
    loop->performBlock([&] { diary->note("next turn"); });
    loop->performBlock([&] { passCallback = nullptr; });
  });
  clock.step(5);
  EXPECT_EQ(diary->take(), "next turn@0 chained@0.1 settled@5 ");
}

TEST_F(Time, DelayedCallsCanBeCancelledForTheirTarget) {
  auto other = make<Diary>();
  performSelectorWithObjectAfterDelay(other, "note:", "stays", 1);
  noteAfterDelay("a", 1);
  noteAfterDelay("b", 1);
  noteAfterDelay("a", 2);
  // Both calls with "a" are cancelled whatever their delay, while "b" and the other diary's call
  // remain.
  cancelPreviousPerformRequestsWithTargetSelectorObject(diary, "note:", "a");
  clock.step(2);
  EXPECT_EQ(diary->take(), "b@1 ");
  EXPECT_EQ(other->take(), "stays@1 ");

  noteAfterDelay("gone", 1);
  // The block and the call after it are due in the same pass, so cancelling must also reach calls
  // that are already due.
  loop->performBlock([&] { cancelPreviousPerformRequestsWithTarget(diary); });
  noteAfterDelay("cancelled as well, although due in the same pass", 0);
  clock.step(1);
  EXPECT_EQ(diary->take(), "");
}

TEST_F(Time, DelayedCallsOfMissingOperationsAreReported) {
  Log log;
  // The selector is looked up only when the call runs, so the report appears after the step.
  performSelectorWithObjectAfterDelay(diary, "forgotten:", nullptr, 1);
  clock.step(1);
  EXPECT_TRUE(log.has("Diary doesn't implement forgotten:"));
}

TEST_F(Time, ATimerFiresAtMultiplesOfItsInterval) {
  // Both timers ring this one diary, so the four rings are three of "thrice" and one of "once".
  // The repeating timer ends with the last of them.
  diary->rings = 4;
  // The references are weak, so only the run loop keeps the timers alive.
  Weak<NSTimer> once = timer(0.25, "once", false), thrice = timer(0.1, "thrice", true);
  clock.step(10);
  EXPECT_EQ(diary->take(), "thrice@0.1 thrice@0.2 once@0.25 thrice@0.3 ");
  EXPECT_FALSE(once) << "the run loop must release ended timers";
  EXPECT_FALSE(thrice);

  diary->rings = 60;
  // The 60th multiple of 1/60 must not slip past 1 through rounding errors, or the timer would
  // still exist after the step.
  thrice = timer(1. / 60, "frame", true);
  clock.step(1);
  EXPECT_FALSE(thrice) << "a second must have time for 60 frames";
}

TEST_F(Time, CallsForOtherRunLoopModesWait) {
  loop->addCommonMode("tracking");
  noteAfterDelay("default", 0.1);
  noteAfterDelay("common", 0.1, arrayOf(NSRunLoopCommonModes));
  noteAfterDelay("modal", 0.1, arrayOf("modal", "tracking"));
  // Tracking is now a common mode, so the call for the common modes runs in it, as does the one
  // that lists it by name. The default one stays queued.
  loop->setCurrentMode("tracking");
  clock.step(1);
  EXPECT_EQ(diary->take(), "common@0.1 modal@0.1 ");
  noteAfterDelay("common", 0, arrayOf(NSRunLoopCommonModes));
  noteAfterDelay("modal", 0, arrayOf("modal"));
  // With the present as its limit, the nested run handles only what is already due. The common
  // call keeps waiting, since "modal" isn't a common mode.
  EXPECT_TRUE(loop->runModeBeforeDate("modal", NSDate::date()));
  EXPECT_EQ(diary->take(), "modal@1 ");
  loop->setCurrentMode(NSDefaultRunLoopMode);
  // Both held calls run now, the one that was due at 0.1 before the one due at 1.
  clock.step();
  EXPECT_EQ(diary->take(), "default@1 common@1 ");
}

TEST_F(Time, TheModeCanChangeDuringANestedRun) {
  auto runNested = [&] { EXPECT_TRUE(loop->runModeBeforeDate("modal", NSDate::date())); };
  auto changeModeInNestedRun = [&](const char* mode) {
    loop->performInModesBlock(arrayOf("modal"), [=, this] { loop->setCurrentMode(mode); });
  };
  changeModeInNestedRun("a mode with a long name");
  // The nested run changes the mode while a pass of the default mode is under way. That pass still
  // finishes its due calls, so "same pass" runs, but "later" finds the loop in a mode it wasn't
  // scheduled for.
  loop->performBlock(runNested);
  noteAfterDelay("same pass", 0);
  noteAfterDelay("later", 0.1);
  clock.step(1);
  EXPECT_EQ(diary->take(), "same pass@0 ");
  changeModeInNestedRun(NSDefaultRunLoopMode);
  // This nested run restores the default mode outside any pass, and the overdue call follows with
  // the next step.
  runNested();
  clock.step();
  EXPECT_EQ(diary->take(), "later@1 ");
}

}  // namespace
