/*
 * Implements a handle for one property of an object, one entry of a dictionary, or an object as a
 * whole. The key path is resolved when the handle is created: the handle keeps the last owner in
 * the path and, if there is one, the descriptor of the last key. Later reads and writes go
 * straight to that owner by key. Values that don't fit the property's type are passed to a
 * conversion first, and edits of lists prefer the operations that the owner implements.
 */
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Document/NSObject+QWObject.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"

IMPLEMENT(QWProperty)

// ---- resolving the key path

void QWProperty::init(Object object, Key keyPath, bool weak) {
  // A dictionary takes the whole text as one key, even if it contains dots.
  if (is<NSDictionary>(object)) {
    owner_ = ObjectReference(object, weak);
    return setDictionaryKey(std::string(keyPath));
  }
  auto dot = keyPath.rfind('.');
  if (dot == keyPath.npos) return setOwnerAndKey(std::move(object), keyPath, weak);

  // `owner_` will refer to the object before the last key, so the object where the path starts is
  // kept separately.
  pathStart_ = std::make_unique<ObjectReference>(object, weak);
  path_ = std::string(keyPath);
  Object owner;
  try {
    // For "director.name" this reads `director` and leaves `name` as the key. If the read throws,
    // the owner stays null and the handle still remembers its key.
    if (object) owner = object->valueForKeyPath(keyPath.substr(0, dot));
  } catch (const NSException& e) {
    QWDebugLog(object, "%@", e.reason);
  }
  setOwnerAndKey(std::move(owner), keyPath.substr(dot + 1), weak);
}
void QWProperty::setOwnerAndKey(Object owner, Key key, bool weak) {
  // Taken before `owner` is moved away below. hash() uses this address, so the hash of a weak
  // handle doesn't change when its object is destroyed.
  ownerAddress_ = owner.root();
  if (owner && !key.empty()) descriptor_ = propertyDescriptorForClassKey(owner->isa(), key);
  // Keeps the name of a key that has no descriptor. type() uses it to tell such a handle from one
  // for a whole object.
  if (!descriptor_ && !key.empty()) keyWithoutDescriptor_ = std::string(key);
  owner_ = ObjectReference(std::move(owner), weak);
}

Ref<QWProperty> QWProperty::weakPropertyWithObjectKeyPath(const Object& object, Key keyPath) {
  return make<QWProperty>(object, keyPath, true);
}
Ref<QWProperty> QWProperty::weakPropertyWithObject(const Object& object) {
  return make<QWProperty>(object, nullptr, true);
}

Ref<QWProperty> QWProperty::propertyWithDictionaryKey(const Dictionary& dictionary, const Object& key) {
  auto property = make<QWProperty>();
  // setDictionaryKey() reads the current value through `owner_`, so the owner has to be set first.
  // Unlike in init(), the key can be any object.
  property->owner_ = ObjectReference(dictionary, false);
  property->setDictionaryKey(key);
  return property;
}
// Creates a read-only descriptor with the class of the entry's current value.
void QWProperty::setDictionaryKey(const Object& key) {
  path_ = key;
  auto dictionary = as<NSDictionary>(owner_.get());
  auto value = dictionary ? dictionary->objectForKey(key) : Object();
  entryDescriptor_ = QWClassPropertyDescriptor::classDescriptorForPropertyNamedWithClassAssignmentReadOnly(
      key->description(), value ? &value->isa() : nullptr, QWClassPropertyDescriptorAssignementTypeRetain, true);
  // Descriptors from the manager live forever, but this one belongs to the handle, so
  // `entryDescriptor_` has to keep it alive.
  descriptor_ = entryDescriptor_.get();
}

// ---- reading and writing

Object QWProperty::value() const {
  auto owner = owner_.get();
  if (!owner) return {};
  if (isDictionaryEntry()) return as<NSDictionary>(owner)->objectForKey(path_);
  auto& key = lastKeyInPath();
  // Without a key the handle stands for the object itself.
  if (!key) return owner;
  try {
    return owner->valueForKey(key);
  } catch (const NSException& e) {
    QWDebugLog(self(), "%@", e.reason);
    return {};
  }
}

// Returns false if the value has to be converted first. Model objects are never converted, because the result would
// only be their description.
bool QWProperty::canStoreDirectly(const Object& value) const {
  // Null needs no conversion, and without a descriptor there is no type to convert to. Read-only
  // properties pass as well, because store() deals with them.
  if (!value || !descriptor_ || isReadOnly() || is<QWObject>(value)) return true;
  bool isObject = descriptor_->propertyType() == QWClassPropertyDescriptorTypeObject;
  // An object must be of the declared class, if that is known. For other types only strings are
  // converted: the text "12" for an int property is, while a number is stored as it is.
  return isObject ? isClassKindOfClass(&value->isa(), descriptor_->type()) : !is<NSString>(value);
}
void QWProperty::setValue(const Object& value) try {
  canStoreDirectly(value) ? store(value) : void(transformInProperty(value, this));
} catch (const NSException& e) {
  QWDebugLog(self(), "%@", e.reason);
}

void QWProperty::store(const Object& value) try {
  if (isReadOnly()) {
    // An array given to a read-only property is appended to its list. With 3 elements present and
    // 2 new ones, the range {3, 2} covers indexes 3 and 4.
    if (auto more = as<NSArray>(value))
      return insertObjectsAtIndexes(more, make<NSIndexSet>(NSRange{count(), more->count()}));
    return NSLog("Could not set property value cause it is readonly %@", self());
  }
  auto owner = owner_.get();
  if (!owner) return;
  auto& key = lastKeyInPath();
  // A handle for a whole object can't replace that object, so it copies the value's properties
  // into it.
  if (!key) return copyPropertiesFromObject(*owner, value);
  owner->setValueForKey(value, key);
} catch (const NSException& e) {
  QWDebugLog(self(), "%@", e.reason);
}

