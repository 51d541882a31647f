/*
 * Keeps one slot per cell in views_, row by row, so a cell's position is simply its index in that
 * vector. reloadData() fills the slots from the data source, and the next layout turns each index
 * into a frame. Depending on the system version, touches or a gesture recognizer report a long
 * press, and both lead to the same three methods for its start, movement and end. These move a
 * snapshot while the real cell views swap places. draggedView_, isReleased_ and toIndexPath_ tell
 * which drag, drop or swap is in progress and block steps that would disturb it.
 */
#include "framework/Classes/UI/Private/QWGridView.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/Helpers/Looks/QWCGAffineTransform.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/UI/Public/Controllers/Snapshots/Snapshot.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Gestures/UILongPressGestureRecognizer.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "platform/UIKit/Views/UIImageView.h"

IMPLEMENT(QWGridView)

static constexpr double standardDuration = 0.2;

void QWGridView::init(CGRect frame, CGSize gridSize) {
  // The counts set here last until reloadData() replaces them with those of the data source.
  init(frame);
  columns_ = uint64_t(gridSize.width);
  rows_ = uint64_t(gridSize.height);
}

// ---- views

void QWGridView::reloadData() {
  // The slots must be gone before the loop, because a new slot is appended only when its index
  // equals the number of slots. With 2 rows and 3 columns, the loop inserts the indexes 0 to 5 in
  // order. Without a data source, the grid stays empty but keeps its old counts.
  clear();
  auto source = dataSource();
  if (!source) return;
  rows_ = source->numberOfRowsForGridView(this);
  columns_ = source->numberOfColumnsForGridView(this);
  for (uint64_t row = 0; row < rows_; ++row)
    for (uint64_t column = 0; column < columns_; ++column)
      insertViewAtIndexPathAnimated(indexPathForRowColumn(row, column), false);
}
void QWGridView::clear() {
  toIndexPath_ = nullptr;  // cancels a swap whose animation hasn't ended
  // Empties views_ before the first view is removed, so code that runs during a removal finds no
  // cells. A dragged snapshot isn't in views_ and therefore stays.
  for (auto& view : std::exchange(views_, {}))
    if (view) view->removeFromSuperview();
}

void QWGridView::insertViewAtIndexPathAnimated(const IndexPath& path, bool animated) {
  auto source = dataSource();
  if (!source) return;
  auto index = indexForIndexPath(path);
  auto view = source->gridViewViewAtIndexPath(this, path);
  if (view && !view->isDescendantOfView(this)) addSubview(view);
  if (view && animated) {
    view->setAlpha(0);
    animateWithDurationAnimations(standardDuration, [&] { view->setAlpha(1); });
  }
  if (index > views_.size()) return assertionFailure("invalid view insertion order in " + std::string(isa().name()));
  // An empty cell gets a slot too. Otherwise the indexes of all later cells would be off by one.
  if (index == views_.size()) views_.emplace_back();
  // For an existing cell, this replaces the view. The data source may return the view that is
  // already there, which must then stay in the grid.
  auto previousView = std::exchange(views_[index], view);
  if (previousView && previousView != view) previousView->removeFromSuperview();
  hasMisplacedViews_ = true;
  setNeedsLayout();
}

void QWGridView::layoutSubviews() {
  UIView::layoutSubviews();
  updateLayout();
}
void QWGridView::setViewFrames() {
  // Each slot is placed by its index, so a layout in the middle of a swap puts the two views back
  // to their old cells until finishSwap() exchanges the slots.
  hasMisplacedViews_ = false;
  laidOutSize_ = bounds().size;
  for (size_t i = 0; i < views_.size(); ++i) {
    if (!views_[i]) continue;
    auto origin = pointForIndexPath(indexPathForIndex(i));
    // Enlarges the frame to whole points, so neighbours can overlap slightly. With a width of 100
    // and 3 columns, the first cell covers 0 to 34 and the second 33 to 67.
    views_[i]->setFrame(CGRectIntegral({origin, {columnWidth(), rowHeight()}}));
    views_[i]->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  }
}

// ---- positions

uint64_t QWGridView::rows() const { return rows_; }
uint64_t QWGridView::columns() const { return columns_; }
double QWGridView::columnWidth() const { return float(bounds().size.width) / float(columns_); }
double QWGridView::rowHeight() const { return float(bounds().size.height) / float(rows_); }
Array QWGridView::views() const {
  std::vector<Object> viewsWithNulls;
  for (auto& view : views_) viewsWithNulls.push_back(view ? Object(view) : NSNull::null());
  return make<NSArray>(std::move(viewsWithNulls));
}
uint64_t QWGridView::viewCount() const {
  return uint64_t(std::count_if(views_.begin(), views_.end(), [](auto& view) { return bool(view); }));
}

