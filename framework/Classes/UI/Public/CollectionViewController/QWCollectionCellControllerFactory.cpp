#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionCellControllerFactory.h"

#include "framework/Classes/Bindings/Public/QWObjectController.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWViewCellCache.h"

IMPLEMENT(QWCollectionCellControllerFactoryItem)
IMPLEMENT(QWCollectionCellControllerFactory)

// ---- one rule

Ref<QWCollectionCellControllerFactoryItem>
QWCollectionCellControllerFactoryItem::itemForObjectWithPredicateWithControllerCreationBlock(
    const Ref<NSPredicate>& predicate, QWCollectionCellControllerCreationBlock block) {
  auto item = make<QWCollectionCellControllerFactoryItem>();
  item->setPredicate(predicate);
  item->setControllerCreateBlock(std::move(block));
  return item;
}
Ref<QWCollectionCellControllerFactoryItem>
QWCollectionCellControllerFactoryItem::itemForObjectOfClassWithControllerCreationBlock(
    Class& c, QWCollectionCellControllerCreationBlock block) {
  auto isInstance = [&c](const Object& object) { return object && object->isa().isKindOf(c); };
  return itemForObjectWithPredicateWithControllerCreationBlock(NSPredicate::predicateWithBlock(isInstance),
                                                               std::move(block));
}

Ref<QWCollectionCellController> QWCollectionCellControllerFactoryItem::controllerForObjectAtIndexPath(
    const Object& object, const IndexPath& path) {
  auto block = controllerCreateBlock();
  auto controller = block ? block(object, path) : nullptr;
  if (!controller || controller->name()) return controller;
  // Numbers the rules, because a new rule can have the address of a destroyed one whose views are still waiting for
  // reuse.
  static uint64_t rules = 0;
  if (!commonName_) commonName_ = format("<%p-%lu>", this, ++rules);
  controller->setName(commonName_);
  return controller;
}
void QWCollectionCellControllerFactoryItem::dealloc() {
  if (commonName_) QWViewCellCache::sharedInstance()->removeViewsOfItemsNamed(commonName_);
  super::dealloc();
}

// ---- the list of rules

void QWCollectionCellControllerFactory::init() {
  NSObject::init();
  setItems(make<NSMutableArray>());
}

// Creates the row that shows the number of a collection's objects. Its class belongs to a higher layer, so it is looked
// up by name.
static Ref<QWCollectionCellController> createCountRow(const Object&, const IndexPath&) {
  auto c = Class::named("QWCollectionTableViewCellController");
  return c ? as<QWCollectionCellController>(c->create()) : nullptr;
}
Ref<NSMutableArray> QWCollectionCellControllerFactory::items() const { return items_; }
void QWCollectionCellControllerFactory::setItems(Ref<NSMutableArray> items) {
  change("items", [&] { items_ = items; });
  if (items) addItemForObjectOfClassWithControllerCreationBlock(QWCollection::theClass(), createCountRow);
}

Ref<QWCollectionCellControllerFactoryItem> QWCollectionCellControllerFactory::addItem(const Ref<Item>& item) {
  items_->addObject(item);
  return item;
}
Ref<QWCollectionCellControllerFactoryItem>
QWCollectionCellControllerFactory::addItemForObjectOfClassWithControllerCreationBlock(
    Class& c, QWCollectionCellControllerCreationBlock block) {
  return addItem(Item::itemForObjectOfClassWithControllerCreationBlock(c, std::move(block)));
}
Ref<QWCollectionCellControllerFactoryItem>
QWCollectionCellControllerFactory::addItemForObjectWithPredicateWithControllerCreationBlock(
    const Ref<NSPredicate>& predicate, QWCollectionCellControllerCreationBlock block) {
  return addItem(Item::itemForObjectWithPredicateWithControllerCreationBlock(predicate, std::move(block)));
}

bool QWCollectionCellControllerFactory::doesItemMatchWithObject(const Ref<Item>& item, const Object& object) const {
  auto predicate = item->predicate();
  return predicate && predicate->evaluateWithObject(object);
}
Ref<QWCollectionCellControllerFactoryItem> QWCollectionCellControllerFactory::factoryItemForObjectAtIndexPath(
    const Object& object, const IndexPath&) const {
  for (auto& each : items()->copied())  // a copy, because a predicate may add rules
    if (auto item = as<Item>(each); doesItemMatchWithObject(item, object)) return item;
  return {};
}
Ref<QWCollectionCellController> QWCollectionCellControllerFactory::controllerForObjectAtIndexPath(
    const Object& object, const IndexPath& path) {
  auto item = factoryItemForObjectAtIndexPath(object, path);
  return item ? item->controllerForObjectAtIndexPath(object, path) : nullptr;
}
