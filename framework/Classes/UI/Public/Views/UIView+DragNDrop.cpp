#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/UI/Public/Views/UIView+DragNDrop.h"
#include "platform/Runtime/Computed.h"
#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Views/UIWindow.h"

static constexpr auto allEvents = {QWDragEventBegin, QWDragEventDrop, QWDragEventCancel, QWDragEventDragging};

// ---- targets

namespace {
class DragTargets : public NSObject {
  OBJECT(DragTargets, NSObject)
  struct Action {
    Object target;
    Selector selector;
    QWDragEvents event;
  };
  std::vector<Action> actions;
};
IMPLEMENT(DragTargets)
constexpr Attached<Ref<DragTargets>> dragTargetActions{"dragTargetActions"};
}  // namespace

void addTargetActionForDragEvents(UIView& view, const Object& target, Selector action, QWDragEvents events) {
  if (!dragTargetActions(view)) dragTargetActions.set(view, make<DragTargets>());
  for (auto event : allEvents)
    if (events & event) dragTargetActions(view)->actions.push_back({target, action, event});
}
void removeTargetActionForDragEvents(UIView& view, const Object& target, Selector, QWDragEvents events) {
  if (auto targets = dragTargetActions(view))
    std::erase_if(targets->actions, [&](auto& each) { return each.target == target && (each.event & events); });
}
static void sendActions(UIView& view, QWDragEvents event, const Ref<UITouch>& touch) {
  auto targets = dragTargetActions(view);
  if (!targets) return;
  for (auto& action : std::vector(targets->actions))
    if (action.event == event) send(*action.target, action.selector, {view.self(), touch, box(int64_t(event))});
}

// ---- the way of a view

static constexpr Attached<CGPoint> offset{"draggingOffset"};
static constexpr Attached<CGPoint> draggingBeginPoint{"draggingBeginPoint"};
static constexpr Attached<Weak<UITouch>> draggingTouch{"draggingTouch"};

CGPoint draggingOffset(const UIView& view) { return offset(view); }
static void setOffset(UIView& view, CGPoint to) {
  offset.set(view, to);
  view.setTransform(CGAffineTransformMakeTranslation(to.x, to.y));
}

static void begin(UIView& view, const Ref<UITouch>& touch) {
  if (dragType(view) == QWDragTypeNone || dragging(view)) return;
  draggingBeginPoint.set(view, touch->locationInView(view.superview()));
  draggingTouch.set(view, touch);
  sendActions(view, QWDragEventBegin, touch);
  auto parent = view.superview();
  if (!parent) return;
  indexInParentBeforeDragging.set(view, int64_t(parent->subviews()->indexOfObjectIdenticalTo(view.self())));
  parent->bringSubviewToFront(&view);
  dragging.set(view, true);
}
static void move(UIView& view, const Ref<UITouch>& touch) {
  if (!dragging(view)) return;
  auto from = draggingBeginPoint(view), to = touch->locationInView(view.superview());
  setOffset(view, {to.x - from.x, to.y - from.y});
  sendActions(view, QWDragEventDragging, touch);
}
static void end(UIView& view, const Ref<UITouch>& touch, QWDragEvents event) {
  if (!dragging(view)) return;
  auto parent = view.superview();
  sendActions(view, event, touch);
  UIView::animateWithDurationAnimations(0.3, [&] { setOffset(view, {}); });
  // Whoever has put it elsewhere meanwhile has said where it belongs.
  if (parent && view.superview() == parent) parent->insertSubviewAtIndex(&view, indexInParentBeforeDragging(view));
  indexInParentBeforeDragging.set(view, NSNotFound);
  dragging.set(view, false);
}
static void drop(UIView& view, const Ref<UITouch>& touch) { end(view, touch, QWDragEventDrop); }
static void cancel(UIView& view, const Ref<UITouch>& touch) { end(view, touch, QWDragEventCancel); }

// ---- touches

// Others may come down on what lies in a view that one finger drags.
static Ref<UITouch> fingerThatDrags(UIView& view, const Ref<NSSet>& touches) {
  Ref<UITouch> finger = dragging(view) ? draggingTouch(view) : nullptr;
  if (!finger) return as<UITouch>(touches->anyObject());
  return touches->containsObject(finger) ? finger : nullptr;
}
// Views that can be dragged keep their touches; controls go on following theirs.
template <class C, auto operation, auto handle>
static bool hook() {
  return exchange<C, operation>([](C& view, auto& former, const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
    bool isDraggable = dragType(view) != QWDragTypeNone || dragging(view);
    if (auto finger = isDraggable ? fingerThatDrags(view, touches) : nullptr) handle(view, finger);
    if (!isDraggable || std::is_same_v<C, UIControl>) former(touches, event);
  });
}
template <class C, class Base>
static bool hookAll() {
  return hook<C, &Base::touchesBeganWithEvent, begin>() && hook<C, &Base::touchesMovedWithEvent, move>() &&
         hook<C, &Base::touchesEndedWithEvent, drop>() && hook<C, &Base::touchesCancelledWithEvent, cancel>();
}
[[maybe_unused]] static const bool hooked = hookAll<UIView, UIResponder>() && hookAll<UIControl, UIControl>();

// ---- the views under a finger

static void hitTestInViewStack(CGPoint point, UIView& view, NSMutableArray& stack) {
  if (view.hidden()) return;
  if (view.superview()) point = view.convertPointFromView(point, view.superview());
  if (view.pointInsideWithEvent(point, nullptr)) stack.insertObjectAtIndex(view.self(), 0);
  auto subviews = view.subviews();
  for (auto& subview : *subviews) hitTestInViewStack(point, *as<UIView>(subview), stack);
}
Array hitTestInWindow(CGPoint point, const Ref<UIWindow>& window) {
  auto stack = make<NSMutableArray>();
  auto subviews = window->subviews();
  for (auto& view : *subviews) hitTestInViewStack(point, *as<UIView>(view), *stack);
  return stack;
}
Array hitStackUnderTouch(const UIView&, const Ref<UITouch>& touch) {
  return hitTestInWindow(touch->locationInView(nullptr), touch->window());
}

// ---- found by name

[[maybe_unused]] static const bool extended =
    UIView::theClass().extend({property<dragType>(), property<dragging>(), property<indexInParentBeforeDragging>(),
                               computed<draggingOffset>("draggingOffset")}) &&
    describe<UIView>({{"dragType", LABELS(QWDragType, QWDragTypeNone, QWDragTypeMove, QWDragTypeGhost)}});
