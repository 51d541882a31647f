/*
 * Writes model objects into the store as items whose attributes hold text or links to other items.
 * A save finds the object's item by unique id or creates it, notes it in a map, then reads the
 * properties and updates the item's attributes. A property that refers to another object can save
 * that object in turn. The map is passed down through these nested saves, so a cycle ends at an
 * item that is already noted. The functions at the end search in the other direction, from an id
 * or from property values to items.
 */
#include "framework/Classes/CoreData/QWObject+QWStoreAddition.h"
#include "framework/Classes/CoreData/QWObject+QWStoreAddition_private.h"
#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Helpers/Dates/NSDate+QWNSDateConversionsAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringAdditions.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Runtime/RunOrQueue.h"

// ---- saving

static Object identityOf(const Ref<QWObject>& object) { return NSValue::valueWithNonretainedObject(object); }

Ref<QWItem> saveToDomainNamed(const Ref<QWObject>& object, const String& domain) {
  return saveToDomainNamedRecursive(object, domain, false);
}
Ref<QWItem> saveToDomainNamedRecursive(const Ref<QWObject>& object, const String& domain, bool recursive) {
  // Each outer save starts with an empty map. Nested saves must pass on the map they received
  // instead of calling this function.
  return saveToDomainNamedAlreadySavedRecursive(object, domain, make<NSMutableDictionary>(), recursive);
}

// Marks the object as saving while its properties are read. The mark is also removed when an
// exception passes through. If it stayed, saveToDomainNamedAlreadySavedRecursive would return null
// for this object from then on.
static Dictionary attributesWhileSaving(const Ref<QWObject>& object, const String& domain, const QWSavedItems& saved,
                                        bool recursive) {
  object->setIsSaving(true);
  try {
    auto attributes = attributesDictionaryForDomainNamedAlreadySavedRecursive(object, domain, saved, recursive);
    object->setIsSaving(false);
    return attributes;
  } catch (...) {
    object->setIsSaving(false);
    throw;
  }
}
static void writeAttributes(const Ref<QWItem>& item, const Ref<QWObject>& object, const String& domain,
                            const QWSavedItems& saved, bool recursive) {
  // Set before the attributes are read, because they may refer back to this object.
  saved->setObjectForKey(item, identityOf(object));
  // Captures by value, so the block doesn't depend on this function's local variables and
  // parameters still existing when it runs.
  runOrQueue<QWItem>([=] {
    auto attributes = attributesWhileSaving(object, domain, saved, recursive);
    // An attribute's string is preferred over its references. It must be removed if the attribute now contains
    // references or has no value.
    auto attributesByName = item->attributesIndexedByName();
    // For example, if a property was saved as "abc" and now holds an object, the old "abc" is
    // cleared here. Otherwise the transformer that reads the attributes would still return "abc".
    for (auto& entry : attributes)
      if (auto attribute = as<QWAttribute>(attributesByName[entry.key]); attribute && is<NSArray>(entry.value))
        attribute->setValue(nullptr);
    item->updateAttributes(attributes);
  });
}

Ref<QWItem> saveToDomainNamedAlreadySavedRecursive(const Ref<QWObject>& object, const String& domain,
                                                   const QWSavedItems& saved, bool recursive) {
  if (object->isLoading() || object->isSaving()) return {};
  // The id has to be set before the lookup. It is also stored with the serializable properties,
  // which is how a later save finds the same item.
  if (!object->uniqueId()) object->setUniqueId(stringWithNewUUID());
  auto item = itemWithUniqueIdInDomainNamed(object->uniqueId(), domain);
  if (!item) {
    // Happens when no item with this id is stored yet. The registry then knows the object under
    // its id.
    registerObjectWithUniqueId(object, object->uniqueId());
    return createItemWithObjectInDomainNamedAlreadySavedRecursive(object, domain, saved, recursive);
  }
  // An existing item keeps its domain, even if `domain` names another one, because the lookup
  // covers all domains.
  item->setName(object->objectName());
  writeAttributes(item, object, domain, saved, recursive);
  return item;
}

