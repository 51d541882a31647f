/*
 * Runs blocks on detached worker threads or, for the main queue, in the main run loop. A serial
 * queue has no thread of its own: it is held either by a worker in `runWaitingBlocks` or by a
 * caller of `sync`, and the holder passes it to the next entry of `waitingBlocks` or marks it as
 * idle. The global queues don't use this state; their asynchronous blocks go to a shared pool that
 * picks them by priority.
 */
#include "platform/Foundation/RunLoops/DispatchQueue.h"

#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <thread>

#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/NSThread.h"

IMPLEMENT(DispatchQueue)

namespace {

[[noreturn]] void throwDeadlock() {
  throw NSException(NSInternalInconsistencyException, "a block waits for the queue that it runs on");
}

// A pool of threads that run blocks. It starts a new thread when no other is idle, up to a limit. Threads never end, so
// later blocks reuse them.
class Workers {
 public:
  explicit Workers(size_t maxThreads) : maxThreads_(maxThreads) {}

  void run(std::function<void()> job, int priority = 0) {
    std::lock_guard guard(lock_);
    // The map sorts upwards and jobs are taken from its front, hence the minus sign: priority 0
    // gets key 0 and comes before -32768 with key 32768. Jobs with equal keys keep their order.
    jobs_.emplace(-priority, std::move(job));
    // A thread that has been notified counts as idle until it gets the lock, so all queued jobs
    // are compared with the idle threads. With two jobs and one idle thread, a new thread is
    // needed.
    if (jobs_.size() <= idleCount_) return jobAdded_.notify_one();
    // At the limit the job stays in the map, and the next thread that finishes its job finds it
    // before it would sleep.
    if (threadCount_ == maxThreads_) return;
    ++threadCount_;
    std::thread([this] { runJobs(); }).detach();
  }

 private:
  [[noreturn]] void runJobs() {
    std::unique_lock guard(lock_);
    for (;;) {
      ++idleCount_;
      jobAdded_.wait(guard, [&] { return !jobs_.empty(); });
      --idleCount_;
      auto job = jobs_.extract(jobs_.begin());
      guard.unlock();
      {
        // The turn ends and the job is cleared while the lock is free, because destructors that
        // run here may add jobs, which takes the same lock.
        Turn turn;
        job.mapped()();
        job = {};
      }
      guard.lock();
    }
  }

  std::mutex lock_;
  std::condition_variable jobAdded_;
  std::multimap<int, std::function<void()>> jobs_;  // ordered by priority, the most urgent first
  size_t maxThreads_, threadCount_ = 0, idleCount_ = 0;
};

// The pool has no limit, because blocks of one serial queue may wait for those of another. These would never run if all
// threads were busy.
Workers& serialQueueWorkers() {
  static auto& workers = *new Workers(SIZE_MAX);
  return workers;
}
Workers& globalQueueWorkers() {
  static auto& workers = *new Workers(64);
  return workers;
}

class GlobalQueue : public DispatchQueue {
  OBJECT(GlobalQueue, DispatchQueue)
  void init(DispatchQueuePriority priority) {
    DispatchQueue::init("global");
    priority_ = priority;
  }
  void async(std::function<void()> block) override { globalQueueWorkers().run(std::move(block), priority_); }
  void sync(FunctionRef<void()> block) override { block(); }

 private:
  DispatchQueuePriority priority_;
};
IMPLEMENT(GlobalQueue)

class MainQueue : public DispatchQueue {
  OBJECT(MainQueue, DispatchQueue)
  void async(std::function<void()> block) override {
    NSRunLoop::mainRunLoop()->performInModesBlock(arrayOf(NSRunLoopCommonModes), std::move(block));
  }
  void sync(FunctionRef<void()> block) override {
    if (NSThread::isMainThread()) throwDeadlock();
    // Capturing by reference works because the call below waits until the block has run.
    auto run = [&] { return block(), nullptr; };
    NSThread::mainThread()->performBlockWaitUntilDoneModes(run, true);
  }
};
IMPLEMENT(MainQueue)

}  // namespace

