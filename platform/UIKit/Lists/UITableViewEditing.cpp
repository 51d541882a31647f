// Rows that the viewer removes and moves.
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
void UITableView::setEditingAnimated(bool editing, bool animated) {
  if (editing == editing_) return;
  setCellConfirmingDeletion(nullptr);
  change("editing", [&] { editing_ = editing; });
  configureVisibleCells(animated);
}

UITableViewCellEditingStyle UITableView::editingStyleOf(ListPlace place) {
  auto source = dataSource();
  auto path = place.path();
  if (!source || !path || !source->tableViewCanEditRowAtIndexPath(this, path)) return UITableViewCellEditingStyleNone;
  auto told = delegate_.get();
  return told ? told->tableViewEditingStyleForRowAtIndexPath(this, path) : UITableViewCellEditingStyleDelete;
}

// ---- removing

void UITableView::setCellConfirmingDeletion(const Ref<UITableViewCell>& cell) {
  auto former = confirmingCell_.get();
  confirmingCell_ = cell;
  if (former && former != cell) former->setConfirmingDeletion(false, true);
  if (cell) cell->setConfirmingDeletion(true, true);
}
void UITableView::commitEditing(const Ref<UITableViewCell>& cell, UITableViewCellEditingStyle style) {
  KeepAlive alive(this);
  auto path = indexPathForCell(cell);
  if (auto source = dataSource(); source && path)
    source->tableViewCommitEditingStyleForRowAtIndexPath(this, style, path);
  if (confirmingCell_.get() != cell) return;
  ListView::placeOf(cell) ? setCellConfirmingDeletion(nullptr)
                          : void(confirmingCell_ = nullptr);  // what leaves does so as it is
}

bool UITableView::gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) {
  if (recognizer != swipeRecognizer_) return ListView::gestureRecognizerShouldBegin(recognizer);
  auto way = swipeRecognizer_->translationInView(this), at = swipeRecognizer_->locationInView(this);
  auto cell = as<UITableViewCell>(cellAt(ListPlace::of(indexPathForRowAtPoint({at.x - way.x, at.y - way.y}))));
  if (editing_ || !cell || std::abs(way.x) <= std::abs(way.y)) return false;
  bool isOpen = confirmingCell_.get() == cell;
  return way.x < 0 ? editingStyleOf(ListView::placeOf(cell)) == UITableViewCellEditingStyleDelete : isOpen;
}
// The row follows the finger off the button that deletes it, and stays open or closes.
void UITableView::swipeRow(const Ref<UIPanGestureRecognizer>& pan) {
  constexpr CGFloat fast = 300;
  auto way = pan->translationInView(this), velocity = pan->velocityInView(this);
  if (pan->state() == UIGestureRecognizerStateBegan) {
    auto at = pan->locationInView(this);
    auto cell = cellForRowAtIndexPath(indexPathForRowAtPoint({at.x - way.x, at.y - way.y}));
    if (confirmingCell_.get() != cell) setCellConfirmingDeletion(nullptr);
    swipedCell_ = cell;
    slideAtStart_ = cell ? cell->slideOffset() : 0;
  }
  auto cell = swipedCell_.get();
  if (!cell || !ListView::placeOf(cell)) return;
  CGFloat slid = slideAtStart_ - way.x;
  if (pan->state() <= UIGestureRecognizerStateChanged) return cell->setSlideOffset(slid);
  swipedCell_ = nullptr;
  bool opens = std::abs(velocity.x) > fast ? velocity.x < 0 : slid > UITableViewCell::deletionWidth / 2;
  if (pan->state() == UIGestureRecognizerStateEnded && opens) return setCellConfirmingDeletion(cell);
  confirmingCell_ = nullptr;
  cell->setConfirmingDeletion(false, true);
}

// ---- moving

