#include "platform/CoreAnimation/LayerPainter.h"

#include <QPainterPath>
#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CATransition.h"
#include "platform/Graphics/CIFilter.h"
#include "platform/Runtime/Values/NSArray.h"

LayerPainter::LayerPainter(QPainter& painter, const QRect& visible, bool onScreen)
    : painter_(painter), visibleArea_(visible), onScreen_(onScreen) {
  painter_.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
  painter_.setTransform({});
  painter_.setClipRect(visible);
  painter_.setPen(Qt::NoPen);
}

const CALayer& LayerPainter::layerToDraw(const CALayer& layer) const {
  return onScreen_ ? layer.presentationOrSelf() : layer;
}

// Returns whether upright rectangles stay upright: the transform only moves, scales, or rotates by multiples of 90°.
static bool keepsRectsUpright(const QTransform& space) {
  constexpr double noise = 1e-9;  // the rounding errors of the sines and cosines in a rotation
  return space.type() <= QTransform::TxScale ||
         (space.isAffine() && std::abs(space.m11()) < noise && std::abs(space.m22()) < noise);
}

static double lengthInPixels(const QTransform& space, double length) {
  return length * std::sqrt(std::abs(space.determinant()));
}

// Layers are drawn with their edges on whole pixels. Otherwise two adjacent layers could share a pixel, and the
// background would shine through both. Layers that are scaled on the screen keep their exact edges, because these would
// jump from pixel to pixel one after the other during an animation.
bool LayerPainter::edgesSnapToPixels(const QTransform& space, bool onScreen) {
  return keepsRectsUpright(space) && (!onScreen || std::abs(lengthInPixels(space, 1) - screenScale) < 1e-6);
}

static bool isOnlyMoved(const CALayer& shown, const CALayer& model) {
  auto linear = [](CGAffineTransform t) { return CGAffineTransform{t.a, t.b, t.c, t.d}; };
  return shown.bounds() == model.bounds() && linear(shown.affineTransform()) == linear(model.affineTransform());
}

QTransform LayerPainter::layerToPixels(const CALayer& layer, const QTransform& superspace) {
  auto space = qt(layer.transformToSuperlayer()) * superspace;
  if (!layer.model_ || !isOnlyMoved(layer, *layer.model_) || !edgesSnapToPixels(space, true)) return space;
  // A layer that is only moved by an animation moves by whole pixels, so its contents look the same in each frame.
  auto end = qt(layer.model_->transformToSuperlayer()) * superspace;
  auto distanceToPixel = [](double position) { return nearestPixel(position) - position; };
  return space *
         QTransform::fromTranslate(distanceToPixel(space.dx() - end.dx()), distanceToPixel(space.dy() - end.dy()));
}

// ---- the layer tree

// Returns whether the layer draws a single element, whose opacity can be set directly.
bool LayerPainter::drawsSingleElement(const CALayer& model) const {
  auto& layer = layerToDraw(model);
  bool drawsMore = &layer.isa() != &CALayer::theClass();
  return model.sublayers_.empty() &&
         drawsMore + bool(layer.backgroundColor_) + bool(layer.contents_) + (layer.borderWidth_ > 0) <= 1;
}

void LayerPainter::draw(const CALayer& model, const QTransform& superspace, Part part) {
  auto& layer = layerToDraw(model);
  if (layer.hidden_ || layer.opacity_ <= 0) return;
  if (onScreen_ && !CGRectIntersectsRect(model.screenArea_, cg(visibleArea_))) return;

  auto space = layerToPixels(layer, superspace);
  if (!(std::max(std::abs(space.dx()), std::abs(space.dy())) < 1e9))
    return;  // pixel coordinates that large would overflow an int
  if (layer.castsShadow() && part != Part::OnlySublayers) drawShadow(model, space);
  if (layer.mask_ || (layer.opacity_ < 1 && !drawsSingleElement(model)))
    return drawWithMaskAndOpacity(model, space, part);
  painter_.setOpacity(layer.opacity_);
  drawWithoutEffects(model, space, part);
  painter_.setOpacity(1);
}

