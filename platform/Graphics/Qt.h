// What stands behind fonts, images and contexts, for the sources of platform/ that need the painter itself.
#pragma once
#include <QFont>
#include <QImage>
#include <QPainter>

#include "platform/Graphics/CGGradient.h"
#include "platform/Graphics/UIFont.h"

// Fonts and windows need Qt's application object, off screen where there is no display. It is there once main begins;
// this is for what may be used before.
void createQtApplication();

struct CGImage::Pixels {
  QImage image;
  double zoom = 1;  // how many stand for one of the device's, where a layer has drawn them for a window
};
struct CGGradient::Stops {
  QGradientStops stops;
};

CGImageRef imageOf(QImage image, double zoom = 1);  // empty for an image without pixels
QImage::Format formatOf(CGBitmapInfo info);         // invalid for a layout that bitmaps don't have
inline const QImage& pixelsOf(const CGImageRef& image) { return image->pixels().image; }

QFont fontOf(const UIFont& font);
QColor colorOf(const CGColorRef& color);  // clear for none
QBrush brushOf(const CGColorRef& color);  // its pattern, if it has one

void blur(QImage& pixels, double radius);  // four bytes a pixel

// The pixels of a box whose edges go to the nearest ones. What is thinner keeps the pixel that it begins in.
QRect snapToPixels(const QRectF& box);
double nearestPixel(double edge);

// A context that draws straight onto pixels, y running down. They must outlive it.
CGContextRef contextForPixels(QImage& pixels, CGFloat scale);

// Draws an image; the transform leads from its pixels to the painter's space. Copies of the drawn size are kept for the
// next time.
void drawScaledPixels(QPainter& painter, const QImage& pixels, const QTransform& toSpace);
void drawUnscaledPixels(QPainter& painter, QPoint at, const QImage& pixels);  // in the painter's own pixels
void paintPixels(const CGContextRef& context, const QImage& pixels, const QTransform& toSpace);  // with its shadow
// The caps, in points, keep their size; what lies between them is stretched.
void drawStretched(QPainter& painter, const QImage& pixels, CGFloat scale, UIEdgeInsets caps, CGRect rect);

// Draws with the context's painter, transform, clip, alpha and shadow. The bounds hold all that is drawn. Whoever
// changes the painter's clip, transform or opacity puts them back.
void paint(const CGContextRef& context, CGRect bounds, Passing<void(QPainter&)> draw);

// No bitmap is larger, whatever a file or a caller says.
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
