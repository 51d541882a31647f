// The base class of all binders. A binder is an active connection between something that changes and the code that
// reacts to it. The bind functions add binders to the open binding context. When a binding ends, its binder is reset
// and kept for a later binding.
#pragma once
#include "platform/Runtime/Values/Values.h"

// How the binders of a context run their blocks.
enum QWBindingsContextOptions : int64_t {
  QWBindingsContextPerformOnMainThread = 1,  // otherwise on the thread where the change happened
  QWBindingsContextWaitUntilDone = 16,       // otherwise on a later pass of that thread's run loop
  QWBindingsContextOptionsDefault = 17
};

class QWBinding : public NSObject {
  OBJECT(QWBinding, NSObject)
  PROPERTY(Object, context, setContext)  // null while the binder is unused
  PROPERTY(int64_t, contextOptions, setContextOptions)

  virtual void bind();    // starts observing; calling it twice has the same effect as once
  virtual void unbind();  // stops observing
  virtual void reset();   // stops observing and clears all settings

 protected:
  // Calls `execute` on the thread and at the time that the context's options specify, or at once if it continues a
  // queued copy. The call is dropped if the binder is reset before.
  void deliver(const Object& argument);
  virtual void execute(const Object& /*argument*/) {}
  virtual bool copiesProperty() const { return false; }  // true if `execute` copies a value to another property
  virtual Object observedValue() const { return {}; }    // the value to copy, as it is now
  int generation() const { return generation_; }         // changes with each reset

 private:
  void executeIfOwnerExists(const Object& argument);
  bool continuesQueuedCopy() const;
  std::atomic<int> generation_ = 0;
  std::atomic<int> copiesAhead_ = 0;  // the number of values that were copied at once, ahead of queued ones
};
