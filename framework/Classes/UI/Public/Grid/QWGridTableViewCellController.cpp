#include "framework/Classes/UI/Public/Grid/QWGridTableViewCellController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/UI/Public/Grid/QWGridCollectionViewController.h"
#include "platform/Graphics/UIColor.h"

IMPLEMENT(QWGridTableViewCellController)

using Column = Ref<QWTableViewCellController>;
static constexpr int64_t touchTag = 3457, firstColumnTag = 3458;

void QWGridTableViewCellController::postInit() {
  super::postInit();
  setFlags(QWItemViewFlagNone);  // its columns are selected, not the row
  setContentInsets({10, 10, 0, 10});
}

// ---- its columns

int64_t QWGridTableViewCellController::numberOfColumns() const { return numberOfColumns_; }
void QWGridTableViewCellController::setNumberOfColumns(int64_t number) {
  change("numberOfColumns", [&] { numberOfColumns_ = number; });
  if (auto cell = tableViewCell()) setupCell(cell);
}
Column QWGridTableViewCellController::columnController(int64_t number) const {
  auto all = cellControllers();
  return all && number < int64_t(all->count()) ? as<QWTableViewCellController>(all[size_t(number)]) : nullptr;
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

// Known once it has its place and its objects. Those that join it are where it is.
void QWGridTableViewCellController::updateViewControllers() {
  auto grid = as<QWGridCollectionViewController>(containerController());
  auto objects = as<NSArray>(value());
  if (!grid || !objects || !indexPath()) return;
  auto found = make<NSMutableArray>();
  for (size_t c = 0; c < objects->count(); ++c) {
    auto its = grid->subControllerForRowColumn(indexPath()->row(), int64_t(c));
    if (!its) continue;  // the grid is about to regroup
    found->addObject(its);
    its->setParentCellController(this);
    its->setIndexPath(indexPath());
  }
  bool isNew = !found->isEqual(cellControllers());
  setCellControllers(found);
  if (auto cell = isNew ? tableViewCell() : nullptr) return setupCell(cell);
  for (auto& each : found->copied()) {
    auto its = as<QWTableViewCellController>(each);
    auto cell = its->view();
    if (!isViewAppeared())
      its->viewDidDisappear();
    else if (cell)
      its->viewDidAppear(cell);
  }
}

// ---- their cells. They belong to the row's own cell, and are used again with it.

Ref<QWUITableViewCell> QWGridTableViewCellController::cellForColumn(Column column, int64_t number, Cell in) {
  auto content = in->contentView();
  auto view = content->viewWithTag(firstColumnTag + number);
  auto known = as<QWUITableViewCell>(view);
  if (view && !known) assertionFailure("Invalid view class");
  if (known && !equal(known->reuseIdentifier(), column->identifier())) {
    known->removeFromSuperview();  // it is of another kind
    known = nullptr;
  }
  if (known) {
    auto former = known->delegate();
    if (former && former != column && former->view() == known) former->setView(nullptr);
    column->setView(known);
    return known;
  }
  auto fresh = as<QWUITableViewCell>(column->loadView());
  fresh->setTag(firstColumnTag + number);
  fresh->setClipsToBounds(true);  // its height is the row's, whatever it shows
  auto touched = UIButton::buttonWithType(UIButtonTypeCustom);
  touched->setFrame(fresh->bounds());
  touched->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  touched->setTag(touchTag);
  touched->setBackgroundColor(UIColor::clearColor());
  fresh->insertSubviewBelowSubview(touched, fresh->contentView());
  fresh->contentView()->setUserInteractionEnabled(false);
  content->addSubview(fresh);
  return fresh;
}

void QWGridTableViewCellController::setupCell(Cell cell) {
  super::setupCell(cell);
  updateViewControllers();
  cell->setBackgroundColor(UIColor::clearColor());
  cell->setBackgroundView(nullptr);
  for (auto number = numberOfColumns_; auto spare = cell->contentView()->viewWithTag(firstColumnTag + number); ++number)
    spare->setHidden(true);
  for (int64_t number = 0; number < numberOfColumns_; ++number) {
    auto column = this->columnController(number);
    if (!column) {
      if (auto spare = cell->contentView()->viewWithTag(firstColumnTag + number)) spare->setHidden(true);
      continue;
    }
    column->setContainerController(containerController());
    auto its = cellForColumn(column, number, cell);
    bindTouches(column, number, its);
    its->setHidden(false);
    column->setupView(its);
    if (isViewAppeared()) column->viewDidAppear(its);
  }
  UIView::performWithoutAnimation([&] { layoutCell(cell); });
}

static void choose(const Column& column, bool chosen) {
  auto cell = column->tableViewCell();
  if (!cell) return;
  cell->setSelectedAnimated(chosen, false);
  cell->setHighlightedAnimated(chosen, false);
}
void QWGridTableViewCellController::bindTouches(Column column, int64_t number, const Ref<QWUITableViewCell>& cell) {
  auto button = as<UIButton>(cell->viewWithTag(touchTag));
  QWBindingsContext context(button);
  auto grid = as<QWGridCollectionViewController>(containerController());
  if (!(column->flags() & QWItemViewFlagSelectable) || !grid) return;
  auto place = make<NSIndexPath>(std::vector{column->indexPath()->section(), column->indexPath()->row(), number});
  auto showChoice = [place, weak = Weak<QWGridCollectionViewController>(grid)](auto& column) {
    auto grid = weak.get();
    choose(column, grid && grid->stickySelectionEnabled() && place->isEqual(grid->gridItemSelectedIndexPath()));
  };
  auto isTap = std::make_shared<bool>(false);  // as long as the finger rests
  auto on = [&](UIControlEvents events, std::function<void(const Ref<QWTableViewCellController>&)> act) {
    bindEventWithBlock(button, events, [act, weak = Weak<QWTableViewCellController>(column)] {
      if (auto column = weak.get()) act(column);
    });
  };
  on(UIControlEventTouchDown, [=](auto& column) {
    auto accepted = column->willSelect();
    *isTap = accepted && accepted->isEqual(column->indexPath());
    if (*isTap) choose(column, true);
  });
  on(UIControlEventTouchDragInside | UIControlEventTouchCancel | UIControlEventTouchUpOutside |
         UIControlEventTouchDragOutside,
     [=](auto& column) {
       if (std::exchange(*isTap, false)) showChoice(column);
     });
  on(UIControlEventTouchUpInside, [=, weak = Weak<QWGridCollectionViewController>(grid)](auto& column) {
    if (!std::exchange(*isTap, false)) return;
    column->didSelect();
    auto grid = weak.get();
    if (grid && grid->stickySelectionEnabled()) grid->selectSubController(column);
  });
  if (grid->stickySelectionEnabled())
    bindExecuteBlockImmediatlyWithBlock(grid, "gridItemSelectedIndexPath", true,
                                        [=, weak = Weak<QWTableViewCellController>(column)](auto&) {
                                          if (auto column = weak.get()) showChoice(column);
                                        });
}

// ---- layout. In a table that scrolls sideways the columns lie below one another.

bool QWGridTableViewCellController::isTableHorizontal() const {
  auto table = parentTableViewController();
  return table && table->orientation() == 1;
}
CGFloat QWGridTableViewCellController::columnLength(CGFloat room) const {
  return (room - CGFloat(numberOfColumns_ - 1) * horizontalSpace()) / CGFloat(std::max<int64_t>(1, numberOfColumns_));
}
CGFloat QWGridTableViewCellController::computeContentViewSizeForSubCellController() const {
  auto insets = contentInsets();
  auto sides = insets.left + insets.right;
  if (!isTableHorizontal()) return columnLength(contentViewWidth() - sides);
  auto table = parentTableViewController();
  return table->tableViewHeightForRowAtIndexPath(table->tableView(), indexPath()) - sides;
}
void QWGridTableViewCellController::layoutCell(Cell cell) {
  auto room = UIEdgeInsetsInsetRect(cell->contentView()->bounds(), contentInsets());
  bool isOnItsSide = this->isTableHorizontal();
  auto length = columnLength(isOnItsSide ? room.size.height : room.size.width), step = length + horizontalSpace();
  for (int64_t number = 0; number < numberOfColumns_; ++number) {
    auto its = cell->contentView()->viewWithTag(firstColumnTag + number);
    if (!its) continue;
    auto frame = room;
    (isOnItsSide ? frame.origin.y : frame.origin.x) += CGFloat(number) * step;
    (isOnItsSide ? frame.size.height : frame.size.width) = length;
    its->setHidden(!columnController(number));
    its->setFrame(CGRectIntegral(frame));
  }
}

// ---- who is in sight

void QWGridTableViewCellController::viewDidAppear(const Ref<UIView>& cell) {
  super::viewDidAppear(cell);
  for (int64_t number = 0; auto its = columnController(number); ++number)
    if (auto own = its->view()) its->viewDidAppear(own);
}
void QWGridTableViewCellController::viewDidDisappear() {
  super::viewDidDisappear();
  for (int64_t number = 0; auto its = columnController(number); ++number) its->viewDidDisappear();
}
