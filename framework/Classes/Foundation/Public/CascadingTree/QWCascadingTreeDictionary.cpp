#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeDictionary.h"

#include <mutex>
#include <unordered_map>

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInjections.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeLink.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeVariants.h"
#include "platform/Foundation/NSJSONSerialization.h"

IMPLEMENT(QWCascadingTreeDictionary)

using Node = QWCascadingTreeDictionary;
using Format = QWCascadingTreeItemFormat;

// ---- what it holds

void Node::init(const Data& text, NSRange section) {
  text_ = text;
  section_ = section;
}
std::string_view Node::letters() const {
  return std::string_view(text_->string()).substr(section_.location, section_.length);
}
// The key may also be written with escapes.
bool Node::mayMention(Key key) const {
  return !isText() || letters().find(key) != Key::npos || letters().find("\\u") != Key::npos;
}
void Node::readText() {
  if (!isText()) return;
  isRead_ = true;
  auto content = NSJSONSerialization::JSONObjectWithData(make<NSData>(std::string(letters())));
  entries_ = std::move(in(madeOfNodes(content))->entries_);
}

Object Node::madeOfNodes(const Object& value) {
  if (in(value)) return value;
  if (auto dictionary = as<NSDictionary>(value)) {
    auto node = make<Node>();
    for (auto& entry : dictionary) node->entries_.set(entry.key, madeOfNodes(entry.value));
    return node;
  }
  auto list = as<NSArray>(value);
  if (!list || !std::any_of(list->begin(), list->end(), [](auto& o) { return is<NSDictionary>(o) && !in(o); }))
    return value;
  auto made = make<NSMutableArray>();
  for (auto& element : list) made->addObject(is<NSDictionary>(element) ? madeOfNodes(element) : element);
  return made;
}

HashedList& Node::ownEntries() {
  readText();
  if (showsInternalEntries_) {
    for (auto key : {QWCascadingTreeParent, QWCascadingTreeFormats, QWCascadingTreeNode, QWCascadingTreeEmpty})
      entries_.remove(entries_.find(std::string_view(key)));
    formats_ = nullptr;
    showsInternalEntries_ = false;
  }
  return entries_;
}
std::vector<HashedList::Entry> Node::snapshot() {
  std::vector<Entry> all;
  for (auto& entry : ownEntries()) all.push_back(entry);
  return all;
}
Object Node::ownValue(Key key) const {
  auto found = key.starts_with(QWCascadingTreePrefix) ? nullptr : entries_.find(key);
  return found ? found->value : Object();
}
std::vector<Node::Child> Node::children() {
  std::vector<Child> all;
  auto add = [&](const Object& value, const Object& key) {
    if (auto node = in(value); node && !node->isText()) all.push_back({Ref<Node>(node), key});
  };
  for (auto& entry : ownEntries()) {
    add(entry.value, entry.key);
    if (auto list = as<NSArray>(entry.value))
      for (auto& element : list) add(element, {});
  }
  return all;
}

// ---- copies

Ref<Node> Node::deepCleanCopy() {
  if (isText()) return make<Node>(text_, section_);
  auto copy = make<Node>();
  for (auto& entry : ownEntries()) copy->entries_.set(entry.key, copy->copyForChild(entry.value));
  return copy;
}
Ref<Node> Node::copyAsInFile() { return text_ ? make<Node>(text_, section_) : deepCleanCopy(); }

Object Node::copyForChild(const Object& value) {
  if (auto node = in(value)) {
    auto copy = node->deepCleanCopy();
    copy->around = this;
    return copy;
  }
  auto list = as<NSArray>(value);
  if (!list) return value;
  auto copy = make<NSMutableArray>();
  for (auto& element : list) copy->addObject(in(element) ? copyForChild(element) : element);
  return copy;
}

Object Node::putCopy(const Object& value, const Object& key) {
  auto copy = copyForChild(madeOfNodes(value));
  if (auto node = in(copy)) {
    node->linkTo(this, key);
    node->state_ = Ready;
  }
  setObjectForKey(copy, key);
  return copy;
}

Object Node::mutableCopy() const {
  auto copy = make<Node>();
  copy->entries_ = entries_;
  copy->showsInternalEntries_ = showsInternalEntries_;
  copy->state_ = state_;
  copy->parent_ = parent_;
  copy->name_ = name_;
  copy->formats_ = formats_;
  return copy;
}

// ---- selectors

// Lists of selectors by class or property name; those with more conditions come first.
class QWCascadingTreeSelectors : public NSMutableDictionary {
  OBJECT(QWCascadingTreeSelectors, NSMutableDictionary)

  void insert(const Ref<Format>& format) {
    auto selector = format->objectClass() ? Object(format->objectClass()) : Object(format->propertyName());
    auto list = as<NSMutableArray>(objectForKey(selector));
    if (!list) setObjectForKey(list = make<NSMutableArray>(), selector);
    size_t at = 0;
    while (at < list->count() && formatIn(list[at]).properties()->count() >= format->properties()->count()) ++at;
    list->insertObjectAtIndex(format, at);
    if (format->objectClass()) classes_[format->objectClass()] = list.get();
  }

  static const Format& formatIn(const Object& object) { return static_cast<const Format&>(*object.root()); }
  const NSArray* ofProperty(const String& name) const {
    auto found = entries_.find(Object(name));
    return found ? static_cast<NSArray*>(found->value.root()) : nullptr;
  }
  const NSArray* ofClass(const Class* c) const {
    auto found = classes_.find(c);
    return found == classes_.end() ? nullptr : found->second;
  }

