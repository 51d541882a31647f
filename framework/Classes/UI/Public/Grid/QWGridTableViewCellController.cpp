/*
 * Controls a table row whose cell contains one cell per column. The column controllers belong to
 * the grid, and the row fetches them again when its value or index path changes. Setting up the
 * row's cell then gives each column a cell, which is found by its tag when the row's cell is
 * reused, and hidden when the row has no object for it. A transparent button in each column cell
 * turns touches into the selection of that column. Showing and hiding the row is passed on to its
 * columns.
 */
#include "framework/Classes/UI/Public/Grid/QWGridTableViewCellController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/UI/Public/Grid/QWGridCollectionViewController.h"
#include "platform/Graphics/UIColor.h"

IMPLEMENT(QWGridTableViewCellController)

using Column = Ref<QWTableViewCellController>;
// Column cells are numbered upwards from firstColumnTag, so column 2 has tag 3460. viewWithTag
// searches all descendants, so views inside a column must not use these numbers.
static constexpr int64_t touchTag = 3457, firstColumnTag = 3458;

void QWGridTableViewCellController::postInit() {
  super::postInit();
  setFlags(QWItemViewFlagNone);  // the user selects a column, not the whole row
  // The bottom inset is 0, because the top inset of the next row already separates the two.
  setContentInsets({10, 10, 0, 10});
}

// ---- column controllers

int64_t QWGridTableViewCellController::numberOfColumns() const { return numberOfColumns_; }
void QWGridTableViewCellController::setNumberOfColumns(int64_t number) {
  change("numberOfColumns", [&] { numberOfColumns_ = number; });
  if (auto cell = tableViewCell()) setupCell(cell);
}
// Null beyond the last controller, which ends the loops in viewDidAppear and viewDidDisappear.
Column QWGridTableViewCellController::columnController(int64_t number) const {
  auto controllers = cellControllers();
  return controllers && number < int64_t(controllers->count())
             ? as<QWTableViewCellController>(controllers[size_t(number)])
             : nullptr;
}

void QWGridTableViewCellController::setValue(Object value) {
  if (!is<NSArray>(value)) return assertionFailure("invalid value");
  super::setValue(value);
  updateViewControllers();
}
void QWGridTableViewCellController::setIndexPath(IndexPath path) {
  super::setIndexPath(path);
  updateViewControllers();
}

// Gets the column controllers from the grid as soon as the row has an index path and objects. The column controllers
// get the row's index path.
void QWGridTableViewCellController::updateViewControllers() {
  auto grid = as<QWGridCollectionViewController>(containerController());
  auto objects = as<NSArray>(value());
  if (!grid || !objects || !indexPath()) return;
  auto controllers = make<NSMutableArray>();
  for (size_t c = 0; c < objects->count(); ++c) {
    auto controller = grid->subControllerForRowColumn(indexPath()->row(), int64_t(c));
    if (!controller) continue;  // the grid is about to regroup its objects
    controllers->addObject(controller);
    controller->setParentCellController(this);
    // All columns share the path of the row. Only the path built in bindTouchEvents tells them
    // apart.
    controller->setIndexPath(indexPath());
  }
  // New controllers need cells, which setupCell provides. It calls this method again, but then the
  // stored controllers are equal to the fetched ones, so the recursion ends.
  bool isNew = !controllers->isEqual(cellControllers());
  setCellControllers(controllers);
  if (auto cell = isNew ? tableViewCell() : nullptr) return setupCell(cell);
  for (auto& each : controllers->copied()) {
    auto controller = as<QWTableViewCellController>(each);
    auto cell = controller->view();
    // Even if the controllers are the same, their state is brought in line with that of the row.
    if (!isViewAppeared())
      controller->viewDidDisappear();
    else if (cell)
      controller->viewDidAppear(cell);
  }
}

// ---- cells of the columns. They are subviews of the row's cell, and are reused with it.

