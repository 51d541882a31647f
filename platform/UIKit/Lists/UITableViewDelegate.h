// The data source and the delegate of a table. The data source provides the rows, and the delegate controls how they
// look and react.
#pragma once
#include "platform/Runtime/Values/NSIndexPath.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class UITableView;
class UITableViewCell;

enum UITableViewCellEditingStyle : int64_t {
  UITableViewCellEditingStyleNone,
  UITableViewCellEditingStyleDelete,
  UITableViewCellEditingStyleInsert
};
// The height that a title needs, or the usual gap between groups.
inline constexpr CGFloat UITableViewAutomaticDimension = -1;

struct UITableViewTerms {
  using TableView = const Ref<UITableView>&;
};

class UITableViewDataSource : public UITableViewTerms {
 public:
  virtual int64_t numberOfSectionsInTableView(TableView) { return 1; }
  virtual int64_t tableViewNumberOfRowsInSection(TableView, int64_t section) = 0;
  virtual Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView, const IndexPath&) = 0;
  virtual String tableViewTitleForHeaderInSection(TableView, int64_t) { return {}; }
  virtual String tableViewTitleForFooterInSection(TableView, int64_t) { return {}; }

  virtual bool tableViewCanEditRowAtIndexPath(TableView, const IndexPath&) { return false; }
  virtual void tableViewCommitEditingStyleForRowAtIndexPath(TableView, UITableViewCellEditingStyle, const IndexPath&) {}
  virtual bool tableViewCanMoveRowAtIndexPath(TableView, const IndexPath&) { return false; }
  // Called after the table has moved the row on the screen.
  virtual void tableViewMoveRowAtIndexPathToIndexPath(TableView, const IndexPath&, const IndexPath&) {}

 protected:
  ~UITableViewDataSource() = default;
};

class UITableViewDelegate : public UIScrollViewDelegate, public UITableViewTerms {
 public:
  // Called for all rows before any cell is created, and again after each update. The function may read the frames of
  // rows that were measured before, and may scroll the table.
  virtual CGFloat tableViewHeightForRowAtIndexPath(TableView table, const IndexPath& path);
  virtual CGFloat tableViewHeightForHeaderInSection(TableView, int64_t) { return UITableViewAutomaticDimension; }
  virtual CGFloat tableViewHeightForFooterInSection(TableView, int64_t) { return UITableViewAutomaticDimension; }
  // These return a view that replaces the section's title, or null.
  virtual Ref<UIView> tableViewViewForHeaderInSection(TableView, int64_t) { return {}; }
  virtual Ref<UIView> tableViewViewForFooterInSection(TableView, int64_t) { return {}; }
  virtual int64_t tableViewIndentationLevelForRowAtIndexPath(TableView, const IndexPath&) { return 0; }
  virtual void tableViewWillDisplayCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>&, const IndexPath&) {}
  // For a deleted row, the index path is the one from before the deletion.
  virtual void tableViewDidEndDisplayingCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>&,
                                                              const IndexPath&) {}

  // Can return another row, or null to prevent the selection.
  virtual IndexPath tableViewWillSelectRowAtIndexPath(TableView, const IndexPath& path) { return path; }
  virtual void tableViewDidSelectRowAtIndexPath(TableView, const IndexPath&) {}
  virtual void tableViewAccessoryButtonTappedForRowWithIndexPath(TableView, const IndexPath&) {}

  virtual UITableViewCellEditingStyle tableViewEditingStyleForRowAtIndexPath(TableView, const IndexPath&) {
    return UITableViewCellEditingStyleDelete;
  }
  virtual IndexPath tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(TableView, const IndexPath&,
                                                                                         const IndexPath& proposed) {
    return proposed;
  }

 protected:
  ~UITableViewDelegate() = default;
};
