#include "platform/Graphics/UIImage.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImageReader>
#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSData.h"
#include "platform/Graphics/Qt.h"
#include "platform/Graphics/UIGraphics.h"

IMPLEMENT(UIImage)

void UIImage::init(const CGImageRef& image, CGFloat scale, UIImageOrientation orientation) {
  image_ = image;
  scale_ = scale > 0 ? scale : 1;
  orientation_ = orientation;
}
Ref<UIImage> UIImage::imageWithCGImage(const CGImageRef& image) { return make<UIImage>(image); }
Ref<UIImage> UIImage::imageWithCGImageScaleOrientation(const CGImageRef& image, CGFloat scale,
                                                       UIImageOrientation orientation) {
  return make<UIImage>(image, scale, orientation);
}

// Maps the orientation stored in an image file to ours.
static constexpr std::pair<QImageIOHandler::Transformation, UIImageOrientation> orientations[] = {
    {QImageIOHandler::TransformationRotate180, UIImageOrientationDown},
    {QImageIOHandler::TransformationRotate270, UIImageOrientationLeft},
    {QImageIOHandler::TransformationRotate90, UIImageOrientationRight},
    {QImageIOHandler::TransformationMirror, UIImageOrientationUpMirrored},
    {QImageIOHandler::TransformationFlip, UIImageOrientationDownMirrored},
    {QImageIOHandler::TransformationFlipAndRotate90, UIImageOrientationLeftMirrored},
    {QImageIOHandler::TransformationMirrorAndRotate90, UIImageOrientationRightMirrored},
};
// Reduces the resolution to what covers the screen, with the longer side of the screen along that of the image. A long,
// narrow image would still have a huge number of pixels, so their total is limited, too.
static void shrinkToScreen(QImageReader& reader) {
  constexpr double mostScreens = 4;
  auto& device = DeviceProfile::current();
  QSizeF screen(device.nativeWidth, device.nativeHeight), size = reader.size();
  if (size.isEmpty()) return;  // the size is unknown until the image is decoded
  if (size.width() > size.height()) screen.transpose();
  double across = screen.width() / size.width(), down = screen.height() / size.height();
  double factor = std::min(std::max(across, down), std::sqrt(mostScreens * across * down));
  if (factor < 1) reader.setScaledSize((size * factor).toSize().expandedTo({1, 1}));
}
static Ref<UIImage> decode(QIODevice& from, const String& name, CGFloat scale, bool isForScreen = false) {
  QImageReader reader(&from);
  if (isForScreen) shrinkToScreen(reader);
  auto image = imageOf(reader.read());
  if (!image) {
    NSLog("Could not decode the image %@: %s", name, reader.errorString().toStdString());
    return {};
  }
  auto orientation = UIImageOrientationUp;
  for (auto& [transformation, fileOrientation] : orientations)
    if (reader.transformation() == transformation) orientation = fileOrientation;
  return make<UIImage>(image, scale, orientation);
}

static Ref<UIImage> decode(const Data& data, bool isForScreen) {
  if (!data) return {};
  auto bytes = QByteArray::fromRawData(data->string().data(), qsizetype(data->length()));
  QBuffer buffer(&bytes);
  return decode(buffer, format("of %lu bytes", data->length()), 1, isForScreen);
}
Ref<UIImage> UIImage::imageWithData(const Data& data) { return decode(data, false); }
Ref<UIImage> UIImage::imageForScreenWithData(const Data& data) { return decode(data, true); }

// Returns the name of the file with two pixels per point: "a@2x.png" for "a.png".
static String highResolutionPath(const String& path) {
  auto marked = path->stringByDeletingPathExtension()->stringByAppendingString("@2x");
  return path->pathExtension()->length() ? marked->stringByAppendingPathExtension(path->pathExtension()) : marked;
}
Ref<UIImage> UIImage::imageWithContentsOfFile(const String& path) {
  if (!path) return {};
  bool hasHighResolution =
      DeviceProfile::current().scale > 1 && QFileInfo::exists(QString::fromStdString(highResolutionPath(path)->utf8()));
  auto bestPath = hasHighResolution ? highResolutionPath(path) : path;
  QFile file(QString::fromStdString(bestPath->utf8()));
  if (!file.exists()) return {};
  return decode(file, bestPath, bestPath->stringByDeletingPathExtension()->hasSuffix("@2x") ? 2 : 1);
}

Ref<UIImage> UIImage::imageNamed(const String& name) {
  return imageNamedInBundleCompatibleWithTraitCollection(name, NSBundle::mainBundle(), nullptr);
}
Ref<UIImage> UIImage::imageNamedInBundleCompatibleWithTraitCollection(const String& name, const Ref<NSBundle>& bundle,
                                                                      std::nullptr_t) {
  if (!name || !name->length() || !bundle) return {};
  String path;
  for (auto& file : {name, name->stringByAppendingPathExtension("png")})
    for (auto& candidate : {file, highResolutionPath(file)})
      if (!path) path = bundle->pathForResourceOfType(candidate, nullptr);
  if (!path) return {};

  static auto& images = *new std::map<std::pair<std::string, CGFloat>, Ref<UIImage>>;
  static std::mutex lock;
  std::lock_guard guard(lock);
  auto& image = images[{path->utf8(), DeviceProfile::current().scale}];
  if (!image) image = imageWithContentsOfFile(path);
  return image;
}