// With 3 columns, row 1 and column 2 give 1 * 3 + 2 = 5. The column isn't checked: row 0 and
// column 3 give 3, which is the first cell of row 1.
uint64_t QWGridView::indexForIndexPath(const IndexPath& path) const {
  return uint64_t(path->row()) * columns_ + uint64_t(column(path));
}
IndexPath QWGridView::indexPathForIndex(uint64_t index) const {
  // Reverses indexForIndexPath(): with 3 columns, index 5 gives row 1 and column 5 - 3 = 2.
  // Without columns, nothing is divided by zero, and the check below fails for every index.
  auto row = columns_ ? index / columns_ : 0, column = index - row * columns_;
  if (row < rows_ && column < columns_) return indexPathForRowColumn(row, column);
  assertionFailure("invalid row column");
  return {};
}
Ref<UIView> QWGridView::viewAtIndexPath(const IndexPath& path) const {
  // A null path gets the index just past the last slot and so yields null, like a cell that hasn't
  // been inserted yet.
  auto index = path ? indexForIndexPath(path) : views_.size();
  return index < views_.size() ? views_[index] : Ref<UIView>();
}
IndexPath QWGridView::indexPathForView(const Ref<UIView>& view) const {
  auto found = std::find(views_.begin(), views_.end(), view);
  // The search for a null view would find the first empty cell, so null is ruled out here.
  return view && found != views_.end() ? indexPathForIndex(uint64_t(found - views_.begin())) : IndexPath();
}
CGPoint QWGridView::pointForIndexPath(const IndexPath& path) const {
  return {CGFloat(column(path)) * columnWidth(), CGFloat(path->row()) * rowHeight()};
}
IndexPath QWGridView::indexPathForPoint(CGPoint point) const {
  // Counts the whole cells before the point: at a width of 50, x = 130 gives column 2. The cast
  // rounds towards zero, so x = -20 gives column 0. A grid without a size yields 0 instead of a
  // division by zero.
  auto cellsWithin = [](CGFloat distance, double length) { return length > 0 ? int64_t(distance / length) : 0; };
  return NSIndexPath::indexPathForRowInSection(cellsWithin(point.y, rowHeight()), cellsWithin(point.x, columnWidth()));
}
Ref<UIView> QWGridView::viewAtPoint(CGPoint point) const { return viewAtIndexPath(indexPathForPoint(point)); }

// Returns the index path of the cell at `point`, or null if that cell has no view or the point is outside the grid.
IndexPath QWGridView::indexPathOfViewAtPoint(CGPoint point) const {
  auto path = indexPathForPoint(point);
  // The column is checked as well as the bounds because columnWidth() is a rounded float. Just
  // inside the right edge, the division can give the number one past the last column, and its
  // index would belong to the next row.
  bool isInside = CGRectContainsPoint(bounds(), point) && uint64_t(column(path)) < columns_;
  return isInside && viewAtIndexPath(path) ? path : IndexPath();
}

// ---- dragging

Ref<UIView> QWGridView::draggedView() const { return draggedView_; }
IndexPath QWGridView::fromIndexPath() const { return fromIndexPath_; }
IndexPath QWGridView::toIndexPath() const { return toIndexPath_; }

// Keeps the centre of the snapshot 22 points above the touch, so the finger covers less of it.
static CGPoint aboveFinger(CGPoint point) { return CGPointOffset(point, 0, -22); }

void QWGridView::longPressBeganAtPoint(CGPoint point) {
  auto source = dataSource();
  auto path = indexPathOfViewAtPoint(point);
  // A snapshot that is still on its way back also counts as dragged, so a new press can't start
  // until deleteDraggedView() has run. The data source must allow the lift, and its default answer
  // is no.
  if (draggedView_ || !source || !path || !source->gridViewCanEditViewAtIndexPath(this, path)) return;
  fromIndexPath_ = path;
  draggedView_ = make<UIImageView>(snapshot(*viewAtIndexPath(path)));
  draggedView_->setCenter(aboveFinger(point));
  addSubview(draggedView_);
  // Changing the bounds leaves the centre where it is, so the snapshot grows evenly to all sides.
  // At the default scale of 2, a cell of 80 by 60 points becomes 160 by 120.
  animateWithDurationAnimations(0.1, [&] {
    auto size = draggedView_->bounds().size;
    draggedView_->setBounds({{}, {size.width * draggedViewScale(), size.height * draggedViewScale()}});
  });
}

