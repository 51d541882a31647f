// A handle to one property of one object, for reading, writing and editing its value.
//
//   make<QWProperty>(film, "title"), make<QWProperty>(film, "director.name"), make<QWProperty>(dictionary, "key")
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"

class QWProperty : public NSObject {
  OBJECT(QWProperty, NSObject)
  // The key path is resolved only once: "director.name" continues to refer to the film's present director, even if the
  // film gets another one. An empty key path stands for the object itself. A weak handle doesn't retain its object, and
  // does nothing once the object is destroyed.
  void init(Object object, Key keyPath = nullptr, bool weak = false);
  static Ref<QWProperty> weakPropertyWithObjectKeyPath(const Object& object, Key keyPath);
  static Ref<QWProperty> weakPropertyWithObject(const Object& object);
  static Ref<QWProperty> propertyWithDictionaryKey(const Dictionary& dictionary, const Object& key);

  Object value() const;
  // Converts `value` first if its class doesn't fit the property, for example a string to a number, a date or a URL. If
  // the property is read-only and `value` is an array, its objects are appended to the property's list.
  void setValue(const Object& value);
  void store(const Object& value);  // sets the value without conversion

  // Functions for properties that hold an array or a QWCollection.
  size_t count() const;
  void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes);
  void removeObjectsAtIndexes(const IndexSet& indexes);
  void removeAllObjects();

  String name() const;
  Class* type() const;
  bool isReadOnly() const { return descriptor_ && descriptor_->isReadOnly(); }
  QWPropertyExtendedAttributes* extendedAttributes() const;  // null without a descriptor

  Object object() const { return pathStart_ ? pathStart_->get() : owner_.get(); }
  // A string, or the key of a dictionary's entry.
  Object keyPath() const { return path_ ? path_ : Object(subKeyPath()); }
  Object subObject() const { return isDictionaryEntry() ? Object() : owner_.get(); }
  String subKeyPath() const { return isDictionaryEntry() ? String() : lastKeyInPath(); }
  QWClassPropertyDescriptor* descriptor() const { return descriptor_; }
  bool isList() const;  // whether the type is an array or a QWCollection
  bool isWeak() const { return owner_.isWeak; }

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override;

 private:
  struct ObjectReference {
    ObjectReference() = default;
    ObjectReference(Object object, bool weak) : isWeak(weak) {
      weak ? void(weakObject = object) : void(strongObject = std::move(object));
    }
    Object get() const { return isWeak ? weakObject.get() : strongObject; }
    auto withObject(auto use) const { return isWeak ? use(weakObject.get()) : use(strongObject); }
    Object strongObject;
    Weak<NSObject> weakObject;
    bool isWeak = false;
  };

  bool isDictionaryEntry() const { return bool(entryDescriptor_); }
  bool canStoreDirectly(const Object& value) const;
  const String& lastKeyInPath() const { return descriptor_ ? descriptor_->name() : keyWithoutDescriptor_; }
  void setOwnerAndKey(Object owner, Key key, bool weak);
  void setDictionaryKey(const Object& key);
  void editList(NSKeyValueChangeKind kind, const IndexSet& indexes,
                Selector (QWClassPropertyDescriptor::*ownerOperation)() const, std::initializer_list<Object> arguments,
                FunctionRef<void(NSMutableArray&)> inPlace);

  ObjectReference owner_;  // the object that has the property, or the dictionary; without a key, the object itself
  const void* ownerAddress_ = nullptr;
  QWClassPropertyDescriptor* descriptor_ = nullptr;
  String keyWithoutDescriptor_;  // the last key, if it has no descriptor

  std::unique_ptr<ObjectReference> pathStart_;      // the object where a path with several keys starts
  Object path_;                                     // a path with several keys, or the key of a dictionary's entry
  Ref<QWClassPropertyDescriptor> entryDescriptor_;  // the descriptor of a dictionary's entry
};
