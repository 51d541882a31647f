#include <QtGui/qtestsupport_gui.h>
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QWindow>
#include <algorithm>

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Desktop/DesktopFingers.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Gestures/UILongPressGestureRecognizer.h"
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"
#include "platform/UIKit/Gestures/UIPinchGestureRecognizer.h"
#include "platform/UIKit/Gestures/UISwipeGestureRecognizer.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"
#include "tests/Finger.h"

namespace {

std::string calls;

// A view that records the touches that it receives.
class Pad : public UIView {
  OBJECT(Pad, UIView)
  void touchesBeganWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>&) override { note("began", touches); }
  void touchesMovedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>&) override { note("moved", touches); }
  void touchesEndedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>&) override { note("ended", touches); }
  void touchesCancelledWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>&) override {
    note("cancelled", touches);
  }
  void note(const char* phase, const Ref<NSSet>& touches) {
    auto touch = as<UITouch>(touches->anyObject());
    auto at = touch->locationInView(this);
    calls += format("%@%s(%g,%g)x%d ", name, phase, at.x, at.y, int(touch->tapCount()))->utf8();
  }
  String name = "";
};
IMPLEMENT(Pad)

// A target and delegate of gesture recognizers. It records what they recognize, and returns what the test has set.
class GestureRecorder : public NSObject, public UIGestureRecognizerDelegate {
  OBJECT(GestureRecorder, NSObject)
  void recognized(const Ref<UIGestureRecognizer>& recognizer) {
    static constexpr const char* states[] = {"possible", "began", "changed", "ended", "cancelled", "failed"};
    calls += name->utf8() + states[recognizer->state()] + " ";
  }
  OPERATION("recognized:", recognized)
  bool gestureRecognizerShouldBegin(Recognizer) override { return allowsBeginning; }
  bool gestureRecognizerShouldReceiveTouch(Recognizer, const Ref<UITouch>&) override { return acceptsTouches; }
  bool gestureRecognizerShouldRecognizeSimultaneouslyWithGestureRecognizer(Recognizer, Recognizer) override {
    return allowsSimultaneous;
  }
  String name = "";
  bool allowsBeginning = true, acceptsTouches = true, allowsSimultaneous = false;
};
IMPLEMENT(GestureRecorder)

class Touching : public testing::Test, protected Screen {
 protected:
  Touching() {
    calls.clear();
    window->addSubview(pad);
  }
  template <class T>
  Ref<T> recognizer(const Ref<UIView>& view, const char* name = "") {
    recorders.push_back(make<GestureRecorder>());
    recorders.back()->name = name;
    auto r = make<T>(Object(recorders.back()), "recognized:");
    r->setDelegate(recorders.back());
    view->addGestureRecognizer(r);
    return r;
  }
  std::string takeCalls() { return std::exchange(calls, {}); }

  Ref<Pad> pad = make<Pad>(CGRectMake(100, 100, 100, 100));
  std::vector<Ref<GestureRecorder>> recorders;
};

TEST_F(Touching, StaysWithTheViewWhereItBegan) {
  finger.down({110, 120});
  finger.move({10, 20});
  finger.up();
  finger.tap({110, 120});
  EXPECT_EQ(takeCalls(), "began(10,20)x1 moved(-90,-80)x1 ended(-90,-80)x1 began(10,20)x1 ended(10,20)x1 ");

  finger.tap({10, 10});
  pad->setUserInteractionEnabled(false);
  finger.tap({110, 120});
  EXPECT_EQ(takeCalls(), "");
}

TEST_F(Touching, ReachesAViewWithOneFingerUnlessItAllowsSeveral) {
  Finger other(clock, 1);
  for (bool allowsSeveral : {false, true}) {
    pad->setMultipleTouchEnabled(allowsSeveral);
    finger.down({110, 110});
    other.down({120, 120});
    other.up();
    finger.up();
    EXPECT_EQ(takeCalls(), allowsSeveral ? "began(10,10)x1 began(20,20)x2 ended(20,20)x2 ended(10,10)x1 "
                                         : "began(10,10)x1 ended(10,10)x1 ");
    clock.step(1);
  }
}

