#include "platform/CoreAnimation/CAGradientLayer.h"

#include "platform/CoreAnimation/LayerPainter.h"
#include "platform/Runtime/Values/NSArray.h"

IMPLEMENT(CAGradientLayer)

CAGradientLayer::CAGradientLayer() {
  startPoint_ = {0.5, 0};
  endPoint_ = {0.5, 1};
}

void CAGradientLayer::drawSurface(LayerPainter& painter) const {
  CALayer::drawSurface(painter);
  size_t count = colors_ ? colors_->count() : 0;
  if (!count) return;
  auto bounds = qt(this->bounds());
  auto place = [&](CGPoint p) { return bounds.topLeft() + QPointF(p.x * bounds.width(), p.y * bounds.height()); };
  QLinearGradient gradient(place(startPoint_), place(endPoint_));
  bool placed = locations_ && locations_->count() >= count;
  for (size_t i = 0; i < count; ++i)
    gradient.setColorAt(placed      ? unboxed<double>(locations_[i])
                        : count > 1 ? double(i) / double(count - 1)
                                    : 0,
                        colorOf(as<CGColor>(colors_[i])));
  painter.fill(*this, gradient);
}
