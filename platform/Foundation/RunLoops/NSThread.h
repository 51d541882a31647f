// A thread, known by its object, and the way to run something on it.
#pragma once
#include "platform/Runtime/Values/NSArray.h"

class NSRunLoop;

class NSThread : public NSObject {
  OBJECT(NSThread, NSObject)
  static Ref<NSThread> currentThread();
  static Ref<NSThread> mainThread();
  static bool isMainThread();

  void init() override;
  void init(std::function<void()> body);
  void start();

  // Runs the block in the thread's run loop; with the common modes where none are given. Whoever waits gets its result
  // and whatever it throws. The own thread is not waited for: there the block runs at once. A thread that has ended
  // runs nothing.
  Object performBlockWaitUntilDoneModes(std::function<Object()> block, bool wait, const Array& modes = nullptr);

  // Both run the block at once when this is the main thread. Else the first one waits for it, and the second one
  // doesn't.
  static void runOnMainThreadAndWait(Passing<void()> block);
  static void runOnMainThread(std::function<void()> block);

  const Ref<NSRunLoop>& runLoop() const { return runLoop_; }

 private:
  std::function<void()> body_;
  Ref<NSRunLoop> runLoop_;
};
