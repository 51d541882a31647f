#include "platform/Graphics/CGImage.h"

#include <QCache>
#include <algorithm>
#include <cmath>
#include <mutex>

#include "platform/Graphics/Qt.h"

IMPLEMENT(CGImage)

CGImage::CGImage() = default;
CGImage::~CGImage() = default;
void CGImage::init(std::unique_ptr<Pixels> pixels) { pixels_ = std::move(pixels); }

static constexpr std::pair<QImage::Format, CGBitmapInfo> layouts[] = {
    {QImage::Format_ARGB32_Premultiplied, kCGImageAlphaPremultipliedFirst | kCGBitmapByteOrder32Little},
    {QImage::Format_RGB32, kCGImageAlphaNoneSkipFirst | kCGBitmapByteOrder32Little},
    {QImage::Format_RGBA8888_Premultiplied, kCGImageAlphaPremultipliedLast | kCGBitmapByteOrder32Big},
    {QImage::Format_RGBX8888, kCGImageAlphaNoneSkipLast | kCGBitmapByteOrder32Big},
};

QImage::Format formatOf(CGBitmapInfo info) {
  for (auto& [format, layoutInfo] : layouts)
    if (layoutInfo == info) return format;
  return QImage::Format_Invalid;
}
CGBitmapInfo CGImageGetBitmapInfo(const CGImageRef& image) {
  for (auto& [format, info] : layouts)
    if (format == pixelsOf(image).format()) return info;
  return {};
}

CGImageRef imageOf(QImage image, double zoom) {
  if (image.isNull()) return {};
  auto isSupported = [&](auto& layout) { return layout.first == image.format(); };
  if (std::none_of(std::begin(layouts), std::end(layouts), isSupported))
    image.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
  image.setDevicePixelRatio(1);
  return make<CGImage>(std::make_unique<CGImage::Pixels>(CGImage::Pixels{std::move(image), zoom}));
}

size_t CGImageGetWidth(const CGImageRef& image) { return size_t(pixelsOf(image).width()); }
size_t CGImageGetHeight(const CGImageRef& image) { return size_t(pixelsOf(image).height()); }
size_t CGImageGetBitsPerComponent(const CGImageRef&) { return 8; }
size_t CGImageGetBitsPerPixel(const CGImageRef&) { return 32; }
size_t CGImageGetBytesPerRow(const CGImageRef& image) { return size_t(pixelsOf(image).bytesPerLine()); }
std::span<const std::byte> CGImageGetData(const CGImageRef& image) {
  auto& pixels = pixelsOf(image);
  return {reinterpret_cast<const std::byte*>(pixels.constBits()), size_t(pixels.sizeInBytes())};
}

CGImageRef CGImageCreateWithImageInRect(const CGImageRef& image, CGRect rect) {
  auto& pixels = pixelsOf(image);
  auto part = CGRectIntersection(CGRectIntegral(rect), {{0, 0}, {CGFloat(pixels.width()), CGFloat(pixels.height())}});
  if (CGRectIsEmpty(part)) return {};
  return imageOf(pixels.copy(qt(part).toRect()));
}

namespace {

// The key of a cached copy: the image, and the size and rotation in which it was drawn.
struct CopyKey {
  qint64 image;
  QSize size;
  QTransform rotation;
  bool operator==(const CopyKey&) const = default;
  friend size_t qHash(const CopyKey& key, size_t seed) {
    return qHashMulti(seed, key.image, key.size.width(), key.size.height(), key.rotation.m11(), key.rotation.m12());
  }
};

}  // namespace

