/*
 * Keeps an operation's state in atomic flags and sets them inside `change`, which tells observers
 * of the key. The operation also observes its own "isFinished" and then asks its queue to remove
 * it.
 */
#include "platform/Foundation/RunLoops/NSOperation.h"

#include "platform/Foundation/RunLoops/NSOperationQueue.h"

IMPLEMENT(NSOperation)

bool NSOperation::isExecuting() const { return executing_; }
bool NSOperation::isFinished() const { return finished_; }
bool NSOperation::isCancelled() const { return cancelled_; }

void NSOperation::start() {
  if (executing_ || finished_) return;
  if (!isCancelled()) {
    markAsExecuting();
    main();
  }
  markAsFinished();
}
void NSOperation::markAsExecuting() {
  change("isExecuting", [&] { executing_ = true; });
}
void NSOperation::markAsFinished() {
  // If two threads finish the operation at once, the exchange lets only one of them through.
  if (isFinishing_.exchange(true)) return;
  // Both flags are set in the inner change, so observers of either key find both new values.
  change("isFinished", [&] { change("isExecuting", [&] { executing_ = false, finished_ = true; }); });
}
void NSOperation::cancel() {
  change("isCancelled", [&] { cancelled_ = true; });
}

void NSOperation::observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object,
                                                              const NSKeyValueChange& change, const void* context) {
  if (context != this) return super::observeValueForKeyPathOfObjectChangeContext(keyPath, object, change, context);
  if (auto queue = queue_.get(); queue && isFinished()) queue->removeFinishedOperation(this);
}
