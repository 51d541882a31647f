// Fills objects from parsed answers, as a mapping definition says. QWMappingContext.h tells how one is written.
//
// Mapping goes on after a failure: what fails is left as it was, and told in the one error that gathers them all. It
// may run on any thread, as long as nobody else has the objects that it fills and no mapping file is loaded meanwhile.
//
// The value counts as an answer from outside: of its own accord it chooses no class but one derived from the declared
// one, and no object by its "uniqueId".
#pragma once
#include "platform/Foundation/NSError.h"

inline constexpr char QWMappingErrorDomain[] = "QWMappingErrorDomain";
enum QWMappingErrorCode : int64_t {
  QWMappingErrorWrongValue = 1,     // no list where one is mapped, no dictionary, or one that is being mapped already
  QWMappingErrorNoClass = 2,        // nobody says of which class the objects are
  QWMappingErrorMissingValue = 3,   // also where a value can't be transformed
  QWMappingErrorWrongProperty = 4,  // there is none, or it holds no list that can be filled
  QWMappingErrorTooManyTransforms = 5,
};

// A new object, of the class that the definition names.
Object objectFromValueWithMappingsReversedError(const Object& value, const Dictionary& mappings, bool reversed,
                                                Ref<NSError>* error);
// Of a given class; empty for none.
Object createObjectOfClassWithObjectWithMappingsReversedError(Class* objectClass, const Object& value,
                                                              const Dictionary& mappings, bool reversed,
                                                              Ref<NSError>* error);
// Fills an object. False when nothing was mapped, or when there is an error.
bool setupWithObjectWithMappingsReversedError(const Object& target, const Object& value, const Dictionary& mappings,
                                              bool reversed, Ref<NSError>* error);
// Fills one property of it.
bool setupPropertyWithKeyPathFromValueKeyPathWithOptionsReversedError(const Object& target, const String& targetKeyPath,
                                                                      const Object& value, const String& keyPath,
                                                                      const Dictionary& options, bool reversed,
                                                                      Ref<NSError>* error);

// ---- shorter forms, and those with the identifier of a definition that was loaded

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
