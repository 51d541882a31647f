#include "platform/UIKit/Desktop/DesktopFingers.h"

#include <QMouseEvent>
#include <QNativeGestureEvent>
#include <QTouchEvent>
#include <QWheelEvent>

#include "platform/CoreAnimation/CAAnimation.h"

using Phase = PointerInput::Phase;

DesktopFingers::DesktopFingers(const ScreenPlacement& placement) : placement_(placement) {
  passCallback_ = NSRunLoop::mainRunLoop()->callAfterEachPass([this] { deliverMoves(); });
}
bool DesktopFingers::handleEvent(QEvent& event) {
  switch (event.type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease: handleMouse(static_cast<QMouseEvent&>(event)); break;
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd: handleTouches(static_cast<QTouchEvent&>(event)); break;
    case QEvent::TouchCancel: cancelTouches(); break;
    case QEvent::Wheel: handleWheel(static_cast<QWheelEvent&>(event)); break;
    case QEvent::NativeGesture: handlePinch(static_cast<QNativeGestureEvent&>(event)); break;
    default: return false;
  }
  event.accept();  // otherwise Qt would also send mouse events for the first finger
  return true;
}

// Returns when the event happened, on our clock. A busy program receives events late: if it used the time of arrival, a
// flick would lose its momentum, and a double click would become two clicks. The event with the shortest delay so far
// shows how the desktop's clock relates to ours. If an event seems to be more than half a second late, the clocks are
// compared again. Events from a remote computer may have no timestamp.
double DesktopFingers::timeOfEvent(const QInputEvent& event) {
  constexpr double maximumDelay = 0.5;
  auto now = CACurrentMediaTime(), clockStart = now - double(event.timestamp()) / 1000;
  if (!event.timestamp()) return now;
  if (clockStart < clockStart_ || clockStart > clockStart_ + maximumDelay) clockStart_ = clockStart;
  return now - (clockStart - clockStart_);
}

void DesktopFingers::handleMouse(const QMouseEvent& event) {
  bool moves = event.type() == QEvent::MouseMove;
  bool isFinger = moves ? event.buttons() & Qt::LeftButton : event.button() == Qt::LeftButton;
  if (!isFinger || !DesktopInput::pointers) return;
  auto phase = moves ? Phase::Move : event.type() == QEvent::MouseButtonPress ? Phase::Down : Phase::Up;
  DesktopInput::pointers({{phase, placement_.pointOnScreen(event.position()), timeOfEvent(event)}});
}

static Phase phaseOf(const QEventPoint& finger) {
  if (finger.state() == QEventPoint::Pressed) return Phase::Down;
  return finger.state() == QEventPoint::Released ? Phase::Up : Phase::Move;
}
// An event lists all fingers on the touch screen. Some desktops send one event for each moving finger. So moves are
// collected until the end of the run-loop pass, otherwise two fingers would seem to move one after the other.
void DesktopFingers::handleTouches(const QTouchEvent& event) {
  auto time = timeOfEvent(event);
  touches_.clear();
  for (auto& finger : event.points()) {
    PointerInput input{phaseOf(finger), placement_.pointOnScreen(finger.position()), time, finger.id() + 1};
    if (input.phase != Phase::Up) touches_.push_back(input);
    if (finger.state() == QEventPoint::Stationary) continue;
    if (input.phase != Phase::Move) deliverMoves();  // pending moves come first, or a quick flick would look like a tap
    std::erase_if(moves_, [&](auto& earlier) { return earlier.finger == input.finger; });
    moves_.push_back(input);
    if (input.phase != Phase::Move) deliverMoves();
  }
}
void DesktopFingers::deliverMoves() {
  if (!moves_.empty() && DesktopInput::pointers) DesktopInput::pointers(std::exchange(moves_, {}));
}
// The desktop cancels all touches, for example because it has recognised a gesture of its own or the palm of a hand.
// The event doesn't list them.
void DesktopFingers::cancelTouches() {
  moves_ = std::exchange(touches_, {});
  for (auto& input : moves_) input.phase = Phase::Cancel;
  deliverMoves();
}

void DesktopFingers::handleWheel(const QWheelEvent& event) {
  constexpr double notch = 120, pointsPerNotch = 60;
  auto distance =
      event.hasPixelDelta() ? QPointF(event.pixelDelta()) : QPointF(event.angleDelta()) / notch * pointsPerNotch;
  if (event.modifiers() & Qt::ShiftModifier) distance = distance.transposed();
  bool pinches = event.modifiers().testFlag(Qt::ControlModifier);
  if (DesktopInput::wheel)
    DesktopInput::wheel({placement_.pointOnScreen(event.position()), {distance.x(), distance.y()}, pinches});
}
void DesktopFingers::handlePinch(const QNativeGestureEvent& event) {
  bool spreads = event.gestureType() == Qt::ZoomNativeGesture, ends = event.gestureType() == Qt::EndNativeGesture;
  if ((spreads || ends) && DesktopInput::pinch)
    DesktopInput::pinch(placement_.pointOnScreen(event.position()), ends ? 0 : 1 + event.value());
}
