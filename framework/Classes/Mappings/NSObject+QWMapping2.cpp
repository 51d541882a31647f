#include <algorithm>
#include <deque>

#include "framework/Classes/Foundation/Private/Misspelt.h"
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

constexpr char missingValue[] = "Missing requiered value with keyPath : '%@' in source value : %@";
constexpr char transformProblem[] = "Transform problem for requiered value with keyPath : '%@' in source value : %@";

// An entry, applied to a value.
struct Part {
  const QWMappingEntry& entry;
  const Object& value;
  const Object& found;  // what the value holds for the entry
  bool reversed;
};

// The property that an entry fills. Most are the object's own, and can be set without a handle.
class Goal {
 public:
  Goal(const Object& target, const QWMappingEntry& entry)
      : target_(target), entry_(entry), own_(is<NSDictionary>(target) ? nullptr : entry.propertyIn(target->isa())) {}

  bool exists() { return !entry_.target() || own_ || handle().descriptor(); }
  Class* type() { return own_ ? own_->type() : handle().type(); }
  void set(const Object& value);
  QWProperty& handle() {
    if (!handle_) handle_ = make<QWProperty>(target_, entry_.target());
    return *handle_;
  }

 private:
  const Object& target_;
  const QWMappingEntry& entry_;
  QWClassPropertyDescriptor* own_;
  Ref<QWProperty> handle_;
};

// One call from outside, with all the objects that it makes.
class Mapping {
 public:
  explicit Mapping(Ref<NSError>* error) : errors_(error ? error : &unheard_) {}

  Object create(const QWMappingObject& what, const Object& value, bool reversed);
  bool fill(const Object& target, const Object& value, const Dictionary& mappings, bool reversed);
  bool fillProperty(const Object& target, const Object& value, const QWMappingEntry& entry, bool reversed);

 private:
  struct Definition {
    Dictionary mappings;
    bool reversed;
    std::vector<QWMappingEntry> entries;
  };
  const Definition& read(const Dictionary& mappings, bool reversed);

  void set(const Object& target, const Part& part);
  void doWithout(Goal& goal, const Part& part, const char* problem);
  void setTransformed(Goal& goal, const Part& part);
  void setObject(QWProperty& property, const Part& part);
  void setList(QWProperty& property, const Part& part);
  bool prepareList(QWProperty& property);

  void failBy(const Part& part, const char* problem) {
    fail(QWMappingErrorMissingValue, problem, part.entry.source(), part.value);
  }
  void failWithoutClass(QWProperty& property);
  bool leadsBack(const Part& part, const Dictionary& mappings, const Object& value);
  void gather(const Ref<NSError>& error);
  template <class... A>
  void fail(int64_t code, const char* message, const A&... arguments) {
    if (++failures_ <= mostFailures) append(code, format(message, arguments...));
  }
  void append(int64_t code, const String& message) {
    auto shown = message->substringToIndex(std::min(message->length(), longestMessage));
    *errors_ = aggregateError(*errors_, QWMappingErrorDomain, code, shown);
  }

  // A short answer may be wrong in a million places, each told with the value around it.
  static constexpr size_t mostFailures = 1000, longestMessage = 10'000;

  Ref<NSError> unheard_;
  Ref<NSError>* errors_;
  size_t failures_ = 0;
  std::deque<Definition> definitions_;  // those in use stay where they are
  // Definitions that are being applied now, and the values to which they are.
  std::vector<std::pair<const NSObject*, const NSObject*>> underWay_;
};

// ---- objects

const Mapping::Definition& Mapping::read(const Dictionary& mappings, bool reversed) {
  for (auto& known : definitions_)
    if (known.mappings == mappings && known.reversed == reversed) return known;
  definitions_.push_back({mappings, reversed, QWMappingEntry::entriesOf(mappings, reversed)});
  return definitions_.back();
}

Object Mapping::create(const QWMappingObject& what, const Object& value, bool reversed) {
  auto object = what.objectClass ? what.objectClass->create() : Object();
  if (object) fill(object, value, what.mappings, reversed);
  return object;
}
bool Mapping::fill(const Object& target, const Object& value, const Dictionary& mappings, bool reversed) {
  bool isFilled = false;
  if (!mappings || !target) return false;
  underWay_.emplace_back(mappings.root(), value.root());
  for (auto& entry : read(mappings, reversed).entries) isFilled = fillProperty(target, value, entry, reversed);
  underWay_.pop_back();
  return isFilled;
}

