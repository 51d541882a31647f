// A list of rows in sections. Cells exist only for visible rows, and for a row that has the focus or is being dragged.
#pragma once
#include <optional>

#include "platform/UIKit/Lists/ListView.h"
#include "platform/UIKit/Lists/RowDrag.h"
#include "platform/UIKit/Lists/TableRows.h"
#include "platform/UIKit/Lists/UITableViewDelegate.h"

enum UITableViewStyle : int64_t { UITableViewStylePlain, UITableViewStyleGrouped };
enum UITableViewCellSeparatorStyle : int64_t {
  UITableViewCellSeparatorStyleNone,
  UITableViewCellSeparatorStyleSingleLine,
  UITableViewCellSeparatorStyleSingleLineEtched
};
enum UITableViewScrollPosition : int64_t {
  UITableViewScrollPositionNone,  // scrolls only as far as necessary; a selection doesn't scroll
  UITableViewScrollPositionTop,
  UITableViewScrollPositionMiddle,
  UITableViewScrollPositionBottom
};
// The direction from which inserted rows appear, and in which deleted rows disappear.
enum UITableViewRowAnimation : int64_t {
  UITableViewRowAnimationFade,
  UITableViewRowAnimationRight,
  UITableViewRowAnimationLeft,
  UITableViewRowAnimationTop,
  UITableViewRowAnimationBottom,
  UITableViewRowAnimationNone,
  UITableViewRowAnimationMiddle,
  UITableViewRowAnimationAutomatic = 100
};

class UITableView : public ListView {
  OBJECT(UITableView, ListView)
  UITableView();
  void init(CGRect frame) override;
  virtual void init(CGRect frame, UITableViewStyle style);

  // Both are weak references. The delegate also receives the scroll view's events.
  ACCESSORS(Weak<UITableViewDataSource>, dataSource, setDataSource)
  void setDelegate(Ref<UIScrollViewDelegate> delegate) override;

  READONLY(UITableViewStyle, style)
  ACCESSORS(CGFloat, rowHeight, setRowHeight)  // applies unless the delegate returns other heights
  PROPERTY(UITableViewCellSeparatorStyle, separatorStyle, setSeparatorStyle)
  PROPERTY(Ref<UIColor>, separatorColor, setSeparatorColor)

  // Views above the first and below the last row, as wide as the table. Their height is read when they are set.
  ACCESSORS(Ref<UIView>, tableHeaderView, setTableHeaderView)
  ACCESSORS(Ref<UIView>, tableFooterView, setTableFooterView)
  ACCESSORS(Ref<UIView>, backgroundView, setBackgroundView)  // fills the visible area and doesn't scroll

  // Updates. Between `beginUpdates` and `endUpdates`, deletions use index paths from before the update, and insertions
  // those from after it. A call outside of such a block is an update of its own. At its end, the data source's row
  // counts are checked, and all heights, headers and footers are requested again. So an empty block updates the
  // heights.
  virtual void beginUpdates() { beginBatchUpdate(); }
  virtual void endUpdates() { endBatchUpdate(); }
  void insertRowsAtIndexPathsWithRowAnimation(const Array& paths, UITableViewRowAnimation animation);
  void deleteRowsAtIndexPathsWithRowAnimation(const Array& paths, UITableViewRowAnimation animation);
  void moveRowAtIndexPathToIndexPath(const IndexPath& from, const IndexPath& to);
  void insertSectionsWithRowAnimation(const IndexSet& sections, UITableViewRowAnimation animation);
  void deleteSectionsWithRowAnimation(const IndexSet& sections, UITableViewRowAnimation animation);

  // The rectangles are in the table's content. They are empty if there is no such row or section.
  int64_t numberOfSections();
  int64_t numberOfRowsInSection(int64_t section);
  CGRect rectForRowAtIndexPath(const IndexPath& path);
  CGRect rectForHeaderInSection(int64_t section);
  CGRect rectForFooterInSection(int64_t section);
  IndexPath indexPathForRowAtPoint(CGPoint point);

  // Visible cells and rows, from top to bottom.
  Array visibleCells() const;
  Array indexPathsForVisibleRows() const;
  Ref<UITableViewCell> cellForRowAtIndexPath(const IndexPath& path) const;
  IndexPath indexPathForCell(const Ref<UITableViewCell>& cell) const;
  Ref<UITableViewCell> dequeueReusableCellWithIdentifier(const String& identifier);
  void registerClassForCellReuseIdentifier(Class& c, const String& identifier);

  // Selecting or deselecting a row with these functions doesn't notify the delegate.
  IndexPath indexPathForSelectedRow() const;
  void selectRowAtIndexPathAnimatedScrollPosition(const IndexPath& path, bool animated, UITableViewScrollPosition to);
  void deselectRowAtIndexPathAnimated(const IndexPath& path, bool animated);
  void scrollToRowAtIndexPathAtScrollPositionAnimated(const IndexPath& path, UITableViewScrollPosition to,
                                                      bool animated);

