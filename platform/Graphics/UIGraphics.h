// The stack of contexts that views and images are drawn into, and functions that create images by drawing. Each thread
// has its own stack.
#pragma once
#include "platform/Graphics/UIImage.h"

CGContextRef UIGraphicsGetCurrentContext();  // null while nothing is being drawn
void UIGraphicsPushContext(const CGContextRef& context);
void UIGraphicsPopContext();

// Begins a new image, in which y grows downwards. A scale of 0 means that of the main screen. If no image can have this
// size, drawing has no effect.
void UIGraphicsBeginImageContext(CGSize size);
void UIGraphicsBeginImageContextWithOptions(CGSize size, bool opaque, CGFloat scale);
Ref<UIImage> UIGraphicsGetImageFromCurrentImageContext();
void UIGraphicsEndImageContext();
// Returns the image and ends its context. This is faster than the two functions above, because the pixels needn't be
// copied.
Ref<UIImage> endImageContext();

// Returns the image's shape in this colour, or with `kCGBlendModeSourceAtop` the image with the colour over it.
Ref<UIImage> tintedImage(const Ref<UIImage>& image, const Ref<UIColor>& color, CGBlendMode mode = kCGBlendModeSourceIn);
