#include "platform/CoreAnimation/CATransition.h"

#include <algorithm>

#include "platform/CoreAnimation/CALayer.h"
#include "platform/CoreAnimation/LayerPainter.h"
#include "platform/Runtime/Values/NSString.h"

IMPLEMENT(CATransition)

CATransition::CATransition() {
  type_ = kCATransitionFade;
  subtype_ = kCATransitionFromRight;
}

void CATransition::beginOnLayer(const CALayer& layer) { previousImage_ = LayerPainter::lastFrameOf(layer); }
void CATransition::applyToLayerProgress(CALayer& layer, double progress) const {
  layer.showTransition(previousImage_ ? const_cast<CATransition*>(this) : nullptr, progress);
}

static bool is(const String& name, const char* what) { return name && name->isEqualToString(what); }

static QPointF sideOf(const String& subtype) {
  if (is(subtype, kCATransitionFromLeft)) return {-1, 0};
  if (is(subtype, kCATransitionFromTop)) return {0, -1};
  if (is(subtype, kCATransitionFromBottom)) return {0, 1};
  return {1, 0};
}
// Around the middle of the picture, away from the side.
static QTransform turned(QSize size, QPointF side, double degrees) {
  double far = std::max(size.width(), size.height()) / 300.0;  // the eye is at three times that distance
  QTransform turn;
  turn.translate(size.width() / 2.0, size.height() / 2.0);
  turn.scale(far, far);
  turn.rotate((side.x() + side.y()) * degrees, side.x() ? Qt::YAxis : Qt::XAxis);
  turn.scale(1 / far, 1 / far);
  turn.translate(-size.width() / 2.0, -size.height() / 2.0);
  return turn;
}

void CATransition::draw(LayerPainter& painter, const Ref<CGImage>& now, double progress) const {
  auto &former = pixelsOf(previousImage_), &next = pixelsOf(now);
  auto side = sideOf(subtype_);
  auto& on = painter.painter();
  auto draw = [&](const QImage& picture, double away) {
    on.drawImage(QPointF(side.x() * away * next.width(), side.y() * away * next.height()), picture);
  };
  if (is(type_, kCATransitionPush)) {
    draw(former, -progress);
    draw(next, 1 - progress);
  } else if (is(type_, kCATransitionMoveIn)) {
    draw(former, 0);
    draw(next, 1 - progress);
  } else if (is(type_, kCATransitionReveal)) {
    draw(next, 0);
    draw(former, -progress);
  } else if (is(type_, kCATransitionFlip)) {
    bool isHalfWay = progress >= 0.5;
    on.setTransform(turned(next.size(), side, 180 * (isHalfWay ? progress - 1 : progress)), true);
    on.drawImage(0, 0, isHalfWay ? next : former);
  } else {
    auto mixed = former.copy(next.rect());
    QPainter mixing(&mixed);
    mixing.setCompositionMode(QPainter::CompositionMode_Source);  // so much of each, also where one is transparent
    mixing.setOpacity(progress);
    mixing.drawImage(0, 0, next);
    mixing.end();
    on.drawImage(0, 0, mixed);
  }
}
