#include "framework/Classes/Debugger/Private/TouchShield.h"

#include "framework/Classes/Debugger/Public/QWInlineDebuggerOverlay.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

IMPLEMENT(TouchShield)

void TouchShield::init(const Array& hearing) {
  init(CGRect());
  recognizers_ = hearing;
  setTag(QWInlineDebuggerOverlayTag);
}
void TouchShield::cover(const Ref<UIView>& screen) {
  scrollViewShield_ = make<TouchShield>(recognizers_);
  scrollViewShield_->ignoresTouches_ = true;
  screen->addSubview(this);
  turnEnd_ = NSRunLoop::mainRunLoop()->callAfterEachPass([this] { moveToFront(); });
}
void TouchShield::uncover() {
  turnEnd_ = nullptr;
  removeFromSuperview();
  if (scrollViewShield_) scrollViewShield_->removeFromSuperview();
}

// The screen may put more into its view.
void TouchShield::moveToFront() {
  auto around = superview();
  if (!around) return;
  auto views = around->subviews();
  for (size_t i = views->count(); i-- > 0 && isInlineDebuggerOverlay(*as<UIView>(views[i]));)
    if (views[i].root() == this) return;
  around->bringSubviewToFront(this);
}

// It takes every touch that reaches the screen's view, whatever its own frame.
Ref<UIView> TouchShield::hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) {
  if (ignoresTouches_) return {};
  auto scrolled = scrollViewAt(point, event);
  if (!scrolled) return this;
  if (scrollViewShield_->superview() != scrolled) scrolled->addSubview(scrollViewShield_);
  return scrollViewShield_;
}
// The innermost below the screen's view that would hear the touch.
Ref<UIScrollView> TouchShield::scrollViewAt(CGPoint point, const Ref<UIEvent>& event) {
  auto screen = superview();
  ignoresTouches_ = true;
  auto touched = screen->hitTestWithEvent(convertPointToView(point, screen), event);
  ignoresTouches_ = false;
  for (; touched && touched != screen; touched = touched->superview())
    if (auto scrolled = as<UIScrollView>(touched)) return scrolled;
  return {};
}

static bool scrolls(const Ref<UIGestureRecognizer>& recognizer) {
  auto view = as<UIScrollView>(recognizer->view());
  return view && view->panGestureRecognizer() == recognizer;
}
bool TouchShield::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  return scrolls(recognizer) || recognizers_->indexOfObjectIdenticalTo(recognizer) != NSNotFound;
}
