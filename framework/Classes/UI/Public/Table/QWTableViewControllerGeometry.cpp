// Tables on their side, the row that stays at the top, and pages.
#include <cmath>
#include <numbers>

#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

// ---- on its side

static void turn(UIView& view, double angle) {
  auto turned = CGAffineTransformMakeRotation(angle);
  if (view.transform() == turned) return;
  auto frame = view.frame();
  view.setTransform(turned);
  view.setFrame(frame);
}

int64_t QWTableViewController::orientation() const { return orientation_; }
void QWTableViewController::setOrientation(int64_t orientation) {
  change("orientation", [&] { orientation_ = orientation; });
  if (tableView())  // first: its cells may be out of sight until it is laid out again
    for (auto& cell : tableView()->visibleCells()) rotateSubViewsForCell(as<UIView>(cell));
  adjustView();
}
void QWTableViewController::adjustView() {
  if (auto view = rotatedView()) turn(*view, orientation() == 1 ? -std::numbers::pi / 2 : 0);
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
  turn(view, orientation() == 1 ? std::numbers::pi / 2 : 0);
}
void QWTableViewController::tableViewWillDisplayCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>& cell,
                                                                      const IndexPath&) {
  rotateSubViewsForCell(cell);
}

// ---- the row at the top

// Bars, the search bar and the title of its section cover what lies higher. Pages begin below them.
static CGFloat topOfRows(UITableView& table, int64_t section) {
  if (table.pagingEnabled()) return table.contentOffset().y;
  auto title = table.style() == UITableViewStylePlain ? table.rectForHeaderInSection(section).size.height : 0;
  return table.contentOffset().y + table.contentInset().top + title;
}
void QWTableViewController::rememberRowAtTop() {
  constexpr CGFloat hair = 0.1;  // on its side, a table's lengths are never quite exact
  auto table = tableView();
  auto paths = table ? table->indexPathsForVisibleRows() : make<NSArray>();
  auto top = as<NSIndexPath>(paths->firstObject());
  for (auto& each : paths) {
    auto path = as<NSIndexPath>(each);
    if (table->rectForRowAtIndexPath(path).origin.y < topOfRows(*table, path->section()) - hair) continue;
    top = path;
    break;
  }
  setIndexPathToReachAfterRotation(top);
}
// What is measured before it asks for heights again, which must not lead back here.
void QWTableViewController::keepRememberedRowAtTop(const IndexPath& path) {
  auto top = indexPathToReachAfterRotation();  // mostly there is none, and many rows ask
  if (!top) return;
  auto table = tableView();
  if (!table->pagingEnabled() || !top->isEqual(path)) return;
  setIndexPathToReachAfterRotation(nullptr);
  auto before =
      top->row() == 0
          ? table->rectForHeaderInSection(top->section())
          : table->rectForRowAtIndexPath(NSIndexPath::indexPathForRowInSection(top->row() - 1, top->section()));
  setIndexPathToReachAfterRotation(top);
  table->setContentOffset({0, CGRectGetMaxY(before)});
}

// ---- pages

static double inHeights(const Ref<QWTableView>& table, CGFloat length) {
  constexpr double exact = 1e6;  // as far as that goes on a table's side
  return table && height(*table) > 0 ? std::max(0.0, std::round(length / height(*table) * exact) / exact) : 0;
}
void QWTableViewController::updateNumberOfPages() {
  auto pages = tableView() ? int64_t(inHeights(tableView(), tableView()->contentSize().height)) : 0;
  if (pages != numberOfPages()) setNumberOfPages(pages);
}
void QWTableViewController::updateCurrentPage() {
  auto page = tableView() ? pageAtOffset(inHeights(tableView(), tableView()->contentOffset().y)) : 0;
  if (page != currentPage()) setCurrentPage(page);
}
