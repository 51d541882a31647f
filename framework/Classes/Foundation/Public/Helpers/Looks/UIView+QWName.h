// Views and bar buttons have names, by which layouts, styles and screens find them.
#pragma once
#include "platform/UIKit/Views/UIView.h"

inline constexpr Attached<String, Copy> viewName{"name"};

// The receiver or the first view in it that has the name; what lies in a view comes before its later siblings.
Ref<UIView> viewWithName(const Ref<UIView>& receiver, const String& name);

// The same for what a screen can't do without, though a sheet makes it. Where no view of that kind has the name, a line
// of the log says so, and another one takes everything that is meant for it. Nobody ever sees that one.
Ref<UIView> partWithName(const Ref<UIView>& receiver, const String& name, const Class& kind);
template <std::derived_from<UIView> V>
Ref<V> partWithName(const Ref<UIView>& receiver, const String& name) {
  return as<V>(partWithName(receiver, name, V::theClass()));
}
void setPartWithName(const Object& owner, Key property, const Ref<UIView>& receiver, const String& name);

// Follows names of direct subviews and names of properties, with points between them. Empty when it ends elsewhere than
// at another view.
Ref<UIView> viewWithKeyPath(const Ref<UIView>& receiver, const String& path);