bool LayerPainter::coversVisiblePixels(const CALayer& model, const QTransform& superspace) const {
  auto& layer = layerToDraw(model);
  if (!onScreen_ || layer.hidden_ || layer.opacity_ < 1 || layer.mask_ || layer.transition_) return false;
  if (!qt(model.screenArea_).toAlignedRect().contains(visibleArea_)) return false;
  auto space = layerToPixels(layer, superspace);
  auto box = space.mapRect(qt(layer.bounds_));
  if (edgesSnapToPixels(space, true)) box = snapToPixels(box);
  bool isBox = layer.cornerRadius_ <= 0 && keepsRectsUpright(space) && box.contains(visibleArea_);
  auto& color = layer.backgroundColor_;
  if (isBox && color && !color->pattern() && CGColorGetAlpha(color) >= 1) return true;
  return (isBox || !layer.masksToBounds_) && frontmostCoveringSublayer(model, space);
}
bool LayerPainter::liesBehindContents(const CALayer& sublayer, const CALayer& layer) const {
  return layer.contents_ && sublayer.showsBehindContents_;
}
const Ref<CALayer>* LayerPainter::frontmostCoveringSublayer(const CALayer& model, const QTransform& space) const {
  const Ref<CALayer>* frontmost = nullptr;
  for (auto& l : model.sublayers_) {
    if (layerToDraw(*l).zPosition_ != 0) return nullptr;  // sublayers aren't drawn in the order of the list
    if (!liesBehindContents(*l, layerToDraw(model)) && coversVisiblePixels(*l, space)) frontmost = &l;
  }
  return frontmost;
}

void LayerPainter::drawSublayers(const CALayer& model, const QTransform& space, const Ref<CALayer>* from) {
  auto depth = [&](const Ref<CALayer>& l) { return layerToDraw(*l).zPosition_; };
  auto& layers = model.sublayers_;
  auto draw = [&](const CALayer& l) {
    this->draw(l, space, liesBehindContents(l, layerToDraw(model)) ? Part::OnlySublayers : Part::Whole);
  };
  if (from || std::all_of(layers.begin(), layers.end(), [&](auto& l) { return depth(l) == 0; })) {
    for (auto l = from ? from : layers.data(); l != layers.data() + layers.size(); ++l) draw(**l);
    return;
  }
  auto sorted = layers;
  std::stable_sort(sorted.begin(), sorted.end(), [&](auto& a, auto& b) { return depth(a) < depth(b); });
  for (auto& l : sorted) draw(*l);
}

// ---- a single layer

static QPainterPath shapeOf(const CALayer& layer, const QRectF& bounds) {
  double radius = std::min({layer.cornerRadius(), bounds.width() / 2, bounds.height() / 2});
  QPainterPath path;
  path.addRoundedRect(bounds, radius, radius);
  return path;
}

// Clips the drawing to the layer's bounds during the lifetime of this object, if the layer masks to its bounds.
class LayerPainter::Clip {
 public:
  Clip(LayerPainter& on, const CALayer& layer, const QTransform& space)
      : layerPainter_(on), previousArea_(on.visibleArea_), wasClippedToShape_(on.clippedToShape_) {
    if (!layer.masksToBounds_) return;
    auto box = space.mapRect(qt(layer.bounds_));
    bool shaped = layer.cornerRadius_ > 0 || !keepsRectsUpright(space);
    on.visibleArea_ &= shaped ? (box & QRectF(previousArea_)).toAlignedRect() : snapToPixels(box);
    if (!shaped && on.visibleArea_ == previousArea_) return;
    if ((isPainterSaved_ = shaped || wasClippedToShape_)) on.painter_.save();
    if (shaped) {
      on.clippedToShape_ = true;
      on.painter_.setClipPath(shapeOf(layer, on.boundsOnWholePixels(layer)), Qt::IntersectClip);
    } else {
      on.painter_.setTransform({});
      on.painter_.setClipRect(on.visibleArea_, wasClippedToShape_ ? Qt::IntersectClip : Qt::ReplaceClip);
      on.painter_.setTransform(space);
    }
  }
  ~Clip() {
    bool same = layerPainter_.visibleArea_ == previousArea_;
    layerPainter_.visibleArea_ = previousArea_;
    layerPainter_.clippedToShape_ = wasClippedToShape_;
    if (isPainterSaved_) layerPainter_.painter_.restore();
    if (isPainterSaved_ || same) return;
    layerPainter_.painter_.setTransform({});
    layerPainter_.painter_.setClipRect(previousArea_);
  }

 private:
  LayerPainter& layerPainter_;
  QRect previousArea_;
  bool wasClippedToShape_, isPainterSaved_ = false;
};

