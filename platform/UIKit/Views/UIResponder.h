// Whoever answers touches and keys. What one leaves unanswered goes to the next.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSSet;
class UIEvent;
class UIWindow;

class UIResponder : public NSObject {
  OBJECT(UIResponder, NSObject)
  UIResponder() { lingers_ = true; }
  virtual Ref<UIResponder> nextResponder() const { return {}; }

  // One responder of a window at a time is its first: keys go there.
  virtual bool canBecomeFirstResponder() const { return false; }
  virtual bool canResignFirstResponder() const { return true; }
  virtual bool becomeFirstResponder();
  virtual bool resignFirstResponder();
  bool isFirstResponder() const;
  virtual void didBecomeFirstResponder() {}
  virtual void didResignFirstResponder() {}  // or was made to

  // These can be exchanged. By themselves they pass the touches on.
  virtual void touchesBeganWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event);
  virtual void touchesMovedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event);
  virtual void touchesEndedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event);
  virtual void touchesCancelledWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event);
  OPERATION("touchesBegan:withEvent:", touchesBeganWithEvent)
  OPERATION("touchesMoved:withEvent:", touchesMovedWithEvent)
  OPERATION("touchesEnded:withEvent:", touchesEndedWithEvent)
  OPERATION("touchesCancelled:withEvent:", touchesCancelledWithEvent)

 protected:
  Ref<UIWindow> windowOfResponder() const;  // the one that the chain leads to
};

EXCHANGEABLE(&UIResponder::touchesBeganWithEvent)
EXCHANGEABLE(&UIResponder::touchesMovedWithEvent)
EXCHANGEABLE(&UIResponder::touchesEndedWithEvent)
EXCHANGEABLE(&UIResponder::touchesCancelledWithEvent)
