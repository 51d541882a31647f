// Blurred, tinted copies of an image, such as lie behind a dialogue.
#pragma once
#include "platform/Graphics/UIImage.h"

Ref<UIImage> applyLightEffect(const Ref<UIImage>& image);
Ref<UIImage> applyExtraLightEffect(const Ref<UIImage>& image);
Ref<UIImage> applyDarkEffect(const Ref<UIImage>& image);
Ref<UIImage> applyTintEffectWithColor(const Ref<UIImage>& image, const Ref<UIColor>& color);

// The radius is in points. A saturation factor other than 1 only shows together with a blur; the mask says where the
// blurred image covers the sharp one. Empty, with a log line, for an image or a mask without pixels.
Ref<UIImage> applyBlurWithRadiusTintColorSaturationDeltaFactorMaskImage(const Ref<UIImage>& image, double radius,
                                                                        const Ref<UIColor>& tint, double saturation,
                                                                        const Ref<UIImage>& mask);
