#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"

[[maybe_unused]] static const bool extended = UIView::theClass().extend({property<viewName, Copy>()}) &&
                                              UIBarButtonItem::theClass().extend({property<viewName, Copy>()});

static bool isNamed(const Object& view, const String& name) { return name && equal(viewName(*view), name); }

Ref<UIView> viewWithName(const Ref<UIView>& receiver, const String& name) {
  if (isNamed(receiver, name)) return receiver;
  auto subviews = receiver->subviews();
  for (auto& subview : *subviews)
    if (auto found = viewWithName(as<UIView>(subview), name)) return found;
  return {};
}

// One step of a path; where it leads nowhere, the object itself.
static Object next(const Object& object, const String& name) {
  auto view = as<UIView>(object);
  auto subviews = view ? view->subviews() : Array();
  for (size_t i = 0; subviews && i < subviews->count(); ++i)
    if (isNamed(subviews[i], name)) return subviews[i];
  if (object && propertyDescriptorForClassKey(object->isa(), name->utf8())) return object->valueForKey(name->utf8());
  return object;
}

Ref<UIView> viewWithKeyPath(const Ref<UIView>& receiver, const String& path) {
  if (!path) return {};
  Object current = receiver;
  auto names = path->componentsSeparatedByString(".");
  for (auto& name : *names) {
    auto previous = std::exchange(current, next(current, as<NSString>(name)));
    if (current != previous) continue;
    QWDebugLog(receiver, "Could not find view for keypath : %@ in %@", path, receiver);
    return {};
  }
  return current == receiver ? Ref<UIView>() : as<UIView>(current);
}
