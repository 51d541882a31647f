#include "platform/UIKit/Gestures/UIGestureRecognizer.h"

#include <algorithm>

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Gestures/Touches.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(UIGestureRecognizer)

void UIGestureRecognizer::addTargetAction(const Object& target, Selector action) {
  removeTargetAction(target, action);
  actions_.push_back({target, action});
}
void UIGestureRecognizer::removeTargetAction(const Object& target, Selector action) {
  std::erase_if(actions_, [&](auto& a) {
    return (!target || a.target.pointsTo(target.root())) && (!action || a.selector == action);
  });
}

UIGestureRecognizerState UIGestureRecognizer::state() const { return state_; }
Ref<UIView> UIGestureRecognizer::view() const { return view_; }
void UIGestureRecognizer::setView(const Ref<UIView>& view) {
  cancelGesture();
  view_ = view;
}
bool UIGestureRecognizer::enabled() const { return enabled_; }
void UIGestureRecognizer::setEnabled(bool enabled) {
  change("enabled", [&] { enabled_ = enabled; });
  if (!enabled) cancelGesture();
}

void UIGestureRecognizer::requireGestureRecognizerToFail(const Ref<UIGestureRecognizer>& other) {
  if (std::any_of(mustFailFirst_.begin(), mustFailFirst_.end(), [&](auto& r) { return r.pointsTo(other.root()); }))
    return;
  mustFailFirst_.push_back(other);
  other->waitingForThis_.push_back(this);
}

// ---- touches

bool UIGestureRecognizer::shouldReceiveTouch(const Ref<UITouch>& touch) {
  auto receiver = delegate();
  return enabled_ && (!receiver || receiver->gestureRecognizerShouldReceiveTouch(this, touch));
}

bool UIGestureRecognizer::acceptsStrayTouches() const {
  auto view = this->view();
  return view && view->scrollingRecognizer().get() == this;
}

std::vector<Ref<UITouch>> UIGestureRecognizer::touchesDown() const {
  std::vector<Ref<UITouch>> down;
  std::copy_if(touches_.begin(), touches_.end(), std::back_inserter(down), [](auto& t) { return t->isDown(); });
  return down;
}
uint64_t UIGestureRecognizer::numberOfTouches() const { return touchesDown().size(); }
CGFloat UIGestureRecognizer::farthestMovement() const {
  CGFloat farthest = 0;
  for (auto& touch : touchesDown()) farthest = std::max(farthest, touch->farthestMovement());
  return farthest;
}

static CGPoint middleOf(const std::vector<CGPoint>& points) {
  CGPoint middle;
  for (auto& p : points) {
    middle.x += p.x / double(points.size());
    middle.y += p.y / double(points.size());
  }
  return middle;
}

void UIGestureRecognizer::ignoreTouch(const Ref<UITouch>& ignored) {
  std::erase(touches_, ignored);
  std::vector<CGPoint> remaining;
  for (auto& touch : touchesDown()) remaining.push_back(touch->locationInView(nullptr));
  if (!remaining.empty()) location_ = middleOf(remaining);
}

