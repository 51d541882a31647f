// A row of a grid: several objects side by side, each in a column with a row controller and a cell of its own. Its
// value is the list of its objects; their controllers belong to the grid.
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class QWGridTableViewCellController : public QWTableViewCellController {
  OBJECT(QWGridTableViewCellController, QWTableViewCellController)
  void postInit() override;
  ACCESSORS(int64_t, numberOfColumns, setNumberOfColumns)
  PROPERTY(Array, cellControllers, setCellControllers,
           Holds<QWTableViewCellController>)  // of the columns that it fills
  void updateViewControllers();               // asks the grid for them

  void setValue(Object value) override;
  void setIndexPath(IndexPath path) override;
  void setupCell(Cell cell) override;
  void layoutCell(Cell cell) override;
  void viewDidAppear(const Ref<UIView>& cell) override;
  void viewDidDisappear() override;
  CGFloat computeContentViewSizeForSubCellController() const override;  // of one column

 private:
  using Column = const Ref<QWTableViewCellController>&;
  Ref<QWTableViewCellController> columnController(int64_t number) const;  // nothing beyond the last object
  Ref<QWUITableViewCell> cellForColumn(Column column, int64_t number, Cell in);
  void bindTouches(Column column, int64_t number, const Ref<QWUITableViewCell>& cell);
  bool isTableHorizontal() const;
  CGFloat columnLength(CGFloat room) const;  // of one column

  int64_t numberOfColumns_ = 2;
};
