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
#include "platform/UIKit/Gestures/WheelPinch.h"

[[maybe_unused]] static const bool connected = [] {
  DesktopInput::pointers = Touches::handlePointers;
  DesktopInput::key = Touches::handleKey;
  DesktopInput::wheel = Touches::handleWheel;
  DesktopInput::pinch = [](CGPoint point, double scale) {  // the scale is 0 when the fingers are lifted
    scale ? WheelPinch::shared().pinchBy(point, scale) : WheelPinch::shared().end();
  };
  return true;
}();

static std::vector<Ref<UITouch>>& touchesOnScreen() {
  static auto& fingers = *new std::vector<Ref<UITouch>>;
  return fingers;
}
static Ref<UIEvent>& currentEvent() {
  static auto& event = *new Ref<UIEvent>;
  return event;
}

// ---- double taps

static CGFloat distance(CGPoint a, CGPoint b) { return std::hypot(a.x - b.x, a.y - b.y); }
namespace {
struct Tap {
  CGPoint location;
  int finger = 0;
  double time = 0;     // of the finger's latest event
  uint64_t count = 0;  // taps in quick succession; 0 after a drag
  Weak<UIView> view;

  bool isRepeatedBy(const PointerInput& input) const {
    constexpr double maximumPause = 0.35;
    double elapsed = input.time - time;
    return count && elapsed >= 0 && elapsed < maximumPause &&
           distance(input.point, location) < Touches::doubleTapDistance;
  }
  void update(const PointerInput& input) {
    if (input.finger != finger || input.phase == PointerInput::Phase::Down) return;
    time = input.time;
    if (distance(input.point, location) > Touches::dragThreshold || input.phase == PointerInput::Phase::Cancel)
      count = 0;
  }
};
}  // namespace
static Tap& latestTap() {
  static auto& tap = *new Tap;
  return tap;
}

// ---- input from the desktop

Ref<UITouch> Touches::touchOfFinger(int finger) {
  auto at =
      std::find_if(touchesOnScreen().begin(), touchesOnScreen().end(), [&](auto& t) { return t->finger_ == finger; });
  return at == touchesOnScreen().end() ? nullptr : *at;
}
bool Touches::isAnyDown() { return !touchesOnScreen().empty(); }
bool Touches::areBeingHandled() { return bool(currentEvent()); }

static CGPoint pointIn(const UIWindow& window, CGPoint onScreen) {
  return UIScreen::mainScreen()->stage()->convertPointToLayer(onScreen, window.layer());
}

void Touches::handlePointers(const std::vector<PointerInput>& inputs) {
  for (auto& input : inputs) latestTap().update(input);
  moveTouches(inputs);
  for (auto& input : inputs) {
    if (input.phase == PointerInput::Phase::Down) beginTouch(input);
    if (input.phase >= PointerInput::Phase::Up) endTouch(input);
  }
}
// A finger that is lifted at a new position has moved there first. Otherwise a quick flick would count as a tap.
bool Touches::hasMoved(const UITouch& touch, const PointerInput& input) {
  if (input.phase != PointerInput::Phase::Up) return input.phase == PointerInput::Phase::Move;
  auto window = touch.window();
  return window && touch.correctedLocation(pointIn(*window, input.point)) != touch.location_;
}
// Fingers that move at the same moment are handled together. One after the other, two fingers that move in parallel
// would look like a pinch.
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
  if (auto touch = touchOfFinger(input.finger)) {  // the end of this touch was never reported
    updateTouch(*touch, UITouchPhaseCancelled, input);
    sendToWindows({touch}, input.time);
  }
  if (auto touch = createTouch(input)) sendToWindows({touch}, input.time);
}
void Touches::endTouch(const PointerInput& input) {
  auto touch = touchOfFinger(input.finger);
  if (!touch) return;
  // The fingers of a simulated pinch are cancelled, not lifted, unless a gesture has used them. Otherwise a view that
  // can't be pinched would be tapped.
  bool isTap = !input.middle || touch->delivery_ == UITouch::Delivery::Ended;
  bool ends = input.phase == PointerInput::Phase::Up && isTap;
  updateTouch(*touch, ends ? UITouchPhaseEnded : UITouchPhaseCancelled, input);
  sendToWindows({touch}, input.time);
}

static bool isOnScreenWhere(bool (UIViewOwner::*condition)() const, Ref<UIView> view) {
  for (; view; view = view->superview())
    if (auto owner = view->owner(); owner && (owner.get()->*condition)()) return true;
  return false;
}
// Returns the frontmost view that accepts touches at this point. A disappearing screen accepts none, but still covers
// the views behind it.
static Ref<UIView> viewAt(CGPoint onScreen) {
  auto windows = UIApplication::sharedApplication()->windows();
  for (size_t i = windows->count(); i-- > 0;) {
    auto window = as<UIWindow>(windows[i]);
    if (auto view = window->hitTestWithEvent(pointIn(*window, onScreen), nullptr))
      return isOnScreenWhere(&UIViewOwner::isTransitioningOut, view) ? nullptr : view;
  }
  return {};
}

