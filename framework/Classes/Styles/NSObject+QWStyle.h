// Applies styles to objects. Each entry that is named like a property sets that property. Then the views inside the
// object are styled, each with the nearest style that matches it.
//
//   applyStyle(item, manager->styleForObjectPropertyName(item, nullptr));
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWStyleDelegate;

inline constexpr Attached<MutableDictionary> appliedStyle{
    "appliedStyle"};                            // while it is null or empty, the next pass looks for a style again
String appliedStylePath(const Object& object);  // the names of the style and its parents, such as "MyView/button"
String appliedStyleDescription(const Object& object);

// Returns the style that contains the styles for the object's parts, such as its subviews. By default, this is the
// style that was applied to the object.
inline constexpr Open<MutableDictionary(NSObject&)> stylesheet{"stylesheet"};

// Applies a style and returns the one that was applied. For a view, that is the nearest entry that matches the view, in
// `style` or one of its parents, or an empty style if there is none. For other objects, it is `style` itself.
MutableDictionary applyStyle(const Object& object, const MutableDictionary& style);
void findAndApplyStyleFromStylesheetPropertyName(const Object& object, const MutableDictionary& style,
                                                 const String& propertyName);

// ---- one styling pass. `AppliedStack` contains the objects that are already styled, so none is styled twice.

using AppliedStack = Ref<NSMutableSet>;

// Applies a style to an object of the class. Classes can override this operation. Returns false only if the object
// was already styled in this pass.
inline constexpr Open<bool(Class&, const MutableDictionary&, const Object&, const AppliedStack&,
                           const Ref<QWStyleDelegate>&)>
    applyStyleToObjectAppliedStackDelegate{"applyStyle:toObject:appliedStack:delegate:"};

// Sets the properties that the style names, except for the class's reserved key words.
void applyStyleByIntrospectionToObjectAppliedStackDelegate(Class& c, const MutableDictionary& style,
                                                           const Object& object, const AppliedStack& applied,
                                                           const Ref<QWStyleDelegate>& delegate);
// Sets the properties for whose keys `shouldApply` returns true. The selected keys are cached for each class, so
// callers with different conditions must pass different `filterId`s.
void applyEntriesToObject(const MutableDictionary& style, const Object& object, const AppliedStack& applied,
                          const Ref<QWStyleDelegate>& delegate, const void* filterId,
                          FunctionRef<bool(Key)> shouldApply);
// Sets the object's properties from the style, then styles the views in its properties and its subviews.
void applySubViewsStyleAppliedStackDelegate(const Object& object, const MutableDictionary& style,
                                            const AppliedStack& applied, const Ref<QWStyleDelegate>& delegate);
