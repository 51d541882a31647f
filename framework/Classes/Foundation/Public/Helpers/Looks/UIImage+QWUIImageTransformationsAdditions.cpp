#include <algorithm>
#include <cmath>

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/UIKit/Device/UIScreen.h"

Ref<UIImage> imageThatFitsCrop(const Ref<UIImage>& image, CGSize size, bool crop) {
  return crop ? scaleRotateAndCropImageToFitSize(image, size) : scaleImageToFitSize(image, size);
}

static Ref<UIImage> drawNewImage(CGSize size, FunctionRef<void(const CGContextRef&)> draw) {
  UIGraphicsBeginImageContextWithOptions(size, false, 1);
  draw(UIGraphicsGetCurrentContext());
  auto image = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return image;
}

static void checkOrientation(const Ref<UIImage>& image) {
  if (image->imageOrientation() < UIImageOrientationUp || image->imageOrientation() > UIImageOrientationRightMirrored)
    throw NSException(NSInternalInconsistencyException, "Invalid image orientation");
}
Ref<UIImage> scaleImageToFitSize(const Ref<UIImage>& image, CGSize size) {
  if (!image) return {};
  checkOrientation(image);
  return drawNewImage(size, [&](auto&) { image->drawInRect({{}, size}); });
}
Ref<UIImage> imageFittedIntoSize(const Ref<UIImage>& image, CGSize size) {
  auto imageSize = image ? image->size() : CGSize();
  if (!image || size.width < 0 || size.height < 0 || imageSize == size || !imageSize.width || !imageSize.height)
    return image;
  auto scale = std::min(size.width / imageSize.width, size.height / imageSize.height);
  CGSize drawnSize{imageSize.width * scale, imageSize.height * scale};
  UIGraphicsBeginImageContextWithOptions(size, false, 0);
  image->drawInRect({{(size.width - drawnSize.width) / 2, (size.height - drawnSize.height) / 2}, drawnSize});
  auto drawn = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return drawn;
}

Ref<UIImage> scaleRotateAndCropImageToFitSize(const Ref<UIImage>& image, CGSize size) {
  if (!image) return {};
  checkOrientation(image);
  auto imageSize = image->size();
  bool isSideways = image->imageOrientation() % 4 >= UIImageOrientationLeft;
  if (isSideways) std::swap(size.width, size.height);
  CGFloat scale = std::max(size.width / imageSize.width, size.height / imageSize.height);
  CGFloat width = imageSize.width * scale, height = imageSize.height * scale;
  CGRect drawnFrame{{(size.width - width) / 2, (size.height - height) / 2}, {width, height}};
  return drawNewImage(size, [&](auto&) { image->drawInRect(drawnFrame); });
}

Ref<UIImage> imageByAddingBorderWithColorCornerRadius(const Ref<UIImage>& image, const Ref<UIColor>& color,
                                                      CGFloat radius) {
  if (!image) return {};
  CGRect all{{}, {std::trunc(image->size().width), std::trunc(image->size().height)}};
  return drawNewImage(all.size, [&](auto& context) {
    CGContextSaveGState(context);
    QWCGAddRoundedRectToPath(context, all, radius);
    CGContextClip(context);
    image->drawInRect(all);
    CGContextRestoreGState(context);
    if (!color || color == UIColor::clearColor()) return;
    CGContextSetStrokeColorWithColor(context, color->CGColor());
    QWCGAddRoundedRectToPath(context, CGRectInset(all, 0.5, 0.5), radius);
    CGContextStrokePath(context);
  });
}

Ref<UIImage> imageInRect(const Ref<UIImage>& image, CGRect rect) {
  CGFloat s = UIScreen::mainScreen()->scale();
  CGRect pixels{{rect.origin.x * s, rect.origin.y * s}, {rect.size.width * s, rect.size.height * s}};
  auto part = image && image->CGImage() ? CGImageCreateWithImageInRect(image->CGImage(), pixels) : nullptr;
  return part ? make<UIImage>(part, s) : nullptr;
}
Ref<UIImage> imageWithColorSize(const Ref<UIColor>& color, CGSize size) {
  return drawNewImage(size, [&](auto& context) {
    CGContextSetFillColorWithColor(context, color ? color->CGColor() : nullptr);
    CGContextFillRect(context, {{}, size});
  });
}

void QWCGAddRoundedRectToPath(const CGContextRef& context, CGRect rect, CGFloat radius) {
  CGContextBeginPath(context);
  if (radius <= 0) {
    CGContextAddRect(context, rect);
    return;
  }
  CGContextSaveGState(context);
  CGContextTranslateCTM(context, rect.origin.x, rect.origin.y);
  CGContextScaleCTM(context, radius, radius);
  CGFloat width = rect.size.width / radius, height = rect.size.height / radius;
  CGContextMoveToPoint(context, width, height / 2);
  CGContextAddArcToPoint(context, width, height, width / 2, height, 1);
  CGContextAddArcToPoint(context, 0, height, 0, height / 2, 1);
  CGContextAddArcToPoint(context, 0, 0, width / 2, 0, 1);
  CGContextAddArcToPoint(context, width, 0, width, height / 2, 1);
  CGContextClosePath(context);
  CGContextRestoreGState(context);
}
