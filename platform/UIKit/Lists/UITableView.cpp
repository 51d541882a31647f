#include "platform/UIKit/Lists/UITableView.h"

#include <algorithm>
#include <cmath>

#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Gestures/DragGestureRecognizer.h"
#include "platform/UIKit/Lists/AreaInSight.h"
#include "platform/UIKit/Lists/HeldView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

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
  invalidateCalculatedLayout();
}
CGFloat UITableView::rowHeight() const { return rowHeight_; }
void UITableView::setRowHeight(CGFloat height) {
  if (height == rowHeight_) return;
  change("rowHeight", [&] { rowHeight_ = height; });
  if (isLoaded() && !isBusy()) recalculateLayout();
  setNeedsLayout();
}

// ---- above, below and behind the rows

Ref<UIView> UITableView::tableHeaderView() const { return header_.view; }
void UITableView::setTableHeaderView(Ref<UIView> view) { setHeaderOrFooter(header_, "tableHeaderView", view); }
Ref<UIView> UITableView::tableFooterView() const { return footer_.view; }
void UITableView::setTableFooterView(Ref<UIView> view) { setHeaderOrFooter(footer_, "tableFooterView", view); }
void UITableView::setHeaderOrFooter(EdgeView& edge, const char* key, const Ref<UIView>& view) {
  CGFloat former = header_.height;
  change(key, [&] {
    edge.height = view ? view->frame().size.height : 0;
    replaceSubview(*this, edge.view, view, int64_t(subviews()->count()));
  });
  rows_.moveBy(header_.height - former);
  updateContentSize();
  setNeedsLayout();
}

Ref<UIView> UITableView::backgroundView() const { return backgroundView_; }
void UITableView::setBackgroundView(Ref<UIView> view) {
  change("backgroundView", [&] { replaceSubview(*this, backgroundView_, view, 0); });
}

void UITableView::layOutSupplementaryViews(const ListUpdate* update) {
  auto size = bounds().size;
  if (header_.view) header_.view->setFrame({{}, {size.width, header_.view->frame().size.height}});
  if (footer_.view) footer_.view->setFrame({{0, rows_.bottom()}, {size.width, footer_.view->frame().size.height}});
  if (backgroundView_) backgroundView_->setFrame(bounds());

  std::vector<int64_t> sections;
  auto area = areaInSight(*this);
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
  Counts counts(size_t(std::max<int64_t>(0, source->numberOfSectionsInTableView(self))));
  for (size_t s = 0; s < counts.size(); ++s)
    counts[s] = std::max<int64_t>(0, source->tableViewNumberOfRowsInSection(self, int64_t(s)));
  return counts;
}

// A height that is none takes no room.
static CGFloat usable(CGFloat height) { return std::isfinite(height) && height > 0 ? height : 0; }

void UITableView::calculateLayout() {
  Ref<UITableView> self = this;
  auto delegate = delegate_.get();
  auto told = delegate.get();  // looked up once for all rows
  auto& all = loadedCounts();
  rows_.reset(all, header_.height, rowHeight_);
  for (int64_t s = 0; s < int64_t(all.size()); ++s) {
    rows_.addHeader(sectionViewHeight(Header, s));
    for (int64_t r = 0; r < all[size_t(s)]; ++r)
      rows_.addRow(usable(told ? told->tableViewHeightForRowAtIndexPath(self, ListPlace{s, r}.path()) : rowHeight_));
    rows_.addFooter(sectionViewHeight(Footer, s));
  }
  needsSectionViews_ = true;
}
CGSize UITableView::calculatedContentSize() const { return {bounds().size.width, rows_.bottom() + footer_.height}; }
std::vector<ListPlace> UITableView::itemsIn(CGRect area) {
  return rows_.rowsIn(CGRectGetMinY(area), CGRectGetMaxY(area));
}
CellAppearance UITableView::appearanceOf(ListPlace place) const {
  auto frame = rowFrame(rows_, place);
  if (drag_) frame.origin.y = place == drag_->from ? drag_->top : frame.origin.y + drag_->displacementOf(place);
  return {frame};
}
CGRect UITableView::rowFrame(const TableRows& rows, ListPlace place) const { return fullWidthFrame(rows.row(place)); }

Ref<ListCell> UITableView::requestCell(ListPlace place) {
  return dataSource()->tableViewCellForRowAtIndexPath(this, place.path());
}
void UITableView::willShowCell(const Ref<ListCell>& shown, ListPlace place) {
  auto cell = as<UITableViewCell>(shown);
  configureCell(cell, place, false);
  auto told = delegate_.get();
  if (!told) return;
  auto path = place.path();
  if (auto level = told->tableViewIndentationLevelForRowAtIndexPath(this, path); level >= 0)
    cell->setIndentationLevel(level);
  told->tableViewWillDisplayCellForRowAtIndexPath(this, cell, path);
}

