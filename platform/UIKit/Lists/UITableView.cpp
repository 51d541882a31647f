/*
 * Turns the data source's counts and the delegate's heights into positions, from which it tells
 * where cells, headers and footers lie. `calculateLayout` reads the counts through `loadedCounts`
 * and fills `rows_`, on which the position queries rely. Inserting, deleting and moving only
 * record changes in a `ListUpdate`. `prepareLayoutForUpdate` then sets the old positions aside in
 * `previousRows_`, so that animations can run from the old frames to the new ones.
 */
#include "platform/UIKit/Lists/UITableView.h"

#include <algorithm>
#include <cmath>

#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Gestures/DragGestureRecognizer.h"
#include "platform/UIKit/Lists/ReplaceSubview.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Lists/VisibleArea.h"

IMPLEMENT(UITableView)

CGFloat UITableViewDelegate::tableViewHeightForRowAtIndexPath(TableView table, const IndexPath&) {
  return table->rowHeight();
}

UITableView::UITableView() {
  separatorStyle_ = UITableViewCellSeparatorStyleSingleLine;
  separatorColor_ = UIColor::colorWithRedGreenBlueAlpha(0.78, 0.78, 0.8, 1);
}
void UITableView::init(CGRect frame) {
  ListView::init(frame);
  setAlwaysBounceVertical(true);
  swipeRecognizer_ = make<DragGestureRecognizer>(Object(this), "swipeRow:");
  addGestureRecognizer(swipeRecognizer_);
  bool isGrouped = style_ == UITableViewStyleGrouped;
  setBackgroundColor(isGrouped ? UIColor::groupTableViewBackgroundColor() : UIColor::whiteColor());
}
void UITableView::init(CGRect frame, UITableViewStyle style) {
  // The other `init` picks the background colour by the style, so the style has to be stored
  // first.
  style_ = style;
  init(frame);
}
UITableViewStyle UITableView::style() const { return style_; }

Ref<UITableViewDataSource> UITableView::dataSource() const { return dataSource_; }
void UITableView::setDataSource(Ref<UITableViewDataSource> source) {
  change("dataSource", [&] { dataSource_ = source; });
  setNeedsReload();
}
void UITableView::setDelegate(Ref<UIScrollViewDelegate> delegate) {
  ListView::setDelegate(delegate);
  delegate_ = as<UITableViewDelegate>(Object(delegate));
  // The row heights come from the delegate, so those calculated with the previous one no longer
  // hold.
  invalidateCalculatedLayout();
}
CGFloat UITableView::rowHeight() const { return rowHeight_; }
void UITableView::setRowHeight(CGFloat height) {
  if (height == rowHeight_) return;
  change("rowHeight", [&] { rowHeight_ = height; });
  // A delegate that doesn't override the height method returns `rowHeight` too, so the layout is
  // recalculated even if there is a delegate.
  if (isLoaded() && !isBusy()) recalculateLayout();
  setNeedsLayout();
}

// ---- header, footer and background of the table

Ref<UIView> UITableView::tableHeaderView() const { return header_.view; }
void UITableView::setTableHeaderView(Ref<UIView> view) { setHeaderOrFooter(header_, "tableHeaderView", view); }
Ref<UIView> UITableView::tableFooterView() const { return footer_.view; }
void UITableView::setTableFooterView(Ref<UIView> view) { setHeaderOrFooter(footer_, "tableFooterView", view); }
void UITableView::setHeaderOrFooter(EdgeView& edge, const char* key, const Ref<UIView>& view) {
  // Read before the change, because `edge` can be the header itself. If a header of 50 points
  // gives way to one of 80, the rows move down by 30. For a footer the difference is 0, and only
  // the content size changes.
  CGFloat oldHeaderHeight = header_.height;
  change(key, [&] {
    edge.height = view ? view->frame().size.height : 0;
    replaceSubview(*this, edge.view, view, int64_t(subviews()->count()));
  });
  rows_.moveBy(header_.height - oldHeaderHeight);
  updateContentSize();
  setNeedsLayout();
}

Ref<UIView> UITableView::backgroundView() const { return backgroundView_; }
void UITableView::setBackgroundView(Ref<UIView> view) {
  // Index 0 puts the view behind all other subviews. `lowestCellIndex` returns 1 while there is a
  // background view, which keeps cells from being inserted below it.
  change("backgroundView", [&] { replaceSubview(*this, backgroundView_, view, 0); });
}

void UITableView::layOutSupplementaryViews(const ListUpdate* update) {
  auto size = bounds().size;
  if (header_.view) header_.view->setFrame({{}, {size.width, header_.view->frame().size.height}});
  if (footer_.view) footer_.view->setFrame({{0, rows_.bottom()}, {size.width, footer_.view->frame().size.height}});
  // The origin of a scroll view's bounds is its content offset, so this frame moves along with the
  // scrolling and the view seems to stand still.
  if (backgroundView_) backgroundView_->setFrame(bounds());

  std::vector<int64_t> sections;
  auto area = visibleAreaOf(*this);
  // Starts with the section at the top of the visible area and stops at the first one that begins
  // below it, so a long table costs no more than a short one here. Sections without height have
  // nothing to show.
  for (auto s = rows_.sectionAt(area.origin.y); s < rows_.sectionCount(); ++s) {
    auto span = rows_.section(s);
    if (span.top >= CGRectGetMaxY(area)) break;
    if (span.height > 0) sections.push_back(s);
  }
  layOutSectionViews(Header, sections, update);
  layOutSectionViews(Footer, sections, update);
  needsSectionViews_ = false;
}

