// Notifications for all screens of the application.
#pragma once

inline constexpr char kApplicationBecameActiveNotification[] = "kApplicationBecameActiveNotification";
// The user info has the root controller of the previous tab as "FromController".
inline constexpr char kSelectedTabBarChangedNotification[] = "kSelectedTabBarChangedNotification";
inline constexpr char ShowPartners[] = "ShowPartners";            // the channels screen appears
inline constexpr char RemoveBadgeNumber[] = "RemoveBadgeNumber";  // the viewer has logged out
