// Makes the cell controllers of a list: the first rule that accepts an object makes the controller for it.
//
//   auto factory = QWCollectionCellControllerFactory::factory();
//   factory->addItemForObjectOfClassWithControllerCreationBlock(QVDMovie::theClass(), [](auto& movie, auto&) {
//     auto row = make<QWTableViewCellController>();
//     row->setText(as<QVDMovie>(movie)->title());
//     return row;
//   });
//
// Every factory has a rule for collections from the start: they get the row that counts their objects, or shows that
// more are on their way.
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

  PROPERTY(Ref<NSPredicate>, predicate, setPredicate)  // asked about the object alone
  PROPERTY(QWCollectionCellControllerCreationBlock, controllerCreateBlock, setControllerCreateBlock)

  void dealloc() override;

  // Controllers without a name get one that all of this rule have in common, and none of any other.
  Ref<QWCollectionCellController> controllerForObjectAtIndexPath(const Object& object, const IndexPath& path);

 private:
  String commonName_;
};

class QWCollectionCellControllerFactory : public NSObject {
  OBJECT(QWCollectionCellControllerFactory, NSObject)
  using Item = QWCollectionCellControllerFactoryItem;
  static Ref<QWCollectionCellControllerFactory> factory() { return make<QWCollectionCellControllerFactory>(); }
  void init() override;

  ACCESSORS(Ref<NSMutableArray>, items, setItems)  // the rule for collections is added to what is set
  Ref<Item> addItem(const Ref<Item>& item);
  Ref<Item> addItemForObjectOfClassWithControllerCreationBlock(Class& c, QWCollectionCellControllerCreationBlock block);
  Ref<Item> addItemForObjectWithPredicateWithControllerCreationBlock(const Ref<NSPredicate>& predicate,
                                                                     QWCollectionCellControllerCreationBlock block);

  bool doesItemMatchWithObject(const Ref<Item>& item, const Object& object) const;
  Ref<Item> factoryItemForObjectAtIndexPath(const Object& object,
                                            const IndexPath& path) const;  // nothing: no rule fits
  virtual Ref<QWCollectionCellController> controllerForObjectAtIndexPath(const Object& object, const IndexPath& path);

  PROPERTY(Weak<QWObjectController>, objectController, setObjectController)  // that of the list which uses the factory

 private:
  Ref<NSMutableArray> items_;
};
