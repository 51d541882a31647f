// Binding contexts: whatever is bound while one is open belongs to it, and goes with it.
//
//   {
//     QWBindingsContext context(screen);  // the screen's own, in place of what was bound in it before
//     bindWithBlock(film, "title", [=](auto& title) { ... });
//   }                                     // what was bound goes on working, until the screen goes
//   ...
//   clearBindingsContext(screen);         // or until it is cleared
#pragma once
#include "framework/Classes/Bindings/Public/QWBinding.h"

class QWWeakRef;

enum QWBindingsContextPolicy : int64_t {
  QWBindingsContextPolicyKeepPreviousBindings,
  QWBindingsContextPolicyRemovePreviousBindings
};
inline constexpr char QWBindingsNoContext[] = "QWBindingsNoContext";  // the current context when none is open

// Open for as long as it lives. A text or a value names a context, any other object has one of its own.
class QWBindingsContext {
 public:
  explicit QWBindingsContext(const Object& nameOrOwner,
                             QWBindingsContextPolicy policy = QWBindingsContextPolicyRemovePreviousBindings,
                             int64_t options = QWBindingsContextOptionsDefault);
  ~QWBindingsContext();
  QWBindingsContext(const QWBindingsContext&) = delete;

 private:
  size_t outer_;  // how many are open around it
};

// The same in two calls. One that is begun and not ended is reported, and closed, when the turn of the run loop ends;
// outside of any turn, when the program ends. A context is a text, or anything else that can be the key of a
// dictionary.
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
void endBindingsContext();  // the one that was opened last

Object currentBindingContext();
int64_t currentBindingContextOptions();
void removeAllBindingsForContext(const Object& context);
void removeAllBindingsForContextDoNotUnbindBecauseObjectIsDeallocated(const Object& context, bool isDeallocated);
void validateCurrentBindingsContext();  // raises or reports when nothing should be bound just now
String allBindingsDescription();

// An object's own context.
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
Ref<QWWeakRef> weakRefBindingsContext(const Object& object);  // nothing until something was bound in it
void clearBindingsContext(const Object& object);
