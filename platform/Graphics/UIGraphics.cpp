#include "platform/Graphics/UIGraphics.h"

#include <cmath>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Graphics/CGBitmapContext.h"
#include "platform/Graphics/ContextState.h"

namespace {
struct Entry {
  CGContextRef context;
  CGFloat scale = 0;  // the scale of the image that is being drawn; 0 if there is no image
};
}  // namespace
static std::vector<Entry>& contextStack() {
  static thread_local std::vector<Entry> entries;
  return entries;
}

CGContextRef UIGraphicsGetCurrentContext() { return contextStack().empty() ? nullptr : contextStack().back().context; }
void UIGraphicsPushContext(const CGContextRef& context) { contextStack().push_back({context}); }
void UIGraphicsPopContext() {
  if (!contextStack().empty()) contextStack().pop_back();
}

void UIGraphicsBeginImageContext(CGSize size) { UIGraphicsBeginImageContextWithOptions(size, false, 1); }
void UIGraphicsBeginImageContextWithOptions(CGSize size, bool opaque, CGFloat scale) {
  if (!(scale > 0)) scale = DeviceProfile::current().scale;
  double width = std::ceil(size.width * scale - 1e-6), height = std::ceil(size.height * scale - 1e-6);
  bool possible = isBitmapSize(width, height);
  QImage pixels(possible ? int(width) : 1, possible ? int(height) : 1,
                opaque ? QImage::Format_RGB32 : QImage::Format_ARGB32_Premultiplied);
  pixels.fill(0);
  auto canvas = std::make_unique<CGContext::Canvas>(std::move(pixels), QTransform::fromScale(scale, scale));
  contextStack().push_back({make<CGContext>(std::move(canvas)), possible ? scale : 0});
}
Ref<UIImage> UIGraphicsGetImageFromCurrentImageContext() {
  if (contextStack().empty() || !contextStack().back().scale) return {};
  auto& top = contextStack().back();
  return make<UIImage>(CGBitmapContextCreateImage(top.context), top.scale);
}
void UIGraphicsEndImageContext() { UIGraphicsPopContext(); }
Ref<UIImage> endImageContext() {
  if (contextStack().empty() || !contextStack().back().scale) return UIGraphicsPopContext(), nullptr;
  auto top = std::move(contextStack().back());
  contextStack().pop_back();
  return make<UIImage>(imageOf(canvasOf(top.context).takePixels()), top.scale);
}

Ref<UIImage> tintedImage(const Ref<UIImage>& image, const Ref<UIColor>& color, CGBlendMode mode) {
  if (!image) return {};
  CGRect frame{{}, image->size()};
  UIGraphicsBeginImageContextWithOptions(frame.size, false, image->scale());
  image->drawInRect(frame);
  CGContextSetBlendMode(UIGraphicsGetCurrentContext(), mode);
  color->setFill();
  CGContextFillRect(UIGraphicsGetCurrentContext(), frame);
  return endImageContext();
}