void QWGridView::longPressMovedToPoint(CGPoint point) {
  if (!draggedView_ || isReleased_) return;
  auto delegate = this->delegate();
  // A refusal by the delegate also prevents a swap at this point, since the method ends here.
  if (delegate && !delegate->gridViewCanMoveViewAtIndexPathToPoint(this, fromIndexPath_, point)) return;
  draggedView_->setCenter(aboveFinger(point));
  auto source = dataSource();
  auto path = indexPathOfViewAtPoint(point);
  // toIndexPath_ is set while a swap is animated, so there is one swap at a time. The lifted
  // cell's own view is checked because the grid may have been cleared during the drag, and
  // swapCells() uses both views without a null check.
  if (toIndexPath_ || !source || !path || equal(path, fromIndexPath_) || !viewAtIndexPath(fromIndexPath_)) return;
  if (source->gridViewCanMoveViewFromIndexPathToIndexPath(this, fromIndexPath_, path)) swapCells(fromIndexPath_, path);
}
void QWGridView::swapCells(const IndexPath& from, const IndexPath& to) {
  // Marks the swap as running before anything moves. Only the frames change now. The slots follow
  // in finishSwap(), so until then lookups by index path return the old arrangement.
  toIndexPath_ = to;
  auto draggedCellView = viewAtIndexPath(from), otherView = viewAtIndexPath(to);
  animateWithDurationAnimationsCompletion(
      standardDuration,
      [&] {
        auto frame = otherView->frame();
        otherView->setFrame(draggedCellView->frame());
        draggedCellView->setFrame(frame);
      },
      [self = Weak<QWGridView>(this), from, to](bool) {
        // The weak reference lets the grid be destroyed during the animation, in which case there
        // is nothing left to finish.
        if (auto grid = self.get()) grid->finishSwap(from, to);
      });
}
void QWGridView::finishSwap(const IndexPath& from, const IndexPath& to) {
  if (toIndexPath_ != to) return;  // the grid was reloaded during the animation
  if (auto source = dataSource()) source->gridViewDidMoveViewFromIndexPathToIndexPath(this, from, to);
  // Checks again because the data source may have reloaded or cleared the grid in the call above.
  // The two indexes might then no longer exist in views_.
  if (toIndexPath_ != to) return;
  std::swap(views_[indexForIndexPath(from)], views_[indexForIndexPath(to)]);
  // The lifted cell now lives at `to`, and the next swap must start from there. If the snapshot is
  // already gone, fromIndexPath_ has been reset and must stay null.
  if (draggedView_) fromIndexPath_ = to;
  toIndexPath_ = nullptr;
  hasMisplacedViews_ = true;  // a layout during the animation has used the old positions
  setNeedsLayout();
}

void QWGridView::longPressEndedToPoint(CGPoint point) {
  if (!draggedView_ || isReleased_) return;
  // Set before the delegate is called, so further moves or a second end are ignored from here on.
  isReleased_ = true;
  auto delegate = this->delegate();
  if (delegate) delegate->gridViewDidMoveViewAtIndexPathToPoint(this, fromIndexPath_, point);
  // This is null if the grid was cleared during the drag. The snapshot then has no place to return
  // to and fades out, whatever the delegate would say.
  auto originView = viewAtIndexPath(fromIndexPath_);
  bool returns = originView && (!delegate || delegate->gridViewShouldMoveDraggedViewToOriginFromPoint(this, point));
  animateWithDurationAnimationsCompletion(
      standardDuration,
      [&] {
        // If a swap is still running, this is already the frame of the new cell, because
        // swapCells() has set it.
        if (returns) return draggedView_->setFrame(originView->frame());
        draggedView_->setAlpha(0);
        draggedView_->setBounds({});
      },
      [self = Weak<QWGridView>(this)](bool) {
        if (auto grid = self.get()) grid->deleteDraggedView();
      });
}
void QWGridView::deleteDraggedView() {
  if (auto view = std::exchange(draggedView_, nullptr)) view->removeFromSuperview();
  // Together with draggedView_, these resets allow the next press. toIndexPath_ is left alone, as
  // it belongs to a swap and is reset by finishSwap() or clear().
  fromIndexPath_ = nullptr;
  isReleased_ = false;
}

// ---- long presses

bool QWGridView::supportsGestureRecognizers() {
  auto version = QWOSVersion()->utf8();
  return version.starts_with("4") || version.starts_with("3.2");
}

