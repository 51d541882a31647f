/*
 * Counts unfinished work under a lock; the `leave` that brings the count to 0 wakes the waiting
 * threads and sends the saved notices to their queues.
 */
#include "platform/Foundation/RunLoops/DispatchGroup.h"

IMPLEMENT(DispatchGroup)

void DispatchGroup::async(const Ref<DispatchQueue>& queue, std::function<void()> block) {
  enter();
  // The reference keeps the group alive until `leave`, even if its owner drops it.
  queue->async([self = Ref<DispatchGroup>(this), block = std::move(block)]() mutable {
    block();
    block = nullptr;  // what it holds may go before the group is called empty
    self->leave();
  });
}

void DispatchGroup::enter() {
  std::lock_guard guard(lock_);
  ++count_;
}
void DispatchGroup::leave() {
  decltype(notices_) due;
  {
    std::lock_guard guard(lock_);
    if (--count_) return;
    // Swapping empties the list, so a group that fills and empties again doesn't repeat old
    // notices.
    due.swap(notices_);
    emptied_.notify_all();
  }
  for (auto& [queue, block] : due) queue->async(std::move(block));
}

void DispatchGroup::notify(const Ref<DispatchQueue>& queue, std::function<void()> block) {
  {
    std::lock_guard guard(lock_);
    if (count_) return notices_.emplace_back(queue, std::move(block)), void();
  }
  queue->async(std::move(block));
}
void DispatchGroup::wait() {
  std::unique_lock guard(lock_);
  emptied_.wait(guard, [&] { return count_ == 0; });
}
