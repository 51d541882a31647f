/*
 * Answers questions about classes from two sources. Lookups of properties go to the shared
 * descriptor manager, while lists of classes and methods are computed anew from the runtime at
 * each call. The functions that build selectors turn a property's name into the name of an
 * operation, and the listing of methods relies on them to find setters.
 */
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWDebugLog.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime_private.h"

// ---- declared properties

static auto& manager() { return QWClassPropertyDescriptorManager::defaultManager(); }

const QWClassPropertyDescriptors& allPropertyDescriptorsForClass(Class& c) {
  return manager().allPropertiesForClass(c);
}
const QWClassPropertyDescriptors& allViewsPropertyDescriptorsForClass(Class& c) {
  return manager().allViewsPropertyForClass(c);
}
const Array& allPropertyNamesForClass(Class& c) { return manager().allPropertieNamesForClass(c); }
QWClassPropertyDescriptor* propertyDescriptorForClassKey(Class& c, Key name) {
  return manager().propertyForClass(name, c);
}

// Walks the path one key at a time: for "director.name" the loop reads `director` from the object,
// and `name` is then looked up in the class of that value. Each key before the last must be known
// to the runtime before it is read, so an unknown one gives null instead of reaching
// valueForKey().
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

// Filters a local copy of the runtime's list, so each caller only supplies its condition.
static std::vector<Class*> allClasses(FunctionRef<bool(Class&)> wanted) {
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
  // A null protocol matches every class, just as a null `kind` does.
  return allClasses([&](Class& c) { return !protocol || c.conformsTo(*protocol); });
}

// Includes the getters and setters of declared properties.
static std::vector<const Method*> ownInstanceMethods(Class& c) {
  std::vector<const Method*> all;
  for (auto property : c.ownProperties()) {
    all.push_back(c.instanceOperation(property->name));
    // Read-only properties have no `set`, so only their getter is listed. For a writable `title`
    // both `title` and `setTitle:` are looked up.
    if (property->set) all.push_back(c.instanceOperation(setSelectorForProperty(property->name).name()));
  }
  for (auto& method : c.ownMethods())
    if (!method.isClassOperation) all.push_back(&method);
  return all;
}
static Array listOfMethods(Class& c, FunctionRef<Object(const Method*)> entry) {
  auto list = make<NSMutableArray>();
  for (auto method : ownInstanceMethods(c)) list->addObject(entry(method));
  return list->count() ? list : Ref<NSMutableArray>();
}
Array allMethodsForClass(Class& c) {
  // `&m` and `sizeof m` describe the pointer itself, so the NSValue holds the address of the
  // method and not its contents.
  return listOfMethods(c, [](const Method* m) { return make<NSValue>(&m, sizeof m, "^{objc_method=}"); });
}
Array allMethodNamesForClass(Class& c) {
  return listOfMethods(c, [](const Method* m) { return String(std::string(m->name)); });
}

// ---- names of operations

std::string concatenateAndUpperCaseFirstCharPrefixSuffix(Key text, Key prefix, Key suffix) {
  String name = std::string(text);
  // Only the first character changes: "firstName" becomes "FirstName". Both cuts are at index 1,
  // so `text` is expected to have at least one character.
  auto first = name->substringToIndex(1)->uppercaseString();
  return std::string(prefix) + first->utf8() + name->substringFromIndex(1)->utf8() + std::string(suffix);
}
Selector selectorForPropertyPrefixSuffix(Key property, Key prefix, Key suffix) {
  // Capitalizing makes sense only after a prefix. selectorForPropertySuffix() covers names that
  // start with the property itself.
  if (prefix.empty()) assertionFailure("prefix should not be empty.");
  return Selector(concatenateAndUpperCaseFirstCharPrefixSuffix(property, prefix, suffix));
}
Selector selectorForPropertySuffix(Key property, Key suffix) {
  return Selector(std::string(property) + std::string(suffix));
}
