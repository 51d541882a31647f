// Shows the sections and objects of an object controller as table rows, and animates their changes.
//
//   auto films = make<QWTableCollectionViewController>(collection, factory);
//   navigation->pushViewControllerAnimated(films, true);
//
// While the screen isn't displayed, a change only marks the table as outdated, and the next appearance reloads it.
#pragma once
#include <optional>

#include "framework/Classes/UI/Public/Table/QWTableViewController.h"
#include "platform/UIKit/Bars/UISearchBar.h"

enum class QWBarSide;
class QWTableCollectionViewController;

using QWTableRowAnimationBlock = std::function<UITableViewRowAnimation(const Ref<QWTableCollectionViewController>&,
                                                                       const Array& objects, const Array& indexPaths)>;
using QWTableSectionAnimationBlock =
    std::function<UITableViewRowAnimation(const Ref<QWTableCollectionViewController>&, int64_t section)>;

enum QWTableCollectionViewControllerEditingType : int64_t {  // bits; left takes precedence over right
  QWTableCollectionViewControllerEditingTypeNone = 0,
  QWTableCollectionViewControllerEditingTypeLeft = 2,
  QWTableCollectionViewControllerEditingTypeRight = 4,
  QWTableCollectionViewControllerEditingTypeAnimateTransition = 8
};

class QWTableCollectionViewControllerDelegate : public QWCollectionViewControllerDelegate {
 public:
  using Table = const Ref<QWTableCollectionViewController>&;
  virtual void objectTableViewControllerDidSelectRowAtIndexPathWithObject(Table, const IndexPath&, const Object&) {}
  virtual void objectTableViewControllerDidSelectAccessoryViewRowAtIndexPathWithObject(Table, const IndexPath&,
                                                                                       const Object&) {}
  virtual void objectTableViewControllerDidSearch(Table, const String&) {}

 protected:
  ~QWTableCollectionViewControllerDelegate() = default;
};

class QWTableCollectionViewController : public QWTableViewController, public UISearchBarDelegate {
  OBJECT(QWTableCollectionViewController, QWTableViewController)
  void postInit() override;
  void dealloc() override;

  PROPERTY(UITableViewRowAnimation, rowInsertAnimation, setRowInsertAnimation)
  PROPERTY(UITableViewRowAnimation, rowRemoveAnimation, setRowRemoveAnimation)
  // By default, these blocks return the animations above, or none while the list isn't displayed.
  PROPERTY(QWTableRowAnimationBlock, rowInsertAnimationBlock, setRowInsertAnimationBlock)
  PROPERTY(QWTableRowAnimationBlock, rowRemoveAnimationBlock, setRowRemoveAnimationBlock)
  PROPERTY(QWTableSectionAnimationBlock, sectionInsertAnimationBlock, setSectionInsertAnimationBlock)
  PROPERTY(QWTableSectionAnimationBlock, sectionRemoveAnimationBlock, setSectionRemoveAnimationBlock)

  // ---- selection. The list remembers the selected object, so the selection follows it through changes and reloads.

  IndexPath selectedIndexPath() const override;
  void setSelectedIndexPath(IndexPath path) override;
  virtual void selectRowAtIndexPathAnimated(const IndexPath& path, bool animated);
  virtual void deselectRowAtIndexPathAnimated(const IndexPath& path, bool animated);
  void scrollToRowAtIndexPathAnimated(const IndexPath& path, bool animated);  // puts the row in the middle of the table

  // ---- scrolling

  PROPERTY(bool, scrolling, setScrolling)                 // from the start of a drag until the table stops
  PROPERTY(int64_t, scrollingPolicy, setScrollingPolicy)  // 1: dragging ends text editing and closes sheets
  PROPERTY(int64_t, snapPolicy, setSnapPolicy)            // 1: the row that stops in the middle gets selected
  IndexPath snapIndexPath() const;
  void tableViewFrameChanged(const Object&);
  OPERATION("tableViewFrameChanged:", tableViewFrameChanged)
  UIEdgeInsets contentInsets() const override;
  UIEdgeInsets indicatorInsets() const override;

