// A bitmap whose pixels never change.
#pragma once
#include <cstddef>
#include <memory>
#include <span>

#include "platform/Graphics/CGGeometry.h"
#include "platform/Runtime/Runtime.h"

// The order of the bytes in a pixel. CGImage.cpp lists the four layouts that bitmaps support.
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
  struct Pixels;  // defined in Qt.h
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
std::span<const std::byte> CGImageGetData(const CGImageRef& image);  // valid as long as the image exists

// Returns a copy of the pixels inside `rect`, or null if `rect` lies outside of the image. y grows downwards.
CGImageRef CGImageCreateWithImageInRect(const CGImageRef& image, CGRect rect);
