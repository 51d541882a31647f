#include "platform/UIKit/Gestures/UIEvent.h"

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Gestures/UIGestureRecognizer.h"
#include "platform/UIKit/Views/UIWindow.h"

IMPLEMENT(UIEvent)

void UIEvent::init(const Array& touches, double timestamp) {
  touches_ = touches;
  timestamp_ = timestamp;
}
void UIEvent::init(const KeyInput& key, double timestamp) {
  type_ = UIEventTypePresses;
  touches_ = make<NSArray>();
  timestamp_ = timestamp;
  key_ = key;
}

UIEventType UIEvent::type() const { return type_; }
double UIEvent::timestamp() const { return timestamp_; }

static Ref<NSSet> touchesMatching(const Array& touches, FunctionRef<bool(UITouch&)> matches) {
  std::vector<Object> found;
  for (auto& t : *touches)
    if (matches(*as<UITouch>(t))) found.push_back(t);
  return make<NSSet>(make<NSArray>(std::move(found)));
}
Ref<NSSet> UIEvent::touchesForWindow(const Ref<UIWindow>& window) const {
  return touchesMatching(touches_, [&](UITouch& t) { return t.window() == window; });
}
Ref<NSSet> UIEvent::touchesForView(const Ref<UIView>& view) const {
  return touchesMatching(touches_, [&](UITouch& t) { return t.view() == view; });
}
Ref<NSSet> UIEvent::touchesForGestureRecognizer(const Ref<UIGestureRecognizer>& recognizer) const {
  return touchesMatching(touches_, [&](UITouch& t) { return t.gestureRecognizers()->containsObject(recognizer); });
}
