/*
 * Applies a mapping definition to values and edits it, with dictionary_ as the only state that
 * both sides share. contextWithIdentifier takes that dictionary from the shared QWMappingManager,
 * so an edit through one context shows up in the others for the same loaded name. The building
 * functions write to dictionary_ directly or through setMappingEntry, which packs the options of
 * one property into a small dictionary. The mapping functions add type checks and a wrapper for
 * lists, then hand the dictionary to free functions that do the work. Entries have to be set
 * before a value is mapped, because mapping reads the dictionary as it is at that moment.
 */
#include "framework/Classes/Mappings/QWMappingContext.h"

#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWAggregateError.h"
#include "framework/Classes/Mappings/NSObject+QWMapping2.h"
#include "framework/Classes/Mappings/QWMappingEntry.h"
#include "framework/Classes/Mappings/QWMappingManager.h"

IMPLEMENT(QWMappingContext)

void QWMappingContext::loadContentOfFileNamed(const String& name) {
  QWMappingManager::defaultManager()->loadContentOfFileNamed(name);
}
Ref<QWMappingContext> QWMappingContext::contextWithIdentifier(const String& identifier) {
  auto loaded = QWMappingManager::defaultManager()->mappingsForIdentifier(identifier);
  // The fallback keeps dictionary_ from being null, which the building functions rely on because
  // they write to it without a check. The new dictionary isn't added to the manager, so entries
  // set in it are known only to this context.
  return make<QWMappingContext>(loaded ? loaded : make<NSMutableDictionary>(), identifier);
}
void QWMappingContext::clearMappingsContextWithIdentifier(const String& identifier) {
  // Acts on the shared manager, so it concerns everyone who looks up this name later, not a single
  // context.
  QWMappingManager::defaultManager()->removeDictionaryForKey(identifier);
}

void QWMappingContext::init(const MutableDictionary& dictionary, const Object& identifier) {
  // The dictionary may be the one that the manager holds. The identifier is only kept for the
  // caller: no function in this class looks anything up with it.
  setDictionary(dictionary);
  setIdentifier(identifier);
}
// The "::" is needed because the member function hides the free function of the same name.
bool QWMappingContext::isEmpty() const { return ::isEmpty(dictionary_); }

// ---- objects from values

static std::nullptr_t failWith(const char* message, Ref<NSError>* error) {
  // The previous error goes into the new one, so failures of earlier calls with the same `error`
  // aren't lost. It is read before it is written, so the caller must pass an initialised
  // reference, which may be null. Without `error`, the message is dropped.
  if (error) *error = aggregateError(*error, QWMappingErrorDomain, QWMappingErrorWrongValue, message);
  return nullptr;
}

static MutableDictionary dictionaryWith(std::initializer_list<std::pair<Object, Object>> entries) {
  return make<NSMutableDictionary>(entries);
}
MutableDictionary QWMappingContext::arrayDefinitionWithMappingsObjectClass(const Dictionary& mappings,
                                                                           Class* objectClass) const {
  // For the class QVDActor, the result is { "@class" : "NSMutableArray", "@self" : { "@keyPath" :
  // "@self", "@object" : { "@mappings" : mappings, "@class" : "QVDActor" } } }. The list itself is
  // thus the object to be filled, its source is the complete value, and "@object" describes one
  // element.
  auto element = dictionaryWith({{QWMappingMappingsKey, mappings}});
  // Without this key, QWMappingObject::definedBy goes on to look for "@class" in the mappings
  // themselves.
  if (objectClass) element->setObjectForKey(objectClass->name(), QWMappingClassKey);
  return dictionaryWith({{QWMappingClassKey, "NSMutableArray"},
                         {QWMappingSelfKey, dictionaryWith({{QWMappingtargetKeyPathKey, QWMappingSelfKey},
                                                            {QWMappingObjectKey, element}})}});
}

