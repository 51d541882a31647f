#include "framework/Classes/UI/Public/Table/Properties/QWNSObjectPropertyCellController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+Factory.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Private/QWClassExplorer.h"
#include "framework/Classes/UI/Public/Table/Properties/QWNSNumberPropertyCellController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QWNSObjectPropertyCellController)
IMPLEMENT(QWUIImagePropertyCellController)
IMPLEMENT(QWUIBarButtonItemWithInfo)
IMPLEMENT(QWUIButtonWithInfo)

using ObjectRow = QWNSObjectPropertyCellController;

void ObjectRow::postInit() {
  super::postInit();
  setFlags(QWItemViewFlagNone);
  setCellStyle(QWTableViewCellStyleSubtitle2);
}
void ObjectRow::dealloc() {
  clearBindingsContext(this);
  super::dealloc();
}

void ObjectRow::setValue(Object value) {
  pathObserver_.observe(as<QWProperty>(value), this);
  super::setValue(value);
  updateFlags();
}
static Object objectFromValue(const Object& value) {
  auto property = as<QWProperty>(value);
  return property ? property->value() : value;
}
Object ObjectRow::shownObject() const { return objectFromValue(value()); }
void ObjectRow::updateFlags() {
  if (!shownObject())
    setFlags(QWItemViewFlagNone);
  else
    setFlags(is<QWProperty>(value()) ? QWItemViewFlagSelectable : QWItemViewFlagSelectable | QWItemViewFlagRemovable);
}

// ---- content

String ObjectRow::title() const {
  if (!value()) return {};
  if (auto property = as<QWProperty>(value())) return property->name();
  auto name = modelNameOf(value());
  return name ? name : value()->isa().name();
}
void ObjectRow::onValueChanged() {
  auto object = shownObject();
  if (auto collection = as<QWCollection>(object))
    setDetailText(format("%lu", collection->count()));
  else if (auto array = as<NSArray>(object))
    setDetailText(format("%lu", array->count()));
  else
    setDetailText(object ? format("%@ <%p>", String(object->isa().name()), object.get()) : "nil");
  setAccessoryView(nullptr);
  setAccessoryType(object ? UITableViewCellAccessoryDisclosureIndicator : UITableViewCellAccessoryNone);
  setSelectionStyle(object ? UITableViewCellSelectionStyleBlue : UITableViewCellSelectionStyleNone);
  setText(title());
  observeProperty();
}
void ObjectRow::setupCell(Cell cell) {
  onValueChanged();  // the object may have changed while the row had no cell
  updateFlags();
  super::setupCell(cell);
}
void ObjectRow::observeProperty() {
  QWBindingsContext context(this);
  auto property = as<QWProperty>(value());
  auto path = property ? as<NSString>(property->keyPath()) : nullptr;
  if (!path || is<NSDictionary>(property->object())) return;
  auto refresh = [this](auto&) {
    onValueChanged();
    updateFlags();
  };
  bindWithBlock(property->object(), path, refresh);
  if (is<QWCollection>(property->value())) bindWithBlock(property->object(), format("%@.count", path), refresh);
}

// ---- opening the object

static Ref<QWCollection> collectionFromValue(const Object& value) {
  auto object = objectFromValue(value);
  auto property = as<QWProperty>(value);
  if (!is<NSArray>(object)) return as<QWCollection>(object);
  if (property && !is<NSDictionary>(property->object())) return make<QWArrayProxyCollection>(property);
  return make<QWArrayCollection>(as<NSArray>(object));  // changes of a plain array can't be observed
}

