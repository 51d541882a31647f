/*
 * Checks how blocks and operations are spread over threads. Gates replace waiting times: work
 * blocks in `pass` until the test has seen it arrive with `awaitArrivals` and calls `open`. If too
 * little runs at once, a test therefore hangs instead of failing. Gates on the stack must outlive
 * the operations that use them, so those tests open their gates and then wait for the queue to
 * empty.
 */
#include <gtest/gtest.h>

#include <condition_variable>
#include <thread>

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSOperationQueue.h"
#include "platform/Runtime/Values/Values.h"
#include "tests/SteppedClock.h"

namespace {

// Counts the threads that reach it, and blocks them until it is opened.
class Gate {
 public:
  // The arrival is counted before the wait, so that the test can see blocked threads. Both kinds
  // of waiting share one condition variable, so `notify_one` could wake the wrong thread.
  void pass() {
    std::unique_lock guard(lock_);
    ++arrived_;
    changed_.notify_all();
    changed_.wait(guard, [&] { return open_; });
  }
  // Counts all arrivals so far, including threads that have already passed.
  void awaitArrivals(int count) {
    std::unique_lock guard(lock_);
    changed_.wait(guard, [&] { return arrived_ >= count; });
  }
  void open() {
    std::lock_guard guard(lock_);
    // A gate never closes again: later arrivals are counted but not held.
    open_ = true;
    changed_.notify_all();
  }
  int arrived() {
    std::lock_guard guard(lock_);
    return arrived_;
  }

 private:
  std::mutex lock_;
  std::condition_variable changed_;
  int arrived_ = 0;
  bool open_ = false;
};

TEST(Queues, RunSeveralBlocksAtOnceIfTheyAreGlobal) {
  auto gate = std::make_shared<Gate>();  // shared, because the last block may still be using it when the test ends
  for (int i = 0; i < 5; ++i) DispatchQueue::globalQueue()->async([gate] { gate->pass(); });
  gate->awaitArrivals(5);
  gate->open();
}

class PassesGate : public NSOperation {
  OBJECT(PassesGate, NSOperation)
  void init(Gate& gate) {
    super::init();
    gate_ = &gate;
  }
  void main() override { gate_->pass(); }

 private:
  // Not owned.
  Gate* gate_;
};
IMPLEMENT(PassesGate)

// A concurrent operation that keeps running after `start` until the test ends it, like a request to a server.
class LongOperation : public NSOperation {
  OBJECT(LongOperation, NSOperation)
  void start() override { started = true; }
  bool isConcurrent() const override { return true; }
  bool isFinished() const override { return ended; }
  void end() {
    // Setting `ended` inside `change` announces the new value under its key, so the queue can
    // learn of the end without asking.
    change("isFinished", [&] { ended = true; });
  }
  // Atomic, as the test reads `started` on its own thread while the queue may be setting it on
  // another.
  std::atomic<bool> started{false}, ended{false};
};
IMPLEMENT(LongOperation)

void awaitEnd(const Ref<NSOperationQueue>& queue) {
  while (queue->operations()->count()) std::this_thread::yield();
}

TEST(Operations, KeepToTheConcurrencyLimit) {
  Gate gate, last;
  auto queue = make<NSOperationQueue>();
  queue->setMaxConcurrentOperationCount(2);
  for (int i = 0; i < 3; ++i) queue->addOperation(make<PassesGate>(gate));
  queue->addOperation(make<PassesGate>(last));
  gate.awaitArrivals(2);
  // The third operation must not have started, as both places are taken.
  EXPECT_EQ(gate.arrived(), 2);
  // Waiting operations count as well as running ones: three at the first gate and one for the
  // last.
  EXPECT_EQ(queue->operations()->count(), 4u);
  gate.open();
  gate.awaitArrivals(3);
  last.awaitArrivals(1);
  last.open();
  awaitEnd(queue);
}

TEST(Operations, LeaveTheirQueueAtOnceIfTheyHaveFinished) {
  auto queue = make<NSOperationQueue>();
  auto finished = make<NSOperation>();
  // A plain operation has nothing to do and finishes within `start`.
  finished->start();
  queue->addOperation(finished);
  EXPECT_EQ(queue->operations()->count(), 0u);
}

TEST(Operations, BlockTheirQueueUntilTheyReportTheirEnd) {
  Gate gate;
  auto queue = make<NSOperationQueue>();
  queue->setMaxConcurrentOperationCount(1);
  auto longOperation = make<LongOperation>();
  auto cancelled = make<PassesGate>(gate);
  auto next = make<PassesGate>(gate);
  queue->addOperation(longOperation);
  queue->addOperation(cancelled);
  queue->addOperation(next);
  cancelled->cancel();
  while (!longOperation->started) std::this_thread::yield();
  // A cancelled operation stays unfinished while it waits behind the long one.
  EXPECT_FALSE(cancelled->isFinished());
  longOperation->end();
  // One arrival is enough to tell: if the cancelled operation ran, it would hold the gate and the
  // queue's only place, and `next` couldn't be executing.
  gate.awaitArrivals(1);
  EXPECT_TRUE(cancelled->isFinished()) << "a cancelled operation must end without running";
  EXPECT_TRUE(next->isExecuting());
  gate.open();
  awaitEnd(queue);
}

}  // namespace
