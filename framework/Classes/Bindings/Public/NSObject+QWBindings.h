// Binds the values of an object's properties: to a property of another object, to a block, or to an operation of a
// target. It lasts until the binding context ends, or one of the objects does.
#pragma once
#include "platform/Runtime/Values/Values.h"

// The other property gets the value now, and after each change, converted to its own type.
void bindToObjectWithKeyPath(const Object& object, Key keyPath, const Object& other, Key otherKeyPath);

// At once: the block also runs now. After a change, no value comes as NSNull.
using QWBindingValueBlock = std::function<void(const Object& value)>;
void bindExecuteBlockImmediatlyWithBlock(const Object& object, Key keyPath, bool atOnce, QWBindingValueBlock block);
inline void bindWithBlock(const Object& object, Key keyPath, QWBindingValueBlock block) {
  bindExecuteBlockImmediatlyWithBlock(object, keyPath, false, std::move(block));
}
void bindTargetAction(const Object& object, Key keyPath, const Object& target, Selector action);

// All of its properties.
void bindPropertyChangeWithBlock(const Object& object,
                                 std::function<void(const String& name, const Object& value)> block);
