#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"

#include "framework/Classes/Foundation/Public/Helpers/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"

IMPLEMENT(QWProperty)

// ---- finding the object and the key

void QWProperty::init(const Object& object, Key keyPath, bool weak) {
  object_ = Link(object, weak);
  if (is<NSDictionary>(object)) {
    keyPath_ = std::string(keyPath);
    return describeEntry();
  }

  auto owner = object;
  Key key = keyPath;
  for (size_t dot; owner && (dot = key.find('.')) != key.npos; key = key.substr(dot + 1))
    owner = owner->valueForKey(key.substr(0, dot));
  subObject_ = Link(owner, weak);
  if (owner && !key.empty()) descriptor_ = propertyDescriptorForClassKey(owner->isa(), key);
  if (!key.empty()) subKeyPath_ = descriptor_ ? descriptor_->name() : String(std::string(key));
  if (!keyPath.empty()) keyPath_ = key.size() == keyPath.size() ? Object(subKeyPath_) : Object(std::string(keyPath));
  hash_ = std::hash<const void*>()(owner.root()) * 31 + std::hash<std::string_view>()(key);
}

Ref<QWProperty> QWProperty::weakPropertyWithObjectKeyPath(const Object& object, Key keyPath) {
  return make<QWProperty>(object, keyPath, true);
}
Ref<QWProperty> QWProperty::weakPropertyWithObject(const Object& object) {
  return make<QWProperty>(object, nullptr, true);
}

Ref<QWProperty> QWProperty::propertyWithDictionaryKey(const Dictionary& dictionary, const Object& key) {
  auto property = make<QWProperty>();
  property->object_ = Link(dictionary, false);
  property->keyPath_ = key;
  property->describeEntry();
  return property;
}
// An entry is read-only, of the class that its value has now.
void QWProperty::describeEntry() {
  auto entry = value();
  descriptor_ = QWClassPropertyDescriptor::classDescriptorForPropertyNamedWithClassAssignmentReadOnly(
      keyPath_->description(), entry ? &entry->isa() : nullptr, QWClassPropertyDescriptorAssignementTypeRetain, true);
}

// ---- reading and writing

Object QWProperty::value() const {
  if (auto dictionary = as<NSDictionary>(object())) return dictionary->objectForKey(keyPath_);
  auto owner = subObject();
  if (!owner || !subKeyPath_) return owner;
  try {
    return owner->valueForKey(subKeyPath_);
  } catch (const NSException& e) {
    QWDebugLog(self(), "%@", e.reason);
    return {};
  }
}

void QWProperty::setValue(const Object& value) {
  if (isReadOnly()) {
    if (auto more = as<NSArray>(value))
      return insertObjectsAtIndexes(more, make<NSIndexSet>(NSRange{count(), more->count()}));
    return NSLog("Could not set property value cause it is readonly %@", self());
  }
  auto owner = subObject();
  if (!owner) return;
  if (!subKeyPath_) return void(send(*owner, "copyPropertiesFromObject:", {value}));
  try {
    owner->setValueForKey(value, subKeyPath_);
  } catch (const NSException& e) {
    QWDebugLog(self(), "%@", e.reason);
  }
}

// ---- editing

size_t QWProperty::count() const {
  auto list = value();
  if (isCollectionClass(type())) return list ? unboxed<size_t>(list->valueForKey("count")) : 0;
  if (!type() || !type()->isKindOf(NSArray::theClass())) assertionFailure("invalid property type");
  return is<NSArray>(list) ? as<NSArray>(list)->count() : 0;
}
void QWProperty::insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes) {
  edit(NSKeyValueChangeInsertion, indexes, &QWClassPropertyDescriptor::insertSelector,
       "insertObjects:atIndexes:", {objects, indexes},
       [&](NSMutableArray& list) { list.insertObjectsAtIndexes(objects, indexes); });
}
void QWProperty::removeObjectsAtIndexes(const IndexSet& indexes) {
  edit(NSKeyValueChangeRemoval, indexes, &QWClassPropertyDescriptor::removeSelector,
       "removeObjectsAtIndexes:", {indexes}, [&](NSMutableArray& list) { list.removeObjectsAtIndexes(indexes); });
}
void QWProperty::removeAllObjects() {
  auto all = make<NSIndexSet>(NSRange{0, count()});
  edit(NSKeyValueChangeRemoval, all, &QWClassPropertyDescriptor::removeAllSelector, "removeAllObjects", {},
       [&](NSMutableArray& list) { list.removeObjectsAtIndexes(all); });
}

// A collection edits itself. A list is edited by the operation that its owner has for it, or else in place.
void QWProperty::edit(NSKeyValueChangeKind kind, const IndexSet& indexes,
                      Selector (QWClassPropertyDescriptor::*ofOwner)() const, Key ofCollection,
                      std::initializer_list<Object> arguments, Passing<void(NSMutableArray&)> onList) {
  auto list = value(), owner = subObject();
  if (isCollectionClass(type())) {
    if (list) send(*list, ofCollection, arguments);
    return;
  }
  if (!type() || !type()->isKindOf(NSArray::theClass())) return assertionFailure("invalid property type");

  if (!subKeyPath_) {
    if (auto open = as<NSMutableArray>(list)) onList(*open);
  } else if (auto operation = (descriptor_.get()->*ofOwner)(); operation && answers(*owner, operation)) {
    owner->change(
        subKeyPath_, [&] { send(*owner, operation, arguments); }, kind, indexes);
  } else {
    onList(*owner->mutableArrayValueForKey(subKeyPath_));
  }
}

// ---- what it is

String QWProperty::name() const { return descriptor_ ? descriptor_->name() : String::known(keyPath_.root()); }
Class* QWProperty::type() const {
  if (keyPath_) return descriptor_ ? descriptor_->type() : nullptr;
  auto whole = object();
  return whole ? &whole->isa() : nullptr;
}
QWPropertyExtendedAttributes* QWProperty::extendedAttributes() const {
  return descriptor_ ? &descriptor_->extendedAttributesForInstance(subObject()) : nullptr;
}

bool QWProperty::isEqual(const Object& other) const {
  auto property = as<QWProperty>(other);
  return property && subKeyPath_ && equal(subKeyPath_, property->subKeyPath_) && subObject() == property->subObject();
}
String QWProperty::description() const { return format("%@ \nkeyPath : %@", object(), keyPath_); }
Object QWProperty::copy() const {
  if (auto dictionary = as<NSDictionary>(object())) return propertyWithDictionaryKey(dictionary, keyPath_);
  return make<QWProperty>(object(), as<NSString>(keyPath_), isWeak());
}
