#include "platform/Graphics/ContextState.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/Graphics/vImage.h"
#include "platform/Runtime/Values/Format.h"

QBrush Paint::brush() const {
  auto image = isPattern() ? source->pattern() : nullptr;
  if (!image || !image->CGImage()) return color;
  QBrush tiles(pixelsOf(image->CGImage()));
  tiles.setTransform(QTransform::fromScale(1 / image->scale(), 1 / image->scale()));
  return tiles;
}

QBrush brushOf(const CGColorRef& color) { return Paint{color, colorOf(color)}.brush(); }

QPen State::pen() const {
  QPen pen(stroke.brush(), lineWidth, Qt::SolidLine, cap, join);
  pen.setMiterLimit(10);
  if (lineWidth > 0 && std::accumulate(dashes.begin(), dashes.end(), 0.0) > 0) {
    QList<qreal> pattern;  // Qt expects an even number of lengths, measured in line widths
    for (size_t i = 0; i < dashes.size() * (1 + dashes.size() % 2); ++i)
      // A dash of length 0 gets a tiny length, so that its caps are still drawn.
      pattern.append(std::max(dashes[i % dashes.size()] / lineWidth, 0.001));
    pen.setDashPattern(pattern);
    pen.setDashOffset(dashPhase / lineWidth);
  }
  return pen;
}

// Sets 72 dots per inch, so that a font of 12 points is 12 points high on the screen.
static QImage& withScreenResolution(QImage& image) {
  image.setDotsPerMeterX(2835);
  image.setDotsPerMeterY(2835);
  return image;
}
static void setRenderHints(QPainter& painter) {
  painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
}
Layer::Layer(QImage pixels) : image(std::move(pixels)), painter(&withScreenResolution(image)) {
  setRenderHints(painter);
}
Layer::Layer(const QRect& area) : image(area.size(), QImage::Format_ARGB32_Premultiplied), origin(area.topLeft()) {
  image.fill(0);
  painter.begin(&withScreenResolution(image));
  setRenderHints(painter);
  painter.setWindow(area);
  painter.setViewport(image.rect());
}

CGContext::Canvas::Canvas(QImage pixels, const QTransform& baseTransform) : baseTransform_(baseTransform), states_(1) {
  layers_.push_back(std::make_unique<Layer>(std::move(pixels)));
  setTransform(baseTransform);
}

void CGContext::Canvas::save() {
  states_.push_back(states_.back());
  state().isPainterSaved = false;
  state().layerCount = 0;
}
void CGContext::Canvas::restore() {
  if (states_.size() == 1) return;
  while (state().layerCount) closeLayer();
  if (state().isPainterSaved) painter().restore();
  states_.pop_back();
  applyStateToPainter();
}
void CGContext::Canvas::applyStateToPainter() {
  auto& p = painter();
  auto& s = state();
  if (p.worldTransform() != s.transform) p.setTransform(s.transform);
  if (p.opacity() != s.alpha) p.setOpacity(s.alpha);
  if (p.compositionMode() != s.mode) p.setCompositionMode(s.mode);
}
void CGContext::Canvas::setTransform(const QTransform& transform) {
  state().transform = transform;
  painter().setTransform(transform);
}

void CGContext::Canvas::addClip(FunctionRef<void(QPainter&)> clip) {
  if (!state().isPainterSaved && states_.size() > 1) {
    painter().save();
    state().isPainterSaved = true;
  }
  clip(painter());
}
QRectF CGContext::Canvas::clipBounds() {
  auto& p = painter();
  QRectF window = p.window();
  return p.hasClipping() ? state().transform.mapRect(p.clipBoundingRect()) & window : window;
}

QRectF CGContext::Canvas::visiblePartOf(CGRect r) {
  constexpr double limit = 1e4;
  if (r.origin.x > -limit && r.origin.y > -limit && CGRectGetMaxX(r) < limit && CGRectGetMaxY(r) < limit) return qt(r);
  auto shown = state().transform.inverted().mapRect(clipBounds()).adjusted(-9, -9, 9, 9);
  return qt(CGRectIntersection(r, cg(shown)));
}

