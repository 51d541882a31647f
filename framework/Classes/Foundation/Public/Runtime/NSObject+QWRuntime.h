// Introspection of objects and classes: their declared properties, superclasses and operations.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptorManager.h"

// ---- declared properties
// Descriptors are created once for each class and never destroyed.

// Returns null if there is no such property. A key path such as "director.name" is resolved through the object's
// current values.
QWClassPropertyDescriptor* propertyDescriptorForKeyPath(const Object& object, Key keyPath);
QWClassPropertyDescriptor* propertyDescriptorForClassKey(Class& c, Key name);

// The class's own properties come first, then those of its superclasses, then those that the runtime doesn't list.
const QWClassPropertyDescriptors& allPropertyDescriptorsForClass(Class& c);
const QWClassPropertyDescriptors& allViewsPropertyDescriptorsForClass(Class& c);  // properties that hold a view
const Array& allPropertyNamesForClass(Class& c);
inline auto& allPropertyDescriptors(const Object& object) { return allPropertyDescriptorsForClass(object->isa()); }
inline auto& allViewsPropertyDescriptors(const Object& o) { return allViewsPropertyDescriptorsForClass(o->isa()); }
inline auto& allPropertyNames(const Object& object) { return allPropertyNamesForClass(object->isa()); }

inline bool hasPropertyNamed(const Object& object, Key name) { return object->isa().property(name); }

// A class implements this to describe properties that the runtime doesn't list. It returns a list of
// QWClassPropertyDescriptor.
inline constexpr Open<Array(Class&)> additionalClassPropertyDescriptors{"additionalClassPropertyDescriptors"};

// ---- kinds of classes
// If `kind` is null, or no class has the name `name`, every class matches.

inline bool isClassExactKindOfClass(const Class* c, const Class* kind) { return !kind || c == kind; }
inline bool isClassKindOfClass(const Class* c, const Class* kind) { return !kind || (c && c->isKindOf(*kind)); }
inline bool isClassExactKindOfClassNamed(const Class* c, Key name) {
  return isClassExactKindOfClass(c, Class::named(name));
}
inline bool isClassKindOfClassNamed(const Class* c, Key name) { return isClassKindOfClass(c, Class::named(name)); }

std::vector<Class*> superClassesForClass(Class& c);  // nearest superclass first
std::vector<Class*> allClassesKindOfClass(const Class* kind);
std::vector<Class*> allClassesWithPrefix(Key prefix);
std::vector<Class*> allClassesConformToProtocol(const Protocol* protocol);

// The operations that the class itself defines for its objects, without inherited ones. Null if there are none.
Array allMethodsForClass(Class& c);  // each element is an NSValue that holds a const Method*
Array allMethodNamesForClass(Class& c);
inline Array allMethods(const Object& object) { return allMethodsForClass(object->isa()); }
