/*
 * Checks how work moves between threads. Blocks and messages are handed to a thread's run loop or
 * to a dispatch queue, and the tests compare where they ran, in which order, and what came back to
 * the caller. Helper supplies a second thread whose run loop lives as long as the test's scope.
 * Calls to the main thread take effect only when its run loop runs a pass, so those tests run or
 * step it themselves before they look at the diary.
 */
#include <gtest/gtest.h>

#include <future>

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "tests/platform/Foundation/Diary.h"

namespace {

// A second thread that runs its run loop until the test is over.
struct Helper {
  // The thread starts only here, when both members exist, because its block uses the promise.
  Helper() { thread->start(); }
  ~Helper() {
    // The loop must be stopped before the wait, since the promise is fulfilled only after run()
    // has returned.
    thread->runLoop()->stop();
    ended.get_future().wait();
  }
  std::promise<void> ended;
  Ref<NSThread> thread = make<NSThread>([this] {
    NSRunLoop::currentRunLoop()->run();
    // The future becomes ready when the thread's local objects are gone, so the destructor can't
    // return while the block still needs this helper.
    ended.set_value_at_thread_exit();
  });
};

TEST(Threads, HaveOneObjectEach) {
  EXPECT_TRUE(NSThread::isMainThread());
  EXPECT_EQ(NSThread::currentThread(), NSThread::mainThread());
  Helper helper;
  // The block answers null on the main thread, so the comparison fails if it ran on the wrong one.
  auto threadInside = helper.thread->performBlockWaitUntilDoneModes(
      [] { return NSThread::isMainThread() ? nullptr : Object(NSThread::currentThread()); }, true);
  EXPECT_EQ(threadInside, helper.thread);
}

TEST(Threads, ReturnResultsAndExceptionsToWaitingCallers) {
  Helper helper;
  auto diary = make<Diary>();
  auto ask = [&] { return send(*diary, "answer:", {"ready"}); };
  EXPECT_TRUE(equal(helper.thread->performBlockWaitUntilDoneModes(ask, true), "ready!"));
  // The main thread can't wait for its own run loop, so the block has to run directly inside the
  // call.
  EXPECT_TRUE(equal(NSThread::mainThread()->performBlockWaitUntilDoneModes(ask, true), "ready!")) << "at once";
  auto fail = []() -> Object { throw NSException(NSGenericException, "lost"); };
  EXPECT_THROW(helper.thread->performBlockWaitUntilDoneModes(fail, true), NSException);
}

TEST(Threads, DoNotBlockCallersAfterTheirEnd) {
  Ref<NSThread> endedThread;
  {
    Helper helper;
    endedThread = helper.thread;
  }
  bool ran = false;
  auto block = [&] { return ran = true, nullptr; };
  // Nobody runs this thread's loop any more. The call must return without running the block
  // instead of waiting forever.
  endedThread->performBlockWaitUntilDoneModes(block, true);
  EXPECT_FALSE(ran);
}

TEST(Threads, RunCallsToTheMainThreadInOrder) {
  SteppedClock clock;
  auto diary = make<Diary>();
  auto note = [&](const char* entry, bool wait) {
    performSelectorOnMainThreadWithObjectWaitUntilDone(diary, "note:", entry, wait);
  };
  note("queued", false);
  // A waiting call from the main thread itself overtakes the queued one, which needs a pass of the
  // run loop.
  note("at once", true);
  EXPECT_EQ(diary->take(), "at once@0 ");

  Helper helper;
  auto stop = [&] { return note("from elsewhere", true), NSRunLoop::mainRunLoop()->stop(), nullptr; };
  // The main thread must not wait here: the block itself waits for the main run loop, which starts
  // only with the next line.
  helper.thread->performBlockWaitUntilDoneModes(stop, false);
  NSRunLoop::mainRunLoop()->run();  // sleeps until the other thread wakes it
  EXPECT_EQ(diary->take(), "queued@0 from elsewhere@0 ");
}

TEST(Queues, RunBlocksOneAtATimeInOrder) {
  auto queue = make<DispatchQueue>("numbers");
  std::string order;  // without a lock: only the queue protects it
  std::atomic<int> running{0};
  bool isExclusive = true;
  auto add = [&](char c) {
    // The count would be 2 if another block were running at the same time.
    isExclusive &= ++running == 1;
    order += c;
    --running;
  };
  for (int round = 0; round < 100; ++round) {
    for (char c : {'a', 'b'}) queue->async([&add, c] { add(c); });
    // sync runs its block on the calling thread, hence 'c', and only after the two blocks queued
    // before it. So every round adds "abc", and after the last one the string can be read without
    // a lock.
    queue->sync([&] { add(NSThread::isMainThread() ? 'c' : '?'); });
  }
  std::string expected;
  for (int round = 0; round < 100; ++round) expected += "abc";
  EXPECT_EQ(order, expected);
  EXPECT_TRUE(isExclusive);
}

TEST(Queues, ThrowWhenABlockWouldWaitForItself) {
  auto queue = make<DispatchQueue>("own");
  // Waiting here could never end, because the outer block occupies the queue until the inner one
  // is done.
  queue->sync([&] { EXPECT_THROW(queue->sync([] {}), NSException); });
  queue->async([&] { EXPECT_THROW(queue->sync([] {}), NSException); });
  bool hasRun = false;
  // The queue must still work after the exceptions. This call also waits for the asynchronous
  // block above, which refers to local variables.
  queue->sync([&] { hasRun = true; });
  EXPECT_TRUE(hasRun);
  EXPECT_THROW(DispatchQueue::mainQueue()->sync([] {}), NSException);
}

TEST(Queues, RunBlocksOfTheMainQueueInALaterPass) {
  SteppedClock clock;
  Weak<Diary> weak;
  bool ran = false;
  {
    auto diary = make<Diary>();
    weak = diary;
    // The block's copy of the diary is the last strong reference after this scope. It must survive
    // until the block runs and be released with the block.
    DispatchQueue::mainQueue()->async([&ran, diary] { ran = NSThread::isMainThread(); });
  }
  EXPECT_TRUE(weak);
  EXPECT_FALSE(ran);
  clock.step();
  EXPECT_TRUE(ran);
  EXPECT_FALSE(weak);
}

}  // namespace
