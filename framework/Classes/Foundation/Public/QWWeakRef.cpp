#include "framework/Classes/Foundation/Public/QWWeakRef.h"

#include <unordered_set>

#include "platform/Runtime/Format.h"
#include "platform/Runtime/NSString.h"

namespace {

// The references to one object; attached to that object.
class QWWeakRefAssociatedObject : public NSObject {
  OBJECT(QWWeakRefAssociatedObject, NSObject)
  static Ref<QWWeakRefAssociatedObject> of(NSObject& object);

  void registerWeakRef(QWWeakRef* reference) { references_.insert(reference); }
  void unregisterWeakRef(QWWeakRef* reference) { references_.erase(reference); }
  void flush();

 private:
  std::unordered_set<QWWeakRef*> references_;
  Farewell farewell_;
};
IMPLEMENT(QWWeakRefAssociatedObject)

constexpr Attached<Ref<QWWeakRefAssociatedObject>> weakRefObject{"weakRefObject"};

Ref<QWWeakRefAssociatedObject> QWWeakRefAssociatedObject::of(NSObject& object) {
  if (auto known = weakRefObject(object)) return known;
  auto fresh = make<QWWeakRefAssociatedObject>();
  fresh->farewell_ = whenGone(object, [](NSObject& dying) {
    weakRefObject(dying)->flush();
    weakRefObject.set(dying, nullptr);
  });
  weakRefObject.set(object, fresh);
  return fresh;
}

// Callbacks may drop references and add others.
void QWWeakRefAssociatedObject::flush() {
  while (!references_.empty()) {
    Ref<QWWeakRef> reference(*references_.begin());
    if (auto callback = reference->callback()) callback->execute(reference);
    if (references_.count(reference.get())) reference->setObject(nullptr);
  }
}

}  // namespace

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
  auto run = [block = std::move(block)](const Object& reference) { return block(as<QWWeakRef>(reference)), nullptr; };
  return make<QWWeakRef>(object, QWCallback::callbackWithBlock(run));
}
Ref<QWWeakRef> QWWeakRef::weakRefWithObjectTargetAction(const Object& object, const Object& target, Selector action) {
  return make<QWWeakRef>(object, QWCallback::callbackWithTargetAction(target, action));
}

Object QWWeakRef::object() const { return object_; }
void QWWeakRef::setObject(Object object) {
  if (object == object_) return;
  if (object_) QWWeakRefAssociatedObject::of(*object_)->unregisterWeakRef(this);
  object_ = object.root();
  if (object_) QWWeakRefAssociatedObject::of(*object_)->registerWeakRef(this);
}
void QWWeakRef::dealloc() {
  setObject(nullptr);
  super::dealloc();
}

bool QWWeakRef::isEqual(const Object& other) const {
  auto reference = as<QWWeakRef>(other);
  return reference && reference->object_ == object_ && reference->callback_ == callback_;
}
// By the object's identity: its own hash may change while this reference is a key.
size_t QWWeakRef::hash() const {
  return std::hash<const void*>()(object_) + std::hash<const void*>()(callback_.root());
}
String QWWeakRef::description() const {
  auto kind = object_ ? String(object_->isa().name()) : String();
  return format("%s<%p> : { object : %@<%p> }", isa().name(), this, kind, object_);
}
Object QWWeakRef::copy() const { return make<QWWeakRef>(object(), callback()); }
