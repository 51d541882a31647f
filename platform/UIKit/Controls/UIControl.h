// The base class of buttons, sliders and other controls. A control tracks touches, and calls the actions of its targets
// when an event occurs.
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

  // Targets aren't retained. An action can have the control and the event as parameters. Adding the same target and
  // action again only adds the events. If the target is null, the action is called on the first object in the responder
  // chain that implements it, starting with the control.
  void addTargetActionForControlEvents(const Object& target, Selector action, UIControlEvents events);
  void removeTargetActionForControlEvents(const Object& target, Selector action, UIControlEvents events);
  Ref<NSSet> allTargets() const;
  Array actionsForTargetForControlEvent(const Object& target, UIControlEvents event) const;  // the names of the actions
  void sendActionsForControlEvents(UIControlEvents events);
  virtual void sendActionToForEvent(Selector action, const Object& target, const Ref<UIEvent>& event);

  ACCESSORS(bool, enabled, setEnabled)
  ACCESSORS(bool, selected, setSelected)
  ACCESSORS(bool, highlighted, setHighlighted)
  UIControlState state() const;
  PROPERTY(UIControlContentVerticalAlignment, contentVerticalAlignment, setContentVerticalAlignment)
  PROPERTY(UIControlContentHorizontalAlignment, contentHorizontalAlignment, setContentHorizontalAlignment)

  // A control tracks one touch at a time. It ignores a touch if `beginTracking...` returns false, and stops tracking it
  // if `continueTracking...` does.
  bool isTracking() const { return bool(trackedTouch_); }
  bool isTouchInside() const { return isTouchInside_; }  // stays valid after the touch has ended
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
  // True if the control uses horizontal drags, so that surrounding views don't take them.
  virtual bool usesHorizontalDrags() const { return false; }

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
  Ref<UITouch> trackedTouch_;
  bool isTouchInside_ = false;
};

EXCHANGEABLE(&UIControl::setEnabled)
EXCHANGEABLE(&UIControl::setSelected)
EXCHANGEABLE(&UIControl::setHighlighted)
EXCHANGEABLE(&UIControl::touchesBeganWithEvent)
EXCHANGEABLE(&UIControl::touchesMovedWithEvent)
EXCHANGEABLE(&UIControl::touchesEndedWithEvent)
EXCHANGEABLE(&UIControl::touchesCancelledWithEvent)
