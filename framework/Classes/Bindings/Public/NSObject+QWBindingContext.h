// Binding contexts: whatever is bound while one is open belongs to it, and goes with it.
//
//   beginBindingsContextByRemovingPreviousBindings(screen);  // the screen's own: ends with the screen at the latest
//   bindWithBlock(film, "title", [=](auto& title) { ... });
//   endBindingsContext();                                     // what was bound goes on working
//   ...
//   clearBindingsContext(screen);
#pragma once
#include "framework/Classes/Bindings/Public/QWBinding.h"

class QWWeakRef;

enum QWBindingsContextPolicy : int64_t {
  QWBindingsContextPolicyKeepPreviousBindings,
  QWBindingsContextPolicyRemovePreviousBindings
};
inline constexpr char QWBindingsNoContext[] = "QWBindingsNoContext";  // the current context when none is open

// A context is a text, or anything else that can be the key of a dictionary.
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
