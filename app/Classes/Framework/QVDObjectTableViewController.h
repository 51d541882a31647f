// Shows the objects of an object controller in a table. A factory says which kind of row shows which objects; a row
// belongs to its cell, and shows another object with it whenever the cell is used again.
//
//   auto films = make<QVDObjectTableViewController>(make<QVDDocumentController>(document, "favorites"), factory);
//
// What rows are like is asked of their classes (QWTableViewCellController+QVD.h), before there is a row. The object
// controller follows its list while the table shows; a table that was away reloads.
#pragma once
#include "app/Classes/Framework/QVDObjectViewControllerFactory.h"
#include "app/Classes/Framework/QWTableViewCellController+QVD.h"
#include "framework/Classes/UI/Public/Table/QWTableViewController.h"

class QVDObjectTableViewController : public QWTableViewController, public QVDObjectControllerDelegate {
  OBJECT(QVDObjectTableViewController, QWTableViewController)
  using Objects = QVDObjectController;
  using Factory = QVDObjectViewControllerFactory;
  void init(const Ref<Objects>& objects, const Ref<Factory>& factory);
  void postInit() override;
  void dealloc() override;

  // The framework's lists have an object controller and a factory of another kind.
  ACCESSORS(Ref<QVDObjectController>, qvdObjectController, setQvdObjectController)
  ACCESSORS(Ref<QVDObjectViewControllerFactory>, qvdControllerFactory, setQvdControllerFactory)

  PROPERTY(UITableViewRowAnimation, rowInsertAnimation, setRowInsertAnimation)
  PROPERTY(UITableViewRowAnimation, rowRemoveAnimation, setRowRemoveAnimation)
  // Each row that comes into sight asks for as many more objects when fewer follow it. None: nothing is asked for.
  PROPERTY(int32_t, numberOfObjectsToprefetch, setNumberOfObjectsToprefetch)
  virtual void fetchMoreIfNeededAtIndexPath(const IndexPath& path);

  PROPERTY(bool, editable, setEditable)  // with a button, from its next appearance
  PROPERTY(Ref<UIBarButtonItem>, editButton, setEditButton)
  PROPERTY(Ref<UIBarButtonItem>, doneButton, setDoneButton)
  void edit(const Object& sender);
  OPERATION("edit:", edit)

  ACCESSORS(Ref<UIView>, backgroundView, setBackgroundView)  // seen through the cells

  // ---- rows

  static String identifierForClass(Class& rowClass);
  Ref<QWTableViewCellController> controllerForRowAtIndexPath(const IndexPath& path) const;  // while it is in sight
  CGFloat heightForRowAtIndexPathInterfaceOrientationSize(const IndexPath& path, UIInterfaceOrientation orientation,
                                                          CGSize size);
  uint64_t flagsForRowAtIndexPath(const IndexPath& path);

  // ---- partners: a section that subclasses may show, with cells of the identifier "partners". The catalogue's client
  // says how it is asked for them.

  PROPERTY(Ref<NSMutableArray>, partnersDataSource, setPartnersDataSource)
  PROPERTY(bool, addSection, setAddSection)
  static inline void (*getPartners)(const std::function<void(const Object& answer)>& completion,
                                    const std::function<void()>& failure) = nullptr;
  void addPartners();
  OPERATION("addPartners", addPartners)
  virtual void partnersDidFail() {}

