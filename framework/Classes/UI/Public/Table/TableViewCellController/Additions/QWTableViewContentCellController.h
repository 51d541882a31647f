// A row whose content is a QWCollectionCellContentViewController. The same content can be used in tables and collection
// views, and it determines the height of the row.
#pragma once
#include "framework/Classes/UI/Public/Collection/CellControllerWithContent.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class QWTableViewContentCellController : public CellControllerWithContent<QWTableViewCellController> {
  OBJECT(QWTableViewContentCellController, CellControllerWithContent<QWTableViewCellController>)
  void init(const Ref<QWCollectionCellContentViewController>& content);

  PROPERTY(Ref<QWCollectionCellContentViewController>, contentViewController, setContentViewController)
  CGSize preferredSizeConstraintToSize(CGSize size) override;
  bool measuresOwnContent() const override { return true; }
};