void LayerPainter::drawWithoutEffects(const CALayer& model, const QTransform& space, Part part) {
  bool hasTransition = layerToDraw(model).transition_ && part == Part::Whole;
  hasTransition ? drawTransition(model, space) : drawWithoutTransition(model, space, part);
}
void LayerPainter::drawWithoutTransition(const CALayer& model, const QTransform& space, Part part) {
  auto& layer = layerToDraw(model);
  auto cover = layer.masksToBounds_ ? nullptr : frontmostCoveringSublayer(model, space);  // hides everything behind it
  bool showsItself = !cover && part != Part::OnlySublayers;
  if (backgroundBlurRadius(layer) > 0 && showsItself) drawBlurredBackground(layer, space);
  painter_.setTransform(space);
  if (showsItself) drawBackground(model, space);
  if (layer.contents_ || !model.sublayers_.empty()) {
    Clip clip(*this, layer, space);
    if (!visibleArea_.isEmpty()) {
      if (layer.contents_ && showsItself) {
        for (auto& l : model.sublayers_)
          if (l->showsBehindContents_) draw(*l, space, Part::WithoutSublayers);
        painter_.setTransform(space);
        drawContents(layer, space);
      }
      if (part != Part::WithoutSublayers) drawSublayers(model, space, cover);
    }
  }
  if (layer.borderWidth_ <= 0 || !layer.borderColor_ || part == Part::OnlySublayers) return;
  painter_.setTransform(space);
  drawBorder(layer);
}

double LayerPainter::backgroundBlurRadius(const CALayer& layer) {
  if (!layer.backgroundFilters_) return 0;
  for (auto& object : layer.backgroundFilters_) {
    auto filter = as<CIFilter>(object);
    if (filter && filter->name()->isEqualToString("CIGaussianBlur"))
      return unboxed<double>(filter->valueForKey("inputRadius"));
  }
  return 0;
}
// Blurs everything that is already drawn behind the layer. The blur works on a copy with a quarter of the width and
// height, which takes a sixteenth of the time.
void LayerPainter::drawBlurredBackground(const CALayer& layer, const QTransform& space) {
  constexpr int reduction = 4;
  auto area = space.mapRect(qt(layer.bounds_)).toAlignedRect() & visibleArea_;
  auto drawn = dynamic_cast<QImage*>(painter_.device());
  if (area.isEmpty() || !drawn) return;
  auto behind = drawn->copy(area.translated(-painter_.window().topLeft()));
  QSize size((area.width() + reduction - 1) / reduction, (area.height() + reduction - 1) / reduction);
  behind = behind.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  blur(behind, lengthInPixels(space, backgroundBlurRadius(layer)) / reduction);
  painter_.setTransform({});
  painter_.drawImage(area, behind);
}

// Rounded corners and gradients take far longer to draw than to copy. So the background is cached when it is drawn for
// the second time without a change. Backgrounds of more than a million pixels, and those of layers that are being
// animated, are never cached.
void LayerPainter::drawBackground(const CALayer& model, const QTransform& space) {
  auto& layer = layerToDraw(model);
  auto frame = space.mapRect(qt(layer.bounds_));
  bool isPlain = layer.cornerRadius_ <= 0 && &layer.isa() == &CALayer::theClass();
  bool isRepeated = onScreen_ && !layer.model_ && std::exchange(model.isBackgroundUnchanged_, true);
  if (isPlain || !isRepeated || frame.width() * frame.height() > 1 << 20) return layer.drawBackground(*this);

  auto area = frame.toAlignedRect();
  auto inArea = cg(space * QTransform::fromTranslate(-area.x(), -area.y()));
  auto& cached = model.cachedBackground_;
  if (!cached.image || cached.space != inArea) {
    auto surface = drawIntoImage(area, true, [&](auto& imagePainter) {
      imagePainter.painter_.setTransform(space);
      layer.drawBackground(imagePainter);
    });
    cached = {imageOf(std::move(surface)), {}, inArea};
  }
  if (!cached.image) return;
  painter_.setTransform({});
  drawUnscaledPixels(painter_, area.topLeft(), pixelsOf(cached.image));
  painter_.setTransform(space);
}

