// Describes properties of platform classes in tables.
//
//   describe<UITableView>({{"style", LABELS(UITableViewStyle, UITableViewStylePlain, UITableViewStyleGrouped)}});
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"

struct PropertyAddition {
  const char* property;
  void (*describe)(QWPropertyExtendedAttributes& attributes);
};
bool describe(Class& c, std::initializer_list<PropertyAddition> additions);
template <class T>
bool describe(std::initializer_list<PropertyAddition> additions) {
  return describe(T::theClass(), additions);
}

// Lets files use the names of constants as values of an integer property.
#define LABELS(name, ...) LABELS_OF(name, false, __VA_ARGS__)
#define BIT_LABELS(name, ...) LABELS_OF(name, true, __VA_ARGS__)
#define LABELS_OF(name, bitMask, ...)                                                                \
  [](QWPropertyExtendedAttributes& attributes) {                                                     \
    attributes.setEnumDescriptor(QWEnumDefinitionFunc(#name, bitMask, #__VA_ARGS__, {__VA_ARGS__})); \
  }

// Lets files use the names of string constants as values of a property.
#define TEXT_LABELS(...)                                                       \
  [](QWPropertyExtendedAttributes& attributes) {                               \
    attributes.setValuesAndLabels(valuesByLabel(#__VA_ARGS__, {__VA_ARGS__})); \
  }
Dictionary valuesByLabel(const char* labels, std::initializer_list<const char*> values);

// Declares the class of a property's value if the property's type allows any object. For a list, declares the class of
// its elements.
template <class T>
void holds(QWPropertyExtendedAttributes& attributes) {
  attributes.setContentType(&T::theClass());
}
inline void allowsMultipleLines(QWPropertyExtendedAttributes& attributes) { attributes.setMultiLineEnabled(true); }

// Labels for content modes, which styles use as well.
extern void (*const contentModes)(QWPropertyExtendedAttributes& attributes);