static CGPoint pointShownInView(CGPoint inWindow, const UIView& view) {
  auto superview = view.superview();
  return superview ? view.pointShownAt(pointShownInView(inWindow, *superview)) : inWindow;
}
// Returns how far the touched view has yet to move until its animation ends. A touch is shifted by this distance, so
// that it stays at the same point of the view.
static CGPoint remainingMoveOf(const UIWindow& window, const Ref<UIView>& touched, CGPoint inWindow) {
  auto finalPoint = window.convertPointFromView(pointShownInView(inWindow, *touched), touched);
  CGPoint move{finalPoint.x - inWindow.x, finalPoint.y - inWindow.y};
  return std::hypot(move.x, move.y) < 0.001 ? CGPoint() : move;
}

// Returns whether the second tap of a double tap is on another view than the first, and that view is still moving. In
// that case, it may have just replaced the view that was tapped first.
static bool isReplacementStillMoving(const Ref<UIView>& tappedView, Ref<UIView> view) {
  for (; view && !(tappedView && tappedView->isDescendantOfView(view)); view = view->superview())
    for (auto key : {"position", "affineTransform"})
      if (view->layer()->animationForKey(key)) return true;
  return false;
}

// Returns the view whose scrolling a new finger stops, or null. Another finger that touches the screen at the same
// time, or touches the stopped view while the first one scrolls on, counts as stopping it, too.
Ref<UIView> Touches::viewStoppedByFinger(const Ref<UIView>& touched, double time) {
  constexpr double simultaneous = 0.3;
  for (auto view = touched; view; view = view->superview())
    if (view->isTooFastToTouch()) return view;
  for (auto& other : touchesOnScreen()) {
    auto stopped = other->stoppedView_.get();
    if (!stopped) continue;
    auto recognizer = stopped->scrollingRecognizer();
    auto state = recognizer ? recognizer->state() : UIGestureRecognizerStateFailed;
    bool scrollsOn = state == UIGestureRecognizerStateBegan || state == UIGestureRecognizerStateChanged;
    if ((scrollsOn && touched->isDescendantOfView(stopped)) || time - other->startTime_ < simultaneous) return stopped;
  }
  return {};
}
Ref<UITouch> Touches::createTouch(const PointerInput& input) {
  auto target = input.middle.value_or(input.point);
  auto view = viewAt(target);
  auto previousTap = latestTap();
  bool isRepeated = previousTap.isRepeatedBy(input);
  latestTap() = {input.point, input.finger, input.time, isRepeated ? previousTap.count + 1 : 1, view};
  if (!view) return {};
  auto window = view->window();
  window->makeKeyWindow();
  auto touch = make<UITouch>();
  touch->window_ = window;
  touch->view_ = view;
  touch->remainingMove_ = remainingMoveOf(*window, view, pointIn(*window, target));
  touch->location_ = touch->start_ = touch->correctedLocation(pointIn(*window, input.point));
  touch->timestamp_ = touch->startTime_ = input.time;
  touch->tapCount_ = latestTap().count;
  touch->finger_ = input.finger;
  // The second tap of a double tap was meant for the view that was tapped first, even if another one has replaced it. A
  // tap on a screen that has just appeared by itself, for example at the end of a film, was meant for the previous
  // screen. Such touches, and those that stop the scrolling, are stray: no view receives them, and few gestures do.
  bool isMeantForOther = isOnScreenWhere(&UIViewOwner::hasJustAppearedByItself, view) ||
                         (isRepeated && (isOnScreenWhere(&UIViewOwner::isTransitioningIn, view) ||
                                         isReplacementStillMoving(previousTap.view.get(), view)));
  touch->stoppedView_ = viewStoppedByFinger(view, input.time);
  bool isStray = isMeantForOther || touch->stoppedView_;
  if (isStray) touch->delivery_ = UITouch::Delivery::Ended;
  for (auto v = view; v; v = v->superview()) {
    auto recognizers = v->gestureRecognizers();
    for (auto& each : *recognizers) {
      auto recognizer = as<UIGestureRecognizer>(each);
      if ((!isStray || recognizer->acceptsStrayTouches()) && recognizer->shouldReceiveTouch(touch))
        touch->gestureRecognizers_.push_back(recognizer);
    }
  }
  touchesOnScreen().push_back(touch);
  return touch;
}
void Touches::updateTouch(UITouch& touch, UITouchPhase phase, const PointerInput& input) {
  if (auto window = touch.window()) touch.location_ = touch.correctedLocation(pointIn(*window, input.point));
  touch.farthestMovement_ = std::max(touch.farthestMovement_, distance(touch.location_, touch.start_));
  touch.timestamp_ = input.time;
  touch.phase_ = phase;
}

