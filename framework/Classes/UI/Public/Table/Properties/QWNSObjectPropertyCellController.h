// Shows an object, or a property that contains one. The detail text is the number of objects in a collection, or the
// class and the address of any other object. Selecting the row opens a list of the collection's objects, or a page with
// the details of the object. New objects can be created in the list if the property declares their class.
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/Properties/PropertyPathObserver.h"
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
  // Actions of buttons whose `userInfo` is a dictionary. createObject lets the user select the class under "class" or a
  // subclass, or a class that conforms to the Protocol to which "protocol" points. A new object of the selected class
  // is stored in the QWProperty under "property", or added to its collection. The user can also select a saved object
  // of these classes instead. deleteObject sets that property to null.
  void createObject(const Object& sender);
  void deleteObject(const Object& sender);
  OPERATION("createObject:", createObject)
  OPERATION("deleteObject:", deleteObject)
  void collectionViewControllerDidSelectViewAtIndexPathWithObject(List explorer, const IndexPath& path,
                                                                  const Object& selectedItem) override;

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

// Also shows the image itself.
class QWUIImagePropertyCellController : public QWNSObjectPropertyCellController {
  OBJECT(QWUIImagePropertyCellController, QWNSObjectPropertyCellController)
  void postInit() override;
  void onValueChanged() override;
};