// ---- editing lists

size_t QWProperty::count() const {
  auto list = value();
  if (auto collection = as<QWCollection>(list)) return size_t(collection->count());
  if (auto array = as<NSArray>(list)) return array->count();
  // A null value counts as an empty list if the property's type is a list; for other types the
  // assertion fails.
  if (!isList()) assertionFailure("invalid property type");
  return 0;
}
bool QWProperty::isList() const {
  auto c = type();
  return c && (c->isKindOf(NSArray::theClass()) || c->isKindOf(QWCollection::theClass()));
}

void QWProperty::insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes) {
  if (auto collection = as<QWCollection>(value())) return collection->insertObjectsAtIndexes(objects, indexes);
  // The arguments are in the order that the owner's `insert...Objects:atIndexes:` expects. The
  // lambda makes the same edit if the owner has no such operation.
  editList(NSKeyValueChangeInsertion, indexes, &QWClassPropertyDescriptor::insertSelector, {objects, indexes},
           [&](NSMutableArray& list) { list.insertObjectsAtIndexes(objects, indexes); });
}
void QWProperty::removeObjectsAtIndexes(const IndexSet& indexes) {
  if (auto collection = as<QWCollection>(value())) return collection->removeObjectsAtIndexes(indexes);
  editList(NSKeyValueChangeRemoval, indexes, &QWClassPropertyDescriptor::removeSelector, {indexes},
           [&](NSMutableArray& list) { list.removeObjectsAtIndexes(indexes); });
}
void QWProperty::removeAllObjects() {
  if (auto collection = as<QWCollection>(value())) return collection->removeAllObjects();
  // Computed before the edit, because observers and the direct removal both need the old indexes:
  // 3 elements give the range {0, 3}.
  auto all = make<NSIndexSet>(NSRange{0, count()});
  editList(NSKeyValueChangeRemoval, all, &QWClassPropertyDescriptor::removeAllSelector, {},
           [&](NSMutableArray& list) { list.removeObjectsAtIndexes(all); });
}

// Calls the operation that the owner implements for this edit. Without one, changes the list directly.
void QWProperty::editList(NSKeyValueChangeKind kind, const IndexSet& indexes,
                          Selector (QWClassPropertyDescriptor::*ownerOperation)() const,
                          std::initializer_list<Object> arguments, FunctionRef<void(NSMutableArray&)> inPlace) {
  auto list = value(), owner = subObject();
  if (!is<NSArray>(list) && !isList()) return assertionFailure("invalid property type");
  if (descriptor_ && descriptor_->isCollection()) return;  // the value is null: there is no collection to edit
  if (!owner && !isDictionaryEntry()) return;              // the object of a weak handle was destroyed

  auto& key = lastKeyInPath();
  auto operation = descriptor_ ? (descriptor_->*ownerOperation)() : Selector();
  // There is no key of an owner to edit through here, so the list itself is changed, and only if
  // it is mutable.
  if (isDictionaryEntry() || !key) {
    if (auto mutableList = as<NSMutableArray>(list)) inPlace(*mutableList);
  } else if (operation && hasOperation(*owner, operation)) {
    // Wraps the owner's operation in a change of the key, which carries the kind of edit and its
    // indexes.
    owner->change(key, [&] { send(*owner, operation, arguments); }, {kind, indexes});
  } else {
    // This is a proxy from key-value coding: edits made through it reach the owner's property and
    // its observers, even if the stored array is immutable.
    auto observedList = owner->mutableArrayValueForKey(key);
    inPlace(*observedList);
  }
}

// ---- attributes and comparison

String QWProperty::name() const { return descriptor_ ? descriptor_->name() : as<NSString>(keyPath()); }
Class* QWProperty::type() const {
  if (descriptor_) return descriptor_->type();
  // A key without a descriptor has an unknown type, so null is returned instead of the owner's
  // class.
  auto wholeObject = keyWithoutDescriptor_ ? Object() : owner_.get();
  return wholeObject ? &wholeObject->isa() : nullptr;
}
QWPropertyExtendedAttributes* QWProperty::extendedAttributes() const {
  if (!descriptor_) return nullptr;
  return owner_.withObject([&](const Object& owner) { return &descriptor_->extendedAttributesForInstance(owner); });
}

bool QWProperty::isEqual(const Object& other) const {
  auto property = as<QWProperty>(other);
  // Compares the last owner by identity and the key by value, but not where the path started. A
  // handle without a subKeyPath() isn't equal to any other.
  return property && subKeyPath() && equal(subKeyPath(), property->subKeyPath()) &&
         subObject() == property->subObject();
}
size_t QWProperty::hash() const {
  return std::hash<const void*>()(ownerAddress_) * 31 + (lastKeyInPath() ? lastKeyInPath()->hash() : 0);
}
String QWProperty::description() const { return format("%@ \nkeyPath : %@", object(), keyPath()); }
Object QWProperty::copy() const {
  // Resolves the path again from its start, so the copy may get another owner if a value along the
  // path has changed.
  if (!isDictionaryEntry()) return make<QWProperty>(object(), as<NSString>(keyPath()), isWeak());
  auto entry = make<QWProperty>();
  entry->owner_ = owner_;
  // Entries are copied by key and not by key path, because the key needn't be a string. This also
  // reads the class of the current value again.
  entry->setDictionaryKey(path_);
  return entry;
}