Data UIImagePNGRepresentation(const Ref<UIImage>& image) {
  if (!image || !image->CGImage()) return {};
  QByteArray bytes;
  QBuffer buffer(&bytes);
  constexpr int fastCompression = 80;  // takes a third of the usual time and makes slightly larger files
  pixelsOf(image->upright()->CGImage()).save(&buffer, "PNG", fastCompression);
  return make<NSData>(bytes.toStdString());
}

Ref<UIImage> UIImage::stretchableImageWithLeftCapWidthTopCapHeight(int64_t left, int64_t top) const {
  auto image = make<UIImage>(image_, scale_, orientation_);
  image->leftCap_ = left;
  image->topCap_ = top;
  return image;
}

static bool isSideways(UIImageOrientation o) {
  return o % 4 == UIImageOrientationLeft || o % 4 == UIImageOrientationRight;
}

CGSize UIImage::size() const {
  if (!image_) return {};
  CGFloat width = CGFloat(CGImageGetWidth(image_)) / scale_, height = CGFloat(CGImageGetHeight(image_)) / scale_;
  return isSideways(orientation_) ? CGSize{height, width} : CGSize{width, height};
}
CGFloat UIImage::scale() const { return scale_; }
UIImageOrientation UIImage::imageOrientation() const { return orientation_; }
int64_t UIImage::leftCapWidth() const { return leftCap_; }
int64_t UIImage::topCapHeight() const { return topCap_; }
Ref<UIImage> UIImage::upright() const {
  if (orientation_ == UIImageOrientationUp) return const_cast<UIImage*>(this);
  UIGraphicsBeginImageContextWithOptions(size(), false, scale_);
  drawAtPoint({});
  auto turned = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return turned;
}
String UIImage::description() const {
  return format("<UIImage: %p> size %g x %g, scale %g, orientation %d", this, size().width, size().height, scale_,
                orientation_);
}

void UIImage::drawAtPoint(CGPoint point) const { drawInRect({point, size()}); }

// For each orientation, the transform from the bitmap to the image as it is seen. Both are squares with sides of 1.
static constexpr CGAffineTransform orientationTransforms[] = {
    {1, 0, 0, 1, 0, 0},  {-1, 0, 0, -1, 1, 1}, {0, -1, 1, 0, 0, 1}, {0, 1, -1, 0, 1, 0},
    {-1, 0, 0, 1, 1, 0}, {1, 0, 0, -1, 0, 1},  {0, 1, 1, 0, 0, 0},  {0, -1, -1, 0, 1, 1}};

// The boundaries of the three parts along one axis: a cap, the part that is stretched, and another cap.
using Cuts = std::array<double, 4>;
static Cuts cuts(double from, double length, double first, double last) {
  double scale = std::min(1.0, length / std::max(first + last, 1e-9));
  return {from, from + first * scale, from + length - last * scale, from + length};
}
static void snapToPixels(Cuts& cuts, double scale, double offset) {
  for (auto& c : cuts) c = (nearestPixel(c * scale + offset) - offset) / scale;
}
void drawStretched(QPainter& painter, const QImage& pixels, CGFloat scale, UIEdgeInsets caps, CGRect rect) {
  auto fromX = cuts(0, pixels.width(), caps.left * scale, caps.right * scale);
  auto fromY = cuts(0, pixels.height(), caps.top * scale, caps.bottom * scale);
  auto toX = cuts(rect.origin.x, rect.size.width, caps.left, caps.right);
  auto toY = cuts(rect.origin.y, rect.size.height, caps.top, caps.bottom);
  if (auto t = painter.worldTransform(); t.type() <= QTransform::TxScale) {
    snapToPixels(toX, t.m11(), t.dx());
    snapToPixels(toY, t.m22(), t.dy());
  }
  for (size_t y = 0; y < 3; ++y)
    for (size_t x = 0; x < 3; ++x) {
      QRectF from(QPointF(fromX[x], fromY[y]), QPointF(fromX[x + 1], fromY[y + 1]));
      QRectF to(QPointF(toX[x], toY[y]), QPointF(toX[x + 1], toY[y + 1]));
      if (!from.isEmpty() && !to.isEmpty()) painter.drawImage(to, pixels, from);
    }
}

void UIImage::drawInRect(CGRect rect) const {
  auto context = UIGraphicsGetCurrentContext();
  if (!image_ || CGRectIsEmpty(rect)) return;
  auto& pixels = pixelsOf(image_);
  if ((leftCap_ || topCap_) && orientation_ == UIImageOrientationUp) {
    double left = double(leftCap_), right = leftCap_ ? std::max(0.0, size().width - left - 1) : 0;
    double top = double(topCap_), bottom = topCap_ ? std::max(0.0, size().height - top - 1) : 0;
    paint(context, rect, [&](QPainter& p) { drawStretched(p, pixels, scale_, {top, left, bottom, right}, rect); });
  } else {
    auto toRect = QTransform::fromScale(1.0 / pixels.width(), 1.0 / pixels.height()) *
                  qt(orientationTransforms[size_t(orientation_) % 8]) *
                  QTransform(rect.size.width, 0, 0, rect.size.height, rect.origin.x, rect.origin.y);
    paintPixels(context, pixels, toRect);
  }
}
