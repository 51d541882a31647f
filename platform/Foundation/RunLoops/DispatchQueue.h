// Runs blocks one at a time, in the order in which they were added. Only the two global queues run several blocks at
// once, and they prefer the blocks of the default queue to those of the background queue.
#pragma once
#include "platform/Runtime/Values/NSString.h"

enum DispatchQueuePriority { DispatchQueuePriorityDefault = 0, DispatchQueuePriorityBackground = -32768 };

class DispatchQueue : public NSObject {
  OBJECT(DispatchQueue, NSObject)
  DispatchQueue();
  void init(const String& label) { label_ = label; }
  static Ref<DispatchQueue> mainQueue();  // runs blocks in the main thread's run loop, in its common modes
  static Ref<DispatchQueue> globalQueue(DispatchQueuePriority priority = DispatchQueuePriorityDefault);  // concurrent

  virtual void async(std::function<void()> block);
  // Waits until all earlier blocks have run, then runs `block` on the calling thread. The main queue runs it on the
  // main thread, a global queue runs it at once. Raises an exception if the caller itself runs on this queue (unless it
  // is a global one), because it would wait for itself.
  virtual void sync(FunctionRef<void()> block);

  String label() const { return label_; }

 protected:
  ~DispatchQueue() override;

 private:
  void runWaitingBlocks();
  void startNextBlockOrBecomeIdle();

  struct State;
  std::unique_ptr<State> state_;
  String label_;
};