QRectF LayerPainter::boundsOnWholePixels(const CALayer& layer) const {
  auto bounds = qt(layer.bounds_);
  auto space = painter_.worldTransform();
  if (!edgesSnapToPixels(space, onScreen_)) return bounds;
  auto box = space.mapRect(bounds);
  QRectF rounded = snapToPixels(box);
  if (rounded == box) return bounds;
  constexpr double tolerance = 5e-5;  // in pixels; otherwise rounding errors would make the edges slightly translucent
  return space.inverted().mapRect(rounded.adjusted(-tolerance, -tolerance, tolerance, tolerance));
}
void LayerPainter::fillBounds(const CALayer& layer, const QBrush& brush) {
  auto bounds = boundsOnWholePixels(layer);
  if (layer.cornerRadius_ > 0)
    painter_.fillPath(shapeOf(layer, bounds), brush);
  else
    painter_.fillRect(bounds, brush);
}

void LayerPainter::drawBorder(const CALayer& layer) {
  auto outside = boundsOnWholePixels(layer);
  double width = std::min({layer.borderWidth_, outside.width() / 2, outside.height() / 2});
  auto inside = outside.adjusted(width, width, -width, -width);
  QPainterPath frame = shapeOf(layer, outside);
  double radius = std::max(0.0, layer.cornerRadius_ - width);
  frame.addRoundedRect(inside, radius, radius);
  painter_.fillPath(frame, colorOf(layer.borderColor_));
}

// ---- contents

namespace {
struct Gravity {
  const char* name;
  // The part of the free space before the contents: 0 aligns them to the left or top, 1 to the right or bottom.
  double x, y;
  enum { Stretch, Keep, Fit, Fill } size;
};
constexpr Gravity gravities[] = {{kCAGravityResize, 0, 0, Gravity::Stretch},
                                 {kCAGravityResizeAspect, 0.5, 0.5, Gravity::Fit},
                                 {kCAGravityResizeAspectFill, 0.5, 0.5, Gravity::Fill},
                                 {kCAGravityCenter, 0.5, 0.5, Gravity::Keep},
                                 {kCAGravityTop, 0.5, 0, Gravity::Keep},
                                 {kCAGravityBottom, 0.5, 1, Gravity::Keep},
                                 {kCAGravityLeft, 0, 0.5, Gravity::Keep},
                                 {kCAGravityRight, 1, 0.5, Gravity::Keep},
                                 {kCAGravityTopLeft, 0, 0, Gravity::Keep},
                                 {kCAGravityTopRight, 1, 0, Gravity::Keep},
                                 {kCAGravityBottomLeft, 0, 1, Gravity::Keep},
                                 {kCAGravityBottomRight, 1, 1, Gravity::Keep}};
}  // namespace

static const Gravity& gravityOf(const String& name) {
  if (name)
    for (auto& g : gravities)
      if (name->isEqualToString(g.name)) return g;
  return gravities[0];
}

double LayerPainter::contentsZoom(const CALayer& layer) {
  return gravityOf(layer.contentsGravity_).size == Gravity::Keep ? windowZoom : 1;
}
static double densityOf(const CGImageRef& contents, const CALayer& layer) {  // in pixels per point
  return layer.contentsScale() * contents->pixels().zoom;
}

// Returns the frame of the contents in the layer's coordinates.
static QRectF contentsFrame(const CALayer& layer, const CGImageRef& contents) {
  auto bounds = qt(layer.bounds());
  auto gravity = gravityOf(layer.contentsGravity());
  double density = densityOf(contents, layer);
  QSizeF size = QSizeF(pixelsOf(contents).size()) / density;
  // Contents that the layer has drawn itself are rounded up to whole pixels. They stick out of the bounds by less than
  // a pixel, because text would become blurred if they were scaled or moved.
  auto fits = [&](double spare) { return spare > -1e-5 && spare * density < 1; };
  bool isWhole = fits(size.width() - bounds.width()) && fits(size.height() - bounds.height());
  if (isWhole && gravity.size <= Gravity::Keep) return {bounds.topLeft(), size};
  if (gravity.size == Gravity::Stretch) return bounds;
  double across = bounds.width() / size.width(), down = bounds.height() / size.height();
  if (gravity.size == Gravity::Fit) size *= std::min(across, down);
  if (gravity.size == Gravity::Fill) size *= std::max(across, down);
  return {{bounds.x() + gravity.x * (bounds.width() - size.width()),
           bounds.y() + gravity.y * (bounds.height() - size.height())},
          size};
}

