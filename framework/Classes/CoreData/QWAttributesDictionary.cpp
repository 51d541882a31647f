/*
 * Turns the attribute objects of a stored item into a dictionary from attribute name to value.
 * QWAttributesDictionary holds just the item until loadEntries runs the transformer and copies its
 * result into the dictionary's own entries. The transformer represents a referenced item without a
 * live object by another dictionary of this lazy kind, so items that refer to each other don't
 * cause endless recursion.
 */
#include "framework/Classes/CoreData/QWAttributesDictionary.h"

#include "framework/Classes/Foundation/Public/Document/ModelObjectRegistry.h"

IMPLEMENT(QWAttributesDictionary)
IMPLEMENT(QWDictionaryFromAttributesTransformer)

void QWAttributesDictionary::init(const Ref<QWItem>& item) {
  item_ = item;
  needsLoading_ = true;
}
void QWAttributesDictionary::loadEntries() {
  needsLoading_ = false;
  auto byName = NSValueTransformer::valueTransformerForName("QWDictionaryFromAttributesTransformer")
                    ->transformedValue(item_->attributes());
  for (auto& entry : as<NSDictionary>(byName)) entries_.set(entry.key, entry.value, entry.hash);
}

static Object referredObject(const Ref<QWItem>& item) {
  // Passes false so that reading an item never inserts an attribute.
  auto uniqueId = item->attributeNamedCreateIfNotFound("uniqueId", false);
  auto liveObject = uniqueId ? objectWithUniqueId(uniqueId->value()) : Object();
  return liveObject ? liveObject : item->propertyListRepresentation();
}
static Object valueOf(const Ref<QWAttribute>& attribute) {
  // Text wins over references. An attribute with neither becomes an empty list.
  if (auto text = attribute->value()) return text;
  auto values = make<NSMutableArray>();
  for (auto& item : attribute->items()) values->addObject(referredObject(as<QWItem>(item)));
  return values;
}

Object QWDictionaryFromAttributesTransformer::transformedValue(const Object& attributes) const {
  auto byName = make<NSMutableDictionary>();
  auto add = [&](const Ref<QWAttribute>& attribute) {
    auto existing = byName[attribute->name()];
    if (!existing) return byName->setObjectForKey(valueOf(attribute), attribute->name());
    // The values of several attributes with the same name are collected in a list.
    auto list = as<NSMutableArray>(existing);
    if (!list) byName->setObjectForKey(list = make<NSMutableArray>(std::vector{existing}), attribute->name());
    if (attribute->value()) list->addObject(attribute->value());
  };
  // Item relationships arrive as a set, fetch results as an array.
  auto set = as<NSSet>(attributes);
  for (auto& attribute : set ? set->allObjects() : as<NSArray>(attributes)) add(as<QWAttribute>(attribute));
  return byName;
}
