// A bitmap that a test draws into and checks pixel by pixel.
#pragma once
#include <algorithm>

#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Values/Format.h"

// Returns the colour of a pixel as "rrggbbaa". The colour isn't premultiplied by its alpha.
inline std::string pixel(const CGImageRef& image, size_t x, size_t y) {
  auto at = CGImageGetData(image).data() + y * CGImageGetBytesPerRow(image) + x * 4;
  auto byteAt = [&](int i) { return int(at[i]); };
  int alpha =
      CGImageGetBitmapInfo(image) & kCGImageAlphaNoneSkipFirst & ~kCGImageAlphaPremultipliedFirst ? 255 : byteAt(3);
  auto unpremultiplied = [&](int i) { return alpha ? std::min(255, (byteAt(i) * 255 + alpha / 2) / alpha) : 0; };
  return format("%02x%02x%02x%02x", unpremultiplied(2), unpremultiplied(1), unpremultiplied(0), alpha)->utf8();
}

class Canvas {
 public:
  explicit Canvas(CGSize size, bool opaque = false, CGFloat scale = 1) {
    UIGraphicsBeginImageContextWithOptions(size, opaque, scale);
  }
  ~Canvas() { UIGraphicsEndImageContext(); }
  operator CGContextRef() const { return UIGraphicsGetCurrentContext(); }

  Ref<UIImage> image() const { return UIGraphicsGetImageFromCurrentImageContext(); }
  std::string at(size_t x, size_t y) const { return pixel(image()->CGImage(), x, y); }
  std::string pixels() const {  // all pixels, for comparisons
    auto image = this->image()->CGImage();
    auto data = CGImageGetData(image);
    return {reinterpret_cast<const char*>(data.data()), data.size()};
  }
};
