// Applies styles to objects: each entry that is named like a property sets it, and views in them are styled in turn,
// by the nearest style that fits them.
//
//   applyStyle(item, manager->styleForObjectPropertyName(item, nullptr));
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWStyleDelegate;

inline constexpr Attached<MutableDictionary> appliedStyle{"appliedStyle"};  // nothing: it looks for its style anew
String appliedStylePath(const Object& object);  // the names of the style and of those around it
String appliedStyleDescription(const Object& object);

// Where the styles of what belongs to the object are found: its applied style, unless its class has another answer.
inline constexpr Open<MutableDictionary(NSObject&)> stylesheet{"stylesheet"};

// A view takes the part of the style that is for it; any other object the style itself. Answers what was applied.
MutableDictionary applyStyle(const Object& object, const MutableDictionary& style);
void findAndApplyStyleFromStylesheetPropertyName(const Object& object, const MutableDictionary& style,
                                                 const String& propertyName);

// ---- one pass. It carries the set of all objects that have been styled: each gets its style once.

using AppliedStack = Ref<NSMutableSet>;

// What a class does with a style for one of its objects. False: there was nothing to do.
inline constexpr Open<bool(Class&, const MutableDictionary&, const Object&, const AppliedStack&,
                           const Ref<QWStyleDelegate>&)>
    applyStyleToObjectAppliedStackDelegate{"applyStyle:toObject:appliedStack:delegate:"};

// Sets the properties that the style names, but for the key words that the class reserves.
void applyStyleByIntrospectionToObjectAppliedStackDelegate(Class& c, const MutableDictionary& style,
                                                           const Object& object, const AppliedStack& applied,
                                                           const Ref<QWStyleDelegate>& delegate);
// Sets those that are wanted. The purpose tells apart who wants which.
void applyEntriesToObject(const MutableDictionary& style, const Object& object, const AppliedStack& applied,
                          const Ref<QWStyleDelegate>& delegate, const void* purpose, Passing<bool(Key)> isWanted);
// Sets the properties, then styles the object's views: those in its properties, and its subviews.
void applySubViewsStyleAppliedStackDelegate(const Object& object, const MutableDictionary& style,
                                            const AppliedStack& applied, const Ref<QWStyleDelegate>& delegate);
