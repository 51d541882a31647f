// Copies of an image in another size or shape. They are upright, whatever the orientation of the image was.
#pragma once
#include "platform/Graphics/UIImage.h"

// In pixels: stretched to the size; or, cropped, scaled until the size is filled, with what sticks out cut off evenly.
Ref<UIImage> imageThatFitsCrop(const Ref<UIImage>& image, CGSize size, bool crop);
Ref<UIImage> scaleImageToFitSize(const Ref<UIImage>& image, CGSize size);
Ref<UIImage> imageFittedIntoSize(const Ref<UIImage>& image, CGSize size);  // the whole image, with room around it
// The size is that of the bitmap: an image that is shown sideways gives one with width and height exchanged.
Ref<UIImage> scaleRotateAndCropImageToFitSize(const Ref<UIImage>& image, CGSize size);

// With rounded corners, and a line of one point around it unless there is no colour or the clear one.
Ref<UIImage> imageByAddingBorderWithColorCornerRadius(const Ref<UIImage>& image, const Ref<UIColor>& color,
                                                      CGFloat radius);
Ref<UIImage> imageInRect(const Ref<UIImage>& image, CGRect rect);  // a part, given in points of the screen
Ref<UIImage> imageWithColorSize(const Ref<UIColor>& color, CGSize size);

void QWCGAddRoundedRectToPath(const CGContextRef& context, CGRect rect, CGFloat radius);