// ---- rows

UITableView::Counts UITableView::countItems() {
  Ref<UITableView> self = this;
  auto source = dataSource();
  // A negative count becomes 0 before the conversion to `size_t`, which would turn -1 into a huge
  // number of sections.
  Counts counts(size_t(std::max<int64_t>(0, source->numberOfSectionsInTableView(self))));
  for (size_t s = 0; s < counts.size(); ++s)
    counts[s] = std::max<int64_t>(0, source->tableViewNumberOfRowsInSection(self, int64_t(s)));
  return counts;
}

// NaN, infinite and negative row heights count as 0, so that they can't distort the positions of
// the rows.
static CGFloat usableHeight(CGFloat height) { return std::isfinite(height) && height > 0 ? height : 0; }

void UITableView::calculateLayout() {
  Ref<UITableView> self = this;
  // This reference has to outlive the loop: it keeps the delegate alive while the raw pointer
  // below is in use.
  auto delegateReference = delegate_.get();
  auto delegate = delegateReference.get();  // the weak reference is read once instead of once per row
  auto& itemCounts = loadedCounts();
  // Positions build up from top to bottom, so each section must add its header, its rows and its
  // footer in this order. With a table header of 50 points, a section header of 28 and rows of 44,
  // the first two rows start at 78 and 122.
  rows_.reset(itemCounts, header_.height, rowHeight_);
  for (int64_t s = 0; s < int64_t(itemCounts.size()); ++s) {
    rows_.addHeader(sectionViewHeight(Header, s));
    for (int64_t r = 0; r < itemCounts[size_t(s)]; ++r)
      rows_.addRow(usableHeight(delegate ? delegate->tableViewHeightForRowAtIndexPath(self, ItemIndex{s, r}.path())
                                         : rowHeight_));
    rows_.addFooter(sectionViewHeight(Footer, s));
  }
  needsSectionViews_ = true;
}
CGSize UITableView::calculatedContentSize() const { return {bounds().size.width, rows_.bottom() + footer_.height}; }
std::vector<ItemIndex> UITableView::itemsIn(CGRect area) {
  return rows_.rowsIn(CGRectGetMinY(area), CGRectGetMaxY(area));
}
CellAppearance UITableView::appearanceOf(ItemIndex index) const {
  auto frame = rowFrame(rows_, index);
  // During a drag `rows_` stays unchanged: the dragged row takes its position from the drag, and
  // the others are shifted only in what is displayed.
  if (drag_) frame.origin.y = index == drag_->from ? drag_->top : frame.origin.y + drag_->displacementOf(index);
  return {frame};
}
CGRect UITableView::rowFrame(const TableRows& rows, ItemIndex index) const { return fullWidthFrame(rows.row(index)); }

Ref<ListCell> UITableView::requestCell(ItemIndex index) {
  return dataSource()->tableViewCellForRowAtIndexPath(this, index.path());
}
void UITableView::willShowCell(const Ref<ListCell>& listCell, ItemIndex index) {
  auto cell = as<UITableViewCell>(listCell);
  // The cell is configured before the delegate is called, so that the delegate can still change
  // it. A negative indentation level leaves the cell's own level as it is.
  configureCell(cell, index, false);
  auto delegate = delegate_.get();
  if (!delegate) return;
  auto path = index.path();
  if (auto level = delegate->tableViewIndentationLevelForRowAtIndexPath(this, path); level >= 0)
    cell->setIndentationLevel(level);
  delegate->tableViewWillDisplayCellForRowAtIndexPath(this, cell, path);
}

// Updates the parts of a cell that depend on the table's state: its separator, and its controls while rows are edited.
void UITableView::configureCell(const Ref<UITableViewCell>& cell, ItemIndex index, bool animated) {
  constexpr CGFloat separatorIndent = 15;
  auto source = dataSource();
  auto path = editing_ ? index.path() : nullptr;
  // `path` is null unless the table is being edited, so `editing_` and `isEditable` must be
  // checked before the calls that use it.
  bool isEditable = editing_ && source && source->tableViewCanEditRowAtIndexPath(this, path);
  // In a grouped section with 3 rows, item 2 is the last one (2 + 1 = 3), and its separator gets
  // no indent.
  bool isLastOfGroup = style_ == UITableViewStyleGrouped && index.item + 1 == numberOfRowsInSection(index.section);
  // when editing ends, the cell keeps its grip, which then slides out with the other controls
  bool isMovable = isEditable ? source->tableViewCanMoveRowAtIndexPath(this, path) : cell->tableSettings().movable;
  cell->setTableSettings({separatorStyle_ == UITableViewCellSeparatorStyleNone ? nullptr : separatorColor_,
                          isLastOfGroup ? 0 : separatorIndent, isMovable});
  if (isEditable) cell->setEditingStyle(editingStyleOf(index));
  if (cell->editing() != isEditable) cell->setEditingAnimated(isEditable, animated);
}
// Calls to the data source or the delegate may change the rows meanwhile, so cells that have been removed are skipped.
void UITableView::configureVisibleCells(bool animated) {
  // The loop runs over a copy, because cells that come or go during the calls would otherwise
  // disturb the iteration.
  for (auto& [index, cell] : Cells(cells()))
    if (cellAt(index) == cell) configureCell(as<UITableViewCell>(cell), index, animated);
}
void UITableView::updateAppearance() { configureVisibleCells(false); }

