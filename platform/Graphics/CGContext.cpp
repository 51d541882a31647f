#include "platform/Graphics/CGContext.h"

#include <algorithm>
#include <cmath>

#include "platform/Graphics/ContextState.h"

IMPLEMENT(CGContext)

using Canvas = CGContext::Canvas;

CGContext::CGContext() = default;
CGContext::~CGContext() = default;
void CGContext::init(std::unique_ptr<Canvas> inside) { canvas_ = std::move(inside); }

void paint(const CGContextRef& context, CGRect bounds, FunctionRef<void(QPainter&)> draw) {
  canvasOf(context).draw(qt(bounds), draw);
}
void paintPixels(const CGContextRef& context, const QImage& pixels, const QTransform& toSpace) {
  canvasOf(context).draw(toSpace.mapRect(QRectF(pixels.rect())),
                         [&](QPainter& p) { drawScaledPixels(p, pixels, toSpace); });
}
CGContextRef contextForPixels(QImage& pixels, CGFloat scale) {
  QImage same(pixels.bits(), pixels.width(), pixels.height(), pixels.bytesPerLine(), pixels.format());
  return make<CGContext>(std::make_unique<Canvas>(std::move(same), QTransform::fromScale(scale, scale)));
}

void CGContextSaveGState(const CGContextRef& context) { canvasOf(context).save(); }
void CGContextRestoreGState(const CGContextRef& context) { canvasOf(context).restore(); }

void CGContextScaleCTM(const CGContextRef& context, CGFloat sx, CGFloat sy) {
  auto& canvas = canvasOf(context);
  canvas.setTransform(QTransform(canvas.state().transform).scale(sx, sy));
}
void CGContextTranslateCTM(const CGContextRef& context, CGFloat tx, CGFloat ty) {
  auto& canvas = canvasOf(context);
  canvas.setTransform(QTransform(canvas.state().transform).translate(tx, ty));
}
void CGContextRotateCTM(const CGContextRef& context, CGFloat angle) {
  auto& canvas = canvasOf(context);
  canvas.setTransform(QTransform(canvas.state().transform).rotateRadians(angle));
}
CGAffineTransform CGContextGetCTM(const CGContextRef& context) { return cg(canvasOf(context).state().transform); }

void CGContextSetFillColorWithColor(const CGContextRef& context, const CGColorRef& color) {
  canvasOf(context).state().fill = {color, colorOf(color)};
}
void CGContextSetStrokeColorWithColor(const CGContextRef& context, const CGColorRef& color) {
  canvasOf(context).state().stroke = {color, colorOf(color)};
}
void CGContextSetLineWidth(const CGContextRef& context, CGFloat width) { canvasOf(context).state().lineWidth = width; }
void CGContextSetLineCap(const CGContextRef& context, CGLineCap cap) {
  constexpr Qt::PenCapStyle caps[] = {Qt::FlatCap, Qt::RoundCap, Qt::SquareCap};
  if (size_t(cap) < std::size(caps)) canvasOf(context).state().cap = caps[cap];
}
void CGContextSetLineJoin(const CGContextRef& context, CGLineJoin join) {
  constexpr Qt::PenJoinStyle joins[] = {Qt::SvgMiterJoin, Qt::RoundJoin, Qt::BevelJoin};
  if (size_t(join) < std::size(joins)) canvasOf(context).state().join = joins[join];
}
void CGContextSetLineDash(const CGContextRef& context, CGFloat phase, std::span<const CGFloat> lengths) {
  auto& state = canvasOf(context).state();
  state.dashPhase = phase;
  state.dashes.assign(lengths.begin(), lengths.end());
}
void CGContextSetAlpha(const CGContextRef& context, CGFloat alpha) {
  auto& canvas = canvasOf(context);
  canvas.state().alpha = std::clamp(alpha, 0.0, 1.0);
  canvas.painter().setOpacity(canvas.state().alpha);
}
void CGContextSetBlendMode(const CGContextRef& context, CGBlendMode mode) {
  constexpr std::pair<CGBlendMode, QPainter::CompositionMode> modes[] = {
      {kCGBlendModeNormal, QPainter::CompositionMode_SourceOver},
      {kCGBlendModeMultiply, QPainter::CompositionMode_Multiply},
      {kCGBlendModeScreen, QPainter::CompositionMode_Screen},
      {kCGBlendModeOverlay, QPainter::CompositionMode_Overlay},
      {kCGBlendModeDarken, QPainter::CompositionMode_Darken},
      {kCGBlendModeLighten, QPainter::CompositionMode_Lighten},
      {kCGBlendModeClear, QPainter::CompositionMode_Clear},
      {kCGBlendModeCopy, QPainter::CompositionMode_Source},
      {kCGBlendModeSourceIn, QPainter::CompositionMode_SourceIn},
      {kCGBlendModeSourceOut, QPainter::CompositionMode_SourceOut},
      {kCGBlendModeSourceAtop, QPainter::CompositionMode_SourceAtop},
      {kCGBlendModeDestinationOver, QPainter::CompositionMode_DestinationOver},
      {kCGBlendModeDestinationIn, QPainter::CompositionMode_DestinationIn},
      {kCGBlendModeDestinationOut, QPainter::CompositionMode_DestinationOut},
  };
  auto& canvas = canvasOf(context);
  for (auto& [ourMode, qtMode] : modes)
    if (ourMode == mode) canvas.painter().setCompositionMode(canvas.state().mode = qtMode);
}
void CGContextSetShadowWithColor(const CGContextRef& context, CGSize offset, CGFloat blur, const CGColorRef& color) {
  canvasOf(context).state().shadow = {offset, blur, colorOf(color)};
}

