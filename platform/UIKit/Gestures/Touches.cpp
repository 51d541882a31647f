#include "platform/UIKit/Gestures/Touches.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Gestures/DialogKeys.h"
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"
#include "platform/UIKit/Gestures/UIKeyInput.h"
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"
#include "platform/UIKit/Gestures/WheelPinch.h"

[[maybe_unused]] static const bool connected = [] {
  DesktopInput::pointers = Touches::handlePointers;
  DesktopInput::key = Touches::handleKey;
  DesktopInput::wheel = Touches::handleWheel;
  DesktopInput::pinch = [](CGPoint point, double times) {  // by nothing once they have left
    times ? WheelPinch::shared().pinchBy(point, times) : WheelPinch::shared().end();
  };
  return true;
}();

static std::vector<Ref<UITouch>>& down() {
  static auto& fingers = *new std::vector<Ref<UITouch>>;
  return fingers;
}
static Ref<UIEvent>& latest() {
  static auto& event = *new Ref<UIEvent>;
  return event;
}

// ---- double taps

static CGFloat distance(CGPoint a, CGPoint b) { return std::hypot(a.x - b.x, a.y - b.y); }
namespace {
struct Tap {
  CGPoint place;
  int finger = 0;
  double time = 0;     // when the finger was last there
  uint64_t count = 0;  // of those in quick succession; none where the finger has dragged
  Weak<UIView> view;

  bool isRepeatedBy(const PointerInput& input) const {
    constexpr double soon = 0.35;
    double since = input.time - time;
    return count && since >= 0 && since < soon && distance(input.point, place) < Touches::doubleTapDistance;
  }
  void follow(const PointerInput& input) {
    if (input.finger != finger || input.phase == PointerInput::Phase::Down) return;
    time = input.time;
    if (distance(input.point, place) > Touches::slack || input.phase == PointerInput::Phase::Cancel) count = 0;
  }
};
}  // namespace
static Tap& latestTap() {
  static auto& tap = *new Tap;
  return tap;
}

// ---- from the desktop

Ref<UITouch> Touches::touchOfFinger(int finger) {
  auto at = std::find_if(down().begin(), down().end(), [&](auto& t) { return t->finger_ == finger; });
  return at == down().end() ? nullptr : *at;
}
bool Touches::isAnyDown() { return !down().empty(); }
bool Touches::areBeingHandled() { return bool(latest()); }

static CGPoint pointIn(const UIWindow& window, CGPoint onScreen) {
  return UIScreen::mainScreen()->stage()->convertPointToLayer(onScreen, window.layer());
}

void Touches::handlePointers(const std::vector<PointerInput>& inputs) {
  for (auto& input : inputs) latestTap().follow(input);
  moveTouches(inputs);
  for (auto& input : inputs) {
    if (input.phase == PointerInput::Phase::Down) beginTouch(input);
    if (input.phase >= PointerInput::Phase::Up) endTouch(input);
  }
}
// A finger that leaves from a new place has moved there first, otherwise a quick flick would be a tap.
bool Touches::hasMoved(const UITouch& touch, const PointerInput& input) {
  if (input.phase != PointerInput::Phase::Up) return input.phase == PointerInput::Phase::Move;
  auto window = touch.window();
  return window && touch.correctedLocation(pointIn(*window, input.point)) != touch.location_;
}
// Seen one after the other, two fingers that go the same way would spread and close all the time.
void Touches::moveTouches(const std::vector<PointerInput>& inputs) {
  std::vector<Ref<UITouch>> moved;
  for (auto& input : inputs) {
    auto touch = touchOfFinger(input.finger);
    if (!touch || !hasMoved(*touch, input)) continue;
    updateTouch(*touch, UITouchPhaseMoved, input);
    moved.push_back(touch);
  }
  if (!moved.empty()) sendToWindows(moved, inputs.front().time);
}
void Touches::beginTouch(const PointerInput& input) {
  WheelPinch::shared().end();
  if (auto touch = touchOfFinger(input.finger)) {  // nobody has said that it left
    updateTouch(*touch, UITouchPhaseCancelled, input);
    sendToWindows({touch}, input.time);
  }
  if (auto touch = createTouch(input)) sendToWindows({touch}, input.time);
}
void Touches::endTouch(const PointerInput& input) {
  auto touch = touchOfFinger(input.finger);
  if (!touch) return;
  bool isTap =
      !input.middle || touch->delivery_ == UITouch::Delivery::NoMore;  // a view alone would take a pinch for one
  bool ends = input.phase == PointerInput::Phase::Up && isTap;
  updateTouch(*touch, ends ? UITouchPhaseEnded : UITouchPhaseCancelled, input);
  sendToWindows({touch}, input.time);
}

