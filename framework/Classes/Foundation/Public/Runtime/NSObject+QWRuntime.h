// Questions that every object and every class answers: its declared properties, its kind, its operations.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptorManager.h"

// ---- declared properties. Descriptors are made once for each class and stay.

// Null when there is no such property. A key path is followed through the object's present values.
QWClassPropertyDescriptor* propertyDescriptorForKeyPath(const Object& object, Key keyPath);
QWClassPropertyDescriptor* propertyDescriptorForClassKey(Class& c, Key name);

// The class's own properties come first, then those of its superclasses, then those described by hand.
const QWClassPropertyDescriptors& allPropertyDescriptorsForClass(Class& c);
const QWClassPropertyDescriptors& allViewsPropertyDescriptorsForClass(Class& c);  // those that hold a view
const Array& allPropertyNamesForClass(Class& c);
inline auto& allPropertyDescriptors(const Object& object) { return allPropertyDescriptorsForClass(object->isa()); }
inline auto& allViewsPropertyDescriptors(const Object& o) { return allViewsPropertyDescriptorsForClass(o->isa()); }
inline auto& allPropertyNames(const Object& object) { return allPropertyNamesForClass(object->isa()); }

inline bool hasPropertyNamed(const Object& object, Key name) { return object->isa().property(name); }

// A class answers it to describe properties that the runtime does not list, as a list of descriptors.
inline constexpr Open<Array(Class&)> additionalClassPropertyDescriptors{"additionalClassPropertyDescriptors"};

// ---- kinds of classes. No class, or a name that no class has, stands for any class.

inline bool isClassExactKindOfClass(const Class* c, const Class* kind) { return !kind || c == kind; }
inline bool isClassKindOfClass(const Class* c, const Class* kind) { return !kind || (c && c->isKindOf(*kind)); }
inline bool isClassExactKindOfClassNamed(const Class* c, Key name) {
  return isClassExactKindOfClass(c, Class::named(name));
}
inline bool isClassKindOfClassNamed(const Class* c, Key name) { return isClassKindOfClass(c, Class::named(name)); }

std::vector<Class*> superClassesForClass(Class& c);  // nearest first
std::vector<Class*> allClassesKindOfClass(const Class* kind);
std::vector<Class*> allClassesWithPrefix(Key prefix);
std::vector<Class*> allClassesConformToProtocol(const Protocol* protocol);

// The operations that the class itself gives its objects; no list when it adds none.
Array allMethodsForClass(Class& c);  // each a value that holds a const Method*
Array allMethodNamesForClass(Class& c);
inline Array allMethods(const Object& object) { return allMethodsForClass(object->isa()); }
