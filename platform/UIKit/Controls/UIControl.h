// A view that is operated: it follows the finger, and tells its targets what happens.
#pragma once
#include "platform/UIKit/Gestures/UIEvent.h"

enum UIControlEvents : uint64_t {
  UIControlEventTouchDown = 1,
  UIControlEventTouchDownRepeat = 2,
  UIControlEventTouchDragInside = 4,
  UIControlEventTouchDragOutside = 8,
  UIControlEventTouchDragEnter = 16,
  UIControlEventTouchDragExit = 32,
  UIControlEventTouchUpInside = 64,
  UIControlEventTouchUpOutside = 128,
  UIControlEventTouchCancel = 256,
  UIControlEventValueChanged = 4096,
  UIControlEventEditingDidBegin = 1 << 16,
  UIControlEventEditingChanged = 1 << 17,
  UIControlEventEditingDidEnd = 1 << 18,
  UIControlEventEditingDidEndOnExit = 1 << 19,
  UIControlEventAllTouchEvents = 0xfff,
  UIControlEventAllEditingEvents = 0xf0000,
  UIControlEventAllEvents = 0xffffffff
};
constexpr UIControlEvents operator|(UIControlEvents a, UIControlEvents b) {
  return UIControlEvents(uint64_t(a) | uint64_t(b));
}
enum UIControlState : uint64_t {
  UIControlStateNormal = 0,
  UIControlStateHighlighted = 1,
  UIControlStateDisabled = 2,
  UIControlStateSelected = 4
};
enum UIControlContentVerticalAlignment : int64_t {
  UIControlContentVerticalAlignmentCenter,
  UIControlContentVerticalAlignmentTop,
  UIControlContentVerticalAlignmentBottom,
  UIControlContentVerticalAlignmentFill
};
enum UIControlContentHorizontalAlignment : int64_t {
  UIControlContentHorizontalAlignmentCenter,
  UIControlContentHorizontalAlignmentLeft,
  UIControlContentHorizontalAlignmentRight,
  UIControlContentHorizontalAlignmentFill
};

class UIControl : public UIView {
  OBJECT(UIControl, UIView)

  // Targets are not owned. An action may take the control and the event. The same one is added once; without a target,
  // the first one that answers it gets it, from the control on.
  void addTargetActionForControlEvents(const Object& target, Selector action, UIControlEvents events);
  void removeTargetActionForControlEvents(const Object& target, Selector action, UIControlEvents events);
  Ref<NSSet> allTargets() const;
  Array actionsForTargetForControlEvent(const Object& target, UIControlEvents event) const;  // their names
  void sendActionsForControlEvents(UIControlEvents events);
  virtual void sendActionToForEvent(Selector action, const Object& target, const Ref<UIEvent>& event);

  ACCESSORS(bool, enabled, setEnabled)
  ACCESSORS(bool, selected, setSelected)
  ACCESSORS(bool, highlighted, setHighlighted)
  UIControlState state() const;
  PROPERTY(UIControlContentVerticalAlignment, contentVerticalAlignment, setContentVerticalAlignment)
  PROPERTY(UIControlContentHorizontalAlignment, contentHorizontalAlignment, setContentHorizontalAlignment)

  // The touch under way. A subclass that answers false to the first two wants to hear no more of it.
  bool isTracking() const { return bool(tracked_); }
  bool isTouchInside() const { return inside_; }  // or was, when it ended
  virtual bool beginTrackingWithTouchWithEvent(const Ref<UITouch>&, const Ref<UIEvent>&) { return true; }
  virtual bool continueTrackingWithTouchWithEvent(const Ref<UITouch>&, const Ref<UIEvent>&) { return true; }
  virtual void endTrackingWithTouchWithEvent(const Ref<UITouch>&, const Ref<UIEvent>&) {}
  virtual void cancelTrackingWithEvent(const Ref<UIEvent>&) {}

  void touchesBeganWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesMovedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesEndedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesCancelledWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  OPERATION("touchesBegan:withEvent:", touchesBeganWithEvent)
  OPERATION("touchesMoved:withEvent:", touchesMovedWithEvent)
  OPERATION("touchesEnded:withEvent:", touchesEndedWithEvent)
  OPERATION("touchesCancelled:withEvent:", touchesCancelledWithEvent)
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;

 protected:
  void updateAppearance() override { setNeedsLayout(); }
  virtual bool usesHorizontalDrags() const {
    return false;
  }  // drags from side to side are meant for it, not for a view around it

 private:
  struct Action {
    Weak<NSObject> target;
    Selector selector;
    uint64_t events;
  };
  void sendActions(uint64_t events, const Ref<UIEvent>& event);
  void stopTracking();

  std::vector<Action> actions_;
  bool enabled_ = true, selected_ = false, highlighted_ = false;
  Ref<UITouch> tracked_;
  bool inside_ = false;
};

EXCHANGEABLE(&UIControl::setEnabled)
EXCHANGEABLE(&UIControl::setSelected)
EXCHANGEABLE(&UIControl::setHighlighted)
EXCHANGEABLE(&UIControl::touchesBeganWithEvent)
EXCHANGEABLE(&UIControl::touchesMovedWithEvent)
EXCHANGEABLE(&UIControl::touchesEndedWithEvent)
EXCHANGEABLE(&UIControl::touchesCancelledWithEvent)
