// Shows a property that holds an object, or an object of a list: how many a collection holds, and of anything else what
// it is. It leads to the objects of the collection, where new ones can be made, or to the object's own page.
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/Properties/FollowedPath.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Controls/UIButton.h"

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
  // For buttons with a dictionary: its "property" gets a new object, or loses the one it has. The class is chosen in an
  // explorer, among those of the kind "class", or those that follow "protocol", which points to one.
  void createObject(const Object& sender);
  void deleteObject(const Object& sender);
  OPERATION("createObject:", createObject)
  OPERATION("deleteObject:", deleteObject)
  void collectionViewControllerDidSelectViewAtIndexPathWithObject(List explorer, const IndexPath& path,
                                                                  const Object& picked) override;

 private:
  String title() const;
  void observeProperty();
  Ref<UIViewController> newListOfObjects(const Ref<QWCollection>& collection);

  FollowedPath pathObserver_;
};

class QWUIBarButtonItemWithInfo : public UIBarButtonItem {
  OBJECT(QWUIBarButtonItemWithInfo, UIBarButtonItem)
  PROPERTY(Object, userInfo, setUserInfo)
};
class QWUIButtonWithInfo : public UIButton {
  OBJECT(QWUIButtonWithInfo, UIButton)
  PROPERTY(Object, userInfo, setUserInfo)
};

// Shows the picture itself.
class QWUIImagePropertyCellController : public QWNSObjectPropertyCellController {
  OBJECT(QWUIImagePropertyCellController, QWNSObjectPropertyCellController)
  void postInit() override;
  void onValueChanged() override;
};
