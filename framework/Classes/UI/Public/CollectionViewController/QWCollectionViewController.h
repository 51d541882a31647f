// The base class of all screens that show a list of objects. It connects three parts: an object controller, which
// provides the objects and reports their changes; a factory, which creates a cell controller for each object; and a
// view, supplied by a subclass, which shows the cell controllers' views and reuses them.
//
//   auto films = make<QWTableCollectionViewController>(collection, factory);
//
// A subclass that creates its own collection and factory calls `setupWithCollectionFactory` in `postInit`.
//
// Changes that are reported while the list reloads or lays out its view are deferred, and lead to a single reload right
// afterwards.
#pragma once
#include "framework/Classes/Bindings/Public/QWCollectionController.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellControllerFactory.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

class QWCollectionViewController;

class QWCollectionViewControllerDelegate {
 public:
  using List = const Ref<QWCollectionViewController>&;
  virtual void collectionViewControllerDidSelectViewAtIndexPathWithObject(List, const IndexPath&, const Object&) {}
  virtual void collectionViewControllerDidSelectAccessoryViewAtIndexPathWithObject(List, const IndexPath&,
                                                                                   const Object&) {}

 protected:
  ~QWCollectionViewControllerDelegate() = default;
};

class QWCollectionViewController : public QWViewController, public QWObjectControllerDelegate {
  OBJECT(QWCollectionViewController, QWViewController)
  void init(const Ref<QWCollection>& collection, const Ref<QWCollectionCellControllerFactory>& factory);
  virtual void setupWithCollectionFactory(const Ref<QWCollection>& collection,
                                          const Ref<QWCollectionCellControllerFactory>& factory);
  void postInit() override;
  void dealloc() override;

  ACCESSORS(Ref<QWObjectController>, objectController, setObjectController)
  ACCESSORS(Ref<QWCollectionCellControllerFactory>, controllerFactory, setControllerFactory)
  PROPERTY(Weak<QWCollectionViewControllerDelegate>, delegate, setDelegate)

  // When the last visible row is less than this number of rows from the end, the list fetches this many more objects.
  // The list checks this when scrolling ends and after each change.
  PROPERTY(int32_t, minimumNumberOfSupplementaryObjectsInSections, setMinimumNumberOfSupplementaryObjectsInSections)
  PROPERTY(bool, autoFetchCollections, setAutoFetchCollections)
  PROPERTY(bool, rotating, setRotating)

  // ---- for subclasses to implement

