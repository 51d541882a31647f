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

[[noreturn]] void refuseToWait() {
  throw NSException(NSInternalInconsistencyException, "a block waits for the queue that it runs on");
}

// Threads that wait for blocks to run. As many as are needed at once, up to a limit; they stay for the next block.
class Workers {
 public:
  explicit Workers(size_t most) : most_(most) {}

  void run(std::function<void()> job, int priority = 0) {
    std::lock_guard guard(lock_);
    jobs_.emplace(-priority, std::move(job));
    if (jobs_.size() <= idle_) return wake_.notify_one();
    if (count_ == most_) return;
    ++count_;
    std::thread([this] { work(); }).detach();
  }

 private:
  [[noreturn]] void work() {
    std::unique_lock guard(lock_);
    for (;;) {
      ++idle_;
      wake_.wait(guard, [&] { return !jobs_.empty(); });
      --idle_;
      auto job = jobs_.extract(jobs_.begin());
      guard.unlock();
      {
        Turn turn;
        job.mapped()();
        job = {};
      }
      guard.lock();
    }
  }

  std::mutex lock_;
  std::condition_variable wake_;
  std::multimap<int, std::function<void()>> jobs_;  // the urgent ones first
  size_t most_, count_ = 0, idle_ = 0;
};

// A queue whose blocks wait for others must never keep those from running: each has a thread while it needs one.
Workers& threadsOfSerialQueues() {
  static auto& workers = *new Workers(SIZE_MAX);
  return workers;
}
Workers& threadsOfGlobalQueues() {
  static auto& workers = *new Workers(64);
  return workers;
}

class GlobalQueue : public DispatchQueue {
  OBJECT(GlobalQueue, DispatchQueue)
  void init(DispatchQueuePriority priority) {
    DispatchQueue::init("global");
    priority_ = priority;
  }
  void async(std::function<void()> block) override { threadsOfGlobalQueues().run(std::move(block), priority_); }
  void sync(Passing<void()> block) override { block(); }

 private:
  DispatchQueuePriority priority_;
};
IMPLEMENT(GlobalQueue)

class MainQueue : public DispatchQueue {
  OBJECT(MainQueue, DispatchQueue)
  void async(std::function<void()> block) override {
    NSRunLoop::mainRunLoop()->performInModesBlock(arrayOf(NSRunLoopCommonModes), std::move(block));
  }
  void sync(Passing<void()> block) override {
    if (NSThread::isMainThread()) refuseToWait();
    auto run = [&] { return block(), nullptr; };
    NSThread::mainThread()->performBlockWaitUntilDoneModes(run, true);
  }
};
IMPLEMENT(MainQueue)

}  // namespace

struct DispatchQueue::State {
  struct Next {
    std::function<void()> block;
    bool* granted;  // a caller of sync that takes the queue over
  };
  std::mutex lock;
  std::condition_variable granted;
  std::deque<Next> waiting;
  bool taken = false;
  std::thread::id holder;
};

DispatchQueue::DispatchQueue() : state_(std::make_unique<State>()) {}
DispatchQueue::~DispatchQueue() {}

Ref<DispatchQueue> DispatchQueue::mainQueue() {
  static auto& queue = *new Ref<DispatchQueue>(make<MainQueue>("main"));
  return queue;
}

Ref<DispatchQueue> DispatchQueue::globalQueue(DispatchQueuePriority priority) {
  static auto& usual = *new Ref<DispatchQueue>(make<GlobalQueue>(DispatchQueuePriorityDefault));
  static auto& background = *new Ref<DispatchQueue>(make<GlobalQueue>(DispatchQueuePriorityBackground));
  return priority == DispatchQueuePriorityBackground ? background : usual;
}

void DispatchQueue::async(std::function<void()> block) {
  std::lock_guard guard(state_->lock);
  state_->waiting.push_back({std::move(block), nullptr});
  if (!std::exchange(state_->taken, true))
    threadsOfSerialQueues().run([self = Ref<DispatchQueue>(this)] { self->runWaitingBlocks(); });
}

void DispatchQueue::sync(Passing<void()> block) {
  {
    std::unique_lock guard(state_->lock);
    if (state_->holder == std::this_thread::get_id()) refuseToWait();
    if (std::exchange(state_->taken, true)) {
      bool granted = false;
      state_->waiting.push_back({nullptr, &granted});
      state_->granted.wait(guard, [&] { return granted; });
    }
    state_->holder = std::this_thread::get_id();
  }
  struct Release {
    DispatchQueue& queue;
    ~Release() { queue.releaseQueue(); }
  } release{*this};
  block();
}

void DispatchQueue::releaseQueue() {
  std::lock_guard guard(state_->lock);
  state_->holder = {};
  state_->taken = !state_->waiting.empty();
  if (state_->taken) threadsOfSerialQueues().run([self = Ref<DispatchQueue>(this)] { self->runWaitingBlocks(); });
}

void DispatchQueue::runWaitingBlocks() {
  for (std::unique_lock guard(state_->lock);; guard.lock()) {
    state_->holder = {};
    if (!(state_->taken = !state_->waiting.empty())) return;
    auto next = std::move(state_->waiting.front());
    state_->waiting.pop_front();
    if (next.granted) {
      *next.granted = true;
      return state_->granted.notify_all();
    }
    state_->holder = std::this_thread::get_id();
    guard.unlock();
    Turn turn;
    next.block();
  }
}
