#include "framework/Classes/Bindings/Private/QWDataBinder.h"

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/UnderWay.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"

IMPLEMENT(QWDataBinder)

bool QWDataBinder::watch(const Object& source) {
  if (!source || !propertyDescriptorForKeyPath(instance2(), keyPath2())) return false;
  execute(source->valueForKeyPath(keyPath1()));
  source->addObserverForKeyPathOptionsContext(self(), keyPath1(), NSKeyValueObservingOptionNew);
  return true;
}
void QWDataBinder::ignore(const Object& source) { source->removeObserverForKeyPath(self(), keyPath1()); }

void QWDataBinder::observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object,
                                                               const NSKeyValueChange& change, const void*) {
  auto value = valueAfter(change, object, keyPath);
  deliver(value == NSNull::null() ? Object() : value);
}
void QWDataBinder::execute(const Object& value) {
  struct Carrying {
    const QWDataBinder* binder;
    Object value;
  };
  // Between two properties that are bound both ways, a value that comes back has arrived.
  if (UnderWay<Carrying>::find([&](auto& c) { return c.binder == this && equal(c.value, value); })) return;
  UnderWay<Carrying> now{{this, value}};
  auto destination = make<QWProperty>(instance2(), keyPath2());
  if (destination->descriptor()) transformInProperty(value, destination);  // the path may lead nowhere just now
}

void QWDataBinder::reset() {
  super::reset();
  setKeyPath1(nullptr);
  setKeyPath2(nullptr);
}
String QWDataBinder::description() const {
  return format("<QWDataBinder : %p>{\ninstance1 = %@\nkeyPath1 = %@\ninstance2 = %@\nkeyPath2 = %@}", this,
                instance1(), keyPath1(), instance2(), keyPath2());
}
