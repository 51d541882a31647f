// The base of every screen that shows a list of objects. It joins an object controller, which gives the objects and
// tells of their changes, a factory, which makes a cell controller for each of them, and a view that a subclass
// supplies, in which the views of the cell controllers are shown and used again.
//
//   auto films = make<...>(collection, factory);
//
// What is shown is what the cell controllers stand for. They follow the object controller by its notices; notices that
// come while the list works (it makes controllers, shows a batch, or its view lays out) become one reload right after.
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

  // More objects are asked for when the user comes this near to the last one, and so many at once: when scrolling ends,
  // and whenever the list has changed.
  PROPERTY(int32_t, minimumNumberOfSupplementaryObjectsInSections, setMinimumNumberOfSupplementaryObjectsInSections)
  PROPERTY(bool, autoFetchCollections, setAutoFetchCollections)
  PROPERTY(bool, rotating, setRotating)  // the device turns just now

  // ---- for subclasses to supply

  READONLY(Ref<UIView>, contentView)  // shows the items
  virtual Array visibleIndexPaths() const;
  virtual Ref<UIView> dequeueReusableViewWithIdentifierForIndexPath(const String& identifier, const IndexPath& path);
  virtual void updateSizeForControllerAtIndexPath(const IndexPath& path);  // the item wants another size

  // Its view follows the changes through these. Controllers are there already when their objects are inserted, and
  // still there when they are removed.
  virtual void didReload() {}
  virtual void didBeginUpdates() {}
  virtual void didEndUpdates() {}
  virtual void didInsertObjectsAtIndexPaths(const Array& /*objects*/, const Array& /*paths*/) {}
  virtual void didRemoveObjectsAtIndexPaths(const Array& /*objects*/, const Array& /*paths*/) {}
  virtual void didInsertSectionAtIndex(int64_t) {}
  virtual void didRemoveSectionAtIndex(int64_t) {}

  // ---- what the object controller has. It may be ahead of what is shown.

  virtual uint64_t numberOfSections() const;
  virtual uint64_t numberOfObjectsForSection(int64_t section) const;
  virtual Object objectAtIndexPath(const IndexPath& path) const;
  Array objectsForSection(int64_t section) const;
  int64_t indexOfObjectInSection(const Object& object, int64_t section) const;  // NSNotFound for none
  IndexPath indexPathForObject(const Object& object) const;

  // ---- cell controllers and their views

  using Sections = std::vector<std::vector<Ref<QWCollectionCellController>>>;
  const Sections& sectionsToControllers() const { return sections_; }
  Ref<QWCollectionCellController> controllerAtIndexPath(const IndexPath& path);  // before the first reload it is made
  virtual Ref<UIView> viewAtIndexPath(const IndexPath& path);
  virtual IndexPath indexPathForView(const Ref<UIView>& view);
  virtual Ref<UIView> createViewAtIndexPath(
      const IndexPath& path);  // ready to be shown; perhaps one that was used before
  virtual void reload();

  // ---- what the user does. The view of a subclass asks and tells.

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

  // ---- more objects

  virtual void fetchMoreData();                                        // for what is in sight
  virtual void fetchMoreIfNeededFromIndexPath(const IndexPath& path);  // nothing stands for the first row of all
  virtual void fetchObjectsInRangeForSection(NSRange range, int64_t section);

  // ---- who is in sight

  void updateViewsVisibility(bool appear);
  virtual void updateVisibleViewsRotation();
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) override;
  void didRotateFromInterfaceOrientation(UIInterfaceOrientation from) override;
  bool shouldAutomaticallyForwardAppearanceMethods() const override { return false; }  // items tell what they host

  // ---- the object controller's notices. Who follows them in another way overrides them all.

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
  // ---- cell controllers, for subclasses that keep them in another way

  virtual Ref<QWCollectionCellController> createsControllerForObjectAtIndexPath(const Object& object,
                                                                                const IndexPath& path);
  virtual Ref<QWCollectionCellController> createEmptyController() const;                    // shows an empty item
  virtual Ref<QWCollectionCellController> existingController(const IndexPath& path) const;  // nothing is made for it
  Ref<QWCollectionCellController> newController(const Object& object, const IndexPath& path);
  Ref<QWCollectionCellController> prepareController(
      Ref<QWCollectionCellController> made, const Object& object,
      const IndexPath& path);                        // to its place; an empty item where none was made
  void setSectionsToControllers(Sections sections);  // those that are dropped let go of their views
  virtual void createsItemViewControllers();
  void discardItemViewControllers();
  bool insertItemViewControllersForObjectsAtIndexPaths(const Array& objects, const Array& paths);  // false: not all
  void removeItemViewControllersForObjectsAtIndexPaths(const Array& objects, const Array& paths);
  void insertItemViewControllersSectionAtIndex(int64_t section);
  void removeItemViewControllersSectionAtIndex(int64_t section);
  void moveItemViewController(const IndexPath& from, const IndexPath& to);
  void updateItemViewControllersVisibleViewsIndexPath();  // each learns its place
  virtual void updateItemViewControllersVisibility(bool appear);
  // For views that tell of each item as it comes into sight. Whoever has left it is found by the next pass.
  void itemDidAppear(const Ref<QWCollectionCellController>& controller);
  void forEachController(Passing<void(const Ref<QWCollectionCellController>&, int64_t row, int64_t section)> use) const;

  // ---- work

  void runDeferringChanges(Passing<void()> step);  // what is told meanwhile comes afterwards
  bool isBusy() const { return runningSteps_ || isInBatch_; }
  bool deferWhileBusy();  // whether the list works just now: then it makes up for it
  void reloadWhenIdle() { hasDeferredChanges_ = true; }
  virtual void reloadForDeferredChanges();  // a reload
  void scheduleVisibilityUpdate();          // and asks for more, where that is due

  bool containsController(const Ref<QWCollectionCellController>& controller) const {
    return existingController(controller->indexPath()) == controller;
  }
  static IndexPath pathAt(int64_t row, int64_t section) { return NSIndexPath::indexPathForRowInSection(row, section); }
  virtual void invalidateSizes() {}  // of all items
  virtual void updateSizes();        // the view asks for them again

 private:
  using Controller = Ref<QWCollectionCellController>;
  Controller createControllerBeforeReload(const IndexPath& path);
  void attachController(const Controller& controller, const Object& object, const IndexPath& path);
  void applyDeferredChanges();
  void runInBatch(From from, Passing<void()> change);
  bool hasSameCountsAsObjectController() const;

  Ref<QWObjectController> objectController_;
  Ref<QWCollectionCellControllerFactory> controllerFactory_;
  Sections sections_;
  bool hasAllControllers_ = false;  // there is a controller for every object that was told of
  std::vector<Controller> appearedControllers_;

  int runningSteps_ = 0, missedBatches_ = 0;
  bool isInBatch_ = false, batchHasItemChanges_ = false;
  bool hasDeferredChanges_ = false, isApplyingDeferredChanges_ = false;
  bool isVisibilityUpdateScheduled_ = false;
};
