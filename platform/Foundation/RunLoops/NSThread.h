// A thread with its run loop.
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

  // Runs the block in the thread's run loop, in the common modes if none are given. With `wait`, returns the block's
  // result or throws its exception; if this is the current thread, the block then runs at once. If the thread has
  // ended, the block doesn't run and the result is null.
  Object performBlockWaitUntilDoneModes(std::function<Object()> block, bool wait, const Array& modes = nullptr);

  // Both functions run the block at once if called on the main thread. Otherwise the first one waits until the block
  // has run, and the second one returns immediately.
  static void runOnMainThreadAndWait(FunctionRef<void()> block);
  static void runOnMainThread(std::function<void()> block);

  const Ref<NSRunLoop>& runLoop() const { return runLoop_; }

 private:
  std::function<void()> body_;
  Ref<NSRunLoop> runLoop_;
};