// ---- updates

static void forEachIndex(const Array& paths, FunctionRef<void(ItemIndex)> handle) {
  if (paths)
    for (auto& path : *paths) handle(ItemIndex::of(as<NSIndexPath>(path)));
}
void UITableView::insertRowsAtIndexPathsWithRowAnimation(const Array& paths, UITableViewRowAnimation animation) {
  recordChanges(
      [&](ListUpdate& update) { forEachIndex(paths, [&](ItemIndex index) { update.insertItem(index, animation); }); });
}
void UITableView::deleteRowsAtIndexPathsWithRowAnimation(const Array& paths, UITableViewRowAnimation animation) {
  recordChanges(
      [&](ListUpdate& update) { forEachIndex(paths, [&](ItemIndex index) { update.deleteItem(index, animation); }); });
}
void UITableView::moveRowAtIndexPathToIndexPath(const IndexPath& from, const IndexPath& to) {
  recordChanges([&](ListUpdate& update) { update.moveItem(ItemIndex::of(from), ItemIndex::of(to)); });
}
void UITableView::insertSectionsWithRowAnimation(const IndexSet& sections, UITableViewRowAnimation animation) {
  recordChanges([&](ListUpdate& update) {
    for (auto s : *sections) update.insertSection(int64_t(s), animation);
  });
}
void UITableView::deleteSectionsWithRowAnimation(const IndexSet& sections, UITableViewRowAnimation animation) {
  recordChanges([&](ListUpdate& update) {
    for (auto s : *sections) update.deleteSection(int64_t(s), animation);
  });
}

void UITableView::prepareLayoutForUpdate(const ListUpdate& update) {
  updateDraggedRowIndex(update);
  // Keeps the old positions for the start of the animations. Until the layout is calculated again,
  // `rows_` holds outdated content and must not be used.
  std::swap(previousRows_, rows_);
  for (auto& views : sectionViews_) {
    // Views are renumbered into a new map, since an entry changed in place could overwrite one
    // that is still to be handled. If section 1 of 3 is deleted, its view is removed, that of
    // section 0 stays, and that of section 2 moves to key 1.
    SectionViews remaining;
    for (auto& [oldSection, view] : views) {
      auto newSection = update.newSection(oldSection);
      if (newSection >= 0)
        remaining[newSection] = view;
      else
        view->removeFromSuperview();
    }
    views = remaining;
  }
}
// How a row looks while it isn't in the list: at the start of an insertion or the end of a
// deletion. Right and left move it by its full width without fading. For a 44 point row at y = 88,
// top gives a transparent row at 44, bottom one at 132, and middle a transparent line at 110. Any
// other value fades the row in place.
static CellAppearance hiddenRowAppearance(CGRect frame, int64_t animation) {
  switch (animation) {
    case UITableViewRowAnimationRight: return {CGRectOffset(frame, frame.size.width, 0)};
    case UITableViewRowAnimationLeft: return {CGRectOffset(frame, -frame.size.width, 0)};
    case UITableViewRowAnimationTop: return {CGRectOffset(frame, 0, -frame.size.height), 0};
    case UITableViewRowAnimationBottom: return {CGRectOffset(frame, 0, frame.size.height), 0};
    case UITableViewRowAnimationMiddle: return {{{0, CGRectGetMidY(frame)}, {frame.size.width, 0}}, 0};
    default: return {frame, 0};
  }
}
// A row that existed before the update starts from its old frame, even if its index has changed.
// Only an inserted row, whose `before` is invalid, starts hidden at its new place.
CellAppearance UITableView::initialAppearance(const ListUpdate& update, ItemIndex before, ItemIndex now) const {
  return before ? CellAppearance{rowFrame(previousRows_, before)}
                : hiddenRowAppearance(rowFrame(rows_, now), update.insertionAnimation(now));
}
// The reverse: a deleted row has no new frame, so it disappears relative to its old one, which
// only `previousRows_` still knows.
CellAppearance UITableView::finalAppearance(const ListUpdate& update, ItemIndex before, ItemIndex now) const {
  return now ? CellAppearance{rowFrame(rows_, now)}
             : hiddenRowAppearance(rowFrame(previousRows_, before), update.deletionAnimation(before));
}
