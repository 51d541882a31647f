#include "platform/CoreData/NSManagedObject.h"

#include "platform/CoreData/NSManagedObjectContext.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSSet.h"

IMPLEMENT(NSManagedObject)

static const NSEntityDescription none{"", {}, {}};
NSManagedObject::NSManagedObject() : entity_(&none) {}

void NSManagedObject::dealloc() {
  if (context_) context_->unregisterObject(*this);
}
Ref<NSManagedObjectContext> NSManagedObject::managedObjectContext() const { return context_; }

Object NSManagedObject::valueNamed(Key name) const {
  auto i = entity_->indexOf(name);
  if (i == slots_.size()) return {};  // no context has made the object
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
      return assertionFailure(format("%@ of %@ can't lead to %@", name, Object(&isa()), value)->utf8());
    // Those that were already looked up stay true.
    auto alive = self();
    if (auto former = as<NSManagedObject>(valueNamed(name)))
      if (auto others = former->loadedInverseSet(property)) others->removeObject(alive);
    change(name, [&] { slots_[i].target = target ? target->id_ : 0; });
    if (target)
      if (auto others = target->loadedInverseSet(property)) others->addObject(alive);
  }
  if (context_) context_->markChanged(*this);
}

// The list on this side of a relation that is described from the other one.
Ref<NSMutableSet> NSManagedObject::loadedInverseSet(const NSPropertyDescription& relation) const {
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
