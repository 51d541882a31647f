// What all bind functions do: take a binder, fill it, and start it in the context that is open.
#pragma once
#include "framework/Classes/Bindings/Private/QWBindingsManager.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"

template <class Binder>
Ref<Binder> bindInCurrentContext(Passing<void(Binder&)> fill) {
  validateCurrentBindingsContext();
  auto& manager = *QWBindingsManager::defaultManager();
  auto binder = manager.newDequeuedReusableBindingWithClass<Binder>();
  binder->setContextOptions(currentBindingContextOptions());
  fill(*binder);
  manager.bindWithContext(binder, currentBindingContext());
  return binder;
}
