#include "framework/Classes/Bindings/Private/QWBindingsManager.h"

IMPLEMENT(QWBindingsManager)

const Ref<QWBindingsManager>& QWBindingsManager::defaultManager() {
  static auto& manager = *new Ref<QWBindingsManager>(make<QWBindingsManager>());  // objects still die at the end
  return manager;
}

// ---- idle binders

Ref<NSMutableArray> QWBindingsManager::poolForClass(Class& c) {
  auto pool = as<NSMutableArray>(bindingsPoolForClass_->objectForKey(Key(c.name())));
  if (!pool) bindingsPoolForClass_->setObjectForKey(pool = make<NSMutableArray>(), c.name());
  return pool;
}
Ref<QWBinding> QWBindingsManager::newDequeuedReusableBindingWithClass(Class& c) {
  auto idle = poolForClass(c);
  auto binding = as<QWBinding>(idle->count() ? idle->lastObject() : c.create());
  idle->removeLastObject();
  return binding;
}
void QWBindingsManager::recycleBinding(const Ref<QWBinding>& binding) {
  binding->reset();
  poolForClass(binding->isa())->addObject(binding);
}

// ---- binders at work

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
  auto bindings = context ? as<NSMutableSet>(bindingsForContext_->objectForKey(context)) : nullptr;
  if (!bindings) return;
  Ref<QWBinding> kept = binding;
  bindings->removeObject(kept);
  if (!bindings->count()) bindingsForContext_->removeObjectForKey(context);
  recycleBinding(kept);  // what ends with its block may bind in the same context
}

void QWBindingsManager::unbindAllBindingsWithContextDoNotUnbindBecauseObjectIsDeallocated(const Object& context,
                                                                                          bool isDeallocated) {
  auto bindings = as<NSMutableSet>(bindingsForContext_->objectForKey(context));
  if (!bindings) return;
  Object kept = context;
  bindingsForContext_->removeObjectForKey(kept);
  // Without a context they leave alone what the others' end may bring about.
  for (auto& object : *bindings) as<QWBinding>(object)->setContext(nullptr);
  for (auto& object : *bindings) {
    auto binding = as<QWBinding>(object);
    if (!isDeallocated) binding->unbind();
    recycleBinding(binding);
  }
}
