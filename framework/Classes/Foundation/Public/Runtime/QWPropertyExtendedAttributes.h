// What is known of a property beyond its type: what its declaration says (PropertyRules), and what the object says,
// which holds where they differ.
//
//   void ratingExtendedAttributes(QWPropertyExtendedAttributes& attributes) { attributes.setEditable(false); }
//   OPERATION("ratingExtendedAttributes:", ratingExtendedAttributes)
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWEnumDescriptor.h"
#include "platform/Foundation/Text/NSPredicate.h"

class QWClassPropertyDescriptor;

// Compares two of the values that a property is offered, each with its label in the present language.
using QWOptionComparison =
    std::function<int(const Object& value, const String& label, const Object& other, const String& otherLabel)>;

// An attribute with its getter, its setter, and what holds while no object says anything.
#define ATTRIBUTE(Type, name, setName, unset)              \
  Type name() const { return name##_; }                    \
  void setName(Type value) { name##_ = std::move(value); } \
                                                           \
 private:                                                  \
  Type name##_ = unset;                                    \
                                                           \
 public:

class QWPropertyExtendedAttributes {
 public:
  // Each thread has one for all answers: read what you need of it before anybody asks for another property's.
  static QWPropertyExtendedAttributes& extendedAttributesForObjectProperty(const Object& object,
                                                                           const QWClassPropertyDescriptor& property);

  // How model objects treat the property.
  ATTRIBUTE(bool, comparable, setComparable, true)
  ATTRIBUTE(bool, serializable, setSerializable, true)
  ATTRIBUTE(bool, copiable, setCopiable, true)
  ATTRIBUTE(bool, deepCopy, setDeepCopy, false)
  ATTRIBUTE(bool, hashable, setHashable, true)
  ATTRIBUTE(bool, creatable, setCreatable, false)  // preset for collections

  // What it takes, and how texts stand for its values.
  ATTRIBUTE(Ref<NSPredicate>, validationPredicate, setValidationPredicate, {})
  ATTRIBUTE(Class*, contentType, setContentType, nullptr)
  void setContentProtocol(const Protocol*) {}  // nothing is kept of it
  const Protocol* contentProtocol() const { return nullptr; }
  String dateFormat() const { return dateFormat_ ? dateFormat_ : "yyyy-MM-dd"; }
  void setDateFormat(const String& format) { dateFormat_ = format; }
  bool declaresDateFormat() const { return bool(dateFormat_); }
  ATTRIBUTE(Ref<QWEnumDescriptor>, enumDescriptor, setEnumDescriptor, {})
  ATTRIBUTE(Dictionary, valuesAndLabels, setValuesAndLabels, {})
  ATTRIBUTE(QWOptionComparison, sortingBlock, setSortingBlock, {})  // the order in which the values are offered

  // How it is edited.
  ATTRIBUTE(bool, editable, setEditable, true)
  ATTRIBUTE(bool, multiLineEnabled, setMultiLineEnabled, false)

  // What EditorAttributes keep here; null while there are none.
  const MutableDictionary& attributes() const { return attributes_; }
  void setAttribute(const Object& value, Key key);  // nothing removes it

 private:
  String dateFormat_;
  MutableDictionary attributes_;
};
#undef ATTRIBUTE

// An attribute that an editor adds in a header of its own, with the key under which it is kept and the value that holds
// while nobody says anything:
//
//   inline constexpr EditorAttribute<int64_t, -1> minuteInterval{"QWPropertyExtendedAttributes_..._minuteInterval"};
//   minuteInterval.set(attributes, 5);
//   if (minuteInterval(attributes) > 0) ...
template <class T, auto unset = nullptr>
class EditorAttribute {
 public:
  constexpr explicit EditorAttribute(const char* key) : key_(key) {}
  T operator()(const QWPropertyExtendedAttributes& attributes) const {
    auto value = attributes.attributes() ? attributes.attributes()->objectForKey(key_) : Object();
    return value ? unboxed<T>(value) : T(unset);
  }
  void set(QWPropertyExtendedAttributes& attributes, const T& value) const {
    attributes.setAttribute(box(value), key_);
  }

 private:
  const char* key_;
};
