/*
 * Moves operations from `waiting_` to `running_` while there is room, and starts each on the
 * global queue. An operation that finishes calls `removeFinishedOperation`, which makes room for
 * the next. `lock_` guards both lists and the limit.
 */
#include "platform/Foundation/RunLoops/NSOperationQueue.h"

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(NSOperationQueue)

void NSOperationQueue::addOperation(const Ref<NSOperation>& operation) {
  // Set before the operation is listed, so that it finds its queue whenever it finishes.
  operation->queue_ = this;
  {
    std::lock_guard guard(lock_);
    waiting_.push_back(operation);
  }
  // An operation that has already finished won't notify the queue any more, so it is removed here.
  operation->isFinished() ? removeFinishedOperation(operation.get()) : startWaitingOperations();
}
Array NSOperationQueue::operations() const {
  std::lock_guard guard(lock_);
  std::vector<Object> operations(running_.begin(), running_.end());
  operations.insert(operations.end(), waiting_.begin(), waiting_.end());
  return make<NSArray>(std::move(operations));
}
void NSOperationQueue::setMaxConcurrentOperationCount(size_t count) {
  {
    std::lock_guard guard(lock_);
    maxConcurrent_ = count;
  }
  startWaitingOperations();
}

void NSOperationQueue::removeFinishedOperation(NSOperation* operation) {
  KeepAlive alive(operation);  // the queue may be the operation's last owner
  {
    std::lock_guard guard(lock_);
    std::erase(running_, Ref<NSOperation>(operation));
    // An operation can finish before the queue has started it, so it may be in either list.
    std::erase(waiting_, Ref<NSOperation>(operation));
  }
  startWaitingOperations();
}
void NSOperationQueue::startWaitingOperations() {
  std::lock_guard guard(lock_);
  // Raising the limit from 1 to 3 starts up to two more; lowering it stops none, but holds back
  // new ones until enough have finished.
  while (running_.size() < maxConcurrent_ && !waiting_.empty()) {
    auto next = waiting_.front();
    waiting_.erase(waiting_.begin());
    running_.push_back(next);
    DispatchQueue::globalQueue()->async([next] { next->start(); });
  }
}
