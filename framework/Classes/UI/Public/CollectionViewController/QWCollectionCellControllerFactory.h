// Creates the cell controllers of a list: the first rule that accepts an object creates the controller for it.
//
//   auto factory = QWCollectionCellControllerFactory::factory();
//   factory->addItemForObjectOfClassWithControllerCreationBlock(QVDMovie::theClass(), [](auto& movie, auto&) {
//     auto row = make<QWTableViewCellController>();
//     row->setText(as<QVDMovie>(movie)->title());
//     return row;
//   });
//
// Every factory has a rule for QWCollection objects from the start. It creates the row that shows the number of
// objects, or that more are being loaded.
#pragma once
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellController.h"
#include "platform/Foundation/Text/NSPredicate.h"

class QWObjectController;

using QWCollectionCellControllerCreationBlock =
    std::function<Ref<QWCollectionCellController>(const Object& object, const IndexPath& path)>;

class QWCollectionCellControllerFactoryItem : public NSObject {
  OBJECT(QWCollectionCellControllerFactoryItem, NSObject)
  static Ref<QWCollectionCellControllerFactoryItem> itemForObjectWithPredicateWithControllerCreationBlock(
      const Ref<NSPredicate>& predicate, QWCollectionCellControllerCreationBlock block);
  static Ref<QWCollectionCellControllerFactoryItem> itemForObjectOfClassWithControllerCreationBlock(
      Class& c, QWCollectionCellControllerCreationBlock block);

  PROPERTY(Ref<NSPredicate>, predicate, setPredicate)  // evaluated with the object only, not with its position
  PROPERTY(QWCollectionCellControllerCreationBlock, controllerCreateBlock, setControllerCreateBlock)

  void dealloc() override;

  // Creates the controller for an object. A controller without a name gets one that all controllers of this rule share,
  // so they reuse each other's views, but not those of other rules.
  Ref<QWCollectionCellController> controllerForObjectAtIndexPath(const Object& object, const IndexPath& path);

 private:
  String commonName_;
};

class QWCollectionCellControllerFactory : public NSObject {
  OBJECT(QWCollectionCellControllerFactory, NSObject)
  using Item = QWCollectionCellControllerFactoryItem;
  static Ref<QWCollectionCellControllerFactory> factory() { return make<QWCollectionCellControllerFactory>(); }
  void init() override;

  ACCESSORS(Ref<NSMutableArray>, items, setItems)  // setting it adds the rule for collections to the new array
  Ref<Item> addItem(const Ref<Item>& item);
  Ref<Item> addItemForObjectOfClassWithControllerCreationBlock(Class& c, QWCollectionCellControllerCreationBlock block);
  Ref<Item> addItemForObjectWithPredicateWithControllerCreationBlock(const Ref<NSPredicate>& predicate,
                                                                     QWCollectionCellControllerCreationBlock block);

  bool doesItemMatchWithObject(const Ref<Item>& item, const Object& object) const;
  Ref<Item> factoryItemForObjectAtIndexPath(const Object& object,
                                            const IndexPath& path) const;  // null if no rule accepts the object
  virtual Ref<QWCollectionCellController> controllerForObjectAtIndexPath(const Object& object, const IndexPath& path);

  // The object controller of the list that uses this factory.
  PROPERTY(Weak<QWObjectController>, objectController, setObjectController)

 private:
  Ref<NSMutableArray> items_;
};
