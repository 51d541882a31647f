// Binds properties of an object to a property of another object, to a block, or to an operation of a target. A binding
// lasts until its binding context is cleared or one of its objects is destroyed.
#pragma once
#include "platform/Runtime/Values/Values.h"

// Copies the value to `otherKeyPath` now and after each change, and converts it to that property's type.
// A text field doesn't report changes of its `text` while the user types. To follow them, use `bindEventWithBlock` with
// UIControlEventEditingChanged (see UIControl+QWBindings.h).
void bindToObjectWithKeyPath(const Object& object, Key keyPath, const Object& other, Key otherKeyPath);

// Calls `block` after each change, with NSNull if there is no value. If `atOnce` is true, the block also runs now, but
// with null if there is no value.
using QWBindingValueBlock = std::function<void(const Object& value)>;
void bindExecuteBlockImmediatlyWithBlock(const Object& object, Key keyPath, bool atOnce, QWBindingValueBlock block);
inline void bindWithBlock(const Object& object, Key keyPath, QWBindingValueBlock block) {
  bindExecuteBlockImmediatlyWithBlock(object, keyPath, false, std::move(block));
}
void bindTargetAction(const Object& object, Key keyPath, const Object& target, Selector action);

// Binds all properties of `object` to the same block.
void bindPropertyChangeWithBlock(const Object& object,
                                 std::function<void(const String& name, const Object& value)> block);
