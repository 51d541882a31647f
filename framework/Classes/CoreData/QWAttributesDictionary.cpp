#include "framework/Classes/CoreData/QWAttributesDictionary.h"

#include "framework/Classes/Foundation/Public/Document/LivingObjects.h"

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
  auto uniqueId = item->attributeNamedCreateIfNotFound("uniqueId", false);
  auto live = uniqueId ? objectWithUniqueId(uniqueId->value()) : Object();
  return live ? live : item->propertyListRepresentation();
}
static Object valueOf(const Ref<QWAttribute>& attribute) {
  if (auto text = attribute->value()) return text;
  auto all = make<NSMutableArray>();
  for (auto& item : attribute->items()) all->addObject(referredObject(as<QWItem>(item)));
  return all;
}

Object QWDictionaryFromAttributesTransformer::transformedValue(const Object& attributes) const {
  auto byName = make<NSMutableDictionary>();
  auto add = [&](const Ref<QWAttribute>& attribute) {
    auto present = byName[attribute->name()];
    if (!present) return byName->setObjectForKey(valueOf(attribute), attribute->name());
    // Several of one name stand in a list.
    auto list = as<NSMutableArray>(present);
    if (!list) byName->setObjectForKey(list = make<NSMutableArray>(std::vector{present}), attribute->name());
    if (attribute->value()) list->addObject(attribute->value());
  };
  auto set = as<NSSet>(attributes);
  for (auto& attribute : set ? set->allObjects() : as<NSArray>(attributes)) add(as<QWAttribute>(attribute));
  return byName;
}
