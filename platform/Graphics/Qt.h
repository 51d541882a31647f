// Conversions between our graphics types and Qt's, and functions that draw with Qt's painter, for sources that use Qt
// directly.
#pragma once
#include <QFont>
#include <QImage>
#include <QPainter>

#include "platform/Graphics/CGGradient.h"
#include "platform/Graphics/UIFont.h"

// Creates Qt's application object, which fonts and windows need. Without a display it works off screen. The object
// always exists once main() has begun, so only code that may run earlier has to call this.
void createQtApplication();

struct CGImage::Pixels {
  QImage image;
  double zoom = 1;  // pixels for each pixel of the device; not 1 if a layer has drawn them for a window of another size
};
struct CGGradient::Stops {
  QGradientStops stops;
};

CGImageRef imageOf(QImage image, double zoom = 1);  // returns null for an image without pixels
QImage::Format formatOf(CGBitmapInfo info);         // invalid for a layout that bitmaps don't support
inline const QImage& pixelsOf(const CGImageRef& image) { return image->pixels().image; }

QFont fontOf(const UIFont& font);
QColor colorOf(const CGColorRef& color);  // transparent if `color` is null
QBrush brushOf(const CGColorRef& color);  // supports patterns

void blur(QImage& pixels, double radius);  // requires four bytes per pixel

// Rounds the edges of a rectangle to whole pixels. A rectangle that would vanish gets the pixel in which it begins.
QRect snapToPixels(const QRectF& box);
double nearestPixel(double edge);

// Returns a context that draws directly into `pixels`, with y growing downwards. `pixels` must outlive it.
CGContextRef contextForPixels(QImage& pixels, CGFloat scale);

// Draws an image. `toSpace` is the transform from its pixels to the painter's coordinates. Scaled copies are cached for
// the next time.
void drawScaledPixels(QPainter& painter, const QImage& pixels, const QTransform& toSpace);
// Draws an image without scaling it. The painter must have no transform.
void drawUnscaledPixels(QPainter& painter, QPoint at, const QImage& pixels);
// Draws an image like drawScaledPixels(), but with the clip, alpha and shadow of a context.
void paintPixels(const CGContextRef& context, const QImage& pixels, const QTransform& toSpace);
// Stretches an image to `rect`, except for its edges: `caps`, in points, keep their size.
void drawStretched(QPainter& painter, const QImage& pixels, CGFloat scale, UIEdgeInsets caps, CGRect rect);

// Calls `draw` with the context's painter, which has its transform, clip and alpha. If the context has a shadow, `draw`
// is called for that first, with another painter. `bounds` must contain everything that is drawn. `draw` has to restore
// the painter's clip, transform and opacity if it changes them.
void paint(const CGContextRef& context, CGRect bounds, FunctionRef<void(QPainter&)> draw);

// The size limits of bitmaps that are drawn into, whatever size a caller requests. Images from files can be larger.
inline constexpr size_t maxBitmapSide = 32767, maxBitmapPixels = 64 << 20;
inline bool isBitmapSize(double width, double height) {
  return width >= 1 && height >= 1 && width <= maxBitmapSide && height <= maxBitmapSide &&
         width * height <= maxBitmapPixels;
}

inline QRectF qt(CGRect r) { return {r.origin.x, r.origin.y, r.size.width, r.size.height}; }
inline QPointF qt(CGPoint p) { return {p.x, p.y}; }
inline QTransform qt(CGAffineTransform t) { return {t.a, t.b, t.c, t.d, t.tx, t.ty}; }
inline CGRect cg(const QRectF& r) { return {{r.x(), r.y()}, {r.width(), r.height()}}; }
inline CGAffineTransform cg(const QTransform& t) { return {t.m11(), t.m12(), t.m21(), t.m22(), t.dx(), t.dy()}; }
