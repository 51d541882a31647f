// Offers the newsletter, once in the application's life on this device.
#pragma once
#include "platform/UIKit/Controllers/UITabBarController.h"

// For the start of the application. The first film comes first: the offer waits until the screen has been at rest for a
// moment, with nothing in front of it, and nobody types. Who accepts finds the form in the settings.
void offerNewsletter(const Ref<UITabBarController>& tabs);
