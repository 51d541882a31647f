#include "framework/Classes/Debugger/Private/TouchShield.h"

#include "framework/Classes/Debugger/Public/QWInlineDebuggerOverlay.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

IMPLEMENT(TouchShield)

void TouchShield::init(const Array& hearing) {
  init(CGRect());
  hearing_ = hearing;
  setTag(QWInlineDebuggerOverlayTag);
}
void TouchShield::cover(const Ref<UIView>& screen) {
  inScrollView_ = make<TouchShield>(hearing_);
  inScrollView_->isPassedOver_ = true;
  screen->addSubview(this);
  turnEnd_ = NSRunLoop::mainRunLoop()->callAfterEachPass([this] { stayInFront(); });
}
void TouchShield::uncover() {
  turnEnd_ = nullptr;
  removeFromSuperview();
  if (inScrollView_) inScrollView_->removeFromSuperview();
}

// The screen may put more into its view.
void TouchShield::stayInFront() {
  auto around = superview();
  if (!around) return;
  auto views = around->subviews();
  for (size_t i = views->count(); i-- > 0 && isInlineDebuggerOverlay(*as<UIView>(views[i]));)
    if (views[i].root() == this) return;
  around->bringSubviewToFront(this);
}

// It takes every touch that reaches the screen's view, whatever its own frame.
Ref<UIView> TouchShield::hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) {
  if (isPassedOver_) return {};
  auto scrolled = scrollViewAt(point, event);
  if (!scrolled) return this;
  if (inScrollView_->superview() != scrolled) scrolled->addSubview(inScrollView_);
  return inScrollView_;
}
// The innermost below the screen's view that would hear the touch.
Ref<UIScrollView> TouchShield::scrollViewAt(CGPoint point, const Ref<UIEvent>& event) {
  auto screen = superview();
  isPassedOver_ = true;
  auto touched = screen->hitTestWithEvent(convertPointToView(point, screen), event);
  isPassedOver_ = false;
  for (; touched && touched != screen; touched = touched->superview())
    if (auto scrolled = as<UIScrollView>(touched)) return scrolled;
  return {};
}

static bool scrolls(const Ref<UIGestureRecognizer>& recognizer) {
  auto view = as<UIScrollView>(recognizer->view());
  return view && view->panGestureRecognizer() == recognizer;
}
bool TouchShield::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  return scrolls(recognizer) || hearing_->indexOfObjectIdenticalTo(recognizer) != NSNotFound;
}