// ---- properties

bool hasEntries(const Dictionary& mappings) {
  auto node = as<NSMutableDictionary>(mappings);
  return node ? !isEmpty(node) : mappings && mappings->count();
}

// Objects are set unchanged: a transform has done all that there was to convert. Numbers may come as texts. The handle
// of a dictionary's entry only reads it.
void setValue(QWProperty& property, const Object& value) {
  if (auto dictionary = as<NSMutableDictionary>(property.object()))
    dictionary->setObjectForKey(value, property.keyPath());
  else
    property.type() ? property.store(value) : property.setValue(value);
}
void Goal::set(const Object& value) {
  bool fits = type() ? value->isa().isKindOf(*type()) : is<NSNumber>(value);
  own_ && !own_->isReadOnly() && fits ? target_->setValueForKey(value, entry_.target()) : setValue(handle(), value);
}
void convert(QWProperty& property, const Object& value) {
  bool isAnyObject = !property.type() && property.descriptor()->propertyType() == QWClassPropertyDescriptorTypeObject;
  if (isAnyObject || is<NSDictionary>(property.object()))
    setValue(property, value);
  else
    transformInProperty(value, &property);
}

// Most values are what the property holds, and need nothing of what follows.
bool setPlainValue(const Object& target, const Object& found, const QWMappingEntry& entry) {
  auto plain = entry.directValueClass(target->isa());
  if (!plain || !found || !found->isa().isKindOf(*plain)) return false;
  target->setValueForKey(found, entry.target());
  return true;
}

bool Mapping::fillProperty(const Object& target, const Object& value, const QWMappingEntry& entry, bool reversed) {
  Object found;
  Part part{entry, value, found, reversed};
  try {
    found = entry.valueIn(value);
    if (!setPlainValue(target, found, entry)) set(target, part);
  } catch (const NSException&) {  // no conversion leads from this value to the property
    failBy(part, transformProblem);
  }
  return !*errors_;
}
void Mapping::set(const Object& target, const Part& part) {
  Goal goal(target, part.entry);
  if (!goal.exists())
    fail(QWMappingErrorWrongProperty, "Trying to access to a property that doesn't exist : '%@' of %@",
         part.entry.target(), target);
  else if (!part.found || is<NSNull>(part.found))
    doWithout(goal, part, missingValue);
  else if (part.entry.hasTransform())
    setTransformed(goal, part);
  else if (goal.handle().takesList())
    setList(goal.handle(), part);
  else
    setObject(goal.handle(), part);
}

void Mapping::doWithout(Goal& goal, const Part& part, const char* problem) {
  if (part.entry.isRequired()) return failBy(part, problem);
  if (part.entry.hasDefaultValue()) convert(goal.handle(), copyWithoutInternalEntries(part.entry.defaultValue()));
}

void Mapping::setTransformed(Goal& goal, const Part& part) {
  if (part.entry.hasTooManyTransforms())
    fail(QWMappingErrorTooManyTransforms,
         "Transform selectors are not supported for value with keyPath : '%@' in source value : %@",
         part.entry.source(), part.value);
  Ref<NSError> error;
  auto result = part.entry.transform(part.found, goal.type(), &error);
  if (error) gather(error);
  result ? goal.set(result) : doWithout(goal, part, transformProblem);
}

// From a transform, which may have mapped something itself.
void Mapping::gather(const Ref<NSError>& error) {
  auto failures = error->userInfo() ? as<NSArray>(error->userInfo()[QWErrorsKey]) : nullptr;
  if (!failures) return fail(error->code(), "%@", error->localizedDescription());
  for (auto& each : failures) {
    auto failure = as<NSDictionary>(each);
    fail(as<NSNumber>(failure[QWErrorCodeKey])->longLongValue(), "%@", failure[QWErrorDetailsKey]);
  }
}

// A definition that uses itself without "@keyPath" would map the same value for ever.
bool Mapping::leadsBack(const Part& part, const Dictionary& mappings, const Object& value) {
  std::pair<const NSObject*, const NSObject*> next{mappings.root(), value.root()};
  if (std::find(underWay_.begin(), underWay_.end(), next) == underWay_.end()) return false;
  fail(QWMappingErrorWrongValue, "'%@' maps a value with the definition '%@', which is mapping that very value",
       part.entry.target(), path(as<NSMutableDictionary>(mappings)));
  return true;
}