Ref<QWUITableViewCell> QWGridTableViewCellController::cellForColumn(Column column, int64_t number, Cell rowCell) {
  auto content = rowCell->contentView();
  auto view = content->viewWithTag(firstColumnTag + number);
  auto existing = as<QWUITableViewCell>(view);
  if (view && !existing) assertionFailure("Invalid view class");
  if (existing && !equal(existing->reuseIdentifier(), column->identifier())) {
    existing->removeFromSuperview();  // the existing cell can't be reused for this column
    existing = nullptr;
  }
  if (existing) {
    auto previousOwner = existing->delegate();
    // A reused cell may still belong to the column it showed before. That column gives it up only
    // if it still has this very cell, not if it has received another one.
    if (previousOwner && previousOwner != column && previousOwner->view() == existing) previousOwner->setView(nullptr);
    column->setView(existing);
    return existing;
  }
  auto newCell = as<QWUITableViewCell>(column->loadView());
  newCell->setTag(firstColumnTag + number);
  newCell->setClipsToBounds(true);  // the content may be higher than the row
  auto button = UIButton::buttonWithType(UIButtonTypeCustom);
  button->setFrame(newCell->bounds());
  button->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  button->setTag(touchTag);
  button->setBackgroundColor(UIColor::clearColor());
  // The button lies below the content view, which ignores touches, so they reach the button
  // wherever the finger lands. Controls inside the content therefore receive none.
  newCell->insertSubviewBelowSubview(button, newCell->contentView());
  newCell->contentView()->setUserInteractionEnabled(false);
  content->addSubview(newCell);
  return newCell;
}

void QWGridTableViewCellController::setupCell(Cell cell) {
  super::setupCell(cell);
  updateViewControllers();
  cell->setBackgroundColor(UIColor::clearColor());
  cell->setBackgroundView(nullptr);
  // A reused cell may come from a row with more columns. The loop ends at the first tag without a
  // view.
  for (auto number = numberOfColumns_; auto unusedCell = cell->contentView()->viewWithTag(firstColumnTag + number);
       ++number)
    unusedCell->setHidden(true);
  for (int64_t number = 0; number < numberOfColumns_; ++number) {
    auto column = this->columnController(number);
    if (!column) {
      // An incomplete last row has no controller here. The cell is only hidden, so a fuller row
      // can use it again.
      if (auto unusedCell = cell->contentView()->viewWithTag(firstColumnTag + number)) unusedCell->setHidden(true);
      continue;
    }
    column->setContainerController(containerController());
    auto columnCell = cellForColumn(column, number, cell);
    bindTouchEvents(column, number, columnCell);
    columnCell->setHidden(false);
    column->setupView(columnCell);
    // A column that gets its cell while the row is visible has missed the row's viewDidAppear.
    if (isViewAppeared()) column->viewDidAppear(columnCell);
  }
  // Setup can happen during an animated table update, which would otherwise make the columns slide
  // to their frames.
  UIView::performWithoutAnimation([&] { layoutCell(cell); });
}

static void setColumnSelected(const Column& column, bool selected) {
  auto cell = column->tableViewCell();
  if (!cell) return;
  cell->setSelectedAnimated(selected, false);
  cell->setHighlightedAnimated(selected, false);
}
void QWGridTableViewCellController::bindTouchEvents(Column column, int64_t number, const Ref<QWUITableViewCell>& cell) {
  auto button = as<UIButton>(cell->viewWithTag(touchTag));
  QWBindingsContext context(button);
  auto grid = as<QWGridCollectionViewController>(containerController());
  if (!(column->flags() & QWItemViewFlagSelectable) || !grid) return;
  // Has the same parts as the grid's gridItemSelectedIndexPath, so the two can be compared. The
  // second column of row 4 in section 0 is 0, 4, 1.
  auto gridPath = make<NSIndexPath>(std::vector{column->indexPath()->section(), column->indexPath()->row(), number});
  // The grid is held weakly, because the button's blocks keep this function. Without a grid, the
  // column counts as not selected.
  auto updateSelection = [gridPath, weak = Weak<QWGridCollectionViewController>(grid)](auto& column) {
    auto grid = weak.get();
    setColumnSelected(column,
                      grid && grid->stickySelectionEnabled() && gridPath->isEqual(grid->gridItemSelectedIndexPath()));
  };
  // Shared, because each block has its own copy of the pointer but all must see the same touch.
  auto isTap = std::make_shared<bool>(false);  // true until the finger moves
  auto onEvents = [&](UIControlEvents events, std::function<void(const Ref<QWTableViewCellController>&)> action) {
    bindEventWithBlock(button, events, [action, weak = Weak<QWTableViewCellController>(column)] {
      if (auto column = weak.get()) action(column);
    });
  };
  onEvents(UIControlEventTouchDown, [=](auto& column) {
    // A column refuses the tap by returning no path or a different one. The later events then find
    // false and do nothing.
    auto accepted = column->willSelect();
    *isTap = accepted && accepted->isEqual(column->indexPath());
    if (*isTap) setColumnSelected(column, true);
  });
  onEvents(UIControlEventTouchDragInside | UIControlEventTouchCancel | UIControlEventTouchUpOutside |
               UIControlEventTouchDragOutside,
           [=](auto& column) {
             // Only the first of these events restores the appearance. Further drag events find
             // false.
             if (std::exchange(*isTap, false)) updateSelection(column);
           });
  onEvents(UIControlEventTouchUpInside, [=, weak = Weak<QWGridCollectionViewController>(grid)](auto& column) {
    // A finger that has moved no longer counts as a tap, even if it is lifted inside the button.
    if (!std::exchange(*isTap, false)) return;
    column->didSelect();
    auto grid = weak.get();
    // This changes the grid's path, and the binding below then updates the columns: the new one is
    // marked and the former one cleared.
    if (grid && grid->stickySelectionEnabled()) grid->selectSubController(column);
  });
  if (grid->stickySelectionEnabled())
    bindExecuteBlockImmediatlyWithBlock(grid, "gridItemSelectedIndexPath", true,
                                        [=, weak = Weak<QWTableViewCellController>(column)](auto&) {
                                          if (auto column = weak.get()) updateSelection(column);
                                        });
}

