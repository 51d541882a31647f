// The insets of a table, which keep its rows clear of bars, the search bar and the keyboard.
#include <algorithm>

#include "framework/Classes/Styles/NSMutableDictionary+QWStyleParsing.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"

UIEdgeInsets QWTableViewController::tableViewInsets() const { return tableViewInsets_; }
void QWTableViewController::setTableViewInsets(UIEdgeInsets insets) {
  change("tableViewInsets", [&] { tableViewInsets_ = insets; });
  if (isViewDisplayed()) sizeToFit();
}

UIEdgeInsets QWTableViewController::navigationControllerTransparencyInsets() const {
  return orientation() == 1 ? UIEdgeInsets() : super::navigationControllerTransparencyInsets();
}
UIEdgeInsets QWTableViewController::contentInsets() const {
  auto bars = navigationControllerTransparencyInsets();
  return {additionalTopContentOffset() + tableViewInsets_.top + bars.top, 0,
          tableViewInsets_.bottom + std::max(bars.bottom, additionalBottomContentOffset()), 0};
}
UIEdgeInsets QWTableViewController::indicatorInsets() const {
  auto insets = contentInsets();
  insets.top -= tableViewInsets_.top;
  insets.bottom -= tableViewInsets_.bottom;
  auto screenStyle = controllerStyle(const_cast<QWTableViewController*>(this));
  auto style = screenStyle ? styleForObjectPropertyName(screenStyle, tableView(), "tableView") : nullptr;
  if (!style || !style->objectForKey("scrollIndicatorInsets")) return insets;
  auto styleInsets = edgeInsetsForKey(style, "scrollIndicatorInsets");
  return {insets.top + styleInsets.top, styleInsets.left, insets.bottom + styleInsets.bottom, styleInsets.right};
}

static CGFloat clampOffset(UITableView& table, CGFloat y) {
  auto insets = table.contentInset();
  return std::clamp(y, -insets.top, std::max(-insets.top, table.contentSize().height + insets.bottom - height(table)));
}
// Stops the table at its current position. If it was pulled beyond its first or last row, it returns to that row at
// once.
void QWTableViewController::stopScrolling() {
  auto table = tableView();
  if (!table) return;
  auto offset = table->contentOffset();
  table->setContentOffsetAnimated({offset.x, clampOffset(*table, offset.y)}, false);
}

// If the table is scrolled to its top, it stays there. Otherwise, the content moves up when the bottom inset grows, so
// the last visible rows stay visible.
static void changeInsets(UITableView& table, UIEdgeInsets insets) {
  auto previousInsets = table.contentInset();
  auto offset = table.contentOffset();
  bool restsAtTop = offset.y <= -previousInsets.top;
  table.setContentInset(insets);
  offset.y = restsAtTop ? -insets.top : clampOffset(table, offset.y + insets.bottom - previousInsets.bottom);
  if (offset != table.contentOffset()) table.setContentOffset(offset);
}
void QWTableViewController::adjustTableViewInsets() {
  auto table = tableView();
  if (!table) return;
  if (auto insets = contentInsets(); insets != table->contentInset()) changeInsets(*table, insets);
  if (auto insets = indicatorInsets(); insets != table->scrollIndicatorInsets())
    table->setScrollIndicatorInsets(insets);
}

void QWTableViewController::sizeToFit() {
  if (!isViewLoaded() || !view()->window() || !tableViewContainer() || orientation() == 1) return;
  adjustTableViewInsets();
  auto availableSize = view()->bounds().size;
  tableViewContainer()->setFrame(
      CGRectIntegral({{tableViewInsets_.left, 0},
                      {availableSize.width - tableViewInsets_.left - tableViewInsets_.right, availableSize.height}}));
  if (auto block = didAdjustInsetsBlock()) block(this);
}
void QWTableViewController::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  sizeToFit();
}
void QWTableViewController::willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to,
                                                                              double duration) {
  super::willAnimateRotationToInterfaceOrientationDuration(to, duration);
  viewDidLayoutSubviews();
}
