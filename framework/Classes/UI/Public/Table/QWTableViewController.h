// The base of every list in a table. It keeps the table clear of bars, remembers what is selected while it is away, and
// gathers rows that change their size into one update.
//
// It answers the table's questions in a neutral way; QWTableCollectionViewController shows an object controller in it.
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

  PROPERTY(UITableViewStyle, style, setStyle)  // of the table that will be made. Sheets may say it
  virtual Class& tableViewClass() const { return QWTableView::theClass(); }
  PROPERTY(Ref<QWTableView>, tableView, setTableView)               // there once the view is loaded
  PROPERTY(Ref<UIView>, tableViewContainer, setTableViewContainer)  // around it

  // ---- on its side. A table of orientation 1 scrolls sideways: the view around it is turned, and each cell back.

  ACCESSORS(int64_t, orientation, setOrientation)
  virtual Ref<UIView> rotatedView() const { return tableViewContainer(); }
  void adjustView();
  virtual void adjustTableView();  // after it was turned or made
  void rotateSubViewsForCell(const Ref<UIView>& cell);
  void rotateUpright(UIView& view) const;  // one that lies in the turned view
  void tableViewWillDisplayCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>& cell,
                                                 const IndexPath&) override;

  // ---- the row at the top, which is there again after a turn of the device or an absence

  PROPERTY(IndexPath, indexPathToReachAfterRotation, setIndexPathToReachAfterRotation)
  void rememberRowAtTop();
  void stopScrolling();

  // ---- pages, each as high as the table. Others follow them.

  PROPERTY(int64_t, currentPage, setCurrentPage)
  PROPERTY(int64_t, numberOfPages, setNumberOfPages)
  void updateCurrentPage();
  void updateNumberOfPages();

  // What the table shows is up to date. Otherwise it is empty for the time being, and reloads when it comes.
  PROPERTY(bool, tableViewHasBeenReloaded, setTableViewHasBeenReloaded)
  PROPERTY(bool, isReloading, setIsReloading)

  // ---- what is selected

  PROPERTY(bool, stickySelectionEnabled, setStickySelectionEnabled)  // it stays so while the list is away, or reloads
  PROPERTY(IndexPath, selectedIndexPath, setSelectedIndexPath)
  void clearSelection(bool animated);

  // ---- room. The table reaches below the bars, and its rows rest beside them.

  ACCESSORS(UIEdgeInsets, tableViewInsets, setTableViewInsets)  // more of it around the rows
  PROPERTY(QWTableViewControllerBlock, didAdjustInsetsBlock, setDidAdjustInsetsBlock)
  virtual CGFloat additionalTopContentOffset() const { return 0; }  // that something covers besides, like a search bar
  virtual CGFloat additionalBottomContentOffset() const { return keyboardInsets(); }  // which covers bars too
  virtual void sizeToFit();
  void adjustTableViewInsets();
  virtual UIEdgeInsets contentInsets() const;
  virtual UIEdgeInsets indicatorInsets() const;
  UIEdgeInsets navigationControllerTransparencyInsets() const override;
  bool automaticallyAdjustsScrollViewInsets() const override { return false; }

  // The keyboard and bottom sheets cover the table while its screen shows. It makes room for the one that came first,
  // then for the other.
  PROPERTY(bool, resizeOnKeyboardNotification, setResizeOnKeyboardNotification)
  READONLY(CGFloat, keyboardInsets)  // how much of it they cover now
  void keyboardWillShow(const Ref<NSNotification>& notification);
  void keyboardWillHide(const Ref<NSNotification>& notification);
  void sheetWillShow(const Ref<NSNotification>& notification);
  void sheetWillHide(const Ref<NSNotification>& notification);
  OPERATION("keyboardWillShow:", keyboardWillShow)
  OPERATION("keyboardWillHide:", keyboardWillHide)
  OPERATION("sheetWillShow:", sheetWillShow)
  OPERATION("sheetWillHide:", sheetWillHide)

  // ---- the screen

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

  // ---- the list

  void setObjectController(Ref<QWObjectController> controller) override;
  void reload() override;
  void didReload() override;
  Ref<UIView> contentView() const override { return tableView(); }
  Array visibleIndexPaths() const override;
  IndexPath indexPathForView(const Ref<UIView>& view) override;
  Ref<UIView> createViewAtIndexPath(const IndexPath& path) override;

  // Rows that tell of another size within a tenth of a second are asked for it together.
  void updateSizeForControllerAtIndexPath(const IndexPath& path) override;
  void onSizeChangeEnd();
  OPERATION("onSizeChangeEnd", onSizeChangeEnd)
  void invalidateSizes() override;
  void updateSizes() override;             // now
  void runLayout(Passing<void()> layout);  // of the table

  virtual int64_t maximumNumberOfObjectsToDisplayInSection(int64_t) const { return 0; }  // 0 for any; forms have some

  // ---- rows are told when their cells have come into sight, or left it: also where scrolling ends. One whose cell the
  // table has put away lets go of it at once.

  void notifiesCellControllersForVisibleRows() { updateViewsVisibility(true); }
  void scrollViewDidEndDraggingWillDecelerate(ScrollView table, bool decelerates) override;
  void scrollViewDidEndDecelerating(ScrollView) override { notifiesCellControllersForVisibleRows(); }
  void tableViewDidEndDisplayingCellForRowAtIndexPath(TableView, const Ref<UITableViewCell>& cell,
                                                      const IndexPath&) override;

  // ---- a row asks whether it is to be deleted, and no longer does

  virtual void tableViewCellControllerDisplaysDeletionAtIndexPath(const Ref<QWTableViewCellController>& /*row*/,
                                                                  const IndexPath& /*path*/) {}
  virtual void tableViewCellControllerHidesDeletionAtIndexPath(const Ref<QWTableViewCellController>& /*row*/,
                                                               const IndexPath& /*path*/) {}

  // ---- what the table asks

  int64_t tableViewNumberOfRowsInSection(TableView, int64_t) override { return 0; }
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView, const IndexPath&) override { return {}; }
  bool tableViewCanEditRowAtIndexPath(TableView, const IndexPath&) override { return true; }
  bool tableViewCanMoveRowAtIndexPath(TableView, const IndexPath&) override { return true; }
  void tableViewDidSelectRowAtIndexPath(TableView, const IndexPath& path) override { setSelectedIndexPath(path); }

  bool objectShouldReplaceViewWithDescriptorWithStyle(const Object& owner, const QWClassPropertyDescriptor& property,
                                                      Style style) override;

 protected:
  void cancelSizeUpdate();
  virtual void selectRememberedRow(bool animated);  // the one that is remembered
  void keepRememberedRowAtTop(
      const IndexPath& path);  // while heights are asked for: of a paged table, and the remembered row
  virtual int64_t pageAtOffset(double ratio) const { return int64_t(ratio); }  // of the offset to the height

 private:
  Ref<QWTableView> newTableView(CGRect frame);
  void readTableStyle();

  void releaseRemovedCells();

  enum Cover { Keyboard, Sheet };
  void setObservingCovers(bool listens);
  void addCover(Cover what, CGRect frame, const Ref<NSNotification>& notification);
  void removeCover(Cover what, const Ref<NSNotification>& notification);
  void animateInsets(double duration, int64_t curve);

  int64_t orientation_ = 0;
  std::vector<Ref<QWCollectionCellController>>
      rowsOfRemovedCells_;                        // whose cells the table has put away since it was laid out
  std::vector<std::pair<Cover, CGRect>> covers_;  // in the window, in the order in which they came
  UIEdgeInsets tableViewInsets_;
  bool sizeIsAlreadyInvalidated_ = false;  // an update is due
  bool isMakingCell_ = false;
};
