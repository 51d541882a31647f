// Shows an object, or a property that holds one. The detail text is the number of objects in a collection, or the class
// and the address of any other object. Selecting the row opens a list of the collection's objects, in which new ones
// can be created, or a page with the details of the object.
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
  void setValue(Object value) override;  // a QWProperty, or the object itself
  void onValueChanged() override;
  void setupCell(Cell cell) override;
  void updateFlags();

  Object shownObject() const;

  void didSelectRow() override;
  // Actions of buttons whose `userInfo` is a dictionary. createObject lets the user select a class, and stores a new
  // object of that class in the QWProperty under "property". deleteObject sets that property to null. The user can
  // select a subclass of the class under "class", or a class that implements the Protocol to which "protocol" points.
  void createObject(const Object& sender);
  void deleteObject(const Object& sender);
  OPERATION("createObject:", createObject)
  OPERATION("deleteObject:", deleteObject)
  void collectionViewControllerDidSelectViewAtIndexPathWithObject(List explorer, const IndexPath& path,
                                                                  const Object& picked) override;

 private:
  String title() const;
  void observeProperty();
  Ref<UIViewController> newListScreenFor(const Ref<QWCollection>& collection);

  PropertyPathObserver pathObserver_;
};

class QWUIBarButtonItemWithInfo : public UIBarButtonItem {
  OBJECT(QWUIBarButtonItemWithInfo, UIBarButtonItem)
  PROPERTY(Object, userInfo, setUserInfo)
};
class QWUIButtonWithInfo : public UIButton {
  OBJECT(QWUIButtonWithInfo, UIButton)
  PROPERTY(Object, userInfo, setUserInfo)
};

// Shows the image instead of a description.
class QWUIImagePropertyCellController : public QWNSObjectPropertyCellController {
  OBJECT(QWUIImagePropertyCellController, QWNSObjectPropertyCellController)
  void postInit() override;
  void onValueChanged() override;
};
