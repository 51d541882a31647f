#include <set>

#include "framework/Classes/Foundation/Public/Helpers/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime_private.h"
#include "platform/UIKit/UITextInput.h"
#include "platform/UIKit/UIView.h"

// ---- declared properties

namespace {

// What is known of a class's properties, once somebody has asked.
struct Introspection {
  QWClassPropertyDescriptors properties, viewProperties;
  Array propertyNames;
  std::unordered_map<std::string_view, QWClassPropertyDescriptor*> propertiesByName;

  explicit Introspection(Class& c);
  void gather(Class& c);
};

// Editing texts has properties of its own, which say nothing about an object.
bool isExcluded(std::string_view name) {
  static const auto& excluded = *new std::set<std::string_view>([] {
    std::set<std::string_view> names(UITextInput.properties.begin(), UITextInput.properties.end());
    names.insert("caretRect");
    return names;
  }());
  return excluded.contains(name);
}

void Introspection::gather(Class& c) {
  for (auto property : c.ownProperties())
    if (!isExcluded(property->name)) properties.push_back(make<QWClassPropertyDescriptor>(*property));
  if (auto super = c.superclass(); super && super != &NSObject::theClass()) gather(*super);
}

Introspection::Introspection(Class& c) {
  gather(c);
  if (auto more = additionalClassPropertyDescriptors.ifAnswered(c))
    for (auto& descriptor : *more) properties.push_back(as<QWClassPropertyDescriptor>(descriptor));

  auto names = make<NSMutableArray>();
  for (auto& descriptor : properties) {
    if (descriptor->name()->isEqualToString("preferredFocusedView")) continue;
    names->addObject(descriptor->name());
    if (descriptor->type() && descriptor->type()->isKindOf(UIView::theClass())) viewProperties.push_back(descriptor);
    propertiesByName[descriptor->name()->utf8()] = descriptor.get();
  }
  propertyNames = names;
}

const Introspection& introspection(Class& c) { return c.finding<Introspection>(c); }

}  // namespace

const QWClassPropertyDescriptors& allPropertyDescriptorsForClass(Class& c) { return introspection(c).properties; }
const QWClassPropertyDescriptors& allViewsPropertyDescriptorsForClass(Class& c) {
  return introspection(c).viewProperties;
}
const Array& allPropertyNamesForClass(Class& c) { return introspection(c).propertyNames; }

QWClassPropertyDescriptor* propertyDescriptorForClassKey(Class& c, Key name) {
  auto& known = introspection(c).propertiesByName;
  auto i = known.find(name);
  return i == known.end() ? nullptr : i->second;
}

QWClassPropertyDescriptor* propertyDescriptorForKeyPath(const Object& object, Key keyPath) {
  auto owner = object;
  Key rest = keyPath;
  for (size_t dot; (dot = rest.find('.')) != rest.npos; rest = rest.substr(dot + 1)) {
    Key key = rest.substr(0, dot);
    if (!owner || !hasPropertyNamed(owner, key)) return nullptr;
    owner = owner->valueForKey(key);
  }
  if (owner) return propertyDescriptorForClassKey(owner->isa(), rest);
  if (object) QWDebugLog(object, "unable to find property '%@' in '%@'", keyPath, object);
  return nullptr;
}

// ---- classes

std::vector<Class*> superClassesForClass(Class& c) {
  std::vector<Class*> all;
  for (auto super = c.superclass(); super; super = super->superclass()) all.push_back(super);
  return all;
}

static std::vector<Class*> allClasses(Passing<bool(Class&)> wanted) {
  auto all = Class::all();
  std::erase_if(all, [&](auto c) { return !wanted(*c); });
  return all;
}
std::vector<Class*> allClassesKindOfClass(const Class* kind) {
  return allClasses([&](Class& c) { return isClassKindOfClass(&c, kind); });
}
std::vector<Class*> allClassesWithPrefix(Key prefix) {
  return allClasses([&](Class& c) { return c.name().starts_with(prefix); });
}
std::vector<Class*> allClassesConformToProtocol(const Protocol* protocol) {
  return allClasses([&](Class& c) { return !protocol || c.conformsTo(*protocol); });
}

Array allMethodNamesForClass(Class& c) {
  auto names = make<NSMutableArray>();
  for (auto property : c.ownProperties()) {
    names->addObject(property->name);
    if (property->set) names->addObject(setSelectorForProperty(property->name).name());
  }
  for (auto& method : c.ownMethods())
    if (!method.ofClass) names->addObject(std::string(method.name));
  return names->count() ? names : Ref<NSMutableArray>();
}

// ---- names of operations

std::string concatenateAndUpperCaseFirstCharPrefixSuffix(Key text, Key prefix, Key suffix) {
  String name = std::string(text);
  auto first = name->substringToIndex(1)->uppercaseString();
  return std::string(prefix) + first->utf8() + name->substringFromIndex(1)->utf8() + std::string(suffix);
}
Selector selectorForPropertyPrefixSuffix(Key property, Key prefix, Key suffix) {
  if (prefix.empty()) assertionFailure("prefix should not be empty.");
  return Selector(concatenateAndUpperCaseFirstCharPrefixSuffix(property, prefix, suffix));
}
Selector selectorForPropertySuffix(Key property, Key suffix) {
  return Selector(std::string(property) + std::string(suffix));
}
