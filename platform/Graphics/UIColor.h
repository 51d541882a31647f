// Colours: grey, RGB, or an image that is painted as a pattern.
#pragma once
#include <array>

#include "platform/Graphics/CGImage.h"

enum CGColorSpaceModel : int32_t {
  kCGColorSpaceModelMonochrome = 0,
  kCGColorSpaceModelRGB = 1,
  kCGColorSpaceModelPattern = 6
};

// The type of colour that contexts and layers use.
class CGColor : public NSObject {
  OBJECT(CGColor, NSObject)
  void init(CGFloat white, CGFloat alpha);
  void init(CGFloat red, CGFloat green, CGFloat blue, CGFloat alpha);
  void init(const Ref<class UIImage>& pattern);

  CGColorSpaceModel colorSpaceModel() const { return model_; }
  const Ref<UIImage>& pattern() const { return pattern_; }
  std::array<CGFloat, 4> redGreenBlueAlpha() const {  // also converts grey colours
    auto& c = components_;
    return model_ == kCGColorSpaceModelMonochrome ? std::array<CGFloat, 4>{c[0], c[0], c[0], c[1]} : c;
  }

  bool isEqual(const Object& other) const override;
  size_t hash() const override;
  String description() const override;  // "0.7 0.7 0.7 1": red, green, blue and alpha
  Object copy() const override { return self(); }

 private:
  friend const CGFloat* CGColorGetComponents(const Ref<CGColor>&);
  CGColorSpaceModel model_ = kCGColorSpaceModelMonochrome;
  std::array<CGFloat, 4> components_{};
  Ref<UIImage> pattern_;
};
using CGColorRef = Ref<CGColor>;

// Properties of this type are described as pointers to a structure, not as objects.
template <>
struct Boxed<CGColorRef> : BoxedPlain {
  static constexpr char encoding[] = "^{CGColor=}";
  static Object box(const CGColorRef& color) { return color; }
  static bool unbox(const Object& o, CGColorRef& color) {
    color = as<CGColor>(o);
    return color || !o;
  }
};

const CGFloat* CGColorGetComponents(const CGColorRef& color);  // the last component is alpha
size_t CGColorGetNumberOfComponents(const CGColorRef& color);
CGFloat CGColorGetAlpha(const CGColorRef& color);

class UIColor : public NSObject {
  OBJECT(UIColor, NSObject)
  void init() override { color_ = clearColor()->color_; }
  void init(const CGColorRef& color) { color_ = color; }

  static Ref<UIColor> colorWithWhiteAlpha(CGFloat white, CGFloat alpha);
  static Ref<UIColor> colorWithRedGreenBlueAlpha(CGFloat red, CGFloat green, CGFloat blue, CGFloat alpha);
  static Ref<UIColor> colorWithPatternImage(const Ref<UIImage>& image);
  static Ref<UIColor> colorWithCGColor(const CGColorRef& color);
  Ref<UIColor> colorWithAlphaComponent(CGFloat alpha) const;

  // Each of these always returns the same object. They are also registered as class operations, so they can be called
  // by name.
  static Ref<UIColor> blackColor();
  static Ref<UIColor> darkGrayColor();
  static Ref<UIColor> lightGrayColor();
  static Ref<UIColor> whiteColor();
  static Ref<UIColor> grayColor();
  static Ref<UIColor> redColor();
  static Ref<UIColor> greenColor();
  static Ref<UIColor> blueColor();
  static Ref<UIColor> cyanColor();
  static Ref<UIColor> yellowColor();
  static Ref<UIColor> magentaColor();
  static Ref<UIColor> orangeColor();
  static Ref<UIColor> purpleColor();
  static Ref<UIColor> brownColor();
  static Ref<UIColor> clearColor();
  static Ref<UIColor> lightTextColor();
  static Ref<UIColor> darkTextColor();
  static Ref<UIColor> groupTableViewBackgroundColor();

  const CGColorRef& CGColor() const { return color_; }
  // Both functions return false if the colour has no such values. Patterns have neither, and only colours that were
  // created from a white value have one.
  bool getWhiteAlpha(CGFloat* white, CGFloat* alpha) const;
  bool getRedGreenBlueAlpha(CGFloat* red, CGFloat* green, CGFloat* blue, CGFloat* alpha) const;

  void set() const;  // as both the fill and the stroke colour of the current context
  void setFill() const;
  void setStroke() const;

  bool isEqual(const Object& other) const override;
  size_t hash() const override { return color_->hash(); }
  String description() const override { return color_->description(); }
  Object copy() const override { return self(); }

 private:
  CGColorRef color_;
};