  ACCESSORS(bool, editing, setEditing)
  virtual void setEditingAnimated(bool editing, bool animated);

  // Called by the table's cells.
  // Shows the cell's Delete button and hides that of any other; null hides it.
  void setCellConfirmingDeletion(const Ref<UITableViewCell>& cell);
  void commitEditing(const Ref<UITableViewCell>& cell, UITableViewCellEditingStyle style);
  void handleAccessoryTap(const Ref<UITableViewCell>& cell);

  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  void swipeRow(const Ref<UIPanGestureRecognizer>& pan);
  void dragRow(const Ref<UIGestureRecognizer>& finger);
  void scrollWithDrag();
  OPERATION("swipeRow:", swipeRow)
  OPERATION("dragRow:", dragRow)
  OPERATION("scrollWithDrag", scrollWithDrag)

 protected:
  bool hasDataSource() const override { return bool(dataSource_.get()); }
  Counts countItems() override;
  void calculateLayout() override;
  CGSize calculatedContentSize() const override;
  bool isLayoutValidFor(CGSize layoutSize) override { return layoutSize.width == bounds().size.width; }
  std::vector<ItemIndex> itemsIn(CGRect area) override;
  CellAppearance appearanceOf(ItemIndex index) const override;
  bool isBeingDragged(ItemIndex index) const override { return drag_ && index == drag_->from; }
  Ref<ListCell> requestCell(ItemIndex index) override;
  void willShowCell(const Ref<ListCell>& cell, ItemIndex index) override;
  void didHideCell(const Ref<ListCell>& cell, ItemIndex index) override;
  void layOutSupplementaryViews(const ListUpdate* update) override;
  int64_t lowestCellIndex() const override { return bool(backgroundView_); }
  ItemIndex willSelect(ItemIndex index) override;
  void didSelect(ItemIndex index) override;

  void prepareLayoutForUpdate(const ListUpdate& update) override;
  CellAppearance initialAppearance(const ListUpdate& update, ItemIndex before, ItemIndex now) const override;
  CellAppearance finalAppearance(const ListUpdate& update, ItemIndex before, ItemIndex now) const override;
  bool shouldAnimate(const ListUpdate& update) const override {
    return !update.usesOnlyAnimation(UITableViewRowAnimationNone);
  }
  void updateAppearance() override;

 private:
  struct EdgeView {
    Ref<UIView> view;
    CGFloat height = 0;
  };
  void setHeaderOrFooter(EdgeView& edge, const char* key, const Ref<UIView>& view);
  CGRect rowFrame(const TableRows& rows, ItemIndex index) const;
  CGRect fullWidthFrame(TableRows::Span span) const { return {{0, span.top}, {bounds().size.width, span.height}}; }
  void configureCell(const Ref<UITableViewCell>& cell, ItemIndex index, bool animated);
  void configureVisibleCells(bool animated);

  UITableViewCellEditingStyle editingStyleOf(ItemIndex index);
  void beginRowDrag(const Ref<UIGestureRecognizer>& finger);
  void updateRowDrag();
  void openGapAt(ItemIndex target);
  void endRowDrag(bool isConfirmed);
  void releaseDraggedRow();
  void updateDraggedRowIndex(const ListUpdate& update);

  // Headers and footers of sections.
  enum SectionViewKind { Header, Footer };
  using SectionViews = std::map<int64_t, Ref<UIView>>;
  String sectionTitle(SectionViewKind kind, int64_t section);
  CGFloat sectionViewHeight(SectionViewKind kind, int64_t section);
  Ref<UIView> requestSectionView(SectionViewKind kind, int64_t section, const Ref<UIView>& previous);
  void layOutSectionViews(SectionViewKind kind, const std::vector<int64_t>& sections, const ListUpdate* update);
  bool isShownSectionView(const Ref<UIView>& view) const;
  void removeSectionViewAfterUpdate(SectionViewKind kind, int64_t section, const Ref<UIView>& view);
  CGRect sectionViewFrame(SectionViewKind kind, int64_t section) const;

  UITableViewStyle style_ = UITableViewStylePlain;
  Weak<UITableViewDataSource> dataSource_;
  Weak<UITableViewDelegate> delegate_;  // the scroll view's delegate, if it is also a table's delegate
  CGFloat rowHeight_ = 44;
  TableRows rows_, previousRows_;
  EdgeView header_, footer_;
  Ref<UIView> backgroundView_;
  SectionViews sectionViews_[2];
  bool needsSectionViews_ = false;
  bool editing_ = false;

  Ref<UIPanGestureRecognizer> swipeRecognizer_;
  // The cell that shows its Delete button, and the one that a finger is swiping.
  Weak<UITableViewCell> confirmingCell_, swipedCell_;
  CGFloat initialSlideOffset_ = 0;
  std::optional<RowDrag> drag_;
  Weak<UIGestureRecognizer> dragRecognizer_;  // recognizes the finger that drags a row
  Ref<class CADisplayLink> displayLink_;
};
