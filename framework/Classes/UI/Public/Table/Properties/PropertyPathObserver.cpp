#include "framework/Classes/UI/Public/Table/Properties/PropertyPathObserver.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"

PropertyPathObserver::~PropertyPathObserver() {
  if (context_) removeAllBindingsForContext(context_);
}
void PropertyPathObserver::observe(const Ref<QWProperty>& property, QWTableViewCellController* row) {
  if (context_) removeAllBindingsForContext(context_);
  auto path = property ? as<NSString>(property->keyPath()) : nullptr;
  auto dot = path ? path->utf8().rfind('.') : std::string::npos;
  if (dot == std::string::npos || is<NSDictionary>(property->object())) return;
  if (!context_) context_ = format("<%p>_path", this);
  QWBindingsContext context(context_);
  bindWithBlock(property->object(), path->utf8().substr(0, dot), [row = Weak<QWTableViewCellController>(row)](auto&) {
    auto observingRow = row.get();
    auto newValue = observingRow ? observingRow->value()->copy() : Object();
    if (newValue && !newValue->isEqual(observingRow->value())) observingRow->setValue(newValue);
  });
}
