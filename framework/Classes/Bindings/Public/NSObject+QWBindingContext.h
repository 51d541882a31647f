// A binding context owns the bindings that are created while it is open, so that they can be ended together.
//
//   {
//     QWBindingsContext context(screen);  // opens the screen's own context, and ends its previous bindings
//     bindWithBlock(film, "title", [=](auto& title) { ... });
//   }                                     // closes the context; its bindings last as long as the screen
//   ...
//   clearBindingsContext(screen);         // ends the bindings earlier
#pragma once
#include "framework/Classes/Bindings/Public/QWBinding.h"

class QWWeakRef;

enum QWBindingsContextPolicy : int64_t {
  QWBindingsContextPolicyKeepPreviousBindings,
  QWBindingsContextPolicyRemovePreviousBindings
};
inline constexpr char QWBindingsNoContext[] = "QWBindingsNoContext";  // the current context if none is open

// Opens a binding context for the lifetime of this object. A string, an NSValue or a QWWeakRef identifies a context
// itself; any other object has a context of its own.
class QWBindingsContext {
 public:
  explicit QWBindingsContext(const Object& nameOrOwner,
                             QWBindingsContextPolicy policy = QWBindingsContextPolicyRemovePreviousBindings,
                             int64_t options = QWBindingsContextOptionsDefault);
  ~QWBindingsContext();
  QWBindingsContext(const QWBindingsContext&) = delete;

 private:
  size_t outerCount_;  // the number of contexts that were open before
};

// Opens a context with two calls instead of a scope. `context` is a string or any other object that can be a dictionary
// key. If a context is never ended, an error is logged: at the end of the current pass of the run loop, which also
// closes the context, or at the end of the program if it was opened outside the run loop.
void beginBindingsContextPolicyOptions(const Object& context, QWBindingsContextPolicy policy, int64_t options);
inline void beginBindingsContext(const Object& context) {
  beginBindingsContextPolicyOptions(context, QWBindingsContextPolicyKeepPreviousBindings,
                                    QWBindingsContextOptionsDefault);
}
inline void beginBindingsContextPolicy(const Object& context, QWBindingsContextPolicy policy) {
  beginBindingsContextPolicyOptions(context, policy, QWBindingsContextOptionsDefault);
}
inline void beginBindingsContextOptions(const Object& context, int64_t options) {
  beginBindingsContextPolicyOptions(context, QWBindingsContextPolicyKeepPreviousBindings, options);
}
void endBindingsContext();  // ends the context that was opened last

Object currentBindingContext();
int64_t currentBindingContextOptions();
void removeAllBindingsForContext(const Object& context);
void removeAllBindingsForContextDoNotUnbindBecauseObjectIsDeallocated(const Object& context, bool isDeallocated);
// Reports an error if bindings can't be created now: on other threads, or without an open context if one is required.
void validateCurrentBindingsContext();
String allBindingsDescription();

// The context that belongs to an object. Its bindings end when the object is destroyed.
void beginBindingsContextUsingPolicyOptions(const Object& object, QWBindingsContextPolicy policy, int64_t options);
inline void beginBindingsContextByKeepingPreviousBindingsWithOptions(const Object& object, int64_t options) {
  beginBindingsContextUsingPolicyOptions(object, QWBindingsContextPolicyKeepPreviousBindings, options);
}
inline void beginBindingsContextByRemovingPreviousBindingsWithOptions(const Object& object, int64_t options) {
  beginBindingsContextUsingPolicyOptions(object, QWBindingsContextPolicyRemovePreviousBindings, options);
}
inline void beginBindingsContextByKeepingPreviousBindings(const Object& object) {
  beginBindingsContextByKeepingPreviousBindingsWithOptions(object, QWBindingsContextOptionsDefault);
}
inline void beginBindingsContextByRemovingPreviousBindings(const Object& object) {
  beginBindingsContextByRemovingPreviousBindingsWithOptions(object, QWBindingsContextOptionsDefault);
}
Ref<QWWeakRef> weakRefBindingsContext(const Object& object);  // null if it has no bindings
void clearBindingsContext(const Object& object);
