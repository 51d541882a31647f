// Creates the columns of a paged grid, puts the records into their slots and applies changes of the list.
#include <algorithm>

#include "app/Classes/Framework/QVDGridTableViewController.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "framework/Classes/Network/QWWebSource.h"
#include "framework/Classes/UI/Public/Controllers/Snapshots/Snapshot.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UIImageView.h"

using Grid = QVDGridTableViewController;

// ---- columns

uint64_t Grid::columnCount() const { return numberOfObjectsForSection(0); }

Ref<QVDGridCellController> Grid::createGridController() {
  auto column = make<QVDGridCellController>();
  setRowHeight(*column, columnWidth_);
  column->setDelegate(this);
  column->setGridSize({1, gridSize().height + extraEmptyRow()});
  return column;
}
void Grid::removeColumnsFrom(uint64_t first, bool animated) {
  if (first >= columnCount()) return;
  NSRange removed{first, columnCount() - first};
  for (auto column = removed.end(); column-- > first;)
    as<QVDGridCellController>(sectionAtIndex(0)->cellControllers()->objectAtIndex(column))->clear();
  removeCellControllersInRangeInSectionAnimated(removed, 0, animated);
}
void Grid::adjustGridControllerCountToFitModelAndPaging() {
  auto wanted = uint64_t(pageCount()) * uint64_t(gridSize().width);
  if (wanted == columnCount()) return;
  bool animated = bool(view()->window());
  std::vector<Object> more;
  while (columnCount() + more.size() < wanted) more.push_back(createGridController());
  if (!more.empty())
    insertCellControllersAtIndexInSectionAnimated(make<NSArray>(std::move(more)), columnCount(), 0, animated);
  removeColumnsFrom(wanted, animated);
  onPageCountChange()->send(arrayOf(pageCount()));
  updateSelectedPage(nearestExistingPage(storedPage()));
}

// The table is rotated by 90 degrees, so its height is the width of a page on the screen.
void Grid::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  updateColumnWidth();
}
void Grid::updateColumnWidth() {
  if (!isSetUp_ || !recordsPerPage()) return;
  CGFloat page = height(*tableView()), width = page / gridSize().width;
  if (width == columnWidth_ || width <= 0) return;
  auto shown = storedPage();
  columnWidth_ = width;
  tableView()->setRowHeight(page);
  for (auto& column : sectionAtIndex(0)->cellControllers()) setRowHeight(*as<QVDGridCellController>(column), width);
  UIView::performWithoutAnimation([&] { updateSizes(); });  // the page already has its new size
  auto column = std::max<int64_t>(shown, 0) * int64_t(gridSize().width);
  if (uint64_t(column) < columnCount()) tableView()->setContentOffset({0, CGFloat(column) * width});
}

void Grid::changeGridSize(CGSize size) {
  if (size == gridSize()) return;
  if (!isSetUp_) return setGridSize(size);
  if (modelObserver()) modelObserver()->executeNow();
  auto first = std::max<int64_t>(storedPage(), 0) * recordsPerPage();
  tableView()->beginUpdates();
  removeColumnsFrom(0, false);
  tableView()->endUpdates();
  setGridSize(size);
  columnWidth_ = 0;
  storePage(pageIndexForModelIndex(first));
  if (dataSource()) showAllRecords();
  updateColumnWidth();
}

// ---- records

void Grid::setModelObjectInSubControllerAtIndex(const Object& object, int64_t index) {
  auto path = controllerIndexForModelIndex(index);
  if (uint64_t(column(path)) < columnCount())
    as<QVDGridCellController>(sectionAtIndex(0)->cellControllers()->objectAtIndex(uint64_t(column(path))))
        ->setModelObjectAtIndex(object, path->row());
}

