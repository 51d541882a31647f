// One column of a page in a film grid. Each slot of the column shows a record in a view that a template creates.
#pragma once
#include "app/Classes/Framework/QVDGridView.h"
#include "app/Classes/Framework/QVDManagedTableViewController.h"
#include "app/Classes/Framework/QVDView.h"

class QVDGridCellControllerDelegate {
 public:
  virtual Ref<QVDViewTemplate> viewTemplateFor(const Object& record) = 0;

 protected:
  ~QVDGridCellControllerDelegate() = default;
};

class QVDGridCellController : public QWTableViewCellController, public QVDGridViewDataSource {
  OBJECT(QVDGridCellController, QWTableViewCellController)
  void postInit() override;
  PROPERTY(Ref<NSMutableArray>, model, setModel)  // the records by slot; NSNull marks an empty slot
  PROPERTY(Weak<QVDGridCellControllerDelegate>, delegate, setDelegate)
  PROPERTY(CGSize, gridSize, setGridSize)  // columns and rows

  void setModelObjectAtIndex(const Object& record, int64_t index);
  void clear();
  Ref<UIView> viewAtIndex(int64_t index) const;
  Ref<UIImage> snapshotViewAtIndex(int64_t index) const;  // also works for a hidden view

  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;
  uint64_t numberOfRowsForGridView(Grid) override { return uint64_t(gridSize().height); }
  uint64_t numberOfColumnsForGridView(Grid) override { return uint64_t(gridSize().width); }
  Ref<UIView> gridViewViewAtIndexPath(Grid grid, const IndexPath& path) override;

 private:
  Ref<QVDGridView> gridView() const;
  int64_t slotCount() const { return int64_t(gridSize().width * gridSize().height); }
  void updateSlot(int64_t index);
  Object recordAt(int64_t index) const;
};
