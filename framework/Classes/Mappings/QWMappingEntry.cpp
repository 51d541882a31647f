/*
 * Turns a definition into a list of entries and answers, for each entry, where its value comes
 * from and what is done with it. entriesOf builds the entries, and the constructor resolves
 * everything that depends on the definition alone. For a value, valueIn follows the source path
 * and transform converts the result, while propertyIn, objectFor and directlyAssignableClass tell
 * how the target takes it. These three depend on a class, so they keep their last result and
 * repeat the search only when another class is passed.
 */
#include "framework/Classes/Mappings/QWMappingEntry.h"

#include <algorithm>

#include "framework/Classes/Foundation/Private/UnknownNames.h"
#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWNativeTypes.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Mappings/QWMappingManager.h"
#include "platform/Runtime/Peek.h"
#include "platform/Runtime/Values/NSNull.h"

// ---- parsing a definition

bool boolValueForKeyInDictionary(Key key, const Dictionary& dictionary) {
  // A missing dictionary or key counts as false.
  auto value = dictionary ? dictionary->objectForKey(key) : Object();
  return value && convertBoolFromObject(value);
}
static String textForKey(Key key, const Dictionary& dictionary) {
  return dictionary ? as<NSString>(dictionary->objectForKey(key)) : String();
}

static Key mostSimilarMapping(Key name) {
  // Compares only the names at the top level of the loaded tree and stops at the first one that is
  // similar enough. The result serves as a hint in the log and is never used as a mapping.
  auto loaded = QWMappingManager::defaultManager()->tree();
  for (auto& entry : loaded ? loaded : make<NSMutableDictionary>())
    if (auto other = as<NSString>(entry.key); other && isLikelyMisspelling(name, Key(other))) return other;
  return nullptr;
}
// Returns the definition under "@mappings". If that is a name, searches for it near the entry first, then in all loaded
// definitions.
static Dictionary mappingsDefinition(const Dictionary& definition) {
  if (!definition) return {};
  auto mappings = definition[QWMappingMappingsKey];
  auto name = as<NSString>(mappings);
  // "@mappings" can contain the definition itself instead of a name, as in the definitions for
  // lists that QWMappingContext builds.
  if (!name) return as<NSDictionary>(mappings);
  auto local = as<NSDictionary>(dictionaryForKey(as<NSMutableDictionary>(definition), name));
  if (local) return local;
  auto loaded = QWMappingManager::defaultManager()->mappingsForIdentifier(name);
  // An unknown name is only logged. The result is null then, as if the entry had no mappings.
  if (!loaded) reportUnknownName(name, "names no mapping", mostSimilarMapping(name));
  return loaded;
}

QWMappingObject QWMappingObject::definedBy(const Dictionary& objectDefinition, Class* defaultClass) {
  auto mappings = mappingsDefinition(objectDefinition);
  // The order matters: a class in the object definition comes before the one in its mappings, and
  // `defaultClass` is used only if neither names one. A name that is found ends the search,
  // whatever findClassOrReport returns for it.
  for (auto& definition : {objectDefinition, mappings})
    if (auto name = textForKey(QWMappingClassKey, definition)) return {findClassOrReport(name), mappings};
  return {defaultClass, mappings};
}

// Names that entriesOf must not take for properties. "@self" isn't among them, because it can be
// the target of an entry.
static constexpr std::string_view optionNames[] = {QWMappingClassKey,
                                                   QWMappingObjectKey,
                                                   QWMappingMappingsKey,
                                                   QWMappingReverseMappingsKey,
                                                   QWMappingtargetKeyPathKey,
                                                   QWMappingOptionalKey,
                                                   QWMappingDefaultValueKey,
                                                   QWMappingTransformSelectorKey,
                                                   QWMappingTransformSelectorClassKey,
                                                   QWMappingTransformCallbackKey,
                                                   QWMappingClearContainerKey,
                                                   QWMappingInsertAtBeginKey};
static bool isOption(Key key) {
  return std::find(std::begin(optionNames), std::end(optionNames), key) != std::end(optionNames);
}