TEST_F(Touching, IsCancelledWhenAGestureIsRecognized) {
  recognizer<UITapGestureRecognizer>(window);
  finger.tap({110, 120});
  EXPECT_EQ(takeCalls(), "began(10,20)x1 cancelled(10,20)x1 ended ");
  finger.drag({110, 120}, {122, 120});  // moved too far for a tap
  EXPECT_TRUE(calls.find("moved") != calls.npos && calls.find("cancelled") == calls.npos) << calls;
}

// The wheel can be sent as a pinch of two fingers. A view that recognizes no pinches must not take them for taps.
TEST_F(Touching, IgnoresTapsOfTheWheel) {
  for (bool allowsSeveral : {false, true}) {
    pad->setMultipleTouchEnabled(allowsSeveral);
    DesktopInput::wheel({{150, 150}, {0, 60}, true});
    clock.step(1);
    auto all = takeCalls();
    EXPECT_TRUE(all.find("cancelled") != all.npos && all.find("ended") == all.npos) << all;
  }
}

TEST_F(Touching, PinchesWithTheWheel) {
  auto pinch = recognizer<UIPinchGestureRecognizer>(pad);
  auto pan = recognizer<UIPanGestureRecognizer>(pad, "pan:");
  auto tap = recognizer<UITapGestureRecognizer>(pad, "tap:");
  auto turnWheel = [&](CGFloat delta) {
    DesktopInput::wheel({{150, 150}, {0, delta}, true});
    clock.step(0.05);
  };
  for (CGFloat delta : {60.0, -60.0}) {
    turnWheel(delta);
    CGFloat scale = pinch->scale();
    turnWheel(delta);
    EXPECT_GT((pinch->scale() - scale) * delta, 0);
    EXPECT_GT(pinch->velocity() * delta, 0);
    EXPECT_EQ(pinch->locationInView(pad), (CGPoint{50, 50}));
    clock.step(1);
    EXPECT_EQ(pinch->numberOfTouches(), 0u) << "the simulated fingers must be lifted once the wheel rests";
    auto found = takeCalls();
    EXPECT_TRUE(found.find("pan") == found.npos && found.find("tap") == found.npos) << found;
    EXPECT_TRUE(found.ends_with(" ended ")) << "the pinch must end instead of being cancelled: " << found;
  }

  turnWheel(60);
  finger.down({150, 150});
  EXPECT_EQ(pinch->numberOfTouches(), 1u) << "a real finger must replace the simulated ones";
  turnWheel(60);
  EXPECT_EQ(pinch->numberOfTouches(), 1u);
  finger.up();
}

TEST_F(Touching, RecognizesPansPressesSwipesAndPinches) {
  auto pan = recognizer<UIPanGestureRecognizer>(pad);
  finger.down({110, 110});
  finger.move({114, 110});
  finger.move({130, 110});
  finger.move({150, 110});
  EXPECT_EQ(pan->translationInView(pad).x, 40);
  EXPECT_NEAR(pan->velocityInView(pad).x, 40 / 0.06, 200);
  finger.up(1);
  EXPECT_EQ(pan->velocityInView(pad).x, 0) << "a finger that has rested has no speed";
  EXPECT_EQ(takeCalls(), "began(10,10)x1 moved(14,10)x1 cancelled(30,10)x1 began changed ended ");
  pad->removeGestureRecognizer(pan);

  auto press = recognizer<UILongPressGestureRecognizer>(pad);
  finger.down({110, 110});
  clock.step(0.6);
  finger.move({190, 110});
  finger.up();
  EXPECT_EQ(takeCalls(), "began(10,10)x1 cancelled(10,10)x1 began changed ended ");
  finger.drag({110, 110}, {190, 110}, 1);  // too slow for a swipe
  EXPECT_EQ(takeCalls().find("cancelled"), std::string::npos);
  pad->removeGestureRecognizer(press);

  auto swipe = recognizer<UISwipeGestureRecognizer>(pad);
  swipe->setDirection(UISwipeGestureRecognizerDirectionLeft);
  finger.drag({190, 110}, {110, 114});
  EXPECT_TRUE(takeCalls().ends_with("ended "));
  finger.drag({110, 110}, {190, 110});
  finger.drag({190, 180}, {110, 110});
  finger.drag({190, 110}, {110, 110}, 2);
  EXPECT_FALSE(takeCalls().find("cancelled") != std::string::npos)
      << "a swipe must be straight, fast and in the right direction";
  pad->removeGestureRecognizer(swipe);

  auto pinch = recognizer<UIPinchGestureRecognizer>(pad);
  Finger other(clock, 1);
  finger.down({140, 150});
  other.down({160, 150});
  other.move({180, 150});
  EXPECT_EQ(pinch->scale(), 2);
  other.move({200, 150});
  EXPECT_GT(pinch->velocity(), 0);
  other.up();
  finger.up();
  EXPECT_TRUE(takeCalls().ends_with("began changed ended "));
}

