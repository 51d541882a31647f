#include "platform/CoreAnimation/ScreenPicture.h"

#include "platform/CoreAnimation/Animator.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/CoreAnimation/LayerPainter.h"
#include "platform/Foundation/DeviceProfile.h"

ScreenPicture::ScreenPicture(const Ref<CALayer>& root, CGFloat scale)
    : root_(root), size_(root->bounds().size), scale_(scale), space_(QTransform::fromScale(scale, scale)) {
  pixels_ = QImage(snapToPixels(space_.mapRect(QRectF(0, 0, size_.width, size_.height))).size(), QImage::Format_RGB32);
  damage_.push_back(pixels_.rect());
  root->markPending(CALayer::Appearance);  // other pixels may belong to each layer now
}

// Drawing may move layers again.
void ScreenPicture::layoutAndDisplay() {
  constexpr int enough = 10;
  for (int rounds = 0; rounds < enough; ++rounds) {
    root_->layoutIfNeeded();
    root_->markOutdatedContents();
    root_->displayTree();
    if (!((root_->pending_ | root_->pendingInside_) & CALayer::Layout)) return;
  }
}

QRegion ScreenPicture::update() {
  CATransaction::flush();
  LayerPainter::windowZoom = scale_ / DeviceProfile::current().scale;
  layoutAndDisplay();
  Animator::updatePresentations();
  LayerPainter::screenScale = scale_;
  updateScreenArea(*root_, space_, false);
  LayerPainter::windowZoom = 1;
  QRegion fresh;
  if (damage_.empty()) return fresh;
  extendDamageToBlurs(*root_);
  QPainter painter(&pixels_);
  for (auto& area : std::exchange(damage_, {})) {
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    LayerPainter layers(painter, area, true);
    if (!layers.coversVisiblePixels(*root_, space_)) painter.fillRect(area, Qt::black);
    layers.draw(*root_, space_);
    fresh += area;
  }
  return fresh;
}

// Finds the pixels that a layer touches now, with all that lies in it. Where something has changed since the last time,
// both the former and the new ones are drawn again.
CGRect ScreenPicture::updateScreenArea(CALayer& model, const QTransform& superspace, bool moved) {
  bool changed = model.pending_ & CALayer::Appearance;
  if (!moved && !changed && !(model.pendingInside_ & CALayer::Appearance)) return model.screenArea_;
  auto& layer = model.presentationOrSelf();
  changed |= !moved && layer.castsShadow();  // of whatever has changed below
  auto before = std::exchange(model.screenArea_, {});
  addDamage(qt(std::exchange(model.vacatedArea_, {})));
  if ((model.pending_ | model.pendingInside_) & CALayer::Appearance) model.cachedShadow_ = {};
  if (changed) model.cachedSurface_ = {}, model.isSurfaceUnchanged_ = false;
  model.pending_ &= uint8_t(~CALayer::Appearance);
  model.pendingInside_ &= uint8_t(~CALayer::Appearance);

  if (!layer.hidden() && layer.opacity() > 0) {
    auto space = LayerPainter::layerToPixels(layer, superspace);
    auto area = LayerPainter::touchedArea(layer, space);
    for (auto& l : model.sublayers_) {
      auto part = updateScreenArea(*l, space, moved || changed);
      if (!layer.masksToBounds()) area |= qt(part);
    }
    if (auto mask = layer.mask()) updateScreenArea(*mask, space, moved || changed);
    model.screenArea_ = cg(LayerPainter::areaWithShadow(layer, space, area));
  }
  if (changed && !moved) {
    addDamage(qt(before));
    addDamage(qt(model.screenArea_));
  }
  return model.screenArea_;
}

// A layer that blurs what lies behind it is drawn as a whole, or not at all: it reads the pixels of all of it.
void ScreenPicture::extendDamageToBlurs(const CALayer& model) {
  auto& layer = model.presentationOrSelf();
  if (layer.hidden()) return;
  if (LayerPainter::backgroundBlurRadius(layer) > 0) {
    auto area = (qt(model.screenArea_) & QRectF(pixels_.rect())).toAlignedRect();
    auto meets = [&](const QRect& damaged) { return damaged.intersects(area) && !damaged.contains(area); };
    if (std::any_of(damage_.begin(), damage_.end(), meets)) damage_.push_back(area);
  }
  for (auto& l : model.sublayers_) extendDamageToBlurs(*l);
}

void ScreenPicture::addDamage(const QRectF& area) {
  auto pixels = (area & QRectF(pixels_.rect())).toAlignedRect();
  if (!pixels.isEmpty()) mergeDamage(pixels);
}
// A few rectangles will do: those that are close to each other become one.
void ScreenPicture::mergeDamage(QRect area) {
  auto count = [](const QRect& r) { return int64_t(r.width()) * r.height(); };
  constexpr size_t most = 8;
  for (size_t i = 0; i < damage_.size(); ++i) {
    auto joined = damage_[i] | area;
    if (damage_.size() < most && count(joined) > (count(damage_[i]) + count(area)) * 5 / 4) continue;
    damage_.erase(damage_.begin() + long(i));
    return mergeDamage(joined);
  }
  damage_.push_back(area);
}