  // ---- the screen

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  bool shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation) const override { return true; }
  void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void didRotateFromInterfaceOrientation(UIInterfaceOrientation from) override;
  virtual void printDebug(const String&) {}  // at the steps of its life
  Ref<UIView> rotatedView() const override;  // the whole screen

  // ---- the object controller's notices

  using QWTableViewController::objectControllerDidBeginUpdating;
  using QWTableViewController::objectControllerDidEndUpdating;
  using QWTableViewController::objectControllerInsertObjectAtIndexPath;
  using QWTableViewController::objectControllerReloadData;
  using QWTableViewController::objectControllerRemoveObjectAtIndexPath;
  using Notifier = const Ref<QVDObjectController>&;
  bool objectControllerReloadData(Notifier) override;
  void objectControllerDidBeginUpdating(Notifier) override;
  void objectControllerDidEndUpdating(Notifier) override;
  void objectControllerInsertObjectAtIndexPath(Notifier, const Object& object, const IndexPath& path) override;
  void objectControllerRemoveObjectAtIndexPath(Notifier, const Object& object, const IndexPath& path) override;
  void updateAfterListChange();
  OPERATION("listHasChanged", listHasChanged)

  uint64_t numberOfSections() const override;
  uint64_t numberOfObjectsForSection(int64_t section) const override;
  Object objectAtIndexPath(const IndexPath& path) const override;

  // ---- what the table asks

  int64_t numberOfSectionsInTableView(TableView) override { return int64_t(numberOfSections()); }
  int64_t tableViewNumberOfRowsInSection(TableView, int64_t section) override {
    return int64_t(numberOfObjectsForSection(section));
  }
  CGFloat tableViewHeightForRowAtIndexPath(TableView table, const IndexPath& path) override;
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) override;
  void tableViewWillDisplayCellForRowAtIndexPath(TableView table, const Ref<UITableViewCell>& cell,
                                                 const IndexPath& path) override;

  IndexPath tableViewWillSelectRowAtIndexPath(TableView table, const IndexPath& path) override;
  void tableViewDidSelectRowAtIndexPath(TableView table, const IndexPath& path) override;

  UITableViewCellEditingStyle tableViewEditingStyleForRowAtIndexPath(TableView table, const IndexPath& path) override;
  void tableViewCommitEditingStyleForRowAtIndexPath(TableView table, UITableViewCellEditingStyle style,
                                                    const IndexPath& path) override;
  bool tableViewCanEditRowAtIndexPath(TableView table, const IndexPath& path) override;
  bool tableViewCanMoveRowAtIndexPath(TableView table, const IndexPath& path) override;
  IndexPath tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(TableView table, const IndexPath& from,
                                                                                 const IndexPath& proposed) override;
  void tableViewMoveRowAtIndexPathToIndexPath(TableView table, const IndexPath& from, const IndexPath& to) override;

  String tableViewTitleForHeaderInSection(TableView table, int64_t section) override;
  Ref<UIView> tableViewViewForHeaderInSection(TableView table, int64_t section) override;
  CGFloat tableViewHeightForHeaderInSection(TableView table, int64_t section) override;

  void scrollViewDidScroll(ScrollView) override { updateCurrentPage(); }
  void scrollViewDidScrollToTop(ScrollView) override { updateCurrentPage(); }
  void scrollViewDidEndScrollingAnimation(ScrollView) override { updateCurrentPage(); }
  void scrollViewDidEndDecelerating(ScrollView table) override;

 protected:
  void createsItemViewControllers() override {}  // rows come with their cells
  Ref<QWCollectionCellController> existingController(const IndexPath& path) const override;
  void fetchMoreData() override {}

 private:
  Class* rowClassAt(const IndexPath& path);
  Dictionary rowParameters(const IndexPath& path, CGSize bounds, UIInterfaceOrientation orientation);
  Dictionary rowParameters(const IndexPath& path, const char* key = nullptr, const Object& more = {});
  Ref<UITableViewCell> newCell(Class& rowClass, const IndexPath& path);
  void rotateVisibleRows(double duration);
  void restoreTopRow();
  String pagesContext() const;

  void applyReportedChanges();
  void updateRowIndexPaths();  // those in sight, after others have come, gone or moved
  void scheduleListUpdate();
  bool matchesRowCounts(const Array& inserted, const Array& removed);

  // All rows of a kind are asked the same.
  struct RowParameters {
    CGSize bounds;
    int64_t interfaceOrientation, orientation;
    bool pages;
    Object style;
    bool operator==(const RowParameters&) const = default;
  };
  RowParameters lastParameters_{};
  Dictionary lastParameterDictionary_;

  Ref<QVDObjectController> objects_;
  Ref<QVDObjectViewControllerFactory> factory_;
  Ref<UIView> backgroundView_;
  std::map<int64_t, Ref<UIView>> headers_;
  Ref<NSMutableArray> insertedPaths_ = make<NSMutableArray>(),
                      removedPaths_ = make<NSMutableArray>();  // since the updating began
  int openUpdates_ = 0;
};