// The palm or the other hand touches the screen beside the finger.
TEST_F(Touching, KeepsAGestureWithTheFingersThatBeganIt) {
  pad->setMultipleTouchEnabled(true);
  Finger palm(clock, 1), second(clock, 2);
  for (bool drags : {false, true}) {
    auto press = drags ? nullptr : recognizer<UILongPressGestureRecognizer>(pad, "gesture:");
    auto pan = drags ? recognizer<UIPanGestureRecognizer>(pad, "gesture:") : nullptr;
    if (pan) pan->setMaximumNumberOfTouches(1);
    auto gesture = drags ? Ref<UIGestureRecognizer>(pan) : Ref<UIGestureRecognizer>(press);
    finger.down({110, 110});
    clock.step(0.6);
    finger.move({130, 110});
    takeCalls();
    palm.down({190, 190});
    finger.move({140, 110});
    EXPECT_EQ(gesture->locationInView(pad), (CGPoint{40, 10}));
    finger.up();
    palm.up();
    EXPECT_EQ(takeCalls(), "gesture:changed gesture:ended ") << "the palm must not take part";
    pad->removeGestureRecognizer(gesture);
  }

  auto pinch = recognizer<UIPinchGestureRecognizer>(pad, "pinch:");
  finger.down({110, 150});
  palm.down({190, 150});
  second.down({150, 150});
  finger.up();
  palm.move({189, 150});
  EXPECT_EQ(takeCalls().find("pinch:"), std::string::npos) << "a change of fingers must not count as a pinch";
  palm.move({230, 150});
  EXPECT_EQ(pinch->scale(), 2);
  finger.down({110, 190});
  EXPECT_EQ(pinch->locationInView(pad), (CGPoint{90, 50}));
  for (auto each : {&finger, &second, &palm}) each->up();
}

TEST_F(Touching, PinchesBesideAPalm) {
  auto pinch = recognizer<UIPinchGestureRecognizer>(pad);
  Finger palm(clock, 1), second(clock, 2);
  palm.down({110, 190});
  finger.down({140, 150});
  second.down({160, 150});
  second.move({180, 150});
  EXPECT_EQ(pinch->scale(), 2);
  for (auto each : {&palm, &finger, &second}) each->up();
}

TEST_F(Touching, ContinuesADragWhileTheOtherHandTaps) {
  auto pan = recognizer<UIPanGestureRecognizer>(pad, "drag:");
  pan->setMaximumNumberOfTouches(1);
  auto button = make<UIView>(CGRectMake(80, 80, 20, 20));
  pad->addSubview(button);
  recognizer<UITapGestureRecognizer>(button, "tap:");
  finger.down({110, 110});
  finger.move({130, 110});
  takeCalls();
  Finger(clock, 1).tap({190, 190});
  finger.move({140, 110});
  EXPECT_EQ(takeCalls(), "tap:ended drag:changed ");
  finger.up();
}

