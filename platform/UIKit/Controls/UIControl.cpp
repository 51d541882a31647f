#include "platform/UIKit/Controls/UIControl.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Gestures/UIPanGestureRecognizer.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"

IMPLEMENT(UIControl)

// ---- actions

void UIControl::addTargetActionForControlEvents(const Object& target, Selector action, UIControlEvents events) {
  for (auto& a : actions_)
    if (a.selector == action && a.target.wasSet() == bool(target) && (!target || a.target.pointsTo(target.root()))) {
      a.events |= events;
      return;
    }
  actions_.push_back({target, action, events});
}
void UIControl::removeTargetActionForControlEvents(const Object& target, Selector action, UIControlEvents events) {
  for (auto& a : actions_)
    if ((!target || a.target.pointsTo(target.root())) && (!action || a.selector == action)) a.events &= ~events;
  std::erase_if(actions_, [](auto& a) { return !a.events; });
}
Ref<NSSet> UIControl::allTargets() const {
  auto targets = make<NSMutableSet>();
  for (auto& a : actions_)
    if (auto target = a.target.get()) targets->addObject(target);
  return targets;
}
Array UIControl::actionsForTargetForControlEvent(const Object& target, UIControlEvents event) const {
  std::vector<Object> names;
  for (auto& a : actions_)
    if ((a.events & event) && a.target.pointsTo(target.root())) names.push_back(a.selector.name());
  return make<NSArray>(std::move(names));
}

void UIControl::sendActionsForControlEvents(UIControlEvents events) { sendActions(events, nullptr); }
void UIControl::sendActions(uint64_t events, const Ref<UIEvent>& event) {
  KeepAlive alive(this);
  for (auto& a : std::vector(actions_)) {
    auto target = a.target.get();
    if ((a.events & events) && (target || !a.target.wasSet())) sendActionToForEvent(a.selector, target, event);
  }
}
void UIControl::sendActionToForEvent(Selector action, const Object& target, const Ref<UIEvent>& event) {
  UIApplication::sharedApplication()->sendActionToFromForEvent(action, target, this, event);
}

// ---- states

bool UIControl::enabled() const { return enabled_; }
void UIControl::setEnabled(bool enabled) {
  exchangeable<&UIControl::setEnabled>(
      *this, [&](bool enabled) { write<0>(enabled_, enabled, "enabled"); }, enabled);
}
bool UIControl::selected() const { return selected_; }
void UIControl::setSelected(bool selected) {
  exchangeable<&UIControl::setSelected>(
      *this, [&](bool selected) { write<0>(selected_, selected, "selected"); }, selected);
}
bool UIControl::highlighted() const { return highlighted_; }
void UIControl::setHighlighted(bool highlighted) {
  exchangeable<&UIControl::setHighlighted>(
      *this,
      [&](bool highlighted) {
        write<0>(highlighted_, highlighted, "highlighted");
        // Inside an animation block, this adds an animation of the full duration, although nothing changes. Otherwise
        // the block would end at once, before the user could see the highlighted state.
        if (auto pause = actionForLayerForKey(layer(), "opacity")) layer()->addAnimationForKey(pause, "highlighted");
      },
      highlighted);
}
UIControlState UIControl::state() const {
  return UIControlState(highlighted() * UIControlStateHighlighted + !enabled() * UIControlStateDisabled +
                        selected() * UIControlStateSelected);
}

// ---- touches

// A touch counts as inside until it is more than 70 points away from the control. If the control is no longer in a
// window, no touch is inside.
static bool isNear(const UIControl& control, UITouch& touch) {
  constexpr double slack = 70;
  return control.window() && CGRectContainsPoint(CGRectInset(control.bounds(), -slack, -slack),
                                                 touch.locationInView(const_cast<UIControl*>(&control)));
}

void UIControl::touchesBeganWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
  exchangeable<&UIControl::touchesBeganWithEvent>(
      *this,
      [&](const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
        auto touch = as<UITouch>(touches->anyObject());
        if (!enabled() || trackedTouch_ || !beginTrackingWithTouchWithEvent(touch, event)) return;
        trackedTouch_ = touch;
        isTouchInside_ = true;
        setHighlighted(true);
        sendActions(UIControlEventTouchDown | (touch->tapCount() > 1) * UIControlEventTouchDownRepeat, event);
      },
      touches, event);
}
void UIControl::touchesMovedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
  exchangeable<&UIControl::touchesMovedWithEvent>(
      *this,
      [&](const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
        if (!trackedTouch_ || !touches->containsObject(trackedTouch_)) return;
        bool wasInside = std::exchange(isTouchInside_, isNear(*this, *trackedTouch_));
        if (wasInside != isTouchInside_) setHighlighted(isTouchInside_);
        if (!continueTrackingWithTouchWithEvent(trackedTouch_, event)) return stopTracking();
        auto crossing = (wasInside != isTouchInside_) *
                        (isTouchInside_ ? UIControlEventTouchDragEnter : UIControlEventTouchDragExit);
        sendActions(crossing | (isTouchInside_ ? UIControlEventTouchDragInside : UIControlEventTouchDragOutside),
                    event);
      },
      touches, event);
}
void UIControl::touchesEndedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
  exchangeable<&UIControl::touchesEndedWithEvent>(
      *this,
      [&](const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
        if (!trackedTouch_ || !touches->containsObject(trackedTouch_)) return;
        auto touch = trackedTouch_;
        bool inside = isTouchInside_ = isNear(*this, *touch);
        stopTracking();
        endTrackingWithTouchWithEvent(touch, event);
        sendActions(inside ? UIControlEventTouchUpInside : UIControlEventTouchUpOutside, event);
      },
      touches, event);
}
void UIControl::touchesCancelledWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
  exchangeable<&UIControl::touchesCancelledWithEvent>(
      *this,
      [&](const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
        if (!trackedTouch_ || !touches->containsObject(trackedTouch_)) return;
        stopTracking();
        cancelTrackingWithEvent(event);
        sendActions(UIControlEventTouchCancel, event);
      },
      touches, event);
}
void UIControl::stopTracking() {
  trackedTouch_ = nullptr;
  setHighlighted(false);
}

// Prevents gesture recognizers of the surrounding views from taking single taps, and horizontal drags on controls such
// as sliders.
bool UIControl::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (!enabled() || recognizer->view().root() == this) return true;
  if (auto tap = as<UITapGestureRecognizer>(recognizer)) return tap->numberOfTapsRequired() > 1;
  auto pan = usesHorizontalDrags() ? as<UIPanGestureRecognizer>(recognizer) : nullptr;
  if (!pan) return true;
  auto translation = pan->translationInView(this);
  return std::abs(translation.y) > std::abs(translation.x);
}
