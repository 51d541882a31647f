// An object that can handle touches and keys. By default, it passes touches on to the next responder.
#pragma once
#include "platform/Runtime/Runtime.h"

class NSSet;
class UIEvent;
class UIWindow;

class UIResponder : public NSObject {
  OBJECT(UIResponder, NSObject)
  UIResponder() { defersDestruction_ = true; }
  virtual Ref<UIResponder> nextResponder() const { return {}; }

  // Each window has at most one first responder, which receives the keys.
  virtual bool canBecomeFirstResponder() const { return false; }
  virtual bool canResignFirstResponder() const { return true; }
  virtual bool becomeFirstResponder();
  virtual bool resignFirstResponder();
  bool isFirstResponder() const;
  virtual void didBecomeFirstResponder() {}
  virtual void didResignFirstResponder() {}  // called even if the responder was forced to resign

  // By default, these functions call the next responder. Their implementations can be replaced at run time.
  virtual void touchesBeganWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event);
  virtual void touchesMovedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event);
  virtual void touchesEndedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event);
  virtual void touchesCancelledWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event);
  OPERATION("touchesBegan:withEvent:", touchesBeganWithEvent)
  OPERATION("touchesMoved:withEvent:", touchesMovedWithEvent)
  OPERATION("touchesEnded:withEvent:", touchesEndedWithEvent)
  OPERATION("touchesCancelled:withEvent:", touchesCancelledWithEvent)

 protected:
  Ref<UIWindow> windowOfResponder() const;  // the window at the end of the responder chain
};

EXCHANGEABLE(&UIResponder::touchesBeganWithEvent)
EXCHANGEABLE(&UIResponder::touchesMovedWithEvent)
EXCHANGEABLE(&UIResponder::touchesEndedWithEvent)
EXCHANGEABLE(&UIResponder::touchesCancelledWithEvent)
