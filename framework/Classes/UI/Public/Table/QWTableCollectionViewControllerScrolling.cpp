// Where a list stands: while it scrolls, when it comes to rest, and after the device has turned.
#include <cmath>

#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

using List = QWTableCollectionViewController;

// ---- by hand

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
  bool byHand = scrolling();
  updateAfterScrolling();
  if (byHand) selectMiddleRow();
}
void List::scrollViewDidEndScrollingAnimation(ScrollView) { updateAfterScrolling(); }
void List::scrollViewDidScrollToTop(ScrollView) { updateAfterScrolling(); }
void List::updateAfterScrolling() {
  updateCurrentPage();
  updateViewsVisibility(true);
  if (autoFetchCollections()) fetchMoreData();
  setScrolling(false);
}

// ---- the row in the middle

IndexPath List::snapIndexPath() const {
  auto table = tableView();
  CGFloat y =
      std::clamp(table->contentOffset().y + height(*table) / 2, 0.0, std::max(0.0, table->contentSize().height));
  for (auto& path : table->indexPathsForVisibleRows()) {
    auto place = table->rectForRowAtIndexPath(as<NSIndexPath>(path));
    if (place.origin.y <= y && y <= CGRectGetMaxY(place)) return as<NSIndexPath>(path);
  }
  return {};
}
void List::selectMiddleRow() {
  auto path = snapsToRows() ? snapIndexPath() : nullptr;
  if (auto chosen = path ? tableViewWillSelectRowAtIndexPath(tableView(), path) : nullptr)
    tableViewDidSelectRowAtIndexPath(tableView(), chosen);
}
// The first row and the last one can reach the middle, too.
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
// What still glides from a drag stops, and chooses no other row.
void List::scrollRowToMiddle(const IndexPath& path, bool animated) {
  if (!tableView()->isDragging()) setScrolling(false);
  auto middle = CGRectGetMidY(tableView()->rectForRowAtIndexPath(path));
  tableView()->setContentOffsetAnimated({0, middle - tableView()->contentInset().top}, animated);
}

// ---- by the program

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

// ---- the row at the top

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
// Not to the begin of a page.
void List::scrollRowIntoView(const IndexPath& path) {
  auto table = tableView();
  bool pages = table->pagingEnabled();
  table->setPagingEnabled(false);
  table->scrollToRowAtIndexPathAtScrollPositionAnimated(path, UITableViewScrollPositionNone, false);
  table->setPagingEnabled(pages);
}
bool List::rowFillsVisibleArea(const IndexPath& path) const {
  auto room = UIEdgeInsetsInsetRect(tableView()->bounds(), tableView()->contentInset());
  auto row = tableView()->rectForRowAtIndexPath(path);
  return row.size.height > room.size.height && CGRectIntersectsRect(row, room);
}
// Where it has gone meanwhile, the last one before its place.
void List::restoreTopRow() {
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