void Touches::sendToWindows(const std::vector<Ref<UITouch>>& changed, double time) {
  for (auto& t : touchesOnScreen())
    if (std::find(changed.begin(), changed.end(), t) == changed.end()) t->phase_ = UITouchPhaseStationary;
  currentEvent() =
      make<UIEvent>(make<NSArray>(std::vector<Object>(touchesOnScreen().begin(), touchesOnScreen().end())), time);
  std::erase_if(touchesOnScreen(), [](auto& t) { return !t->isDown(); });
  std::vector<Ref<UIWindow>> notified;
  for (auto& t : changed) {
    auto window = t->window();
    if (!window || std::find(notified.begin(), notified.end(), window) != notified.end()) continue;
    notified.push_back(window);
    window->sendEvent(currentEvent());
  }
  if (touchesOnScreen().empty()) currentEvent() = nullptr;
}

// A key that is held down stops repeating when another view comes to the front, because it wasn't meant for that view.
void Touches::handleKey(const KeyInput& input) {
  static auto& pressedOn = *new Weak<UIView>;
  auto window = UIApplication::sharedApplication()->keyWindow();
  if (!window) return;
  auto front = as<UIView>(window->subviews()->lastObject());
  if (!input.repeats) pressedOn = front;
  if (pressedOn.get() == front) window->sendEvent(make<UIEvent>(input, CACurrentMediaTime()));
}
static CGPoint middleOf(const UIWindow& window) {
  auto bounds = window.bounds();
  return window.layer()->convertPointToLayer({CGRectGetMidX(bounds), CGRectGetMidY(bounds)},
                                             UIScreen::mainScreen()->stage());
}
// Looks for a dialog in the middle of the window, where all dialogs are. If the dialog has just appeared by itself, the
// key wasn't meant for it and does nothing.
std::function<void()> Touches::dialogActionForKey(const KeyInput& input) {
  auto window = UIApplication::sharedApplication()->keyWindow();
  auto front = window ? viewAt(middleOf(*window)) : nullptr;
  for (auto v = front; v; v = v->superview()) {
    auto dialog = as<DialogKeys>(Object(v));
    if (auto action = dialog ? dialog->actionForKey(input) : nullptr)
      return isOnScreenWhere(&UIViewOwner::hasJustAppearedByItself, front) ? [] {} : action;
  }
  return {};
}

// Scrolls the innermost view that can move in this direction. Most wheels only turn vertically, so they scroll
// horizontally if nothing can move vertically.
static void scrollViewsAt(CGPoint onScreen, CGPoint delta) {
  auto view = viewAt(onScreen);
  for (auto step : {delta, CGPoint{std::abs(delta.y) > std::abs(delta.x) ? delta.y : 0, 0}})
    for (auto v = view; v && step != CGPoint(); v = v->superview())
      if (v->scrollByWheel(step)) return;
}
static CGPoint latestWheelPosition;
CGPoint Touches::wheelPosition() { return latestWheelPosition; }
static bool wheelContinues = false;
bool Touches::isWheelContinuing() { return wheelContinues; }
void Touches::handleWheel(const WheelInput& input) {
  constexpr double pauseBetweenTurns = 0.15;
  static double lastTurn = -pauseBetweenTurns;
  latestWheelPosition = input.point;
  if (input.pinches) return WheelPinch::shared().pinchByWheel(input);
  auto now = CACurrentMediaTime(), elapsed = now - std::exchange(lastTurn, now);
  wheelContinues = elapsed >= 0 && elapsed < pauseBetweenTurns;
  scrollViewsAt(input.point, input.distance);
  wheelContinues = false;
}
// While no text is being edited, the arrow keys scroll the view in the middle of the window.
static void scrollWithKey(const UIWindow& window, const KeyInput& input) {
  constexpr CGFloat step = 60;
  using Key = KeyInput::Key;
  static constexpr std::pair<Key, CGPoint> deltas[] = {
      {Key::Left, {step, 0}}, {Key::Right, {-step, 0}}, {Key::Up, {0, step}}, {Key::Down, {0, -step}}};
  for (auto& [key, delta] : deltas)
    if (key == input.key) scrollViewsAt(middleOf(window), delta);
}

// ---- delivery to recognizers and views