void Grid::setup() {
  setOrientation(1);
  tableView()->setPagingEnabled(true);
  tableView()->setShowsVerticalScrollIndicator(false);  // the navigation bar shows the current page
  tableView()->setScrollsToTop(false);
  tableView()->setSeparatorStyle(UITableViewCellSeparatorStyleNone);
  if (!recordsPerPage()) return assertionFailure("Invalid grid size");
  addSection(make<QVDTableSection>());
  isSetUp_ = true;
  if (dataSource()) showAllRecords();
}
// Shows all records of the list at once, without animations.
void Grid::showAllRecords() {
  auto observer = modelObserver();
  observer->preChangeNotificationBlock()(observer);
  int64_t index = 0;
  for (auto& record : items(dataSource())->copied()) {
    auto command = make<QVDModelObserverInsertCommand>();
    command->setIndex(index++);
    command->setModel(record);
    command->setModelObserver(observer);
    observer->insertBlock()(command);
  }
  observer->postChangeNotificationBlock()(observer);
}
void Grid::showEmptyGrid() {
  if (isSetUp_) {
    tableView()->beginUpdates();
    adjustGridControllerCountToFitModelAndPaging();
    tableView()->endUpdates();
  }
  updatePlaceholderView();
}
void Grid::clearUnusedSlots() {
  auto count = int64_t(items(dataSource())->count());
  for (auto i = count; i < pageCount() * recordsPerPage(); ++i) setModelObjectInSubControllerAtIndex(NSNull::null(), i);
}

void Grid::initializeModelObserver() {
  auto observer = modelObserver();
  observer->setPreChangeNotificationBlock([this](auto&) {
    if (!isSetUp_) return;
    tableView()->beginUpdates();
    adjustGridControllerCountToFitModelAndPaging();
    tableView()->endUpdates();
  });
  auto put = [this](auto& command) { setModelObjectInSubControllerAtIndex(command->model(), command->index()); };
  observer->setInsertBlock(put);
  observer->setMoveBlock(put);
  observer->setRemoveBlock([](auto&) {});
  observer->setClearAllBlock([this](auto&) { wasEmptied_ = true; });
  observer->setPostChangeNotificationBlock([this](auto&) { finishChanges(); });
  if (editable()) setAnimationBlocks();
}
// Called after all changes have been applied. If the viewer has removed the last film of a library list, the screen
// closes. A list of the catalogue stays open, because it may get films again.
void Grid::finishChanges() {
  bool wasEmptied = std::exchange(wasEmptied_, false);
  if (!isSetUp_ || !dataSource()) return updatePlaceholderView();
  clearUnusedSlots();
  if (!items(dataSource())->count()) {
    scrollToPageAnimated(0, true);
    onSelectedPageChange()->send(arrayOf(0));
    bool closes = wasEmptied && isViewDisplayed() && !dataSource()->hasMore() && !is<QWWebSource>(dataSource());
    if (auto navigation = closes ? navigationController() : nullptr) navigation->popToRootViewControllerAnimated(true);
  }
  updatePlaceholderView();
}

// ---- single slots

CGSize Grid::sizeOfSingleView() const {
  auto table = tableView()->bounds().size;
  return {table.height / gridSize().width, table.width / (gridSize().height + extraEmptyRow())};
}
CGPoint Grid::positionOfSingleViewForModelAtIndex(int64_t index) const {
  auto path = controllerIndexForModelIndex(index);
  auto size = sizeOfSingleView();
  auto first = currentPage() * int64_t(gridSize().width);
  auto table = tableViewContainer()->frame().origin;
  return {table.x + size.width * CGFloat(column(path) - first), table.y + size.height * CGFloat(path->row())};
}
Ref<UIView> Grid::singleViewForModelAtIndex(int64_t index) const {
  auto path = controllerIndexForModelIndex(index);
  if (uint64_t(column(path)) >= columnCount()) return {};
  auto controller = sectionAtIndex(0)->cellControllers()->objectAtIndex(uint64_t(column(path)));
  return as<QVDGridCellController>(controller)->viewAtIndex(path->row());
}
Ref<UIImage> Grid::singleViewSnapshotForModelAtIndexModel(int64_t, const Object& model) {
  static auto& hiddenView = *new Ref<QVDView>(make<QVDView>());
  hiddenView->setFrame({{}, sizeOfSingleView()});
  hiddenView->setViewTemplate(viewTemplateFor(model));
  hiddenView->bind(model);
  auto picture = snapshot(*hiddenView);
  hiddenView->setViewTemplate(nullptr);  // otherwise its view would keep observing the record
  return picture;
}

