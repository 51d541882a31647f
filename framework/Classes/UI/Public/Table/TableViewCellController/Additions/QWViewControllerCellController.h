// A row that shows the view of a view controller. The view controller is notified when the row appears and disappears.
//
//   auto row = make<QWViewControllerCellController>();
//   row->setViewController(player);
//   row->setSize({320, 180});
#pragma once
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class UIViewController;

class QWViewControllerCellController : public QWTableViewCellController {
  OBJECT(QWViewControllerCellController, QWTableViewCellController)
  void dealloc() override;

  ACCESSORS(Ref<UIViewController>, viewController, setViewController)
  PROPERTY(bool, controllerHasBeenInitialized, setControllerHasBeenInitialized)  // notified that it has appeared
  virtual void setupViewControllerView(const Ref<UIView>&) {}  // called when the view has been added to a cell

  void setContainerController(Ref<QWCollectionViewController> list) override;
  String identifier() override;
  void setupCell(Cell cell) override;
  void setView(Ref<UIView> view) override;
  void cellDidAppear(Cell cell) override;
  void cellDidDisappear() override;

 private:
  void setViewControllerAppeared(bool appears);
  Ref<UIViewController> viewController_;
};