  READONLY(Ref<UIView>, contentView)  // the view that contains the items, such as a table view
  virtual Array visibleIndexPaths() const;
  virtual Ref<UIView> dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path);
  // Called when the item's size may have changed.
  virtual void updateSizeForControllerAtIndexPath(const IndexPath& path);

  // Subclasses update their view in these functions. When an insertion is reported, the cell controllers of the
  // inserted objects already exist. When a removal is reported, those of the removed objects still exist.
  virtual void didReload() {}
  virtual void didBeginUpdates() {}
  virtual void didEndUpdates() {}
  virtual void didInsertObjectsAtIndexPaths(const Array& /*objects*/, const Array& /*paths*/) {}
  virtual void didRemoveObjectsAtIndexPaths(const Array& /*objects*/, const Array& /*paths*/) {}
  virtual void didInsertSectionAtIndex(int64_t) {}
  virtual void didRemoveSectionAtIndex(int64_t) {}

  // ---- objects, as the object controller provides them. During a change, their cell controllers may not exist yet.

  virtual uint64_t numberOfSections() const;
  virtual uint64_t numberOfObjectsForSection(int64_t section) const;
  virtual Object objectAtIndexPath(const IndexPath& path) const;
  Array objectsForSection(int64_t section) const;
  // Returns NSNotFound if the section doesn't contain the object.
  int64_t indexOfObjectInSection(const Object& object, int64_t section) const;
  IndexPath indexPathForObject(const Object& object) const;

  // ---- cell controllers and their views

  using Sections = std::vector<std::vector<Ref<QWCollectionCellController>>>;
  const Sections& sectionsToControllers() const { return sections_; }
  // Returns null if there is no such item. Before the first reload, the controller is created if necessary.
  Ref<QWCollectionCellController> controllerAtIndexPath(const IndexPath& path);
  virtual Ref<UIView> viewAtIndexPath(const IndexPath& path);
  virtual IndexPath indexPathForView(const Ref<UIView>& view);
  virtual Ref<UIView> createViewAtIndexPath(const IndexPath& path);  // returns a new or reused view that shows the item
  virtual void reload();

  // ---- user actions: the subclass forwards its view's delegate calls to these functions

  uint64_t flagsForViewAtIndexPath(const IndexPath& path);
  bool isViewEditableAtIndexPath(const IndexPath& path);
  bool isViewMovableAtIndexPath(const IndexPath& path);
  virtual CGSize sizeForViewAtIndexPath(const IndexPath& path);
  bool isValidIndexPath(const IndexPath& path);

  virtual bool willSelectViewAtIndexPath(const IndexPath& path);
  virtual void didSelectViewAtIndexPath(const IndexPath& path);
  virtual void didSelectAccessoryViewAtIndexPath(const IndexPath& path);
  virtual void didRemoveViewAtIndexPath(const IndexPath& path);
  virtual IndexPath targetIndexPathForMoveFromIndexPathToProposedIndexPath(const IndexPath& from,
                                                                           const IndexPath& proposed);
  virtual void didMoveViewAtIndexPathToIndexPath(const IndexPath& from, const IndexPath& to);

  // ---- fetching more objects

  virtual void fetchMoreData();  // fetches more objects for each visible section that needs them
  // Fetches more objects if the row at `path` is close to the end of its section. A null `path` stands for the first
  // row of the first section.
  virtual void fetchMoreIfNeededFromIndexPath(const IndexPath& path);
  virtual void fetchObjectsInRangeForSection(NSRange range, int64_t section);

  // ---- visibility and rotation

  void updateViewsVisibility(bool appear);
  virtual void updateVisibleViewsRotation();
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void didRotateFromInterfaceOrientation(UIInterfaceOrientation from) override;
  // Returns false, because the cell controllers notify the view controllers that they contain.
  bool shouldAutomaticallyForwardAppearanceMethods() const override { return false; }

  // ---- QWObjectControllerDelegate: changes reported by the object controller

  using From = const Ref<QWObjectController>&;
  bool objectControllerReloadData(From from) override;
  void objectControllerDidBeginUpdating(From from) override;
  void objectControllerDidEndUpdating(From from) override;
  void objectControllerInsertObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) override;
  void objectControllerRemoveObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) override;
  void objectControllerInsertSectionAtIndex(From from, int64_t section) override;
  void objectControllerRemoveSectionAtIndex(From from, int64_t section) override;
  void objectControllerInsertObjectAtIndexPath(From from, const Object& object, const IndexPath& path);
  void objectControllerRemoveObjectAtIndexPath(From from, const Object& object, const IndexPath& path);

 protected:
  // ---- cell controllers, for subclasses that manage them differently

  virtual Ref<QWCollectionCellController> createsControllerForObjectAtIndexPath(const Object& object,
                                                                                const IndexPath& path);
  // Creates the controller of an empty item. Used if the factory creates no controller for an object.
  virtual Ref<QWCollectionCellController> createEmptyController() const;
  // Unlike `controllerAtIndexPath`, never creates a controller.
  virtual Ref<QWCollectionCellController> existingController(const IndexPath& path) const;
  Ref<QWCollectionCellController> newController(const Object& object, const IndexPath& path);
  // Sets the controller's list, object and position. If `controller` is null, returns the controller of an empty item
  // instead.
  Ref<QWCollectionCellController> prepareController(Ref<QWCollectionCellController> controller, const Object& object,
                                                    const IndexPath& path);
  // Replaces all controllers. Those that are no longer in the list lose their views.
  void setSectionsToControllers(Sections sections);
  virtual void createsItemViewControllers();
  void discardItemViewControllers();
  // Returns false if rows before an inserted object are missing. That object and the following ones are then not
  // inserted.
  bool insertItemViewControllersForObjectsAtIndexPaths(const Array& objects, const Array& paths);
  void removeItemViewControllersForObjectsAtIndexPaths(const Array& objects, const Array& paths);
  void insertItemViewControllersSectionAtIndex(int64_t section);
  void removeItemViewControllersSectionAtIndex(int64_t section);
  void moveItemViewController(const IndexPath& from, const IndexPath& to);
  void updateItemViewControllersVisibleViewsIndexPath();  // sets each controller's index path to its current position
  virtual void updateItemViewControllersVisibility(bool appear);
  // Notifies a controller that its view is visible. For subclasses whose view reports each item as it becomes visible.
  // The next call of `updateViewsVisibility` detects the items that are no longer visible.
  void itemDidAppear(const Ref<QWCollectionCellController>& controller);
  void forEachController(
      FunctionRef<void(const Ref<QWCollectionCellController>&, int64_t row, int64_t section)> use) const;

  // ---- changes that are reported while the list is busy

  void runDeferringChanges(FunctionRef<void()> step);  // changes reported during `step` are applied after it
  bool isBusy() const { return runningSteps_ || isInBatch_; }
  bool deferWhileBusy();  // returns false if the list is idle; otherwise schedules a reload and returns true
  void reloadWhenIdle() { hasDeferredChanges_ = true; }
  virtual void reloadForDeferredChanges();
  void scheduleVisibilityUpdate();  // on the next pass of the run loop; also fetches more objects if needed

  bool containsController(const Ref<QWCollectionCellController>& controller) const {
    return existingController(controller->indexPath()) == controller;
  }
  static IndexPath pathAt(int64_t row, int64_t section) { return NSIndexPath::indexPathForRowInSection(row, section); }
  virtual void invalidateSizes() {}
  virtual void updateSizes();  // makes the view request the sizes of all items again

 private:
  using Controller = Ref<QWCollectionCellController>;
  Controller createControllerBeforeReload(const IndexPath& path);
  void attachController(const Controller& controller, const Object& object, const IndexPath& path);
  void applyDeferredChanges();
  void runInBatch(From from, FunctionRef<void()> change);
  bool hasSameCountsAsObjectController() const;

  Ref<QWObjectController> objectController_;
  Ref<QWCollectionCellControllerFactory> controllerFactory_;
  Sections sections_;
  bool hasAllControllers_ = false;  // false until the list is loaded; until then, controllers are created on demand
  std::vector<Controller> appearedControllers_;

  int runningSteps_ = 0, deferredBatches_ = 0;
  bool isInBatch_ = false, batchHasItemChanges_ = false;
  bool hasDeferredChanges_ = false, isApplyingDeferredChanges_ = false;
  bool isVisibilityUpdateScheduled_ = false;
};
