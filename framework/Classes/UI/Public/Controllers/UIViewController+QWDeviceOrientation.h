// Posted for the root controller of each window before the interface rotates. The user info contains the new
// "orientation" and the "duration" of the animation.
#pragma once

inline constexpr char QWUIDeviceOrientationWillChangeNotification[] = "QWUIDeviceOrientationWillChangeNotification";
