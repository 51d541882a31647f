#include "platform/UIKit/Views/UIResponder.h"

#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/Values/NSSet.h"
#include "platform/Runtime/WorkInProgress.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(UIResponder)

Ref<UIWindow> UIResponder::windowOfResponder() const {
  for (Ref<UIResponder> r = const_cast<UIResponder*>(this); r; r = r->nextResponder())
    if (auto window = as<UIWindow>(r)) return window;
  return {};
}

bool UIResponder::isFirstResponder() const {
  auto window = windowOfResponder();
  return window && window->firstResponder().root() == this;
}
bool UIResponder::becomeFirstResponder() {
  auto window = windowOfResponder();
  if (!window || !canBecomeFirstResponder()) return false;
  auto previous = window->firstResponder();
  if (previous.root() == this) return true;
  if (previous && !previous->resignFirstResponder()) return false;
  if (windowOfResponder() != window) return false;  // resigning may have removed this responder from its window
  window->setFirstResponder(this);
  return true;
}
bool UIResponder::resignFirstResponder() {
  if (!isFirstResponder()) return true;
  struct ResignRequest {
    const UIResponder* responder;
  };
  if (WorkInProgress<ResignRequest>::find([&](auto& request) { return request.responder == this; }))
    return false;  // `canResignFirstResponder` has called this function again
  WorkInProgress<ResignRequest> now{{this}};
  if (!canResignFirstResponder()) return false;
  if (isFirstResponder()) windowOfResponder()->setFirstResponder(nullptr);  // the focus may have moved meanwhile
  return true;
}

using Touches = const Ref<NSSet>&;
using Event = const Ref<UIEvent>&;

template <auto operation>
static void passToNext(UIResponder& responder, Touches touches, Event event) {
  exchangeable<operation>(
      responder,
      [&](Touches touches, Event event) {
        if (auto next = responder.nextResponder()) (next.get()->*operation)(touches, event);
      },
      touches, event);
}
void UIResponder::touchesBeganWithEvent(Touches touches, Event event) {
  passToNext<&UIResponder::touchesBeganWithEvent>(*this, touches, event);
}
void UIResponder::touchesMovedWithEvent(Touches touches, Event event) {
  passToNext<&UIResponder::touchesMovedWithEvent>(*this, touches, event);
}
void UIResponder::touchesEndedWithEvent(Touches touches, Event event) {
  passToNext<&UIResponder::touchesEndedWithEvent>(*this, touches, event);
}
void UIResponder::touchesCancelledWithEvent(Touches touches, Event event) {
  passToNext<&UIResponder::touchesCancelledWithEvent>(*this, touches, event);
}
