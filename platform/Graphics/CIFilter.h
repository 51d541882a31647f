// Image filters, which are created by name and configured by their input keys.
#pragma once
#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/Values/NSDictionary.h"
#include "platform/Runtime/Values/NSString.h"

// Types of filter inputs. Other inputs are numbers, transforms and strings.
class CIImage : public NSObject {
  OBJECT(CIImage, NSObject)
  void init(const CGImageRef& image) { image_ = image; }
  const CGImageRef& CGImage() const { return image_; }

 private:
  CGImageRef image_;
};
class CIColor : public NSObject {
  OBJECT(CIColor, NSObject)
  void init() override { color_ = UIColor::clearColor()->CGColor(); }
  void init(const CGColorRef& color) { color_ = color; }
  const CGColorRef& CGColor() const { return color_; }
  bool isEqual(const Object& other) const override;
  size_t hash() const override { return color_->hash(); }

 private:
  CGColorRef color_;
};
class CIVector : public NSObject {
  OBJECT(CIVector, NSObject)
  void init(std::vector<CGFloat> values) { values_ = std::move(values); }
  size_t count() const { return values_.size(); }
  CGFloat valueAtIndex(size_t index) const { return index < count() ? values_[index] : 0; }
  bool isEqual(const Object& other) const override;
  size_t hash() const override { return count(); }
  String description() const override;

 private:
  std::vector<CGFloat> values_;
};

inline constexpr char kCIAttributeClass[] = "CIAttributeClass";
inline constexpr char kCIAttributeDefault[] = "CIAttributeDefault";

class CIFilter : public NSObject {
  OBJECT(CIFilter, NSObject)
  static Ref<CIFilter> filterWithName(const String& name);  // returns null if there is no such filter

  String name() const;
  void setDefaults();
  // Returns the class name and the default value of each input key. Transforms have the class name "CGAffineTransform".
  Dictionary attributes() const;
  Ref<CIImage> outputImage() const;  // returns null if an input is missing

  // An input only accepts values of its own class. Other values are ignored, with a log line.
  Object valueForKey(Key key) override;
  void setValueForKey(const Object& value, Key key) override;

  struct Kind;

 private:
  const Kind* kind_ = nullptr;
  MutableDictionary inputs_ = make<NSMutableDictionary>();
};
