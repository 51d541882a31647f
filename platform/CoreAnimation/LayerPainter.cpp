#include "platform/CoreAnimation/LayerPainter.h"

#include <QPainterPath>
#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CATransition.h"
#include "platform/Graphics/CIFilter.h"
#include "platform/Runtime/Values/NSArray.h"

LayerPainter::LayerPainter(QPainter& painter, const QRect& visible, bool onScreen)
    : painter_(painter), visible_(visible), onScreen_(onScreen) {
  painter_.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
  painter_.setTransform({});
  painter_.setClipRect(visible);
  painter_.setPen(Qt::NoPen);
}

const CALayer& LayerPainter::shownLayer(const CALayer& layer) const {
  return onScreen_ ? layer.presentationOrSelf() : layer;
}

// Whether upright boxes stay upright: moved, in another size, or turned by quarters.
static bool keepsBoxes(const QTransform& space) {
  constexpr double noise = 1e-9;  // of the sines of quarter turns
  return space.type() <= QTransform::TxScale ||
         (space.isAffine() && std::abs(space.m11()) < noise && std::abs(space.m22()) < noise);
}

static double lengthIn(const QTransform& space, double length) {
  return length * std::sqrt(std::abs(space.determinant()));
}

// Layers that meet between two pixels would share one, and what lies behind them would shine through both. So their
// edges go to whole pixels. Where a layer grows or shrinks on the screen they'd do so one by one: there they stay.
bool LayerPainter::snapsToPixels(const QTransform& space, bool onScreen) {
  return keepsBoxes(space) && (!onScreen || std::abs(lengthIn(space, 1) - screenScale) < 1e-6);
}

static bool isOnlyMoved(const CALayer& shown, const CALayer& model) {
  auto linear = [](CGAffineTransform t) { return CGAffineTransform{t.a, t.b, t.c, t.d}; };
  return shown.bounds() == model.bounds() && linear(shown.affineTransform()) == linear(model.affineTransform());
}

QTransform LayerPainter::layerToPixels(const CALayer& layer, const QTransform& superspace) {
  auto space = qt(layer.transformToSuperlayer()) * superspace;
  if (!layer.model_ || !isOnlyMoved(layer, *layer.model_) || !snapsToPixels(space, true)) return space;
  // It goes by whole pixels, so that nothing in it changes on the way.
  auto end = qt(layer.model_->transformToSuperlayer()) * superspace;
  auto left = [](double way) { return nearestPixel(way) - way; };
  return space * QTransform::fromTranslate(left(space.dx() - end.dx()), left(space.dy() - end.dy()));
}

// ---- the tree

// Whether it draws a single thing, to which its opacity can be given.
bool LayerPainter::drawsSingleElement(const CALayer& model) const {
  auto& layer = shownLayer(model);
  bool drawsMore = &layer.isa() != &CALayer::theClass();
  return model.sublayers_.empty() &&
         drawsMore + bool(layer.backgroundColor_) + bool(layer.contents_) + (layer.borderWidth_ > 0) <= 1;
}

void LayerPainter::draw(const CALayer& model, const QTransform& superspace, Part part) {
  auto& layer = shownLayer(model);
  if (layer.hidden_ || layer.opacity_ <= 0) return;
  if (onScreen_ && !CGRectIntersectsRect(model.screenArea_, cg(visible_))) return;

  auto space = layerToPixels(layer, superspace);
  if (!(std::max(std::abs(space.dx()), std::abs(space.dy())) < 1e9)) return;  // whole numbers don't reach there
  if (layer.castsShadow() && part != Part::OnlySublayers) drawShadow(model, space);
  if (layer.mask_ || (layer.opacity_ < 1 && !drawsSingleElement(model))) return drawGroup(model, space, part);
  painter_.setOpacity(layer.opacity_);
  drawWithoutEffects(model, space, part);
  painter_.setOpacity(1);
}

