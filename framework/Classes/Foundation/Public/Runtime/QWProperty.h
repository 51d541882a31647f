// One property of one object, to be passed around, read, written and edited.
//
//   make<QWProperty>(film, "title"), make<QWProperty>(film, "director.name"), make<QWProperty>(dictionary, "key")
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"

class QWProperty : public NSObject {
  OBJECT(QWProperty, NSObject)
  // The key path is followed once: the handle stays with the object that answers its last key now. Without a key path
  // it stands for the whole object. A weak handle does nothing once its object has gone.
  void init(Object object, Key keyPath = nullptr, bool weak = false);
  static Ref<QWProperty> weakPropertyWithObjectKeyPath(const Object& object, Key keyPath);
  static Ref<QWProperty> weakPropertyWithObject(const Object& object);
  static Ref<QWProperty> propertyWithDictionaryKey(const Dictionary& dictionary, const Object& key);

  Object value() const;
  // What is of another kind than the property takes is converted: a text for a number, a date or an address. A list is
  // appended to one that is read-only.
  void setValue(const Object& value);
  void store(const Object& value);  // the same as it is

  // For lists and collections.
  size_t count() const;
  void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes);
  void removeObjectsAtIndexes(const IndexSet& indexes);
  void removeAllObjects();

  String name() const;
  Class* type() const;
  bool isReadOnly() const { return descriptor_ && descriptor_->isReadOnly(); }
  QWPropertyExtendedAttributes* extendedAttributes() const;  // null without a descriptor

  Object object() const { return pathStart_ ? pathStart_->get() : owner_.get(); }
  Object keyPath() const { return path_ ? path_ : Object(subKeyPath()); }  // a text, unless it is a dictionary's key
  Object subObject() const { return isEntry() ? Object() : owner_.get(); }
  String subKeyPath() const { return isEntry() ? String() : lastKey(); }
  QWClassPropertyDescriptor* descriptor() const { return descriptor_; }
  bool isList() const;  // a collection, or a plain list
  bool isWeak() const { return owner_.isWeak; }

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;
  Object copy() const override;

 private:
  struct ObjectReference {  // to an object that is kept, or not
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

  bool isEntry() const { return bool(entryDescriptor_); }
  bool canStoreDirectly(const Object& value) const;
  const String& lastKey() const { return descriptor_ ? descriptor_->name() : keyWithoutDescriptor_; }
  void setOwnerAndKey(Object owner, Key key, bool weak);
  void setDictionaryKey(const Object& key);
  void editList(NSKeyValueChangeKind kind, const IndexSet& indexes,
                Selector (QWClassPropertyDescriptor::*ofOwner)() const, std::initializer_list<Object> arguments,
                Passing<void(NSMutableArray&)> inPlace);

  ObjectReference owner_;  // answers the last key; or it is the dictionary, or the whole object
  const void* address_ = nullptr;
  QWClassPropertyDescriptor* descriptor_ = nullptr;
  String keyWithoutDescriptor_;  // the last key where there is no descriptor

  std::unique_ptr<ObjectReference> pathStart_;      // where a longer path starts
  Object path_;                                     // the longer path, or a dictionary's key
  Ref<QWClassPropertyDescriptor> entryDescriptor_;  // made for a dictionary's entry
};
