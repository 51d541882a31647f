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
static Object objectOf(const Object& value) {
  auto property = as<QWProperty>(value);
  return property ? property->value() : value;
}
Object ObjectRow::shownObject() const { return objectOf(value()); }
void ObjectRow::updateFlags() {
  if (!shownObject())
    setFlags(QWItemViewFlagNone);
  else
    setFlags(is<QWProperty>(value()) ? QWItemViewFlagSelectable : QWItemViewFlagSelectable | QWItemViewFlagRemovable);
}

// ---- what it shows

String ObjectRow::title() const {
  if (!value()) return {};
  if (auto property = as<QWProperty>(value())) return property->name();
  auto name = modelNameOf(value());
  return name ? name : value()->isa().name();
}
void ObjectRow::onValueChanged() {
  auto shown = shownObject();
  if (auto collection = as<QWCollection>(shown))
    setDetailText(format("%lu", collection->count()));
  else if (auto array = as<NSArray>(shown))
    setDetailText(format("%lu", array->count()));
  else
    setDetailText(shown ? format("%@ <%p>", String(shown->isa().name()), shown.get()) : "nil");
  setAccessoryView(nullptr);
  setAccessoryType(shown ? UITableViewCellAccessoryDisclosureIndicator : UITableViewCellAccessoryNone);
  setSelectionStyle(shown ? UITableViewCellSelectionStyleBlue : UITableViewCellSelectionStyleNone);
  setText(title());
  observeProperty();
}
void ObjectRow::setupCell(Cell cell) {
  onValueChanged();  // others may have changed it out of sight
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

// ---- what it leads to

static Ref<QWCollection> collectionOf(const Object& value) {
  auto shown = objectOf(value);
  auto property = as<QWProperty>(value);
  if (!is<NSArray>(shown)) return as<QWCollection>(shown);
  if (property && !is<NSDictionary>(property->object())) return make<QWArrayProxyCollection>(property);
  return make<QWArrayCollection>(as<NSArray>(shown));  // no property of an object, which would tell of its changes
}

template <class T>
static void addRow(QWCollectionCellControllerFactory& factory, Class& shown) {
  factory.addItemForObjectOfClassWithControllerCreationBlock(shown, [](auto&, auto&) { return make<T>(); });
}
Ref<UIViewController> ObjectRow::newListOfObjects(const Ref<QWCollection>& collection) {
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
  // The button keeps its row, which the form below may have replaced by the time that something is picked.
  add->setUserInfo(dictionaryOf({{"property", property}, {"class", type}, {"row", self()}}));
  list->setRightButton(add);
  return list;
}

// The pages of objects lie above: a class is asked for them by name, and there are none where it doesn't answer.
void ObjectRow::didSelectRow() {
  auto shown = shownObject();
  if (!shown) return;  // it has gone since
  auto collection = collectionOf(value());
  auto screen = collection ? newListOfObjects(collection)
                           : as<UIViewController>(send(shown->isa(), "inlineDebuggerForObject:", {shown}));
  if (screen) screen->setTitle(text());
  pushFromRow(this, screen);
}

// ---- new objects

static Dictionary infoOf(const Object& sender) {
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
  auto info = infoOf(sender);
  auto explorer = explorerFor(info);
  explorer->setTitle(explorer->className());
  explorer->setUserInfo(info);
  explorer->setDelegate(this);
  auto form = containerController();  // which the list of the objects covers
  if (auto navigation = form ? form->navigationController() : nullptr)
    navigation->pushViewControllerAnimated(explorer, true);
}
void ObjectRow::deleteObject(const Object& sender) {
  auto info = infoOf(sender);
  if (auto property = info ? as<QWProperty>(info["property"]) : nullptr) property->setValue(nullptr);
}

static Object newObjectOfClassNamed(const String& name) {
  auto c = Class::named(name);
  if (!c) return {};
  return c->isKindOf(UIView::theClass()) ? viewWithFrame(*c, {{0, 0}, {100, 100}}) : c->create();
}
void ObjectRow::collectionViewControllerDidSelectViewAtIndexPathWithObject(List explorer, const IndexPath&,
                                                                           const Object& picked) {
  auto name = as<NSString>(picked);
  auto object = name ? newObjectOfClassNamed(name) : picked;
  if (!object) return QWDebugLog(self(), "%@ makes no objects", picked);
  auto info = as<NSDictionary>(as<QWClassExplorer>(explorer)->userInfo());
  auto property = info ? as<QWProperty>(info["property"]) : nullptr;
  if (auto collection = collectionOf(property))
    collection->addObjectsFromArray(arrayOf(object));
  else if (property)
    property->setValue(object);
  if (auto navigation = explorer->navigationController()) navigation->popViewControllerAnimated(false);
}

// ---- pictures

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
