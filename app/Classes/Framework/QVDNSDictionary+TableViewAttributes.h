// What an object table tells the classes of its rows, and the rows, when it asks them something: a dictionary, of which
// each question fills what it needs.
#pragma once
#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Values/Values.h"

inline constexpr char QVDTableViewAttributeBounds[] = "QVDTableViewAttributeBounds";
inline constexpr char QVDTableViewAttributeInterfaceOrientation[] = "QVDTableViewAttributeInterfaceOrientation";
inline constexpr char QVDTableViewAttributePagingEnabled[] = "QVDTableViewAttributePagingEnabled";
inline constexpr char QVDTableViewAttributeOrientation[] = "QVDTableViewAttributeOrientation";
inline constexpr char QVDTableViewAttributeAnimationDuration[] = "QVDTableViewAttributeAnimationDuration";
inline constexpr char QVDTableViewAttributeEditable[] = "QVDTableViewAttributeEditable";
inline constexpr char QVDTableViewAttributeStyle[] = "QVDTableViewAttributeStyle";

CGSize bounds(const Dictionary& params);                 // of the table's screen, or the ones that are asked about
int64_t interfaceOrientation(const Dictionary& params);  // upright unless it says otherwise
bool pagingEnabled(const Dictionary& params);
int64_t tableOrientation(const Dictionary& params);  // 1: it scrolls sideways
double animationDuration(const Dictionary& params);  // of the turn that is under way
bool editable(const Dictionary& params);
Object style(const Dictionary& params);  // for the rows of that class