// ---- animations of editable grids. Snapshots of the films move over the grid, while the slots below them are empty.

void Grid::setAnimationBlocks() {
  modelObserver()->setInsertAnimationBlock([this](auto& command) { animateInsertion(command); });
  modelObserver()->setRemoveAnimationBlock([this](auto& command) { animateRemoval(command); });
  modelObserver()->setMoveAnimationBlock([this](auto& command) { animateMove(command); });
}
// Returns false while the viewer scrolls, because the snapshots would not move with the page. The films then change
// places without animation.
bool Grid::canAnimate() const {
  return view()->window() && !tableView()->isDragging() && !tableView()->isDecelerating();
}
void Grid::scrollViewWillBeginDragging(ScrollView) {
  if (modelObserver()) modelObserver()->executeNow();
}
bool Grid::isOnPage(int64_t index) const { return pageIndexForModelIndex(index) == currentPage(); }

// Takes a snapshot of the film's view, with the images that it has loaded. If the view isn't visible, a new one is
// drawn for the snapshot.
Ref<UIView> Grid::newMovingView(const Command& command, int64_t index) {
  auto shown = as<QVDView>(singleViewForModelAtIndex(index));
  bool isThere = isOnPage(index) && shown && !shown->hidden() && shown->internal();
  auto picture = isThere ? snapshot(*shown) : singleViewSnapshotForModelAtIndexModel(index, command->model());
  auto moving = make<UIImageView>(CGRect{positionOfSingleViewForModelAtIndex(index), sizeOfSingleView()});
  moving->setImage(picture);
  return moving;
}
// Clears the slot that a removed or moved film had. This happens once, even if the film gets another command during
// its animation.
void Grid::clearOldSlot(QVDModelObserverCommand& command, int64_t index) {
  if (command.hasClearedOldSlot()) return;
  command.setHasClearedOldSlot(true);
  if (auto filmView = singleViewForModelAtIndex(index)) filmView->setHidden(true);
  setModelObjectInSubControllerAtIndex(NSNull::null(), index);
}
void Grid::animateMovingView(const Command& command, const std::function<void(UIView&)>& changes) {
  constexpr double duration = 0.25;
  auto moving = command->view();
  if (moving->superview() != view()) view()->addSubview(moving);
  UIView::animateWithDurationAnimationsCompletion(
      duration, [&] { changes(*moving); }, command->animationCompletion());
}
// Also restores the size and opacity of a film that was being removed when it was inserted again.
void Grid::animateToNewSlot(const Command& command) {
  CGRect frame{positionOfSingleViewForModelAtIndex(command->index()), sizeOfSingleView()};
  animateMovingView(command, [&](UIView& moving) {
    moving.setTransform({});
    moving.setFrame(frame);
    moving.setAlpha(1);
  });
}

void Grid::animateInsertion(const Command& command) {
  if (!canAnimate() || !isOnPage(command->index())) return command->animationEnded();
  if (!command->view()) {
    auto moving = newMovingView(command, command->index());
    moving->setAlpha(0);
    command->setView(moving);
  }
  if (auto filmView = singleViewForModelAtIndex(command->index())) filmView->setHidden(true);
  animateToNewSlot(command);
}
void Grid::animateRemoval(const Command& command) {
  bool vanishes = canAnimate() && isOnPage(command->index()) && !command->view();
  if (vanishes) command->setView(newMovingView(command, command->index()));
  clearOldSlot(*command, command->index());
  if (vanishes)
    animateMovingView(command, [](UIView& view) {
      view.setTransform(CGAffineTransformMakeScale(0.01, 0.01));
      view.setAlpha(0);
    });
  else if (!command->isMoving() || !canAnimate())
    command->animationEnded();
}
void Grid::animateMove(const Command& command) {
  auto from = as<QVDModelObserverMoveCommand>(command)->initialIndex();
  bool isSeen = canAnimate() && (command->view() || isOnPage(command->index()));
  if (isSeen && !command->view()) command->setView(newMovingView(command, from));
  clearOldSlot(*command, from);
  if (!isSeen) return command->animationEnded();
  animateToNewSlot(command);
}
