#include "platform/CoreAnimation/CAGradientLayer.h"

#include "platform/CoreAnimation/LayerPainter.h"
#include "platform/Graphics/CGGradient.h"
#include "platform/Runtime/Values/NSArray.h"

IMPLEMENT(CAGradientLayer)

CAGradientLayer::CAGradientLayer() {
  startPoint_ = {0.5, 0};
  endPoint_ = {0.5, 1};
}

void CAGradientLayer::drawBackground(LayerPainter& painter) const {
  CALayer::drawBackground(painter);
  if (!colors_ || !colors_->count()) return;
  auto bounds = qt(this->bounds());
  auto pointInBounds = [&](CGPoint p) {
    return bounds.topLeft() + QPointF(p.x * bounds.width(), p.y * bounds.height());
  };
  std::vector<CGFloat> locations;
  if (locations_ && locations_->count() >= colors_->count())
    for (auto& each : *locations_) locations.push_back(unboxed<double>(each));
  QLinearGradient gradient(pointInBounds(startPoint_), pointInBounds(endPoint_));
  gradient.setStops(CGGradientCreateWithColors(colors_, locations)->stops().stops);
  painter.fillBounds(*this, gradient);
}
