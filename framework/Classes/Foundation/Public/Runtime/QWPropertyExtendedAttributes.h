// Settings of a property beyond its type, for example whether it can be edited. They come from the property's
// declaration (PropertyRules). An object can override them in an operation named after the property:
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

// Compares two of the values that a form offers for a property. The labels are in the current language.
using QWOptionComparison =
    std::function<int(const Object& value, const String& label, const Object& other, const String& otherLabel)>;
// Functions that create the rows of a form: QWPropertyRow for a property, QWOptionRow for one of the values offered for
// it.
using QWPropertyRow = std::function<Ref<QWTableViewCellController>(const Ref<QWProperty>& property)>;
using QWOptionRow = std::function<Ref<QWTableViewCellController>(const String& label, const Object& value)>;
// Returns whether the user may replace the text in `range` of the text field or text view with `replacement`.
using QWTextInputFormatter = std::function<bool(const Object& input, NSRange range, const String& replacement)>;

// Declares an attribute with a getter, a setter and the default value `unset`.
#define ATTRIBUTE(Type, name, setName, unset)              \
  Type name() const { return name##_; }                    \
  void setName(Type value) { name##_ = std::move(value); } \
                                                           \
 private:                                                  \
  Type name##_ = unset;                                    \
                                                           \
 public:

// Declares an attribute that is read by an editor. It is stored in attributes() under a key with the editor's name.
#define EDITED(editor, Type, name, setName, ...)                                                             \
  Type name() const { return edited<Type>("QWPropertyExtendedAttributes_" #editor "_" #name, __VA_ARGS__); } \
  void setName(const Type& value) { setEdited(box(value), "QWPropertyExtendedAttributes_" #editor "_" #name); }

class QWPropertyExtendedAttributes {
 public:
  // Returns an object that the next call on the same thread reuses, so read it before you request another property's
  // attributes.
  static QWPropertyExtendedAttributes& extendedAttributesForObjectProperty(const Object& object,
                                                                           const QWClassPropertyDescriptor& property);

  // How model objects compare, archive, copy and create the property's value.
  ATTRIBUTE(bool, comparable, setComparable, true)
  ATTRIBUTE(bool, serializable, setSerializable, true)
  ATTRIBUTE(bool, copiable, setCopiable, true)
  ATTRIBUTE(bool, deepCopy, setDeepCopy, false)
  ATTRIBUTE(bool, hashable, setHashable, true)
  ATTRIBUTE(bool, creatable, setCreatable, false)  // true by default for collections

  // How the property's value is validated and converted. The predicate receives the value: SELF MATCHES '.+' requires a
  // text. `contentType` is the class of a collection's elements.
  ATTRIBUTE(Ref<NSPredicate>, validationPredicate, setValidationPredicate, {})
  ATTRIBUTE(Class*, contentType, setContentType, nullptr)
  void setContentProtocol(const Protocol*) {}  // ignored
  const Protocol* contentProtocol() const { return nullptr; }
  String dateFormat() const { return dateFormat_ ? dateFormat_ : "yyyy-MM-dd"; }
  void setDateFormat(const String& format) { dateFormat_ = format; }
  bool declaresDateFormat() const { return bool(dateFormat_); }
  ATTRIBUTE(Ref<QWEnumDescriptor>, enumDescriptor, setEnumDescriptor, {})

  // How forms edit the property. The first argument names the editor that reads the attribute.
  EDITED(QWPropertyGrid, bool, editable, setEditable, !(rules_ & NotEditable))
  EDITED(QWPropertyGrid, Dictionary, valuesAndLabels, setValuesAndLabels, {})  // the offered values by label
  EDITED(QWPropertyGrid, QWPropertyRow, cellControllerCreationBlock, setCellControllerCreationBlock, {})

  EDITED(QWTextInputPropertyCellController, QWTextInputFormatter, textInputFormatterBlock, setTextInputFormatterBlock,
         {})
  EDITED(QWNSStringPropertyCellController, int64_t, minimumLength, setMinimumLength, -1)
  EDITED(QWNSStringPropertyCellController, int64_t, maximumLength, setMaximumLength, -1)
  EDITED(QWMultilineNSStringPropertyCellController, bool, multiLineEnabled, setMultiLineEnabled,
         (rules_ & MultiLine) != 0)

  // The first two are only stored. To limit a number, set a `validationPredicate` made with `predicateWithBlock`,
  // because a predicate's format has no < or >.
  EDITED(QWNSNumberPropertyCellController, Ref<NSNumber>, minimumValue, setMinimumValue, {})
  EDITED(QWNSNumberPropertyCellController, Ref<NSNumber>, maximumValue, setMaximumValue, {})
  EDITED(QWNSNumberPropertyCellController, Ref<NSNumber>, placeholderValue, setPlaceholderValue,
         {})  // shown as an empty field

  EDITED(QWOptionPropertyCellController, bool, multiSelectionEnabled, setMultiSelectionEnabled, false)
  EDITED(QWOptionPropertyCellController, int32_t, presentationStyle, setPresentationStyle, 0)
  EDITED(QWOptionPropertyCellController, QWOptionComparison, sortingBlock, setSortingBlock, {})
  EDITED(QWOptionPropertyCellController, QWOptionRow, optionCellControllerCreationBlock,
         setOptionCellControllerCreationBlock, {})

  EDITED(QWNSDateViewController, Ref<NSDate>, minimumDate, setMinimumDate, {})
  EDITED(QWNSDateViewController, Ref<NSDate>, maximumDate, setMaximumDate, {})
  EDITED(QWNSDateViewController, int64_t, minuteInterval, setMinuteInterval, -1)

  const MutableDictionary& attributes() const { return attributes_; }  // null until one of these attributes is set

 private:
  template <class T>
  T edited(Key key, T unset) const {
    auto value = attributes_ ? attributes_->objectForKey(key) : Object();
    return value ? unboxed<T>(value) : unset;
  }
  void setEdited(const Object& value, Key key);

  int rules_ = 0;  // from the property's declaration
  String dateFormat_;
  MutableDictionary attributes_;
};
#undef ATTRIBUTE
#undef EDITED
