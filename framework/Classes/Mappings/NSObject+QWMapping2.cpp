/*
 * Copies values from parsed data into properties, driven by entries that are built from a mapping
 * dictionary. The public functions create a Mapping for a single call, which holds the cached
 * entries, the stack of active definitions and the number of failures. `fill` runs through the
 * entries of a definition. For each one, fillProperty reads the source value and either sets it at
 * once or leaves it to applyEntry, which chooses between default, transform, list and nested
 * object. Lists and nested objects lead back to `fill`. Failures are added to the caller's error
 * while the other entries continue.
 */
#include <algorithm>
#include <deque>

#include "framework/Classes/Foundation/Private/UnknownNames.h"
#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/Conversion/NSObject+QWValueTransformer.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWAggregateError.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/Mappings/NSObject+QWMapping2.h"
#include "framework/Classes/Mappings/QWMappingEntry.h"
#include "framework/Classes/Mappings/QWMappingManager.h"

namespace {

// failForValue fills the placeholders of both messages: first the entry's source key path, then
// the whole source value.
constexpr char missingValue[] = "Missing requiered value with keyPath : '%@' in source value : %@";
constexpr char transformProblem[] = "Transform problem for requiered value with keyPath : '%@' in source value : %@";

// A mapping entry with the value to which it is applied.
struct EntryValue {
  // These are references, so an EntryValue must not outlive the variables in fillProperty. There,
  // `sourceValue` is still empty when the struct is built, and gets its value later through the
  // same variable.
  const QWMappingEntry& entry;
  const Object& value;
  const Object& sourceValue;  // the part of `value` at the entry's key path
  bool reversed;
};

// The property that an entry sets. If it belongs to the target itself, it is set directly, which is faster than with a
// QWProperty.
class TargetProperty {
 public:
  // A dictionary has no declared properties for its keys, so it is handled through the QWProperty.
  TargetProperty(const Object& target, const QWMappingEntry& entry)
      : target_(target),
        entry_(entry),
        ownProperty_(is<NSDictionary>(target) ? nullptr : entry.propertyIn(target->isa())) {}

  // An entry without a target passes this check, so applyEntry doesn't report it as a wrong
  // property.
  bool exists() { return !entry_.target() || ownProperty_ || handle().descriptor(); }
  Class* type() { return ownProperty_ ? ownProperty_->type() : handle().type(); }
  void set(const Object& value);
  // Created at the first use, because a property that is set directly may never need it. The
  // reference is valid as long as this TargetProperty exists.
  QWProperty& handle() {
    if (!handle_) handle_ = make<QWProperty>(target_, entry_.target());
    return *handle_;
  }

 private:
  const Object& target_;
  const QWMappingEntry& entry_;
  QWClassPropertyDescriptor* ownProperty_;
  Ref<QWProperty> handle_;
};

// Runs one mapping call, including all nested objects, and collects the errors.
class Mapping {
 public:
  // Errors are stored even if the caller passes null, because the results of `fill` and
  // fillProperty depend on them. An error that the caller's variable already holds isn't cleared
  // and counts as a failure, so pass an empty one.
  explicit Mapping(Ref<NSError>* error) : errors_(error ? error : &ignoredErrors_) {}

  Object create(const QWMappingObject& definition, const Object& value, bool reversed);
  bool fill(const Object& target, const Object& value, const Dictionary& mappings, bool reversed);
  bool fillProperty(const Object& target, const Object& value, const QWMappingEntry& entry, bool reversed);

 private:
  // The entries of one mapping dictionary for one direction. The direction is part of the search
  // key, because the entries are built for it.
  struct Definition {
    Dictionary mappings;
    bool reversed;
    std::vector<QWMappingEntry> entries;
  };
  // The reference stays valid until the Mapping is destroyed, even while nested objects add
  // further definitions.
  const Definition& entriesFor(const Dictionary& mappings, bool reversed);

  void applyEntry(const Object& target, const EntryValue& entryValue);
  void useDefaultOrFail(TargetProperty& property, const EntryValue& entryValue, const char* problem);
  void setTransformed(TargetProperty& property, const EntryValue& entryValue);
  void setObjectProperty(QWProperty& property, const EntryValue& entryValue);
  void setListProperty(QWProperty& property, const EntryValue& entryValue);
  bool prepareList(QWProperty& property);