bool LayerPainter::coversVisiblePixels(const CALayer& model, const QTransform& superspace) const {
  auto& layer = shownLayer(model);
  if (!onScreen_ || layer.hidden_ || layer.opacity_ < 1 || layer.mask_ || layer.transition_) return false;
  if (!qt(model.screenArea_).toAlignedRect().contains(visible_)) return false;
  auto space = layerToPixels(layer, superspace);
  auto box = space.mapRect(qt(layer.bounds_));
  if (snapsToPixels(space, true)) box = snapToPixels(box);
  bool isBox = layer.cornerRadius_ <= 0 && keepsBoxes(space) && box.contains(visible_);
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
    if (shownLayer(*l).zPosition_ != 0) return nullptr;  // their order is another one
    if (!liesBehindContents(*l, shownLayer(model)) && coversVisiblePixels(*l, space)) frontmost = &l;
  }
  return frontmost;
}

void LayerPainter::drawSublayers(const CALayer& model, const QTransform& space, const Ref<CALayer>* from) {
  auto depth = [&](const Ref<CALayer>& l) { return shownLayer(*l).zPosition_; };
  auto& layers = model.sublayers_;
  auto draw = [&](const CALayer& l) {
    this->draw(l, space, liesBehindContents(l, shownLayer(model)) ? Part::OnlySublayers : Part::Whole);
  };
  if (from || std::all_of(layers.begin(), layers.end(), [&](auto& l) { return depth(l) == 0; })) {
    for (auto l = from ? from : layers.data(); l != layers.data() + layers.size(); ++l) draw(**l);
    return;
  }
  auto sorted = layers;
  std::stable_sort(sorted.begin(), sorted.end(), [&](auto& a, auto& b) { return depth(a) < depth(b); });
  for (auto& l : sorted) draw(*l);
}

// ---- one layer

static QPainterPath shapeOf(const CALayer& layer, const QRectF& bounds) {
  double radius = std::min({layer.cornerRadius(), bounds.width() / 2, bounds.height() / 2});
  QPainterPath path;
  path.addRoundedRect(bounds, radius, radius);
  return path;
}

// Narrows what is visible to a layer's bounds for as long as it lives.
class LayerPainter::Clip {
 public:
  Clip(LayerPainter& on, const CALayer& layer, const QTransform& space)
      : on_(on), outer_(on.visible_), outerShape_(on.clippedToShape_) {
    if (!layer.masksToBounds_) return;
    auto box = space.mapRect(qt(layer.bounds_));
    bool shaped = layer.cornerRadius_ > 0 || !keepsBoxes(space);
    on.visible_ &= shaped ? (box & QRectF(outer_)).toAlignedRect() : snapToPixels(box);
    if (!shaped && on.visible_ == outer_) return;
    if ((saved_ = shaped || outerShape_)) on.painter_.save();
    if (shaped) {
      on.clippedToShape_ = true;
      on.painter_.setClipPath(shapeOf(layer, on.drawnBounds(layer)), Qt::IntersectClip);
    } else {
      on.painter_.setTransform({});
      on.painter_.setClipRect(on.visible_, outerShape_ ? Qt::IntersectClip : Qt::ReplaceClip);
      on.painter_.setTransform(space);
    }
  }
  ~Clip() {
    bool same = on_.visible_ == outer_;
    on_.visible_ = outer_;
    on_.clippedToShape_ = outerShape_;
    if (saved_) on_.painter_.restore();
    if (saved_ || same) return;
    on_.painter_.setTransform({});
    on_.painter_.setClipRect(outer_);
  }

 private:
  LayerPainter& on_;
  QRect outer_;
  bool outerShape_, saved_ = false;
};

