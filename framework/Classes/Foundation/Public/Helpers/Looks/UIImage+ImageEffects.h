// Creates blurred and tinted copies of an image, for example as the background of a dialog.
#pragma once
#include "platform/Graphics/UIImage.h"

Ref<UIImage> applyLightEffect(const Ref<UIImage>& image);
Ref<UIImage> applyExtraLightEffect(const Ref<UIImage>& image);
Ref<UIImage> applyDarkEffect(const Ref<UIImage>& image);
Ref<UIImage> applyTintEffectWithColor(const Ref<UIImage>& image, const Ref<UIColor>& color);

// `radius` is in points. `saturation` is only applied if the image is blurred. `mask` selects where the blurred image
// covers the sharp one. Logs an error and returns null if the image or the mask has no pixels.
Ref<UIImage> applyBlurWithRadiusTintColorSaturationDeltaFactorMaskImage(const Ref<UIImage>& image, double radius,
                                                                        const Ref<UIColor>& tint, double saturation,
                                                                        const Ref<UIImage>& mask);
