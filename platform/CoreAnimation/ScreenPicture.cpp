#include "platform/CoreAnimation/ScreenPicture.h"

#include "platform/CoreAnimation/Animator.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/CoreAnimation/LayerPainter.h"
#include "platform/Foundation/DeviceProfile.h"

ScreenPicture::ScreenPicture(const Ref<CALayer>& root, CGFloat scale)
    : root_(root), size_(root->bounds().size), scale_(scale), space_(QTransform::fromScale(scale, scale)) {
  pixels_ = QImage(pixelsIn(space_.mapRect(QRectF(0, 0, size_.width, size_.height))).size(), QImage::Format_RGB32);
  damage_.push_back(pixels_.rect());
  root->mark(CALayer::Look);  // other pixels may belong to each layer now
}

// Drawing may move layers again.
void ScreenPicture::settle() {
  constexpr int enough = 10;
  for (int rounds = 0; rounds < enough; ++rounds) {
    root_->layoutIfNeeded();
    root_->fitZoom();
    root_->displayTree();
    if (!((root_->own_ | root_->below_) & CALayer::Layout)) return;
  }
}

QRegion ScreenPicture::update() {
  CATransaction::flush();
  LayerPainter::zoom = scale_ / DeviceProfile::current().scale;
  settle();
  Animator::showFrame();
  LayerPainter::screenScale = scale_;
  follow(*root_, space_, false);
  LayerPainter::zoom = 1;
  QRegion fresh;
  if (damage_.empty()) return fresh;
  spreadUnder(*root_);
  QPainter painter(&pixels_);
  for (auto& area : std::exchange(damage_, {})) {
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    LayerPainter layers(painter, area, true);
    if (!layers.covers(*root_, space_)) painter.fillRect(area, Qt::black);
    layers.draw(*root_, space_);
    fresh += area;
  }
  return fresh;
}

// Finds the pixels that a layer touches now, with all that lies in it. Where something has changed since the last time,
// both the former and the new ones are drawn again.
CGRect ScreenPicture::follow(CALayer& model, const QTransform& superspace, bool moved) {
  bool changed = model.own_ & CALayer::Look;
  if (!moved && !changed && !(model.below_ & CALayer::Look)) return model.area_;
  auto& layer = model.shown();
  changed |= !moved && layer.castsShadow();  // of whatever has changed below
  auto before = std::exchange(model.area_, {});
  addDamage(qt(std::exchange(model.left_, {})));
  if ((model.own_ | model.below_) & CALayer::Look) model.shadow_ = {};
  if (changed) model.surface_ = {}, model.surfaceStays_ = false;
  model.own_ &= uint8_t(~CALayer::Look);
  model.below_ &= uint8_t(~CALayer::Look);

  if (!layer.hidden() && layer.opacity() > 0) {
    auto space = LayerPainter::spaceOf(layer, superspace);
    auto area = LayerPainter::reach(layer, space);
    for (auto& l : model.sublayers_) {
      auto part = follow(*l, space, moved || changed);
      if (!layer.masksToBounds()) area |= qt(part);
    }
    if (auto mask = layer.mask()) follow(*mask, space, moved || changed);
    model.area_ = cg(LayerPainter::withShadow(layer, space, area));
  }
  if (changed && !moved) {
    addDamage(qt(before));
    addDamage(qt(model.area_));
  }
  return model.area_;
}

// A layer that blurs what lies behind it is drawn as a whole, or not at all: it reads the pixels of all of it.
void ScreenPicture::spreadUnder(const CALayer& model) {
  auto& layer = model.shown();
  if (layer.hidden()) return;
  if (LayerPainter::blurBehind(layer) > 0) {
    auto area = (qt(model.area_) & QRectF(pixels_.rect())).toAlignedRect();
    auto meets = [&](const QRect& damaged) { return damaged.intersects(area) && !damaged.contains(area); };
    if (std::any_of(damage_.begin(), damage_.end(), meets)) damage_.push_back(area);
  }
  for (auto& l : model.sublayers_) spreadUnder(*l);
}

void ScreenPicture::addDamage(const QRectF& area) {
  auto pixels = (area & QRectF(pixels_.rect())).toAlignedRect();
  if (!pixels.isEmpty()) join(pixels);
}
// A few rectangles will do: those that are close to each other become one.
void ScreenPicture::join(QRect area) {
  auto count = [](const QRect& r) { return int64_t(r.width()) * r.height(); };
  constexpr size_t most = 8;
  for (size_t i = 0; i < damage_.size(); ++i) {
    auto joined = damage_[i] | area;
    if (damage_.size() < most && count(joined) > (count(damage_[i]) + count(area)) * 5 / 4) continue;
    damage_.erase(damage_.begin() + long(i));
    return join(joined);
  }
  damage_.push_back(area);
}
