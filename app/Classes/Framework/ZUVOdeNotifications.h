// What the application tells all its screens.
#pragma once

inline constexpr char kApplicationBecameActiveNotification[] = "kApplicationBecameActiveNotification";
// The root controller of the tab that is being left is "FromController" in the user info.
inline constexpr char kSelectedTabBarChangedNotification[] = "kSelectedTabBarChangedNotification";
inline constexpr char ShowPartners[] = "ShowPartners";            // the channels screen appears
inline constexpr char RemoveBadgeNumber[] = "RemoveBadgeNumber";  // nobody is logged in any more
