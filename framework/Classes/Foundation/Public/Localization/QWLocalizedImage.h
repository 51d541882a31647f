// Finds images that differ by language.
#pragma once
#include "platform/Graphics/UIImage.h"

// Searches the folder of the current language, then the main bundle. Returns null if there is no such image. If the
// screen's scale is 2, only @2x files are found.
Ref<UIImage> QWLocalizedImageNamed(const String& name);
