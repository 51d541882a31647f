// Creates sections with a row for each editable property of an object. The string tables have the label of a row under
// the property's name, such as "quality", and its placeholder under "quality_Placeholder".
//
//   sectionWithObjectPropertiesHeaderTitle(settings, arrayOf("language", "quality"), "Films")
//   sectionWithObjectPropertyFilterHeaderTitle(view, "color", "Colours")   // properties whose names contain "color"
#pragma once
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"

Ref<QWFormSection> sectionWithObjectPropertiesHeaderTitle(const Object& object, const Array& names, const String& title,
                                                          bool hidden = false, bool readOnly = false);
Ref<QWFormSection> sectionWithObjectPropertyFilterHeaderTitle(const Object& object, const String& filter,
                                                              const String& title, bool hidden = false,
                                                              bool readOnly = false);
inline Ref<QWFormSection> sectionWithObjectHeaderTitle(const Object& object, const String& title, bool hidden = false,
                                                       bool readOnly = false) {
  return sectionWithObjectPropertyFilterHeaderTitle(object, {}, title, hidden, readOnly);
}
