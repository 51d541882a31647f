#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Document/NSObject+QWObject.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSDictionary.h"
#include "platform/Runtime/Values/NSSet.h"

// ---- deep copies

static Array copyElements(const Array& objects) {
  std::vector<Object> copies;
  for (auto& object : *objects) copies.push_back(object->copy());
  return make<NSMutableArray>(std::move(copies));
}

// Creates a collection of the declared class if it can store objects, otherwise a QWArrayCollection.
static Object copyCollection(const QWCollection& collection, const Class* declared) {
  bool stores = declared && declared->isKindOf(QWArrayCollection::theClass());
  auto copy = as<QWCollection>((stores ? *declared : QWArrayCollection::theClass()).create());
  copy->shareFeedSource(collection.feedSource());
  copy->addObjectsFromArray(copyElements(collection.allObjects()));
  return copy;
}

static Object deepCopy(const Object& value, const Class* declared) {
  if (auto collection = as<QWCollection>(value)) return copyCollection(*collection, declared);
  if (auto array = as<NSArray>(value)) return copyElements(array);
  if (auto set = as<NSSet>(value)) return make<NSMutableSet>(copyElements(set->allObjects()));
  if (is<QWObject>(value)) return value->copy();
  auto dictionary = as<NSDictionary>(value);
  if (!dictionary) return value;
  auto copy = make<NSMutableDictionary>();
  for (auto& entry : *dictionary) copy->setObjectForKey(entry.value->copy(), entry.key);
  return copy;
}

// ---- copying and comparing properties

static void copyProperties(NSObject& receiver, const Object& source) {
  if (!source) return;
  for (auto& property : allPropertyDescriptors(source)) {
    if (property->isReadOnly()) continue;
    auto& attributes = property->extendedAttributesForInstance(source);
    if (!attributes.copiable()) continue;
    bool deep = attributes.deepCopy();
    auto value = source->valueForKey(property->name());
    receiver.setValueForKey(deep ? deepCopy(value, property->type()) : value, property->name());
  }
}
static const bool extended = NSObject::theClass().extend({copyPropertiesFromObject.implementedBy<copyProperties>()});

bool isEqualToObject(const Object& object, const Object& other) {
  if (!object || !other || !other->isa().isKindOf(object->isa())) return false;
  for (auto& property : allPropertyDescriptors(object)) {
    if (property->isReadOnly() || !property->extendedAttributesForInstance(object).comparable()) continue;
    if (!equal(object->valueForKey(property->name()), other->valueForKey(property->name()))) return false;
  }
  return true;
}
