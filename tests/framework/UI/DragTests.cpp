/*
 * Simulates fingers to check how views are dragged, dropped, cancelled and returned, and who is
 * told about it. Events reach the listener either through targets registered on the view or
 * through bindings that belong to a named context. The listener writes down the number of each
 * event, and from the logs below begin is 2, drop 4, cancel 8 and dragging 16.
 */
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/UI/Public/Views/UIView+DragNDrop.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "tests/Finger.h"

namespace {

class DragListener : public NSObject {
  OBJECT(DragListener, NSObject)
  void dragged(const Ref<UIView>& view, const Ref<UITouch>&, const Object& event) {
    events += std::to_string(unboxed<int64_t>(event)) + " ";
    // Read during the event, so after a drop it still holds the distance of the drag, although the
    // view returns afterwards.
    offset = draggingOffset(*view);
  }
  OPERATION("dragged:by:event:", dragged)
  void tapped() { events += "tapped "; }
  OPERATION("tapped", tapped)
  std::string events;
  CGPoint offset;
};
IMPLEMENT(DragListener)

class Dragging : public testing::Test, protected Screen {
 protected:
  static constexpr auto allEvents = QWDragEventBegin | QWDragEventDrop | QWDragEventCancel | QWDragEventDragging;
  Dragging() {
    for (auto& view : {film, other}) window->addSubview(view);
    dragType.set(*film, QWDragTypeMove);
    clock.step();
  }
  // The empty selector removes the listener's actions whatever their name. It also runs after
  // tests that registered none.
  ~Dragging() override { removeTargetActionForDragEvents(*film, listener, {}, allEvents); }

  Ref<DragListener> listener = make<DragListener>();
  Ref<UIView> film = make<UIView>(CGRectMake(0, 0, 100, 100)), other = make<UIView>(CGRectMake(200, 200, 100, 100));
};

TEST_F(Dragging, MovesAViewAndReturnsIt) {
  addTargetActionForDragEvents(*film, listener, "dragged:by:event:", allEvents);
  finger.down({50, 50});
  finger.move({250, 240});
  EXPECT_TRUE(dragging(*film));
  // The finger moved by (200, 190), and the view keeps that distance from its old origin instead
  // of centring under the finger.
  EXPECT_EQ(film->frame(), CGRectMake(200, 190, 100, 100));
  EXPECT_EQ(window->subviews()->lastObject(), film);
  // The hits are listed from front to back. The film comes first because dragging raised it above
  // the other view.
  Array hitViews = hitTestInWindow({250, 240}, window);
  EXPECT_TRUE(equal(hitViews, arrayOf(film, other)));
  other->setHidden(true);
  EXPECT_EQ(hitTestInWindow({250, 240}, window)->count(), 1u);
  finger.up();
  EXPECT_EQ(listener->events, "2 16 4 ");
  EXPECT_EQ(listener->offset, (CGPoint{200, 190})) << "the view hasn't returned yet";
  EXPECT_FALSE(dragging(*film));
  EXPECT_EQ(window->subviews()->firstObject(), film);
  clock.step(0.4);
  EXPECT_EQ(film->frame(), CGRectMake(0, 0, 100, 100));
}

TEST_F(Dragging, FollowsTheFingerThatStartedIt) {
  auto size = film->bounds().size;
  // A plain view ignores a second touch by default, so the right half gets its own subview to
  // receive the second finger.
  film->addSubview(make<UIView>(CGRectMake(size.width / 2, 0, size.width / 2, size.height)));
  auto left = film->convertPointToView({2, 2}, nullptr), right = film->convertPointToView({size.width - 2, 2}, nullptr);
  Finger other(clock, 1);
  finger.down(left);
  other.down(right);
  finger.move({left.x + 30, left.y});
  other.move({right.x, right.y + 50});
  // The second finger's 50 points downwards don't count.
  EXPECT_EQ(draggingOffset(*film), (CGPoint{30, 0}));
  other.up();
  EXPECT_TRUE(dragging(*film));
  finger.up();
  EXPECT_FALSE(dragging(*film));
}

TEST_F(Dragging, DoesNotAffectOtherTouches) {
  addTargetActionForDragEvents(*film, listener, "dragged:by:event:", allEvents);
  auto button = make<UIButton>(CGRectMake(0, 300, 200, 100));
  // Covers the left 50 points of the button, so the tap at x = 20 hits this subview and the later
  // drag at x = 100 hits the button itself.
  auto subview = make<UIView>(CGRectMake(0, 0, 50, 100));
  button->addSubview(subview);
  button->addTargetActionForControlEvents(listener, "tapped", UIControlEventTouchUpInside);
  window->addSubview(button);
  finger.tap({20, 350});
  EXPECT_EQ(listener->events, "tapped ") << "a view that can't be dragged passes its touches on";
  dragType.set(*button, QWDragTypeGhost);
  clock.step(1);
  finger.down({100, 350});
  finger.move({110, 350});
  EXPECT_EQ(button->frame().origin.x, 10);
  finger.up();
  EXPECT_EQ(listener->events, "tapped tapped ") << "a dragged button is still pressed";
}

TEST_F(Dragging, IsCancelledWhenAListScrolls) {
  auto list = make<UIScrollView>(window->bounds());
  list->setContentSize({320, 2000});
  window->addSubview(list);
  list->addSubview(film);
  addTargetActionForDragEvents(*film, listener, "dragged:by:event:", allEvents);
  // Removing one event keeps the others registered, so begin and cancel are still reported below.
  removeTargetActionForDragEvents(*film, listener, {}, QWDragEventDragging);
  finger.down({50, 90});
  // The film gets the touch and begins its drag before the list starts to scroll and takes the
  // touch away. Lifting the finger afterwards adds no drop.
  clock.step(0.3);
  finger.glide({50, 10}, 0.2);
  finger.up();
  EXPECT_EQ(listener->events, "2 8 ");
}

TEST_F(Dragging, IsReportedUntilItsContextIsRemoved) {
  std::string drops;
  {
    QWBindingsContext context("drags");
    // Bits beyond the known events don't disturb the binding: the block is called for the drop
    // alone. It refers to the local string, so the binding must be removed before the test ends.
    bindDragEventWithBlock(film, QWDragEventDrop | QWDragEvents(1 | 64), [&](auto& view, auto& touch, int64_t event) {
      drops += std::to_string(event) + " ";
      EXPECT_TRUE(hitStackUnderTouch(*view, touch)->containsObject(other));
    });
    bindDragEventTargetAction(film, QWDragEventBegin, listener, "dragged:by:event:");
  }
  finger.drag({50, 50}, {250, 250});
  // The block's log is put in front, so "4 " precedes "2 " although the drag began first. The
  // bindings still work after the context object has left its scope.
  EXPECT_EQ(drops + listener->events, "4 2 ");
  removeAllBindingsForContext("drags");
  // Gives the film time to return, so that the second drag starts on it again.
  clock.step(1);
  finger.drag({50, 50}, {250, 250});
  EXPECT_EQ(drops + listener->events, "4 2 ");
}

TEST_F(Dragging, EndsWhereTheListenerMovesTheView) {
  QWBindingsContext context("drags");
  // The new superview set during the drop must survive the return that normally follows.
  bindDragEventWithBlock(film, QWDragEventDrop, [&](auto& view, auto&, auto) { other->addSubview(view); });
  finger.drag({50, 50}, {250, 250});
  clock.step(1);
  EXPECT_EQ(film->superview(), other);
  removeAllBindingsForContext("drags");
}

}  // namespace
