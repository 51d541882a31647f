// Sets the properties of objects from parsed responses, as a mapping definition describes. QWMappingContext.h explains
// the definitions.
//
// Mapping continues after a failure. Properties that fail keep their values, and the first 1000 failures are collected
// in one error. Mapping can run on any thread if no other thread uses the objects or loads a mapping file meanwhile.
//
// The response isn't trusted: it can only choose subclasses of a declared class, and it can't refer to existing objects
// by their "uniqueId".
#pragma once
#include "platform/Foundation/NSError.h"

inline constexpr char QWMappingErrorDomain[] = "QWMappingErrorDomain";
enum QWMappingErrorCode : int64_t {
  QWMappingErrorWrongValue = 1,    // a list or dictionary was expected, or the definition is already mapping this value
  QWMappingErrorNoClass = 2,       // the class of the new objects isn't known
  QWMappingErrorMissingValue = 3,  // also if a value can't be transformed
  QWMappingErrorWrongProperty = 4,  // it doesn't exist, or holds no list that can be changed
  QWMappingErrorTooManyTransforms = 5,
};

// Creates an object of the class that the definition names.
Object objectFromValueWithMappingsReversedError(const Object& value, const Dictionary& mappings, bool reversed,
                                                Ref<NSError>* error);
// Creates an object of the class `objectClass`. Returns null if `objectClass` is null.
Object createObjectOfClassWithObjectWithMappingsReversedError(Class* objectClass, const Object& value,
                                                              const Dictionary& mappings, bool reversed,
                                                              Ref<NSError>* error);
// Maps the value to an existing object. Returns false if there was nothing to map or if there is an error.
bool setupWithObjectWithMappingsReversedError(const Object& target, const Object& value, const Dictionary& mappings,
                                              bool reversed, Ref<NSError>* error);
// Maps one part of the value to one property of the target.
bool setupPropertyWithKeyPathFromValueKeyPathWithOptionsReversedError(const Object& target, const String& targetKeyPath,
                                                                      const Object& value, const String& keyPath,
                                                                      const Dictionary& options, bool reversed,
                                                                      Ref<NSError>* error);

// ---- shorter forms, also with the identifier of a loaded definition

inline Object initWithObjectWithMappingsError(Class& objectClass, const Object& value, const Dictionary& mappings,
                                              Ref<NSError>* error) {
  return createObjectOfClassWithObjectWithMappingsReversedError(&objectClass, value, mappings, false, error);
}
inline bool setupWithObjectWithMappingsError(const Object& target, const Object& value, const Dictionary& mappings,
                                             Ref<NSError>* error) {
  return setupWithObjectWithMappingsReversedError(target, value, mappings, false, error);
}
Object objectFromValueWithMappingsIdentifierReversedError(const Object& value, const String& identifier, bool reversed,
                                                          Ref<NSError>* error);
Object initWithObjectWithMappingsIdentifierError(Class& objectClass, const Object& value, const String& identifier,
                                                 Ref<NSError>* error);
bool setupWithObjectWithMappingsIdentifierError(const Object& target, const Object& value, const String& identifier,
                                                Ref<NSError>* error);