// ---- layout. In a table that scrolls horizontally, the columns are one below the other.

bool QWGridTableViewCellController::isTableHorizontal() const {
  auto table = parentTableViewController();
  return table && table->orientation() == 1;
}
CGFloat QWGridTableViewCellController::lengthPerColumn(CGFloat length) const {
  // The spaces lie only between columns: a length of 320 with 3 columns and a space of 10 gives
  // 100 each. The maximum avoids a division by zero.
  return (length - CGFloat(numberOfColumns_ - 1) * horizontalSpace()) / CGFloat(std::max<int64_t>(1, numberOfColumns_));
}
CGFloat QWGridTableViewCellController::computeContentViewSizeForSubCellController() const {
  auto insets = contentInsets();
  auto sides = insets.left + insets.right;
  if (!isTableHorizontal()) return lengthPerColumn(contentViewWidth() - sides);
  auto table = parentTableViewController();
  // Columns that lie one below the other don't share the width. Each has the full row height of
  // the rotated table, less the insets.
  return table->tableViewHeightForRowAtIndexPath(table->tableView(), indexPath()) - sides;
}
void QWGridTableViewCellController::layoutCell(Cell cell) {
  auto bounds = UIEdgeInsetsInsetRect(cell->contentView()->bounds(), contentInsets());
  bool isHorizontal = this->isTableHorizontal();
  // With a length of 100 and a space of 10, the columns start 0, 110 and 220 after the inset.
  auto length = lengthPerColumn(isHorizontal ? bounds.size.height : bounds.size.width),
       step = length + horizontalSpace();
  for (int64_t number = 0; number < numberOfColumns_; ++number) {
    auto columnCell = cell->contentView()->viewWithTag(firstColumnTag + number);
    if (!columnCell) continue;
    auto frame = bounds;
    (isHorizontal ? frame.origin.y : frame.origin.x) += CGFloat(number) * step;
    (isHorizontal ? frame.size.height : frame.size.width) = length;
    columnCell->setHidden(!columnController(number));
    // Fractional frames are extended to whole points, so the cells don't get blurred edges.
    columnCell->setFrame(CGRectIntegral(frame));
  }
}

// ---- visibility

void QWGridTableViewCellController::viewDidAppear(const Ref<UIView>& cell) {
  super::viewDidAppear(cell);
  // A column without a cell is skipped here, and informed by setupCell once it has one.
  for (int64_t number = 0; auto controller = columnController(number); ++number)
    if (auto columnCell = controller->view()) controller->viewDidAppear(columnCell);
}
void QWGridTableViewCellController::viewDidDisappear() {
  super::viewDidDisappear();
  for (int64_t number = 0; auto controller = columnController(number); ++number) controller->viewDidDisappear();
}
