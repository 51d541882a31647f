// A gradient between two or more colours along a line.
#pragma once
#include "platform/Graphics/CGContext.h"

enum CGGradientDrawingOptions : uint32_t {
  kCGGradientDrawsBeforeStartLocation = 1,
  kCGGradientDrawsAfterEndLocation = 2
};

class CGGradient : public NSObject {
  OBJECT(CGGradient, NSObject)
  CGGradient();
  struct Stops;  // defined in Qt.h
  const Stops& stops() const { return *stops_; }
  void init(std::unique_ptr<Stops> stops);

 protected:
  ~CGGradient() override;

 private:
  std::unique_ptr<Stops> stops_;
};
using CGGradientRef = Ref<CGGradient>;

// `colors` are of type UIColor or CGColor. `locations` has a value from 0 to 1 for each colour; without it, they are
// evenly spread.
CGGradientRef CGGradientCreateWithColors(const Array& colors, std::span<const CGFloat> locations = {});
void CGContextDrawLinearGradient(const CGContextRef& context, const CGGradientRef& gradient, CGPoint start, CGPoint end,
                                 uint32_t options);
