#include "framework/Classes/Bindings/Private/QWDataBinder.h"

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/Runtime/WorkInProgress.h"

IMPLEMENT(QWDataBinder)

bool QWDataBinder::startObserving(const Object& source) {
  if (!source || !instance2()) return false;
  if (!propertyDescriptorForKeyPath(instance2(), keyPath2()))
    return NSLog("%s is bound to %@, which isn't a key path of its properties", instance2()->isa().name(), keyPath2()),
           false;
  execute(source->valueForKeyPath(keyPath1()));
  return super::startObserving(source);
}
Object QWDataBinder::observedValue() const {
  auto source = instance1();
  return source ? source->valueForKeyPath(keyPath1()) : Object();
}
void QWDataBinder::execute(const Object& observedValue) {
  auto value = is<NSNull>(observedValue) ? Object() : observedValue;
  struct Transfer {
    const QWDataBinder* binder;
    const Object& value;
  };
  // If two properties are bound to each other, the value comes back here while it is being copied. It must not be
  // copied again.
  if (WorkInProgress<Transfer>::find([&](auto& c) { return c.binder == this && equal(c.value, value); })) return;
  WorkInProgress<Transfer> transfer{{this, value}};
  auto destination = make<QWProperty>(instance2(), keyPath2());
  // There is no descriptor while an object on the key path is missing.
  if (destination->descriptor()) transformInProperty(value, destination);
}

void QWDataBinder::reset() {
  super::reset();
  setKeyPath2(nullptr);
}
String QWDataBinder::description() const {
  return format("<QWDataBinder : %p>{\ninstance1 = %@\nkeyPath1 = %@\ninstance2 = %@\nkeyPath2 = %@}", this,
                instance1(), keyPath1(), instance2(), keyPath2());
}