void UIGestureRecognizer::handleEvent(const Ref<UIEvent>& event) {
  KeepAlive alive(this);
  UITouchPhase phase = UITouchPhaseStationary;
  std::vector<CGPoint> down, lifted;
  auto eventTouches = event->touchesForGestureRecognizer(this);
  bool hasJoined = false;
  for (auto& object : *eventTouches) {
    auto touch = as<UITouch>(object);
    if (!canJoin(touch)) continue;
    addTouch(touch);
    hasJoined |= tracksTouch(touch);
  }
  for (auto& object : *eventTouches) {
    auto touch = as<UITouch>(object);
    if (!tracksTouch(touch)) continue;
    if (touch->phase() != UITouchPhaseStationary) phase = touch->phase();
    (touch->isDown() ? down : lifted).push_back(touch->locationInView(nullptr));
  }
  if (down.empty() && lifted.empty()) return;
  location_ = middleOf(down.empty() ? lifted : down);
  eventTime_ = event->timestamp();

  if (isOver()) return;
  if (hasJoined) phase = UITouchPhaseBegan;
  if (phase == UITouchPhaseBegan) touchesBegan();
  if (phase == UITouchPhaseMoved) touchesMoved();
  if (phase == UITouchPhaseEnded) touchesEnded();
  if (phase == UITouchPhaseCancelled) cancelGesture();
}
bool UIGestureRecognizer::canJoin(const Ref<UITouch>& touch) const {
  if (!deferredStates_.empty() || tracksTouch(touch)) return false;
  return touch->phase() == UITouchPhaseBegan ||
         (touch->phase() == UITouchPhaseMoved && canRejoin(*touch) && !isInActiveGesture(touch));
}
// Adds a finger to the gesture. If the gesture has already begun, views no longer receive that finger, and it is
// ignored if there are too many, for example a palm.
void UIGestureRecognizer::addTouch(const Ref<UITouch>& touch) {
  dropTouchesOfEndedGesture();
  if (hasBegun()) Touches::cancelInView(touch);
  if (!hasBegun() || numberOfTouches() < maximumTouches()) touches_.push_back(touch);
}
// Fingers can stay on the screen after their gesture has ended. This removes them before a new finger is added, so that
// the next gesture can begin. Fingers that take part in another gesture stay.
void UIGestureRecognizer::dropTouchesOfEndedGesture() {
  auto fingers = touchesDown();
  if (!isOver() || std::any_of(fingers.begin(), fingers.end(), isInActiveGesture)) return;
  touches_.clear();
  resetIfOver();
}
bool UIGestureRecognizer::isInActiveGesture(const Ref<UITouch>& finger) {
  auto recognizers = finger->gestureRecognizers();
  return std::any_of(recognizers->begin(), recognizers->end(), [&](auto& each) {
    auto recognizer = as<UIGestureRecognizer>(each);
    return recognizer->hasBegun() && recognizer->tracksTouch(finger);
  });
}
bool UIGestureRecognizer::tracksTouch(const Ref<UITouch>& touch) const {
  return std::find(touches_.begin(), touches_.end(), touch) != touches_.end();
}

void UIGestureRecognizer::startTimer(double seconds) {
  cancelPreviousPerformRequestsWithTarget(this);
  performSelectorWithObjectAfterDelayInModes(this, "handleTimeout", nullptr, seconds, arrayOf(NSRunLoopCommonModes));
}
void UIGestureRecognizer::handleTimeout() {
  if (!isOver()) timerFired();
  resetIfOver();
}

static CGPoint convert(CGPoint inWindow, const Ref<UIView>& from, const Ref<UIView>& to) {
  auto window = from ? from->window() : nullptr;
  return window && to ? window->convertPointToView(inWindow, to) : inWindow;
}
CGPoint UIGestureRecognizer::locationInView(const Ref<UIView>& view) const { return convert(location_, view_, view); }
CGPoint UIGestureRecognizer::locationOfTouchInView(uint64_t index, const Ref<UIView>& view) const {
  auto down = touchesDown();
  return index < down.size() ? down[index]->locationInView(view) : locationInView(view);
}

// ---- states

bool UIGestureRecognizer::hasBegun() const {
  return state_ == UIGestureRecognizerStateBegan || state_ == UIGestureRecognizerStateChanged ||
         !deferredStates_.empty();
}

void UIGestureRecognizer::setState(UIGestureRecognizerState state) {
  if (isOver()) return;
  KeepAlive alive(this);
  if (state_ != UIGestureRecognizerStatePossible) return changeState(state);
  if (state >= UIGestureRecognizerStateCancelled) return changeState(UIGestureRecognizerStateFailed);
  if (!deferredStates_.empty() || isWaitingForOthers()) {  // the required recognizers must fail first
    if (state != UIGestureRecognizerStateChanged) deferredStates_.push_back(state);
    return;
  }
  if (!shouldBegin() || !enabled_)
    return changeState(UIGestureRecognizerStateFailed);  // the delegate may have disabled this recognizer
  cancelOtherRecognizers();
  changeState(state);
}