// Logs misspelt options such as "@keypath", because they would be ignored without any notice.
static void reportMisspeltOptions(const Dictionary& definition) {
  for (auto& entry : definition) {
    auto name = as<NSString>(entry.key);
    // Names without "@" are left alone, since only key words start with it.
    if (!name || !name->hasPrefix("@") || isOption(name)) continue;
    for (auto option : optionNames)
      if (isLikelyMisspelling(Key(name), option)) reportUnknownName(name, "isn't an option of a mapping", option);
  }
}

std::vector<QWMappingEntry> QWMappingEntry::entriesOf(const Dictionary& definition, bool reversed) {
  std::vector<QWMappingEntry> entries;
  for (auto& [key, value, hash] : definition) {
    auto name = as<NSString>(key);
    // The options of the definition, such as "@class", share the dictionary with the properties.
    if (!name || isOption(name) || isReservedKeyWord(name)) continue;
    auto options = as<NSDictionary>(value);
    if (options) reportMisspeltOptions(options);
    // An entry is either a plain key path or a dictionary of options. Options without "@keyPath"
    // give a null path, which stands for the complete value. Anything else, such as a number, is
    // skipped.
    auto path = options ? textForKey(QWMappingtargetKeyPathKey, options) : as<NSString>(value);
    if (!path && !options) continue;
    // "title" : "name" sets title from name. Reversed, it sets name from title.
    entries.emplace_back(reversed ? path : name, reversed ? name : path, options);
  }
  return entries;
}

// ---- one entry

static String nullIfWholeValue(const String& keyPath) {
  // Null, "" and "@self" all become null, so the other functions have a single case to test.
  bool isWholeValue = !keyPath || !keyPath->length() || keyPath->isEqualToString(QWMappingSelfKey);
  return isWholeValue ? nullptr : keyPath;
}

QWMappingEntry::QWMappingEntry(const String& target, const String& source, const Dictionary& options)
    : target_(nullIfWholeValue(target)), source_(nullIfWholeValue(source)), options_(options) {
  // Splits the path once instead of for each object: "release.year" becomes "release" and "year".
  // For the complete value the list stays empty, and valueIn returns its argument unchanged.
  if (source_)
    for (auto& key : source_->componentsSeparatedByString(".")) sourceKeys_.push_back(as<NSString>(key)->utf8());
  isRequired_ = !boolValueForKeyInDictionary(QWMappingOptionalKey, options);
  hasDefaultValue_ = options && options[QWMappingDefaultValueKey];
  if (!options) return;
  transformCallback_ = as<QWCallback>(options[QWMappingTransformCallbackKey]);
  if (auto name = textForKey(QWMappingTransformSelectorKey, options)) transformSelector_ = Selector(name);
  if (auto name = textForKey(QWMappingTransformSelectorClassKey, options)) transformClass_ = findClassOrReport(name);
  transformUserData_ = options[QWMappingTransformUserDataKey];
}

// Strings, numbers and null contain no other values, so the result is null for them. As objects, they would still
// return something for keys such as "length".
static Object valueForKeyInValue(Key key, const Object& value) {
  if (auto dictionary = peek<NSDictionary>(value)) return dictionary->objectForKey(key);
  if (is<NSString>(value) || is<NSNumber>(value) || is<NSNull>(value)) return {};
  auto list = peek<NSArray>(value);
  if (!list) return value->valueForKey(key);
  auto values = make<NSMutableArray>();
  // A key is applied to each element of a list, so "cast.name" gives a list of names. An element
  // without the key adds NSNull, which keeps the result as long as the list and its positions the
  // same.
  for (auto& element : *list) {
    auto found = valueForKeyInValue(key, element);
    values->addObject(found ? found : NSNull::null());
  }
  return values;
}
Object QWMappingEntry::valueIn(const Object& value) const {
  auto found = value;
  // Once a key is missing, the result stays null for the rest of the path. valueForKeyInValue
  // relies on this check, because it calls valueForKey on objects of other classes.
  for (auto& key : sourceKeys_) found = found ? valueForKeyInValue(key, found) : Object();
  return found;
}

