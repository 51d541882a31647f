// Views and bar buttons have names, by which layouts, styles and screens find them.
#pragma once
#include "platform/UIKit/Views/UIView.h"

inline constexpr Attached<String, Copy> viewName{"name"};

// The receiver or the first view in it that has the name; what lies in a view comes before its later siblings.
Ref<UIView> viewWithName(const Ref<UIView>& receiver, const String& name);

// Follows names of direct subviews and names of properties, with points between them. Empty when it ends elsewhere than
// at another view.
Ref<UIView> viewWithKeyPath(const Ref<UIView>& receiver, const String& path);
