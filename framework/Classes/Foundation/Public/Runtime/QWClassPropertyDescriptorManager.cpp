#include "framework/Classes/Foundation/Public/Runtime/QWClassPropertyDescriptorManager.h"

#include <mutex>
#include <set>

#include "framework/Classes/Foundation/Public/Runtime/NSObject+QWRuntime.h"
#include "platform/UIKit/Text/UITextInput.h"
#include "platform/UIKit/Views/UIView.h"

IMPLEMENT(QWClassPropertyDescriptorManager)

namespace {

struct Introspection {
  QWClassPropertyDescriptors properties, viewProperties;
  Ref<NSMutableArray> names = make<NSMutableArray>();
  Array propertyNames = names;
  std::unordered_map<std::string_view, QWClassPropertyDescriptor*> propertiesByName;

  explicit Introspection(Class& c);
  Introspection(const Introspection& former, const Ref<QWClassPropertyDescriptor>& added);
  void gather(Class& c);
  void enter(const Ref<QWClassPropertyDescriptor>& descriptor);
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

void Introspection::enter(const Ref<QWClassPropertyDescriptor>& descriptor) {
  names->addObject(descriptor->name());
  if (descriptor->type() && descriptor->type()->isKindOf(UIView::theClass())) viewProperties.push_back(descriptor);
  propertiesByName[descriptor->name()->utf8()] = descriptor.get();
}

Introspection::Introspection(Class& c) {
  gather(c);
  if (auto more = additionalClassPropertyDescriptors.ifAnswered(c))
    for (auto& descriptor : *more) properties.push_back(as<QWClassPropertyDescriptor>(descriptor));
  for (auto& descriptor : properties)
    if (!descriptor->name()->isEqualToString("preferredFocusedView")) enter(descriptor);
}

Introspection::Introspection(const Introspection& former, const Ref<QWClassPropertyDescriptor>& added)
    : properties(former.properties),
      viewProperties(former.viewProperties),
      names(make<NSMutableArray>(former.names->objects())),
      propertiesByName(former.propertiesByName) {
  properties.push_back(added);
  enter(added);
}

// What is known of one class. Readers take no lock, so what they may still hold is replaced, never changed.
struct Known {
  mutable std::atomic<const Introspection*> latest{nullptr};
  mutable std::mutex lock;
  mutable std::vector<std::unique_ptr<const Introspection>> all;

  const Introspection& publish(std::unique_ptr<const Introspection> fresh) const {
    all.push_back(std::move(fresh));
    latest = all.back().get();
    return *all.back();
  }
};

const Introspection& introspection(Class& c) {
  auto& known = c.finding<Known>();
  if (auto latest = known.latest.load(std::memory_order_acquire)) return *latest;
  auto fresh = std::make_unique<Introspection>(c);
  std::lock_guard guard(known.lock);
  return known.latest ? *known.latest : known.publish(std::move(fresh));  // another thread may have been quicker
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
  auto& known = c.finding<Known>();
  std::lock_guard guard(known.lock);
  if (!known.latest) return assertionFailure("Could not add properties to non introspected class");
  known.publish(std::make_unique<Introspection>(*known.latest, descriptor));
}
