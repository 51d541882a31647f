// The components of a color, usually from 0 to 1.
#pragma once
#include "platform/Graphics/UIColor.h"

CGColorSpaceModel colorSpaceModel(const Ref<UIColor>& color);
bool canProvideRGBComponents(const Ref<UIColor>& color);  // true for gray colors, too

double red(const Ref<UIColor>& color);
double green(const Ref<UIColor>& color);
double blue(const Ref<UIColor>& color);
double alpha(const Ref<UIColor>& color);