// Unlike saveToDomainNamed, this neither gives the object a unique id nor looks for an item it
// already has.
Ref<QWItem> createItemWithObjectInDomainNamed(const Ref<QWObject>& object, const String& domain) {
  return createItemWithObjectInDomainNamedAlreadySavedRecursive(object, domain, make<NSMutableDictionary>(), false);
}
// Always creates a new item, because objects without a name or with the same name are still different objects.
Ref<QWItem> createItemWithObjectInDomainNamedAlreadySavedRecursive(const Ref<QWObject>& object, const String& domain,
                                                                   const QWSavedItems& saved, bool recursive) {
  auto store = QWStore::storeWithDomainName(domain);
  auto item = as<QWItem>(store->insertNewObjectForEntityForName("QWItem"));
  item->setName(object->objectName());
  item->setDomain(store->domain());
  writeAttributes(item, object, domain, saved, recursive);
  return item;
}

// ---- attributes of an item

Dictionary attributesDictionaryForDomainNamed(const Ref<QWObject>& object, const String& domain) {
  return attributesDictionaryForDomainNamedAlreadySavedRecursive(object, domain, make<NSMutableDictionary>(), false);
}

// Returns whether the stored value can be set on the property again. Otherwise it isn't stored, because it would
// prevent the complete object from being loaded.
static bool canBeLoaded(const Object& stored, const Ref<QWProperty>& property) {
  // Properties that aren't objects, such as numbers, are restored from text, so the empty list
  // that stands for null is rejected for them. An object property accepts a value that already has
  // its type, any value if it is a date, or a value for which a conversion to its type is found.
  if (property->descriptor()->propertyType() != QWClassPropertyDescriptorTypeObject) return is<NSString>(stored);
  auto type = property->type();
  return type && (stored->isa().isKindOf(*type) || type->isKindOf(NSDate::theClass()) ||
                  convertFromObjectSelector(*type, stored) || convertToObjectSelector(*type, stored) ||
                  valueTransformerObjectSelector(*type, stored));
}

static String textOf(const Object& value, const Ref<QWProperty>& property) {
  // A date without a declared format is written as a full ISO 8601 time point. Other values, and
  // dates with a declared format, go through the property's own conversion to a string.
  bool usesFullDate = is<NSDate>(value) && !property->extendedAttributes()->declaresDateFormat();
  return usesFullDate ? stringWithISO8601TimePointFormat(as<NSDate>(value))
                      : as<NSString>(transformPropertyToClass(property, &NSString::theClass()));
}

// For log lines, for example: "actors" of QVDMovie 3F2504E0-4F89-41D3-9A0C-0305E82C3301
static String propertyAndRecord(const String& property, const Ref<QWObject>& record) {
  return format("\"%@\" of %@ %@", property, String(record->isa().name()), record->uniqueId());
}

