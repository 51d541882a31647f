#include "framework/Classes/Bindings/Private/QWBindingsManager.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/QWConfiguration.h"
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/Foundation/ProgramEnd.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/NSThread.h"

namespace {

struct Opened {
  Object context;
  int64_t options;
  const Turn* turn;         // of the run loop; null outside of any
  bool endsItself = false;  // with the scope that opened it
};
std::vector<Opened>& opened() {
  static auto& all = *new std::vector<Opened>;
  return all;
}

void report(const Opened& forgotten) { NSLog("A binding context was begun and never ended: %@", forgotten.context); }
// Whatever is bound after a forgotten end would belong to the wrong object.
void closeForgotten() {
  report(opened().back());
  opened().pop_back();
}
void endTurn() {
  while (!opened().empty() && opened().back().turn == Turn::current) closeForgotten();
}
// Tools and tests begin one outside of any turn, and may take turns before they end it. Only the end of the program
// tells that they never did.
void endProgram() {
  for (auto& o : opened())
    if (!o.turn && !o.endsItself) report(o);
}
QWBindingsManager& manager() { return *QWBindingsManager::defaultManager(); }

}  // namespace

void beginBindingsContextPolicyOptions(const Object& context, QWBindingsContextPolicy policy, int64_t options) {
  static auto& watch = *new auto(NSRunLoop::mainRunLoop()->whenTurnsEnd(endTurn));
  (void)watch;
  [[maybe_unused]] static const bool areReported = whenProgramEnds(endProgram);
  opened().push_back({context, options, Turn::current});
  if (policy == QWBindingsContextPolicyRemovePreviousBindings) removeAllBindingsForContext(context);
}
void endBindingsContext() {
  if (opened().empty()) throw NSException(NSGenericException, "No context opened");
  opened().pop_back();
}

QWBindingsContext::QWBindingsContext(const Object& nameOrOwner, QWBindingsContextPolicy policy, int64_t options)
    : outer_(opened().size()) {
  bool isContext = is<NSString>(nameOrOwner) || is<NSValue>(nameOrOwner) || is<QWWeakRef>(nameOrOwner);
  isContext ? beginBindingsContextPolicyOptions(nameOrOwner, policy, options)
            : beginBindingsContextUsingPolicyOptions(nameOrOwner, policy, options);
  opened().back().endsItself = true;
}
QWBindingsContext::~QWBindingsContext() {
  while (opened().size() > outer_ + 1) closeForgotten();
  if (opened().size() > outer_) opened().pop_back();
}

Object currentBindingContext() { return opened().empty() ? Object(QWBindingsNoContext) : opened().back().context; }
int64_t currentBindingContextOptions() {
  return opened().empty() ? QWBindingsContextOptionsDefault : opened().back().options;
}
void removeAllBindingsForContext(const Object& context) {
  removeAllBindingsForContextDoNotUnbindBecauseObjectIsDeallocated(context, false);
}
void removeAllBindingsForContextDoNotUnbindBecauseObjectIsDeallocated(const Object& context, bool isDeallocated) {
  manager().unbindAllBindingsWithContextDoNotUnbindBecauseObjectIsDeallocated(context, isDeallocated);
}

void validateCurrentBindingsContext() {
  if (!NSThread::isMainThread()) assertionFailure("Brenvold : Creating Bindings MUST be done on the Main Thread.");
  if (opened().empty() && sharedInstance<QWConfiguration>()->assertForBindingsOutOfContext())
    throw NSException(NSGenericException, "You're creating a binding without having opened a context !");
}
String allBindingsDescription() { return manager().description(); }

// ---- an object's own

// All references to an object's own context are equal: they have the same object and the same callback.
static Ref<QWWeakRef> ownContext(const Object& object) {
  static auto& end = *new auto(QWCallback::callbackWithBlock([](const Object& context) {
    NSThread::passToMainThread(
        [context] { removeAllBindingsForContextDoNotUnbindBecauseObjectIsDeallocated(context, true); });
    return Object();
  }));
  return QWWeakRef::weakRefWithObjectCallback(object, end);
}
void beginBindingsContextUsingPolicyOptions(const Object& object, QWBindingsContextPolicy policy, int64_t options) {
  if (!NSThread::isMainThread())
    assertionFailure("Brenvold : Opening Bindings Context MUST be done on the Main Thread.");
  beginBindingsContextPolicyOptions(ownContext(object), policy, options);
}
Ref<QWWeakRef> weakRefBindingsContext(const Object& object) {
  auto context = ownContext(object);
  return manager().bindingsForContext()->objectForKey(context) ? context : nullptr;
}
void clearBindingsContext(const Object& object) { removeAllBindingsForContext(ownContext(object)); }
