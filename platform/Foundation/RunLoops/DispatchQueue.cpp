#include "platform/Foundation/RunLoops/DispatchQueue.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/NSThread.h"

IMPLEMENT(DispatchQueue)

namespace {

[[noreturn]] void refuseToWait() {
  throw NSException(NSInternalInconsistencyException, "a block waits for the queue that it runs on");
}

// Threads for all queues. As many as are needed at once; they stay for the next block.
class Workers {
 public:
  static void run(std::function<void()> job) {
    static auto& workers = *new Workers;
    std::lock_guard guard(workers.lock_);
    workers.jobs_.push_back(std::move(job));
    if (workers.jobs_.size() > workers.idle_)
      std::thread([] { workers.work(); }).detach();
    else
      workers.wake_.notify_one();
  }

 private:
  [[noreturn]] void work() {
    std::unique_lock guard(lock_);
    for (;;) {
      ++idle_;
      wake_.wait(guard, [&] { return !jobs_.empty(); });
      --idle_;
      auto job = std::move(jobs_.front());
      jobs_.pop_front();
      guard.unlock();
      job();
      job = nullptr;
      guard.lock();
    }
  }

  std::mutex lock_;
  std::condition_variable wake_;
  std::deque<std::function<void()>> jobs_;
  size_t idle_ = 0;
};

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

void DispatchQueue::async(std::function<void()> block) {
  std::lock_guard guard(state_->lock);
  state_->waiting.push_back({std::move(block), nullptr});
  if (!std::exchange(state_->taken, true)) Workers::run([self = Ref<DispatchQueue>(this)] { self->serve(); });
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
    ~Release() { queue.passOn(); }
  } release{*this};
  block();
}

void DispatchQueue::passOn() {
  std::lock_guard guard(state_->lock);
  state_->holder = {};
  state_->taken = !state_->waiting.empty();
  if (state_->taken) Workers::run([self = Ref<DispatchQueue>(this)] { self->serve(); });
}

void DispatchQueue::serve() {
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
