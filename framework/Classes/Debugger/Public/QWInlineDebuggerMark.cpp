// The part of QWInlineDebuggerController that finds the view under a finger and marks it.
#include <cfloat>
#include <cstdlib>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Debugger/Private/TouchShield.h"
#include "framework/Classes/Debugger/Public/QWInlineDebuggerController.h"
#include "framework/Classes/Debugger/Public/QWInlineDebuggerOverlay.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UILabel.h"

// ---- finding views

static void collectViewsAt(const Ref<UIView>& view, CGPoint point, NSMutableArray& stack) {
  if (view->hidden() || view->alpha() == 0 || isInlineDebuggerOverlay(*view)) return;
  if (!view->pointInsideWithEvent(point, nullptr)) return;
  stack.insertObjectAtIndex(view, 0);
  auto subviews = view->subviews();
  for (auto& object : subviews) {
    auto subview = as<UIView>(object);
    collectViewsAt(subview, subview->convertPointFromView(point, view), stack);
  }
}
void QWInlineDebuggerController::hitTestStack(CGPoint point, const Ref<NSMutableArray>& stack) const {
  if (auto screen = viewController()) collectViewsAt(screen->view(), point, *stack);
}
Ref<UIView> QWInlineDebuggerController::hitTest(CGPoint point) const {
  auto stack = make<NSMutableArray>();
  hitTestStack(point, stack);
  return as<UIView>(stack->firstObject());
}

void QWInlineDebuggerController::updateGestureWithPointAllowSuperView(CGPoint point, bool allowSuperView) {
  auto stack = make<NSMutableArray>();
  hitTestStack(point, stack);
  auto top = as<UIView>(stack->firstObject());
  if (!top) return;  // the finger is outside the screen's view
  bool isRepeated = top == touchedView();
  setTouchedView(top);
  highlightView(isRepeated ? viewForRepeatedTouch(stack, allowSuperView) : top);
}
// Called when the same view is touched again. Each tap then marks the view behind the marked one, and finally the
// frontmost one again. The screen's own view, which is behind all others, is left out.
Ref<UIView> QWInlineDebuggerController::viewForRepeatedTouch(const Array& stack, bool allowBehind) const {
  auto current = debuggingView();
  for (auto& view : possibleSuperViews())
    if (stack->indexOfObjectIdenticalTo(view) != NSNotFound) {
      current = as<UIView>(view);
      break;
    }
  auto index = stack->indexOfObjectIdenticalTo(current);
  if (index == NSNotFound) return as<UIView>(stack[0]);
  if (!allowBehind || current != debuggingView()) return current;
  return as<UIView>(stack[index + 2 < stack->count() ? index + 1 : 0]);
}

// ---- the mark

static constexpr UIViewAutoresizing flexibleSize = UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight;

static void setBorder(UIView& overlay, const Ref<UIColor>& border, CGFloat width) {
  overlay.setTag(QWInlineDebuggerOverlayTag);
  overlay.setUserInteractionEnabled(false);
  overlay.setAutoresizingMask(flexibleSize);
  overlay.layer()->setBorderColor(border->CGColor());
  overlay.layer()->setBorderWidth(width);
}
static Ref<UIView> newRedOverlay() {
  auto overlay = make<UIView>();
  setBorder(*overlay, UIColor::redColor(), 3);
  overlay->setBackgroundColor(UIColor::redColor());
  overlay->setAlpha(0.4);
  return overlay;
}
static Ref<UIView> newOutline() {
  auto any = [] { return float(std::rand()) / 2147483648.f; };
  auto outline = make<UIView>();
  setBorder(*outline, UIColor::colorWithRedGreenBlueAlpha(any(), any(), any(), 1), 2);
  outline->setBackgroundColor(UIColor::clearColor());
  return outline;
}
static Ref<UILabel> newCaption() {
  auto caption = make<UILabel>();
  caption->setTag(QWInlineDebuggerOverlayTag);
  caption->setUserInteractionEnabled(false);
  caption->setBackgroundColor(UIColor::colorWithRedGreenBlueAlpha(0.6, 0.6, 0.6, 0.6));
  caption->layer()->setCornerRadius(10);
  caption->setTextColor(UIColor::whiteColor());
  caption->setTextAlignment(NSTextAlignmentCenter);
  caption->setNumberOfLines(2);
  return caption;
}
static void addOverlay(const Ref<UIView>& view, const Ref<UIView>& overlay) {
  overlay->setFrame(view->bounds());
  view->addSubview(overlay);
}

