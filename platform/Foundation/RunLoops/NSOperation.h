// A task that an operation queue runs. A concurrent operation continues after `start` has returned, and has finished
// when "isFinished" changes to true.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSOperationQueue;

class NSOperation : public NSObject {
  OBJECT(NSOperation, NSObject)
  void init() override { setObservesItself(true); }

  virtual void start();  // runs `main` unless the operation has been cancelled
  virtual void main() {}
  virtual void cancel();  // a queue still starts a cancelled operation, so that it can finish
  virtual bool isConcurrent() const { return false; }

  READONLY(bool, isExecuting)
  READONLY(bool, isFinished)
  READONLY(bool, isCancelled)

  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 protected:
  void markAsExecuting();
  void markAsFinished();  // only the first call has an effect
  bool observesOwnKey(Key key) const override { return key == "isFinished"; }

 private:
  friend class NSOperationQueue;
  std::atomic<bool> executing_{false}, isFinishing_{false}, finished_{false}, cancelled_{false};
  Weak<NSOperationQueue> queue_;
};