  void failForValue(const EntryValue& entryValue, const char* problem) {
    fail(QWMappingErrorMissingValue, problem, entryValue.entry.source(), entryValue.value);
  }
  void failWithoutClass(QWProperty& property);
  bool failIfRecursive(const EntryValue& entryValue, const Dictionary& mappings, const Object& value);
  void addErrorsOf(const Ref<NSError>& error);
  template <class... A>
  void fail(int64_t code, const char* message, const A&... arguments) {
    // The message is formatted only below the limit. The 1001st failure is counted but costs no
    // formatting, and the result is still false because the earlier errors remain.
    if (++failures_ <= maximumFailures) addError(code, format(message, arguments...));
  }
  void addError(int64_t code, const String& message) {
    // substringToIndex doesn't accept an index after the end, hence the minimum. A message of
    // 10,500 characters is cut to 10,000, and one of 80 stays whole.
    auto shortened = message->substringToIndex(std::min(message->length(), maximumMessageLength));
    *errors_ = aggregateError(*errors_, QWMappingErrorDomain, code, shortened);
  }

  // Limits the size of the error, because a short response can cause a million failures, each with a long description.
  static constexpr size_t maximumFailures = 1000, maximumMessageLength = 10'000;

  Ref<NSError> ignoredErrors_;
  Ref<NSError>* errors_;
  size_t failures_ = 0;
  // A deque, because references to its elements must stay valid when others are added.
  std::deque<Definition> cachedDefinitions_;
  // The definitions that are being applied, each with its value. They are used to detect endless recursion.
  std::vector<std::pair<const NSObject*, const NSObject*>> activeMappings_;
};

// ---- objects

const Mapping::Definition& Mapping::entriesFor(const Dictionary& mappings, bool reversed) {
  // Avoids building the entries for every element of a list: 1000 elements with the same
  // definition look them up 1000 times but build them once.
  for (auto& cached : cachedDefinitions_)
    if (cached.mappings == mappings && cached.reversed == reversed) return cached;
  cachedDefinitions_.push_back({mappings, reversed, QWMappingEntry::entriesOf(mappings, reversed)});
  return cachedDefinitions_.back();
}

Object Mapping::create(const QWMappingObject& definition, const Object& value, bool reversed) {
  // Without a class the result is null and no error is added here, so setObjectProperty and
  // setListProperty check the class before. An object is returned even if some of its properties
  // fail.
  auto object = definition.objectClass ? definition.objectClass->create() : Object();
  if (object) fill(object, value, definition.mappings, reversed);
  return object;
}
bool Mapping::fill(const Object& target, const Object& value, const Dictionary& mappings, bool reversed) {
  // The last result is enough, because fillProperty reports on the whole call so far. If the
  // second of three entries fails, the results are true, false, false. Without entries the result
  // stays false.
  bool isFilled = false;
  if (!mappings || !target) return false;
  // failIfRecursive searches this stack while the entries are applied, so the pair must be added
  // before the loop and removed after it. It holds plain pointers and doesn't keep the objects
  // alive.
  activeMappings_.emplace_back(mappings.root(), value.root());
  for (auto& entry : entriesFor(mappings, reversed).entries) isFilled = fillProperty(target, value, entry, reversed);
  activeMappings_.pop_back();
  return isFilled;
}

// ---- properties

bool hasEntries(const Dictionary& mappings) {
  // Null counts as having no entries. setObjectProperty then converts the value instead of mapping
  // it.
  auto node = as<NSMutableDictionary>(mappings);
  return node ? !isEmpty(node) : mappings && mappings->count();
}

// Sets a value without converting it. Only a property that holds no object, such as a number, also accepts a string.
// Entries of dictionaries are set directly, because a QWProperty can only read them.
void setValue(QWProperty& property, const Object& value) {
  if (auto dictionary = as<NSMutableDictionary>(property.object()))
    dictionary->setObjectForKey(value, property.keyPath());
  else
    property.type() ? property.store(value) : property.setValue(value);
}
void TargetProperty::set(const Object& value) {
  // A property without a class, such as a number, is set directly only from an NSNumber. A string
  // for it, a value of another class and a read-only property all go through setValue with the
  // QWProperty.
  bool hasType = type() ? value->isa().isKindOf(*type()) : is<NSNumber>(value);
  ownProperty_ && !ownProperty_->isReadOnly() && hasType ? target_->setValueForKey(value, entry_.target())
                                                         : setValue(handle(), value);
}
void convert(QWProperty& property, const Object& value) {
  // There is no class to convert to if a property accepts any object, so the value is stored as it
  // is. The same applies to the entries of a dictionary.
  bool isAnyObject = !property.type() && property.descriptor()->propertyType() == QWClassPropertyDescriptorTypeObject;
  if (isAnyObject || is<NSDictionary>(property.object()))
    setValue(property, value);
  else
    transformInProperty(value, &property);
}

// Most values already have the property's type. They are set here without the slower steps that follow. Returns false
// for all other values.
bool setValueWithoutConversion(const Object& target, const Object& value, const QWMappingEntry& entry) {
  auto directClass = entry.directlyAssignableClass(target->isa());
  // Null is refused here so that applyEntry can use the default value or report a required value
  // as missing.
  if (!directClass || !value || !value->isa().isKindOf(*directClass)) return false;
  target->setValueForKey(value, entry.target());
  return true;
}

bool Mapping::fillProperty(const Object& target, const Object& value, const QWMappingEntry& entry, bool reversed) {
  Object sourceValue;
  EntryValue entryValue{entry, value, sourceValue, reversed};
  // Reading the value is inside the block too, so an exception from one entry becomes a failure of
  // that entry, and `fill` goes on with the next one.
  try {
    sourceValue = entry.valueIn(value);
    if (!setValueWithoutConversion(target, sourceValue, entry)) applyEntry(target, entryValue);
  } catch (const NSException&) {  // the value can't be converted to the property's type
    failForValue(entryValue, transformProblem);
  }
  // Covers the whole mapping call, including earlier entries and nested objects, not only this
  // property.
  return !*errors_;
}
// The order of the checks matters. The property must exist before its type is used. Null and
// NSNull are handled before the transforms, so no transform is started without a value. Transforms
// come before lists, so a transform receives a whole list and not its elements.
void Mapping::applyEntry(const Object& target, const EntryValue& entryValue) {
  TargetProperty property(target, entryValue.entry);
  if (!property.exists())
    fail(QWMappingErrorWrongProperty, "Trying to access to a property that doesn't exist : '%@' of %@",
         entryValue.entry.target(), target);
  else if (!entryValue.sourceValue || is<NSNull>(entryValue.sourceValue))
    useDefaultOrFail(property, entryValue, missingValue);
  else if (entryValue.entry.hasTransform())
    setTransformed(property, entryValue);
  else if (property.handle().isList())
    setListProperty(property.handle(), entryValue);
  else
    setObjectProperty(property.handle(), entryValue);
}

// Used for missing values and for transforms without a result. An optional entry without a default
// value leaves the property unchanged.
void Mapping::useDefaultOrFail(TargetProperty& property, const EntryValue& entryValue, const char* problem) {
  if (entryValue.entry.isRequired()) return failForValue(entryValue, problem);
  // The default value comes from the definition and not from the response, so it is converted
  // without the QWUntrustedConversion that setObjectProperty uses.
  if (entryValue.entry.hasDefaultValue())
    convert(property.handle(), copyWithoutInternalEntries(entryValue.entry.defaultValue()));
}

void Mapping::setTransformed(TargetProperty& property, const EntryValue& entryValue) {
  if (entryValue.entry.hasTooManyTransforms())
    fail(QWMappingErrorTooManyTransforms,
         "Transform selectors are not supported for value with keyPath : '%@' in source value : %@",
         entryValue.entry.source(), entryValue.value);
  // A transform can report errors and still return a result, which is then set. If it returns null
  // and the value is required, the property's own failure is added to the transform's errors.
  Ref<NSError> error;
  auto result = entryValue.entry.transform(entryValue.sourceValue, property.type(), &error);
  if (error) addErrorsOf(error);
  result ? property.set(result) : useDefaultOrFail(property, entryValue, transformProblem);
}

// Adds the errors of a transform. There can be several if the transform has mapped objects itself.
void Mapping::addErrorsOf(const Ref<NSError>& error) {
  auto failures = error->userInfo() ? as<NSArray>(error->userInfo()[QWErrorsKey]) : nullptr;
  // The text is passed as an argument and not as the format, because it can contain percent signs.
  if (!failures) return fail(error->code(), "%@", error->localizedDescription());
  // Each failure goes through `fail`, so it keeps its code and counts towards the limit. After 600
  // failures, a transform with 500 more adds only 400 of them to the error.
  for (auto& each : failures) {
    auto failure = as<NSDictionary>(each);
    fail(as<NSNumber>(failure[QWErrorCodeKey])->longLongValue(), "%@", failure[QWErrorDetailsKey]);
  }
}

// Returns true and adds an error if the definition is already being applied to this value. This happens if a definition
// uses itself without "@keyPath", and would never end.
bool Mapping::failIfRecursive(const EntryValue& entryValue, const Dictionary& mappings, const Object& value) {
  // Compares identities, not contents. A definition for a tree may use itself for the children,
  // because each child is another value. Only the same definition with the same value object is
  // refused.
  std::pair<const NSObject*, const NSObject*> next{mappings.root(), value.root()};
  if (std::find(activeMappings_.begin(), activeMappings_.end(), next) == activeMappings_.end()) return false;
  fail(QWMappingErrorWrongValue,
       "'%@' maps a value with the definition '%@', which is already being applied to this value",
       entryValue.entry.target(), path(as<NSMutableDictionary>(mappings)));
  return true;
}

// Returns true for lists that contain no objects, such as a list of strings. They can't be mapped to an object. Reading
// a key of such a list returns a new list each time, so a definition that maps this key with itself would never end.
bool isListWithoutObjects(const Object& value) {
  // An empty list counts as a list without objects too. A value that isn't a list does not.
  auto isObject = [](const Object& element) { return is<NSDictionary>(element) || is<QWObject>(element); };
  auto list = as<NSArray>(value);
  return list && std::none_of(list->begin(), list->end(), isObject);
}

void Mapping::setObjectProperty(QWProperty& property, const EntryValue& entryValue) {
  auto definition = entryValue.entry.objectFor(property.type());
  if (!hasEntries(definition.mappings)) {
    // Must exist while `convert` runs, because the value comes from the response.
    QWUntrustedConversion now;
    return convert(property, entryValue.sourceValue);
  }
  if (!definition.objectClass) return failWithoutClass(property);
  if (isListWithoutObjects(entryValue.sourceValue)) return failForValue(entryValue, transformProblem);
  // Has to come before `fill` and `create`, which would otherwise call each other without end.
  if (failIfRecursive(entryValue, definition.mappings, entryValue.sourceValue)) return;
  // A definition can switch to the reversed direction, but can't switch back if the surrounding
  // mapping is already reversed.
  bool reversed = entryValue.reversed || boolValueForKeyInDictionary(QWMappingReverseMappingsKey, definition.mappings);
  auto current = property.value();
  // An existing object of a suitable class is updated in place, so it keeps the properties that
  // the definition doesn't mention. Otherwise a new object replaces the current value.
  if (current && current->isa().isKindOf(*definition.objectClass))
    fill(current, entryValue.sourceValue, definition.mappings, reversed);
  else
    setValue(property, create(definition, entryValue.sourceValue, reversed));
}

// ---- lists

Array elementsOf(const Object& list) {
  // A value that is neither a collection nor an array gives an empty list, so the caller can
  // iterate without a null check.
  if (auto collection = as<QWCollection>(list)) return collection->allObjects();
  return is<NSArray>(list) ? as<NSArray>(list) : make<NSArray>();
}

// Creates the property's list if necessary. Returns false and adds an error if there is no list that can be changed.
bool Mapping::prepareList(QWProperty& property) {
  auto current = property.value();
  // A missing QWCollection is an error, while a missing plain list is created below.
  if (property.type()->isKindOf(QWCollection::theClass())) {
    if (!current)
      fail(QWMappingErrorWrongProperty,
           "The property %@ is a nil collection and must be instanciated. \nYou should set its attributes as creatable "
           "or set the property in the postInit method of its object.",
           property.self());
    return bool(current);
  }
  if (!current)
    property.setValue(make<NSMutableArray>());
  else if (!is<NSMutableArray>(current))
    fail(QWMappingErrorWrongProperty, "The property %@ must inherit NSMutableArray", property.self());
  // `current` was read before the creation, so null here means that a new mutable array has just
  // been set.
  return !current || is<NSMutableArray>(current);
}

// Returns null if the value can't be converted.
Object elementFromValue(const Object& value, Class* objectClass) try {
  QWUntrustedConversion now;
  return transformToClass(value, objectClass);
} catch (const NSException&) {
  // Ends the exception at a single element. If it reached fillProperty, the other elements of the
  // list would be lost as well.
  return {};
}

void Mapping::setListProperty(QWProperty& property, const EntryValue& entryValue) {
  auto& entry = entryValue.entry;
  auto attributes = property.extendedAttributes();
  // The class of the elements can come from the property's attributes. Without them, the
  // definition has to supply it.
  auto definition = entry.objectFor(attributes ? attributes->contentType() : nullptr);
  if (!definition.objectClass) return failWithoutClass(property);
  // Both checks come before the clearing, so a property that fails them keeps its elements.
  if (!prepareList(property)) return;
  if (entry.needsToBeCleared()) property.removeAllObjects();

  bool reversed = entryValue.reversed || boolValueForKeyInDictionary(QWMappingReverseMappingsKey, definition.mappings);
  auto elements = elementsOf(entryValue.sourceValue);
  // The new objects are collected and inserted together. Inserting them one by one at the start
  // would reverse their order.
  std::vector<Object> newObjects;
  newObjects.reserve(elements->count());
  auto objectFrom = [&](const Object& element) {
    // Without a definition the elements are plain values, such as strings, and are converted to
    // the class instead of mapped.
    if (!definition.mappings) return elementFromValue(element, definition.objectClass);
    return failIfRecursive(entryValue, definition.mappings, element) ? Object() : create(definition, element, reversed);
  };
  for (auto& element : elements)
    if (auto object = objectFrom(element)) newObjects.push_back(object);
  // Adds one failure for the list, however many elements are missing. If 2 of 10 elements give no
  // object, the other 8 are still inserted.
  if (newObjects.size() < elements->count()) failForValue(entryValue, transformProblem);

  // Must be computed after the clearing, which changes the count, and before the move, which
  // empties `newObjects`. With 3 existing and 2 new objects, the new ones get the indexes 3 and 4,
  // or 0 and 1 if they are inserted at the start.
  NSRange newRange{entry.insertAtBegin() ? 0 : property.count(), newObjects.size()};
  property.insertObjectsAtIndexes(make<NSArray>(std::move(newObjects)), make<NSIndexSet>(newRange));
}

void Mapping::failWithoutClass(QWProperty& property) {
  fail(QWMappingErrorNoClass,
       "Could not find any valid class to create an object in property : %@\nThe class could be defined in JSON object "
       "definition using '%@' or in property attributes",
       property.self(), QWMappingClassKey);
}

}  // namespace

