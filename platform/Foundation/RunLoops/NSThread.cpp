/*
 * Creates a thread's object and run loop on demand, and moves blocks onto that loop. A caller that
 * waits blocks on a future until the loop has run its block. When a thread ends, its thread-local
 * holder closes the loop's pending calls. That destroys the queued blocks, which in turn releases
 * callers that are still waiting.
 */
#include "platform/Foundation/RunLoops/NSThread.h"

#include <unistd.h>

#include <future>
#include <thread>

#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/PendingCalls.h"
#include "platform/Runtime/MainThread.h"

IMPLEMENT(NSThread)

namespace {

struct CurrentThread {
  Ref<NSThread> thread;
  ~CurrentThread() {
    if (thread) thread->runLoop()->pendingCalls().close();
  }
};
thread_local CurrentThread current;

}  // namespace

bool NSThread::isMainThread() {
  // On Linux, only the main thread's id equals the process id. Each thread keeps its own result.
  static thread_local const bool main = getpid() == gettid();
  return main;
}
Ref<NSThread> NSThread::mainThread() {
  static auto& main = *new Ref<NSThread>(make<NSThread>());  // other threads may use it until the program ends
  return main;
}
Ref<NSThread> NSThread::currentThread() {
  if (isMainThread()) return mainThread();
  if (!current.thread) current.thread = make<NSThread>();
  return current.thread;
}

void NSThread::init() { runLoop_ = make<NSRunLoop>(); }
void NSThread::init(std::function<void()> body) {
  NSThread::init();
  body_ = std::move(body);
}
void NSThread::start() {
  std::thread([self = Ref<NSThread>(this)] {
    current.thread = self;
    // Moves the body out of the object, so its captures are destroyed when it returns, even if
    // others still hold the thread object.
    std::exchange(self->body_, nullptr)();
  }).detach();
}

Object NSThread::performBlockWaitUntilDoneModes(std::function<Object()> block, bool wait, const Array& modes) {
  auto runModes = modes ? modes : arrayOf(NSRunLoopCommonModes);
  if (!wait) return runLoop_->performInModesBlock(runModes, std::move(block)), nullptr;
  // Waiting would never end here, because the loop can't run the block while its own thread is
  // blocked.
  if (currentThread() == this) return block();

  // `std::function` needs a copyable target, but a packaged task can only be moved, so it is
  // shared. The queued block takes over the only reference: if it is destroyed without running,
  // the promise breaks and `get` throws.
  auto task = std::make_shared<std::packaged_task<Object()>>(std::move(block));
  auto result = task->get_future();
  runLoop_->performInModesBlock(runModes, [task = std::move(task)] { (*task)(); });
  try {
    return result.get();
  } catch (const std::future_error&) {  // the thread has ended without running the block
    return {};
  }
}

void NSThread::runOnMainThreadAndWait(FunctionRef<void()> block) {
  if (isMainThread()) return block();
  mainThread()->performBlockWaitUntilDoneModes([&] { return block(), nullptr; }, true);
}
// The block does nothing when it runs. Destroying it afterwards, on the main thread, lets go of
// the object.
static constexpr MainThread runtimeMainThread{
    NSThread::isMainThread, [](NSObject* object) { NSThread::runOnMainThread([object = Object::adopt(object)] {}); }};
[[maybe_unused]] static const bool isRegistered = (mainThread = &runtimeMainThread);
void NSThread::runOnMainThread(std::function<void()> block) {
  isMainThread() ? block()
                 : mainThread()->runLoop()->performInModesBlock(arrayOf(NSRunLoopCommonModes), std::move(block));
}
