// How much of a table other things cover, and where its rows rest because of that.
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
  auto own = controllerStyle(const_cast<QWTableViewController*>(this));
  auto style = own ? styleForObjectPropertyName(own, tableView(), "tableView") : nullptr;
  if (!style || !style->objectForKey("scrollIndicatorInsets")) return insets;
  auto more = edgeInsetsForKey(style, "scrollIndicatorInsets");
  return {insets.top + more.top, more.left, insets.bottom + more.bottom, more.right};
}

static CGFloat withinContent(UITableView& table, CGFloat y) {
  auto insets = table.contentInset();
  return std::clamp(y, -insets.top, std::max(-insets.top, table.contentSize().height + insets.bottom - height(table)));
}
// Also where it was pulled beyond its ends, and would have come back.
void QWTableViewController::stopScrolling() {
  auto table = tableView();
  if (!table) return;
  auto offset = table->contentOffset();
  table->setContentOffsetAnimated({offset.x, withinContent(*table, offset.y)}, false);
}

// A table that rests at its top rests there again. Otherwise its last rows stay in sight: what covers them pushes them
// up.
static void move(UITableView& table, UIEdgeInsets insets) {
  auto former = table.contentInset();
  auto offset = table.contentOffset();
  bool restsAtTop = offset.y <= -former.top;
  table.setContentInset(insets);
  offset.y = restsAtTop ? -insets.top : withinContent(table, offset.y + insets.bottom - former.bottom);
  if (offset != table.contentOffset()) table.setContentOffset(offset);
}
void QWTableViewController::adjustTableViewInsets() {
  auto table = tableView();
  if (!table) return;
  if (auto insets = contentInsets(); insets != table->contentInset()) move(*table, insets);
  if (auto insets = indicatorInsets(); insets != table->scrollIndicatorInsets())
    table->setScrollIndicatorInsets(insets);
}

void QWTableViewController::sizeToFit() {
  if (!isViewLoaded() || !view()->window() || !tableViewContainer() || orientation() == 1) return;
  adjustTableViewInsets();
  auto room = view()->bounds().size;
  tableViewContainer()->setFrame(CGRectIntegral(
      {{tableViewInsets_.left, 0}, {room.width - tableViewInsets_.left - tableViewInsets_.right, room.height}}));
  if (auto run = didAdjustInsetsBlock()) run(this);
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
