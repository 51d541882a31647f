#include "platform/CoreAnimation/ScreenPicture.h"

#include <algorithm>

#include "platform/CoreAnimation/Animator.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/CoreAnimation/LayerPainter.h"
#include "platform/Foundation/DeviceProfile.h"

ScreenPicture::ScreenPicture(const Ref<CALayer>& root, CGFloat scale)
    : root_(root), size_(root->bounds().size), scale_(scale), space_(QTransform::fromScale(scale, scale)) {
  pixels_ = QImage(snapToPixels(space_.mapRect(QRectF(0, 0, size_.width, size_.height))).size(), QImage::Format_RGB32);
  damage_.push_back(pixels_.rect());
  root->markPending(CALayer::Appearance);  // the areas of all layers have to be computed for the new scale
}

// Performs all pending layout and drawing. This is repeated, because drawing a layer may request layout again.
void ScreenPicture::layoutAndDisplay() {
  constexpr int maxRounds = 10;
  for (int rounds = 0; rounds < maxRounds; ++rounds) {
    root_->layoutIfNeeded();
    root_->markOutdatedContentsForDisplay();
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
  updateScreenAreaOfLayer(*root_, space_, false);
  LayerPainter::windowZoom = 1;
  QRegion redrawn;
  if (damage_.empty()) return redrawn;
  markBlursForRedraw(*root_);
  QPainter painter(&pixels_);
  for (auto& area : std::exchange(damage_, {})) {
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    LayerPainter layers(painter, area, true);
    if (!layers.coversVisiblePixels(*root_, space_)) painter.fillRect(area, Qt::black);
    layers.draw(*root_, space_);
    redrawn += area;
  }
  return redrawn;
}

// Updates the screen areas of a layer and its sublayers. If the layer has changed, both its previous and its new area
// are redrawn. `moved` means that a superlayer has changed, which redraws this area anyway.
CGRect ScreenPicture::updateScreenAreaOfLayer(CALayer& model, const QTransform& superspace, bool moved) {
  bool changed = model.pending_ & CALayer::Appearance;
  if (!moved && !changed && !(model.pendingInside_ & CALayer::Appearance)) return model.screenArea_;
  auto& layer = model.presentationOrSelf();
  changed |= !moved && layer.castsShadow();  // the shadow changes with the sublayers
  auto before = std::exchange(model.screenArea_, {});
  addDamage(qt(std::exchange(model.vacatedArea_, {})));
  if ((model.pending_ | model.pendingInside_) & CALayer::Appearance) model.cachedShadow_ = {};
  if (changed) model.cachedBackground_ = {}, model.isBackgroundUnchanged_ = false;
  model.pending_ &= uint8_t(~CALayer::Appearance);
  model.pendingInside_ &= uint8_t(~CALayer::Appearance);

  if (!layer.hidden() && layer.opacity() > 0) {
    auto space = LayerPainter::layerToPixels(layer, superspace);
    auto area = LayerPainter::touchedArea(layer, space);
    for (auto& l : model.sublayers_) {
      auto inside = updateScreenAreaOfLayer(*l, space, moved || changed);
      if (!layer.masksToBounds()) area |= qt(inside);
    }
    if (auto mask = layer.mask()) updateScreenAreaOfLayer(*mask, space, moved || changed);
    model.screenArea_ = cg(LayerPainter::areaWithShadow(layer, space, area));
  }
  if (changed && !moved) {
    addDamage(qt(before));
    addDamage(qt(model.screenArea_));
  }
  return model.screenArea_;
}

// A layer that blurs its background reads all pixels behind it. So if only a part of it would be redrawn, all of it is.
void ScreenPicture::markBlursForRedraw(const CALayer& model) {
  auto& layer = model.presentationOrSelf();
  if (layer.hidden()) return;
  if (LayerPainter::backgroundBlurRadius(layer) > 0) {
    auto area = (qt(model.screenArea_) & QRectF(pixels_.rect())).toAlignedRect();
    auto overlapsPartly = [&](const QRect& damaged) { return damaged.intersects(area) && !damaged.contains(area); };
    if (std::any_of(damage_.begin(), damage_.end(), overlapsPartly)) damage_.push_back(area);
  }
  for (auto& l : model.sublayers_) markBlursForRedraw(*l);
}

void ScreenPicture::addDamage(const QRectF& area) {
  auto pixels = (area & QRectF(pixels_.rect())).toAlignedRect();
  if (!pixels.isEmpty()) mergeDamage(pixels);
}
// Adds a rectangle to `damage_`. Rectangles that are close to each other are merged. If there are already `maxCount`,
// the new one is merged with any of them, so that only a few are drawn.
void ScreenPicture::mergeDamage(QRect area) {
  auto pixelCount = [](const QRect& r) { return int64_t(r.width()) * r.height(); };
  constexpr size_t maxCount = 8;
  for (size_t i = 0; i < damage_.size(); ++i) {
    auto joined = damage_[i] | area;
    if (damage_.size() < maxCount && pixelCount(joined) > (pixelCount(damage_[i]) + pixelCount(area)) * 5 / 4) continue;
    damage_.erase(damage_.begin() + long(i));
    return mergeDamage(joined);
  }
  damage_.push_back(area);
}
