// A list of rows, in sections. Only what is in sight has a cell.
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
  UITableViewScrollPositionNone,  // no further than needed
  UITableViewScrollPositionTop,
  UITableViewScrollPositionMiddle,
  UITableViewScrollPositionBottom
};
// Where new rows come from, and where deleted ones go.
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

  // Neither is owned. The delegate is also that of the scroll view.
  ACCESSORS(Weak<UITableViewDataSource>, dataSource, setDataSource)
  void setDelegate(Ref<UIScrollViewDelegate> delegate) override;

  READONLY(UITableViewStyle, style)
  ACCESSORS(CGFloat, rowHeight, setRowHeight)  // where the delegate names none
  PROPERTY(UITableViewCellSeparatorStyle, separatorStyle, setSeparatorStyle)
  PROPERTY(Ref<UIColor>, separatorColor, setSeparatorColor)

  // Above and below the rows, as wide as the table. Their height is taken when they are set.
  ACCESSORS(Ref<UIView>, tableHeaderView, setTableHeaderView)
  ACCESSORS(Ref<UIView>, tableFooterView, setTableFooterView)
  ACCESSORS(Ref<UIView>, backgroundView, setBackgroundView)  // it fills the table and doesn't scroll

  // Changes. In one block deletions name places as they were before it, insertions places as they are after it; a call
  // outside of any is a block of its own. Then the data source's counts are checked, and all heights, headers and
  // footers asked for again: an empty block does that alone.
  virtual void beginUpdates() { beginBatchUpdate(); }
  virtual void endUpdates() { endBatchUpdate(); }
  void insertRowsAtIndexPathsWithRowAnimation(const Array& paths, UITableViewRowAnimation animation);
  void deleteRowsAtIndexPathsWithRowAnimation(const Array& paths, UITableViewRowAnimation animation);
  void moveRowAtIndexPathToIndexPath(const IndexPath& from, const IndexPath& to);
  void insertSectionsWithRowAnimation(const IndexSet& sections, UITableViewRowAnimation animation);
  void deleteSectionsWithRowAnimation(const IndexSet& sections, UITableViewRowAnimation animation);

  // Places. What isn't there has an empty rectangle.
  int64_t numberOfSections();
  int64_t numberOfRowsInSection(int64_t section);
  CGRect rectForRowAtIndexPath(const IndexPath& path);
  CGRect rectForHeaderInSection(int64_t section);
  CGRect rectForFooterInSection(int64_t section);
  IndexPath indexPathForRowAtPoint(CGPoint point);

  // Cells in sight, from the top.
  Array visibleCells() const;
  Array indexPathsForVisibleRows() const;
  Ref<UITableViewCell> cellForRowAtIndexPath(const IndexPath& path) const;
  IndexPath indexPathForCell(const Ref<UITableViewCell>& cell) const;
  Ref<UITableViewCell> dequeueReusableCellWithIdentifier(const String& identifier);
  void registerClassForCellReuseIdentifier(Class& c, const String& identifier);

  // Selecting in code tells nobody.
  IndexPath indexPathForSelectedRow() const;
  void selectRowAtIndexPathAnimatedScrollPosition(const IndexPath& path, bool animated, UITableViewScrollPosition to);
  void deselectRowAtIndexPathAnimated(const IndexPath& path, bool animated);
  void scrollToRowAtIndexPathAtScrollPositionAnimated(const IndexPath& path, UITableViewScrollPosition to,
                                                      bool animated);

  ACCESSORS(bool, editing, setEditing)
  virtual void setEditingAnimated(bool editing, bool animated);

  // What cells tell.
  void setCellConfirmingDeletion(const Ref<UITableViewCell>& cell);  // of this row alone; of none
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
  bool isLayoutValidFor(CGSize former) override { return former.width == bounds().size.width; }
  std::vector<ListPlace> itemsIn(CGRect area) override;
  CellAppearance appearanceOf(ListPlace place) const override;
  bool isBeingDragged(ListPlace place) const override { return drag_ && place == drag_->from; }
  Ref<ListCell> requestCell(ListPlace place) override;
  void willShowCell(const Ref<ListCell>& cell, ListPlace place) override;
  void didHideCell(const Ref<ListCell>& cell, ListPlace place) override;
  void layOutSupplementaryViews(const ListUpdate* update) override;
  int64_t lowestCellIndex() const override { return bool(backgroundView_); }
  ListPlace willSelect(ListPlace place) override;
  void didSelect(ListPlace place) override;

  void prepareLayoutForUpdate(const ListUpdate& update) override;
  CellAppearance initialAppearance(const ListUpdate& update, ListPlace before, ListPlace now) const override;
  CellAppearance finalAppearance(const ListUpdate& update, ListPlace before, ListPlace now) const override;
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
  CGRect rowFrame(const TableRows& rows, ListPlace place) const;
  CGRect fullWidthFrame(TableRows::Span span) const { return {{0, span.top}, {bounds().size.width, span.height}}; }
  void configureCell(const Ref<UITableViewCell>& cell, ListPlace place, bool animated);
  void configureVisibleCells(bool animated);

  UITableViewCellEditingStyle editingStyleOf(ListPlace place);
  void beginRowDrag(const Ref<UIGestureRecognizer>& finger);
  void updateRowDrag();
  void openGapAt(ListPlace target);
  void endRowDrag(bool moves);
  void releaseDraggedRow();
  void applyUpdateToDrag(const ListUpdate& update);

  // Headers and footers of sections
  enum SectionViewKind { Header, Footer };
  using SectionViews = std::map<int64_t, Ref<UIView>>;
  String sectionTitle(SectionViewKind strip, int64_t section);
  CGFloat sectionViewHeight(SectionViewKind strip, int64_t section);
  Ref<UIView> requestSectionView(SectionViewKind strip, int64_t section, const Ref<UIView>& former);
  void layOutSectionViews(SectionViewKind strip, const std::vector<int64_t>& sections, const ListUpdate* update);
  bool isShownSectionView(const Ref<UIView>& strip) const;
  void removeSectionViewAfterUpdate(SectionViewKind strip, int64_t section, const Ref<UIView>& view);
  CGRect sectionViewFrame(SectionViewKind strip, int64_t section) const;

  UITableViewStyle style_ = UITableViewStylePlain;
  Weak<UITableViewDataSource> dataSource_;
  Weak<UITableViewDelegate> delegate_;  // the scroll view's, where it knows tables
  CGFloat rowHeight_ = 44;
  TableRows rows_, previousRows_;
  EdgeView header_, footer_;
  Ref<UIView> backgroundView_;
  SectionViews sectionViews_[2];
  bool needsSectionViews_ = false;
  bool editing_ = false;

  Ref<UIPanGestureRecognizer> swipeRecognizer_;
  Weak<UITableViewCell> confirmingCell_, swipedCell_;  // asks whether to delete; is under the finger
  CGFloat slideAtStart_ = 0;
  std::optional<RowDrag> drag_;
  Weak<UIGestureRecognizer> dragRecognizer_;  // that drags
  Ref<class CADisplayLink> displayLink_;
};