void UIGestureRecognizer::changeState(UIGestureRecognizerState state) {
  bool wasPossible = state_ == UIGestureRecognizerStatePossible;
  change("state", [&] { state_ = state; });
  if (state != UIGestureRecognizerStateFailed) {
    if (wasPossible)
      for (auto& t : std::vector(touches_)) Touches::cancelInView(t);
    for (auto& a : std::vector(actions_))
      if (auto target = a.target.get()) performSelectorWithObject(target, a.selector, this);
  }
  if (wasPossible) notifyWaitingRecognizers();
}

// Notifies the recognizers that wait for this one. They can begin if it has failed, and fail otherwise.
void UIGestureRecognizer::notifyWaitingRecognizers() {
  deferredStates_.clear();
  for (auto& weak : std::vector(waitingForThis_)) {
    auto other = weak.get();
    if (!other || other->state_ != UIGestureRecognizerStatePossible) continue;
    if (state_ != UIGestureRecognizerStateFailed) {
      if (!other->touches_.empty()) other->fail();
    } else if (!other->isWaitingForOthers()) {
      for (auto state : std::exchange(other->deferredStates_, {})) other->setState(state);
    }
    other->resetIfOver();
  }
}
bool UIGestureRecognizer::isWaitingForOthers() const {
  return std::any_of(mustFailFirst_.begin(), mustFailFirst_.end(), [](auto& weak) {
    auto other = weak.get();
    return other && other->state_ == UIGestureRecognizerStatePossible && !other->touches_.empty();
  });
}

bool UIGestureRecognizer::shouldBegin() {
  auto receiver = delegate();
  if (receiver && !receiver->gestureRecognizerShouldBegin(this)) return false;
  // The touched views and their superviews can also prevent the gesture. The recognizer's own view is called last, even
  // if the touched views have been removed from it.
  auto recognizerView = view();
  for (auto& t : std::vector(touches_))
    for (auto v = t->view(); v && v != recognizerView; v = v->superview())
      if (!v->gestureRecognizerShouldBegin(this)) return false;
  return !recognizerView || recognizerView->gestureRecognizerShouldBegin(this);
}

static bool allowsSimultaneous(const Ref<UIGestureRecognizer>& one, const Ref<UIGestureRecognizer>& other) {
  auto delegate = one->delegate();
  return delegate && delegate->gestureRecognizerShouldRecognizeSimultaneouslyWithGestureRecognizer(one, other);
}
void UIGestureRecognizer::cancelOtherRecognizers() {
  for (auto& t : std::vector(touches_)) {
    auto recognizers = t->gestureRecognizers();
    for (auto& object : *recognizers) {
      auto other = as<UIGestureRecognizer>(object);
      if (other.get() == this || other->isOver() || !other->tracksTouch(t) || !canPreventGestureRecognizer(other))
        continue;
      if (!allowsSimultaneous(this, other) && !allowsSimultaneous(other, this)) other->cancelGesture();
    }
  }
}

void UIGestureRecognizer::cancelGesture() {
  if (touches_.empty() || isOver()) return;
  setState(UIGestureRecognizerStateCancelled);
  resetIfOver();
}
void UIGestureRecognizer::resetIfOver() {
  if (!isOver() || !touchesDown().empty()) return;
  change("state", [&] { state_ = UIGestureRecognizerStatePossible; });
  touches_.clear();
  cancelPreviousPerformRequestsWithTarget(this);
  reset();
}

// ---- the recognizers of a view

Array UIView::gestureRecognizers() const {
  static auto& none = *new Array(make<NSArray>());
  return gestureRecognizers_ ? gestureRecognizers_ : none;
}
void UIView::addGestureRecognizer(const Ref<UIGestureRecognizer>& recognizer) {
  if (auto previous = recognizer->view()) previous->removeGestureRecognizer(recognizer);
  gestureRecognizers_ = gestureRecognizers()->arrayByAddingObject(recognizer);
  recognizer->setView(this);
}
void UIView::removeGestureRecognizer(const Ref<UIGestureRecognizer>& recognizer) {
  // The argument may be a reference into the array that is replaced below.
  Ref<UIGestureRecognizer> removed = recognizer;
  if (removed->view().root() != this) return;
  auto remaining = as<NSMutableArray>(gestureRecognizers()->mutableCopy());
  remaining->removeObjectIdenticalTo(removed);
  gestureRecognizers_ = remaining;
  removed->setView(nullptr);
}
