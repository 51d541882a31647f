#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"

[[maybe_unused]] static const bool extended = UIView::theClass().extend({property<viewName, Copy>()}) &&
                                              UIBarButtonItem::theClass().extend({property<viewName, Copy>()});

static bool isNamed(const Object& view, const String& name) { return name && equal(viewName(*view), name); }

static Ref<UIView> findNamedView(const Ref<UIView>& receiver, const String& name, const Class& kind) {
  if (isNamed(receiver, name) && receiver->isa().isKindOf(kind)) return receiver;
  auto subviews = receiver->subviews();
  for (auto& subview : *subviews)
    if (auto found = findNamedView(as<UIView>(subview), name, kind)) return found;
  return {};
}
Ref<UIView> viewWithName(const Ref<UIView>& receiver, const String& name) {
  return findNamedView(receiver, name, UIView::theClass());
}

// The new view is added to the receiver, so that it is found the next time. It is clipped by a view without a size, so
// it is never visible.
static Ref<UIView> addInvisibleView(const Ref<UIView>& receiver, const String& name, const Class& kind) {
  auto placeholder = as<UIView>(kind.create());
  viewName.set(*placeholder, name);
  auto clippingView = make<UIView>();
  clippingView->setClipsToBounds(true);
  clippingView->addSubview(placeholder);
  receiver->addSubview(clippingView);
  return placeholder;
}
Ref<UIView> requiredViewWithName(const Ref<UIView>& receiver, const String& name, const Class& kind) {
  if (auto found = findNamedView(receiver, name, kind)) return found;
  NSLog("No %s named '%@' was found in this %s, so it is left out", kind.name(), name, receiver->isa().name());
  return addInvisibleView(receiver, name, kind);
}
void setRequiredViewWithName(const Object& owner, Key property, const Ref<UIView>& receiver, const String& name) {
  owner->setValueForKey(requiredViewWithName(receiver, name, *owner->isa().property(property)->type()), property);
}

// Returns the subview or the property's value with this name, or `object` itself if there is none.
static Object followPathStep(const Object& object, const String& name) {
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
    auto previous = std::exchange(current, followPathStep(current, as<NSString>(name)));
    if (current != previous) continue;
    QWDebugLog(receiver, "Could not find view for keypath : %@ in %@", path, receiver);
    return {};
  }
  return current == receiver ? Ref<UIView>() : as<UIView>(current);
}
