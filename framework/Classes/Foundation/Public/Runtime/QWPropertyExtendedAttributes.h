// What an object says about one of its properties, beyond what the runtime knows.
//
//   void ratingExtendedAttributes(QWPropertyExtendedAttributes& attributes) { attributes.setEditable(false); }
//   OPERATION("ratingExtendedAttributes:", ratingExtendedAttributes)
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWEnumDescriptor.h"

class NSPredicate;
class QWClassPropertyDescriptor;

// An attribute with its getter and setter, kept under a key with the word of its category. An empty value unsets it.
#define ATTRIBUTE(Type, name, setName, category, unset)                                                \
  Type name() const { return value<Type>("QWPropertyExtendedAttributes_" category "_" #name, unset); } \
  void setName(Read<Type> value) { setValue("QWPropertyExtendedAttributes_" category "_" #name, box(value)); }

class QWPropertyExtendedAttributes : public NSObject {
  OBJECT(QWPropertyExtendedAttributes, NSObject)

  // Each thread has one object for all answers: read what you need of it before anybody asks for another property's.
  static QWPropertyExtendedAttributes& extendedAttributesForObjectProperty(const Object& object,
                                                                           const QWClassPropertyDescriptor& property);

  // How model objects treat the property.
  ATTRIBUTE(bool, comparable, setComparable, "QWObject", true)
  ATTRIBUTE(bool, serializable, setSerializable, "QWObject", true)
  ATTRIBUTE(bool, copiable, setCopiable, "QWObject", true)
  ATTRIBUTE(bool, deepCopy, setDeepCopy, "QWObject", false)
  ATTRIBUTE(bool, hashable, setHashable, "QWObject", true)
  ATTRIBUTE(bool, creatable, setCreatable, "QWObject", false)  // preset for collections

  // What it takes, and how texts stand for its values.
  ATTRIBUTE(Ref<NSPredicate>, validationPredicate, setValidationPredicate, "QWObject", {})
  ATTRIBUTE(Class*, contentType, setContentType, "QWObject", nullptr)
  void setContentProtocol(const Protocol*) {}  // nothing is kept of it
  const Protocol* contentProtocol() const { return nullptr; }
  ATTRIBUTE(String, dateFormat, setDateFormat, "QWObject", "yyyy-MM-dd")
  ATTRIBUTE(Ref<QWEnumDescriptor>, enumDescriptor, setEnumDescriptor, "QWObject", {})
  ATTRIBUTE(Dictionary, valuesAndLabels, setValuesAndLabels, "QWPropertyGrid", {})

  // How it is edited.
  ATTRIBUTE(bool, editable, setEditable, "QWPropertyGrid", true)
  ATTRIBUTE(bool, multiLineEnabled, setMultiLineEnabled, "QWMultilineNSStringPropertyCellController", false)

  const MutableDictionary& attributes() const { return attributes_; }
  void reset();

 private:
  template <class T>
  T value(Key key, const T& unset) const {
    auto held = attributes_->objectForKey(key);
    return held ? unboxed<T>(held) : unset;
  }
  void setValue(Key key, const Object& value) { attributes_->setValueForKey(value, key); }

  MutableDictionary attributes_ = make<NSMutableDictionary>();
};