// Returns whether the layer's pixels are drawn as sharp squares instead of being interpolated. There is one filter for
// enlarging, and one for shrinking.
static bool usesNearestFilter(const CALayer& layer, const QImage& contents, QSizeF drawn) {
  bool grows = drawn.width() > contents.width() || drawn.height() > contents.height();
  auto filter = grows ? layer.magnificationFilter() : layer.minificationFilter();
  return filter && filter->isEqualToString(kCAFilterNearest);
}

void LayerPainter::drawContents(const CALayer& layer, const QTransform& space) {
  auto bitmap = as<CGImage>(layer.contents_);
  if (!bitmap) return;
  auto& pixels = pixelsOf(bitmap);
  auto frame = contentsFrame(layer, bitmap);
  if (frame.isEmpty()) return;
  auto& center = layer.contentsCenter_;
  if (center != CGRectMake(0, 0, 1, 1)) {
    painter_.setTransform(space);
    CGFloat scale = densityOf(bitmap, layer), width = pixels.width() / scale, height = pixels.height() / scale;
    UIEdgeInsets caps{CGRectGetMinY(center) * height, CGRectGetMinX(center) * width,
                      (1 - CGRectGetMaxY(center)) * height, (1 - CGRectGetMaxX(center)) * width};
    return drawStretched(painter_, pixels, scale, caps, cg(frame));
  }
  QTransform toSpace(frame.width() / pixels.width(), 0, 0, frame.height() / pixels.height(), frame.x(), frame.y());
  // drawScaledPixels() caches a scaled copy. While an animation changes the size, such a copy would serve for one frame
  // only.
  auto model = layer.model_;
  bool isResizing = model && !isOnlyMoved(layer, *model);
  bool isPixelated = usesNearestFilter(layer, pixels, (toSpace * space).mapRect(QRectF(pixels.rect())).size());
  if (isResizing || isPixelated) {
    painter_.setRenderHint(QPainter::SmoothPixmapTransform, !isPixelated);
    painter_.setTransform(toSpace * space);
    painter_.drawImage(0, 0, pixels);
    painter_.setRenderHint(QPainter::SmoothPixmapTransform);
  } else {
    drawScaledPixels(painter_, pixels, toSpace);
  }
}

QRectF LayerPainter::touchedArea(const CALayer& layer, const QTransform& space) {
  auto area = qt(layer.bounds_);
  if (!layer.masksToBounds_)
    if (auto bitmap = as<CGImage>(layer.contents_)) area |= contentsFrame(layer, bitmap);
  return space.mapRect(area);
}

// ---- drawing into an image first

QImage LayerPainter::drawIntoImage(const QRect& area, bool onScreen, FunctionRef<void(LayerPainter&)> draw) {
  QImage image(area.size(), QImage::Format_ARGB32_Premultiplied);
  image.fill(0);
  QPainter painter(&image);
  painter.setWindow(area);
  painter.setViewport(image.rect());
  LayerPainter imagePainter(painter, area, onScreen);
  draw(imagePainter);
  return image;
}

CGImageRef LayerPainter::snapshotOf(const CALayer& model) {
  if (CGRectIsEmpty(model.screenArea_)) return {};
  QTransform space;
  for (auto l = &model; l; l = l->superlayer_) space *= qt(l->presentationOrSelf().transformToSuperlayer());
  space *= QTransform::fromScale(screenScale, screenScale);
  auto area = space.mapRect(qt(model.presentationOrSelf().bounds_)).toAlignedRect();
  if (!isBitmapSize(area.width(), area.height())) return {};
  return imageOf(drawIntoImage(area, true, [&](auto& p) { p.drawWithoutEffects(model, space); }));
}

// Draws the new image again for each frame, because the layer may change during the transition.
void LayerPainter::drawTransition(const CALayer& model, const QTransform& space) {
  auto& layer = layerToDraw(model);
  auto area = space.mapRect(qt(layer.bounds_)).toAlignedRect();
  if (!isBitmapSize(area.width(), area.height())) return drawWithoutTransition(model, space, Part::Whole);
  auto now = imageOf(drawIntoImage(area, true, [&](auto& p) { p.drawWithoutTransition(model, space, Part::Whole); }));
  auto mixed = drawIntoImage(area, true, [&](auto& p) {
    p.painter_.setTransform(QTransform::fromTranslate(area.x(), area.y()));
    layer.transition_->draw(p, now, layer.transitionProgress_);
  });
  painter_.setTransform({});
  drawUnscaledPixels(painter_, area.topLeft(), mixed);
}

