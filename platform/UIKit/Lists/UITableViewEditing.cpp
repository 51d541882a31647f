// Deleting and moving rows with a finger.
#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CADisplayLink.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

bool UITableView::editing() const { return editing_; }
void UITableView::setEditing(bool editing) { setEditingAnimated(editing, false); }
// Hides an open Delete button first, while the table is still in its old mode.
void UITableView::setEditingAnimated(bool editing, bool animated) {
  if (editing == editing_) return;
  setCellConfirmingDeletion(nullptr);
  change("editing", [&] { editing_ = editing; });
  configureVisibleCells(animated);
}

// The delegate is only asked about rows that the data source allows to be edited. Without a
// delegate, such rows can be deleted. A null index or a missing data source means no editing.
UITableViewCellEditingStyle UITableView::editingStyleOf(ItemIndex index) {
  auto source = dataSource();
  auto path = index.path();
  if (!source || !path || !source->tableViewCanEditRowAtIndexPath(this, path)) return UITableViewCellEditingStyleNone;
  auto delegate = delegate_.get();
  return delegate ? delegate->tableViewEditingStyleForRowAtIndexPath(this, path) : UITableViewCellEditingStyleDelete;
}

// ---- deleting

void UITableView::setCellConfirmingDeletion(const Ref<UITableViewCell>& cell) {
  // At most one cell is remembered as confirming, so showing the button in one row hides it in
  // another. If the cell is the same as before, it is still told again, which moves a row that was
  // swiped part of the way to its final offset.
  auto previous = confirmingCell_.get();
  confirmingCell_ = cell;
  if (previous && previous != cell) previous->setConfirmingDeletion(false, true);
  if (cell) cell->setConfirmingDeletion(true, true);
}
void UITableView::commitEditing(const Ref<UITableViewCell>& cell, UITableViewCellEditingStyle style) {
  // The data source may release the table while it handles the change.
  KeepAlive alive(this);
  // Looked up before the data source is called, because the row may have no index afterwards.
  auto path = indexPathForCell(cell);
  if (auto source = dataSource(); source && path)
    source->tableViewCommitEditingStyleForRowAtIndexPath(this, style, path);
  // The data source may have changed the confirming cell, and an inserting row usually isn't the
  // confirming one.
  if (confirmingCell_.get() != cell) return;
  ListView::indexOf(cell) ? setCellConfirmingDeletion(nullptr)
                          // A deleted cell keeps its Delete button while it disappears.
                          : void(confirmingCell_ = nullptr);
}

bool UITableView::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (recognizer != swipeRecognizer_) return ListView::gestureRecognizerShouldBegin(recognizer);
  // The gesture is only recognized after some movement, so the translation is subtracted to find
  // the row where the finger came down. A finger at x = 200 that has moved by -15 started at 215.
  auto translation = swipeRecognizer_->translationInView(this), location = swipeRecognizer_->locationInView(this);
  auto cell = as<UITableViewCell>(
      cellAt(ItemIndex::of(indexPathForRowAtPoint({location.x - translation.x, location.y - translation.y}))));
  // Movement that is mainly vertical, or exactly diagonal, is not taken as a swipe.
  if (editing_ || !cell || std::abs(translation.x) <= std::abs(translation.y)) return false;
  bool isDeleteButtonShown = confirmingCell_.get() == cell;
  // A swipe to the left needs a row that can be deleted, and one to the right only makes sense to
  // hide a button that is shown.
  return translation.x < 0 ? editingStyleOf(ListView::indexOf(cell)) == UITableViewCellEditingStyleDelete
                           : isDeleteButtonShown;
}
// The row follows the finger and reveals its Delete button. At the end, the button either stays visible or is hidden
// again.
void UITableView::swipeRow(const Ref<UIPanGestureRecognizer>& pan) {
  constexpr CGFloat fastSwipe = 300;
  auto translation = pan->translationInView(this), velocity = pan->velocityInView(this);
  if (pan->state() == UIGestureRecognizerStateBegan) {
    auto location = pan->locationInView(this);
    auto cell = cellForRowAtIndexPath(indexPathForRowAtPoint({location.x - translation.x, location.y - translation.y}));
    if (confirmingCell_.get() != cell) setCellConfirmingDeletion(nullptr);
    swipedCell_ = cell;
    // If the button is already visible, the swipe continues from there: an offset of 75 and a
    // finger that moves 20 to the right give 55.
    initialSlideOffset_ = cell ? cell->slideOffset() : 0;
  }
  auto cell = swipedCell_.get();
  // The row may have been deleted while the finger was moving.
  if (!cell || !ListView::indexOf(cell)) return;
  CGFloat offset = initialSlideOffset_ - translation.x;
  // The states up to this one mean that the finger is still down. The code below handles the end
  // of the swipe.
  if (pan->state() <= UIGestureRecognizerStateChanged) return cell->setSlideOffset(offset);
  swipedCell_ = nullptr;
  // A fast swipe is decided by its direction alone, a slow one by whether more than half of the
  // button, 37.5 points, is revealed. A slow swipe that ends at 50 keeps the button, but a fast
  // one to the right hides it even there.
  bool showsDeleteButton =
      std::abs(velocity.x) > fastSwipe ? velocity.x < 0 : offset > UITableViewCell::deletionWidth / 2;
  if (pan->state() == UIGestureRecognizerStateEnded && showsDeleteButton) return setCellConfirmingDeletion(cell);
  // During a first swipe the cell isn't the confirming one yet, so
  // `setCellConfirmingDeletion(nullptr)` would not reach it and its offset would remain. That is
  // why the cell is told directly.
  confirmingCell_ = nullptr;
  cell->setConfirmingDeletion(false, true);
}

