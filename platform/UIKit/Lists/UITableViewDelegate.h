// What a table asks and tells: its data source of what it shows, its delegate of how.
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
inline constexpr CGFloat UITableViewAutomaticDimension = -1;  // the height that a title needs, or a gap between groups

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
  // The table has moved the row already.
  virtual void tableViewMoveRowAtIndexPathToIndexPath(TableView, const IndexPath&, const IndexPath&) {}

 protected:
  ~UITableViewDataSource() = default;
};

class UITableViewDelegate : public UIScrollViewDelegate, public UITableViewTerms {
 public:
  // Asked for all rows before there is a cell for any, and again after each update. It may ask the table for the places
  // of rows that were measured before, and scroll it.
  virtual CGFloat tableViewHeightForRowAtIndexPath(TableView table, const IndexPath& path);
  virtual CGFloat tableViewHeightForHeaderInSection(TableView, int64_t) { return UITableViewAutomaticDimension; }
  virtual CGFloat tableViewHeightForFooterInSection(TableView, int64_t) { return UITableViewAutomaticDimension; }
  virtual Ref<UIView> tableViewViewForHeaderInSection(TableView, int64_t) { return {}; }  // in place of its title
  virtual Ref<UIView> tableViewViewForFooterInSection(TableView, int64_t) { return {}; }
  virtual int64_t tableViewIndentationLevelForRowAtIndexPath(TableView, const IndexPath&) { return 0; }
  virtual void tableViewWillDisplayCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>&, const IndexPath&) {}
  // The place is the last one that the cell had: that of a deleted row is one before the deletion.
  virtual void tableViewDidEndDisplayingCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>&,
                                                              const IndexPath&) {}

  virtual IndexPath tableViewWillSelectRowAtIndexPath(TableView, const IndexPath& path) { return path; }  // or another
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