Dictionary attributesDictionaryForDomainNamedAlreadySavedRecursive(const Ref<QWObject>& object, const String& domain,
                                                                   const QWSavedItems& saved, bool recursive) {
  // Without a map, two objects that refer to each other would save one another endlessly. After
  // reporting the mistake, the function continues with a new map.
  if (!saved) {
    assertionFailure("has to be created to avoid recursive save ...");
    return attributesDictionaryForDomainNamedAlreadySavedRecursive(object, domain, make<NSMutableDictionary>(),
                                                                   recursive);
  }
  auto items = make<NSMutableArray>();
  // Looks for the item in the cheapest place first: the map of this save, then the store, and
  // finally by saving the other object. Example: A refers to B and B to A. Saving A notes A's
  // item, then saves B, and B's reference to A is answered from the map. With `recursive` true the
  // store is skipped, so an object that is already stored is written again, but once per save
  // because of the map.
  auto addReferenceTo = [&](const Ref<QWObject>& other) {
    auto item = as<QWItem>(saved[identityOf(other)]);
    if (!item && other->uniqueId() && !recursive) item = itemWithUniqueIdInDomainNamed(other->uniqueId(), domain);
    if (!item) item = saveToDomainNamedAlreadySavedRecursive(other, domain, saved, recursive);
    // There is no item if the other object is being loaded or is being saved elsewhere. The
    // reference is then left out.
    if (item) items->addObject(item);
  };

  auto attributes = make<NSMutableDictionary>();
  // The class name is stored like any other attribute. Searches by class in this file rely on it.
  attributes->setObjectForKey(object->isa().name(), QWSerializerClassTag);
  for (auto& property : allPropertyDescriptorsForClass(object->isa())) {
    if (property->isReadOnly() || !property->extendedAttributesForInstance(object).serializable()) continue;
    auto handle = make<QWProperty>(object, property->name());
    auto value = handle->value();
    auto list = as<NSArray>(value);
    if (auto set = as<NSSet>(value)) list = set->allObjects();
    if (auto collection = as<QWCollection>(value)) list = collection->allObjects();
    // The lambda above appends to whatever array `items` names at that moment. Each property needs
    // a new array, or all properties would share one list of references.
    items = make<NSMutableArray>();
    String text;
    if (list) {
      // Loops over a copy, so the loop stays valid if the list changes while its elements are
      // being saved.
      for (auto& element : list->copied())
        if (auto record = as<QWObject>(element))
          addReferenceTo(record);
        else
          assertionFailure(
              "Supports only auto serialization on QWObject: " + propertyAndRecord(property->name(), object)->utf8() +
              " is saved without its " + element->isa().name());
    } else if (auto record = as<QWObject>(value)) {
      addReferenceTo(record);
    } else if (value) {
      // If the conversion gives null, the empty list is stored below, as for a null value.
      text = textOf(value, handle);
    }
    // Null is stored as an empty list. When that is loaded, it replaces the initial value of the property.
    Object stored = text ? Object(text) : items;
    // A null value that can't be loaded is left out without a log line, because no data is lost.
    if (canBeLoaded(stored, handle))
      attributes->setObjectForKey(stored, property->name());
    else if (value)
      QWDebugLog(object, "%@ can't be saved", propertyAndRecord(property->name(), object));
  }
  return attributes;
}

// ---- finding items

Ref<QWItem> itemWithUniqueIdInDomainNamed(const String& uniqueId, const String& domain) {
  auto store = QWStore::storeWithDomainName(domain);
  // Searches attributes, not items, since the id is stored as an attribute, and then returns the
  // owner of the match. The predicate doesn't mention the domain.
  auto predicate = NSPredicate::predicateWithFormat("(name == 'uniqueId') AND (value == %@)", uniqueId);
  auto attribute = store->fetchAttributeWithPredicateCreateIfNotFoundWasCreated(predicate, false, nullptr);
  return attribute ? attribute->item() : nullptr;
}
Ref<QWItem> itemWithObjectInDomainNamedCreateIfNotFound(const Ref<QWObject>& object, const String& domain,
                                                        bool create) {
  // An object without a unique id has never been saved by saveToDomainNamed, so the lookup is
  // skipped.
  auto item = object->uniqueId() ? itemWithUniqueIdInDomainNamed(object->uniqueId(), domain) : nullptr;
  return item || !create ? item : saveToDomainNamed(object, domain);
}

Array itemsWithClassWithPropertiesAndValuesInDomainNamed(Class& type, const Dictionary& valuesByName,
                                                         const String& domain) {
  std::string format;
  auto arguments = make<NSMutableArray>();
  // Adds two placeholders and two arguments at a time, so that both stay in the same order. Null
  // becomes NSNull to keep its place in the array. For class Recipe and {"title": "Soup"}, the
  // format has four conditions and the arguments are the class tag, "Recipe", "title" and "Soup".
  auto addCondition = [&](const Object& name, const Object& value) {
    format += format.empty() ? "" : " AND ";
    format += "(ANY attributes.name == %@) AND (ANY attributes.value == %@)";
    arguments->addObject(name);
    arguments->addObject(value ? value : NSNull::null());
  };
  addCondition(QWSerializerClassTag, type.name());
  // Values are compared as strings because attributes store text.
  for (auto& entry : valuesByName) addCondition(entry.key, transformToClass(entry.value, &NSString::theClass()));
  return QWStore::storeWithDomainName(domain)->fetchItemsWithPredicateFormatArguments(format, arguments);
}
