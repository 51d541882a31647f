// The inspector's page for any object. It shows the object's class, style and properties. Properties can be changed
// while the application runs.
//
//   auto page = inlineDebuggerForObject(view->isa(), view);
//   page->setTitle("The view");
#pragma once
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"

// Called on the object's class. Subclasses can override it to add sections to the page that their base class creates.
inline constexpr Open<Ref<QWFormTableViewController>(Class&, const Object&)> inlineDebuggerForObject{
    "inlineDebuggerForObject:"};

// Creates a page with the style that was applied to the object. It has up to four groups of keys: those that the object
// supports, those that it ignores, templates, and nested styles.
Ref<QWFormTableViewController> inlineDebuggerForStylesheetWithObject(const MutableDictionary& style,
                                                                     const Object& object);

// ---- helpers for other pages

Ref<QWFormTableViewController> inlineDebuggerNamed(const String& name);  // creates an empty page
void insertBeforeClassHierarchy(const Ref<QWFormTableViewController>& page, const Ref<QWFormSection>& section);
String classNameWithAddress(const Object& object);  // for example "UILabel <0x5581e0>"
