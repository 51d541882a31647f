// Starts operations in the order in which they were added, on background threads, and limits how many run at once.
// Retains them until they have finished.
#pragma once
#include <mutex>

#include "platform/Foundation/RunLoops/NSOperation.h"
#include "platform/Runtime/Values/NSArray.h"

class NSOperationQueue : public NSObject {
  OBJECT(NSOperationQueue, NSObject)
  void addOperation(const Ref<NSOperation>& operation);
  Array operations() const;  // the running and the waiting ones

  void setMaxConcurrentOperationCount(size_t count);

 private:
  friend class NSOperation;
  void removeFinishedOperation(NSOperation* operation);
  void startWaitingOperations();

  mutable std::mutex lock_;
  std::vector<Ref<NSOperation>> running_, waiting_;
  size_t maxConcurrent_ = 16;
};
