// The last row of a list. It shows a spinner while more objects are being loaded, and otherwise the number of objects.
//
//   "QWCollectionTableViewCellController" : { "noItemsMessage" : "kNoFilms", "oneItemMessage" : "kOneFilm",
//                                             "manyItemsMessage" : "kFilms", "indicatorStyle" : ... }
//
// `value` is the collection. The number of objects replaces "%d" in the localized "manyItemsMessage".
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class QWCollectionTableViewCellController : public QWTableViewCellController {
  OBJECT(QWCollectionTableViewCellController, QWTableViewCellController)
  void postInit() override;
  void setContainerController(Ref<QWCollectionViewController> controller) override;
  CGSize computeSize() override;  // in a paged table, the row has no height

  void initTableViewCell(Cell cell) override;
  void setupCell(Cell cell) override;
  bool forceHidden() const;  // whether the spinner stays hidden, as in paged tables and carousels
  void update(Cell cell);
  void internalUpdate(const Object& change);  // called on any thread; updates the cell on the main thread
  void updateOwnCell() { update(tableViewCell()); }
  OPERATION("internalUpdate:", internalUpdate)
  OPERATION("updateOwnCell", updateOwnCell)

 private:
  bool isTablePaged() const;
  String countMessage();
};
