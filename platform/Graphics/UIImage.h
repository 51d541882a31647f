// A bitmap with a scale and an orientation. Its size is in points.
#pragma once
#include "platform/Graphics/CGContext.h"

class NSBundle;
class NSData;
using Data = Ref<NSData>;

enum UIImageOrientation : int64_t {
  UIImageOrientationUp,
  UIImageOrientationDown,  // rotated by 180°
  UIImageOrientationLeft,  // rotated by 90° counterclockwise
  UIImageOrientationRight,
  UIImageOrientationUpMirrored,  // mirrored horizontally, and then rotated like the ones above
  UIImageOrientationDownMirrored,
  UIImageOrientationLeftMirrored,
  UIImageOrientationRightMirrored
};

class UIImage : public NSObject {
  OBJECT(UIImage, NSObject)
  void init(const CGImageRef& image, CGFloat scale = 1, UIImageOrientation orientation = UIImageOrientationUp);

  // Returns an image from the resources of a bundle, by default the main one. `name` needs no extension for a PNG file.
  // Images are cached, so all callers get the same object.
  static Ref<UIImage> imageNamed(const String& name);
  static Ref<UIImage> imageNamedInBundleCompatibleWithTraitCollection(const String& name, const Ref<NSBundle>& bundle,
                                                                      std::nullptr_t traits);
  // Returns null if there is no such file, or if the image can't be decoded. On a screen with a scale above 1,
  // "a@2x.png" is preferred to "a.png" if it exists.
  static Ref<UIImage> imageWithContentsOfFile(const String& path);
  static Ref<UIImage> imageWithData(const Data& data);
  // For images of unknown size: decodes no more pixels than it takes to cover the screen.
  static Ref<UIImage> imageForScreenWithData(const Data& data);
  static Ref<UIImage> imageWithCGImage(const CGImageRef& image);
  static Ref<UIImage> imageWithCGImageScaleOrientation(const CGImageRef& image, CGFloat scale,
                                                       UIImageOrientation orientation);
  // Returns a copy with `left` and `top` caps: edges that keep their size when the image is drawn larger. Only the one
  // point behind each cap is stretched.
  Ref<UIImage> stretchableImageWithLeftCapWidthTopCapHeight(int64_t left, int64_t top) const;

  READONLY(CGSize, size)
  READONLY(CGFloat, scale)
  READONLY(UIImageOrientation, imageOrientation)
  READONLY(int64_t, leftCapWidth)
  READONLY(int64_t, topCapHeight)
  const CGImageRef& CGImage() const { return image_; }  // may be null
  Ref<UIImage> upright() const;                         // the same image with the orientation applied to its bitmap

  // Draw into the current context.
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

Data UIImagePNGRepresentation(const Ref<UIImage>& image);  // returns null for an image without pixels