// ---- public functions

Object objectFromValueWithMappingsReversedError(const Object& value, const Dictionary& mappings, bool reversed,
                                                Ref<NSError>* error) {
  if (!mappings) return {};
  // The dictionary either contains the definition under this key or is the definition itself. No
  // property is involved here, so there is no declared class to pass on, and the definition has to
  // name one.
  if (auto definition = as<NSDictionary>(mappings[QWMappingObjectKey])) {
    reversed |= boolValueForKeyInDictionary(QWMappingReverseMappingsKey, definition);
    return Mapping(error).create(QWMappingObject::definedBy(definition, nullptr), value, reversed);
  }
  auto name = as<NSString>(mappings[QWMappingClassKey]);
  // Without a class name the class is null, and so is the result.
  return Mapping(error).create({name ? findClassOrReport(name) : nullptr, mappings}, value, reversed);
}
Object createObjectOfClassWithObjectWithMappingsReversedError(Class* objectClass, const Object& value,
                                                              const Dictionary& mappings, bool reversed,
                                                              Ref<NSError>* error) {
  return Mapping(error).create({objectClass, mappings}, value, reversed);
}
bool setupWithObjectWithMappingsReversedError(const Object& target, const Object& value, const Dictionary& mappings,
                                              bool reversed, Ref<NSError>* error) {
  return Mapping(error).fill(target, value, mappings, reversed);
}
bool setupPropertyWithKeyPathFromValueKeyPathWithOptionsReversedError(const Object& target, const String& targetKeyPath,
                                                                      const Object& value, const String& keyPath,
                                                                      const Dictionary& options, bool reversed,
                                                                      Ref<NSError>* error) {
  // Builds a single entry from the arguments and skips `fill`, so no definition is active yet when
  // the property is set.
  return Mapping(error).fillProperty(target, value, {targetKeyPath, keyPath, options}, reversed);
}

// If the lookup gives null, the functions below differ, and none of them adds an error.
// objectFromValue returns null, initWithObject returns a new object to which nothing was mapped,
// and setupWithObject returns false.
static Dictionary mappingsForIdentifier(const String& identifier) {
  return QWMappingManager::defaultManager()->mappingsForIdentifier(identifier);
}
Object objectFromValueWithMappingsIdentifierReversedError(const Object& value, const String& identifier, bool reversed,
                                                          Ref<NSError>* error) {
  return objectFromValueWithMappingsReversedError(value, mappingsForIdentifier(identifier), reversed, error);
}
Object initWithObjectWithMappingsIdentifierError(Class& objectClass, const Object& value, const String& identifier,
                                                 Ref<NSError>* error) {
  return initWithObjectWithMappingsError(objectClass, value, mappingsForIdentifier(identifier), error);
}
bool setupWithObjectWithMappingsIdentifierError(const Object& target, const Object& value, const String& identifier,
                                                Ref<NSError>* error) {
  return setupWithObjectWithMappingsError(target, value, mappingsForIdentifier(identifier), error);
}
