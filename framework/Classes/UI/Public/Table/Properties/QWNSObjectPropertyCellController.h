// Shows a property that holds an object, or an object of a list: how many a collection holds, and of anything else what
// it is. It leads to the objects of the collection, where new ones can be made, or to the object's own page.
#pragma once
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"

class QWNSObjectPropertyCellController : public QWTableViewCellController, public QWCollectionViewControllerDelegate {
  OBJECT(QWNSObjectPropertyCellController, QWTableViewCellController)
  void postInit() override;
  void dealloc() override;
  void setValue(Object value) override;  // a property, or the object itself
  void onValueChanged() override;
  void setupCell(Cell cell) override;
  void updateFlags();

  Object shownObject() const;

  void didSelectRow() override;
  // The class is chosen in an explorer. What the sender carries says which classes there are, and where the object
  // goes.
  void createObject(const Object& sender);
  OPERATION("createObject:", createObject)
  void collectionViewControllerDidSelectViewAtIndexPathWithObject(List explorer, const IndexPath& path,
                                                                  const Object& picked) override;

 private:
  String title() const;
  void followProperty();
  Ref<QWCollection> shownCollection() const;
  Ref<UIViewController> listOf(const Ref<QWCollection>& collection);
};

class QWUIBarButtonItemWithInfo : public UIBarButtonItem {
  OBJECT(QWUIBarButtonItemWithInfo, UIBarButtonItem)
  PROPERTY(Object, userInfo, setUserInfo)
};

// Shows the picture itself.
class QWUIImagePropertyCellController : public QWNSObjectPropertyCellController {
  OBJECT(QWUIImagePropertyCellController, QWNSObjectPropertyCellController)
  void postInit() override;
  void onValueChanged() override;
};
