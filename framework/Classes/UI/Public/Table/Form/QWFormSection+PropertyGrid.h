// Sections with a row for each property of an object that can be edited.
//
//   sectionWithObjectPropertiesHeaderTitle(settings, arrayOf("language", "quality"), "Films")
//   sectionWithObjectPropertyFilterHeaderTitle(view, "color", "Colours")   // all whose name contains it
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
