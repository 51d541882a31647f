#include <algorithm>
#include <cmath>
#include <limits>

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+ImageEffects.h"
#include "platform/Graphics/CGBitmapContext.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Graphics/vImage.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/UIKit/Device/UIScreen.h"

static Ref<UIImage> applyBlur(const Ref<UIImage>& image, double radius, const Ref<UIColor>& tint, double saturation) {
  return applyBlurWithRadiusTintColorSaturationDeltaFactorMaskImage(image, radius, tint, saturation, nullptr);
}
Ref<UIImage> applyLightEffect(const Ref<UIImage>& image) {
  return applyBlur(image, 30, UIColor::colorWithWhiteAlpha(1, 0.3), 1.8);
}
Ref<UIImage> applyExtraLightEffect(const Ref<UIImage>& image) {
  return applyBlur(image, 20, UIColor::colorWithWhiteAlpha(0.97, 0.82), 1.8);
}
Ref<UIImage> applyDarkEffect(const Ref<UIImage>& image) {
  return applyBlur(image, 20, UIColor::colorWithWhiteAlpha(0.11, 0.73), 1.8);
}
Ref<UIImage> applyTintEffectWithColor(const Ref<UIImage>& image, const Ref<UIColor>& color) {
  return applyBlur(image, 10, color ? color->colorWithAlphaComponent(0.6) : color, -1);
}

static vImage_Buffer buffer(const CGContextRef& context) {
  return {CGBitmapContextGetData(context), CGBitmapContextGetHeight(context), CGBitmapContextGetWidth(context),
          CGBitmapContextGetBytesPerRow(context)};
}

// Begins an image context with the screen's scale, flipped so that bitmaps are drawn upright.
static CGContextRef beginUprightContext(CGSize size) {
  UIGraphicsBeginImageContextWithOptions(size, false, UIScreen::mainScreen()->scale());
  auto context = UIGraphicsGetCurrentContext();
  CGContextScaleCTM(context, 1, -1);
  CGContextTranslateCTM(context, 0, -size.height);
  return context;
}

static void saturate(const vImage_Buffer& image, double s) {
  const double parts[16] = {0.0722 + 0.9278 * s,
                            0.0722 - 0.0722 * s,
                            0.0722 - 0.0722 * s,
                            0,  //
                            0.7152 - 0.7152 * s,
                            0.7152 + 0.2848 * s,
                            0.7152 - 0.7152 * s,
                            0,  //
                            0.2126 - 0.2126 * s,
                            0.2126 - 0.2126 * s,
                            0.2126 + 0.7873 * s,
                            0,  //
                            0,
                            0,
                            0,
                            1};
  int16_t matrix[16];
  for (int i = 0; i < 16; ++i) matrix[i] = int16_t(std::clamp(std::round(float(parts[i] * 256)), -32768.f, 32767.f));
  vImageMatrixMultiply_ARGB8888(image, image, matrix, 256);
}

static constexpr double epsilon = std::numeric_limits<float>::epsilon();

static CGImageRef effectImage(const Ref<UIImage>& image, double radius, double saturation) {
  auto size = image->size();
  auto input = beginUprightContext(size);
  CGContextDrawImage(input, {{}, size}, image->CGImage());
  auto output = beginUprightContext(size);
  blur(buffer(input), buffer(output), radius * UIScreen::mainScreen()->scale());
  if (std::abs(saturation - 1) > epsilon) saturate(buffer(output), saturation);
  auto effect = endImageContext();
  UIGraphicsEndImageContext();
  return effect ? effect->CGImage() : nullptr;
}

static bool canBlur(const Ref<UIImage>& image, const Ref<UIImage>& mask) {
  auto size = image->size();
  if (image->CGImage() && (size.width < 1 || size.height < 1))
    NSLog("*** error: invalid size: (%.2f x %.2f). Both dimensions must be >= 1: %@", size.width, size.height, image);
  else if (!image->CGImage())
    NSLog("*** error: image must be backed by a CGImage: %@", image);
  else if (mask && !mask->CGImage())
    NSLog("*** error: maskImage must be backed by a CGImage: %@", mask);
  else
    return true;
  return false;
}

Ref<UIImage> applyBlurWithRadiusTintColorSaturationDeltaFactorMaskImage(const Ref<UIImage>& source, double radius,
                                                                        const Ref<UIColor>& tint, double saturation,
                                                                        const Ref<UIImage>& mask) {
  if (!source || !canBlur(source, mask)) return {};
  auto image = source->upright();
  CGRect all{{}, image->size()};
  auto effect = radius > epsilon ? effectImage(image, radius, saturation) : nullptr;

  auto context = beginUprightContext(all.size);
  CGContextDrawImage(context, all, image->CGImage());
  if (effect) {
    CGContextSaveGState(context);
    if (mask) CGContextClipToMask(context, all, mask->CGImage());
    CGContextDrawImage(context, all, effect);
    CGContextRestoreGState(context);
  }
  if (tint) {
    CGContextSetFillColorWithColor(context, tint->CGColor());
    CGContextFillRect(context, all);
  }
  return endImageContext();
}