void QWInlineDebuggerController::highlightView(const Ref<UIView>& newView) {
  auto view = newView;
  if (view == debuggingView()) return;
  for (auto& outline : supperHighlightViews()) as<UIView>(outline)->removeFromSuperview();
  setDebuggingView(view);
  if (!view) {
    debuggingHighlightView()->removeFromSuperview();
    highlightLabel()->removeFromSuperview();
    return;
  }
  if (!debuggingHighlightView()) setDebuggingHighlightView(newRedOverlay());
  addOverlay(view, debuggingHighlightView());
  computePossibleSuperViewfromView(view);
  outlinePossibleSuperViews();
  showCaption(view);
}

// The outlines are reused, so each index always has the same colour.
void QWInlineDebuggerController::outlinePossibleSuperViews() {
  size_t count = 0;
  for (auto& object : possibleSuperViews()) {
    if (object == highlightLabel()) continue;
    if (count == supperHighlightViews()->count()) supperHighlightViews()->addObject(newOutline());
    addOverlay(as<UIView>(object), as<UIView>(supperHighlightViews()[count++]));
  }
}
void QWInlineDebuggerController::computePossibleSuperViewfromView(const Ref<UIView>& view) {
  auto views = make<NSMutableArray>();
  views->addObject(view);
  if (auto superview = view->superview()) computeTopViewsInView(views, superview);
  setPossibleSuperViews(views);
}
void QWInlineDebuggerController::computeTopViewsInView(const Ref<NSMutableArray>& views, const Ref<UIView>& view) {
  bool isTopmost = true;
  auto subviews = view->subviews();
  for (auto& subview : subviews) {
    if (is<TouchShield>(subview)) continue;
    isTopmost = false;
    computeTopViewsInView(views, as<UIView>(subview));
  }
  if (isTopmost) views->addObject(view);
}

void QWInlineDebuggerController::showCaption(const Ref<UIView>& view) {
  auto screen = viewController();
  if (!screen) return;
  if (!highlightLabel()) setHighlightLabel(newCaption());
  screen->view()->addSubview(highlightLabel());
  auto updateText = [self = Weak<QWInlineDebuggerController>(this), view = Weak<UIView>(view)](auto&) {
    auto inspector = self.get();
    if (auto markedView = view.get(); inspector && markedView) inspector->updateCaption(*markedView);
  };
  QWBindingsContext context(Object(this));
  bindWithBlock(screen->view(), "frame", updateText);
  bindExecuteBlockImmediatlyWithBlock(view, "frame", true, updateText);
}
// Places the caption at the top of the screen, below the navigation bar. If the screen's view is rotated, the caption
// is rotated back, so its text stays upright.
void QWInlineDebuggerController::updateCaption(UIView& view) {
  constexpr CGFloat margin = 10, top = 5;
  auto screen = viewController();
  if (!screen) return;
  auto& caption = *highlightLabel();
  caption.setText(view.isa().name() + "\n" + box(view.frame())->description()->utf8());

  auto screenView = screen->view();
  auto frame = screenView->frame();
  auto size = caption.sizeThatFits({frame.size.width - 2 * margin, FLT_MAX});
  caption.setBounds({{}, {size.width + 2 * margin, size.height}});
  caption.setTransform(CGAffineTransformInvert(screenView->transform()));
  auto qwController = as<QWViewController>(screen);
  CGFloat coveredHeight = qwController ? qwController->navigationControllerTransparencyInsets().top : 0;
  caption.setCenter(screenView->convertPointFromView(
      {CGRectGetMidX(frame), frame.origin.y + coveredHeight + top + size.height / 2}, screenView->superview()));
}
