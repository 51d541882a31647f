/*
 * Keeps the selectors of a node in lists, one for each class or property name, and finds the entry
 * that applies to an object. The method insert sorts each list by the number of conditions, and
 * findEntry relies on that order because it returns the first hit. Objects that were replaced on a
 * reload lead to their newest successor through latest.
 */
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeSelectors.h"

IMPLEMENT(QWCascadingTreeSelectors)

static const QWCascadingTreeItemFormat& formatIn(const Object& object) {
  // The cast is unchecked, so the lists may hold nothing but item formats.
  return static_cast<const QWCascadingTreeItemFormat&>(*object.root());
}

void QWCascadingTreeSelectors::reset(const Ref<QWCascadingTreeSelectors>& parent,
                                     const Weak<NSMutableDictionary>& node) {
  // This map has plain pointers to lists that the entries retain, so it must be emptied along with
  // them.
  formatsByClass_.clear();
  removeAllObjects();
  parentSelectors_ = parent;
  node_ = node;
}

void QWCascadingTreeSelectors::setSuccessor(const Ref<QWCascadingTreeSelectors>& next) {
  // The first successor stays for good. Another thread may be following the plain pointer in
  // latest, so the object behind it must not be released.
  if (ownedSuccessor_) return;
  ownedSuccessor_ = next;
  successor_ = next.get();
}
const QWCascadingTreeSelectors& QWCascadingTreeSelectors::latest() const {
  auto selectors = this;
  while (auto next = selectors->successor_.load()) selectors = next;
  return *selectors;
}

void QWCascadingTreeSelectors::insert(const Ref<QWCascadingTreeItemFormat>& format) {
  auto selector = format->objectClass() ? Object(format->objectClass()) : Object(format->propertyName());
  auto hash = selector->hash();
  auto known = entries_.find(selector, hash);
  if (!known) {
    auto list = make<NSMutableArray>(std::vector<Object>{format});
    entries_.set(selector, list, hash);
    if (format->objectClass()) formatsByClass_[format->objectClass()] = list.get();
    return;
  }
  auto list = as<NSMutableArray>(known->value);
  // Equal counts keep their order of insertion. With counts 3, 1, 1 in the list, a format with 2
  // conditions goes to index 1 and one with 1 condition to the end.
  size_t at = 0;
  while (at < list->count() && formatIn(list[at]).properties()->count() >= format->properties()->count()) ++at;
  list->insertObjectAtIndex(format, at);
}

const NSArray* QWCascadingTreeSelectors::selectorsForProperty(const String& name) const {
  auto found = entries_.find(Object(name));
  return found ? static_cast<NSArray*>(found->value.root()) : nullptr;
}
const NSArray* QWCascadingTreeSelectors::selectorsForClass(const Class* c) const {
  auto found = formatsByClass_.find(c);
  return found == formatsByClass_.end() ? nullptr : found->second;
}

MutableDictionary QWCascadingTreeSelectors::findEntry(const Object& object, const String& propertyName,
                                                      FunctionRef<NSObject*(Key)> entry) const {
  auto select = [&](const NSArray* formats, Key className) -> MutableDictionary {
    if (!formats) return {};
    for (auto& selector : formats->objects()) {
      auto& format = formatIn(selector);
      // A selector with conditions becomes a key with the object's own values, so it finds
      // something only if an entry exists for exactly these values.
      auto found = format.properties()->count()
                       ? entry(format.formatForObjectPropertyNameClassName(object, propertyName, className))
                       : entry(format.format());
      if (found) return as<NSMutableDictionary>(found);
    }
    return {};
  };
  if (propertyName)
    if (auto found = select(selectorsForProperty(propertyName), nullptr)) return found;
  // The nearest class with a hit wins, even if a selector for a superclass has more conditions.
  if (!formatsByClass_.empty())
    for (const Class* c = object ? &object->isa() : nullptr; c; c = c->superclass())
      if (auto found = select(selectorsForClass(c), c->name())) return found;
  return {};
}