static bool isOnScreenThat(bool (UIViewOwner::*isOnItsWay)() const, Ref<UIView> view) {
  for (; view; view = view->superview())
    if (auto owner = view->owner(); owner && (owner.get()->*isOnItsWay)()) return true;
  return false;
}
// The front one that takes touches there. A screen that leaves takes none, and lets none through.
static Ref<UIView> viewAt(CGPoint onScreen) {
  auto windows = UIApplication::sharedApplication()->windows();
  for (size_t i = windows->count(); i-- > 0;) {
    auto window = as<UIWindow>(windows[i]);
    if (auto view = window->hitTestWithEvent(pointIn(*window, onScreen), nullptr))
      return isOnScreenThat(&UIViewOwner::isLeaving, view) ? nullptr : view;
  }
  return {};
}

static CGPoint pointUnder(CGPoint inWindow, const UIView& view) {
  auto around = view.superview();
  return around ? view.pointShownAt(pointUnder(inWindow, *around)) : inWindow;
}
// What is touched on its way has the touch where it will lie: so far from where it shows.
static CGPoint wayToGo(const UIWindow& window, const Ref<UIView>& touched, CGPoint inWindow) {
  auto place = window.convertPointFromView(pointUnder(inWindow, *touched), touched);
  CGPoint way{place.x - inWindow.x, place.y - inWindow.y};
  return std::hypot(way.x, way.y) < 0.001 ? CGPoint() : way;
}

// What was tapped may have made way to something that is still moving there.
static bool hasMadeWayFor(const Ref<UIView>& former, Ref<UIView> view) {
  for (; view && !(former && former->isDescendantOfView(view)); view = view->superview())
    for (auto way : {"position", "affineTransform"})
      if (view->layer()->animationForKey(way)) return true;
  return false;
}

Ref<UITouch> Touches::createTouch(const PointerInput& input) {
  auto aim = input.middle.value_or(input.point);
  auto view = viewAt(aim);
  auto former = latestTap();
  bool repeats = former.isRepeatedBy(input);
  latestTap() = {input.point, input.finger, input.time, repeats ? former.count + 1 : 1, view};
  if (!view) return {};
  auto window = view->window();
  window->makeKeyWindow();
  auto touch = make<UITouch>();
  touch->window_ = window;
  touch->view_ = view;
  touch->remainingMove_ = wayToGo(*window, view, pointIn(*window, aim));
  touch->location_ = touch->start_ = touch->correctedLocation(pointIn(*window, input.point));
  touch->timestamp_ = input.time;
  touch->tapCount_ = latestTap().count;
  touch->finger_ = input.finger;
  // The second half of a double tap was meant for what has made way since, and so was a tap on what has come by itself,
  // as when a film is over: what comes can only be scrolled with it.
  bool isLate = isOnScreenThat(&UIViewOwner::isUnseen, view) ||
                (repeats && (isOnScreenThat(&UIViewOwner::isComing, view) || hasMadeWayFor(former.view.get(), view)));
  if (isLate) touch->delivery_ = UITouch::Delivery::NoMore;
  for (auto v = view; v; v = v->superview()) {
    auto all = v->gestureRecognizers();
    for (auto& each : *all) {
      auto recognizer = as<UIGestureRecognizer>(each);
      if ((!isLate || is<UIPanGestureRecognizer>(each)) && recognizer->shouldReceiveTouch(touch))
        touch->gestureRecognizers_.push_back(recognizer);
    }
  }
  down().push_back(touch);
  return touch;
}
void Touches::updateTouch(UITouch& touch, UITouchPhase phase, const PointerInput& input) {
  if (auto window = touch.window()) touch.location_ = touch.correctedLocation(pointIn(*window, input.point));
  if (distance(touch.location_, touch.start_) > slack) touch.mayBeTap_ = false;
  touch.timestamp_ = input.time;
  touch.phase_ = phase;
}

