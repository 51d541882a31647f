// Contexts that draw into a bitmap of their own.
#pragma once
#include "platform/Graphics/CGContext.h"

// A context over pixels of its own, y running up, first all clear. Empty when no bitmap can have these measures.
CGContextRef CGBitmapContextCreate(size_t width, size_t height, size_t bitsPerComponent, size_t bytesPerRow,
                                   CGBitmapInfo info);
CGImageRef CGBitmapContextCreateImage(const CGContextRef& context);  // what is drawn so far
std::byte* CGBitmapContextGetData(const CGContextRef& context);      // null where the context has no pixels
size_t CGBitmapContextGetWidth(const CGContextRef& context);
size_t CGBitmapContextGetHeight(const CGContextRef& context);
size_t CGBitmapContextGetBytesPerRow(const CGContextRef& context);
