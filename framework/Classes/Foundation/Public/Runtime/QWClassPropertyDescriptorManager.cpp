/*
 * Builds an introspection for each class and caches it: its property descriptors in order, their
 * names, those that hold views, and an index by name. Readers take the latest version through an
 * atomic pointer. A new version is built when the runtime's extension count has changed or when a
 * descriptor is added by hand. Older versions are kept, so references and pointers returned from
 * them stay valid. Descriptors of declared properties and those added by hand are carried over
 * from one version to the next.
 */
#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptorManager.h"

#include <algorithm>
#include <mutex>
#include <set>
#include <unordered_map>

#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/UIKit/Text/UITextInput.h"
#include "platform/UIKit/Views/UIView.h"

IMPLEMENT(QWClassPropertyDescriptorManager)

namespace {

struct Introspection {
  // `addedByHand` is also kept apart from `properties`, because the next version has to copy
  // exactly these descriptors.
  QWClassPropertyDescriptors properties, viewProperties, addedByHand;
  Ref<NSMutableArray> names = make<NSMutableArray>();
  // The same list as `names`, which must be declared first. It exists so that callers can be given
  // a reference to an Array.
  Array propertyNames = names;
  // The keys are views of the descriptors' names. They stay valid because `properties` keeps the
  // descriptors alive.
  std::unordered_map<std::string_view, QWClassPropertyDescriptor*> propertiesByName;
  // Read before the constructor's body collects anything, so an extension that is added meanwhile
  // makes this version outdated rather than going unnoticed.
  size_t extensionCount = Class::extensionCount();  // if this number has changed, this object is outdated

  // Reuses the descriptors of `previous`, the outdated introspection of the same class, if there is one.
  Introspection(Class& c, const Introspection* previous, const Ref<QWClassPropertyDescriptor>& added = nullptr);
  void addDeclaredProperties(Class& c, const Introspection* previous);
  void addProvidedDescriptor(const Ref<QWClassPropertyDescriptor>& descriptor);
  void indexDescriptor(const Ref<QWClassPropertyDescriptor>& descriptor);
};

// Excludes the properties of text input, such as `selectedTextRange`, because they aren't settings of an object.
bool isExcluded(std::string_view name) {
  // Built at the first call and never destroyed, so lookups work even while the program exits.
  static const auto& excluded = *new std::set<std::string_view>([] {
    std::set<std::string_view> names(UITextInput.properties.begin(), UITextInput.properties.end());
    names.insert("caretRect");
    return names;
  }());
  return excluded.contains(name);
}

void Introspection::addDeclaredProperties(Class& c, const Introspection* previous) {
  for (auto property : c.ownProperties()) {
    if (isExcluded(property->name)) continue;
    // Compares the declaration's address and not its name, because a subclass and its superclass
    // may declare the same name.
    auto describesProperty = [&](auto& d) { return d->declaration() == property; };
    // Without a previous version both `end` and `known` are the same iterator, so a new descriptor
    // is created.
    auto end = previous ? previous->properties.end() : properties.end();
    auto known = previous ? std::find_if(previous->properties.begin(), end, describesProperty) : end;
    properties.push_back(known == end ? make<QWClassPropertyDescriptor>(*property) : *known);
  }
  // Recursing after the loop puts inherited properties behind the class's own. The walk stops
  // before NSObject, whose properties would otherwise appear in every class.
  if (auto super = c.superclass(); super && super != &NSObject::theClass()) addDeclaredProperties(*super, previous);
}

// Adds a descriptor that the class provides itself. It replaces the runtime's descriptor of the same name.
void Introspection::addProvidedDescriptor(const Ref<QWClassPropertyDescriptor>& descriptor) {
  // Erases only descriptors with a declaration, so two provided ones of the same name both stay.
  // The replacement goes to the end and doesn't take the old position.
  std::erase_if(properties, [&](auto& d) { return d->declaration() && equal(d->name(), descriptor->name()); });
  properties.push_back(descriptor);
}

void Introspection::indexDescriptor(const Ref<QWClassPropertyDescriptor>& descriptor) {
  names->addObject(descriptor->name());
  if (descriptor->type() && descriptor->type()->isKindOf(UIView::theClass())) viewProperties.push_back(descriptor);
  // A later descriptor of the same name takes over the entry, so one added by hand is found before
  // a declared one.
  propertiesByName[descriptor->name()->utf8()] = descriptor.get();
}

Introspection::Introspection(Class& c, const Introspection* previous, const Ref<QWClassPropertyDescriptor>& added) {
  // Declared properties have to be in the list before the class's own descriptors can replace
  // them.
  addDeclaredProperties(c, previous);
  if (auto more = additionalClassPropertyDescriptors.callIfImplemented(c))
    for (auto& descriptor : *more) addProvidedDescriptor(as<QWClassPropertyDescriptor>(descriptor));
  if (previous) addedByHand = previous->addedByHand;
  if (added) addedByHand.push_back(added);
  properties.insert(properties.end(), addedByHand.begin(), addedByHand.end());
  // `preferredFocusedView` stays in `properties`, but is left out of the names, the views and the
  // lookup by name.
  for (auto& descriptor : properties)
    if (!descriptor->name()->isEqualToString("preferredFocusedView")) indexDescriptor(descriptor);
}

// All versions of a class's introspection. Threads read the latest one without a lock and may still use an older one,
// so versions are never changed or destroyed.
struct ClassIntrospection {
  mutable std::atomic<const Introspection*> latest{nullptr};
  mutable std::mutex lock;
  // Owns the versions through pointers, so their addresses don't change when the vector grows.
  mutable std::vector<std::unique_ptr<const Introspection>> all;

