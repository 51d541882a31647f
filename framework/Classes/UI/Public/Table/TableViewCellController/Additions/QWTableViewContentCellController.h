// A row that a small screen describes: the same screen can serve in tables and in collection views. The row is as high
// as its content wants to be.
#pragma once
#include "framework/Classes/UI/Public/Collection/ShowsContent.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class QWTableViewContentCellController : public ShowsContent<QWTableViewCellController> {
  OBJECT(QWTableViewContentCellController, ShowsContent<QWTableViewCellController>)
  void init(const Ref<QWCollectionCellContentViewController>& content);

  PROPERTY(Ref<QWCollectionCellContentViewController>, contentViewController, setContentViewController)
  CGSize preferredSizeConstraintToSize(CGSize size) override;
  bool measuresOwnContent() const override { return true; }
};
