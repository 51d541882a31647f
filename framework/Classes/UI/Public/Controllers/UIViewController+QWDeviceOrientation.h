// Before the device turns, the root controller of each window announces it: "orientation" and "duration" are in the
// user info.
#pragma once

inline constexpr char QWUIDeviceOrientationWillChangeNotification[] = "QWUIDeviceOrientationWillChangeNotification";
