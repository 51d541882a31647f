#include "platform/CoreData/NSManagedObject.h"

#include "platform/CoreData/NSManagedObjectContext.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSSet.h"

IMPLEMENT(NSManagedObject)

static const NSEntityDescription noEntity{"", {}, {}};
NSManagedObject::NSManagedObject() : entity_(&noEntity) {}

void NSManagedObject::dealloc() {
  if (context_) context_->unregisterObject(*this);
}
Ref<NSManagedObjectContext> NSManagedObject::managedObjectContext() const { return context_; }

Object NSManagedObject::valueNamed(Key name) const {
  auto i = entity_->indexOf(name);
  if (i == slots_.size()) return {};  // the object wasn't created by a context
  auto& slot = slots_[i];
  if (!slot.target) return slot.value;
  return context_ ? context_->objectWithID(entity_->properties[i].destination, slot.target) : nullptr;
}

void NSManagedObject::setValueNamed(const Object& value, Key name) {
  auto i = entity_->indexOf(name);
  if (i == slots_.size()) return;
  auto& property = entity_->properties[i];
  if (!property.destination) {
    change(name, [&] { slots_[i].value = value ? value->copy() : Object(); });
  } else {
    auto target = as<NSManagedObject>(value);
    if (target && (target->context_ != context_ || target->entity_->name != std::string_view(property.destination)))
      return assertionFailure(format("%@ of %@ can't refer to %@", name, Object(&isa()), value)->utf8());
    // Also updates the to-many side of the relation if its objects have already been fetched.
    auto thisObject = self();
    if (auto previousTarget = as<NSManagedObject>(valueNamed(name)))
      if (auto referringObjects = previousTarget->inverseSetIfLoaded(property))
        referringObjects->removeObject(thisObject);
    change(name, [&] { slots_[i].target = target ? target->id_ : 0; });
    if (target)
      if (auto referringObjects = target->inverseSetIfLoaded(property)) referringObjects->addObject(thisObject);
  }
  if (context_) context_->markChanged(*this);
}

// Returns the objects that refer to this one through `relation`, or null if they haven't been fetched.
Ref<NSMutableSet> NSManagedObject::inverseSetIfLoaded(const NSPropertyDescription& relation) const {
  auto i = relation.inverse ? entity_->indexOf(relation.inverse) : slots_.size();
  return i < slots_.size() ? as<NSMutableSet>(slots_[i].value) : Ref<NSMutableSet>();
}
Ref<NSSet> NSManagedObject::relatedObjects(Key name) const {
  auto i = entity_->indexOf(name);
  if (i == slots_.size()) return make<NSSet>();
  auto& slot = const_cast<Slot&>(slots_[i]);
  if (!slot.value && context_) slot.value = context_->objectsReferringTo(*this, entity_->properties[i]);
  return slot.value ? Ref<NSSet>::known(slot.value->copy().root()) : make<NSSet>();
}
