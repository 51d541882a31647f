#include "framework/Classes/Bindings/Private/QWBindingsManager.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Foundation/Public/QWConfiguration.h"
#include "framework/Classes/Foundation/Public/QWWeakRef.h"
#include "platform/Foundation/ProgramEnd.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/NSThread.h"

namespace {

struct OpenContext {
  Object context;
  int64_t options;
  const Turn* turn;       // the pass of the run loop that opened it; null outside the run loop
  bool isScoped = false;  // closed by the destructor of a QWBindingsContext
};
std::vector<OpenContext>& openContexts() {
  static auto& contexts = *new std::vector<OpenContext>;
  return contexts;
}

void logUnclosedContext(const OpenContext& forgotten) {
  NSLog("A binding context was begun and never ended: %@", forgotten.context);
}
// Closes a context that was never ended. Later bindings would otherwise belong to the wrong object.
void closeForgottenContext() {
  logUnclosedContext(openContexts().back());
  openContexts().pop_back();
}
void closeContextsOfPass() {
  while (!openContexts().empty() && openContexts().back().turn == Turn::current) closeForgottenContext();
}
// Tools and tests may open a context outside the run loop, and then run the run loop before they end the context. So
// only the end of the program shows that it was never ended.
void reportContextsAtExit() {
  for (auto& o : openContexts())
    if (!o.turn && !o.isScoped) logUnclosedContext(o);
}
QWBindingsManager& manager() { return *QWBindingsManager::defaultManager(); }

}  // namespace

void beginBindingsContextPolicyOptions(const Object& context, QWBindingsContextPolicy policy, int64_t options) {
  static auto& observer = *new auto(NSRunLoop::mainRunLoop()->callAfterEachPass(closeContextsOfPass));
  (void)observer;
  [[maybe_unused]] static const bool isRegistered = whenProgramEnds(reportContextsAtExit);
  openContexts().push_back({context, options, Turn::current});
  if (policy == QWBindingsContextPolicyRemovePreviousBindings) removeAllBindingsForContext(context);
}
void endBindingsContext() {
  if (openContexts().empty()) throw NSException(NSGenericException, "No context opened");
  openContexts().pop_back();
}

QWBindingsContext::QWBindingsContext(const Object& nameOrOwner, QWBindingsContextPolicy policy, int64_t options)
    : outerCount_(openContexts().size()) {
  bool isContext = is<NSString>(nameOrOwner) || is<NSValue>(nameOrOwner) || is<QWWeakRef>(nameOrOwner);
  isContext ? beginBindingsContextPolicyOptions(nameOrOwner, policy, options)
            : beginBindingsContextUsingPolicyOptions(nameOrOwner, policy, options);
  openContexts().back().isScoped = true;
}
QWBindingsContext::~QWBindingsContext() {
  while (openContexts().size() > outerCount_ + 1) closeForgottenContext();
  if (openContexts().size() > outerCount_) openContexts().pop_back();
}

Object currentBindingContext() {
  return openContexts().empty() ? Object(QWBindingsNoContext) : openContexts().back().context;
}
int64_t currentBindingContextOptions() {
  return openContexts().empty() ? QWBindingsContextOptionsDefault : openContexts().back().options;
}
void removeAllBindingsForContext(const Object& context) {
  removeAllBindingsForContextDoNotUnbindBecauseObjectIsDeallocated(context, false);
}
void removeAllBindingsForContextDoNotUnbindBecauseObjectIsDeallocated(const Object& context, bool isDeallocated) {
  manager().unbindAllBindingsWithContextDoNotUnbindBecauseObjectIsDeallocated(context, isDeallocated);
}

void validateCurrentBindingsContext() {
  if (!NSThread::isMainThread()) assertionFailure("Brenvold : Creating Bindings MUST be done on the Main Thread.");
  if (openContexts().empty() && sharedInstance<QWConfiguration>()->assertForBindingsOutOfContext())
    throw NSException(NSGenericException, "You're creating a binding without having opened a context !");
}
String allBindingsDescription() { return manager().description(); }

// ---- the context of an object

// Returns the key of the object's own context. All keys of an object are equal, because they have the same object and
// the same callback.
static Ref<QWWeakRef> contextOfObject(const Object& object) {
  static auto& onDestruction = *new auto(QWCallback::callbackWithBlock([](const Object& context) {
    NSThread::runOnMainThread(
        [context] { removeAllBindingsForContextDoNotUnbindBecauseObjectIsDeallocated(context, true); });
    return Object();
  }));
  return QWWeakRef::weakRefWithObjectCallback(object, onDestruction);
}
void beginBindingsContextUsingPolicyOptions(const Object& object, QWBindingsContextPolicy policy, int64_t options) {
  if (!NSThread::isMainThread())
    assertionFailure("Brenvold : Opening Bindings Context MUST be done on the Main Thread.");
  beginBindingsContextPolicyOptions(contextOfObject(object), policy, options);
}
Ref<QWWeakRef> weakRefBindingsContext(const Object& object) {
  auto context = contextOfObject(object);
  return manager().bindingsForContext()->objectForKey(context) ? context : nullptr;
}
void clearBindingsContext(const Object& object) { removeAllBindingsForContext(contextOfObject(object)); }
