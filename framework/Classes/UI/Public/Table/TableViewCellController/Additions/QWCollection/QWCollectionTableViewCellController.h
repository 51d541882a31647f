// The last row of a list that grows: a spinner while more objects are on their way, and otherwise how many there are.
//
//   "QWCollectionTableViewCellController" : { "noItemsMessage" : "kNoFilms", "oneItemMessage" : "kOneFilm",
//                                             "manyItemsMessage" : "kFilms", "indicatorStyle" : ... }
//
// Its value is the collection. In the text for many "%d" stands for their number.
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class QWCollectionTableViewCellController : public QWTableViewCellController {
  OBJECT(QWCollectionTableViewCellController, QWTableViewCellController)
  void postInit() override;
  void setContainerController(Ref<QWCollectionViewController> controller) override;
  CGSize computeSize() override;  // none in a table that pages

  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;
  bool forceHidden() const;  // it never spins in a table that pages, nor in a carousel
  void update(Cell cell);
  void internalUpdate(const Object& change);  // later, on the main thread: others may tell of changes
  void updateOwnCell() { update(tableViewCell()); }
  OPERATION("internalUpdate:", internalUpdate)
  OPERATION("updateOwnCell", updateOwnCell)

 private:
  bool isTablePaged() const;
  String countMessage();
};
