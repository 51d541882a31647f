/*
 * Tracks active binders by context and keeps unused ones by class for later use. A binder is taken
 * from its pool or created, set up by the caller, and then started and entered in the set of its
 * context. When it ends, alone or together with its whole context, it's reset and returned to the
 * pool.
 */
#include "framework/Classes/Bindings/Private/QWBindingsManager.h"

IMPLEMENT(QWBindingsManager)

const Ref<QWBindingsManager>& QWBindingsManager::defaultManager() {
  // Never destroyed, because objects that are destroyed at exit still use it.
  static auto& manager = *new Ref<QWBindingsManager>(make<QWBindingsManager>());
  return manager;
}

// ---- unused binders

Ref<NSMutableArray> QWBindingsManager::unusedBindingsForClass(Class& c) {
  auto pool = as<NSMutableArray>(bindingsPoolForClass_->objectForKey(Key(c.name())));
  if (!pool) bindingsPoolForClass_->setObjectForKey(pool = make<NSMutableArray>(), c.name());
  return pool;
}
Ref<QWBinding> QWBindingsManager::newDequeuedReusableBindingWithClass(Class& c) {
  auto unused = unusedBindingsForClass(c);
  // Holding the binder here keeps it alive when the pool lets go of it.
  auto binding = as<QWBinding>(unused->count() ? unused->lastObject() : c.create());
  unused->removeLastObject();
  return binding;
}
void QWBindingsManager::recycleBinding(const Ref<QWBinding>& binding) {
  // The next user must not find the settings of the previous one.
  binding->reset();
  // The pool is chosen by the object's actual class, the same key that is used for taking a binder
  // out.
  unusedBindingsForClass(binding->isa())->addObject(binding);
}

// ---- active binders

void QWBindingsManager::bindWithContext(const Ref<QWBinding>& binding, const Object& context) {
  binding->bind();
  auto bindings = as<NSMutableSet>(bindingsForContext_->objectForKey(context));
  if (!bindings) bindingsForContext_->setObjectForKey(bindings = make<NSMutableSet>(), context);
  bindings->addObject(binding);
  binding->setContext(context);
}

void QWBindingsManager::unbind(const Ref<QWBinding>& binding) {
  binding->unbind();
  unregister(binding);
}
void QWBindingsManager::unregister(const Ref<QWBinding>& binding) {
  auto context = binding->context();
  // Without a context or a set for it, the binder isn't registered, and recycling it could put it
  // in the pool twice.
  auto bindings = context ? as<NSMutableSet>(bindingsForContext_->objectForKey(context)) : nullptr;
  if (!bindings) return;
  // The set may hold the last other reference, and the binder is still needed for recycling.
  Ref<QWBinding> retained = binding;
  bindings->removeObject(retained);
  // Contexts without binders leave no empty sets behind.
  if (!bindings->count()) bindingsForContext_->removeObjectForKey(context);
  recycleBinding(retained);  // last, because destroying its block may create bindings in the same context
}

void QWBindingsManager::unbindAllBindingsWithContextDoNotUnbindBecauseObjectIsDeallocated(const Object& context,
                                                                                          bool isDeallocated) {
  auto bindings = as<NSMutableSet>(bindingsForContext_->objectForKey(context));
  if (!bindings) return;
  Object retained = context;
  // Removed before the loops, so a binder that is created for this context meanwhile enters a new
  // set and doesn't change the one being walked through.
  bindingsForContext_->removeObjectForKey(retained);
  // Ending one binding may end others of the same context. Without a context, those aren't recycled twice.
  for (auto& object : *bindings) as<QWBinding>(object)->setContext(nullptr);
  for (auto& object : *bindings) {
    auto binding = as<QWBinding>(object);
    // Skipped for an object that is being destroyed, though its binders are still recycled.
    if (!isDeallocated) binding->unbind();
    recycleBinding(binding);
  }
}
