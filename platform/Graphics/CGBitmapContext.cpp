#include "platform/Graphics/CGBitmapContext.h"

#include "platform/Graphics/ContextState.h"

CGContextRef CGBitmapContextCreate(size_t width, size_t height, size_t bitsPerComponent, size_t bytesPerRow,
                                   CGBitmapInfo info) {
  auto pixelFormat = formatOf(info);
  if (!bytesPerRow) bytesPerRow = width * 4;
  if (!width || !height || width > maxBitmapSide || height > maxBitmapSide || bitsPerComponent != 8 ||
      bytesPerRow < width * 4 || bytesPerRow % 4 || bytesPerRow > maxBitmapPixels * 4 / height ||
      pixelFormat == QImage::Format_Invalid)
    return {};
  auto bytes = static_cast<uchar*>(std::calloc(height, bytesPerRow));
  if (!bytes) return {};
  QImage pixels(bytes, int(width), int(height), qsizetype(bytesPerRow), pixelFormat, std::free, bytes);
  return make<CGContext>(
      std::make_unique<CGContext::Canvas>(std::move(pixels), QTransform(1, 0, 0, -1, 0, double(height))));
}
CGImageRef CGBitmapContextCreateImage(const CGContextRef& context) {
  auto& canvas = canvasOf(context);
  canvas.flushLayers();
  return imageOf(canvas.pixels().copy());
}
std::byte* CGBitmapContextGetData(const CGContextRef& context) {
  return reinterpret_cast<std::byte*>(canvasOf(context).pixels().bits());
}
size_t CGBitmapContextGetWidth(const CGContextRef& context) { return size_t(canvasOf(context).pixels().width()); }
size_t CGBitmapContextGetHeight(const CGContextRef& context) { return size_t(canvasOf(context).pixels().height()); }
size_t CGBitmapContextGetBytesPerRow(const CGContextRef& context) {
  return size_t(canvasOf(context).pixels().bytesPerLine());
}
