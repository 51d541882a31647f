/*
 * Checks the ways to run code later, elsewhere or by name: callbacks, delayed blocks, operations
 * called by selector and block timers. Blocks append words to notes and operations write to a
 * Diary, and the tests compare these records as text, which checks the order as well. Time moves
 * when a test steps the clock, so work that was put off stays pending until then.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Helpers/Dates/NSTimer+QWBlockBaseInterface.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Foundation/Public/QWCallback.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "tests/platform/Foundation/Diary.h"

namespace {

struct Invocations : testing::Test {
  // The returned block keeps the bare pointers, so the text must outlive it, as string literals
  // do, and so must the fixture.
  std::function<void()> note(const char* what) {
    return [this, what] { notes += std::string(what) + " "; };
  }
  // Empties the notes, so that the next check sees just what was added since.
  std::string takeNotes() { return std::exchange(notes, {}); }

  SteppedClock clock;
  Ref<Diary> diary = make<Diary>();
  std::string notes;
};

TEST_F(Invocations, ACallbackRunsItsActionOtherwiseItsBlock) {
  auto callback = QWCallback::callbackWithBlock([](auto& argument) { return argument; });
  EXPECT_TRUE(equal(callback->execute("block"), "block"));
  callback->setTarget(diary);
  EXPECT_TRUE(equal(callback->execute("no action"), "no action"));
  callback->setAction("answer:");
  EXPECT_TRUE(equal(callback->execute("action"), "action!"));
  // Drops the last reference to the target, which the callback doesn't keep alive. A dead target
  // gives null instead of falling back to the block.
  diary = nullptr;
  EXPECT_FALSE(callback->execute("its target is dead"));
  // An explicit null target, on the other hand, brings the block back although the action is still
  // set.
  callback->setTarget(nullptr);
  EXPECT_TRUE(equal(callback->execute("no target"), "no target"));
  EXPECT_FALSE(make<QWCallback>()->execute("nothing to run"));
}

TEST_F(Invocations, BlocksRunInALaterPassUnlessTheirObjectIsDestroyed) {
  auto other = make<Diary>();
  performBlockAfterDelay(diary, note("second"), 0.2);
  performBlockAfterDelay(diary, note("first"), 0.1);
  performBlockOnMainThread(diary, note("at once"));
  // This block waits for a run loop mode that the steps below don't run, so its note never
  // appears.
  performBlockAfterDelayInModes(diary, note("modal"), 0, arrayOf("modal"));
  performBlockAfterDelay(other, note("never"), 0.1);
  performBlockOnMainThread(other, note("never"));
  // Even a block for the main thread, requested on the main thread, waits for the next pass.
  EXPECT_EQ(takeNotes(), "");
  other = nullptr;
  clock.step(1);
  // Blocks run in the order in which they are due, not in which they were requested: 0.1 comes
  // before 0.2.
  EXPECT_EQ(takeNotes(), "at once first second ");
  performBlockAfterDelay(nullptr, note("for nobody"), 0);
  clock.step(1);
  EXPECT_EQ(takeNotes(), "");
}

TEST_F(Invocations, AllBlocksOfOneObjectAreCancelledTogether) {
  auto other = make<Diary>();
  performBlockOnMainThread(diary, note("ran before"));
  clock.step();
  for (auto& each : {diary, other}) {
    performBlockAfterDelay(each, note(each == other ? "other" : "called off"), 0.1);
    performBlockOnMainThread(each, note(each == other ? "other" : "called off"));
  }
  cancelPeformBlock(diary);
  // Cancelling again, with nothing left to cancel, must do no harm to the blocks of other.
  cancelPeformBlock(diary);
  clock.step(1);
  EXPECT_EQ(takeNotes(), "ran before other other ");

  // Both blocks are due in the same pass, so cancelling must also reach blocks whose turn has
  // already come.
  performBlockAfterDelay(
      diary, [&] { cancelPeformBlock(diary); }, 0);
  performBlockAfterDelay(diary, note("called off by the one before"), 0);
  clock.step(1);
  EXPECT_EQ(takeNotes(), "");
}

TEST_F(Invocations, BlocksForTheMainThreadCanComeFromOtherThreads) {
  auto queue = make<DispatchQueue>("worker");
  auto released = make<Diary>();
  queue->async([&] {
    performBlockOnMainThread(diary, [&] { notes += NSThread::isMainThread() ? "main" : "elsewhere"; });
    performBlockOnMainThread(released, note("never"));
  });
  // Waits for the block above. Without it, released could be cleared while the worker is still
  // reading it.
  queue->sync([] {});
  released = nullptr;
  clock.step();
  EXPECT_EQ(takeNotes(), "main");

  queue->sync([&] { performBlockOnMainThread(diary, note("never")); });
  // Cancelling on the main thread also covers a block that was requested on the worker.
  cancelPeformBlock(diary);
  clock.step();
  EXPECT_EQ(takeNotes(), "");
}

TEST_F(Invocations, OperationsReceiveTheArgumentsThatTheyDeclare) {
  auto join = [&](std::initializer_list<Object> objects) {
    return performSelectorWithObjects(diary, "join:with:", make<NSArray>(std::vector(objects)));
  };
  EXPECT_TRUE(equal(join({"a", "b"}), "a+b"));
  // The selector declares two arguments: a third is dropped, and a missing one is passed as null.
  EXPECT_TRUE(equal(join({"a", "b", "too many"}), "a+b"));
  EXPECT_TRUE(equal(join({"a"}), "a+(null)"));
  EXPECT_FALSE(performSelectorWithObjects(diary, "unknown:", arrayOf("a")));
  EXPECT_FALSE(performSelectorWithObjects(diary, "note:", arrayOf("answers nothing")));
  diary->take();

  auto main = NSThread::mainThread();
  EXPECT_TRUE(equal(performSelectorOnThreadWithObjectsWaitUntilDone(diary, "answer:", main, arrayOf("a"), true), "a!"));
  // Without waiting there is no result yet, and the diary stays empty until the clock steps.
  EXPECT_FALSE(performSelectorOnThreadWithObjectsWaitUntilDone(diary, "note:", main, arrayOf("later"), false));
  EXPECT_EQ(diary->take(), "");
  performSelectorOnMainThreadWithObjectWithObjectWaitUntilDone(diary, "join:with:", "at", "once", true);
  performSelectorWithObjectWithObjectAfterDelay(diary, "join:with:", "after", "a while", 0.5);
  // A null first argument ends the list, so the second one is lost and the diary shows
  // (null)+(null).
  performSelectorWithObjectWithObjectAfterDelay(diary, "join:with:", nullptr, "ends the list", 1);
  clock.step(1);
  // The waiting call is written before "later", although it was made after it.
  EXPECT_EQ(diary->take(), "at+once@0 later@0 after+a while@0.5 (null)+(null)@1 ");
}

TEST_F(Invocations, ABlockTimerPassesItselfToItsBlock) {
  int rings = 0;
  scheduledTimerWithTimeIntervalRepeatsBlock(1, false, [&](auto&) { ++rings; });
  clock.step(5);
  EXPECT_EQ(rings, 1);
  // The count goes on from 1, so the third ring makes it 4 and stops the timer; ten seconds would
  // otherwise bring it to 11.
  scheduledTimerWithTimeIntervalRepeatsBlock(1, true, [&](auto& timer) {
    if (++rings == 4) timer->invalidate();
  });
  timerWithTimeIntervalRepeatsBlock(1, true, [&](auto&) { rings = -100; });  // not added to a run loop, never fires
  clock.step(10);
  EXPECT_EQ(rings, 4);
}

}  // namespace
