// Starts operations in their order, on threads of their own, and only so many at once. It owns them until they finish.
#pragma once
#include <mutex>

#include "platform/Foundation/RunLoops/NSOperation.h"
#include "platform/Runtime/Values/NSArray.h"

class NSOperationQueue : public NSObject {
  OBJECT(NSOperationQueue, NSObject)
  void addOperation(const Ref<NSOperation>& operation);
  Array operations() const;  // that run or wait

  void setMaxConcurrentOperationCount(size_t count);

 private:
  friend class NSOperation;
  void removeFinishedOperation(NSOperation* operation);
  void startWaitingOperations();

  mutable std::mutex lock_;
  std::vector<Ref<NSOperation>> running_, waiting_;
  size_t maxConcurrent_ = 16;
};