// A key applied to a list gives a list again. One without objects would be led through a definition that uses itself
// for ever.
bool isListWithoutObjects(const Object& value) {
  auto isObject = [](const Object& element) { return is<NSDictionary>(element) || is<QWObject>(element); };
  auto list = as<NSArray>(value);
  return list && std::none_of(list->begin(), list->end(), isObject);
}

void Mapping::setObject(QWProperty& property, const Part& part) {
  auto what = part.entry.objectFor(property.type());
  if (!hasEntries(what.mappings)) {
    QWConversionFromOutside now;
    return convert(property, part.found);
  }
  if (!what.objectClass) return failWithoutClass(property);
  if (isListWithoutObjects(part.found)) return failBy(part, transformProblem);
  if (leadsBack(part, what.mappings, part.found)) return;
  bool reversed = part.reversed || boolValueForKeyInDictionary(QWMappingReverseMappingsKey, what.mappings);
  auto present = property.value();
  if (present && present->isa().isKindOf(*what.objectClass))
    fill(present, part.found, what.mappings, reversed);
  else
    setValue(property, create(what, part.found, reversed));
}

// ---- lists

Array elementsOf(const Object& list) {
  if (auto collection = as<QWCollection>(list)) return collection->allObjects();
  return is<NSArray>(list) ? as<NSArray>(list) : make<NSArray>();
}

// False, with an error, where there is no list that could take anything.
bool Mapping::prepareList(QWProperty& property) {
  auto present = property.value();
  if (property.type()->isKindOf(QWCollection::theClass())) {
    if (!present)
      fail(QWMappingErrorWrongProperty,
           "The property %@ is a nil collection and must be instanciated. \nYou should set its attributes as creatable "
           "or set the property in the postInit method of its object.",
           property.self());
    return bool(present);
  }
  if (!present)
    property.setValue(make<NSMutableArray>());
  else if (!is<NSMutableArray>(present))
    fail(QWMappingErrorWrongProperty, "The property %@ must inherit NSMutableArray", property.self());
  return !present || is<NSMutableArray>(present);
}

// Empty for what can't be converted.
Object elementFromValue(const Object& value, Class* objectClass) try {
  QWConversionFromOutside now;
  return transformToClass(value, objectClass);
} catch (const NSException&) {
  return {};
}

void Mapping::setList(QWProperty& property, const Part& part) {
  auto& entry = part.entry;
  auto attributes = property.extendedAttributes();
  auto what = entry.objectFor(attributes ? attributes->contentType() : nullptr);
  if (!what.objectClass) return failWithoutClass(property);
  if (!prepareList(property)) return;
  if (entry.needsToBeCleared()) property.removeAllObjects();

  bool reversed = part.reversed || boolValueForKeyInDictionary(QWMappingReverseMappingsKey, what.mappings);
  auto elements = elementsOf(part.found);
  std::vector<Object> made;
  made.reserve(elements->count());
  auto objectFrom = [&](const Object& element) {
    if (!what.mappings) return elementFromValue(element, what.objectClass);
    return leadsBack(part, what.mappings, element) ? Object() : create(what, element, reversed);
  };
  for (auto& element : elements)
    if (auto object = objectFrom(element)) made.push_back(object);
  if (made.size() < elements->count()) failBy(part, transformProblem);

  NSRange place{entry.insertAtBegin() ? 0 : property.count(), made.size()};
  property.insertObjectsAtIndexes(make<NSArray>(std::move(made)), make<NSIndexSet>(place));
}

void Mapping::failWithoutClass(QWProperty& property) {
  fail(QWMappingErrorNoClass,
       "Could not find any valid class to create an object in property : %@\nThe class could be defined in JSON object "
       "definition using '%@' or in property attributes",
       property.self(), QWMappingClassKey);
}

}  // namespace

// ---- from outside

Object objectFromValueWithMappingsReversedError(const Object& value, const Dictionary& mappings, bool reversed,
                                                Ref<NSError>* error) {
  if (!mappings) return {};
  if (auto definition = as<NSDictionary>(mappings[QWMappingObjectKey])) {
    reversed |= boolValueForKeyInDictionary(QWMappingReverseMappingsKey, definition);
    return Mapping(error).create(QWMappingObject::definedBy(definition, nullptr), value, reversed);
  }
  auto name = as<NSString>(mappings[QWMappingClassKey]);
  return Mapping(error).create({name ? classOfName(name) : nullptr, mappings}, value, reversed);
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
  return Mapping(error).fillProperty(target, value, {targetKeyPath, keyPath, options}, reversed);
}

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