struct DispatchQueue::State {
  struct Entry {
    std::function<void()> block;
    bool* granted;  // set for a caller of `sync`, which waits until this becomes true and then runs its own block
  };
  std::mutex lock;
  std::condition_variable granted;
  std::deque<Entry> waitingBlocks;
  // Stays true while the queue passes from one holder to the next, so that a newcomer lines up
  // instead of running at the same time.
  bool isBusy = false;
  // The thread that runs a block of this queue now, or an empty id. `sync` compares it with the
  // caller to detect a wait for itself.
  std::thread::id runningThread;
};

DispatchQueue::DispatchQueue() : state_(std::make_unique<State>()) {}
DispatchQueue::~DispatchQueue() {}

Ref<DispatchQueue> DispatchQueue::mainQueue() {
  static auto& queue = *new Ref<DispatchQueue>(make<MainQueue>("main"));
  return queue;
}

Ref<DispatchQueue> DispatchQueue::globalQueue(DispatchQueuePriority priority) {
  static auto& defaultQueue = *new Ref<DispatchQueue>(make<GlobalQueue>(DispatchQueuePriorityDefault));
  static auto& backgroundQueue = *new Ref<DispatchQueue>(make<GlobalQueue>(DispatchQueuePriorityBackground));
  return priority == DispatchQueuePriorityBackground ? backgroundQueue : defaultQueue;
}

void DispatchQueue::async(std::function<void()> block) {
  std::lock_guard guard(state_->lock);
  state_->waitingBlocks.push_back({std::move(block), nullptr});
  // Only the change from idle to busy starts a worker; otherwise the present holder takes care of
  // the new block. `self` keeps the queue alive until the worker is done.
  if (!std::exchange(state_->isBusy, true))
    serialQueueWorkers().run([self = Ref<DispatchQueue>(this)] { self->runWaitingBlocks(); });
}

void DispatchQueue::sync(FunctionRef<void()> block) {
  {
    std::unique_lock guard(state_->lock);
    if (state_->runningThread == std::this_thread::get_id()) throwDeadlock();
    if (std::exchange(state_->isBusy, true)) {
      bool granted = false;
      // The pointer leads to this caller's stack, which stays valid because the caller doesn't
      // return before the flag is set.
      state_->waitingBlocks.push_back({nullptr, &granted});
      state_->granted.wait(guard, [&] { return granted; });
    }
    state_->runningThread = std::this_thread::get_id();
  }
  // A destructor passes the queue on, so that it doesn't stay busy forever if `block` throws.
  struct Release {
    DispatchQueue& queue;
    ~Release() { queue.startNextBlockOrBecomeIdle(); }
  } release{*this};
  block();
}

void DispatchQueue::startNextBlockOrBecomeIdle() {
  std::lock_guard guard(state_->lock);
  state_->runningThread = {};
  state_->isBusy = !state_->waitingBlocks.empty();
  // Later blocks go to a worker, so that the caller of `sync` can return without running them.
  if (state_->isBusy) serialQueueWorkers().run([self = Ref<DispatchQueue>(this)] { self->runWaitingBlocks(); });
}

// Runs entries until none is left or the next belongs to a caller of `sync`. With A added by
// `async`, B by `sync` and C by `async`, the worker runs A, grants B and leaves; B's caller runs B
// and then starts a worker for C.
void DispatchQueue::runWaitingBlocks() {
  for (std::unique_lock guard(state_->lock);; guard.lock()) {
    state_->runningThread = {};
    if (!(state_->isBusy = !state_->waitingBlocks.empty())) return;
    auto next = std::move(state_->waitingBlocks.front());
    state_->waitingBlocks.pop_front();
    if (next.granted) {
      *next.granted = true;
      // All callers of `sync` share one condition, so waking just one might hit a thread whose
      // flag is still false. `isBusy` stays true for the caller that takes over.
      return state_->granted.notify_all();
    }
    state_->runningThread = std::this_thread::get_id();
    guard.unlock();
    // `turn` and `next` end with the loop body, before the lock is taken again, so destructors
    // that run there may add blocks to this queue.
    Turn turn;
    next.block();
  }
}