  // ---- search. The list doesn't filter its objects itself: the delegate, `searchBlock` or `didSearch` has to.

  PROPERTY(bool, searchEnabled, setSearchEnabled)  // set it before the list appears
  PROPERTY(Ref<UISearchBar>, searchBar, setSearchBar)
  // In seconds after the last key press. With 0, only the search key starts a search.
  PROPERTY(double, liveSearchDelay, setLiveSearchDelay)
  using SearchBlock = std::function<void(const String& text)>;
  PROPERTY(SearchBlock, searchBlock, setSearchBlock)
  virtual void didSearch(const String&) {}
  // Maps the label of each search scope to a QWCallback, which runs when the user selects the scope. The search bar
  // shows the scopes, or a segmented control if search is off.
  PROPERTY(Dictionary, searchScopeDefinition, setSearchScopeDefinition)
  PROPERTY(String, defaultSearchScope, setDefaultSearchScope)
  PROPERTY(Ref<UISegmentedControl>, segmentedControl, setSegmentedControl)
  CGFloat additionalTopContentOffset() const override;
  void searchBarTextDidChange(SearchBar bar, const String& text) override;
  void searchBarSearchButtonClicked(SearchBar bar) override;
  void searchBarSelectedScopeButtonIndexDidChange(SearchBar, int64_t index) override { runScopeCallback(index); }
  void searchLive();
  void delayedSearchWithText(const String& text);
  void segmentedControlChange(const Ref<UISegmentedControl>& control);
  OPERATION("searchLive", searchLive)
  OPERATION("delayedSearchWithText:", delayedSearchWithText)
  OPERATION("segmentedControlChange:", segmentedControlChange)

  // ---- editing. An Edit or Done button replaces the screen's own button in the navigation bar, which returns when
  // `editableType` no longer includes that side.

  using EditingType = QWTableCollectionViewControllerEditingType;
  ACCESSORS(EditingType, editableType, setEditableType)
  PROPERTY(Ref<UIBarButtonItem>, editButton, setEditButton)
  PROPERTY(Ref<UIBarButtonItem>, doneButton, setDoneButton)
  void edit(const Object& sender);
  OPERATION("edit:", edit)
  void setEditing(bool editing) override { setEditingAnimated(editing, false); }
  void setEditingAnimated(bool editing, bool animated) override;
  void createsAndDisplayEditableButtonsWithTypeAnimated(EditingType type, bool animated);
  void tableViewCellControllerDisplaysDeletionAtIndexPath(const Ref<QWTableViewCellController>& row,
                                                          const IndexPath& path) override;
  void tableViewCellControllerHidesDeletionAtIndexPath(const Ref<QWTableViewCellController>& row,
                                                       const IndexPath& path) override;

  // ---- view lifecycle

  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void viewDidUnload() override;
  void viewDidLayoutSubviews() override;
  void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void didRotateFromInterfaceOrientation(UIInterfaceOrientation from) override;
  void tableViewVisibilityChanged(const Object& hidden);
  OPERATION("tableViewVisibilityChanged:", tableViewVisibilityChanged)
  PROPERTY(String, bindingContextForTableView, setBindingContextForTableView)

  // ---- changes of the object controller

