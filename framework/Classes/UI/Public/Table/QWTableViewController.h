// The base class of all lists in a table view. It keeps rows clear of bars and the keyboard, can restore the selection
// when the list appears again, and combines size changes of several rows into one update.
//
// Its own data source returns no rows. QWTableCollectionViewController shows the rows of an object controller.
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/QWTableView.h"

class NSNotification;
class QWTableViewCellController;
class QWTableViewController;
using QWTableViewControllerBlock = std::function<void(const Ref<QWTableViewController>&)>;

class QWTableViewController : public QWCollectionViewController,
                              public UITableViewDataSource,
                              public UITableViewDelegate,
                              public QWStyleDelegate {
  OBJECT(QWTableViewController, QWCollectionViewController)
  void init(UITableViewStyle style);
  void dealloc() override;

  PROPERTY(UITableViewStyle, style, setStyle)  // used to create the table; style sheets can set it
  virtual Class& tableViewClass() const { return QWTableView::theClass(); }
  PROPERTY(Ref<QWTableView>, tableView, setTableView)               // null until the view is loaded
  PROPERTY(Ref<UIView>, tableViewContainer, setTableViewContainer)  // the superview of `tableView`

  // ---- horizontal tables. With `orientation` 1, a superview of the table is rotated by 90 degrees, so the table
  // scrolls sideways. The content of each cell is rotated back.

  ACCESSORS(int64_t, orientation, setOrientation)
  virtual Ref<UIView> rotatedView() const { return tableViewContainer(); }
  void adjustView();
  virtual void adjustTableView();  // called after the table was created
  void rotateSubViewsForCell(const Ref<UIView>& cell);
  void rotateUpright(UIView& view) const;  // rotates a view inside `rotatedView` back
  void tableViewWillDisplayCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>& cell,
                                                 const IndexPath&) override;

  // ---- the top row. Before the device rotates or the list disappears, the list stores the position of this row, and
  // later scrolls back to it.

  PROPERTY(IndexPath, indexPathToReachAfterRotation, setIndexPathToReachAfterRotation)
  void rememberRowAtTop();
  void stopScrolling();

  // ---- pages, each as high as the table. Page indicators can observe both properties.

  PROPERTY(int64_t, currentPage, setCurrentPage)
  PROPERTY(int64_t, numberOfPages, setNumberOfPages)
  void updateCurrentPage();
  void updateNumberOfPages();

  // False while the table is outdated. The data source then returns no rows, and the table reloads at the latest when
  // the list appears.
  PROPERTY(bool, tableViewHasBeenReloaded, setTableViewHasBeenReloaded)
  PROPERTY(bool, isReloading, setIsReloading)

  // ---- selection

  // Whether the selection stays while the list is hidden or reloads.
  PROPERTY(bool, stickySelectionEnabled, setStickySelectionEnabled)
  PROPERTY(IndexPath, selectedIndexPath, setSelectedIndexPath)
  void clearSelection(bool animated);

  // ---- insets. The table extends behind the bars, and its content insets keep the rows clear of them.

  ACCESSORS(UIEdgeInsets, tableViewInsets, setTableViewInsets)  // additional space around the rows
  PROPERTY(QWTableViewControllerBlock, didAdjustInsetsBlock, setDidAdjustInsetsBlock)
  virtual CGFloat additionalTopContentOffset() const { return 0; }  // the height of a search bar, for example
  // Measured from the bottom of the table: it includes bars that the keyboard covers.
  virtual CGFloat additionalBottomContentOffset() const { return keyboardInsets(); }
  virtual void sizeToFit();
  void adjustTableViewInsets();
  virtual UIEdgeInsets contentInsets() const;
  virtual UIEdgeInsets indicatorInsets() const;
  UIEdgeInsets navigationControllerTransparencyInsets() const override;
  bool automaticallyAdjustsScrollViewInsets() const override { return false; }

  // The keyboard and bottom sheets cover the lower part of the table, so its bottom inset grows while they are open. If
  // both are open, the one that opened first determines the inset.
  PROPERTY(bool, resizeOnKeyboardNotification, setResizeOnKeyboardNotification)
  READONLY(CGFloat, keyboardInsets)  // the height of the covered part of the table
  void keyboardWillShow(const Ref<NSNotification>& notification);
  void keyboardWillHide(const Ref<NSNotification>& notification);
  void sheetWillShow(const Ref<NSNotification>& notification);
  void sheetWillHide(const Ref<NSNotification>& notification);
  OPERATION("keyboardWillShow:", keyboardWillShow)
  OPERATION("keyboardWillHide:", keyboardWillHide)
  OPERATION("sheetWillShow:", sheetWillShow)
  OPERATION("sheetWillHide:", sheetWillHide)

  // ---- view lifecycle

  void postInit() override;
  void viewDidLoad() override;
  void viewDidUnload() override;
  void viewDidLayoutSubviews() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void setEditingAnimated(bool editing, bool animated) override;

  // ---- rows and their cells

  void setObjectController(Ref<QWObjectController> controller) override;
  void reload() override;
  void didReload() override;
  Ref<UIView> contentView() const override { return tableView(); }
  Array visibleIndexPaths() const override;
  IndexPath indexPathForView(const Ref<UIView>& view) override;
  Ref<UIView> createViewAtIndexPath(const IndexPath& path) override;

  // Called when the size of a row has changed. The table updates its row heights 0.1 seconds after the last call. If
  // the list hasn't appeared yet or is being laid out, it does so after the layout.
  void updateSizeForControllerAtIndexPath(const IndexPath& path) override;
  void onSizeChangeEnd();
  OPERATION("onSizeChangeEnd", onSizeChangeEnd)
  void invalidateSizes() override;
  void updateSizes() override;                 // updates the row heights without that delay
  void runLayout(FunctionRef<void()> layout);  // defers changes that are reported during `layout`

  virtual int64_t maximumNumberOfObjectsToDisplayInSection(int64_t) const { return 0; }  // 0: no limit

  // ---- visibility. After a layout, rows are notified that their cells have appeared. While the user scrolls, this
  // waits for the end of scrolling. A row releases its cell after the layout that removed the cell from the table.

  void notifiesCellControllersForVisibleRows() { updateViewsVisibility(true); }
  void scrollViewDidEndDraggingWillDecelerate(ScrollView table, bool decelerates) override;
  void scrollViewDidEndDecelerating(ScrollView) override { notifiesCellControllersForVisibleRows(); }
  void tableViewDidEndDisplayingCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>& cell,
                                                      const IndexPath&) override;

  // ---- called when a row shows or hides the Delete button that confirms a swipe

  virtual void tableViewCellControllerDisplaysDeletionAtIndexPath(const Ref<QWTableViewCellController>& /*row*/,
                                                                  const IndexPath& /*path*/) {}
  virtual void tableViewCellControllerHidesDeletionAtIndexPath(const Ref<QWTableViewCellController>& /*row*/,
                                                               const IndexPath& /*path*/) {}

  // ---- UITableViewDataSource and UITableViewDelegate

  int64_t tableViewNumberOfRowsInSection(TableView, int64_t) override { return 0; }
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView, const IndexPath&) override { return {}; }
  bool tableViewCanEditRowAtIndexPath(TableView, const IndexPath&) override { return true; }
  bool tableViewCanMoveRowAtIndexPath(TableView, const IndexPath&) override { return true; }
  void tableViewDidSelectRowAtIndexPath(TableView, const IndexPath& path) override { setSelectedIndexPath(path); }

  bool objectShouldReplaceViewWithDescriptorWithStyle(const Object& owner, const QWClassPropertyDescriptor& property,
                                                      Style style) override;

 protected:
  void cancelSizeUpdate();
  virtual void selectRememberedRow(bool animated);
  void keepRememberedRowAtTop(const IndexPath& path);  // called when the table asks for the height of a row
  virtual int64_t pageAtOffset(double ratio) const { return int64_t(ratio); }  // `ratio`: content offset / table height

 private:
  Ref<QWTableView> newTableView(CGRect frame);
  void applyTableStyleFromStylesheet();

  void releaseRemovedCells();

  enum Cover { Keyboard, Sheet };
  void setObservingKeyboardAndSheets(bool isObserving);
  void addCover(Cover cover, CGRect frame, const Ref<NSNotification>& notification);
  void removeCover(Cover cover, const Ref<NSNotification>& notification);
  void animateInsets(double duration, int64_t curve);

  int64_t orientation_ = 0;
  std::vector<Ref<QWCollectionCellController>> rowsOfRemovedCells_;  // the cells were removed since the last layout
  std::vector<std::pair<Cover, CGRect>> covers_;  // with their frames in the window; the first one opened first
  UIEdgeInsets tableViewInsets_;
  bool sizeIsAlreadyInvalidated_ = false;  // an update of the row heights is scheduled
  bool isMakingCell_ = false;
};