void CGContextBeginPath(const CGContextRef& context) { canvasOf(context).takePath(); }
void CGContextMoveToPoint(const CGContextRef& context, CGFloat x, CGFloat y) { canvasOf(context).path().moveTo(x, y); }
void CGContextAddLineToPoint(const CGContextRef& context, CGFloat x, CGFloat y) {
  auto& canvas = canvasOf(context);
  canvas.hasPath() ? canvas.path().lineTo(x, y) : canvas.path().moveTo(x, y);
}
void CGContextAddCurveToPoint(const CGContextRef& context, CGFloat x1, CGFloat y1, CGFloat x2, CGFloat y2, CGFloat x,
                              CGFloat y) {
  canvasOf(context).path().cubicTo(x1, y1, x2, y2, x, y);
}

static constexpr double fullCircle = 2 * M_PI;

// Qt measures angles in degrees, and in the opposite direction.
static void addArc(Canvas& canvas, QPointF centre, double radius, double from, double sweep) {
  QRectF circle(centre.x() - radius, centre.y() - radius, 2 * radius, 2 * radius);
  double start = -qRadiansToDegrees(from);
  if (!canvas.hasPath()) canvas.path().arcMoveTo(circle, start);
  canvas.path().arcTo(circle, start, -qRadiansToDegrees(sweep));
}
void CGContextAddArc(const CGContextRef& context, CGFloat x, CGFloat y, CGFloat radius, CGFloat from, CGFloat to,
                     bool clockwise) {
  double sweep = clockwise ? from - to : to - from;
  if (sweep < 0 || sweep > fullCircle) sweep -= fullCircle * std::floor(sweep / fullCircle);
  addArc(canvasOf(context), {x, y}, radius, from, clockwise ? -sweep : sweep);
}
void CGContextAddArcToPoint(const CGContextRef& context, CGFloat x1, CGFloat y1, CGFloat x2, CGFloat y2,
                            CGFloat radius) {
  auto& canvas = canvasOf(context);
  QPointF corner(x1, y1), back = canvas.path().currentPosition() - corner, forward = QPointF(x2, y2) - corner;
  double lengths = std::hypot(back.x(), back.y()) * std::hypot(forward.x(), forward.y());
  double half = lengths ? std::acos(std::clamp(QPointF::dotProduct(back, forward) / lengths, -1.0, 1.0)) / 2 : 0;
  if (radius <= 0 || half < 1e-6 || half > M_PI / 2 - 1e-6) {  // no corner to round
    canvas.path().lineTo(corner);
    return;
  }
  back /= std::hypot(back.x(), back.y());
  forward /= std::hypot(forward.x(), forward.y());
  auto middle = (back + forward) / std::hypot(back.x() + forward.x(), back.y() + forward.y());
  auto centre = middle * (radius / std::sin(half)), from = back * (radius / std::tan(half)) - centre,
       to = forward * (radius / std::tan(half)) - centre;
  double start = std::atan2(from.y(), from.x());
  addArc(canvas, corner + centre, radius, start, std::remainder(std::atan2(to.y(), to.x()) - start, fullCircle));
}
void CGContextAddRect(const CGContextRef& context, CGRect rect) { canvasOf(context).path().addRect(qt(rect)); }
void CGContextAddEllipseInRect(const CGContextRef& context, CGRect rect) {
  canvasOf(context).path().addEllipse(qt(rect));
}
void CGContextClosePath(const CGContextRef& context) { canvasOf(context).path().closeSubpath(); }

