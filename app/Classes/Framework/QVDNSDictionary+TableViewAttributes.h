// Reads the parameters that an object table passes to its rows and their classes, for example when it needs the size of
// a row. Some may be missing, for example the duration while the table isn't rotating.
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

CGSize bounds(const Dictionary& params);                 // of the table, or those to compute a size for
int64_t interfaceOrientation(const Dictionary& params);  // portrait by default
bool pagingEnabled(const Dictionary& params);
int64_t tableOrientation(const Dictionary& params);  // 1: the table scrolls horizontally
double animationDuration(const Dictionary& params);  // of the current rotation
bool editable(const Dictionary& params);
Object style(const Dictionary& params);  // the style for rows of this class
