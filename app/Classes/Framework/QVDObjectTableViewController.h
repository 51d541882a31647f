// Shows the objects of an object controller in a table. A factory maps each class of objects to a class of rows. Every
// cell has a row of its own, which shows another object when the cell is reused.
//
//   auto films = make<QVDObjectTableViewController>(make<QVDDocumentController>(document, "favorites"), factory);
//
// The size and the flags of a row are requested from its class (QWTableViewCellController+QVD.h), before the row
// exists. A table that was hidden reloads when it appears.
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

  // The names start with "qvd" because the base class has an object controller and a factory of other types.
  ACCESSORS(Ref<QVDObjectController>, qvdObjectController, setQvdObjectController)
  ACCESSORS(Ref<QVDObjectViewControllerFactory>, qvdControllerFactory, setQvdControllerFactory)

  PROPERTY(UITableViewRowAnimation, rowInsertAnimation, setRowInsertAnimation)
  PROPERTY(UITableViewRowAnimation, rowRemoveAnimation, setRowRemoveAnimation)
  // When a row appears, and fewer rows than this are left from there to the end, as many more objects are fetched. 0
  // turns this off.
  PROPERTY(int32_t, numberOfObjectsToprefetch, setNumberOfObjectsToprefetch)
  virtual void fetchMoreIfNeededAtIndexPath(const IndexPath& path);

  PROPERTY(bool, editable, setEditable)  // adds an edit button when the table appears
  PROPERTY(Ref<UIBarButtonItem>, editButton, setEditButton)
  PROPERTY(Ref<UIBarButtonItem>, doneButton, setDoneButton)
  void edit(const Object& sender);
  OPERATION("edit:", edit)

  ACCESSORS(Ref<UIView>, backgroundView, setBackgroundView)  // visible through the cells

  // ---- rows

  static String identifierForClass(Class& rowClass);
  Ref<QWTableViewCellController> controllerForRowAtIndexPath(const IndexPath& path) const;  // null if it isn't visible
  CGFloat heightForRowAtIndexPathInterfaceOrientationSize(const IndexPath& path, UIInterfaceOrientation orientation,
                                                          CGSize size);
  uint64_t flagsForRowAtIndexPath(const IndexPath& path);

  // ---- partners: a section that subclasses may show, with cells of the identifier "partners". The catalogue's client
  // sets getPartners.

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
  virtual void printDebug(const String&) {}  // called when the table appears and rotates
  Ref<UIView> rotatedView() const override;  // the whole screen, not only the table

  // ---- notifications of the object controller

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
  OPERATION("updateAfterListChange", updateAfterListChange)

  uint64_t numberOfSections() const override;
  uint64_t numberOfObjectsForSection(int64_t section) const override;
  Object objectAtIndexPath(const IndexPath& path) const override;

  // ---- table data source and delegate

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
  void createsItemViewControllers() override {}  // rows are created with their cells
  Ref<QWCollectionCellController> existingController(const IndexPath& path) const override;
  void fetchMoreData() override {}

 private:
  Class* rowClassAt(const IndexPath& path);
  Dictionary rowParameters(const IndexPath& path, CGSize bounds, UIInterfaceOrientation orientation);
  Dictionary rowParameters(const IndexPath& path, const char* key = nullptr, const Object& more = {});
  Ref<UITableViewCell> newCell(Class& rowClass, const IndexPath& path);
  void rotateVisibleCellsWithDuration(double duration);
  void scrollToRememberedRow();
  String pagesBindingsContext() const;

  void applyReportedChanges();
  void updateRowIndexPaths();  // after rows were inserted, removed or moved
  void scheduleListUpdate();
  bool changesMatchRowCounts(const Array& inserted, const Array& removed);

  // The parameters for the previous row. They are usually the same for the next one, so their dictionary is reused.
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
                      removedPaths_ = make<NSMutableArray>();  // paths since the update began
  int openUpdates_ = 0;
};
