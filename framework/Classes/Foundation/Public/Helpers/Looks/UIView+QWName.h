// Views and bar buttons have names. Layouts, styles and view controllers use them to find a view.
#pragma once
#include "platform/UIKit/Views/UIView.h"

inline constexpr Attached<String, Copy> viewName{"name"};

// Returns the receiver or the first view inside it that has the name. The views inside a subview are searched before
// the next subview.
Ref<UIView> viewWithName(const Ref<UIView>& receiver, const String& name);

// Returns a view that a view controller needs and that a layout file should create. If no view of class `kind` has the
// name, logs this and adds a new one that is never visible, so that the view controller works without it.
Ref<UIView> requiredViewWithName(const Ref<UIView>& receiver, const String& name, const Class& kind);
template <std::derived_from<UIView> V>
Ref<V> requiredViewWithName(const Ref<UIView>& receiver, const String& name) {
  return as<V>(requiredViewWithName(receiver, name, V::theClass()));
}
void setRequiredViewWithName(const Object& owner, Key property, const Ref<UIView>& receiver, const String& name);

// Follows the names of subviews and properties in `path`, which are separated by dots. Returns null if the path doesn't
// lead to another view.
Ref<UIView> viewWithKeyPath(const Ref<UIView>& receiver, const String& path);