QPainterPath& CGContext::Canvas::path() {
  auto& now = state().transform;
  if (!hasPath_) {
    path_.clear();
    path_.setFillRule(Qt::WindingFill);
    hasPath_ = true;
  } else if (pathTransform_ != now) {
    path_ = (pathTransform_ * now.inverted()).map(path_);
  }
  pathTransform_ = now;
  return path_;
}
QPainterPath CGContext::Canvas::takePath() {
  auto finishedPath = hasPath_ ? path() : QPainterPath();
  hasPath_ = false;
  return finishedPath;
}

void CGContext::Canvas::draw(const QRectF& bounds, FunctionRef<void(QPainter&)> draw) {
  if (state().shadow.color.alpha()) drawShadow(bounds, draw);
  draw(painter());
}

void blur(QImage& image, double radius) {
  if (!(radius > 0)) return;
  QImage other(image.size(), image.format());
  auto buffer = [](QImage& i) {
    return vImage_Buffer{i.bits(), size_t(i.height()), size_t(i.width()), size_t(i.bytesPerLine())};
  };
  blur(buffer(image), buffer(other), radius);
  image.swap(other);
}

void CGContext::Canvas::drawShadow(const QRectF& bounds, FunctionRef<void(QPainter&)> draw) {
  auto& s = state();
  auto offset =
      (baseTransform_.map(QPointF(s.shadow.offset.width, s.shadow.offset.height)) - baseTransform_.map(QPointF()))
          .toPoint();
  double radius = std::min(s.shadow.blur / 2 * std::abs(baseTransform_.m11()), 1000.0);
  int reach = int(std::ceil(radius * 3)) + 1;
  QMargins around(reach, reach, reach, reach);
  auto visible = clipBounds().translated(-offset) + around;
  auto area = ((s.transform.mapRect(bounds) + around) & visible).toAlignedRect();
  if (area.isEmpty()) return;

  Layer shadowLayer(area);
  shadowLayer.painter.setTransform(s.transform);
  draw(shadowLayer.painter);
  shadowLayer.painter.setTransform({});
  shadowLayer.painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
  shadowLayer.painter.fillRect(area, s.shadow.color);
  shadowLayer.painter.end();
  blur(shadowLayer.image, radius);

  auto& p = painter();
  p.setTransform({});
  drawUnscaledPixels(p, area.topLeft() + offset, shadowLayer.image);
  p.setTransform(s.transform);
}

Layer& CGContext::Canvas::openLayer() {
  auto area = clipBounds().toAlignedRect();
  auto layer = std::make_unique<Layer>(QRect(area.topLeft(), area.size().expandedTo({1, 1})));
  // A clip needn't save the painter of the new layer, because this painter ends with the layer.
  layer->wasPainterSaved = std::exchange(state().isPainterSaved, true);
  ++state().layerCount;
  layers_.push_back(std::move(layer));
  applyStateToPainter();
  return *layers_.back();
}

static void compose(const Layer& layer, QPainter& below) {
  QImage shown = layer.image;
  {
    QPainter p(&shown);
    p.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    p.drawImage(0, 0, layer.mask);
  }
  below.setTransform({});
  below.setOpacity(1);
  below.setCompositionMode(QPainter::CompositionMode_SourceOver);
  drawUnscaledPixels(below, layer.origin, shown);
}
void CGContext::Canvas::closeLayer() {
  auto layer = std::move(layers_.back());
  layers_.pop_back();
  --state().layerCount;
  state().isPainterSaved = layer->wasPainterSaved;
  compose(*layer, painter());
  applyStateToPainter();
}
void CGContext::Canvas::flushLayers() {
  for (auto i = layers_.size() - 1; i; --i) {
    compose(*layers_[i], layers_[i - 1]->painter);
    layers_[i]->image.fill(0);
  }
  applyStateToPainter();
}

QImage CGContext::Canvas::takePixels() {
  flushLayers();
  auto drawn = std::exchange(layers_, {});
  drawn.front()->painter.end();
  states_.assign(1, {});
  layers_.push_back(std::make_unique<Layer>(QImage(1, 1, QImage::Format_ARGB32_Premultiplied)));
  return std::move(drawn.front()->image);
}

CGContext::Canvas& canvasOf(const CGContextRef& context) {
  if (context) return context->canvas();
  NSLog("Drawing without a context");
  static thread_local CGContext::Canvas unusedCanvas(QImage(1, 1, QImage::Format_ARGB32_Premultiplied), {});
  return unusedCanvas;
}
