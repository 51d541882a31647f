/*
 * Implements the relationships of domains and items and the updating of an item's attributes. An
 * update indexes the existing attributes by name, finds or inserts the attribute for each key, and
 * then stores either a string or a list of references. Changes are made in the item's managed
 * object context, and nothing here saves that context.
 */
#include "framework/Classes/CoreData/QWItem.h"

#include "framework/Classes/CoreData/NSManagedObjectContext+QWNSManagedObjectContextRequestsAdditions.h"
#include "framework/Classes/CoreData/QWAttributesDictionary.h"

IMPLEMENT(QWDomain)
IMPLEMENT(QWItem)

Ref<NSSet> QWDomain::items() const { return relatedObjects("items"); }

Ref<NSSet> QWItem::attributes() const { return relatedObjects("attributes"); }
Ref<NSSet> QWItem::references() const { return relatedObjects("references"); }
Ref<NSSet> QWItem::refAttributes() const {
  auto attributes = make<NSMutableSet>();
  // The result is a set, so an attribute that refers to this item several times appears once.
  for (auto& reference : references())
    if (auto attribute = as<QWItemAttributeReference>(reference)->attribute()) attributes->addObject(attribute);
  return attributes;
}

// Returns null if the item was deleted.
static Ref<QWAttribute> newAttribute(const Ref<QWItem>& item, const String& name) {
  if (item->isDeleted()) return {};
  auto attribute = as<QWAttribute>(insertNewObjectForEntityForName(item->managedObjectContext(), "QWAttribute"));
  attribute->setName(name);
  attribute->setItem(item);
  return attribute;
}

// The fetch is told not to create anything, because a new attribute also needs its name and item,
// which newAttribute sets. With `create` false, a missing attribute gives null.
Ref<QWAttribute> QWItem::attributeNamedCreateIfNotFound(const String& name, bool create) {
  if (isDeleted()) return {};
  auto predicate = NSPredicate::predicateWithFormat("(item == %@) AND (name == %@)", self(), name);
  auto found = as<QWAttribute>(fetchObjectForEntityForNamePredicateCreateIfNotFoundWasCreated(
      managedObjectContext(), "QWAttribute", predicate, false));
  return found || !create ? found : newAttribute(this, name);
}
MutableDictionary QWItem::attributesIndexedByName() const {
  auto byName = make<NSMutableDictionary>();
  // If two attributes have the same name, the one visited last stays in the index.
  for (auto& attribute : attributes()) byName->setObjectForKey(attribute, as<QWAttribute>(attribute)->name());
  return byName;
}
Ref<QWAttribute> QWItem::findOrCreateAttributeInDictionaryWithName(const Dictionary& attributesByName,
                                                                   const String& name) {
  auto existing = attributesByName[name];
  return existing ? as<QWAttribute>(existing) : newAttribute(this, name);
}

void QWItem::updateAttributes(const Dictionary& valuesByName) {
  // One index serves all names, which avoids a fetch for each key.
  auto attributes = attributesIndexedByName();
  for (auto& [key, value, hash] : valuesByName) {
    auto name = as<NSString>(key);
    if (!name) {
      assertionFailure("Attribute key must be of class NSString");
      continue;
    }
    // This is null if the item was deleted. Both update methods below then do nothing.
    auto attribute = findOrCreateAttributeInDictionaryWithName(attributes, name);
    if (is<NSString>(value)) updateAttributeWithValue(attribute, as<NSString>(value));
    if (is<NSArray>(value)) updateAttributeWithItems(attribute, as<NSArray>(value));
  }
}
void QWItem::updateAttributeWithValue(const Ref<QWAttribute>& attribute, const String& value) {
  if (attribute) attribute->setValue(value);
}
// Replaces the whole list: the old reference objects are removed first, then one is inserted for
// each item. The attribute's string is left as it is, so a caller that switches from text to
// references must clear it, as writeAttributes does.
void QWItem::updateAttributeWithItems(const Ref<QWAttribute>& attribute, const Array& items) {
  auto context = managedObjectContext();
  if (!context || !attribute) return;
  removeObjects(context, attribute->itemReferences()->allObjects());
  for (auto& item : *items) {
    auto reference = as<QWItemAttributeReference>(insertNewObjectForEntityForName(context, "QWItemAttributeReference"));
    reference->setItem(as<QWItem>(item));
    reference->setAttribute(attribute);
  }
}

Dictionary QWItem::propertyListRepresentation() const { return make<QWAttributesDictionary>(as<QWItem>(self())); }