// Returns a separate list, so setEditing() can remove recognizers while it goes through them.
static std::vector<Ref<UILongPressGestureRecognizer>> longPressRecognizersOf(const UIView& view) {
  std::vector<Ref<UILongPressGestureRecognizer>> found;
  auto recognizers = view.gestureRecognizers();
  for (auto& each : *recognizers)
    if (auto press = as<UILongPressGestureRecognizer>(each)) found.push_back(press);
  return found;
}
bool QWGridView::editing() const { return editing_; }
void QWGridView::setEditing(bool editing) {
  write<Retain>(editing_, editing, "editing");
  // Removing the old recognizers first means that turning on edit mode twice still leaves a single
  // one.
  for (auto& press : longPressRecognizersOf(*this)) removeGestureRecognizer(press);
  if (!editing || !supportsGestureRecognizers()) return;
  auto press = make<UILongPressGestureRecognizer>();
  press->addTargetAction(self(), "handleLongPressGesture:");
  press->setMinimumPressDuration(minimumPressDuration_);
  addGestureRecognizer(press);
}
double QWGridView::minimumPressDuration() const { return minimumPressDuration_; }
void QWGridView::setMinimumPressDuration(double duration) {
  write<Retain>(minimumPressDuration_, duration, "minimumPressDuration");
  // Updates a recognizer that is already attached. Presses detected by touches read the member
  // instead.
  for (auto& press : longPressRecognizersOf(*this)) press->setMinimumPressDuration(duration);
}

void QWGridView::handleLongPressGesture(const Ref<UIGestureRecognizer>& gesture) {
  auto point = gesture->locationInView(this);
  if (gesture->state() == UIGestureRecognizerStateBegan) longPressBeganAtPoint(point);
  // Runs in every state. At the start, it does nothing if no cell was lifted, and at the end, it
  // brings the snapshot to the last point before the drop.
  longPressMovedToPoint(point);
  if (gesture->state() == UIGestureRecognizerStateEnded) longPressEndedToPoint(point);
}

void QWGridView::touchesBeganWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
  UIView::touchesBeganWithEvent(touches, event);
  auto touch = as<UITouch>(touches->anyObject());
  bool isPress = touch->view() == this && touch->tapCount() == 1;
  if (!isPress || !editing_ || supportsGestureRecognizers()) return;
  pressTouch_ = touch;
  pressStart_ = touch->timestamp();
  // The delayed call catches a finger that rests. endPress() and any movement cancel it.
  if (minimumPressDuration_ > 0)
    performSelectorWithObjectAfterDelay(self(), "recognizedLongPress:", touch, minimumPressDuration_);
  else
    recognizedLongPress(touch);
}
void QWGridView::touchesMovedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
  UIView::touchesMovedWithEvent(touches, event);
  // After a movement, the timestamps decide instead of the delayed call. With a duration of 0.5, a
  // touch that began at 10.0 and moves at 10.3 isn't long yet, but it is when it moves again at
  // 10.6.
  cancelPreviousPerformRequestsWithTarget(self());
  if (!pressTouch_ || !touches->containsObject(pressTouch_)) return;
  if (!isPressLong_ && pressTouch_->timestamp() - pressStart_ >= minimumPressDuration_)
    recognizedLongPress(pressTouch_);
  if (isPressLong_) longPressMovedToPoint(pressTouch_->locationInView(this));
}
void QWGridView::touchesEndedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
  UIView::touchesEndedWithEvent(touches, event);
  endPress(touches);
}
void QWGridView::touchesCancelledWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) {
  UIView::touchesCancelledWithEvent(touches, event);
  endPress(touches);
}

void QWGridView::recognizedLongPress(const Ref<UITouch>& touch) {
  // Edit mode may have been turned off since the touch began.
  if (!editing_) return;
  isPressLong_ = true;
  // Without this, a surrounding scroll view could take over the touch to scroll and end the drag.
  // endPress() allows it again, even if no cell was lifted.
  setScrollViewCanCancelTouches(false);
  longPressBeganAtPoint(touch->locationInView(this));
}
void QWGridView::endPress(const Ref<NSSet>& touches) {
  // Must come before the checks, or a short tap would still be reported as a long press after the
  // finger is gone. A cancelled touch ends up here too and drops the cell like a normal end.
  cancelPreviousPerformRequestsWithTarget(self());
  if (!pressTouch_ || !touches->containsObject(pressTouch_)) return;
  auto press = std::exchange(pressTouch_, nullptr);
  if (!std::exchange(isPressLong_, false)) return;
  setScrollViewCanCancelTouches(true);
  longPressEndedToPoint(press->locationInView(this));
}
void QWGridView::setScrollViewCanCancelTouches(bool canCancel) {
  if (auto scrollView = as<UIScrollView>(superview())) scrollView->setCanCancelContentTouches(canCancel);
}
