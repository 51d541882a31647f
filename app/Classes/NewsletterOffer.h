// Offers the newsletter once per device.
#pragma once
#include "platform/UIKit/Controllers/UITabBarController.h"

// Call this at the start. The offer appears after the screen has been idle for three seconds: nothing covers it, the
// network activity indicator is off, and the viewer isn't typing. If the viewer accepts, the newsletter's form opens in
// the settings.
void offerNewsletter(const Ref<UITabBarController>& tabs);
