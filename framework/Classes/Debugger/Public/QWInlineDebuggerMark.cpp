// What a finger finds on an inspected screen, and how that is marked.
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

// ---- under the finger

static void collect(const Ref<UIView>& view, CGPoint point, NSMutableArray& stack) {
  if (view->hidden() || view->alpha() == 0 || isInlineDebuggerOverlay(*view)) return;
  if (!view->pointInsideWithEvent(point, nullptr)) return;
  stack.insertObjectAtIndex(view, 0);
  auto subviews = view->subviews();
  for (auto& object : subviews) {
    auto subview = as<UIView>(object);
    collect(subview, subview->convertPointFromView(point, view), stack);
  }
}
void QWInlineDebuggerController::hitTestStack(CGPoint point, const Ref<NSMutableArray>& stack) const {
  if (auto screen = viewController()) collect(screen->view(), point, *stack);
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
  if (!top) return;  // the finger has left the screen's view
  bool isRepeated = top == touchedView();
  setTouchedView(top);
  highlightView(isRepeated ? viewForRepeatedTouch(stack, allowSuperView) : top);
}
// The finger is where it was: a tap goes on to the view behind the marked one, but not to that of the screen.
Ref<UIView> QWInlineDebuggerController::viewForRepeatedTouch(const Array& stack, bool goesOn) const {
  auto current = debuggingView();
  for (auto& view : possibleSuperViews())
    if (stack->indexOfObjectIdenticalTo(view) != NSNotFound) {
      current = as<UIView>(view);
      break;
    }
  auto place = stack->indexOfObjectIdenticalTo(current);
  if (place == NSNotFound) return as<UIView>(stack[0]);
  if (!goesOn || current != debuggingView()) return current;
  return as<UIView>(stack[place + 2 < stack->count() ? place + 1 : 0]);
}

// ---- the mark

static constexpr UIViewAutoresizing fillsView = UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight;

static void dress(UIView& overlay, const Ref<UIColor>& border, CGFloat width) {
  overlay.setTag(QWInlineDebuggerOverlayTag);
  overlay.setUserInteractionEnabled(false);
  overlay.setAutoresizingMask(fillsView);
  overlay.layer()->setBorderColor(border->CGColor());
  overlay.layer()->setBorderWidth(width);
}
static Ref<UIView> newRedOverlay() {
  auto overlay = make<UIView>();
  dress(*overlay, UIColor::redColor(), 3);
  overlay->setBackgroundColor(UIColor::redColor());
  overlay->setAlpha(0.4);
  return overlay;
}
static Ref<UIView> newOutline() {
  auto any = [] { return float(std::rand()) / 2147483648.f; };
  auto outline = make<UIView>();
  dress(*outline, UIColor::colorWithRedGreenBlueAlpha(any(), any(), any(), 1), 2);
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
static void cover(const Ref<UIView>& view, const Ref<UIView>& overlay) {
  overlay->setFrame(view->bounds());
  view->addSubview(overlay);
}

void QWInlineDebuggerController::highlightView(const Ref<UIView>& given) {
  auto view = given;
  if (view == debuggingView()) return;
  for (auto& outline : supperHighlightViews()) as<UIView>(outline)->removeFromSuperview();
  setDebuggingView(view);
  if (!view) {
    debuggingHighlightView()->removeFromSuperview();
    highlightLabel()->removeFromSuperview();
    return;
  }
  if (!debuggingHighlightView()) setDebuggingHighlightView(newRedOverlay());
  cover(view, debuggingHighlightView());
  computePossibleSuperViewfromView(view);
  outlinePossibleSuperViews();
  showCaption(view);
}

// Each place in the list keeps its outline, and so its colour.
void QWInlineDebuggerController::outlinePossibleSuperViews() {
  size_t count = 0;
  for (auto& object : possibleSuperViews()) {
    if (object == highlightLabel()) continue;
    if (count == supperHighlightViews()->count()) supperHighlightViews()->addObject(newOutline());
    cover(as<UIView>(object), as<UIView>(supperHighlightViews()[count++]));
  }
}
void QWInlineDebuggerController::computePossibleSuperViewfromView(const Ref<UIView>& view) {
  auto all = make<NSMutableArray>();
  all->addObject(view);
  if (auto around = view->superview()) computeTopViewsInView(all, around);
  setPossibleSuperViews(all);
}
void QWInlineDebuggerController::computeTopViewsInView(const Ref<NSMutableArray>& views, const Ref<UIView>& view) {
  bool liesOnTop = true;
  auto subviews = view->subviews();
  for (auto& subview : subviews) {
    if (is<TouchShield>(subview)) continue;
    liesOnTop = false;
    computeTopViewsInView(views, as<UIView>(subview));
  }
  if (liesOnTop) views->addObject(view);
}

void QWInlineDebuggerController::showCaption(const Ref<UIView>& view) {
  auto screen = viewController();
  if (!screen) return;
  if (!highlightLabel()) setHighlightLabel(newCaption());
  screen->view()->addSubview(highlightLabel());
  auto write = [self = Weak<QWInlineDebuggerController>(this), view = Weak<UIView>(view)](auto&) {
    auto inspector = self.get();
    if (auto marked = view.get(); inspector && marked) inspector->updateCaption(*marked);
  };
  QWBindingsContext context(Object(this));
  bindWithBlock(screen->view(), "frame", write);
  bindExecuteBlockImmediatlyWithBlock(view, "frame", true, write);
}
// In the middle of the screen's upper edge, below the bar. It stays upright where the screen's view lies on its side.
void QWInlineDebuggerController::updateCaption(UIView& view) {
  constexpr CGFloat margin = 10, top = 5;
  auto screen = viewController();
  if (!screen) return;
  auto& caption = *highlightLabel();
  caption.setText(view.isa().name() + "\n" + box(view.frame())->description()->utf8());

  auto room = screen->view();
  auto place = room->frame();
  auto size = caption.sizeThatFits({place.size.width - 2 * margin, FLT_MAX});
  caption.setBounds({{}, {size.width + 2 * margin, size.height}});
  caption.setTransform(CGAffineTransformInvert(room->transform()));
  auto framework = as<QWViewController>(screen);
  CGFloat covered = framework ? framework->navigationControllerTransparencyInsets().top : 0;
  caption.setCenter(room->convertPointFromView({CGRectGetMidX(place), place.origin.y + covered + top + size.height / 2},
                                               room->superview()));
}
