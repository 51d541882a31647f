// Horizontal tables, the top row and pages.
#include <cmath>
#include <numbers>

#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

// ---- horizontal tables

static void rotateKeepingFrame(UIView& view, double angle) {
  auto rotation = CGAffineTransformMakeRotation(angle);
  if (view.transform() == rotation) return;
  auto frame = view.frame();
  view.setTransform(rotation);
  view.setFrame(frame);
}

int64_t QWTableViewController::orientation() const { return orientation_; }
void QWTableViewController::setOrientation(int64_t orientation) {
  change("orientation", [&] { orientation_ = orientation; });
  if (tableView())  // before adjustView, which may hide cells until the next layout
    for (auto& cell : tableView()->visibleCells()) rotateSubViewsForCell(as<UIView>(cell));
  adjustView();
}
void QWTableViewController::adjustView() {
  if (auto view = rotatedView()) rotateKeepingFrame(*view, orientation() == 1 ? -std::numbers::pi / 2 : 0);
}
void QWTableViewController::adjustTableView() {
  adjustView();
  auto table = tableView();
  if (!table || orientation() != 1) return;
  table->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  table->setFrame(table->superview()->bounds());
  for (auto& cell : table->visibleCells()) rotateSubViewsForCell(as<UIView>(cell));
}
void QWTableViewController::rotateSubViewsForCell(const Ref<UIView>& view) {
  auto cell = as<UITableViewCell>(view);
  if (cell) rotateUpright(*cell->contentView());
}
void QWTableViewController::rotateUpright(UIView& view) const {
  rotateKeepingFrame(view, orientation() == 1 ? std::numbers::pi / 2 : 0);
}
void QWTableViewController::tableViewWillDisplayCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>& cell,
                                                                      const IndexPath&) {
  rotateSubViewsForCell(cell);
}

// ---- the top row

// Returns the y coordinate below which rows aren't covered by bars, the search bar or the header of their section. In a
// paged table, that is the content offset itself.
static CGFloat topOfUncoveredRows(UITableView& table, int64_t section) {
  if (table.pagingEnabled()) return table.contentOffset().y;
  auto title = table.style() == UITableViewStylePlain ? table.rectForHeaderInSection(section).size.height : 0;
  return table.contentOffset().y + table.contentInset().top + title;
}
void QWTableViewController::rememberRowAtTop() {
  constexpr CGFloat tolerance = 0.1;  // horizontal tables have rounding errors
  auto table = tableView();
  auto paths = table ? table->indexPathsForVisibleRows() : make<NSArray>();
  auto top = as<NSIndexPath>(paths->firstObject());
  for (auto& each : paths) {
    auto path = as<NSIndexPath>(each);
    if (table->rectForRowAtIndexPath(path).origin.y < topOfUncoveredRows(*table, path->section()) - tolerance) continue;
    top = path;
    break;
  }
  setIndexPathToReachAfterRotation(top);
}
// Called when the table asks for the height of a row. If this is the stored top row of a paged table, scrolls it to the
// top. The stored position is cleared meanwhile, because rectForRowAtIndexPath asks for heights, too, and would call
// this function again.
void QWTableViewController::keepRememberedRowAtTop(const IndexPath& path) {
  auto top = indexPathToReachAfterRotation();  // usually null, so it is checked first
  if (!top) return;
  auto table = tableView();
  if (!table->pagingEnabled() || !top->isEqual(path)) return;
  setIndexPathToReachAfterRotation(nullptr);
  auto previousRect =
      top->row() == 0
          ? table->rectForHeaderInSection(top->section())
          : table->rectForRowAtIndexPath(NSIndexPath::indexPathForRowInSection(top->row() - 1, top->section()));
  setIndexPathToReachAfterRotation(top);
  table->setContentOffset({0, CGRectGetMaxY(previousRect)});
}

// ---- pages

static double inTableHeights(const Ref<QWTableView>& table, CGFloat length) {
  constexpr double precision = 1e6;  // removes the rounding errors of horizontal tables
  return table && height(*table) > 0 ? std::max(0.0, std::round(length / height(*table) * precision) / precision) : 0;
}
void QWTableViewController::updateNumberOfPages() {
  auto pages = tableView() ? int64_t(inTableHeights(tableView(), tableView()->contentSize().height)) : 0;
  if (pages != numberOfPages()) setNumberOfPages(pages);
}
void QWTableViewController::updateCurrentPage() {
  auto page = tableView() ? pageAtOffset(inTableHeights(tableView(), tableView()->contentOffset().y)) : 0;
  if (page != currentPage()) setCurrentPage(page);
}
