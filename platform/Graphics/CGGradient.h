// Colours that run into each other along a line.
#pragma once
#include "platform/Graphics/CGContext.h"

enum CGGradientDrawingOptions : uint32_t {
  kCGGradientDrawsBeforeStartLocation = 1,
  kCGGradientDrawsAfterEndLocation = 2
};

class CGGradient : public NSObject {
  OBJECT(CGGradient, NSObject)
  CGGradient();
  struct Stops;  // Qt.h knows them
  const Stops& stops() const { return *stops_; }
  void init(std::unique_ptr<Stops> stops);

 protected:
  ~CGGradient() override;

 private:
  std::unique_ptr<Stops> stops_;
};
using CGGradientRef = Ref<CGGradient>;

// Colours or CGColors, evenly spread unless each has its place from 0 to 1.
CGGradientRef CGGradientCreateWithColors(const Array& colors, std::span<const CGFloat> locations = {});
void CGContextDrawLinearGradient(const CGContextRef& context, const CGGradientRef& gradient, CGPoint start, CGPoint end,
                                 uint32_t options);
