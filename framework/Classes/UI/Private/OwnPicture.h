// Returns an image that the framework itself shows. These images are in the application's bundle. If one is missing
// there, that is logged once.
#pragma once
#include "platform/Graphics/UIImage.h"

Ref<UIImage> frameworkImage(const String& name);