// For example, a thumb that holds the device.
TEST_F(Touching, RecognizesGesturesBesideARestingFinger) {
  auto pan = recognizer<UIPanGestureRecognizer>(pad, "pan:");
  Finger thumb(clock, 1);
  recorders[0]->allowsBeginning = false;
  thumb.down({110, 110});
  thumb.move({110, 130});
  recorders[0]->allowsBeginning = true;
  finger.drag({150, 150}, {190, 150}, 0.02);
  EXPECT_EQ(pan->locationInView(pad), (CGPoint{90, 50})) << "the gesture must not include the thumb";
  EXPECT_NE(takeCalls().find("pan:began pan:ended "), std::string::npos);
  thumb.up();

  // While the resting finger is part of a gesture, the other finger begins none.
  recognizer<UILongPressGestureRecognizer>(pad, "press:");
  thumb.down({110, 110});
  clock.step(0.6);
  finger.drag({150, 150}, {190, 150}, 0.02);
  EXPECT_EQ(takeCalls().find("pan:"), std::string::npos);
  thumb.up();
  EXPECT_TRUE(takeCalls().ends_with("press:ended "));
}

TEST_F(Touching, ReleasesAWindowThatClosesUnderTheFinger) {
  auto alert = make<UIWindow>(window->bounds());
  alert->makeKeyAndVisible();
  Weak<UIGestureRecognizer> weakRecognizer = recognizer<UITapGestureRecognizer>(alert);
  finger.down({110, 110});
  alert->setHidden(true);
  alert = nullptr;
  finger.up();
  clock.step(1);
  EXPECT_FALSE(weakRecognizer);
}

// Passes Qt's events on to the application, as the device's own window does.
class TouchScreen : public QWindow {
 public:
  using State = QEventPoint::State;
  // A touch screen reports all fingers that touch it each time.
  void touch(const std::vector<std::pair<State, QPointF>>& fingers) {
    QList<QEventPoint> points;
    for (auto& [state, at] : fingers) points.push_back({int(points.size()), state, at, mapToGlobal(at)});
    Turn turn;
    qt_handleTouchEvent(this, device, points);
  }
  void deliver(QEvent&& event) {
    Turn turn;
    QCoreApplication::sendEvent(this, &event);
  }
  bool event(QEvent* event) override { return fingers_.handleEvent(*event) || QWindow::event(event); }

  QPointingDevice* device = QTest::createTouchDevice();

 private:
  ScreenPlacement place_{{320, 480}, {0, 0, 320, 480}};
  DesktopFingers fingers_{place_};
};

TEST_F(Touching, FollowsAllFingersOfATouchScreen) {
  constexpr auto pressed = QEventPoint::Pressed, moved = QEventPoint::Updated, resting = QEventPoint::Stationary,
                 released = QEventPoint::Released;
  TouchScreen screen;
  screen.resize(320, 480);
  screen.touch({{pressed, {110, 120}}});
  screen.touch({{released, {110, 120}}});
  EXPECT_EQ(takeCalls(), "began(10,20)x1 ended(10,20)x1 ") << "a touch must not be sent again as a mouse event";

  clock.step(1);
  auto pinch = recognizer<UIPinchGestureRecognizer>(pad, "pinch:");
  screen.touch({{pressed, {110, 150}}, {pressed, {130, 150}}});
  screen.touch({{moved, {140, 150}}, {resting, {130, 150}}});
  screen.touch({{resting, {140, 150}}, {moved, {160, 150}}});
  clock.step();
  EXPECT_EQ(takeCalls().find("pinch:"), std::string::npos) << "fingers that move in the same direction must not pinch";
  screen.touch({{resting, {140, 150}}, {moved, {180, 150}}});
  clock.step();
  EXPECT_EQ(pinch->scale(), 2);
  screen.deliver(QTouchEvent(QEvent::TouchCancel, screen.device));
  EXPECT_TRUE(takeCalls().ends_with("pinch:began pinch:cancelled "));
  EXPECT_FALSE(Touches::isAnyDown());

  screen.touch({{pressed, {110, 120}}});
  screen.deliver(QTouchEvent(QEvent::TouchCancel, screen.device));
  EXPECT_EQ(takeCalls(), "began(10,20)x1 cancelled(10,20)x1 ") << "a cancelled touch must not tap";
  for (double y : {120, 121}) screen.touch({{pressed, {110, y}}});
  screen.touch({{released, {110, 121}}});
  EXPECT_EQ(takeCalls(), "began(10,20)x1 cancelled(10,21)x1 began(10,21)x2 ended(10,21)x2 ")
      << "a new touch must cancel one whose release was never reported";
  EXPECT_FALSE(Touches::isAnyDown());

  clock.step(1);
  {
    Turn busy;
    screen.touch({{pressed, {110, 120}}});
    screen.touch({{moved, {160, 120}}});
    screen.touch({{released, {160, 120}}});
  }
  EXPECT_EQ(takeCalls(), "began(10,20)x1 moved(60,20)x1 ended(60,20)x1 ")
      << "a flick whose events arrive at once must not be a tap";
  screen.touch({{pressed, {110, 120}}});
  screen.touch({{released, {160, 120}}});
  EXPECT_EQ(takeCalls(), "began(10,20)x1 moved(60,20)x1 ended(60,20)x1 ")
      << "a flick without intermediate events must not be a tap";
}

