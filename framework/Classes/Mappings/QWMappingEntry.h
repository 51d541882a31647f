// One entry of a mapping definition, read once for all the objects that a mapping fills.
#pragma once
#include <optional>

#include "framework/Classes/Foundation/Public/QWCallback.h"
#include "platform/Foundation/NSError.h"

class QWClassPropertyDescriptor;

// ---- the words of a definition. QWMappingContext.h tells what they mean.

inline constexpr char QWMappingClassKey[] = "@class";
inline constexpr char QWMappingObjectKey[] = "@object";
inline constexpr char QWMappingMappingsKey[] = "@mappings";
inline constexpr char QWMappingReverseMappingsKey[] = "@reverseMappings";
inline constexpr char QWMappingtargetKeyPathKey[] = "@keyPath";
inline constexpr char QWMappingSelfKey[] = "@self";
inline constexpr char QWMappingOptionalKey[] = "@optional";
inline constexpr char QWMappingDefaultValueKey[] = "@defaultValue";
inline constexpr char QWMappingTransformSelectorKey[] = "@transformSelector";
inline constexpr char QWMappingTransformSelectorClassKey[] = "@transformClass";
inline constexpr char QWMappingTransformUserDataKey[] = "@transformUserData";
inline constexpr char QWMappingTransformCallbackKey[] = "@transformCallback";
inline constexpr char QWMappingClearContainerKey[] = "@clearContent";
inline constexpr char QWMappingInsertAtBeginKey[] = "@insertContentAtBegin";

bool boolValueForKeyInDictionary(Key key, const Dictionary& dictionary);

// What an object is made with: its class and the definition that fills it. Either may be missing.
struct QWMappingObject {
  static QWMappingObject definedBy(const Dictionary& objectDefinition, Class* defaultClass);

  Class* objectClass = nullptr;
  Dictionary mappings;
};

class QWMappingEntry {
 public:
  // An entry that is written as a plain text has no options.
  QWMappingEntry(const String& target, const String& source, const Dictionary& options);
  static std::vector<QWMappingEntry> entriesOf(const Dictionary& definition, bool reversed);

  const String& target() const { return target_; }  // nothing stands for the object itself
  const String& source() const { return source_; }  // and here for the whole value
  Object valueIn(const Object& value) const;

  bool isRequired() const { return isRequired_; }
  bool hasDefaultValue() const { return hasDefaultValue_; }
  Object defaultValue() const { return options_[QWMappingDefaultValueKey]; }
  bool needsToBeCleared() const { return boolValueForKeyInDictionary(QWMappingClearContainerKey, options_); }
  bool insertAtBegin() const { return boolValueForKeyInDictionary(QWMappingInsertAtBeginKey, options_); }

  bool hasTransform() const { return transformCallback_ || transformSelector_; }
  bool hasTooManyTransforms() const { return transformCallback_ && transformUserData_; }
  Object transform(const Object& value, Class* declared, Ref<NSError>* errors) const;

  // The property of such objects that it fills; null for one that another object has.
  QWClassPropertyDescriptor* propertyIn(Class& target) const;
  // For a property, or the elements of a list, of a declared class.
  QWMappingObject objectFor(Class* declared) const;
  // Values of this class need no conversion: they are set as they are. Null where all have to be looked at.
  Class* directValueClass(Class& target) const;

 private:
  String target_, source_;
  std::vector<std::string> sourceKeys_;
  Dictionary options_;
  bool isRequired_, hasDefaultValue_;
  Ref<QWCallback> transformCallback_;
  Selector transformSelector_;
  Class* transformClass_ = nullptr;
  Object transformUserData_;
  Class* findDirectValueClass(Class& target) const;

  // What was answered last.
  mutable std::optional<std::pair<Class*, QWMappingObject>> cachedObject_;
  mutable std::pair<Class*, Class*> cachedDirectValueClass_;
  mutable std::pair<Class*, QWClassPropertyDescriptor*> cachedProperty_;
};
