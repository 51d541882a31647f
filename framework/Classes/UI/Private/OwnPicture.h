// Pictures that the framework itself shows. They stand in the application's bundle: one that is missing there is named
// once.
#pragma once
#include "platform/Graphics/UIImage.h"

Ref<UIImage> frameworkImage(const String& name);