 private:
  std::unordered_map<const Class*, const NSArray*> classes_;  // the same lists, found without an owning reference
};
IMPLEMENT(QWCascadingTreeSelectors)

void Node::setFormat(const Ref<Format>& format) {
  if (!formats_) setObjectForKey(formats_ = make<QWCascadingTreeSelectors>(), QWCascadingTreeFormats);
  formats_->insert(format);
}

// The first entry that a selector leads to. The entries are read through a function: value(key) answers null for none.
template <class Value>
static MutableDictionary selected(const QWCascadingTreeSelectors& selectors, const Object& object,
                                  const String& propertyName, Value value) {
  auto select = [&](const NSArray* formats, Key className) -> MutableDictionary {
    if (!formats) return {};
    for (auto& selector : formats->objects()) {
      auto& format = QWCascadingTreeSelectors::formatIn(selector);
      NSObject* found = format.properties()->count()
                            ? value(format.formatForObjectPropertyNameClassName(object, propertyName, className))
                            : value(format.format());
      if (!found) continue;
      if (auto node = Node::in(found)) node->open();
      return as<NSMutableDictionary>(found);
    }
    return {};
  };
  if (propertyName)
    if (auto found = select(selectors.ofProperty(propertyName), nullptr)) return found;
  for (const Class* c = object ? &object->isa() : nullptr; c; c = c->superclass())
    if (auto formats = selectors.ofClass(c))
      if (auto found = select(formats, c->name())) return found;
  return {};
}

MutableDictionary Node::childForObjectPropertyName(const Object& object, const String& propertyName) const {
  if (!formats_) return {};
  return selected(*formats_, object, propertyName, [&](Key key) {
    auto found = entries_.find(key);
    return found ? found->value.root() : nullptr;
  });
}
MutableDictionary Node::childOutsideTree(const MutableDictionary& node, const Object& object,
                                         const String& propertyName) {
  auto selectors = as<QWCascadingTreeSelectors>(node->objectForKey(QWCascadingTreeFormats));
  if (!selectors) return {};
  return selected(*selectors, object, propertyName, [&](Key key) { return node->objectForKey(key).root(); });
}
void Node::setFormatOutsideTree(const MutableDictionary& node, const Ref<Format>& format) {
  auto selectors = as<QWCascadingTreeSelectors>(node->objectForKey(QWCascadingTreeFormats));
  if (!selectors) node->setObjectForKey(selectors = make<QWCascadingTreeSelectors>(), QWCascadingTreeFormats);
  selectors->insert(format);
}
MutableDictionary Node::nearestForObjectPropertyName(const Object& object, const String& propertyName) const {
  auto found = childForObjectPropertyName(object, propertyName);
  for (auto around = parent(); around && !found; around = around->parent())
    found = around->childForObjectPropertyName(object, propertyName);
  return found;
}

// ---- becoming ready

void Node::open() {
  if (isOpen_.load(std::memory_order_acquire)) return;
  static auto& lock = *new std::recursive_mutex;
  std::lock_guard guard(lock);
  if (isOpen_ || !isLoaded()) return;
  if (state_ == Waiting) complete();
  for (auto& entry : entries_)
    if (auto section = in(entry.value); section && section->state_ == Waiting) section->open();
  isOpen_.store(true, std::memory_order_release);
}

void Node::makeReady() {
  state_ = AsInFile;
  QWCascadingTreeVariants::initAfterLoading(*this, textOf(name_));
  QWCascadingTreeInheritance inheritance(*this);
  inheritance.postInitAfterLoading(*this);
  if (textOf(name_) != QWCascadingTreeInjections::variables)
    QWCascadingTreeInjections(inheritance).makeAllInjectionsAfterLoading(*this);
  state_ = Ready;
  isOpen_ = false;

  Weak<Node> here = this;
  for (auto& entry : ownEntries())
    if (auto section = in(entry.value); section && section->isText()) {
      section->linkTo(here, entry.key);
      section->state_ = Waiting;
    }
}

void Node::complete() {
  if (state_ == Waiting) {
    readText();
    auto parent = parent_.get();
    around = parent.get();
    makeReady();
    around = nullptr;
  }
  Weak<Node> here = this;
  for (auto& [child, key] : children()) {
    child->linkTo(here, key);
    child->state_ = Ready;
    child->complete();
  }
  showInternalEntries();
}

Ref<Node> Node::parent() const { return state_ == AsInFile ? Ref<Node>(around) : parent_.get(); }
void Node::linkTo(const Weak<Node>& parent, const Object& name) {
  parent_ = parent;
  name_ = name;
}

void Node::showInternalEntries() {
  Ref<Node> here(this);
  for (auto& entry : ownEntries())
    if (in(entry.value)) {
      if (!formats_) formats_ = make<QWCascadingTreeSelectors>();
      formats_->insert(make<Format>(textOf(entry.key)));
    }

  auto empty = make<NSMutableDictionary>();
  empty->setValueForKey(make<QWCascadingTreeLink>(here), QWCascadingTreeParent);
  auto add = [&](const char* key, const Object& value) { entries_.set(key, value); };
  if (auto parent = parent_.get()) {
    auto about = make<NSMutableDictionary>();
    about->setValueForKey(name_, "name");
    about->setValueForKey(format("address <%p>", this), "address");
    add(QWCascadingTreeParent, make<QWCascadingTreeLink>(parent));
    add(QWCascadingTreeNode, about->copy());
  }
  if (formats_) add(QWCascadingTreeFormats, formats_);
  add(QWCascadingTreeEmpty, empty);
  showsInternalEntries_ = true;
}