// What the cell shows of the table's own state.
void UITableView::configureCell(const Ref<UITableViewCell>& cell, ListPlace place, bool animated) {
  constexpr CGFloat indent = 15;
  auto source = dataSource();
  auto path = editing_ ? place.path() : nullptr;
  bool edits = editing_ && source && source->tableViewCanEditRowAtIndexPath(this, path);
  bool isLastOfGroup = style_ == UITableViewStyleGrouped && place.item + 1 == numberOfRowsInSection(place.section);
  // What leaves edit mode keeps its grip until that is out of sight.
  bool isMovable = edits ? source->tableViewCanMoveRowAtIndexPath(this, path) : cell->tableSettings().movable;
  cell->setTableSettings({separatorStyle_ == UITableViewCellSeparatorStyleNone ? nullptr : separatorColor_,
                          isLastOfGroup ? 0 : indent, isMovable});
  if (edits) cell->setEditingStyle(editingStyleOf(place));
  if (cell->editing() != edits) cell->setEditingAnimated(edits, animated);
}
// Whoever is asked or told may change the rows: cells that have gone meanwhile show nothing of them.
void UITableView::configureVisibleCells(bool animated) {
  for (auto& [place, cell] : Cells(cells()))
    if (cellAt(place) == cell) configureCell(as<UITableViewCell>(cell), place, animated);
}
void UITableView::updateAppearance() { configureVisibleCells(false); }

// ---- updates

static void each(const Array& paths, Passing<void(ListPlace)> use) {
  if (paths)
    for (auto& path : *paths) use(ListPlace::of(as<NSIndexPath>(path)));
}
void UITableView::insertRowsAtIndexPathsWithRowAnimation(const Array& paths, UITableViewRowAnimation animation) {
  recordChanges([&](ListUpdate& said) { each(paths, [&](ListPlace place) { said.insertItem(place, animation); }); });
}
void UITableView::deleteRowsAtIndexPathsWithRowAnimation(const Array& paths, UITableViewRowAnimation animation) {
  recordChanges([&](ListUpdate& said) { each(paths, [&](ListPlace place) { said.deleteItem(place, animation); }); });
}
void UITableView::moveRowAtIndexPathToIndexPath(const IndexPath& from, const IndexPath& to) {
  recordChanges([&](ListUpdate& said) { said.moveItem(ListPlace::of(from), ListPlace::of(to)); });
}
void UITableView::insertSectionsWithRowAnimation(const IndexSet& sections, UITableViewRowAnimation animation) {
  recordChanges([&](ListUpdate& said) {
    for (auto s : *sections) said.insertSection(int64_t(s), animation);
  });
}
void UITableView::deleteSectionsWithRowAnimation(const IndexSet& sections, UITableViewRowAnimation animation) {
  recordChanges([&](ListUpdate& said) {
    for (auto s : *sections) said.deleteSection(int64_t(s), animation);
  });
}

void UITableView::prepareLayoutForUpdate(const ListUpdate& update) {
  applyUpdateToDrag(update);
  std::swap(previousRows_, rows_);
  for (auto& strips : sectionViews_) {
    SectionViews kept;
    for (auto& [before, view] : strips) {
      auto now = update.newSection(before);
      if (now >= 0)
        kept[now] = view;
      else
        view->removeFromSuperview();
    }
    strips = kept;
  }
}
static CellAppearance away(CGRect frame, int64_t how) {
  switch (how) {
    case UITableViewRowAnimationRight: return {CGRectOffset(frame, frame.size.width, 0)};
    case UITableViewRowAnimationLeft: return {CGRectOffset(frame, -frame.size.width, 0)};
    case UITableViewRowAnimationTop: return {CGRectOffset(frame, 0, -frame.size.height), 0};
    case UITableViewRowAnimationBottom: return {CGRectOffset(frame, 0, frame.size.height), 0};
    case UITableViewRowAnimationMiddle: return {{{0, CGRectGetMidY(frame)}, {frame.size.width, 0}}, 0};
    default: return {frame, 0};
  }
}
CellAppearance UITableView::initialAppearance(const ListUpdate& update, ListPlace before, ListPlace now) const {
  return before ? CellAppearance{rowFrame(previousRows_, before)}
                : away(rowFrame(rows_, now), update.insertionAnimation(now));
}
CellAppearance UITableView::finalAppearance(const ListUpdate& update, ListPlace before, ListPlace now) const {
  return now ? CellAppearance{rowFrame(rows_, now)}
             : away(rowFrame(previousRows_, before), update.deletionAnimation(before));
}