void UIWindow::sendEvent(const Ref<UIEvent>& event) {
  if (event->type() == UIEventTypeTouches) return Touches::deliverToWindow(*this, event);
  if (auto textInput = as<UIKeyInput>(Object(firstResponder()))) return textInput->pressKey(event->key());
  if (auto runAction = Touches::dialogActionForKey(event->key())) return runAction();
  scrollWithKey(*this, event->key());
}
void Touches::deliverToWindow(UIWindow& window, const Ref<UIEvent>& event) {
  std::vector<Ref<UITouch>> touches;
  std::vector<Ref<UIGestureRecognizer>> interested;
  auto windowTouches = event->touchesForWindow(&window);
  for (auto& t : *windowTouches) {
    touches.push_back(as<UITouch>(t));
    auto recognizers = touches.back()->gestureRecognizers();
    for (auto& r : *recognizers)
      if (std::find(interested.begin(), interested.end(), r) == interested.end())
        interested.push_back(as<UIGestureRecognizer>(r));
  }
  for (auto& r : interested) r->handleEvent(event);
  for (auto phase : {UITouchPhaseBegan, UITouchPhaseMoved, UITouchPhaseEnded, UITouchPhaseCancelled})
    notifyViews(touches, phase, event);
  for (auto& r : interested) r->resetIfOver();
}

using TouchHandler = void (UIResponder::*)(const Ref<NSSet>&, const Ref<UIEvent>&);
static constexpr TouchHandler touchHandlers[] = {
    &UIResponder::touchesBeganWithEvent, &UIResponder::touchesMovedWithEvent, nullptr,
    &UIResponder::touchesEndedWithEvent, &UIResponder::touchesCancelledWithEvent};

// Returns whether the touch may be the start of scrolling. If so, the touched view receives it only after the finger
// has rested or was lifted, so that a button isn't highlighted while the user scrolls. A view that can be dragged
// itself, such as a slider, receives its touches immediately.
static bool mayScrollAround(const Ref<UIView>& touched) {
  std::vector<Ref<UIView>> inside{touched};
  for (auto v = touched->superview(); v; inside.push_back(v), v = v->superview())
    if (auto scrolling = v->scrollingRecognizer())
      return std::all_of(inside.begin(), inside.end(),
                         [&](auto& each) { return each->gestureRecognizerShouldBegin(scrolling); });
  return false;
}
void Touches::scheduleDeliveryToView(const Ref<UITouch>& touch) {
  constexpr double delay = 0.1;
  bool isDelayed = mayScrollAround(touch->view());
  touch->delivery_ = isDelayed ? UITouch::Delivery::Delayed : UITouch::Delivery::Active;
  if (isDelayed)
    performSelectorWithObjectAfterDelayInModes(touch, "deliverDelayedTouch", nullptr, delay,
                                               arrayOf(NSRunLoopCommonModes));
}
void UITouch::deliverDelayedTouch() {
  auto view = this->view();
  if (delivery_ != Delivery::Delayed || phase_ == UITouchPhaseCancelled || !view) return;
  delivery_ = Delivery::Active;
  auto phase = std::exchange(phase_, UITouchPhaseBegan);
  view->touchesBeganWithEvent(make<NSSet>(arrayOf(self())), currentEvent());
  phase_ = phase;
}

void Touches::notifyViews(const std::vector<Ref<UITouch>>& touches, UITouchPhase phase, const Ref<UIEvent>& event) {
  using Delivery = UITouch::Delivery;
  std::vector<std::pair<Ref<UIView>, std::vector<Object>>> touchesByView;
  for (auto& t : touches) {
    auto view = t->view();
    if (t->phase_ != phase || !view) continue;
    if (phase == UITouchPhaseBegan && t->delivery_ == Delivery::Undecided) {
      bool first = std::none_of(touchesOnScreen().begin(), touchesOnScreen().end(), [&](auto& other) {
        return (other->delivery_ == Delivery::Active || other->delivery_ == Delivery::Delayed) && other->view() == view;
      });
      if (first || view->multipleTouchEnabled()) scheduleDeliveryToView(t);
    }
    if (phase == UITouchPhaseEnded) t->deliverDelayedTouch();
    if (t->delivery_ != Delivery::Active) continue;
    if (!t->isDown()) t->delivery_ = Delivery::Ended;
    auto found =
        std::find_if(touchesByView.begin(), touchesByView.end(), [&](auto& each) { return each.first == view; });
    if (found == touchesByView.end()) found = touchesByView.insert(found, {view, {}});
    found->second.push_back(t);
  }
  auto handler = touchHandlers[phase];
  for (auto& [view, viewTouches] : touchesByView)
    (view.get()->*handler)(make<NSSet>(make<NSArray>(std::move(viewTouches))), event);
}

void Touches::cancelInView(const Ref<UITouch>& touch) {
  bool wasDelivered = std::exchange(touch->delivery_, UITouch::Delivery::Ended) == UITouch::Delivery::Active;
  if (auto view = touch->view(); view && wasDelivered)
    view->touchesCancelledWithEvent(make<NSSet>(arrayOf(touch)), currentEvent());
}