void UITableView::dragRow(const Ref<UIGestureRecognizer>& finger) {
  switch (finger->state()) {
    case UIGestureRecognizerStateBegan: return beginRowDrag(finger);
    case UIGestureRecognizerStateChanged: return updateRowDrag();
    case UIGestureRecognizerStateEnded: return endRowDrag(true);
    default: return endRowDrag(false);
  }
}
// What lies behind a view, up to the first colour that hides all else.
static CGColorRef groundOf(const Ref<UIView>& view) {
  for (auto v = view; v; v = v->superview())
    if (auto color = v->backgroundColor(); color && CGColorGetAlpha(color->CGColor()) >= 1) return color->CGColor();
  return {};
}
void UITableView::beginRowDrag(const Ref<UIGestureRecognizer>& finger) {
  auto cell = as<UITableViewCell>(finger->view()->superview());
  auto place = ListView::placeOf(cell);
  if (!place || drag_) return;
  auto row = rows_.row(place);
  drag_ = RowDrag{place, place, place, row.top, row.height, finger->locationInView(this).y - row.top, cell};
  dragRecognizer_ = finger;
  bringSubviewToFront(cell);
  cell->layer()->setShadowColor(UIColor::blackColor()->CGColor());
  cell->layer()->setShadowOpacity(0.3);
  cell->layer()->setBackgroundColor(groundOf(cell));  // the rows below it don't show through
  displayLink_ = CADisplayLink::displayLinkWithTargetSelector(this, "scrollWithDrag");
  displayLink_->addToRunLoopForMode(NSRunLoop::mainRunLoop(), NSRunLoopCommonModes);
}
void UITableView::updateRowDrag() {
  auto finger = dragRecognizer_.get();
  if (!drag_ || !finger) return;
  drag_->height = rows_.row(drag_->from).height;
  drag_->top = finger->locationInView(this).y - drag_->fingerOffset;
  if (auto cell = cellAt(drag_->from)) cell->applyAppearance(appearanceOf(drag_->from));
  auto proposed = drag_->targetPlace(rows_, loadedCounts());
  if (proposed == drag_->proposed) return;
  drag_->proposed = proposed;
  auto told = delegate_.get();
  auto target = told ? ListPlace::of(told->tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(
                           this, drag_->from.path(), proposed.path()))
                     : proposed;
  bool isThere = target && target.section < int64_t(loadedCounts().size()) &&
                 target.item <= loadedCounts()[size_t(target.section)] - (target.section == drag_->from.section);
  openGapAt(isThere ? target : drag_->from);
}
void UITableView::openGapAt(ListPlace target) {
  constexpr double duration = 0.2;
  if (target == drag_->to) return;
  drag_->to = target;
  UIView::animateWithDurationAnimations(duration, [&] {
    for (auto& [place, cell] : cells())
      if (place != drag_->from) cell->applyAppearance(appearanceOf(place));
    layOutSupplementaryViews(nullptr);
  });
}
// The table scrolls while the finger rests near one of its ends.
void UITableView::scrollWithDrag() {
  constexpr CGFloat edge = 40, fastest = 10;
  auto finger = dragRecognizer_.get();
  if (!drag_ || !finger) return endRowDrag(false);
  auto room = UIEdgeInsetsInsetRect(bounds(), contentInset());
  CGFloat y = finger->locationInView(this).y;
  CGFloat beyond = std::min(0.0, y - room.origin.y - edge) + std::max(0.0, y + edge - CGRectGetMaxY(room));
  CGFloat way = std::clamp(beyond / edge, -1.0, 1.0) * fastest;
  CGFloat to = limits().clamp({0, bounds().origin.y + way}).y;
  if (!beyond || to == bounds().origin.y) return;
  setContentOffset({bounds().origin.x, to});
  updateRowDrag();
}
void UITableView::releaseDraggedRow() {
  if (displayLink_) displayLink_->invalidate();
  displayLink_ = nullptr;
  if (auto cell = drag_ ? drag_->cell.get() : nullptr) {
    cell->layer()->setShadowOpacity(0);
    UIView::animateWithDurationDelayOptionsAnimationsCompletion(  // it still covers others on its way to its place
        0.1, 0.2, 0, [&] { cell->setBackgroundColor(cell->backgroundColor()); }, nullptr);
  }
  drag_ = std::nullopt;
}
// Others may change the rows meanwhile: the finger keeps its own for as long as that is there.
void UITableView::applyUpdateToDrag(const ListUpdate& update) {
  if (!drag_) return;
  drag_->from = drag_->to = drag_->proposed = update.newPlace(drag_->from);
  if (!drag_->from) releaseDraggedRow();
}
void UITableView::didHideCell(const Ref<ListCell>& cell, ListPlace place) {
  if (drag_ && cell == drag_->cell.get()) releaseDraggedRow();
  if (cell == confirmingCell_.get()) setCellConfirmingDeletion(nullptr);
  if (auto told = delegate_.get())
    told->tableViewDidEndDisplayingCellForRowAtIndexPath(this, as<UITableViewCell>(cell), place.path());
}
// The row stands in its new place when the data source hears of it.
void UITableView::endRowDrag(bool moves) {
  if (!drag_) return;
  KeepAlive alive(this);
  auto drag = *drag_;
  releaseDraggedRow();
  if (!window()) return setNeedsLayout();  // the table has gone under the finger, and may hold other rows by now
  beginBatchUpdate();
  if (moves && drag.to != drag.from) {
    moveItem(drag.from, drag.to);
    if (auto source = dataSource())
      source->tableViewMoveRowAtIndexPathToIndexPath(this, drag.from.path(), drag.to.path());
  }
  endBatchUpdate();
}
