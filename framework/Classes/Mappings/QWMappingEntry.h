// One entry of a mapping definition. It is parsed once, then used for all objects of a mapping.
#pragma once
#include <optional>

#include "framework/Classes/Foundation/Public/QWCallback.h"
#include "platform/Foundation/NSError.h"

class QWClassPropertyDescriptor;

// ---- key words of a definition, as explained in QWMappingContext.h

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

// The class of a new object and the definition that sets its properties. Both can be missing.
struct QWMappingObject {
  static QWMappingObject definedBy(const Dictionary& objectDefinition, Class* defaultClass);

  Class* objectClass = nullptr;
  Dictionary mappings;
};

class QWMappingEntry {
 public:
  // `options` is null for an entry that consists only of a key path, such as "title" : "name".
  QWMappingEntry(const String& target, const String& source, const Dictionary& options);
  static std::vector<QWMappingEntry> entriesOf(const Dictionary& definition, bool reversed);

  const String& target() const { return target_; }  // null means the object itself
  const String& source() const { return source_; }  // null means the complete value
  Object valueIn(const Object& value) const;

  bool isRequired() const { return isRequired_; }
  bool hasDefaultValue() const { return hasDefaultValue_; }
  Object defaultValue() const { return options_[QWMappingDefaultValueKey]; }
  bool needsToBeCleared() const { return boolValueForKeyInDictionary(QWMappingClearContainerKey, options_); }
  bool insertAtBegin() const { return boolValueForKeyInDictionary(QWMappingInsertAtBeginKey, options_); }

  bool hasTransform() const { return transformCallback_ || transformSelector_; }
  bool hasTooManyTransforms() const { return transformCallback_ && transformUserData_; }
  Object transform(const Object& value, Class* declared, Ref<NSError>* errors) const;

  // Returns the property of class `target` that the entry sets, or null for a key path that leads to another object,
  // such as "director.name".
  QWClassPropertyDescriptor* propertyIn(Class& target) const;
  // Returns the class and the definition for the objects that the entry creates. `declared` is the class that the
  // property or its list declares.
  QWMappingObject objectFor(Class* declared) const;
  // Returns the class whose instances can be set without any conversion, or null if each value must be checked.
  Class* directlyAssignableClass(Class& target) const;

 private:
  String target_, source_;
  std::vector<std::string> sourceKeys_;
  Dictionary options_;
  bool isRequired_, hasDefaultValue_;
  Ref<QWCallback> transformCallback_;
  Selector transformSelector_;
  Class* transformClass_ = nullptr;
  Object transformUserData_;
  Class* findDirectlyAssignableClass(Class& target) const;

  // The last results with the class that they were requested for.
  mutable std::optional<std::pair<Class*, QWMappingObject>> cachedObject_;
  mutable std::pair<Class*, Class*> cachedDirectlyAssignableClass_;
  mutable std::pair<Class*, QWClassPropertyDescriptor*> cachedProperty_;
};
