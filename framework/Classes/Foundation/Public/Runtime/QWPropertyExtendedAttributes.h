// What is known of a property beyond its type: what its declaration says (PropertyRules), and what the object says,
// which holds where they differ.
//
//   void ratingExtendedAttributes(QWPropertyExtendedAttributes& attributes) { attributes.setEditable(false); }
//   OPERATION("ratingExtendedAttributes:", ratingExtendedAttributes)
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWEnumDescriptor.h"
#include "platform/Foundation/Text/NSPredicate.h"

class NSDate;
class QWClassPropertyDescriptor;
class QWProperty;
class QWTableViewCellController;

// Compares two of the values that a property is offered, each with its label in the present language.
using QWOptionComparison =
    std::function<int(const Object& value, const String& label, const Object& other, const String& otherLabel)>;
// Make rows of forms: one that edits the property, and one for a value that it is offered.
using QWPropertyRow = std::function<Ref<QWTableViewCellController>(const Ref<QWProperty>& property)>;
using QWOptionRow = std::function<Ref<QWTableViewCellController>(const String& label, const Object& value)>;
// Whether the text field or text view may take the replacement for what stands in the range.
using QWTextInputFormatter = std::function<bool(const Object& input, NSRange range, const String& replacement)>;

// An attribute with its getter, its setter, and what holds while no object says anything.
#define ATTRIBUTE(Type, name, setName, unset)              \
  Type name() const { return name##_; }                    \
  void setName(Type value) { name##_ = std::move(value); } \
                                                           \
 private:                                                  \
  Type name##_ = unset;                                    \
                                                           \
 public:

// The same for one that editors read.
#define EDITED(editor, Type, name, setName, ...)                                                             \
  Type name() const { return edited<Type>("QWPropertyExtendedAttributes_" #editor "_" #name, __VA_ARGS__); } \
  void setName(const Type& value) { setEdited(box(value), "QWPropertyExtendedAttributes_" #editor "_" #name); }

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

  // How it is edited. Each stands in the dictionary under a key that names who reads it.
  EDITED(QWPropertyGrid, bool, editable, setEditable, !(rules_ & NotEditable))
  EDITED(QWPropertyGrid, Dictionary, valuesAndLabels, setValuesAndLabels, {})  // what it is offered, by labels
  EDITED(QWPropertyGrid, QWPropertyRow, cellControllerCreationBlock, setCellControllerCreationBlock, {})

  EDITED(QWTextInputPropertyCellController, QWTextInputFormatter, textInputFormatterBlock, setTextInputFormatterBlock,
         {})
  EDITED(QWNSStringPropertyCellController, int64_t, minimumLength, setMinimumLength, -1)
  EDITED(QWNSStringPropertyCellController, int64_t, maximumLength, setMaximumLength, -1)
  EDITED(QWMultilineNSStringPropertyCellController, bool, multiLineEnabled, setMultiLineEnabled,
         (rules_ & MultiLine) != 0)

  EDITED(QWNSNumberPropertyCellController, Ref<NSNumber>, minimumValue, setMinimumValue, {})
  EDITED(QWNSNumberPropertyCellController, Ref<NSNumber>, maximumValue, setMaximumValue, {})
  EDITED(QWNSNumberPropertyCellController, Ref<NSNumber>, placeholderValue, setPlaceholderValue, {})  // shown as none

  EDITED(QWOptionPropertyCellController, bool, multiSelectionEnabled, setMultiSelectionEnabled, false)
  EDITED(QWOptionPropertyCellController, int32_t, presentationStyle, setPresentationStyle, 0)
  EDITED(QWOptionPropertyCellController, QWOptionComparison, sortingBlock, setSortingBlock, {})
  EDITED(QWOptionPropertyCellController, QWOptionRow, optionCellControllerCreationBlock,
         setOptionCellControllerCreationBlock, {})

  EDITED(QWNSDateViewController, Ref<NSDate>, minimumDate, setMinimumDate, {})
  EDITED(QWNSDateViewController, Ref<NSDate>, maximumDate, setMaximumDate, {})
  EDITED(QWNSDateViewController, int64_t, minuteInterval, setMinuteInterval, -1)

  const MutableDictionary& attributes() const { return attributes_; }  // null while none of these is set

 private:
  template <class T>
  T edited(Key key, T unset) const {
    auto value = attributes_ ? attributes_->objectForKey(key) : Object();
    return value ? unboxed<T>(value) : unset;
  }
  void setEdited(const Object& value, Key key);  // nothing removes it

  int rules_ = 0;  // of the declaration
  String dateFormat_;
  MutableDictionary attributes_;
};
#undef ATTRIBUTE
#undef EDITED
