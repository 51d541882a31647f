#include "platform/Graphics/CGGradient.h"

#include <algorithm>

#include "platform/Graphics/ContextState.h"
#include "platform/Runtime/Values/NSArray.h"

IMPLEMENT(CGGradient)

CGGradient::CGGradient() = default;
CGGradient::~CGGradient() = default;
void CGGradient::init(std::unique_ptr<Stops> stops) { stops_ = std::move(stops); }

CGGradientRef CGGradientCreateWithColors(const Array& colors, std::span<const CGFloat> locations) {
  auto stops = std::make_unique<CGGradient::Stops>();
  double last = double(colors->count()) - 1;
  for (size_t i = 0; i < colors->count(); ++i) {
    auto color = as<UIColor>(colors[i]);
    double even = last > 0 ? double(i) / last : 0;
    double location = std::clamp(i < locations.size() ? locations[i] : even, 0.0, 1.0);
    // Two colours at the same location make a sharp edge. Qt keeps only one colour for each location, so they are moved
    // slightly apart.
    constexpr double distance = 1e-6;
    stops->stops.append({location * (1 - distance * last) + distance * double(i),
                         colorOf(color ? color->CGColor() : as<CGColor>(colors[i]))});
  }
  return make<CGGradient>(std::move(stops));
}

// Returns the area to paint, in coordinates along the gradient's line. It ends at the start and end points, unless
// `options` extends it beyond them.
static QRectF areaAlongLine(double length, double reach, uint32_t options) {
  double from = options & kCGGradientDrawsBeforeStartLocation ? -reach : 0;
  double to = options & kCGGradientDrawsAfterEndLocation ? reach : length;
  return {from, -reach, to - from, 2 * reach};
}
void CGContextDrawLinearGradient(const CGContextRef& context, const CGGradientRef& gradient, CGPoint start, CGPoint end,
                                 uint32_t options) {
  auto& canvas = canvasOf(context);
  QLineF line(qt(start), qt(end));
  if (!gradient || !line.length()) return;
  QLinearGradient colors(line.p1(), line.p2());
  colors.setStops(gradient->stops().stops);

  auto visible = qt(CGContextGetClipBoundingBox(context));
  double reach = QLineF(line.center(), visible.center()).length() + visible.width() + visible.height() + line.length();
  QTransform along(line.dx() / line.length(), line.dy() / line.length(), -line.dy() / line.length(),
                   line.dx() / line.length(), line.x1(), line.y1());
  auto shape = along.map(QPolygonF(areaAlongLine(line.length(), reach, options)));
  canvas.draw(shape.boundingRect() & visible, [&](QPainter& p) {
    if (line.dx() == 0 || line.dy() == 0)
      p.fillRect(shape.boundingRect() & visible, colors);
    else {
      QPainterPath path;
      path.addPolygon(shape);
      p.fillPath(path, colors);
    }
  });
}
