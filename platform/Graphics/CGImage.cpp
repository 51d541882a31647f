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
  for (auto& [format, its] : layouts)
    if (its == info) return format;
  return QImage::Format_Invalid;
}
CGBitmapInfo CGImageGetBitmapInfo(const CGImageRef& image) {
  for (auto& [format, info] : layouts)
    if (format == pixelsOf(image).format()) return info;
  return {};
}

CGImageRef imageOf(QImage image, double zoom) {
  if (image.isNull()) return {};
  auto known = [&](auto& layout) { return layout.first == image.format(); };
  if (std::none_of(std::begin(layouts), std::end(layouts), known))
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

// An image in the size, and turned the way, that it was drawn.
struct Drawn {
  qint64 image;
  QSize size;
  QTransform turn;
  bool operator==(const Drawn&) const = default;
  friend size_t qHash(const Drawn& d, size_t seed) {
    return qHashMulti(seed, d.image, d.size.width(), d.size.height(), d.turn.m11(), d.turn.m12());
  }
};

}  // namespace

// Nothing for an image on its way from one size to another: the copy would serve a single frame. One that shrinks
// further than to its half needs it all the same to look smooth.
static QImage drawnCopy(const QImage& image, QSize size, const QTransform& turn) {
  static constexpr int kilobytes = 64 << 10, images = 1000;
  static auto& copies = *new QCache<Drawn, QImage>(kilobytes);
  static auto& lastSizes = *new QCache<qint64, QSize>(images);
  static std::mutex lock;
  Drawn drawn{image.cacheKey(), size, turn};
  {
    std::lock_guard guard(lock);
    if (auto copy = copies.object(drawn)) return *copy;
    auto last = lastSizes.object(drawn.image);
    bool changes = last && *last != size;
    lastSizes.insert(drawn.image, new QSize(size));
    bool staysSmooth = 2 * size.width() >= image.width() && 2 * size.height() >= image.height();
    if (changes && staysSmooth && turn.isIdentity()) return {};
  }
  bool sideways = turn.m11() == 0;
  auto copy = image.scaled(sideways ? size.transposed() : size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  if (!turn.isIdentity()) copy = copy.transformed(turn);
  std::lock_guard guard(lock);
  copies.insert(drawn, new QImage(copy), 1 + copy.sizeInBytes() / 1024);
  return copy;
}

// Halves go up, also those from which a trifle is missing.
double nearestPixel(double edge) { return std::floor(edge + 0.5 + 1e-6); }
static std::pair<int, int> pixelsBetween(double from, double to) {
  constexpr double far = 1e9;  // whole numbers hold it
  from = std::clamp(from, -far, far), to = std::clamp(to, -far, far);
  int first = int(nearestPixel(from)), end = int(nearestPixel(to));
  if (first == end && from < to) first = int(std::floor(from)), end = first + 1;
  return {first, end};
}
QRect snapToPixels(const QRectF& box) {
  auto [left, right] = pixelsBetween(box.left(), box.right());
  auto [top, bottom] = pixelsBetween(box.top(), box.bottom());
  return {left, top, right - left, bottom - top};
}

// By how many quarters an axis was turned and whether it was mirrored: 1, 0 and -1 in place of the scales.
static QTransform turnOf(const QTransform& t) {
  auto sign = [&](double v) { return std::abs(v) < 1e-9 ? 0.0 : v > 0 ? 1.0 : -1.0; };
  return {sign(t.m11()), sign(t.m12()), sign(t.m21()), sign(t.m22()), 0, 0};
}

// There is nothing to smooth. With this hint higher images would be drawn on several threads, which takes fifty times
// as long. The others stay: a change of them prepares the clip anew.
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
  auto turn = turnOf(toPixels);
  auto place = toPixels.mapRect(QRectF(image.rect()));
  bool slanted = turn.m11() * turn.m12() != 0 || turn.m21() * turn.m22() != 0;
  bool far = !(std::abs(place.x()) + std::abs(place.y()) + place.width() + place.height() < 1e7);
  auto whole = far ? QRect() : snapToPixels(place);
  bool asItIs = turn.isIdentity() && whole.size() == image.size();
  bool tooLargeForCopy = place.width() * place.height() > 4 << 20;
  if (slanted || far || (tooLargeForCopy && !asItIs)) {
    painter.setTransform(toPixels);
    painter.drawImage(0, 0, image);
  } else if (!whole.isEmpty()) {
    painter.setTransform({});
    auto copy = asItIs ? image : drawnCopy(image, whole.size(), turn);
    copy.isNull() ? painter.drawImage(whole, image) : drawUnscaledPixels(painter, whole.topLeft(), copy);
  }
  painter.setTransform(space);
}
