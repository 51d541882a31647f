// The common part of all bind functions: takes an unused binder, lets `configure` set it up, and starts it in the
// current binding context.
#pragma once
#include "framework/Classes/Bindings/Private/QWBindingsManager.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"

template <class Binder>
Ref<Binder> bindInCurrentContext(FunctionRef<void(Binder&)> configure) {
  validateCurrentBindingsContext();
  auto& manager = *QWBindingsManager::defaultManager();
  auto binder = manager.newDequeuedReusableBindingWithClass<Binder>();
  binder->setContextOptions(currentBindingContextOptions());
  configure(*binder);
  manager.bindWithContext(binder, currentBindingContext());
  return binder;
}