void Touches::sendToWindows(const std::vector<Ref<UITouch>>& changed, double time) {
  for (auto& t : down())
    if (std::find(changed.begin(), changed.end(), t) == changed.end()) t->phase_ = UITouchPhaseStationary;
  latest() = make<UIEvent>(make<NSArray>(std::vector<Object>(down().begin(), down().end())), time);
  std::erase_if(down(), [](auto& t) { return !t->isDown(); });
  std::vector<Ref<UIWindow>> told;
  for (auto& t : changed) {
    auto window = t->window();
    if (!window || std::find(told.begin(), told.end(), window) != told.end()) continue;
    told.push_back(window);
    window->sendEvent(latest());
  }
  if (down().empty()) latest() = nullptr;
}

// One that is held down is meant for what was in front when it was pressed.
void Touches::handleKey(const KeyInput& input) {
  static auto& pressedOn = *new Weak<UIView>;
  auto window = UIApplication::sharedApplication()->keyWindow();
  if (!window) return;
  auto front = as<UIView>(window->subviews()->lastObject());
  if (!input.repeats) pressedOn = front;
  if (pressedOn.get() == front) window->sendEvent(make<UIEvent>(input, CACurrentMediaTime()));
}
static CGPoint middleOf(const UIWindow& window) {
  auto room = window.bounds();
  return window.layer()->convertPointToLayer({CGRectGetMidX(room), CGRectGetMidY(room)},
                                             UIScreen::mainScreen()->stage());
}
// Dialogs lie in the middle, or cover the whole window. Whoever has yet to see one means something else.
std::function<void()> Touches::dialogActionForKey(const KeyInput& input) {
  auto window = UIApplication::sharedApplication()->keyWindow();
  auto front = window ? viewAt(middleOf(*window)) : nullptr;
  for (auto v = front; v; v = v->superview()) {
    auto dialog = as<DialogKeys>(Object(v));
    if (auto answer = dialog ? dialog->actionForKey(input) : nullptr)
      return isOnScreenThat(&UIViewOwner::isUnseen, front) ? [] {} : answer;
  }
  return {};
}

// Most wheels turn one way only: they also turn pages that lie side by side.
static void scroll(CGPoint onScreen, CGPoint way) {
  auto view = viewAt(onScreen);
  for (auto each : {way, CGPoint{std::abs(way.y) > std::abs(way.x) ? way.y : 0, 0}})
    for (auto v = view; v && each != CGPoint(); v = v->superview())
      if (v->scrollByWheel(each)) return;
}
static CGPoint latestWheelPlace;
CGPoint Touches::wheelPosition() { return latestWheelPlace; }
static bool wheelGoesOn = false;
bool Touches::isWheelContinuing() { return wheelGoesOn; }
void Touches::handleWheel(const WheelInput& input) {
  constexpr double rest = 0.15;
  static double latest = -rest;
  latestWheelPlace = input.point;
  if (input.pinches) return WheelPinch::shared().pinchByWheel(input);
  auto now = CACurrentMediaTime(), since = now - std::exchange(latest, now);
  wheelGoesOn = since >= 0 && since < rest;
  scroll(input.point, input.way);
  wheelGoesOn = false;
}
// Nobody types: the keys scroll what lies in the middle.
static void scrollWithKey(const UIWindow& window, const KeyInput& input) {
  constexpr CGFloat step = 60;
  using Key = KeyInput::Key;
  static constexpr std::pair<Key, CGPoint> ways[] = {
      {Key::Left, {step, 0}}, {Key::Right, {-step, 0}}, {Key::Up, {0, step}}, {Key::Down, {0, -step}}};
  for (auto& [key, way] : ways)
    if (key == input.key) scroll(middleOf(window), way);
}

// ---- to recognizers and views

