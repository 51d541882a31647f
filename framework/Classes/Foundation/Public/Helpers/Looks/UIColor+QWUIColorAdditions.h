// Creates colors from integers.
#pragma once
#include "platform/Graphics/UIColor.h"

Ref<UIColor> colorWithRGBValue(uint64_t value);  // 0xRRGGBB
Ref<UIColor> colorWithRedIntGreenIntBlueIntAlphaInt(uint64_t red, uint64_t green, uint64_t blue, uint64_t alpha);
Ref<UIColor> RGBColor(const Ref<UIColor>& color);  // converts gray to red, green and blue