Array QWMappingContext::objectsFromValueOfClassReversedError(const Object& value, Class* objectClass, bool reversed,
                                                             Ref<NSError>* error) const {
  // A single dictionary is rejected too. It has to go through objectFromValueReversedError or
  // objectFromValueOfClassReversedError.
  if (!is<NSArray>(value) && !is<QWCollection>(value))
    return failWith("'value' must be a NSArray or a QWCollection", error);
  auto definition = arrayDefinitionWithMappingsObjectClass(dictionary_, objectClass);
  return as<NSArray>(::objectFromValueWithMappingsReversedError(value, definition, reversed, error));
}

Object QWMappingContext::objectFromValueReversedError(const Object& value, bool reversed, Ref<NSError>* error) const {
  // No class is passed along, so only the definition can name one, for example after a call of
  // setObjectClass.
  return ::objectFromValueWithMappingsReversedError(value, dictionary_, reversed, error);
}
Object QWMappingContext::objectFromValueOfClassReversedError(const Object& value, Class& objectClass, bool reversed,
                                                             Ref<NSError>* error) const {
  if (!is<NSDictionary>(value)) return failWith("'value' must be a NSDictionary", error);
  // The object is created before any property is mapped and is returned even if some of them fail.
  // A result that isn't null is therefore no sign of success, and callers have to look at `error`.
  return mapValueToObjectReversedError(value, objectClass.create(), reversed, error);
}
Object QWMappingContext::mapValueToObjectReversedError(const Object& value, const Object& object, bool reversed,
                                                       Ref<NSError>* error) const {
  // The type of `value` isn't checked here, unlike in objectFromValueOfClassReversedError.
  setupWithObjectWithMappingsReversedError(object, value, dictionary_, reversed, error);
  return object;
}

// ---- building a definition

void QWMappingContext::setMappingEntry(const String& keyPath, const String& from, Options options) {
  // Optional("year", "release.year", true) stores "year" : { "@optional" : true, "@keyPath" :
  // "release.year" }. The entry replaces an earlier one for the same property completely, so
  // options of two calls don't add up. That is why there is a function for each combination of
  // options.
  auto entry = dictionaryWith(options);
  entry->setObjectForKey(from, QWMappingtargetKeyPathKey);
  dictionary_->setObjectForKey(entry, keyPath);
}
// Both kinds of transform are wrapped in a QWCallback, because QWMappingEntry reads
// "@transformCallback" as that class and ignores other objects.
static Object callback(const QWCallbackBlock& transform) { return QWCallback::callbackWithBlock(transform); }
static Object callback(const Object& target, Selector action) {
  return QWCallback::callbackWithTargetAction(target, action);
}
static Object objectDefinition(const String& identifier) {
  // Stores only the name. It is resolved when QWMappingEntry::objectFor needs it, so the other
  // definition can be loaded later, and definitions can refer to each other.
  return dictionaryWith({{QWMappingMappingsKey, identifier}});
}
static Object objectDefinition(Class& objectClass, const String& identifier) {
  // The class is also stored by name. It is found before a "@class" in the named definition,
  // because definedBy searches the object definition first.
  return dictionaryWith({{QWMappingClassKey, objectClass.name()}, {QWMappingMappingsKey, identifier}});
}