void UIWindow::sendEvent(const Ref<UIEvent>& event) {
  if (event->type() == UIEventTypeTouches) return Touches::deliverToWindow(*this, event);
  if (auto typing = as<UIKeyInput>(Object(firstResponder()))) return typing->pressKey(event->key());
  if (auto answer = Touches::dialogActionForKey(event->key())) return answer();
  scrollWithKey(*this, event->key());
}
void Touches::deliverToWindow(UIWindow& window, const Ref<UIEvent>& event) {
  std::vector<Ref<UITouch>> touches;
  std::vector<Ref<UIGestureRecognizer>> seeing;
  auto its = event->touchesForWindow(&window);
  for (auto& t : *its) {
    touches.push_back(as<UITouch>(t));
    auto recognizers = touches.back()->gestureRecognizers();
    for (auto& r : *recognizers)
      if (std::find(seeing.begin(), seeing.end(), r) == seeing.end()) seeing.push_back(as<UIGestureRecognizer>(r));
  }
  for (auto& r : seeing) r->handleEvent(event);
  for (auto phase : {UITouchPhaseBegan, UITouchPhaseMoved, UITouchPhaseEnded, UITouchPhaseCancelled})
    notifyViews(touches, phase, event);
  for (auto& r : seeing) r->resetIfOver();
}

using Telling = void (UIResponder::*)(const Ref<NSSet>&, const Ref<UIEvent>&);
static constexpr Telling tellings[] = {&UIResponder::touchesBeganWithEvent, &UIResponder::touchesMovedWithEvent,
                                       nullptr, &UIResponder::touchesEndedWithEvent,
                                       &UIResponder::touchesCancelledWithEvent};

// A finger on what can be scrolled mostly means to do that. The view hears of it once it rests, or has left, so that
// nothing looks pressed meanwhile; but at once when something there wants to be dragged itself.
static bool mayScrollWhatLiesAround(const Ref<UIView>& touched) {
  std::vector<Ref<UIView>> inside{touched};
  for (auto v = touched->superview(); v; inside.push_back(v), v = v->superview())
    if (auto scrolling = v->scrollingRecognizer())
      return std::all_of(inside.begin(), inside.end(),
                         [&](auto& each) { return each->gestureRecognizerShouldBegin(scrolling); });
  return false;
}
void Touches::scheduleViewDelivery(const Ref<UITouch>& touch) {
  constexpr double rest = 0.1;
  bool waits = mayScrollWhatLiesAround(touch->view());
  touch->delivery_ = waits ? UITouch::Delivery::Waits : UITouch::Delivery::Comes;
  if (waits)
    performSelectorWithObjectAfterDelayInModes(touch, "reachView", nullptr, rest, arrayOf(NSRunLoopCommonModes));
}
void UITouch::reachView() {
  auto view = this->view();
  if (delivery_ != Delivery::Waits || phase_ == UITouchPhaseCancelled || !view) return;
  delivery_ = Delivery::Comes;
  auto phase = std::exchange(phase_, UITouchPhaseBegan);
  view->touchesBeganWithEvent(make<NSSet>(arrayOf(self())), latest());
  phase_ = phase;
}

void Touches::notifyViews(const std::vector<Ref<UITouch>>& touches, UITouchPhase phase, const Ref<UIEvent>& event) {
  using ToView = UITouch::Delivery;
  std::vector<std::pair<Ref<UIView>, std::vector<Object>>> told;
  for (auto& t : touches) {
    auto view = t->view();
    if (t->phase_ != phase || !view) continue;
    if (phase == UITouchPhaseBegan && t->delivery_ == ToView::NotYet) {
      bool first = std::none_of(down().begin(), down().end(), [&](auto& other) {
        return (other->toView_ == ToView::Comes || other->toView_ == ToView::Waits) && other->view() == view;
      });
      if (first || view->multipleTouchEnabled()) scheduleViewDelivery(t);
    }
    if (phase == UITouchPhaseEnded) t->reachView();
    if (t->delivery_ != ToView::Comes) continue;
    if (!t->isDown()) t->delivery_ = ToView::NoMore;
    auto at = std::find_if(told.begin(), told.end(), [&](auto& each) { return each.first == view; });
    if (at == told.end()) at = told.insert(at, {view, {}});
    at->second.push_back(t);
  }
  auto tell = tellings[phase];
  for (auto& [view, its] : told) (view.get()->*tell)(make<NSSet>(make<NSArray>(std::move(its))), event);
}

void Touches::cancelInView(const Ref<UITouch>& touch) {
  bool came = std::exchange(touch->delivery_, UITouch::Delivery::NoMore) == UITouch::Delivery::Comes;
  if (auto view = touch->view(); view && came) view->touchesCancelledWithEvent(make<NSSet>(arrayOf(touch)), latest());
}
