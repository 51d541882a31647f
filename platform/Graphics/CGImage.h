// A bitmap: pixels that never change once it is made.
#pragma once
#include <cstddef>
#include <memory>
#include <span>

#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Runtime.h"

// How the bytes of a pixel are laid out. The four that bitmaps use here are listed in CGImage.cpp.
enum CGBitmapInfo : uint32_t {
  kCGImageAlphaPremultipliedLast = 1,
  kCGImageAlphaPremultipliedFirst = 2,
  kCGImageAlphaNoneSkipLast = 5,
  kCGImageAlphaNoneSkipFirst = 6,
  kCGBitmapByteOrder32Little = 2 << 12,
  kCGBitmapByteOrder32Big = 4 << 12,
};
constexpr CGBitmapInfo operator|(CGBitmapInfo a, CGBitmapInfo b) { return CGBitmapInfo(uint32_t(a) | uint32_t(b)); }

class CGImage : public NSObject {
  OBJECT(CGImage, NSObject)
  CGImage();
  struct Pixels;  // Qt.h knows them
  const Pixels& pixels() const { return *pixels_; }
  void init(std::unique_ptr<Pixels> pixels);

 protected:
  ~CGImage() override;

 private:
  std::unique_ptr<Pixels> pixels_;
};
using CGImageRef = Ref<CGImage>;

size_t CGImageGetWidth(const CGImageRef& image);
size_t CGImageGetHeight(const CGImageRef& image);
size_t CGImageGetBitsPerComponent(const CGImageRef& image);
size_t CGImageGetBitsPerPixel(const CGImageRef& image);
size_t CGImageGetBytesPerRow(const CGImageRef& image);
CGBitmapInfo CGImageGetBitmapInfo(const CGImageRef& image);
std::span<const std::byte> CGImageGetData(const CGImageRef& image);  // valid as long as the image lives

// The part inside a rectangle of pixels, y down; empty where the two don't meet.
CGImageRef CGImageCreateWithImageInRect(const CGImageRef& image, CGRect rect);