void CGContextFillPath(const CGContextRef& context) {
  auto& canvas = canvasOf(context);
  auto path = canvas.takePath();
  canvas.draw(path.boundingRect(), [&](QPainter& p) { p.fillPath(path, canvas.state().fill.brush()); });
}
static void stroke(Canvas& canvas, const QPainterPath& path) {
  double reach = canvas.state().lineWidth * 5;  // pointed corners may stick out that far
  canvas.draw(path.boundingRect().adjusted(-reach, -reach, reach, reach),
              [&](QPainter& p) { p.strokePath(path, canvas.state().pen()); });
}
void CGContextStrokePath(const CGContextRef& context) {
  auto& canvas = canvasOf(context);
  stroke(canvas, canvas.takePath());
}

void CGContextClip(const CGContextRef& context) {
  auto& canvas = canvasOf(context);
  auto path = canvas.takePath();
  canvas.addClip([&](QPainter& p) { p.setClipPath(path, Qt::IntersectClip); });
}
void CGContextClipToRect(const CGContextRef& context, CGRect rect) {
  auto& canvas = canvasOf(context);
  auto visiblePart = canvas.visiblePartOf(rect);
  canvas.addClip([&](QPainter& p) { p.setClipRect(visiblePart, Qt::IntersectClip); });
}
CGRect CGContextGetClipBoundingBox(const CGContextRef& context) {
  auto& canvas = canvasOf(context);
  return cg(canvas.state().transform.inverted().mapRect(canvas.clipBounds()));
}

void CGContextFillRect(const CGContextRef& context, CGRect rect) {
  auto& canvas = canvasOf(context);
  auto& fill = canvas.state().fill;
  auto visiblePart = canvas.visiblePartOf(rect);
  canvas.draw(visiblePart, [&](QPainter& p) {
    if (fill.isPattern())
      p.fillRect(visiblePart, fill.brush());
    else
      p.fillRect(visiblePart, fill.color);
  });
}
void CGContextFillEllipseInRect(const CGContextRef& context, CGRect rect) {
  CGContextBeginPath(context);
  CGContextAddEllipseInRect(context, rect);
  CGContextFillPath(context);
}

// Returns the transform from the pixels of an image, whose rows run down, to a rectangle in which y grows upwards.
static QTransform imageToRect(const QImage& image, CGRect r) {
  double sx = r.size.width / image.width(), sy = r.size.height / image.height();
  return {sx, 0, 0, -sy, r.origin.x, CGRectGetMaxY(r)};
}
void CGContextDrawImage(const CGContextRef& context, CGRect rect, const CGImageRef& image) {
  if (image) paintPixels(context, pixelsOf(image), imageToRect(pixelsOf(image), rect));
}
void CGContextClipToMask(const CGContextRef& context, CGRect rect, const CGImageRef& mask) {
  auto& canvas = canvasOf(context);
  if (!mask) return;
  auto& layer = canvas.openLayer();
  QImage shape = pixelsOf(mask);
  if (!shape.hasAlphaChannel()) {
    QImage opaque(shape.size(), QImage::Format_ARGB32_Premultiplied);
    opaque.fill(Qt::black);
    opaque.setAlphaChannel(shape.convertToFormat(QImage::Format_Grayscale8));
    shape = opaque;
  }
  Layer area(QRect(layer.origin, layer.image.size()));
  area.painter.setTransform(canvas.state().transform);
  drawScaledPixels(area.painter, shape, imageToRect(shape, rect));
  area.painter.end();
  layer.mask = area.image;
}