template <class T>
static void addRow(QWCollectionCellControllerFactory& factory, Class& objectClass) {
  factory.addItemForObjectOfClassWithControllerCreationBlock(objectClass, [](auto&, auto&) { return make<T>(); });
}
Ref<UIViewController> ObjectRow::newListScreenFor(const Ref<QWCollection>& collection) {
  auto factory = QWCollectionCellControllerFactory::factory();
  addRow<QWNSNumberPropertyCellController>(*factory, NSNumber::theClass());
  addRow<QWNSStringPropertyCellController>(*factory, NSString::theClass());
  addRow<ObjectRow>(*factory, NSObject::theClass());
  auto list = make<QWTableCollectionViewController>(collection, factory);
  if (auto table = parentTableViewController()) list->setStyle(table->style());
  list->setName("QWInlineDebugger");

  auto property = as<QWProperty>(value());
  auto attributes = property ? property->extendedAttributes() : nullptr;
  auto type = attributes ? attributes->contentType() : nullptr;
  if (!type) return list;
  auto add = make<QWUIBarButtonItemWithInfo>(UIBarButtonSystemItemAdd, self(), "createObject:");
  // `userInfo` retains this row: the form may replace it before the user has selected a class.
  add->setUserInfo(dictionaryOf({{"property", property}, {"class", type}, {"row", self()}}));
  list->setRightButton(add);
  return list;
}

// Opens a list for a collection, and a debugger page for any other object. The debugger depends on this code, so it is
// called by name. In a program without the debugger, no page opens.
void ObjectRow::didSelectRow() {
  auto object = shownObject();
  if (!object) return;  // the object was removed after the tap
  auto collection = collectionFromValue(value());
  auto screen = collection ? newListScreenFor(collection)
                           : as<UIViewController>(send(object->isa(), "inlineDebuggerForObject:", {object}));
  if (screen) screen->setTitle(text());
  pushFromRow(this, screen);
}

// ---- creating and deleting objects

static Dictionary userInfoOf(const Object& sender) {
  bool hasInfo = is<QWUIBarButtonItemWithInfo>(sender) || is<QWUIButtonWithInfo>(sender);
  return hasInfo ? as<NSDictionary>(sender->valueForKey("userInfo")) : nullptr;
}
static Ref<QWClassExplorer> explorerFor(const Dictionary& info) {
  auto protocol = info ? as<NSValue>(info["protocol"]) : nullptr;
  if (protocol) return make<QWClassExplorer>(*static_cast<const Protocol*>(protocol->pointerValue()));
  auto type = info ? info["class"] : Object();
  return make<QWClassExplorer>(static_cast<const Class*>(type.root()));
}
void ObjectRow::createObject(const Object& sender) {
  auto info = userInfoOf(sender);
  auto explorer = explorerFor(info);
  explorer->setTitle(explorer->className());
  explorer->setUserInfo(info);
  explorer->setDelegate(this);
  auto form = containerController();  // the screen below the list of objects, in the same navigation controller
  if (auto navigation = form ? form->navigationController() : nullptr)
    navigation->pushViewControllerAnimated(explorer, true);
}
void ObjectRow::deleteObject(const Object& sender) {
  auto info = userInfoOf(sender);
  if (auto property = info ? as<QWProperty>(info["property"]) : nullptr) property->setValue(nullptr);
}

static Object newObjectOfClassNamed(const String& name) {
  auto c = Class::named(name);
  if (!c) return {};
  return c->isKindOf(UIView::theClass()) ? viewWithFrame(*c, {{0, 0}, {100, 100}}) : c->create();
}
void ObjectRow::collectionViewControllerDidSelectViewAtIndexPathWithObject(List explorer, const IndexPath&,
                                                                           const Object& selectedItem) {
  auto name = as<NSString>(selectedItem);
  auto object = name ? newObjectOfClassNamed(name) : selectedItem;
  if (!object) return QWDebugLog(self(), "can't create an object of class %@", selectedItem);
  auto info = as<NSDictionary>(as<QWClassExplorer>(explorer)->userInfo());
  auto property = info ? as<QWProperty>(info["property"]) : nullptr;
  if (auto collection = collectionFromValue(property))
    collection->addObjectsFromArray(arrayOf(object));
  else if (property)
    property->setValue(object);
  if (auto navigation = explorer->navigationController()) navigation->popViewControllerAnimated(false);
}

// ---- images

void QWUIImagePropertyCellController::postInit() {
  super::postInit();
  setCellStyle(QWTableViewCellStyleSubtitle);
}
void QWUIImagePropertyCellController::onValueChanged() {
  super::onValueChanged();
  setImage(as<UIImage>(shownObject()));
  setSelectionStyle(UITableViewCellSelectionStyleNone);
  setAccessoryType(UITableViewCellAccessoryNone);
}
