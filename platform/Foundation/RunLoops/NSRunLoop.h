// Runs on its thread whatever is due there: timers, delayed sends, and what other threads hand over.
// The main one also serves the events of the desktop.
#pragma once
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Runtime/Values/NSArray.h"

class NSTimer;
class PendingCalls;

inline constexpr char NSDefaultRunLoopMode[] = "NSDefaultRunLoopMode";
inline constexpr char NSRunLoopCommonModes[] = "NSRunLoopCommonModes";  // stands for all modes declared as common

class NSRunLoop : public NSObject {
  OBJECT(NSRunLoop, NSObject)
  NSRunLoop();
  static Ref<NSRunLoop> currentRunLoop();
  static Ref<NSRunLoop> mainRunLoop();

  void run();  // until somebody calls stop
  void runFor(NSTimeInterval seconds);
  void stop();  // ends the run under way, or else the next one, after all that is due by now
  // Serves what is due in the mode, or else waits for what comes next, until the date at most. False: no call was due.
  bool runModeBeforeDate(Key mode, const Ref<NSDate>& date);

  void addTimerForMode(const Ref<NSTimer>& timer, Key mode);
  // The block runs on a later turn, in the order of the calls. Safe on every thread.
  void performInModesBlock(const Array& modes, std::function<void()> block);
  void performBlock(std::function<void()> block) { performInModesBlock(nullptr, std::move(block)); }

  // What belongs to other modes waits. Scrolling changes the mode for as long as it lasts.
  const std::string& currentMode() const { return mode_; }
  void setCurrentMode(Key mode);
  void addCommonMode(Key mode);

  // Runs at the end of each turn, before the loop sleeps: the place to lay out and draw what the turn has changed.
  // Dropping the result calls it off.
  using PassCallback = std::shared_ptr<std::function<void()>>;
  [[nodiscard]] PassCallback callAfterEachPass(std::function<void()> run);

  PendingCalls& pendingCalls() const { return *pendingCalls_; }

 protected:
  ~NSRunLoop() override;

 private:
  bool runOnePass();
  bool waitUntil(int64_t limit);
  void notifyEndOfPass();

  std::unique_ptr<PendingCalls> pendingCalls_;
  std::string mode_ = NSDefaultRunLoopMode;
  bool stopped_ = false;
  std::vector<std::weak_ptr<std::function<void()>>> passCallbacks_;
};
