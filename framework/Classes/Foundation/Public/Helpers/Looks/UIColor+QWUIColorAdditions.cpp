#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+QWUIColorAdditions.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSString.h"

Ref<UIColor> colorWithRGBValue(uint64_t value) {
  return colorWithRedIntGreenIntBlueIntAlphaInt(value >> 16 & 255, value >> 8 & 255, value & 255, 255);
}
Ref<UIColor> colorWithRedIntGreenIntBlueIntAlphaInt(uint64_t red, uint64_t green, uint64_t blue, uint64_t alpha) {
  return UIColor::colorWithRedGreenBlueAlpha(double(red) / 255, double(green) / 255, double(blue) / 255,
                                             double(alpha) / 255);
}
Ref<UIColor> RGBColor(const Ref<UIColor>& color) {
  if (!color) return {};
  auto model = color->CGColor()->colorSpaceModel();
  if (model == kCGColorSpaceModelRGB) return color;
  CGFloat white, alpha;
  if (color->getWhiteAlpha(&white, &alpha)) return UIColor::colorWithRedGreenBlueAlpha(white, white, white, alpha);
  assertionFailure(format("CGColorSpaceModel (%d) not supported.", model)->utf8());
  return {};
}
