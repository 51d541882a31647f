#include "platform/UIKit/Views/UIResponder.h"

#include "platform/Runtime/Exchangeable.h"
#include "platform/Runtime/UnderWay.h"
#include "platform/Runtime/Values/NSSet.h"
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
  auto former = window->firstResponder();
  if (former.root() == this) return true;
  if (former && !former->resignFirstResponder()) return false;
  if (windowOfResponder() != window) return false;  // it was taken away meanwhile
  window->setFirstResponder(this);
  return true;
}
bool UIResponder::resignFirstResponder() {
  if (!isFirstResponder()) return true;
  struct Asked {
    const UIResponder* whether;
  };
  if (UnderWay<Asked>::find([&](auto& asked) { return asked.whether == this; })) return false;  // the answer will tell
  UnderWay<Asked> now{{this}};
  if (!canResignFirstResponder()) return false;
  if (isFirstResponder()) windowOfResponder()->setFirstResponder(nullptr);  // not any more when it has left meanwhile
  return true;
}

using Touches = const Ref<NSSet>&;
using Event = const Ref<UIEvent>&;

template <auto operation>
static void pass(UIResponder& responder, Touches touches, Event event) {
  exchangeable<operation>(
      responder,
      [&](Touches touches, Event event) {
        if (auto next = responder.nextResponder()) (next.get()->*operation)(touches, event);
      },
      touches, event);
}
void UIResponder::touchesBeganWithEvent(Touches touches, Event event) {
  pass<&UIResponder::touchesBeganWithEvent>(*this, touches, event);
}
void UIResponder::touchesMovedWithEvent(Touches touches, Event event) {
  pass<&UIResponder::touchesMovedWithEvent>(*this, touches, event);
}
void UIResponder::touchesEndedWithEvent(Touches touches, Event event) {
  pass<&UIResponder::touchesEndedWithEvent>(*this, touches, event);
}
void UIResponder::touchesCancelledWithEvent(Touches touches, Event event) {
  pass<&UIResponder::touchesCancelledWithEvent>(*this, touches, event);
}
