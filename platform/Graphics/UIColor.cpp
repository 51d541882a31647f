#include "platform/Graphics/UIColor.h"

#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(CGColor)
IMPLEMENT(UIColor)

void CGColor::init(CGFloat white, CGFloat alpha) { components_ = {white, alpha}; }
void CGColor::init(CGFloat red, CGFloat green, CGFloat blue, CGFloat alpha) {
  model_ = kCGColorSpaceModelRGB;
  components_ = {red, green, blue, alpha};
}
void CGColor::init(const Ref<UIImage>& pattern) {
  model_ = kCGColorSpaceModelPattern;
  components_ = {1};
  pattern_ = pattern;
}

bool CGColor::isEqual(const Object& other) const {
  auto color = as<CGColor>(other);
  return color && model_ == color->model_ && components_ == color->components_ && pattern_ == color->pattern_;
}
size_t CGColor::hash() const {
  size_t result = size_t(model_);
  for (auto c : components_) result = result * 31 + std::hash<CGFloat>()(c);
  return result;
}
String CGColor::description() const {
  if (pattern_) return format("pattern %@", pattern_);
  auto c = redGreenBlueAlpha();
  return format("%g %g %g %g", c[0], c[1], c[2], c[3]);
}

size_t CGColorGetNumberOfComponents(const CGColorRef& color) {
  switch (color->colorSpaceModel()) {
    case kCGColorSpaceModelMonochrome: return 2;
    case kCGColorSpaceModelRGB: return 4;
    case kCGColorSpaceModelPattern: return 1;
  }
  return 0;
}
const CGFloat* CGColorGetComponents(const CGColorRef& color) { return color->components_.data(); }
CGFloat CGColorGetAlpha(const CGColorRef& color) {
  return CGColorGetComponents(color)[CGColorGetNumberOfComponents(color) - 1];
}

Ref<UIColor> UIColor::colorWithWhiteAlpha(CGFloat white, CGFloat alpha) {
  return make<UIColor>(make<::CGColor>(white, alpha));
}
Ref<UIColor> UIColor::colorWithRedGreenBlueAlpha(CGFloat red, CGFloat green, CGFloat blue, CGFloat alpha) {
  return make<UIColor>(make<::CGColor>(red, green, blue, alpha));
}
Ref<UIColor> UIColor::colorWithPatternImage(const Ref<UIImage>& image) { return make<UIColor>(make<::CGColor>(image)); }
Ref<UIColor> UIColor::colorWithCGColor(const CGColorRef& color) { return make<UIColor>(color); }
Ref<UIColor> UIColor::colorWithAlphaComponent(CGFloat alpha) const {
  auto c = CGColorGetComponents(color_);
  switch (color_->colorSpaceModel()) {
    case kCGColorSpaceModelMonochrome: return colorWithWhiteAlpha(c[0], alpha);
    case kCGColorSpaceModelRGB: return colorWithRedGreenBlueAlpha(c[0], c[1], c[2], alpha);
    case kCGColorSpaceModelPattern: break;
  }
  return as<UIColor>(self());
}

#define COLORS(color)                                                                                                 \
  color(blackColor, 0, 1) color(darkGrayColor, 1. / 3, 1) color(lightGrayColor, 2. / 3, 1) color(whiteColor, 1, 1)    \
      color(grayColor, 0.5, 1) color(redColor, 1, 0, 0, 1) color(greenColor, 0, 1, 0, 1) color(blueColor, 0, 0, 1, 1) \
          color(cyanColor, 0, 1, 1, 1) color(yellowColor, 1, 1, 0, 1) color(magentaColor, 1, 0, 1, 1)                 \
              color(orangeColor, 1, 0.5, 0, 1) color(purpleColor, 0.5, 0, 0.5, 1) color(brownColor, 0.6, 0.4, 0.2, 1) \
                  color(clearColor, 0, 0) color(lightTextColor, 1, 0.6) color(darkTextColor, 0, 1)                    \
                      color(groupTableViewBackgroundColor, 0.94, 0.94, 0.96, 1)

#define SHARED(name, ...)                                                                      \
  Ref<UIColor> UIColor::name() {                                                               \
    static const auto& color = *new Ref<UIColor>(make<UIColor>(make<::CGColor>(__VA_ARGS__))); \
    return color;                                                                              \
  }
COLORS(SHARED)

#define NAMED(name, ...) classOperation<&UIColor::name>(#name),
static const bool named = UIColor::theClass().extend({COLORS(NAMED)});

bool UIColor::getWhiteAlpha(CGFloat* white, CGFloat* alpha) const {
  if (color_->colorSpaceModel() != kCGColorSpaceModelMonochrome) return false;
  auto c = CGColorGetComponents(color_);
  *white = c[0], *alpha = c[1];
  return true;
}
bool UIColor::getRedGreenBlueAlpha(CGFloat* red, CGFloat* green, CGFloat* blue, CGFloat* alpha) const {
  if (color_->colorSpaceModel() == kCGColorSpaceModelPattern) return false;
  auto c = color_->redGreenBlueAlpha();
  *red = c[0], *green = c[1], *blue = c[2], *alpha = c[3];
  return true;
}

void UIColor::set() const {
  setFill();
  setStroke();
}
void UIColor::setFill() const { CGContextSetFillColorWithColor(UIGraphicsGetCurrentContext(), color_); }
void UIColor::setStroke() const { CGContextSetStrokeColorWithColor(UIGraphicsGetCurrentContext(), color_); }

bool UIColor::isEqual(const Object& other) const {
  auto color = as<UIColor>(other);
  return color && equal(color_, color->color_);
}
