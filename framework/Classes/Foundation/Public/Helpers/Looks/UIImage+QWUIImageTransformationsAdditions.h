// Creates copies of an image with another size or shape. Copies are upright, except for those of `imageInRect`.
#pragma once
#include "platform/Graphics/UIImage.h"

// `size` is in pixels. With `crop`, the image keeps its proportions and fills the size, and the parts outside are cut
// off evenly on both sides. Otherwise, it is stretched.
Ref<UIImage> imageThatFitsCrop(const Ref<UIImage>& image, CGSize size, bool crop);
Ref<UIImage> scaleImageToFitSize(const Ref<UIImage>& image, CGSize size);
// Keeps the image's proportions and leaves the rest of the size empty. `size` is in points of the screen.
Ref<UIImage> imageFittedIntoSize(const Ref<UIImage>& image, CGSize size);
// `size` refers to the image's stored bitmap. If the image's orientation is sideways, the result has width and height
// exchanged.
Ref<UIImage> scaleRotateAndCropImageToFitSize(const Ref<UIImage>& image, CGSize size);

// Rounds the corners, and draws a border of one point unless the color is null or clearColor().
Ref<UIImage> imageByAddingBorderWithColorCornerRadius(const Ref<UIImage>& image, const Ref<UIColor>& color,
                                                      CGFloat radius);
// Cuts a part out of the image's stored bitmap and ignores the orientation. `rect` is in points of the screen.
Ref<UIImage> imageInRect(const Ref<UIImage>& image, CGRect rect);
Ref<UIImage> imageWithColorSize(const Ref<UIColor>& color, CGSize size);

void QWCGAddRoundedRectToPath(const CGContextRef& context, CGRect rect, CGFloat radius);
