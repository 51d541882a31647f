#include "framework/Classes/UI/Public/Table/Properties/QWNSObjectPropertyCellController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWCollection.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"

IMPLEMENT(QWNSObjectPropertyCellController)
IMPLEMENT(QWUIImagePropertyCellController)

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
  super::setValue(value);
  updateFlags();
}
Object ObjectRow::shownObject() const {
  auto property = as<QWProperty>(value());
  return property ? property->value() : value();
}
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
  auto name = propertyDescriptorForKeyPath(value(), "modelName");
  if (name && name->type() && name->type()->isKindOf(NSString::theClass()))
    return as<NSString>(value()->valueForKey("modelName"));
  return value()->isa().name();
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
  followProperty();
}
void ObjectRow::setupCell(Cell cell) {
  onValueChanged();  // others may have changed it out of sight
  updateFlags();
  super::setupCell(cell);
}
void ObjectRow::followProperty() {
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
