// Work that somebody waits for, on whatever queues it runs.
#pragma once
#include <condition_variable>
#include <mutex>

#include "platform/Foundation/RunLoops/DispatchQueue.h"

class DispatchGroup : public NSObject {
  OBJECT(DispatchGroup, NSObject)
  void async(const Ref<DispatchQueue>& queue, std::function<void()> block);
  // Work that ends elsewhere: each call of enter needs one of leave.
  void enter();
  void leave();

  // The block runs on the queue as soon as the group is empty, which it may be already.
  void notify(const Ref<DispatchQueue>& queue, std::function<void()> block);
  void wait();

 private:
  std::mutex lock_;
  std::condition_variable emptied_;
  size_t count_ = 0;
  std::vector<std::pair<Ref<DispatchQueue>, std::function<void()>>> notices_;
};
