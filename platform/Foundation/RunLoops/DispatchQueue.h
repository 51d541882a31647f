// Runs blocks one at a time, in the order in which they came; or several at once, the urgent ones first. Each block is
// kept until it has run.
#pragma once
#include "platform/Runtime/Values/NSString.h"

enum DispatchQueuePriority { DispatchQueuePriorityDefault = 0, DispatchQueuePriorityBackground = -32768 };

class DispatchQueue : public NSObject {
  OBJECT(DispatchQueue, NSObject)
  DispatchQueue();
  void init(const String& label) { label_ = label; }
  static Ref<DispatchQueue> mainQueue();  // the main thread's run loop, in its common modes
  static Ref<DispatchQueue> globalQueue(DispatchQueuePriority priority = DispatchQueuePriorityDefault);  // concurrent

  virtual void async(std::function<void()> block);
  // Runs the block on the calling thread once all before it have run; what the main queue runs, it runs on the main
  // thread. Raises inside a block of the same queue, which would wait for itself.
  virtual void sync(Passing<void()> block);

  String label() const { return label_; }

 protected:
  ~DispatchQueue() override;

 private:
  void runWaitingBlocks();
  void releaseQueue();

  struct State;
  std::unique_ptr<State> state_;
  String label_;
};
