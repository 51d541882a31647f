// Scrolling of a list: by the user, by the program, and back to the top row after a rotation.
#include <cmath>

#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

using List = QWTableCollectionViewController;

// ---- scrolling by the user

int64_t List::pageAtOffset(double ratio) const { return int64_t(std::ceil(ratio - 0.5)); }

void List::scrollViewWillBeginDragging(ScrollView) {
  setScrolling(true);
  if (scrollingPolicy() != 1) return;
  view()->endEditing(true);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QWSheetResignNotification, nullptr);
}
void List::scrollViewDidEndDraggingWillDecelerate(ScrollView table, bool decelerates) {
  if (!decelerates && !table->isDecelerating()) finishScrolling();
}
void List::scrollViewDidEndDecelerating(ScrollView) { finishScrolling(); }
void List::finishScrolling() {
  bool wasDragged = scrolling();
  updateAfterScrolling();
  if (wasDragged) selectMiddleRow();
}
void List::scrollViewDidEndScrollingAnimation(ScrollView) { updateAfterScrolling(); }
void List::scrollViewDidScrollToTop(ScrollView) { updateAfterScrolling(); }
void List::updateAfterScrolling() {
  updateCurrentPage();
  updateViewsVisibility(true);
  if (autoFetchCollections()) fetchMoreData();
  setScrolling(false);
}

// ---- snapping: selects the row in the middle of the table

IndexPath List::snapIndexPath() const {
  auto table = tableView();
  CGFloat y =
      std::clamp(table->contentOffset().y + height(*table) / 2, 0.0, std::max(0.0, table->contentSize().height));
  for (auto& path : table->indexPathsForVisibleRows()) {
    auto frame = table->rectForRowAtIndexPath(as<NSIndexPath>(path));
    if (frame.origin.y <= y && y <= CGRectGetMaxY(frame)) return as<NSIndexPath>(path);
  }
  return {};
}
void List::selectMiddleRow() {
  auto path = snapsToRows() ? snapIndexPath() : nullptr;
  if (auto selectablePath = path ? tableViewWillSelectRowAtIndexPath(tableView(), path) : nullptr)
    tableViewDidSelectRowAtIndexPath(tableView(), selectablePath);
}
// With snapping, the insets are half as high as the table, so the first and the last row can reach the middle, too.
UIEdgeInsets List::contentInsets() const {
  if (!snapsToRows()) return super::contentInsets();
  auto navigation = navigationController();
  CGFloat toolbar = navigation && !navigation->toolbarHidden() ? height(*navigation->toolbar()) : 0;
  CGFloat half = height(*tableView()) / 2;
  return {half, 0, half + toolbar, 0};
}
UIEdgeInsets List::indicatorInsets() const { return snapsToRows() ? UIEdgeInsets() : super::indicatorInsets(); }
void List::tableViewFrameChanged(const Object&) {
  if (!snapsToRows()) return;
  adjustTableViewInsets();
  if (auto path = selectedIndexPath()) selectRowAtIndexPathAnimated(path, state() == QWViewControllerStateDidAppear);
}
// Resets `scrolling`, otherwise a table that is still decelerating after a drag would select another row when it stops.
void List::scrollRowToMiddle(const IndexPath& path, bool animated) {
  if (!tableView()->isDragging()) setScrolling(false);
  auto middle = CGRectGetMidY(tableView()->rectForRowAtIndexPath(path));
  tableView()->setContentOffsetAnimated({0, middle - tableView()->contentInset().top}, animated);
}

// ---- scrolling and selecting by the program

void List::scrollToRowAtIndexPathAnimated(const IndexPath& path, bool animated) {
  if (!isValidIndexPath(path)) return;
  if (isViewDisplayed() && snapsToRows())
    scrollRowToMiddle(path, animated);
  else if (isViewDisplayed())
    tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(path, UITableViewScrollPositionMiddle, animated);
  setIndexPathToReachAfterRotation(path);
}
void List::selectRowAtIndexPathAnimated(const IndexPath& path, bool animated) {
  if (!isValidIndexPath(path)) return;
  if (isViewDisplayed())
    tableView()->selectRowAtIndexPathAnimatedScrollPosition(path, animated && !snapsToRows(),
                                                            UITableViewScrollPositionNone);
  if (isViewDisplayed() && snapsToRows()) scrollRowToMiddle(path, animated);
  setSelectedIndexPath(path);
}
void List::deselectRowAtIndexPathAnimated(const IndexPath& path, bool animated) {
  if (!isValidIndexPath(path)) return;
  if (tableView()) tableView()->deselectRowAtIndexPathAnimated(path, animated);
  setSelectedIndexPath(nullptr);
}

// ---- the top row

void List::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  setIndexPathToReachAfterRotation(nullptr);
}
void List::viewWillDisappear(bool animated) {
  rememberRowAtTop();
  super::viewWillDisappear(animated);
}
void List::willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  stopScrolling();
  rememberRowAtTop();
  super::willRotateToInterfaceOrientationDuration(to, duration);
}
void List::didRotateFromInterfaceOrientation(UIInterfaceOrientation from) {
  auto top = indexPathToReachAfterRotation();
  if (tableView() && tableView()->pagingEnabled() && isValidIndexPath(top)) scrollRowIntoView(top);
  setIndexPathToReachAfterRotation(nullptr);
  super::didRotateFromInterfaceOrientation(from);
}
// Turns paging off while scrolling, otherwise `keepRememberedRowAtTop` could move the table at the same time.
void List::scrollRowIntoView(const IndexPath& path) {
  auto table = tableView();
  bool isPaged = table->pagingEnabled();
  table->setPagingEnabled(false);
  table->scrollToRowAtIndexPathAtScrollPositionAnimated(path, UITableViewScrollPositionNone, false);
  table->setPagingEnabled(isPaged);
}
bool List::rowFillsVisibleArea(const IndexPath& path) const {
  auto visibleArea = UIEdgeInsetsInsetRect(tableView()->bounds(), tableView()->contentInset());
  auto row = tableView()->rectForRowAtIndexPath(path);
  return row.size.height > visibleArea.size.height && CGRectIntersectsRect(row, visibleArea);
}
// Scrolls the stored top row into view, but not necessarily to the top. If the row no longer exists, the last row
// before its position replaces it.
void List::scrollToRememberedRow() {
  auto top = indexPathToReachAfterRotation();
  if (!top) return;
  auto section = std::min(top->section(), int64_t(numberOfSections()) - 1);
  auto row = section == top->section() ? top->row() : std::numeric_limits<int64_t>::max();
  for (; section >= 0; --section, row = std::numeric_limits<int64_t>::max())
    if (auto count = int64_t(numberOfObjectsForSection(section))) {
      auto path = NSIndexPath::indexPathForRowInSection(std::min(row, count - 1), section);
      if (!rowFillsVisibleArea(path)) scrollRowIntoView(path);
      return setIndexPathToReachAfterRotation(path);
    }
}
