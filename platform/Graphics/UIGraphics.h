// The stack of contexts that views and images draw into, and images made by drawing. Each thread has its own.
#pragma once
#include "platform/Graphics/UIImage.h"

CGContextRef UIGraphicsGetCurrentContext();  // empty outside of any drawing
void UIGraphicsPushContext(const CGContextRef& context);
void UIGraphicsPopContext();

// A new image to draw, y running down. Scale 0 is the main screen's. A size that no image can have draws nothing.
void UIGraphicsBeginImageContext(CGSize size);
void UIGraphicsBeginImageContextWithOptions(CGSize size, bool opaque, CGFloat scale);
Ref<UIImage> UIGraphicsGetImageFromCurrentImageContext();
void UIGraphicsEndImageContext();
// Both at once: what nobody draws on any more needs no copy.
Ref<UIImage> endImageContext();
