#include "framework/Classes/Bindings/Private/BindInCurrentContext.h"
#include "framework/Classes/Bindings/Private/QWDataBinder.h"
#include "framework/Classes/Bindings/Private/QWDataBlockBinder.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"

static String stringFromKey(Key key) { return std::string(key); }

void bindToObjectWithKeyPath(const Object& object, Key keyPath, const Object& other, Key otherKeyPath) {
  bindInCurrentContext<QWDataBinder>([&](auto& binder) {
    binder.setInstance1(object);
    binder.setKeyPath1(stringFromKey(keyPath));
    binder.setInstance2(other);
    binder.setKeyPath2(stringFromKey(otherKeyPath));
  });
}

void bindExecuteBlockImmediatlyWithBlock(const Object& object, Key keyPath, bool atOnce, QWBindingValueBlock block) {
  if (!object) return;
  auto binder = bindInCurrentContext<QWDataBlockBinder>([&](auto& binder) {
    binder.setInstance(object);
    binder.setKeyPath(stringFromKey(keyPath));
    binder.setBlock(std::move(block));
  });
  if (atOnce) binder->executeWithValue(object->valueForKeyPath(keyPath));
}
void bindTargetAction(const Object& object, Key keyPath, const Object& target, Selector action) {
  if (target && !hasOperation(*target, action))
    NSLog("%s is bound to %s, which it doesn't implement", target->isa().name(), action.name());
  bindInCurrentContext<QWDataBlockBinder>([&](auto& binder) {
    binder.setInstance(object);
    binder.setKeyPath(stringFromKey(keyPath));
    binder.setTarget(target);
    binder.setSelector(action);
  });
}

void bindPropertyChangeWithBlock(const Object& object,
                                 std::function<void(const String& name, const Object& value)> block) {
  if (!object || !block) return;
  for (auto& name : *allPropertyNames(object))
    bindWithBlock(object, as<NSString>(name), [=](auto& value) { block(as<NSString>(name), value); });
}