void LayerPainter::drawWithoutEffects(const CALayer& model, const QTransform& space, Part part) {
  bool changes = shownLayer(model).transition_ && part == Part::Whole;
  changes ? drawTransition(model, space) : drawWithoutTransition(model, space, part);
}
void LayerPainter::drawWithoutTransition(const CALayer& model, const QTransform& space, Part part) {
  auto& layer = shownLayer(model);
  auto cover = layer.masksToBounds_ ? nullptr : frontmostCoveringSublayer(model, space);  // nothing behind it shows
  bool showsItself = !cover && part != Part::OnlySublayers;
  if (backgroundBlurRadius(layer) > 0 && showsItself) drawBlurredBackground(layer, space);
  painter_.setTransform(space);
  if (showsItself) drawSurface(model, space);
  if (layer.contents_ || !model.sublayers_.empty()) {
    Clip clip(*this, layer, space);
    if (!visible_.isEmpty()) {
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
// What was drawn so far, blurred: in a quarter of its size, where it takes a sixteenth of the time.
void LayerPainter::drawBlurredBackground(const CALayer& layer, const QTransform& space) {
  constexpr int smaller = 4;
  auto area = space.mapRect(qt(layer.bounds_)).toAlignedRect() & visible_;
  auto drawn = dynamic_cast<QImage*>(painter_.device());
  if (area.isEmpty() || !drawn) return;
  auto behind = drawn->copy(area.translated(-painter_.window().topLeft()));
  QSize size((area.width() + smaller - 1) / smaller, (area.height() + smaller - 1) / smaller);
  behind = behind.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  blur(behind, lengthIn(space, backgroundBlurRadius(layer)) / smaller);
  painter_.setTransform({});
  painter_.drawImage(area, behind);
}

// Round corners and gradients take far longer to draw than to copy: those that stay from one frame to the next are
// kept.
void LayerPainter::drawSurface(const CALayer& model, const QTransform& space) {
  auto& layer = shownLayer(model);
  auto place = space.mapRect(qt(layer.bounds_));
  bool isPlain = layer.cornerRadius_ <= 0 && &layer.isa() == &CALayer::theClass();
  bool stays = onScreen_ && !layer.model_ && std::exchange(model.isSurfaceUnchanged_, true);
  if (isPlain || !stays || place.width() * place.height() > 1 << 20) return layer.drawSurface(*this);

  auto area = place.toAlignedRect();
  auto inArea = cg(space * QTransform::fromTranslate(-area.x(), -area.y()));
  auto& kept = model.cachedSurface_;
  if (!kept.image || kept.space != inArea) {
    auto surface = drawIntoImage(area, true, [&](auto& apart) {
      apart.painter_.setTransform(space);
      layer.drawSurface(apart);
    });
    kept = {imageOf(std::move(surface)), {}, inArea};
  }
  if (!kept.image) return;
  painter_.setTransform({});
  drawUnscaledPixels(painter_, area.topLeft(), pixelsOf(kept.image));
  painter_.setTransform(space);
}

QRectF LayerPainter::drawnBounds(const CALayer& layer) const {
  auto bounds = qt(layer.bounds_);
  auto space = painter_.worldTransform();
  if (!snapsToPixels(space, onScreen_)) return bounds;
  auto box = space.mapRect(bounds);
  QRectF whole = snapToPixels(box);
  if (whole == box) return bounds;
  constexpr double trifle = 5e-5;  // what rounding may take away: a pixel's last shade
  return space.inverted().mapRect(whole.adjusted(-trifle, -trifle, trifle, trifle));
}
void LayerPainter::fillBounds(const CALayer& layer, const QBrush& brush) {
  auto bounds = drawnBounds(layer);
  if (layer.cornerRadius_ > 0)
    painter_.fillPath(shapeOf(layer, bounds), brush);
  else
    painter_.fillRect(bounds, brush);
}

void LayerPainter::drawBorder(const CALayer& layer) {
  auto outside = drawnBounds(layer);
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
  double x, y;  // where the spare room goes: 0 all of it after the contents, 1 before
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
static double densityOf(const CGImageRef& contents, const CALayer& layer) {  // in pixels a point
  return layer.contentsScale() * contents->pixels().zoom;
}

// Where the contents lie in the layer's own space.
static QRectF placeOf(const CALayer& layer, const CGImageRef& contents) {
  auto bounds = qt(layer.bounds());
  auto gravity = gravityOf(layer.contentsGravity());
  double density = densityOf(contents, layer);
  QSizeF size = QSizeF(pixelsOf(contents).size()) / density;
  // What a layer draws itself takes whole pixels. The last ones stick out: squeezed in or moved, letters would blur.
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

// Whether each pixel stays what it is, in place of one that flows into the next.
static bool showsSquares(const CALayer& layer, const QImage& contents, QSizeF drawn) {
  bool grows = drawn.width() > contents.width() || drawn.height() > contents.height();
  auto filter = grows ? layer.magnificationFilter() : layer.minificationFilter();
  return filter && filter->isEqualToString(kCAFilterNearest);
}

void LayerPainter::drawContents(const CALayer& layer, const QTransform& space) {
  auto bitmap = as<CGImage>(layer.contents_);
  if (!bitmap) return;
  auto& pixels = pixelsOf(bitmap);
  auto place = placeOf(layer, bitmap);
  if (place.isEmpty()) return;
  auto& center = layer.contentsCenter_;
  if (center != CGRectMake(0, 0, 1, 1)) {
    painter_.setTransform(space);
    CGFloat scale = densityOf(bitmap, layer), width = pixels.width() / scale, height = pixels.height() / scale;
    UIEdgeInsets caps{CGRectGetMinY(center) * height, CGRectGetMinX(center) * width,
                      (1 - CGRectGetMaxY(center)) * height, (1 - CGRectGetMaxX(center)) * width};
    return drawStretched(painter_, pixels, scale, caps, cg(place));
  }
  QTransform toSpace(place.width() / pixels.width(), 0, 0, place.height() / pixels.height(), place.x(), place.y());
  // A copy of each size on the way would serve once. One that fades stays where it is.
  auto model = layer.model_;
  bool changes = model && !isOnlyMoved(layer, *model);
  bool inSquares = showsSquares(layer, pixels, (toSpace * space).mapRect(QRectF(pixels.rect())).size());
  if (changes || inSquares) {
    painter_.setRenderHint(QPainter::SmoothPixmapTransform, !inSquares);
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
    if (auto bitmap = as<CGImage>(layer.contents_)) area |= placeOf(layer, bitmap);
  return space.mapRect(area);
}

// ---- what is drawn apart first

QImage LayerPainter::drawIntoImage(const QRect& area, bool onScreen, Passing<void(LayerPainter&)> draw) {
  QImage image(area.size(), QImage::Format_ARGB32_Premultiplied);
  image.fill(0);
  QPainter painter(&image);
  painter.setWindow(area);
  painter.setViewport(image.rect());
  LayerPainter apart(painter, area, onScreen);
  draw(apart);
  return image;
}

CGImageRef LayerPainter::lastFrameOf(const CALayer& model) {
  if (CGRectIsEmpty(model.screenArea_)) return {};
  QTransform space;
  for (auto l = &model; l; l = l->superlayer_) space *= qt(l->presentationOrSelf().transformToSuperlayer());
  space *= QTransform::fromScale(screenScale, screenScale);
  auto area = space.mapRect(qt(model.presentationOrSelf().bounds_)).toAlignedRect();
  if (!isBitmapSize(area.width(), area.height())) return {};
  return imageOf(drawIntoImage(area, true, [&](auto& p) { p.drawInside(model, space); }));
}

// Both pictures are drawn apart, each frame anew: what has come may go on changing meanwhile.
void LayerPainter::drawTransition(const CALayer& model, const QTransform& space) {
  auto& layer = shownLayer(model);
  auto area = space.mapRect(qt(layer.bounds_)).toAlignedRect();
  if (!isBitmapSize(area.width(), area.height())) return drawWithoutTransition(model, space, Part::Whole);
  auto now = imageOf(drawIntoImage(area, true, [&](auto& p) { p.drawSettled(model, space, Part::Whole); }));
  auto mixed = drawIntoImage(area, true, [&](auto& p) {
    p.painter_.setTransform(QTransform::fromTranslate(area.x(), area.y()));
    layer.transition_->draw(p, now, layer.transitionProgress_);
  });
  painter_.setTransform({});
  drawUnscaledPixels(painter_, area.topLeft(), mixed);
}

// Of what lies in it, without its own shadow.
QRectF LayerPainter::areaWithSublayers(const CALayer& model, const QTransform& space) const {
  auto area = touchedArea(shownLayer(model), space);
  if (shownLayer(model).masksToBounds_) return area;
  for (auto& l : model.sublayers_) {
    auto& part = shownLayer(*l);
    if (part.hidden_) continue;
    auto inside = layerToPixels(part, space);
    area |= onScreen_ ? qt(l->screenArea_) : areaWithShadow(part, inside, areaWithSublayers(*l, inside));
  }
  return area;
}

// Several things that are translucent together show nothing of one another.
void LayerPainter::drawGroup(const CALayer& model, const QTransform& space, Part part) {
  auto& layer = shownLayer(model);
  auto area = (areaWithSublayers(model, space) & QRectF(visible_)).toAlignedRect();
  if (area.isEmpty()) return;
  auto group = drawIntoImage(area, onScreen_, [&](auto& p) { p.drawInside(model, space, part); });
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
  return int(std::ceil(lengthIn(space, layer.shadowRadius()) * 3)) + 1;
}
QRectF LayerPainter::areaWithShadow(const CALayer& layer, const QTransform& space, const QRectF& area) {
  if (!layer.castsShadow()) return area;
  double reach = blurReach(layer, space);
  return area | area.translated(shadowOffset(layer, space)).adjusted(-reach, -reach, reach, reach);
}

QImage LayerPainter::renderShadow(const CALayer& model, const QTransform& space, const QRect& area) const {
  auto& layer = shownLayer(model);
  auto shadow = drawIntoImage(area, onScreen_, [&](auto& p) { p.drawInside(model, space); });
  {
    QPainter color(&shadow);
    color.setCompositionMode(QPainter::CompositionMode_SourceIn);
    color.fillRect(shadow.rect(), colorOf(layer.shadowColor_));
  }
  blur(shadow, lengthIn(space, layer.shadowRadius_));
  return shadow;
}
// Blurring takes longer than all the rest: on the screen a shadow is kept until something of its layer changes.
void LayerPainter::drawShadow(const CALayer& model, const QTransform& space) {
  auto& layer = shownLayer(model);
  auto origin = space.map(QPointF()).toPoint(), offset = shadowOffset(layer, space);
  CGAffineTransform shape = cg(space);
  shape.tx = shape.ty = 0;
  auto& kept = model.cachedShadow_;
  bool isWhole = true;
  if (!onScreen_ || !kept.image || kept.space != shape) {
    int reach = blurReach(layer, space);
    QMargins around(reach, reach, reach, reach);
    auto inside = areaWithSublayers(model, space);
    isWhole = inside.width() * inside.height() <= 4 << 20;
    if (!isWhole) inside &= QRectF(visible_.translated(-offset) + around);
    auto area = inside.toAlignedRect() + around;
    kept = {inside.isEmpty() ? nullptr : imageOf(renderShadow(model, space, area)),
            {double(area.x() - origin.x()), double(area.y() - origin.y())},
            shape};
  }
  if (kept.image) {
    painter_.setTransform({});
    painter_.setOpacity(layer.opacity_ * std::min(layer.shadowOpacity_, 1.0));
    drawUnscaledPixels(painter_, qt(kept.offset).toPoint() + origin + offset, pixelsOf(kept.image));
    painter_.setOpacity(1);
  }
  if (!isWhole || !onScreen_) kept = {};
}
