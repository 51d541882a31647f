// One live connection from something that happens to what reacts to it: the base of all binders. They are made by the
// bind functions, belong to the binding context that was open then, and are reused once they have done their work.
#pragma once
#include "platform/Runtime/Values/Values.h"

// How the binders of a context deliver.
enum QWBindingsContextOptions : int64_t {
  QWBindingsContextPerformOnMainThread = 1,  // or else on the thread where it happened
  QWBindingsContextWaitUntilDone = 16,       // or else on a later turn of that thread's run loop
  QWBindingsContextOptionsDefault = 17
};

class QWBinding : public NSObject {
  OBJECT(QWBinding, NSObject)
  PROPERTY(Object, context, setContext)  // nothing while the binder waits to be reused
  PROPERTY(int64_t, contextOptions, setContextOptions)

  virtual void bind();    // starts to watch; twice in a row is the same as once
  virtual void unbind();  // stops
  virtual void reset();   // stops, and leaves the binder as a new one

 protected:
  // Has the reaction run as the context's options say. One that is still on its way when the binder is reset is
  // dropped.
  void deliver(const Object& argument);
  virtual void execute(const Object& /*argument*/) {}
  int generation() const { return generation_; }  // another one after each reset

 private:
  void executeUnlessOwnerDied(const Object& argument);
  std::atomic<int> generation_ = 0;
};
