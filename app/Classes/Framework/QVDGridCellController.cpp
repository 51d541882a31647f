#include "app/Classes/Framework/QVDGridCellController.h"

#include "framework/Classes/UI/Public/Controllers/Snapshots/Snapshot.h"

IMPLEMENT(QVDGridCellController)

static constexpr int64_t gridTag = 10000000;

void QVDGridCellController::postInit() {
  super::postInit();
  setFlags(QWItemViewFlagNone);  // not in initTableViewCell, which isn't called when a cell is reused
  setModel(make<NSMutableArray>());
}

// ---- the cell

void QVDGridCellController::initTableViewCell(Cell cell) {
  cell->setSelectionStyle(UITableViewCellSelectionStyleNone);
  auto grid = make<QVDGridView>(cell->contentView()->bounds(), gridSize());
  grid->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  grid->setTag(gridTag);
  cell->contentView()->addSubview(grid);
}
void QVDGridCellController::setupCell(Cell cell) {
  auto grid = as<QVDGridView>(cell->contentView()->viewWithTag(gridTag));
  if (!grid) return;
  grid->setDataSource(this);
  if (grid->rows() != uint64_t(gridSize().height))
    return grid->reloadData();  // the reused cell has another number of rows
  for (int64_t i = 0; i < slotCount(); ++i) updateSlot(i);
}
Ref<QVDGridView> QVDGridCellController::gridView() const {
  auto cell = tableViewCell();
  return cell ? as<QVDGridView>(cell->contentView()->viewWithTag(gridTag)) : nullptr;
}
void QVDGridCellController::updateSlot(int64_t index) {
  if (auto grid = gridView()) grid->insertViewAtIndexPathAnimated(grid->indexPathForIndex(uint64_t(index)), false);
}

// ---- slots

Object QVDGridCellController::recordAt(int64_t index) const {
  auto record = uint64_t(index) < model()->count() ? model()->objectAtIndex(uint64_t(index)) : Object();
  return is<NSNull>(record) ? Object() : record;
}
Ref<UIView> QVDGridCellController::gridViewViewAtIndexPath(Grid grid, const IndexPath& path) {
  auto existingView = as<QVDView>(grid->viewAtIndexPath(path));
  auto record = recordAt(int64_t(grid->indexForIndexPath(path)));
  if (!record) {
    if (existingView) existingView->unbind(), existingView->setHidden(true);
    return existingView;
  }
  auto view = existingView ? existingView : make<QVDView>();
  auto currentDelegate = delegate();
  auto newTemplate = currentDelegate ? currentDelegate->viewTemplateFor(record) : view->viewTemplate();
  if (newTemplate != view->viewTemplate()) view->setViewTemplate(newTemplate);
  view->bind(record);
  view->setAlpha(1);
  view->setHidden(false);
  return view;
}

void QVDGridCellController::setModelObjectAtIndex(const Object& record, int64_t index) {
  while (int64_t(model()->count()) < index) {
    model()->addObject(NSNull::null());
    updateSlot(int64_t(model()->count()) - 1);
  }
  if (uint64_t(index) < model()->count()) model()->removeObjectAtIndex(uint64_t(index));
  model()->insertObjectAtIndex(record, uint64_t(index));
  updateSlot(index);
}
void QVDGridCellController::clear() {
  for (int64_t i = 0; i < slotCount(); ++i)
    if (auto view = as<QVDView>(viewAtIndex(i))) view->unbind();
  model()->removeAllObjects();
}
Ref<UIView> QVDGridCellController::viewAtIndex(int64_t index) const {
  auto grid = gridView();
  return grid ? grid->viewAtIndexPath(grid->indexPathForIndex(uint64_t(index))) : nullptr;
}
Ref<UIImage> QVDGridCellController::snapshotViewAtIndex(int64_t index) const {
  auto view = viewAtIndex(index);
  if (!view) return {};
  bool isHidden = view->hidden();
  view->setHidden(false);
  auto picture = snapshot(*view);
  view->setHidden(isHidden);
  return picture;
}
