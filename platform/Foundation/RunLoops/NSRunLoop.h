// Runs everything that is due on its thread: timers, delayed calls, and blocks from other threads. The main thread's
// run loop also processes the desktop's events.
#pragma once
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Runtime/Values/NSArray.h"

class NSTimer;
class PendingCalls;

inline constexpr char NSDefaultRunLoopMode[] = "NSDefaultRunLoopMode";
// Stands for the default mode and all modes added by `addCommonMode`.
inline constexpr char NSRunLoopCommonModes[] = "NSRunLoopCommonModes";

class NSRunLoop : public NSObject {
  OBJECT(NSRunLoop, NSObject)
  NSRunLoop();
  static Ref<NSRunLoop> currentRunLoop();
  static Ref<NSRunLoop> mainRunLoop();

  void run();  // returns after `stop`
  void runFor(NSTimeInterval seconds);
  // Ends the current run after the calls that are due already. If the loop isn't running, ends the next run.
  void stop();
  // Runs the calls that are due in `mode`. If there are none, waits for the next call or event, but not longer than
  // until `date`. Returns false if no call has run.
  bool runModeBeforeDate(Key mode, const Ref<NSDate>& date);

  void addTimerForMode(const Ref<NSTimer>& timer, Key mode);
  // The loop runs the block later, after those that were added before for the same modes. Callable from any thread.
  void performInModesBlock(const Array& modes, std::function<void()> block);
  void performBlock(std::function<void()> block) { performInModesBlock(nullptr, std::move(block)); }

  // The mode of `run` and `runFor`. Calls for other modes wait until it changes. A scroll view sets a mode of its own
  // while it scrolls.
  const std::string& currentMode() const { return mode_; }
  void setCurrentMode(Key mode);
  void addCommonMode(Key mode);

  // Calls `run` at the end of each pass, before the loop sleeps, for example to lay out and draw what has changed.
  // Destroying the returned object ends this.
  using PassCallback = std::shared_ptr<std::function<void()>>;
  [[nodiscard]] PassCallback callAfterEachPass(std::function<void()> run);

  PendingCalls& pendingCalls() const { return *pendingCalls_; }

 protected:
  ~NSRunLoop() override;

 private:
  bool runOnePass(const std::string& mode);
  bool waitForDueCallUntil(int64_t limit, Key mode);
  void notifyEndOfPass();

  std::unique_ptr<PendingCalls> pendingCalls_;
  std::string mode_ = NSDefaultRunLoopMode;
  bool stopped_ = false;
  std::vector<std::weak_ptr<std::function<void()>>> passCallbacks_;
};
