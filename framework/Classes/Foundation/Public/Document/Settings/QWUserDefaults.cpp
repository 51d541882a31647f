/*
 * Keeps a settings object and the user defaults in step. Initial values come in two layers: first
 * the application's property list, then the values stored under the class's keys, which replace
 * plain defaults. Only then are the properties observed. After that, a change of a property, or an
 * edit inside one of its collections, arrives in the observer method, which finds the property
 * concerned and writes its current value back. Collections are stored as plain lists, and may only
 * contain strings.
 */
#include "framework/Classes/Foundation/Public/Document/Settings/QWUserDefaults.h"

#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Archives/NSPropertyListSerialization.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSUserDefaults.h"

IMPLEMENT(QWUserDefaults)

void QWUserDefaults::init() {
  // The order matters. The base class has to create the collections before the loaders can fill
  // them, and observation starts last, because otherwise each loaded value would immediately be
  // stored again.
  super::init();
  initFromPlist();
  initFromUserDefaults();
  observeAllProperties();
}
void QWUserDefaults::dealloc() {
  unobserveAllProperties();
  super::dealloc();
}

// The name of the actual class is part of the key, so that two settings classes can have
// properties with the same name. A property `volume` of a class `Player` is stored as
// `Player_volume`.
String QWUserDefaults::storedKey(const String& name) const { return format("%@_%@", isa().name(), name); }

static bool containsOnlyStrings(const Array& objects) {
  for (auto& object : *objects)
    if (!is<NSString>(object)) {
      assertionFailure("We only support collection of NSString in QWUserDefaults");
      return false;
    }
  return true;
}
static Ref<QWCollection> collectionOf(QWUserDefaults& settings, const QWClassPropertyDescriptor& property) {
  return property.isCollection() ? as<QWCollection>(settings.valueForKey(property.name())) : nullptr;
}
// Both loading and observing use this selection, so what is written is also what is read at the
// next start. The attributes are asked for this instance, not only for the class.
static QWClassPropertyDescriptors storedProperties(const Object& settings) {
  auto all = allPropertyDescriptors(settings);
  std::erase_if(all, [&](auto& property) {
    return property->isReadOnly() || !property->extendedAttributesForInstance(settings).serializable();
  });
  return all;
}

// ---- initial values

void QWUserDefaults::initFromPlist() {
  auto path = NSBundle::mainBundle()->pathForResourceOfType(isa().name(), "plist");
  auto values = path ? dictionaryWithContentsOfFile(path) : nullptr;
  if (!values) return;
  // This goes through all properties, not only the stored ones, so a property that isn't
  // serializable can still get a default here.
  for (auto& property : allPropertyDescriptorsForClass(isa())) {
    auto value = property->isReadOnly() ? Object() : values->objectForKey(property->name());
    if (!value) continue;
    if (!property->isCollection()) {
      setValueForKey(value, property->name());
      continue;
    }
    auto texts = as<NSArray>(value);
    if (!texts || !containsOnlyStrings(texts)) return;
    if (auto collection = collectionOf(*this, *property)) collection->addObjectsFromArray(texts);
  }
}

void QWUserDefaults::initFromUserDefaults() {
  for (auto& property : storedProperties(self())) {
    auto value = NSUserDefaults::standardUserDefaults()->objectForKey(storedKey(property->name()));
    if (!value) continue;
    auto collection = collectionOf(*this, *property);
    auto texts = as<NSArray>(value);
    if (!property->isCollection())
      setValueForKey(value, property->name());  // a value of the wrong type is logged and ignored
    else if (!texts)
      QWDebugLog(self(), "stored value of %@ isn't a list", property->name());
    else if (collection)
      for (auto& text : *texts) {
        // With A and B already in the collection, a stored list of B and C gives A, B, C.
        if (!is<NSString>(text))
          QWDebugLog(self(), "stored value of %@ contains %@, which isn't a string", property->name(), text);
        else if (!collection->containsObject(text))
          collection->addObject(text);
      }
  }
}

// ---- storing changes

void QWUserDefaults::observeAllProperties() {
  for (auto& property : storedProperties(self())) {
    // A collection needs two observers: this one reports edits of its content, and the one below
    // reports that the property got another collection.
    if (property->isCollection()) observeCollection(*property, collectionOf(*this, *property));
    addObserverForKeyPathOptionsContext(self(), property->name(),
                                        NSKeyValueObservingOptionNew | NSKeyValueObservingOptionOld, this);
    observedNames_.push_back(property->name());
  }
}
void QWUserDefaults::unobserveAllProperties() {
  stopObservingCollections();
  // The list is emptied before the loop, so a second call removes nothing twice.
  for (auto& name : std::exchange(observedNames_, {})) removeObserverForKeyPath(self(), name);
}

void QWUserDefaults::observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object,
                                                                 const NSKeyValueChange& change, const void* context) {
  super::observeValueForKeyPathOfObjectChangeContext(keyPath, object, change, context);
  // If the sender isn't a collection, a property of the settings itself was set. A new collection
  // must then be observed in place of the old one, or its later edits wouldn't be stored.
  if (!is<QWCollection>(object)) {
    auto property = propertyDescriptorForClassKey(isa(), keyPath);
    if (property && property->isCollection()) observeCollection(*property, collectionOf(*this, *property));
    return storeProperty(std::string(keyPath));
  }
  // An edited collection reports itself as the sender and doesn't tell which property holds it, so
  // the property is found by its value.
  for (auto& property : allPropertyDescriptorsForClass(isa()))
    if (valueForKey(property->name()) == object) return storeProperty(property->name());
}
// Stores the current value, not the one in the change. A collection with an element that isn't a
// string leaves the previously stored list untouched. A null value removes the key, so the next
// start falls back to the default from the property list.
void QWUserDefaults::storeProperty(const String& name) {
  auto value = valueForKey(name);
  if (auto collection = as<QWCollection>(value)) {
    auto texts = collection->allObjects();
    if (!containsOnlyStrings(texts)) return;
    value = texts;
  }
  auto defaults = NSUserDefaults::standardUserDefaults();
  value ? defaults->setObjectForKey(value, storedKey(name)) : defaults->removeObjectForKey(storedKey(name));
  defaults->synchronize();
}