TEST_F(Touching, TreatsTheLeftMouseButtonAsAFinger) {
  TouchScreen screen;
  for (auto button : {Qt::RightButton, Qt::LeftButton})
    for (auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease})
      screen.deliver(QMouseEvent(type, {110, 120}, {110, 120}, button, button, {}));
  EXPECT_EQ(takeCalls(), "began(10,20)x1 ended(10,20)x1 ");
}

// A busy program handles touches late. If it used the time of handling them, a flick would lose its momentum.
TEST_F(Touching, UsesTheTimesOfTheDesktopsEvents) {
  std::vector<double> times;
  auto previousHandler =
      std::exchange(DesktopInput::pointers, [&](auto& inputs) { times.push_back(inputs.front().time); });
  TouchScreen screen;
  auto began = CACurrentMediaTime();
  auto move = [&](uint64_t milliseconds) {
    QMouseEvent event(QEvent::MouseMove, {110, 120}, {110, 120}, Qt::NoButton, Qt::LeftButton, {});
    event.setTimestamp(milliseconds);
    screen.deliver(std::move(event));
    return times.back() - began;
  };
  EXPECT_NEAR(move(5000), 0, 0.001);
  clock.step(0.3);
  EXPECT_NEAR(move(5100), 0.1, 0.001);
  EXPECT_NEAR(move(5200), 0.2, 0.001);
  EXPECT_NEAR(move(0), 0.3, 0.001) << "an event without a time must use the current time";
  clock.step(10);
  EXPECT_NEAR(move(100), 10.3, 0.001) << "the desktop's clock has restarted";
  DesktopInput::pointers = previousHandler;
}

TEST_F(Touching, PinchesOnATouchpad) {
  auto pinch = recognizer<UIPinchGestureRecognizer>(pad);
  TouchScreen screen;
  QPointF middle(150, 150);
  auto deliver = [&](Qt::NativeGestureType type, double by) {  // at the pointer's position
    screen.deliver(QNativeGestureEvent(type, screen.device, 2, middle, middle, middle, by, {}));
  };
  auto spread = [&](double by) { deliver(Qt::ZoomNativeGesture, by); };
  spread(0.25);
  auto previousScale = pinch->scale();
  spread(0.25);
  EXPECT_NEAR(pinch->scale(), previousScale * 1.25, 0.001);
  EXPECT_EQ(pinch->locationInView(pad), (CGPoint{50, 50}));
  spread(-0.2);
  EXPECT_NEAR(pinch->scale(), previousScale, 0.001);
  middle = {110, 190};
  spread(0.25);
  EXPECT_EQ(pinch->locationInView(pad), (CGPoint{10, 90})) << "at another position, a new pinch must begin";
  clock.step(1);
  EXPECT_EQ(pinch->numberOfTouches(), 2u) << "fingers may rest on the touchpad";
  deliver(Qt::EndNativeGesture, 0);
  EXPECT_TRUE(takeCalls().ends_with(" ended "));
}

