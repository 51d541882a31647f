#include "framework/Classes/Foundation/Private/Additions/PropertyAdditions.h"
#include "framework/Classes/UI/Public/Views/UIView+DragNDrop.h"
#include "platform/Runtime/Computed.h"
#include "platform/Runtime/Exchange.h"
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/Views/UIWindow.h"

static constexpr auto allEvents = {QWDragEventBegin, QWDragEventDrop, QWDragEventCancel, QWDragEventDragging};

// ---- targets and actions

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

// ---- moving the view

static constexpr Attached<CGPoint> offset{"draggingOffset"};
static constexpr Attached<CGPoint> draggingBeginPoint{"draggingBeginPoint"};
static constexpr Attached<Weak<UITouch>> draggingTouch{"draggingTouch"};

CGPoint draggingOffset(const UIView& view) { return offset(view); }
static void setOffset(UIView& view, CGPoint to) {
  offset.set(view, to);
  view.setTransform(CGAffineTransformMakeTranslation(to.x, to.y));
}

static void beginDrag(UIView& view, const Ref<UITouch>& touch) {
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
static void continueDrag(UIView& view, const Ref<UITouch>& touch) {
  if (!dragging(view)) return;
  auto from = draggingBeginPoint(view), to = touch->locationInView(view.superview());
  setOffset(view, {to.x - from.x, to.y - from.y});
  sendActions(view, QWDragEventDragging, touch);
}
static void endDrag(UIView& view, const Ref<UITouch>& touch, QWDragEvents event) {
  if (!dragging(view)) return;
  auto parent = view.superview();
  sendActions(view, event, touch);
  UIView::animateWithDurationAnimations(0.3, [&] { setOffset(view, {}); });
  // An action may have moved the view into another superview, where it stays.
  if (parent && view.superview() == parent) parent->insertSubviewAtIndex(&view, indexInParentBeforeDragging(view));
  indexInParentBeforeDragging.set(view, NSNotFound);
  dragging.set(view, false);
}
static void dropView(UIView& view, const Ref<UITouch>& touch) { endDrag(view, touch, QWDragEventDrop); }
static void cancelDrag(UIView& view, const Ref<UITouch>& touch) { endDrag(view, touch, QWDragEventCancel); }

// ---- touches

// Returns the touch that drags the view, or null if `touches` doesn't contain it: other fingers may touch the subviews
// meanwhile. If no touch drags the view yet, returns any of them.
static Ref<UITouch> draggingTouchIn(UIView& view, const Ref<NSSet>& touches) {
  Ref<UITouch> finger = dragging(view) ? draggingTouch(view) : nullptr;
  if (!finger) return as<UITouch>(touches->anyObject());
  return touches->containsObject(finger) ? finger : nullptr;
}
// Draggable views handle touches here instead of passing them on. Only controls also handle them as usual, so they
// still work.
template <class C, auto operation, auto handle>
static bool handleTouches() {
  return exchange<C, operation>([](C& view, auto& original, const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
    bool isDraggable = dragType(view) != QWDragTypeNone || dragging(view);
    if (auto finger = isDraggable ? draggingTouchIn(view, touches) : nullptr) handle(view, finger);
    if (!isDraggable || std::is_same_v<C, UIControl>) original(touches, event);
  });
}
template <class C, class Base>
static bool handleAllTouches() {
  return handleTouches<C, &Base::touchesBeganWithEvent, beginDrag>() &&
         handleTouches<C, &Base::touchesMovedWithEvent, continueDrag>() &&
         handleTouches<C, &Base::touchesEndedWithEvent, dropView>() &&
         handleTouches<C, &Base::touchesCancelledWithEvent, cancelDrag>();
}
[[maybe_unused]] static const bool hooked =
    handleAllTouches<UIView, UIResponder>() && handleAllTouches<UIControl, UIControl>();

// ---- finding the views at a point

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

// ---- properties that style sheets can set by name

[[maybe_unused]] static const bool extended =
    UIView::theClass().extend({property<dragType>(), property<dragging>(), property<indexInParentBeforeDragging>(),
                               computed<draggingOffset>("draggingOffset")}) &&
    describe<UIView>({{"dragType", LABELS(QWDragType, QWDragTypeNone, QWDragTypeMove, QWDragTypeGhost)}});
