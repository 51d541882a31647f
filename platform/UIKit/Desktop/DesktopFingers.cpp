#include "platform/UIKit/Desktop/DesktopFingers.h"

#include <QMouseEvent>
#include <QWheelEvent>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/UIKit/Device/DesktopInput.h"

bool DesktopFingers::take(QEvent& event) {
  switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease: point(static_cast<QMouseEvent&>(event)); return true;
    case QEvent::Wheel: turnWheel(static_cast<QWheelEvent&>(event)); return true;
    default: return false;
  }
}

void DesktopFingers::point(const QMouseEvent& event) {
  using Phase = PointerInput::Phase;
  bool moves = event.type() == QEvent::MouseMove;
  bool isFinger = moves ? event.buttons() & Qt::LeftButton : event.button() == Qt::LeftButton;
  if (!isFinger || !DesktopInput::pointer) return;
  auto phase = moves ? Phase::Move : event.type() == QEvent::MouseButtonPress ? Phase::Down : Phase::Up;
  DesktopInput::pointer({phase, place_.onScreen(event.position()), CACurrentMediaTime()});
}

void DesktopFingers::turnWheel(const QWheelEvent& event) {
  constexpr double notch = 120, pointsANotch = 60;
  auto way = event.hasPixelDelta() ? QPointF(event.pixelDelta()) : QPointF(event.angleDelta()) / notch * pointsANotch;
  if (event.modifiers() & Qt::ShiftModifier) way = way.transposed();
  bool pinches = event.modifiers().testFlag(Qt::ControlModifier);
  if (DesktopInput::wheel) DesktopInput::wheel({place_.onScreen(event.position()), {way.x(), way.y()}, pinches});
}
