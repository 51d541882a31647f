#include "platform/Graphics/UIImage.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImageReader>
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

// How a file says that its picture is to be turned.
static constexpr std::pair<QImageIOHandler::Transformation, UIImageOrientation> turns[] = {
    {QImageIOHandler::TransformationRotate180, UIImageOrientationDown},
    {QImageIOHandler::TransformationRotate270, UIImageOrientationLeft},
    {QImageIOHandler::TransformationRotate90, UIImageOrientationRight},
    {QImageIOHandler::TransformationMirror, UIImageOrientationUpMirrored},
    {QImageIOHandler::TransformationFlip, UIImageOrientationDownMirrored},
    {QImageIOHandler::TransformationFlipAndRotate90, UIImageOrientationLeftMirrored},
    {QImageIOHandler::TransformationMirrorAndRotate90, UIImageOrientationRightMirrored},
};
// Down to where a picture still covers the screen, held its way. A long strip covers it with any number of pixels, so
// there is a limit beside.
static void shrinkToScreen(QImageReader& reader) {
  constexpr double mostScreens = 4;
  auto& device = DeviceProfile::current();
  QSizeF screen(device.nativeWidth, device.nativeHeight), size = reader.size();
  if (size.isEmpty()) return;  // the file doesn't say
  if (size.width() > size.height()) screen.transpose();
  double across = screen.width() / size.width(), down = screen.height() / size.height();
  double factor = std::min(std::max(across, down), std::sqrt(mostScreens * across * down));
  if (factor < 1) reader.setScaledSize((size * factor).toSize().expandedTo({1, 1}));
}
static Ref<UIImage> decoded(QIODevice& from, const String& name, CGFloat scale, bool isForScreen = false) {
  QImageReader reader(&from);
  if (isForScreen) shrinkToScreen(reader);
  auto image = imageOf(reader.read());
  if (!image) {
    NSLog("Could not decode the image %@: %s", name, reader.errorString().toStdString());
    return {};
  }
  auto orientation = UIImageOrientationUp;
  for (auto& [turn, its] : turns)
    if (reader.transformation() == turn) orientation = its;
  return make<UIImage>(image, scale, orientation);
}

static Ref<UIImage> decoded(const Data& data, bool isForScreen) {
  if (!data) return {};
  auto bytes = QByteArray::fromRawData(data->string().data(), qsizetype(data->length()));
  QBuffer buffer(&bytes);
  return decoded(buffer, format("of %lu bytes", data->length()), 1, isForScreen);
}
Ref<UIImage> UIImage::imageWithData(const Data& data) { return decoded(data, false); }
Ref<UIImage> UIImage::imageForScreenWithData(const Data& data) { return decoded(data, true); }

// The file's name with a mark for pictures of two pixels a point.
static String finer(const String& path) {
  auto marked = path->stringByDeletingPathExtension()->stringByAppendingString("@2x");
  return path->pathExtension()->length() ? marked->stringByAppendingPathExtension(path->pathExtension()) : marked;
}
Ref<UIImage> UIImage::imageWithContentsOfFile(const String& path) {
  if (!path) return {};
  bool takeFiner = DeviceProfile::current().scale > 1 && QFileInfo::exists(QString::fromStdString(finer(path)->utf8()));
  auto taken = takeFiner ? finer(path) : path;
  QFile file(QString::fromStdString(taken->utf8()));
  if (!file.exists()) return {};
  return decoded(file, taken, taken->stringByDeletingPathExtension()->hasSuffix("@2x") ? 2 : 1);
}

Ref<UIImage> UIImage::imageNamed(const String& name) {
  return imageNamedInBundleCompatibleWithTraitCollection(name, NSBundle::mainBundle(), nullptr);
}
Ref<UIImage> UIImage::imageNamedInBundleCompatibleWithTraitCollection(const String& name, const Ref<NSBundle>& bundle,
                                                                      std::nullptr_t) {
  if (!name || !name->length() || !bundle) return {};
  String path;
  for (auto& file : {name, name->stringByAppendingPathExtension("png")})
    for (auto& sized : {file, finer(file)})
      if (!path) path = bundle->pathForResourceOfType(sized, nullptr);
  if (!path) return {};

  static auto& known = *new std::map<std::pair<std::string, CGFloat>, Ref<UIImage>>;
  static std::mutex lock;
  std::lock_guard guard(lock);
  auto& image = known[{path->utf8(), DeviceProfile::current().scale}];
  if (!image) image = imageWithContentsOfFile(path);
  return image;
}

Data UIImagePNGRepresentation(const Ref<UIImage>& image) {
  if (!image || !image->CGImage()) return {};
  QByteArray bytes;
  QBuffer buffer(&bytes);
  constexpr int quickly = 80;  // in a third of the usual time, for some more bytes
  pixelsOf(image->upright()->CGImage()).save(&buffer, "PNG", quickly);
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

// From the bitmap's unit square to that of the picture as it is seen.
static constexpr CGAffineTransform shown[] = {{1, 0, 0, 1, 0, 0},  {-1, 0, 0, -1, 1, 1}, {0, -1, 1, 0, 0, 1},
                                              {0, 1, -1, 0, 1, 0}, {-1, 0, 0, 1, 1, 0},  {1, 0, 0, -1, 0, 1},
                                              {0, 1, 1, 0, 0, 0},  {0, -1, -1, 0, 1, 1}};

// Where the parts of one direction begin and end: two caps that keep their size, and between them what is stretched.
using Cuts = std::array<double, 4>;
static Cuts cuts(double from, double length, double first, double last) {
  double fit = std::min(1.0, length / std::max(first + last, 1e-9));
  return {from, from + first * fit, from + length - last * fit, from + length};
}
static void moveToPixels(Cuts& cuts, double scale, double offset) {
  for (auto& c : cuts) c = (nearestPixel(c * scale + offset) - offset) / scale;
}
void drawStretched(QPainter& painter, const QImage& pixels, CGFloat scale, UIEdgeInsets caps, CGRect rect) {
  auto fromX = cuts(0, pixels.width(), caps.left * scale, caps.right * scale);
  auto fromY = cuts(0, pixels.height(), caps.top * scale, caps.bottom * scale);
  auto toX = cuts(rect.origin.x, rect.size.width, caps.left, caps.right);
  auto toY = cuts(rect.origin.y, rect.size.height, caps.top, caps.bottom);
  if (auto t = painter.worldTransform(); t.type() <= QTransform::TxScale) {
    moveToPixels(toX, t.m11(), t.dx());
    moveToPixels(toY, t.m22(), t.dy());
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
                  qt(shown[size_t(orientation_) % 8]) *
                  QTransform(rect.size.width, 0, 0, rect.size.height, rect.origin.x, rect.origin.y);
    paintPixels(context, pixels, toRect);
  }
}
