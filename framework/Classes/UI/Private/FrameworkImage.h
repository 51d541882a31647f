// Returns an image that the framework needs from the application's bundle. If the bundle doesn't contain it, this is
// logged once.
#pragma once
#include "platform/Graphics/UIImage.h"

Ref<UIImage> frameworkImage(const String& name);
