/*
 * Finds the items that an attribute refers to by following its reference objects.
 */
#include "framework/Classes/CoreData/QWAttribute.h"

#include "framework/Classes/CoreData/QWItem.h"

IMPLEMENT(QWAttribute)
IMPLEMENT(QWItemAttributeReference)

Ref<NSSet> QWAttribute::itemReferences() const { return relatedObjects("itemReferences"); }
Array QWAttribute::items() const {
  std::vector<Object> all;
  // References without an item are skipped, and two references to the same item list it twice.
  for (auto& reference : itemReferences())
    if (auto item = as<QWItemAttributeReference>(reference)->item()) all.push_back(item);
  return make<NSArray>(std::move(all));
}
String QWAttribute::description() const {
  return format("QWAttribute<%p> value:%@ References:%@", this, value(), itemReferences());
}
