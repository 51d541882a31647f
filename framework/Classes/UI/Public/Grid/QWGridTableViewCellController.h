// Controls a row of a grid. The row shows several objects side by side, each in a column with its own row controller
// and cell. `value` is the array of these objects. The column controllers belong to the grid.
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class QWGridTableViewCellController : public QWTableViewCellController {
  OBJECT(QWGridTableViewCellController, QWTableViewCellController)
  void postInit() override;
  ACCESSORS(int64_t, numberOfColumns, setNumberOfColumns)
  // The controllers of the columns that contain an object.
  PROPERTY(Array, cellControllers, setCellControllers, Holds<QWTableViewCellController>)
  void updateViewControllers();  // gets the column controllers from the grid

  void setValue(Object value) override;
  void setIndexPath(IndexPath path) override;
  void setupCell(Cell cell) override;
  void layoutCell(Cell cell) override;
  void viewDidAppear(const Ref<UIView>& cell) override;
  void viewDidDisappear() override;
  CGFloat computeContentViewSizeForSubCellController() const override;  // the size of one column

 private:
  using Column = const Ref<QWTableViewCellController>&;
  Ref<QWTableViewCellController> columnController(int64_t number) const;  // null beyond the last object
  Ref<QWUITableViewCell> cellForColumn(Column column, int64_t number, Cell rowCell);
  void bindTouchEvents(Column column, int64_t number, const Ref<QWUITableViewCell>& cell);
  bool isTableHorizontal() const;
  // Returns the width or height of each column if all columns and the spaces between them share `length`.
  CGFloat lengthPerColumn(CGFloat length) const;

  int64_t numberOfColumns_ = 2;
};