  void setObjectController(Ref<QWObjectController> controller) override;
  void setOrientation(int64_t orientation) override;
  void reload() override;
  void didBeginUpdates() override;
  void didEndUpdates() override;
  void didInsertObjectsAtIndexPaths(const Array& objects, const Array& paths) override;
  void didRemoveObjectsAtIndexPaths(const Array& objects, const Array& paths) override;
  void didMoveObjectFromIndexPathToIndexPath(const IndexPath& from, const IndexPath& to);
  void didInsertSectionAtIndex(int64_t section) override;
  void didRemoveSectionAtIndex(int64_t section) override;
  Ref<UIView> dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path) override;

  // ---- UITableViewDataSource and UITableViewDelegate

  int64_t numberOfSectionsInTableView(TableView table) override;
  int64_t tableViewNumberOfRowsInSection(TableView table, int64_t section) override;
  CGFloat tableViewHeightForRowAtIndexPath(TableView table, const IndexPath& path) override;
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) override;
  int64_t tableViewIndentationLevelForRowAtIndexPath(TableView table, const IndexPath& path) override;

  IndexPath tableViewWillSelectRowAtIndexPath(TableView table, const IndexPath& path) override;
  void tableViewDidSelectRowAtIndexPath(TableView table, const IndexPath& path) override;
  void tableViewAccessoryButtonTappedForRowWithIndexPath(TableView table, const IndexPath& path) override;

  UITableViewCellEditingStyle tableViewEditingStyleForRowAtIndexPath(TableView table, const IndexPath& path) override;
  void tableViewCommitEditingStyleForRowAtIndexPath(TableView table, UITableViewCellEditingStyle style,
                                                    const IndexPath& path) override;
  bool tableViewCanEditRowAtIndexPath(TableView table, const IndexPath& path) override;
  bool tableViewCanMoveRowAtIndexPath(TableView table, const IndexPath& path) override;
  IndexPath tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(TableView table, const IndexPath& from,
                                                                                 const IndexPath& proposed) override;
  void tableViewMoveRowAtIndexPathToIndexPath(TableView table, const IndexPath& from, const IndexPath& to) override;

  String tableViewTitleForHeaderInSection(TableView table, int64_t section) override;
  String tableViewTitleForFooterInSection(TableView table, int64_t section) override;
  Ref<UIView> tableViewViewForHeaderInSection(TableView table, int64_t section) override;
  Ref<UIView> tableViewViewForFooterInSection(TableView table, int64_t section) override;
  CGFloat tableViewHeightForHeaderInSection(TableView table, int64_t section) override;
  CGFloat tableViewHeightForFooterInSection(TableView table, int64_t section) override;

  // ---- scrolling events

  void scrollViewDidScroll(ScrollView) override { updateCurrentPage(); }
  void scrollViewWillBeginDragging(ScrollView table) override;
  void scrollViewDidEndDraggingWillDecelerate(ScrollView table, bool decelerates) override;
  void scrollViewDidEndDecelerating(ScrollView table) override;
  void scrollViewDidEndScrollingAnimation(ScrollView table) override;
  void scrollViewDidScrollToTop(ScrollView table) override;

 protected:
  Ref<QWCollectionCellController> createEmptyController() const override;
  // Whether the last row shows the number of objects, or a spinner while more of them are loading.
  virtual bool appendsCountRow() const { return orientation() == 0; }
  void selectRememberedRow(bool animated) override;
  virtual void updateAfterScrolling();
  int64_t pageAtOffset(double ratio) const override;  // rounds to the nearest page
  bool hasTemporaryButton(QWBarSide side) const override { return side == editSide_; }

 private:
  template <class Block>
  UITableViewRowAnimation callAnimationBlock(const Block& block, const auto&... arguments);
  void updateRowOfSelectedObject();
  Ref<QWObjectController> objectControllerIfReloaded() const;
  Ref<UIView> styledSectionView(const Object& view, const char* name);

  void finishScrolling();
  bool snapsToRows() const { return snapPolicy() == 1; }
  void selectMiddleRow();
  void scrollToRememberedRow();
  void scrollRowIntoView(const IndexPath& path);
  bool rowFillsVisibleArea(const IndexPath& path) const;
  void scrollRowToMiddle(const IndexPath& path, bool animated);

  CGFloat searchBarHeight() const;
  void makeSearchBarIfNeeded();
  void makeScopeControlIfNeeded();
  Array scopeLabels() const;
  void runScopeCallback(int64_t index);
  void cancelPendingSearch();

  void addEditButtons(bool animated);
  bool isEditButton(const Ref<UIBarButtonItem>& button) const;
  void restoreScreenButton(bool animated);
  void replaceOutermostButton(QWBarSide side, const Ref<UIBarButtonItem>& next, bool animated);

  EditingType editableType_ = QWTableCollectionViewControllerEditingTypeNone;
  std::optional<QWBarSide> editSide_;  // the side with the Edit or Done button
  bool isInTableUpdate_ = false;
  Weak<QWCollectionCellController> selectedRow_;
  Object selectedObject_;
};
