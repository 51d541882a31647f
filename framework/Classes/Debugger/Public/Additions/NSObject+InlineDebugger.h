// The inspector's page of any object: what it is, its style, its classes, and its properties, to be read and changed
// while the application runs.
//
//   auto page = inlineDebuggerForObject(view->isa(), view);
//   page->setTitle("The view");
#pragma once
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"

// Asked of the object's own class: one that has more to tell adds its sections to the page of the class above.
inline constexpr Open<Ref<QWFormTableViewController>(Class&, const Object&)> inlineDebuggerForObject{
    "inlineDebuggerForObject:"};

// What the style says that the object got, and how much of it the object understands.
Ref<QWFormTableViewController> inlineDebuggerForStylesheetWithObject(const MutableDictionary& style,
                                                                     const Object& object);

// ---- for those who add to the pages

Ref<QWFormTableViewController> inlineDebuggerNamed(const String& name);  // an empty one. Sheets address it by its name
void insertBeforeClassHierarchy(const Ref<QWFormTableViewController>& page, const Ref<QWFormSection>& section);
String classNameWithAddress(const Object& object);  // UILabel <0x5581e0>
