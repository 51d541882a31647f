#include "framework/Classes/Bindings/Private/QWDataBlockBinder.h"

IMPLEMENT(QWDataBlockBinder)

bool QWDataBlockBinder::startObserving(const Object& instance) {
  if (instance) instance->addObserverForKeyPathOptionsContext(self(), keyPath(), NSKeyValueObservingOptionNew);
  return bool(instance);
}
void QWDataBlockBinder::stopObserving(const Object& instance) {
  if (instance) instance->removeObserverForKeyPath(self(), keyPath());
}

void QWDataBlockBinder::observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object,
                                                                    const NSKeyValueChange& change, const void*) {
  // An insertion or removal only contains the affected objects, so the whole value is read again.
  if (change.kind() == NSKeyValueChangeSetting) return deliver(change.newValue());
  auto value = object->valueForKeyPath(keyPath);
  deliver(value ? value : NSNull::null());
}
void QWDataBlockBinder::execute(const Object& value) { block_ ? block_(value) : sendToTarget({value}); }

void QWDataBlockBinder::reset() {
  super::reset();
  setKeyPath(nullptr);
  block_ = {};
}
String QWDataBlockBinder::description() const {
  return format("<QWDataBlockBinder : %p>{\ninstance = %@\nkeyPath = %@}", this, instance(), keyPath());
}
