#include <gtest/gtest.h>

#include <future>

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "tests/platform/Foundation/Diary.h"

namespace {

// A second thread that runs its run loop until the test is over.
struct Helper {
  Helper() { thread->start(); }
  ~Helper() {
    thread->runLoop()->stop();
    ended.get_future().wait();
  }
  std::promise<void> ended;
  Ref<NSThread> thread = make<NSThread>([this] {
    NSRunLoop::currentRunLoop()->run();
    ended.set_value_at_thread_exit();
  });
};

TEST(Threads, EachIsKnownByOneObject) {
  EXPECT_TRUE(NSThread::isMainThread());
  EXPECT_EQ(NSThread::currentThread(), NSThread::mainThread());
  Helper helper;
  auto inside = helper.thread->performBlockWaitUntilDoneModes(
      [] { return NSThread::isMainThread() ? nullptr : Object(NSThread::currentThread()); }, true);
  EXPECT_EQ(inside, helper.thread);
}

TEST(Threads, WhoeverWaitsGetsTheAnswerOrTheFault) {
  Helper helper;
  auto diary = make<Diary>();
  auto ask = [&] { return send(*diary, "answer:", {"ready"}); };
  EXPECT_TRUE(equal(helper.thread->performBlockWaitUntilDoneModes(ask, true), "ready!"));
  EXPECT_TRUE(equal(NSThread::mainThread()->performBlockWaitUntilDoneModes(ask, true), "ready!")) << "at once";
  auto fail = []() -> Object { throw NSException(NSGenericException, "lost"); };
  EXPECT_THROW(helper.thread->performBlockWaitUntilDoneModes(fail, true), NSException);
}

TEST(Threads, OneThatHasEndedIsNotWaitedFor) {
  Ref<NSThread> gone;
  {
    Helper helper;
    gone = helper.thread;
  }
  bool ran = false;
  auto block = [&] { return ran = true, nullptr; };
  gone->performBlockWaitUntilDoneModes(block, true);
  EXPECT_FALSE(ran);
}

TEST(Threads, SendsToTheMainThreadKeepTheirOrder) {
  SteppedClock clock;
  auto diary = make<Diary>();
  auto tell = [&](const char* what, bool wait) {
    performSelectorOnMainThreadWithObjectWaitUntilDone(diary, "note:", what, wait);
  };
  tell("queued", false);
  tell("at once", true);
  EXPECT_EQ(diary->take(), "at once@0 ");

  Helper helper;
  auto stop = [&] { return tell("from elsewhere", true), NSRunLoop::mainRunLoop()->stop(), nullptr; };
  helper.thread->performBlockWaitUntilDoneModes(stop, false);
  NSRunLoop::mainRunLoop()->run();  // sleeps until the other thread wakes it
  EXPECT_EQ(diary->take(), "queued@0 from elsewhere@0 ");
}

TEST(Queues, BlocksRunOneAtATimeInTheirOrder) {
  auto queue = make<DispatchQueue>("numbers");
  std::string order;  // without a lock: only the queue protects it
  std::atomic<int> inside{0};
  bool alone = true;
  auto add = [&](char c) {
    alone &= ++inside == 1;
    order += c;
    --inside;
  };
  for (int round = 0; round < 100; ++round) {
    for (char c : {'a', 'b'}) queue->async([&add, c] { add(c); });
    queue->sync([&] { add(NSThread::isMainThread() ? 'c' : '?'); });
  }
  std::string expected;
  for (int round = 0; round < 100; ++round) expected += "abc";
  EXPECT_EQ(order, expected);
  EXPECT_TRUE(alone);
}

TEST(Queues, ABlockThatWouldWaitForItselfRaises) {
  auto queue = make<DispatchQueue>("own");
  queue->sync([&] { EXPECT_THROW(queue->sync([] {}), NSException); });
  queue->async([&] { EXPECT_THROW(queue->sync([] {}), NSException); });
  bool served = false;
  queue->sync([&] { served = true; });
  EXPECT_TRUE(served);
  EXPECT_THROW(DispatchQueue::mainQueue()->sync([] {}), NSException);
}

TEST(Queues, TheMainOneRunsOnALaterTurnAndKeepsWhatItNeeds) {
  SteppedClock clock;
  Weak<Diary> weak;
  bool ran = false;
  {
    auto diary = make<Diary>();
    weak = diary;
    DispatchQueue::mainQueue()->async([&ran, diary] { ran = NSThread::isMainThread(); });
  }
  EXPECT_TRUE(weak);
  EXPECT_FALSE(ran);
  clock.step();
  EXPECT_TRUE(ran);
  EXPECT_FALSE(weak);
}

}  // namespace
