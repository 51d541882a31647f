// Contexts that draw into a bitmap of their own.
#pragma once
#include "platform/Graphics/CGContext.h"

// Creates a context with cleared pixels, in which y grows upwards. Returns null if a bitmap can't have this size or
// format.
CGContextRef CGBitmapContextCreate(size_t width, size_t height, size_t bitsPerComponent, size_t bytesPerRow,
                                   CGBitmapInfo info);
CGImageRef CGBitmapContextCreateImage(const CGContextRef& context);  // a copy of what has been drawn so far
std::byte* CGBitmapContextGetData(const CGContextRef& context);
size_t CGBitmapContextGetWidth(const CGContextRef& context);
size_t CGBitmapContextGetHeight(const CGContextRef& context);
size_t CGBitmapContextGetBytesPerRow(const CGContextRef& context);