// Returns the pixels that the layer and its sublayers may touch, without the layer's own shadow.
QRectF LayerPainter::areaWithSublayers(const CALayer& model, const QTransform& space) const {
  auto area = touchedArea(layerToDraw(model), space);
  if (layerToDraw(model).masksToBounds_) return area;
  for (auto& l : model.sublayers_) {
    auto& part = layerToDraw(*l);
    if (part.hidden_) continue;
    auto inside = layerToPixels(part, space);
    area |= onScreen_ ? qt(l->screenArea_) : areaWithShadow(part, inside, areaWithSublayers(*l, inside));
  }
  return area;
}

// Draws the layer and its sublayers into an image, and applies mask and opacity to that. If each sublayer were
// translucent by itself, those behind it would shine through.
void LayerPainter::drawWithMaskAndOpacity(const CALayer& model, const QTransform& space, Part part) {
  auto& layer = layerToDraw(model);
  auto area = (areaWithSublayers(model, space) & QRectF(visibleArea_)).toAlignedRect();
  if (area.isEmpty()) return;
  auto group = drawIntoImage(area, onScreen_, [&](auto& p) { p.drawWithoutEffects(model, space, part); });
  if (layer.mask_) {
    auto mask = drawIntoImage(area, onScreen_, [&](auto& p) { p.draw(*layer.mask_, space); });
    QPainter cut(&group);
    cut.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    cut.drawImage(0, 0, mask);
  }
  painter_.setTransform({});
  painter_.setOpacity(layer.opacity_);
  drawUnscaledPixels(painter_, area.topLeft(), group);
  painter_.setOpacity(1);
}

static QPoint shadowOffset(const CALayer& layer, const QTransform& space) {
  auto offset = layer.shadowOffset();
  return (space.map(QPointF(offset.width, offset.height)) - space.map(QPointF())).toPoint();
}
static int blurReach(const CALayer& layer, const QTransform& space) {
  return int(std::ceil(lengthInPixels(space, layer.shadowRadius()) * 3)) + 1;
}
QRectF LayerPainter::areaWithShadow(const CALayer& layer, const QTransform& space, const QRectF& area) {
  if (!layer.castsShadow()) return area;
  double reach = blurReach(layer, space);
  return area | area.translated(shadowOffset(layer, space)).adjusted(-reach, -reach, reach, reach);
}

QImage LayerPainter::renderShadow(const CALayer& model, const QTransform& space, const QRect& area) const {
  auto& layer = layerToDraw(model);
  auto shadow = drawIntoImage(area, onScreen_, [&](auto& painter) { painter.drawWithoutEffects(model, space); });
  {
    QPainter color(&shadow);
    color.setCompositionMode(QPainter::CompositionMode_SourceIn);
    color.fillRect(shadow.rect(), colorOf(layer.shadowColor_));
  }
  blur(shadow, lengthInPixels(space, layer.shadowRadius_));
  return shadow;
}
// Blurring takes longer than all other drawing, so a shadow on the screen is cached until something in its layer
// changes, unless the layer is very large.
void LayerPainter::drawShadow(const CALayer& model, const QTransform& space) {
  auto& layer = layerToDraw(model);
  auto origin = space.map(QPointF()).toPoint(), offset = shadowOffset(layer, space);
  CGAffineTransform shape = cg(space);
  shape.tx = shape.ty = 0;
  auto& cached = model.cachedShadow_;
  bool isWhole = true;
  if (!onScreen_ || !cached.image || cached.space != shape) {
    int reach = blurReach(layer, space);
    QMargins around(reach, reach, reach, reach);
    auto inside = areaWithSublayers(model, space);
    isWhole = inside.width() * inside.height() <= 4 << 20;
    if (!isWhole) inside &= QRectF(visibleArea_.translated(-offset) + around);
    auto area = inside.toAlignedRect() + around;
    cached = {inside.isEmpty() ? nullptr : imageOf(renderShadow(model, space, area)),
              {double(area.x() - origin.x()), double(area.y() - origin.y())},
              shape};
  }
  if (cached.image) {
    painter_.setTransform({});
    painter_.setOpacity(layer.opacity_ * std::min(layer.shadowOpacity_, 1.0));
    drawUnscaledPixels(painter_, qt(cached.offset).toPoint() + origin + offset, pixelsOf(cached.image));
    painter_.setOpacity(1);
  }
  if (!isWhole || !onScreen_) cached = {};
}
