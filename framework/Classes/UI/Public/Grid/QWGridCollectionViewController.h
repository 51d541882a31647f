// Shows a collection as a grid: a table whose rows contain several objects side by side. The factory creates a cell
// controller for each object, which controls one column of a table row.
//
//   auto films = make<QWGridCollectionViewController>(collection, factory);
//   films->setSize({3, 4});  // rows that fit on the screen, and objects in each of them
//
// The table shows a second collection, `objectsAsGrid`, which contains the rows. It is updated when the collection of
// objects changes.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class QWGridCollectionViewController : public QWTableCollectionViewController {
  OBJECT(QWGridCollectionViewController, QWTableCollectionViewController)
  void postInit() override;
  void dealloc() override;
  void setupWithCollectionFactory(const Ref<QWCollection>& collection,
                                  const Ref<QWCollectionCellControllerFactory>& factory) override;

  ACCESSORS(CGSize, size, setSize)  // width and height are swapped while the grid scrolls horizontally
  void setOrientation(int64_t orientation) override;
  int64_t numberOfColumns() const;  // the number of objects in a row, at least 1

  READONLY(Ref<QWCollection>, linearCollection)
  READONLY(Ref<QWCollectionController>, linearCollectionController)
  READONLY(Ref<QWArrayCollection>, objectsAsGrid)  // the rows, which are arrays of objects
  READONLY(Ref<NSMutableArray>, subControllers)    // the controllers of all objects, in the same order
  READONLY(Ref<QWCollectionCellControllerFactory>, subControllersFactory)
  // Null beyond the last object.
  Ref<QWTableViewCellController> subControllerForRowColumn(int64_t row, int64_t column) const;

  // The section, row and column of the selected object, updated when the object moves. Taps only change it if
  // `stickySelectionEnabled` is true.
  ACCESSORS(IndexPath, gridItemSelectedIndexPath, setGridItemSelectedIndexPath)
  // Selects the column's object at its current position.
  void selectSubController(const Ref<QWTableViewCellController>& column);

  CGFloat tableViewHeightForRowAtIndexPath(TableView table, const IndexPath& path) override;
  void fetchObjectsInRangeForSection(NSRange rows, int64_t section) override;
  void updateSizeForControllerAtIndexPath(const IndexPath&) override {}  // all rows have the same height

  bool objectControllerReloadData(From from) override;
  void objectControllerDidBeginUpdating(From from) override;
  void objectControllerDidEndUpdating(From from) override;
  void objectControllerInsertObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) override;
  void objectControllerRemoveObjectsAtIndexPaths(From from, const Array& objects, const Array& paths) override;

 protected:
  Ref<QWCollectionCellController> createsControllerForObjectAtIndexPath(const Object& object,
                                                                        const IndexPath& path) override;
  void reloadForDeferredChanges() override;
  bool appendsCountRow() const override { return false; }

 private:
  bool isLinearCollectionController(From from) const {
    return linearCollectionController_ && from == linearCollectionController_;
  }
  void changeSizeKeepingTopRow(FunctionRef<void()> change);
  bool deferObjectChangesIfBusy();
  void rebuildGrid();
  Array objectsGroupedByRow() const;
  void updateGridArray();
  Ref<QWTableViewCellController> newSubController(const Object& object, int64_t index);
  void createSubControllers();
  void updateSelectedObject();
  IndexPath gridPathForIndex(int64_t index) const;

  CGSize size_;
  Ref<QWCollection> linearCollection_;
  Ref<QWCollectionController> linearCollectionController_;
  Ref<QWArrayCollection> objectsAsGrid_;
  Ref<NSMutableArray> subControllers_;
  Ref<QWCollectionCellControllerFactory> subControllersFactory_;
  IndexPath gridItemSelectedIndexPath_;
  Object selectedObject_;
  bool batchHasObjectChanges_ = false, isRegrouping_ = false, hasDeferredObjectChanges_ = false;
};
