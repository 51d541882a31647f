// A mapping definition, which describes how the values of a parsed response are set as properties of an object.
//
//   "$QVDMovie" : {
//     "@class" : "QVDMovie",
//     "title" : "name",                                               a property, and the key path of its value
//     "year" : { "@keyPath" : "release.year", "@optional" : true },   a property whose value may be missing
//     "summary" : { "@keyPath" : "text", "@transformClass" : "QVDText", "@transformSelector" : "plain:error:" },
//     "actors" : { "@keyPath" : "cast", "@object" : { "@mappings" : "$QVDActor" } }
//   }
//
// Definitions are read from resources of the type "mappings" or built with the functions below. "@self" means the
// object itself, or the complete value. An entry can also contain "@defaultValue" for an optional value,
// "@transformUserData" as an argument of the transform, and "@clearContent" and "@insertContentAtBegin" for a list. A
// transform is an operation of a class:
//
//   static String plain(Class&, const Object& value, Ref<NSError>* error);
//   OPERATION("plain:error:", plain)
#pragma once
#include "framework/Classes/Foundation/Public/QWCallback.h"
#include "platform/Foundation/NSError.h"

class QWMappingContext : public NSObject {
  OBJECT(QWMappingContext, NSObject)
  static void loadContentOfFileNamed(const String& name);
  // Returns the loaded definition itself, not a copy, so changes affect everyone who uses it. For an unknown
  // identifier, the definition is empty.
  static Ref<QWMappingContext> contextWithIdentifier(const String& identifier);
  static void clearMappingsContextWithIdentifier(const String& identifier);

  void init() override { init(make<NSMutableDictionary>(), nullptr); }
  void init(const MutableDictionary& dictionary, const Object& identifier);

  PROPERTY(MutableDictionary, dictionary, setDictionary)
  PROPERTY(Object, identifier, setIdentifier)
  bool isEmpty() const;

  // ---- objects from values. Failures are collected in one error, and everything that could be mapped is still
  // returned.

  // Creates an object for each element of a list. `objectClass` may be null if the definition names the class.
  Array objectsFromValueOfClassReversedError(const Object& value, Class* objectClass, bool reversed,
                                             Ref<NSError>* error) const;
  Array objectsFromValueOfClassError(const Object& value, Class* objectClass, Ref<NSError>* error) const {
    return objectsFromValueOfClassReversedError(value, objectClass, false, error);
  }
  Array objectsFromValueReversedError(const Object& value, bool reversed, Ref<NSError>* error) const {
    return objectsFromValueOfClassReversedError(value, nullptr, reversed, error);
  }
  Array objectsFromValueError(const Object& value, Ref<NSError>* error) const {
    return objectsFromValueReversedError(value, false, error);
  }

  Object objectFromValueReversedError(const Object& value, bool reversed, Ref<NSError>* error) const;
  Object objectFromValueError(const Object& value, Ref<NSError>* error) const {
    return objectFromValueReversedError(value, false, error);
  }
  Object objectFromValueOfClassReversedError(const Object& value, Class& objectClass, bool reversed,
                                             Ref<NSError>* error) const;
  Object objectFromValueOfClassError(const Object& value, Class& objectClass, Ref<NSError>* error) const {
    return objectFromValueOfClassReversedError(value, objectClass, false, error);
  }

  // Sets the properties of an existing object and returns it.
  Object mapValueToObjectReversedError(const Object& value, const Object& object, bool reversed,
                                       Ref<NSError>* error) const;
  Object mapValueToObjectError(const Object& value, const Object& object, Ref<NSError>* error) const {
    return mapValueToObjectReversedError(value, object, false, error);
  }

  MutableDictionary arrayDefinitionWithMappingsObjectClass(const Dictionary& mappings, Class* objectClass) const;

  // ---- building a definition. `keyPath` is the property that is set, `from` the key path of its value.

  void setObjectClass(Class& objectClass);
  void setKeyPathFromKeyPath(const String& keyPath, const String& from);
  void setKeyPathFromKeyPathTransformBlock(const String& keyPath, const String& from, const QWCallbackBlock& transform);
  void setKeyPathFromKeyPathTransformTargetAction(const String& keyPath, const String& from, const Object& target,
                                                  Selector action);
  void setKeyPathFromKeyPathDefaultValue(const String& keyPath, const String& from, const Object& defaultValue);
  void setKeyPathFromKeyPathDefaultValueTransformBlock(const String& keyPath, const String& from,
                                                       const Object& defaultValue, const QWCallbackBlock& transform);
  void setKeyPathFromKeyPathDefaultValueTransformTargetAction(const String& keyPath, const String& from,
                                                              const Object& defaultValue, const Object& target,
                                                              Selector action);
  void setKeyPathFromKeyPathOptional(const String& keyPath, const String& from, bool optional);
  void setKeyPathFromKeyPathOptionalTransformBlock(const String& keyPath, const String& from, bool optional,
                                                   const QWCallbackBlock& transform);
  void setKeyPathFromKeyPathOptionalTransformTargetAction(const String& keyPath, const String& from, bool optional,
                                                          const Object& target, Selector action);
  void setKeyPathFromKeyPathObjectClassWithMappingsContextIdentifier(const String& keyPath, const String& from,
                                                                     Class& objectClass, const String& identifier);
  void setKeyPathFromKeyPathOptionalObjectClassWithMappingsContextIdentifier(const String& keyPath, const String& from,
                                                                             bool optional, Class& objectClass,
                                                                             const String& identifier);
  void setKeyPathFromKeyPathWithMappingsContextIdentifier(const String& keyPath, const String& from,
                                                          const String& identifier);
  void setKeyPathFromKeyPathOptionalWithMappingsContextIdentifier(const String& keyPath, const String& from,
                                                                  bool optional, const String& identifier);

 private:
  using Options = std::initializer_list<std::pair<Object, Object>>;
  void setMappingEntry(const String& keyPath, const String& from, Options options);
};
