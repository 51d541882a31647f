// Shows a property that holds an object, or an object of a list: how many a collection holds, and of anything else what
// it is.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

class QWNSObjectPropertyCellController : public QWTableViewCellController {
  OBJECT(QWNSObjectPropertyCellController, QWTableViewCellController)
  void postInit() override;
  void dealloc() override;
  void setValue(Object value) override;  // a property, or the object itself
  void onValueChanged() override;
  void setupCell(Cell cell) override;
  void updateFlags();

  Object shownObject() const;

 private:
  String title() const;
  void followProperty();
};

// Shows the picture itself.
class QWUIImagePropertyCellController : public QWNSObjectPropertyCellController {
  OBJECT(QWUIImagePropertyCellController, QWNSObjectPropertyCellController)
  void postInit() override;
  void onValueChanged() override;
};