void QWMappingContext::setObjectClass(Class& objectClass) {
  // "@class" lies next to the properties in the same dictionary. QWMappingEntry::entriesOf skips
  // it there because it is in the list of options.
  dictionary_->setObjectForKey(objectClass.name(), QWMappingClassKey);
}
void QWMappingContext::setKeyPathFromKeyPath(const String& keyPath, const String& from) {
  // This short form has no options, so the value is required. It also drops the options of an
  // earlier entry for the property.
  dictionary_->setObjectForKey(from, keyPath);
}
void QWMappingContext::setKeyPathFromKeyPathTransformBlock(const String& keyPath, const String& from,
                                                           const QWCallbackBlock& transform) {
  setMappingEntry(keyPath, from, {{QWMappingTransformCallbackKey, callback(transform)}});
}
void QWMappingContext::setKeyPathFromKeyPathTransformTargetAction(const String& keyPath, const String& from,
                                                                  const Object& target, Selector action) {
  setMappingEntry(keyPath, from, {{QWMappingTransformCallbackKey, callback(target, action)}});
}
void QWMappingContext::setKeyPathFromKeyPathDefaultValue(const String& keyPath, const String& from,
                                                         const Object& defaultValue) {
  // "@optional" isn't set, so isRequired() stays true for this entry although it has a default
  // value.
  setMappingEntry(keyPath, from, {{QWMappingDefaultValueKey, defaultValue}});
}
void QWMappingContext::setKeyPathFromKeyPathDefaultValueTransformBlock(const String& keyPath, const String& from,
                                                                       const Object& defaultValue,
                                                                       const QWCallbackBlock& transform) {
  setMappingEntry(keyPath, from,
                  {{QWMappingTransformCallbackKey, callback(transform)}, {QWMappingDefaultValueKey, defaultValue}});
}
void QWMappingContext::setKeyPathFromKeyPathDefaultValueTransformTargetAction(const String& keyPath, const String& from,
                                                                              const Object& defaultValue,
                                                                              const Object& target, Selector action) {
  setMappingEntry(
      keyPath, from,
      {{QWMappingTransformCallbackKey, callback(target, action)}, {QWMappingDefaultValueKey, defaultValue}});
}
void QWMappingContext::setKeyPathFromKeyPathOptional(const String& keyPath, const String& from, bool optional) {
  // Passing false has the same effect as leaving the option out, since a missing "@optional" is
  // read as false.
  setMappingEntry(keyPath, from, {{QWMappingOptionalKey, box(optional)}});
}
void QWMappingContext::setKeyPathFromKeyPathOptionalTransformBlock(const String& keyPath, const String& from,
                                                                   bool optional, const QWCallbackBlock& transform) {
  setMappingEntry(keyPath, from,
                  {{QWMappingTransformCallbackKey, callback(transform)}, {QWMappingOptionalKey, box(optional)}});
}
void QWMappingContext::setKeyPathFromKeyPathOptionalTransformTargetAction(const String& keyPath, const String& from,
                                                                          bool optional, const Object& target,
                                                                          Selector action) {
  setMappingEntry(keyPath, from,
                  {{QWMappingTransformCallbackKey, callback(target, action)}, {QWMappingOptionalKey, box(optional)}});
}
void QWMappingContext::setKeyPathFromKeyPathObjectClassWithMappingsContextIdentifier(const String& keyPath,
                                                                                     const String& from,
                                                                                     Class& objectClass,
                                                                                     const String& identifier) {
  setMappingEntry(keyPath, from, {{QWMappingObjectKey, objectDefinition(objectClass, identifier)}});
}
void QWMappingContext::setKeyPathFromKeyPathOptionalObjectClassWithMappingsContextIdentifier(
    const String& keyPath, const String& from, bool optional, Class& objectClass, const String& identifier) {
  setMappingEntry(
      keyPath, from,
      {{QWMappingOptionalKey, box(optional)}, {QWMappingObjectKey, objectDefinition(objectClass, identifier)}});
}
void QWMappingContext::setKeyPathFromKeyPathWithMappingsContextIdentifier(const String& keyPath, const String& from,
                                                                          const String& identifier) {
  // Without a class in the object definition, the "@class" of the named definition is used, or
  // else the class that the property declares.
  setMappingEntry(keyPath, from, {{QWMappingObjectKey, objectDefinition(identifier)}});
}
void QWMappingContext::setKeyPathFromKeyPathOptionalWithMappingsContextIdentifier(const String& keyPath,
                                                                                  const String& from, bool optional,
                                                                                  const String& identifier) {
  setMappingEntry(keyPath, from,
                  {{QWMappingOptionalKey, box(optional)}, {QWMappingObjectKey, objectDefinition(identifier)}});
}
