#include "framework/Classes/Debugger/Private/TouchShield.h"

#include "framework/Classes/Debugger/Public/QWInlineDebuggerOverlay.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

IMPLEMENT(TouchShield)

void TouchShield::init(const Array& recognizers) {
  init(CGRect());
  recognizers_ = recognizers;
  setTag(QWInlineDebuggerOverlayTag);
}
void TouchShield::cover(const Ref<UIView>& screen) {
  scrollViewShield_ = make<TouchShield>(recognizers_);
  scrollViewShield_->ignoresTouches_ = true;
  screen->addSubview(this);
  passCallback_ = NSRunLoop::mainRunLoop()->callAfterEachPass([this] { moveToFront(); });
}
void TouchShield::uncover() {
  passCallback_ = nullptr;
  removeFromSuperview();
  if (scrollViewShield_) scrollViewShield_->removeFromSuperview();
}

// Moves the shield to the front again if the screen has added views above it.
void TouchShield::moveToFront() {
  auto parent = superview();
  if (!parent) return;
  auto views = parent->subviews();
  for (size_t i = views->count(); i-- > 0 && isInlineDebuggerOverlay(*as<UIView>(views[i]));)
    if (views[i].root() == this) return;
  parent->bringSubviewToFront(this);
}

// Returns this shield, even for a touch outside its own frame. For a touch on a scroll view, returns the second shield,
// which lies inside that view.
Ref<UIView> TouchShield::hitTestWithEvent(CGPoint point, const Ref<UIEvent>& event) {
  if (ignoresTouches_) return {};
  auto scrollView = scrollViewAt(point, event);
  if (!scrollView) return this;
  if (scrollViewShield_->superview() != scrollView) scrollView->addSubview(scrollViewShield_);
  return scrollViewShield_;
}
// Returns the innermost scroll view that a touch at this point would reach, or null.
Ref<UIScrollView> TouchShield::scrollViewAt(CGPoint point, const Ref<UIEvent>& event) {
  auto screen = superview();
  ignoresTouches_ = true;
  auto touched = screen->hitTestWithEvent(convertPointToView(point, screen), event);
  ignoresTouches_ = false;
  for (; touched && touched != screen; touched = touched->superview())
    if (auto scrollView = as<UIScrollView>(touched)) return scrollView;
  return {};
}

static bool isScrollRecognizer(const Ref<UIGestureRecognizer>& recognizer) {
  auto view = as<UIScrollView>(recognizer->view());
  return view && view->panGestureRecognizer() == recognizer;
}
bool TouchShield::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  return isScrollRecognizer(recognizer) || recognizers_->indexOfObjectIdenticalTo(recognizer) != NSNotFound;
}
