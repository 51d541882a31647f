// A picture in points: a bitmap with the scale and the orientation that it is shown with.
#pragma once
#include "platform/Graphics/CGContext.h"

class NSBundle;
class NSData;
using Data = Ref<NSData>;

enum UIImageOrientation : int64_t {
  UIImageOrientationUp,
  UIImageOrientationDown,  // turned by half a turn
  UIImageOrientationLeft,  // turned by a quarter against the clock
  UIImageOrientationRight,
  UIImageOrientationUpMirrored,  // the same, mirrored left to right before they are turned
  UIImageOrientationDownMirrored,
  UIImageOrientationLeftMirrored,
  UIImageOrientationRightMirrored
};

class UIImage : public NSObject {
  OBJECT(UIImage, NSObject)
  void init(const CGImageRef& image, CGFloat scale = 1, UIImageOrientation orientation = UIImageOrientationUp);

  // From a resource of the bundle, or of the main one; a name without a type is that of a PNG. Read once and shared.
  static Ref<UIImage> imageNamed(const String& name);
  static Ref<UIImage> imageNamedInBundleCompatibleWithTraitCollection(const String& name, const Ref<NSBundle>& bundle,
                                                                      std::nullptr_t traits);
  // Empty, with a log line, when it can't be decoded. Of "a.png", a file "a@2x.png" beside it is taken on a screen of
  // scale 2.
  static Ref<UIImage> imageWithContentsOfFile(const String& path);
  static Ref<UIImage> imageWithData(const Data& data);
  // For pictures of unknown size: with no more pixels than it takes to cover the screen.
  static Ref<UIImage> imageForScreenWithData(const Data& data);
  static Ref<UIImage> imageWithCGImage(const CGImageRef& image);
  static Ref<UIImage> imageWithCGImageScaleOrientation(const CGImageRef& image, CGFloat scale,
                                                       UIImageOrientation orientation);
  // Its caps keep their size when it is drawn larger; the one point behind them is stretched.
  Ref<UIImage> stretchableImageWithLeftCapWidthTopCapHeight(int64_t left, int64_t top) const;

  READONLY(CGSize, size)
  READONLY(CGFloat, scale)
  READONLY(UIImageOrientation, imageOrientation)
  READONLY(int64_t, leftCapWidth)
  READONLY(int64_t, topCapHeight)
  const CGImageRef& CGImage() const { return image_; }  // may be empty
  Ref<UIImage> upright() const;                         // the same picture, with a bitmap that isn't turned

  // Into the current context, upright.
  void drawAtPoint(CGPoint point) const;
  void drawInRect(CGRect rect) const;

  String description() const override;
  Object copy() const override { return self(); }

 private:
  CGImageRef image_;
  CGFloat scale_ = 1;
  UIImageOrientation orientation_ = UIImageOrientationUp;
  int64_t leftCap_ = 0, topCap_ = 0;
};

Data UIImagePNGRepresentation(const Ref<UIImage>& image);  // upright; empty for an image without pixels
