// Images that differ by language.
#pragma once
#include "platform/Graphics/UIImage.h"

// Looked for in the current language's folder, then in the main bundle. Empty when there is none. On a screen of scale
// 2 only its @2x file counts.
Ref<UIImage> QWLocalizedImageNamed(const String& name);
