// One property of one object, to be passed around, read, written and edited.
//
//   make<QWProperty>(film, "title"), make<QWProperty>(film, "director.name"), make<QWProperty>(dictionary, "key")
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptor.h"

class QWProperty : public NSObject {
  OBJECT(QWProperty, NSObject)
  // The key path is followed once: the handle stays with the object that answers its last key now. Without a key path
  // it stands for the whole object. A weak handle does nothing once its object has gone.
  void init(const Object& object, Key keyPath = nullptr, bool weak = false);
  static Ref<QWProperty> weakPropertyWithObjectKeyPath(const Object& object, Key keyPath);
  static Ref<QWProperty> weakPropertyWithObject(const Object& object);
  static Ref<QWProperty> propertyWithDictionaryKey(const Dictionary& dictionary, const Object& key);

  Object value() const;
  void setValue(const Object& value);  // a list is appended to one that is read-only

  // For lists and collections.
  size_t count() const;
  void insertObjectsAtIndexes(const Array& objects, const IndexSet& indexes);
  void removeObjectsAtIndexes(const IndexSet& indexes);
  void removeAllObjects();

  String name() const;
  Class* type() const;
  bool isReadOnly() const { return descriptor_ && descriptor_->isReadOnly(); }
  QWPropertyExtendedAttributes* extendedAttributes() const;  // null without a descriptor

  Object object() const { return object_.get(); }
  const Object& keyPath() const { return keyPath_; }  // a text, unless it is a dictionary's key
  Object subObject() const { return subObject_.get(); }
  const String& subKeyPath() const { return subKeyPath_; }
  const Ref<QWClassPropertyDescriptor>& descriptor() const { return descriptor_; }
  bool isWeak() const { return object_.isWeak; }

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return hash_; }
  String description() const override;
  Object copy() const override;

 private:
  struct Link {  // to an object that is kept, or not
    Link() = default;
    Link(const Object& object, bool weak) : isWeak(weak) { weak ? void(unkept = object) : void(kept = object); }
    Object get() const { return isWeak ? unkept.get() : kept; }
    Object kept;
    Weak<NSObject> unkept;
    bool isWeak = false;
  };

  void describeEntry();
  void edit(NSKeyValueChangeKind kind, const IndexSet& indexes, Selector (QWClassPropertyDescriptor::*ofOwner)() const,
            Key ofCollection, std::initializer_list<Object> arguments, Passing<void(NSMutableArray&)> onList);

  Link object_, subObject_;
  Object keyPath_;
  String subKeyPath_;
  Ref<QWClassPropertyDescriptor> descriptor_;
  size_t hash_ = 0;
};