  // The caller must hold `lock`. The version is stored in `all` before `latest` points to it, so
  // readers see only complete versions that have an owner.
  const Introspection& publish(std::unique_ptr<const Introspection> newIntrospection) const {
    all.push_back(std::move(newIntrospection));
    latest = all.back().get();
    return *all.back();
  }
};

const Introspection& introspection(Class& c) {
  auto& known = c.cached<ClassIntrospection>();
  auto latest = known.latest.load(std::memory_order_acquire);
  if (latest && latest->extensionCount == Class::extensionCount()) return *latest;
  // Built without the lock, so two threads may do the same work. The one that gets the lock second
  // drops its result.
  auto newIntrospection = std::make_unique<Introspection>(c, latest);
  std::lock_guard guard(known.lock);
  // Another thread may have published a newer introspection first.
  return known.latest == latest ? known.publish(std::move(newIntrospection)) : *known.latest;
}

}  // namespace

QWClassPropertyDescriptorManager& QWClassPropertyDescriptorManager::defaultManager() {
  static auto& one = *new Ref<QWClassPropertyDescriptorManager>(make<QWClassPropertyDescriptorManager>());
  return *one;
}

const QWClassPropertyDescriptors& QWClassPropertyDescriptorManager::allPropertiesForClass(Class& c) const {
  return introspection(c).properties;
}
const Array& QWClassPropertyDescriptorManager::allPropertieNamesForClass(Class& c) const {
  return introspection(c).propertyNames;
}
const QWClassPropertyDescriptors& QWClassPropertyDescriptorManager::allViewsPropertyForClass(Class& c) const {
  return introspection(c).viewProperties;
}
QWClassPropertyDescriptor* QWClassPropertyDescriptorManager::propertyForClass(Key name, Class& c) const {
  auto& properties = introspection(c).propertiesByName;
  auto i = properties.find(name);
  return i == properties.end() ? nullptr : i->second;
}

void QWClassPropertyDescriptorManager::addPropertyDescriptorForClass(const Ref<QWClassPropertyDescriptor>& descriptor,
                                                                     Class& c) {
  auto& known = c.cached<ClassIntrospection>();
  std::lock_guard guard(known.lock);
  if (!known.latest) return assertionFailure("Could not add properties to non introspected class");
  // Built under the lock, unlike in introspection(), so that no version published in between, with
  // its descriptors added by hand, is lost.
  known.publish(std::make_unique<Introspection>(c, known.latest, descriptor));
}
