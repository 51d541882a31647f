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

void CATransition::beginOnLayer(const CALayer& layer) { previousImage_ = LayerPainter::snapshotOf(layer); }
void CATransition::applyToLayerProgress(CALayer& layer, double progress) const {
  layer.showTransition(previousImage_ ? const_cast<CATransition*>(this) : nullptr, progress);
}

static bool equals(const String& name, const char* value) { return name && name->isEqualToString(value); }

static QPointF directionOf(const String& subtype) {
  if (equals(subtype, kCATransitionFromLeft)) return {-1, 0};
  if (equals(subtype, kCATransitionFromTop)) return {0, -1};
  if (equals(subtype, kCATransitionFromBottom)) return {0, 1};
  return {1, 0};
}
// Returns a rotation in perspective around the centre of an image, for the flip.
static QTransform perspectiveRotation(QSize size, QPointF side, double degrees) {
  // The perspective is that of a viewer whose distance is about three times the image's size.
  double scale = std::max(size.width(), size.height()) / 300.0;
  QTransform rotation;
  rotation.translate(size.width() / 2.0, size.height() / 2.0);
  rotation.scale(scale, scale);
  rotation.rotate((side.x() + side.y()) * degrees, side.x() ? Qt::YAxis : Qt::XAxis);
  rotation.scale(1 / scale, 1 / scale);
  rotation.translate(-size.width() / 2.0, -size.height() / 2.0);
  return rotation;
}

void CATransition::draw(LayerPainter& painter, const Ref<CGImage>& now, double progress) const {
  auto &previous = pixelsOf(previousImage_), &next = pixelsOf(now);
  auto side = directionOf(subtype_);
  auto& qtPainter = painter.painter();
  auto draw = [&](const QImage& image, double distance) {
    qtPainter.drawImage(QPointF(side.x() * distance * next.width(), side.y() * distance * next.height()), image);
  };
  if (equals(type_, kCATransitionPush)) {
    draw(previous, -progress);
    draw(next, 1 - progress);
  } else if (equals(type_, kCATransitionMoveIn)) {
    draw(previous, 0);
    draw(next, 1 - progress);
  } else if (equals(type_, kCATransitionReveal)) {
    draw(next, 0);
    draw(previous, -progress);
  } else if (equals(type_, kCATransitionFlip)) {
    bool isHalfWay = progress >= 0.5;
    qtPainter.setTransform(perspectiveRotation(next.size(), side, 180 * (isHalfWay ? progress - 1 : progress)), true);
    qtPainter.drawImage(0, 0, isHalfWay ? next : previous);
  } else {
    auto mixed = previous.copy(next.rect());
    QPainter mixing(&mixed);
    // This mode mixes the images in proportion to `progress`, even where one of them is transparent.
    mixing.setCompositionMode(QPainter::CompositionMode_Source);
    mixing.setOpacity(progress);
    mixing.drawImage(0, 0, next);
    mixing.end();
    qtPainter.drawImage(0, 0, mixed);
  }
}
