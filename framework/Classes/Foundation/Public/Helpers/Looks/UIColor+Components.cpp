#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+Components.h"
#include "platform/Runtime/Log.h"

CGColorSpaceModel colorSpaceModel(const Ref<UIColor>& color) {
  return color ? color->CGColor()->colorSpaceModel() : kCGColorSpaceModelMonochrome;
}
bool canProvideRGBComponents(const Ref<UIColor>& color) { return colorSpaceModel(color) <= kCGColorSpaceModelRGB; }

static double component(const Ref<UIColor>& color, int index) {
  if (!color) return 0;
  if (!canProvideRGBComponents(color)) assertionFailure("Must be a RGB color to use -red, -green, -blue");
  return CGColorGetComponents(color->CGColor())[colorSpaceModel(color) == kCGColorSpaceModelRGB ? index : 0];
}
double red(const Ref<UIColor>& color) { return component(color, 0); }
double green(const Ref<UIColor>& color) { return component(color, 1); }
double blue(const Ref<UIColor>& color) { return component(color, 2); }
double alpha(const Ref<UIColor>& color) { return color ? CGColorGetAlpha(color->CGColor()) : 0; }