Object QWMappingEntry::transform(const Object& value, Class* declared, Ref<NSError>* errors) const {
  // A callback takes precedence over a selector. It receives only the value, neither the user data
  // nor `errors`.
  if (transformCallback_) return transformCallback_->execute(value);
  // Without "@transformClass", the operation is looked up in the class that the caller passes as
  // `declared`.
  auto c = transformClass_ ? transformClass_ : declared;
  auto operation = c ? c->operation(transformSelector_) : nullptr;
  if (!operation || !operation->send) return {};
  // Operations with this signature are called directly, which avoids converting the arguments to objects.
  using CommonSignature = Signature<Object, const Object&, Ref<NSError>*>;
  // The cast is valid only because the comparison shows that the operation was defined with
  // exactly this signature.
  if (operation->signature == &CommonSignature::tag)
    return reinterpret_cast<CommonSignature::Function>(operation->call)(*operation, *c, value, errors);
  const Object withData[] = {value, transformUserData_, box(errors)}, without[] = {value, withData[2]};
  // An operation with fewer than three arguments, such as "plain:error:", gets the value and the
  // error. Others get the user data between the two.
  return operation->send(*operation, *c,
                         operation->arguments < 3 ? std::span(without) : std::span<const Object>(withData));
}

QWMappingObject QWMappingEntry::objectFor(Class* declared) const {
  if (cachedObject_ && cachedObject_->first == declared) return cachedObject_->second;
  auto definition = options_ ? as<NSDictionary>(options_[QWMappingObjectKey]) : nullptr;
  auto object = QWMappingObject::definedBy(definition, declared);
  // Without explicit mappings, a definition is searched for by the class, starting at the options
  // of this entry. Otherwise the "@class" of the mappings can replace a class that is missing or
  // merely the declared one, but not a different class that was chosen explicitly.
  if (!object.mappings && object.objectClass)
    object.mappings = dictionaryForClass(as<NSMutableDictionary>(options_), *object.objectClass);
  else if (auto name = textForKey(QWMappingClassKey, object.mappings);
           name && (!object.objectClass || object.objectClass == declared))
    object.objectClass = findClassOrReport(name);
  // `declared` can be null, so the optional is needed to tell a result for null from no result at
  // all.
  cachedObject_.emplace(declared, object);
  return object;
}

QWClassPropertyDescriptor* QWMappingEntry::propertyIn(Class& target) const {
  // The comparison uses the class and not the result, so a null property is remembered too.
  if (cachedProperty_.first != &target)
    cachedProperty_ = {&target, target_ ? propertyDescriptorForClassKey(target, target_) : nullptr};
  return cachedProperty_.second;
}
Class* QWMappingEntry::directlyAssignableClass(Class& target) const {
  if (cachedDirectlyAssignableClass_.first != &target)
    cachedDirectlyAssignableClass_ = {&target, findDirectlyAssignableClass(target)};
  return cachedDirectlyAssignableClass_.second;
}
Class* QWMappingEntry::findDirectlyAssignableClass(Class& target) const {
  auto property = propertyIn(target);
  bool needsConversion =
      !property || property->isReadOnly() || target.instanceOperation(property->extendedAttributesSelector());
  // Mappings mean that an object must be created from the value, so the value itself can't be
  // assigned.
  if (needsConversion || hasTransform() || objectFor(property->type()).mappings) return nullptr;
  auto type = property->type();
  // These number types take an NSNumber. Otherwise only properties declared exactly as NSString or
  // NSNumber qualify. For NSMutableString the result is null, so each value is checked.
  switch (property->propertyType()) {
    case QWClassPropertyDescriptorTypeInt:
    case QWClassPropertyDescriptorTypeLong:
    case QWClassPropertyDescriptorTypeLongLong:
    case QWClassPropertyDescriptorTypeDouble: return &NSNumber::theClass();
    default: return type == &NSString::theClass() || type == &NSNumber::theClass() ? type : nullptr;
  }
}
