// Drags any view. It follows the finger, above its siblings, and slides back when it is let go: what a drop means is up
// to those who hear of it.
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
  QWDragTypeGhost  // does the same
};
enum QWDragEvents : int64_t {
  QWDragEventBegin = 2,
  QWDragEventDrop = 4,
  QWDragEventCancel = 8,
  QWDragEventDragging = 16
};
constexpr QWDragEvents operator|(QWDragEvents a, QWDragEvents b) { return QWDragEvents(int64_t(a) | int64_t(b)); }

// What makes a view draggable, and what can be observed while it is dragged.
inline constexpr Attached<QWDragType> dragType{"dragType"};
inline constexpr Attached<bool> dragging{"dragging"};
CGPoint draggingOffset(const UIView& view);                                                     // from its place
inline constexpr Attached<int64_t> indexInParentBeforeDragging{"indexInParentBeforeDragging"};  // NSNotFound afterwards

// The action gets the view, the touch and the event's number. A view keeps its targets alive until they are removed.
void addTargetActionForDragEvents(UIView& view, const Object& target, Selector action, QWDragEvents events);
void removeTargetActionForDragEvents(UIView& view, const Object& target, Selector action, QWDragEvents events);

// The same for as long as the open binding context lasts; no target is kept alive.
using QWDragBlock = std::function<void(const Ref<UIView>& view, const Ref<UITouch>& touch, int64_t event)>;
void bindDragEventWithBlock(const Ref<UIView>& view, QWDragEvents events, QWDragBlock block);
void bindDragEventTargetAction(const Ref<UIView>& view, QWDragEvents events, const Object& target, Selector action);

// All views under a finger or a point of the window, the front one first. They may lie outside their superviews.
Array hitStackUnderTouch(const UIView& view, const Ref<UITouch>& touch);
Array hitTestInWindow(CGPoint point, const Ref<UIWindow>& window);
