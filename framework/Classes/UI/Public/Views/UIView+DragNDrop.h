// Lets users drag any view. The view follows the finger in front of its siblings, and slides back when the finger is
// lifted. Observers of the drop event decide what happens to a dropped view.
//
//   dragType.set(*film, QWDragTypeMove);
//   bindDragEventWithBlock(film, QWDragEventDrop, [=](auto& view, auto& touch, auto) {
//     if (hitStackUnderTouch(*view, touch)->containsObject(basket)) ...
//   });
#pragma once
#include "platform/UIKit/Gestures/UITouch.h"

enum QWDragType : int64_t {
  QWDragTypeNone,
  QWDragTypeMove,
  QWDragTypeGhost  // the same as QWDragTypeMove
};
enum QWDragEvents : int64_t {
  QWDragEventBegin = 2,
  QWDragEventDrop = 4,
  QWDragEventCancel = 8,
  QWDragEventDragging = 16
};
constexpr QWDragEvents operator|(QWDragEvents a, QWDragEvents b) { return QWDragEvents(int64_t(a) | int64_t(b)); }

// `dragType` makes a view draggable. The other properties describe the current drag.
inline constexpr Attached<QWDragType> dragType{"dragType"};
inline constexpr Attached<bool> dragging{"dragging"};
CGPoint draggingOffset(const UIView& view);  // the distance from the view's original position
// The position among the superview's subviews before the drag, or NSNotFound after the drag.
inline constexpr Attached<int64_t> indexInParentBeforeDragging{"indexInParentBeforeDragging"};

// The action receives the view, the touch and the event. The view retains the targets until they are removed.
void addTargetActionForDragEvents(UIView& view, const Object& target, Selector action, QWDragEvents events);
void removeTargetActionForDragEvents(UIView& view, const Object& target, Selector action, QWDragEvents events);

// Bind a block or an action to the drag events of a view, for as long as the current binding context lasts. Targets
// aren't retained.
using QWDragBlock = std::function<void(const Ref<UIView>& view, const Ref<UITouch>& touch, int64_t event)>;
void bindDragEventWithBlock(const Ref<UIView>& view, QWDragEvents events, QWDragBlock block);
void bindDragEventTargetAction(const Ref<UIView>& view, QWDragEvents events, const Object& target, Selector action);

// Return all visible views at the position of a touch, or at a point of a window. The frontmost view comes first.
// Subviews outside the bounds of their superview are included.
Array hitStackUnderTouch(const UIView& view, const Ref<UITouch>& touch);
Array hitTestInWindow(CGPoint point, const Ref<UIWindow>& window);
