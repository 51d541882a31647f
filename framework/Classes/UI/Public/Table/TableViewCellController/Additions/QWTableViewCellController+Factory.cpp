#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Factory.h"

// Resolves one name of a path: returns the subview with that name, or the view in the property with that name, or null.
static Ref<UIView> childView(const Ref<UIView>& view, const String& name) {
  auto subviews = view->subviews();
  for (auto& each : subviews)
    if (auto subviewName = viewName(*each); subviewName && subviewName->isEqualToString(textOf(name)))
      return as<UIView>(each);
  auto property = propertyDescriptorForClassKey(view->isa(), textOf(name));
  bool holdsView = property && property->type() && property->type()->isKindOf(UIView::theClass());
  return holdsView ? as<UIView>(view->valueForKey(textOf(name))) : nullptr;
}

// Follows `path` from view to view as far as possible. The rest of the path is the property to bind, such as "text" in
// "title.text".
static void bindInCell(const Object& value, const String& valuePath, const Ref<UIView>& cell, const String& path) {
  auto target = cell;
  auto names = path->componentsSeparatedByString(".");
  size_t i = 0;
  for (; i + 1 < names->count(); ++i) {
    auto next = childView(target, as<NSString>(names[i]));
    if (!next) break;
    target = next;
  }
  auto propertyPath = names->subarrayWithRange({i, names->count() - i})->componentsJoinedByString(".");
  bindToObjectWithKeyPath(value, textOf(valuePath), target, textOf(propertyPath));
}

static void bindAction(const Ref<QWTableViewCellController>& row, const Ref<UIView>& cell, const std::string& path,
                       const QWTableViewCellControlBlock& action) {
  auto view = viewWithKeyPath(cell, path);
  if (!view) return;
  auto control = as<UIControl>(view);
  if (!control)
    return assertionFailure(format("ControlKeyPath '%@' points to a non UIControl view", String(path))->utf8());
  bindEventWithBlock(control, UIControlEventTouchUpInside,
                     [=, control = Weak<UIControl>(control), row = Weak<QWTableViewCellController>(row)] {
                       if (auto owner = row.get()) action(control.get(), owner);
                     });
}

void setupCellControllerWith(const Ref<QWTableViewCellController>& row, const QWRowParts& parts) {
  row->setName(parts.name);
  row->setValue(parts.value);
  bool isBound = parts.value && (parts.bindings || !parts.controlActions.empty());
  if (parts.setup || isBound)
    row->setSetupBlock([parts](auto& row, auto& cell) {
      QWBindingsContext context(cell);
      for (auto& [path, valuePath, hash] : parts.bindings ? parts.bindings : make<NSDictionary>())
        bindInCell(row->value(), as<NSString>(valuePath), cell, as<NSString>(path));
      for (auto& [path, action] : parts.controlActions) bindAction(row, cell, path, action);
      if (parts.setup) parts.setup(row, cell);
    });
  if (!parts.action) return;
  row->setAccessoryType(UITableViewCellAccessoryDisclosureIndicator);
  row->setFlags(QWItemViewFlagSelectable);
  row->setSelectionBlock(parts.action);
}