// ---- moving

void UITableView::dragRow(const Ref<UIGestureRecognizer>& finger) {
  // Only a regular end moves the row. A cancelled gesture puts it back.
  switch (finger->state()) {
    case UIGestureRecognizerStateBegan: return beginRowDrag(finger);
    case UIGestureRecognizerStateChanged: return updateRowDrag();
    case UIGestureRecognizerStateEnded: return endRowDrag(true);
    default: return endRowDrag(false);
  }
}
// Returns the background color that is visible behind a view's content: the first opaque one of the view and its
// superviews.
static CGColorRef opaqueColorBehind(const Ref<UIView>& view) {
  // Translucent colors are skipped. The result is null if no view up to the root has an opaque
  // color.
  for (auto v = view; v; v = v->superview())
    if (auto color = v->backgroundColor(); color && CGColorGetAlpha(color->CGColor()) >= 1) return color->CGColor();
  return {};
}
void UITableView::beginRowDrag(const Ref<UIGestureRecognizer>& finger) {
  auto cell = as<UITableViewCell>(finger->view()->superview());
  auto index = ListView::indexOf(cell);
  // Only one row can be dragged at a time, so a touch on a second grip is ignored.
  if (!index || drag_) return;
  auto row = rows_.row(index);
  // The gap starts at the row's own index. The distance from the row's top to the finger is kept
  // so that the row doesn't jump: with a top of 200 and a finger at 218, it stays 18.
  drag_ = RowDrag{index, index, index, row.top, row.height, finger->locationInView(this).y - row.top, cell};
  dragRecognizer_ = finger;
  bringSubviewToFront(cell);
  cell->layer()->setShadowColor(UIColor::blackColor()->CGColor());
  cell->layer()->setShadowOpacity(0.3);
  // Otherwise the rows below it would be visible through the cell.
  cell->layer()->setBackgroundColor(opaqueColorBehind(cell));
  // The finger sends no events while it rests near an edge, so scrolling needs its own timer.
  displayLink_ = CADisplayLink::displayLinkWithTargetSelector(this, "scrollWithDrag");
  // In the common modes, the link also fires while touches are tracked.
  displayLink_->addToRunLoopForMode(NSRunLoop::mainRunLoop(), NSRunLoopCommonModes);
}
void UITableView::updateRowDrag() {
  auto finger = dragRecognizer_.get();
  if (!drag_ || !finger) return;
  // Read again each time, since the height may have changed since the drag began.
  drag_->height = rows_.row(drag_->from).height;
  drag_->top = finger->locationInView(this).y - drag_->fingerOffset;
  if (auto cell = cellAt(drag_->from)) cell->applyAppearance(appearanceOf(drag_->from));
  auto proposed = drag_->targetIndex(rows_, loadedCounts());
  // The delegate is only asked when the proposal changes, not for each movement of the finger.
  if (proposed == drag_->proposed) return;
  drag_->proposed = proposed;
  auto delegate = delegate_.get();
  auto target = delegate ? ItemIndex::of(delegate->tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(
                               this, drag_->from.path(), proposed.path()))
                         : proposed;
  // Indexes count as if the row had been taken out. In its own section with 5 rows, the last valid
  // index is therefore 4, while in another section with 5 rows index 5 is valid and appends the
  // row.
  bool isValidTarget = target && target.section < int64_t(loadedCounts().size()) &&
                       target.item <= loadedCounts()[size_t(target.section)] - (target.section == drag_->from.section);
  // For an invalid target, the gap returns to where the row came from.
  openGapAt(isValidTarget ? target : drag_->from);
}
void UITableView::openGapAt(ItemIndex target) {
  constexpr double duration = 0.2;
  if (target == drag_->to) return;
  drag_->to = target;
  UIView::animateWithDurationAnimations(duration, [&] {
    // The dragged cell is left out because it follows the finger without animation.
    for (auto& [index, cell] : cells())
      if (index != drag_->from) cell->applyAppearance(appearanceOf(index));
    layOutSupplementaryViews(nullptr);
  });
}
// Called for each frame of a drag. Scrolls the table while the finger is near its top or bottom.
void UITableView::scrollWithDrag() {
  constexpr CGFloat edgeHeight = 40, maximumStep = 10;
  auto finger = dragRecognizer_.get();
  // Ends the drag without a move if the recognizer has gone away, as no further event would end
  // it.
  if (!drag_ || !finger) return endRowDrag(false);
  auto visible = UIEdgeInsetsInsetRect(bounds(), contentInset());
  CGFloat y = finger->locationInView(this).y;
  // Negative near the top, positive near the bottom and 0 in between. If the visible area ends at
  // 400 and the finger is at 390, the result is 30, which gives a step of 30 / 40 * 10 = 7.5
  // points per frame.
  CGFloat distanceIntoEdge =
      std::min(0.0, y - visible.origin.y - edgeHeight) + std::max(0.0, y + edgeHeight - CGRectGetMaxY(visible));
  CGFloat step = std::clamp(distanceIntoEdge / edgeHeight, -1.0, 1.0) * maximumStep;
  // Keeps the table from scrolling beyond its content.
  CGFloat offset = limits().clamp({0, bounds().origin.y + step}).y;
  if (!distanceIntoEdge || offset == bounds().origin.y) return;
  setContentOffset({bounds().origin.x, offset});
  // The content has moved below a resting finger, so the row's position in the table has to be
  // computed again.
  updateRowDrag();
}
void UITableView::releaseDraggedRow() {
  if (displayLink_) displayLink_->invalidate();
  displayLink_ = nullptr;
  // The cell may be gone already. `beginRowDrag` only changed the color of the layer, so the
  // view's own color is still there to be set again.
  if (auto cell = drag_ ? drag_->cell.get() : nullptr) {
    cell->layer()->setShadowOpacity(0);
    // Restores the background only when the row has almost reached its new position, because it covers other rows until
    // then.
    UIView::animateWithDurationDelayOptionsAnimationsCompletion(
        0.1, 0.2, 0, [&] { cell->setBackgroundColor(cell->backgroundColor()); }, nullptr);
  }
  // Cleared last, because the cell above is read from it.
  drag_ = std::nullopt;
}
// Other code may change the rows during a drag. The drag then continues at the row's new index, or ends if the row was
// deleted.
void UITableView::updateDraggedRowIndex(const ListUpdate& update) {
  if (!drag_) return;
  // The old target refers to the rows before the update, so the gap goes back to the row itself.
  // The next movement of the finger finds a new target.
  drag_->from = drag_->to = drag_->proposed = update.newIndex(drag_->from);
  if (!drag_->from) releaseDraggedRow();
}
void UITableView::didHideCell(const Ref<ListCell>& cell, ItemIndex index) {
  // Without its cell the drag can't go on, so it ends without moving the row.
  if (drag_ && cell == drag_->cell.get()) releaseDraggedRow();
  if (cell == confirmingCell_.get()) setCellConfirmingDeletion(nullptr);
  if (auto delegate = delegate_.get())
    delegate->tableViewDidEndDisplayingCellForRowAtIndexPath(this, as<UITableViewCell>(cell), index.path());
}
// Moves the cell to its new index, and then notifies the data source.
void UITableView::endRowDrag(bool isConfirmed) {
  // The finger and the display link can both end a drag, so a second call must do nothing.
  if (!drag_) return;
  KeepAlive alive(this);
  // `releaseDraggedRow` clears `drag_`, but the indexes are still needed below.
  auto drag = *drag_;
  releaseDraggedRow();
  if (!window()) return setNeedsLayout();  // the table was removed during the drag and may have other rows by now
  beginBatchUpdate();
  if (isConfirmed && drag.to != drag.from) {
    moveItem(drag.from, drag.to);
    if (auto source = dataSource())
      source->tableViewMoveRowAtIndexPathToIndexPath(this, drag.from.path(), drag.to.path());
  }
  endBatchUpdate();
}