TEST_F(Touching, WaitsForAnotherGestureToFail) {
  auto once = recognizer<UITapGestureRecognizer>(pad, "once:"),
       twice = recognizer<UITapGestureRecognizer>(pad, "twice:");
  twice->setNumberOfTapsRequired(2);
  pad->setUserInteractionEnabled(true);
  auto onlyGestures = [&] {
    std::string found;
    auto words = String(takeCalls())->componentsSeparatedByString(" ");
    for (auto& word : *words)
      if (as<NSString>(word)->containsString(":")) found += word->description()->utf8() + " ";
    return found;
  };
  finger.tap({110, 110});
  finger.tap({110, 110});
  EXPECT_EQ(onlyGestures(), "once:ended once:ended twice:ended ") << "each of the two taps must be recognized, too";

  once->requireGestureRecognizerToFail(twice);
  clock.step(1);
  finger.tap({110, 110});
  EXPECT_EQ(onlyGestures(), "");
  clock.step(1);
  EXPECT_EQ(onlyGestures(), "once:ended ");
  finger.tap({110, 110});
  finger.tap({110, 110});
  clock.step(1);
  EXPECT_EQ(onlyGestures(), "twice:ended ");
  for (auto& recorder : recorders) recorder->allowsSimultaneous = true;
  clock.step(1);
  finger.tap({110, 110});
  finger.tap({110, 110});
  finger.tap({130, 130});
  clock.step(1);
  EXPECT_EQ(onlyGestures(), "twice:ended once:ended ") << "the single tap must still wait for the double tap to fail";
  EXPECT_EQ(once->locationInView(pad), (CGPoint{30, 30}));
  for (auto& recorder : recorders) recorder->allowsSimultaneous = false;

  // A drag only waits for a pinch until one finger moves.
  auto pan = recognizer<UIPanGestureRecognizer>(pad, "pan:");
  pan->requireGestureRecognizerToFail(recognizer<UIPinchGestureRecognizer>(pad, "pinch:"));
  finger.drag({110, 110}, {150, 110}, 0.04);
  EXPECT_EQ(onlyGestures(), "pan:began pan:changed pan:ended ");
}

TEST_F(Touching, BelongsToTheInnermostGestureUnlessADelegateAllowsMore) {
  auto inner = recognizer<UIPanGestureRecognizer>(pad, "inner:"),
       outer = recognizer<UIPanGestureRecognizer>(window, "outer:");
  pad->setHidden(false);
  auto drag = [&] {
    takeCalls();
    finger.drag({110, 110}, {150, 110}, 0.02);
    auto all = takeCalls();
    return all.substr(all.find("inner") == all.npos ? all.find("outer")
                                                    : std::min(all.find("inner"), all.find("outer")));
  };
  EXPECT_EQ(drag(), "inner:began inner:ended ");
  recorders[1]->allowsSimultaneous = true;
  EXPECT_EQ(drag(), "inner:began outer:began inner:ended outer:ended ");
  recorders[0]->allowsBeginning = false;
  EXPECT_EQ(drag(), "outer:began outer:ended ");
  recorders[0]->allowsBeginning = true;
  recorders[0]->acceptsTouches = false;
  EXPECT_EQ(drag(), "outer:began outer:ended ");

  takeCalls();
  finger.down({110, 110});
  finger.move({150, 110});
  outer->setEnabled(false);
  outer->setEnabled(true);
  finger.move({190, 110});
  EXPECT_TRUE(takeCalls().ends_with("outer:began outer:cancelled "));
  finger.up();
}

class StillView : public UIView {
  OBJECT(StillView, UIView)
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override {
    if (disablesRecognizer) recognizer->setEnabled(false);
    return disablesRecognizer;
  }
  bool disablesRecognizer = false;
};
IMPLEMENT(StillView)

TEST_F(Touching, BeginsNoGestureThatItsViewRefuses) {
  auto still = make<StillView>(window->bounds());
  window->addSubview(still);
  still->addSubview(pad);
  recognizer<UIPanGestureRecognizer>(still, "pan:");
  finger.down({110, 110});
  pad->removeFromSuperview();
  finger.move({150, 110});
  finger.up();
  EXPECT_EQ(takeCalls().find("pan:"), std::string::npos);

  still->addSubview(pad);
  recognizer<UITapGestureRecognizer>(still, "tap:");
  still->disablesRecognizer = true;
  finger.tap({110, 110});
  EXPECT_EQ(takeCalls().find("tap:"), std::string::npos) << "the recognizer was disabled while it asked its view";
}

}  // namespace
