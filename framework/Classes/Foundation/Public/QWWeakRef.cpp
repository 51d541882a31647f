/*
 * Tells references about the destruction of their object through a registry that is attached to
 * the object. setObject() moves a reference from one registry to another. When the object is
 * destroyed, the registry hands out its references one by one and runs their callbacks. References
 * share ownership of the registry, so it can outlive the object and still identify it in isEqual()
 * and hash().
 */
#include "framework/Classes/Foundation/Public/QWWeakRef.h"

#include <mutex>
#include <unordered_map>

#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSString.h"

// The map's key is the plain address, so that a reference can still be removed during its own
// destruction, when a weak pointer no longer returns it.
struct QWWeakRef::ReferenceRegistry : Attachment {
  static constexpr char key = 0;
  static std::shared_ptr<ReferenceRegistry> of(NSObject& object);

  void add(QWWeakRef* reference) {
    std::lock_guard guard(lock);
    references.emplace(reference, reference);
  }
  void remove(QWWeakRef* reference) {
    std::lock_guard guard(lock);
    references.erase(reference);
  }
  Ref<QWWeakRef> removeNextReference() {  // skips references that are being destroyed
    std::lock_guard guard(lock);
    while (!references.empty()) {
      // Retained before the entry is erased, so the reference stays alive during its callback. It
      // is released after the lock, which its dealloc() needs as well.
      auto reference = references.begin()->second.get();
      references.erase(references.begin());
      if (reference) return reference;
    }
    return {};
  }
  // Callbacks may remove references and add others, so the next one is determined after each call.
  void callCallbacks() {
    // The lock isn't held during a callback. A callback that creates or destroys a reference to
    // this object locks it again, and a std::mutex can't be locked twice by one thread.
    while (auto reference = removeNextReference())
      if (auto callback = reference->callback()) callback->execute(reference);
  }

  // Weak, because the object owns this registry as an attachment and would otherwise keep itself
  // alive.
  Weak<NSObject> object;
  std::mutex lock;
  std::unordered_map<QWWeakRef*, Weak<QWWeakRef>> references;
  DestructionCallback destructionCallback;
};

// All references to an object need the same registry, because isEqual() compares registries. If
// two threads create one at the same time, both continue with the one that was attached first. The
// destruction callback looks the registry up again for the same reason.
std::shared_ptr<QWWeakRef::ReferenceRegistry> QWWeakRef::ReferenceRegistry::of(NSObject& object) {
  if (auto existing = attachment(object, &key)) return std::static_pointer_cast<ReferenceRegistry>(existing);
  auto newRegistry = std::make_shared<ReferenceRegistry>();
  newRegistry->object = &object;
  newRegistry->destructionCallback = whenDestroyed(object, [](NSObject& dying) { of(dying)->callCallbacks(); });
  return std::static_pointer_cast<ReferenceRegistry>(attachIfAbsent(object, &key, newRegistry));
}

IMPLEMENT(QWWeakRef)

void QWWeakRef::init(const Object& object, const Ref<QWCallback>& callback) {
  setObject(object);
  setCallback(callback);
}
Ref<QWWeakRef> QWWeakRef::weakRefWithObjectCallback(const Object& object, const Ref<QWCallback>& callback) {
  return make<QWWeakRef>(object, callback);
}
Ref<QWWeakRef> QWWeakRef::weakRefWithObjectBlock(const Object& object,
                                                 std::function<void(const Ref<QWWeakRef>&)> block) {
  // A callback's block has to return an object, so the comma expression runs the block and then
  // yields null.
  auto run = [block = std::move(block)](const Object& reference) { return block(as<QWWeakRef>(reference)), nullptr; };
  return make<QWWeakRef>(object, QWCallback::callbackWithBlock(run));
}
Ref<QWWeakRef> QWWeakRef::weakRefWithObjectTargetAction(const Object& object, const Object& target, Selector action) {
  return make<QWWeakRef>(object, QWCallback::callbackWithTargetAction(target, action));
}

Object QWWeakRef::object() const { return registry_ ? registry_->object.getUntilDestroyed() : Object(); }
void QWWeakRef::setObject(Object object) {
  auto next = object ? ReferenceRegistry::of(*object) : nullptr;
  // The same registry means the same object, so the reference is already in the map.
  if (next == registry_) return;
  if (registry_) registry_->remove(this);
  registry_ = next;
  if (registry_) registry_->add(this);
}
void QWWeakRef::dealloc() {
  // An entry that stayed behind would block a later reference at the same address: emplace()
  // doesn't replace an existing key, so the callback of the new one would never run.
  setObject(nullptr);
  super::dealloc();
}

bool QWWeakRef::isEqual(const Object& other) const {
  auto reference = as<QWWeakRef>(other);
  // An object that is created at the address of a destroyed one has another registry, so
  // references to the two differ.
  return reference && reference->registry_ == registry_ && reference->callback_ == callback_;
}
// Uses the object's identity: its own hash may change while this reference is a key in a dictionary.
size_t QWWeakRef::hash() const {
  return std::hash<const void*>()(registry_.get()) + std::hash<const void*>()(callback_.root());
}
String QWWeakRef::description() const {
  auto object = this->object();
  auto kind = object ? String(object->isa().name()) : String();
  return format("%s<%p> : { object : %@<%p> }", isa().name(), this, kind, object.root());
}
Object QWWeakRef::copy() const {
  auto copy = make<QWWeakRef>(nullptr, callback());
  copy->registry_ = registry_;  // so both are equal, even after the object was destroyed
  // The constructor got no object, so the copy isn't in the map yet. Without this, its callback
  // wouldn't run.
  if (registry_) registry_->add(copy.get());
  return copy;
}