// Returns a cached copy of the image, scaled and rotated as it is drawn. Returns a null image while the size changes
// from frame to frame, because a copy would serve for one frame only. An image that is rotated, or shrunk to less than
// half of its size, always gets a copy, otherwise it wouldn't look smooth.
static QImage scaledCopy(const QImage& image, QSize size, const QTransform& rotation) {
  static constexpr int kilobytes = 64 << 10, images = 1000;
  static auto& copies = *new QCache<CopyKey, QImage>(kilobytes);
  static auto& lastSizes = *new QCache<qint64, QSize>(images);
  static std::mutex lock;
  CopyKey key{image.cacheKey(), size, rotation};
  {
    std::lock_guard guard(lock);
    if (auto copy = copies.object(key)) return *copy;
    auto last = lastSizes.object(key.image);
    bool isResizing = last && *last != size;
    lastSizes.insert(key.image, new QSize(size));
    bool staysSmooth = 2 * size.width() >= image.width() && 2 * size.height() >= image.height();
    if (isResizing && staysSmooth && rotation.isIdentity()) return {};
  }
  bool isSideways = rotation.m11() == 0;
  auto copy = image.scaled(isSideways ? size.transposed() : size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  if (!rotation.isIdentity()) copy = copy.transformed(rotation);
  std::lock_guard guard(lock);
  copies.insert(key, new QImage(copy), 1 + copy.sizeInBytes() / 1024);
  return copy;
}

// Rounds to the nearest whole number. Halves are rounded up, even if rounding errors have made them slightly smaller.
double nearestPixel(double edge) { return std::floor(edge + 0.5 + 1e-6); }
static std::pair<int, int> pixelsBetween(double from, double to) {
  constexpr double limit = 1e9;  // fits into an int
  from = std::clamp(from, -limit, limit), to = std::clamp(to, -limit, limit);
  int first = int(nearestPixel(from)), end = int(nearestPixel(to));
  if (first == end && from < to) first = int(std::floor(from)), end = first + 1;
  return {first, end};
}
QRect snapToPixels(const QRectF& box) {
  auto [left, right] = pixelsBetween(box.left(), box.right());
  auto [top, bottom] = pixelsBetween(box.top(), box.bottom());
  return {left, top, right - left, bottom - top};
}

// Returns the rotation and mirroring of a transform without its scale: the elements of its matrix become 1, 0 or -1.
static QTransform rotationOf(const QTransform& t) {
  auto sign = [&](double v) { return std::abs(v) < 1e-9 ? 0.0 : v > 0 ? 1.0 : -1.0; };
  return {sign(t.m11()), sign(t.m12()), sign(t.m21()), sign(t.m22()), 0, 0};
}

// Turns off smoothing, which an unscaled image doesn't need. With this hint, Qt would draw tall images on several
// threads, which takes fifty times as long. All other hints stay as they are, because changing them makes Qt prepare
// the clip again.
void drawUnscaledPixels(QPainter& painter, QPoint at, const QImage& image) {
  constexpr auto smooth = QPainter::SmoothPixmapTransform;
  bool wasSmooth = painter.testRenderHint(smooth);
  painter.setRenderHint(smooth, false);
  painter.drawImage(at, image);
  painter.setRenderHint(smooth, wasSmooth);
}

void drawScaledPixels(QPainter& painter, const QImage& image, const QTransform& toSpace) {
  auto space = painter.worldTransform();
  auto toPixels = toSpace * space;
  auto rotation = rotationOf(toPixels);
  auto frame = toPixels.mapRect(QRectF(image.rect()));
  bool isSlanted = rotation.m11() * rotation.m12() != 0 || rotation.m21() * rotation.m22() != 0;
  bool isTooFar = !(std::abs(frame.x()) + std::abs(frame.y()) + frame.width() + frame.height() < 1e7);
  auto pixels = isTooFar ? QRect() : snapToPixels(frame);
  bool isUnscaled = rotation.isIdentity() && pixels.size() == image.size();
  bool tooLargeForCopy = frame.width() * frame.height() > 4 << 20;
  if (isSlanted || isTooFar || (tooLargeForCopy && !isUnscaled)) {
    painter.setTransform(toPixels);
    painter.drawImage(0, 0, image);
  } else if (!pixels.isEmpty()) {
    painter.setTransform({});
    auto copy = isUnscaled ? image : scaledCopy(image, pixels.size(), rotation);
    copy.isNull() ? painter.drawImage(pixels, image) : drawUnscaledPixels(painter, pixels.topLeft(), copy);
  }
  painter.setTransform(space);
}
