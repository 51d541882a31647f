// Builds the names of the operations that a class may implement for one of its properties, such as `setTitle:` for
// `title`.
#pragma once
#include "platform/Runtime/Values/Values.h"

// Joins the three strings and capitalizes `text`: ("title", "set", ":") returns "setTitle:".
std::string concatenateAndUpperCaseFirstCharPrefixSuffix(Key text, Key prefix, Key suffix);

Selector selectorForPropertyPrefixSuffix(Key property, Key prefix, Key suffix);
Selector selectorForPropertySuffix(Key property, Key suffix);  // doesn't capitalize the property's name

inline Selector propertyExtendedAttributesSelectorForProperty(Key property) {
  return Selector(operationFor(property, PropertyHook::ExtendedAttributes));
}
inline Selector insertSelectorForProperty(Key property) {
  return selectorForPropertyPrefixSuffix(property, "insert", "Objects:atIndexes:");
}
inline Selector removeSelectorForProperty(Key property) {
  return selectorForPropertyPrefixSuffix(property, "remove", "ObjectsAtIndexes:");
}
inline Selector removeAllSelectorForProperty(Key property) {
  return selectorForPropertyPrefixSuffix(property, "removeAll", "Objects");
}
inline Selector setSelectorForProperty(Key property) { return selectorForPropertyPrefixSuffix(property, "set", ":"); }
inline Selector insertorForProperty(Key property) {
  return selectorForPropertyPrefixSuffix(property, "add", "Object:");
}
inline Selector keyValueInsertorForProperty(Key property) {
  return selectorForPropertyPrefixSuffix(property, "add", "Object:forKey:");
}
inline Selector typeCheckSelectorForProperty(Key property) {
  return selectorForPropertyPrefixSuffix(property, "is", "CompatibleWith:");
}
