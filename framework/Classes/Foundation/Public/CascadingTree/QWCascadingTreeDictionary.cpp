/*
 * Copies configuration nodes for the next load, and prepares finished nodes at their first lookup.
 * While files are loaded, loadingParent leads upwards and loadEntries() does nothing.
 * finishLoading() finishes only the root; each loadEntries() then links the direct children, which
 * finishes them, so preparation moves down as far as lookups reach. From then on the way up leads
 * through the parents' selectors, which can pass on to a newer root.
 */
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeDictionary.h"

#include <algorithm>
#include <mutex>

#include "framework/Classes/Foundation/Private/UnknownNames.h"
#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeLink.h"
#include "framework/Classes/Foundation/Public/CascadingTree/StringCache.h"

IMPLEMENT(QWCascadingTreeDictionary)

using Node = QWCascadingTreeDictionary;
using Selectors = QWCascadingTreeSelectors;
using Entry = HashedList::Entry;

static bool isInternal(const Object& key) { return textOf(key).starts_with(QWCascadingTreePrefix); }

// Returns a new list with the result of `make` for each element.
static Object mapList(const NSArray& list, FunctionRef<Object(const Object&)> make) {
  std::vector<Object> objects;
  objects.reserve(list.count());
  for (auto& object : list) objects.push_back(make(object));
  return ::make<NSMutableArray>(std::move(objects));
}
static const NSArray* arrayFrom(const Object& value) {
  return is<NSArray>(value) ? static_cast<NSArray*>(value.root()) : nullptr;
}

// One lock for all trees, recursive so that a thread holding it can take it again. It is never
// destroyed, so it stays usable during static destruction.
static std::recursive_mutex& loadingLock() {
  static auto& lock = *new std::recursive_mutex;
  return lock;
}

// ---- entries

Object Node::storedValue(Key key) const {
  auto found = entries_.find(key);
  return found ? found->value : Object();
}

// In an object graph, an object with "@var" or "@reference" is a placeholder for another value.
static bool isOrdinaryObject(const Node& node) { return !node.storedValue("@var") && !node.storedValue("@reference"); }

// Strings and lists under `key` are passed over. The first node found decides, so a placeholder
// gives false even if a farther ancestor has an ordinary object.
bool Node::hasObjectInAncestors(Key key) const {
  for (auto node = loadingParent; node; node = node->loadingParent)
    if (auto found = nodeFrom(node->storedValue(key))) return isOrdinaryObject(*found);
  return false;
}
std::vector<Entry> Node::copyOfEntries() const {
  std::vector<Entry> all;
  for (auto& entry : entries_) all.push_back(entry);
  return all;
}

Ref<Node> Node::copyForLoading(const NSDictionary& root) {
  std::lock_guard guard(loadingLock());  // a lookup in another thread may be adding internal entries
  return copyNodeWithoutInternalEntries(root);
}
void Node::finishLoading(const Node* previous) {
  // This comes first because loadEntries() returns at once for an unfinished node, and selectors_
  // could then still be null below.
  linkToParent(nullptr, nullptr);
  if (!previous || !previous->selectors_) return;
  loadEntries();
  previous->selectors_->setSuccessor(selectors_);
}

// ---- copies

template <class Entries>
Ref<Node> Node::copyWithoutInternalEntries(const Entries& entries) {
  auto copy = make<Node>();
  std::vector<Entry> copies;
  copies.reserve(entries.count());
  for (auto& [key, value, hash] : entries)
    if (!isInternal(key)) copies.push_back({key, copy->copyForChild(value), hash});
  copy->entries_ = HashedList(std::move(copies));
  return copy;
}
// Reads entries_ directly, so copying doesn't prepare the source. Only the flags that describe the
// content are carried over; keyState and the marks of a running inheritance start afresh.
Ref<Node> Node::deepCleanCopy() const {
  auto copy = copyWithoutInternalEntries(entries_);
  copy->inheritance.isPending = inheritance.isPending;
  copy->hasReferences = hasReferences;
  return copy;
}
Ref<Node> Node::copyNodeWithoutInternalEntries(const NSDictionary& dictionary) {
  auto node = nodeFrom(dictionary.self());
  return node ? node->deepCleanCopy() : copyWithoutInternalEntries(dictionary);
}
// `value` must not be null, because isStringOrNumber() dereferences it. Only direct elements of a
// list are copied: [{...}, "x", [{...}]] becomes a new list with a new node, but with the same "x"
// and the same inner list.
Object Node::copyForChild(const Object& value) {
  if (isStringOrNumber(value)) return value;
  if (is<NSDictionary>(value)) {
    auto copy = copyNodeWithoutInternalEntries(static_cast<NSDictionary&>(*value.root()));
    copy->loadingParent = this;
    return copy;
  }
  auto list = arrayFrom(value);
  return list ? mapList(*list, [&](const Object& o) { return is<NSDictionary>(o) ? copyForChild(o) : o; }) : value;
}

bool Node::belongsToThisNode(const Object& value) const {
  auto isForeign = [&](const Object& o) {
    auto node = nodeFrom(o);
    return node ? node->isFinished_ || node->loadingParent != this : is<NSDictionary>(o);
  };
  auto list = arrayFrom(value);
  return list ? std::none_of(list->begin(), list->end(), isForeign) : !isForeign(value);
}
void Node::adoptAddedDictionaries() {
  // Without this step, the loop would take the plain dictionary under QWCascadingTreeEmpty for
  // added content and copy it.
  for (auto key : {QWCascadingTreeParent, QWCascadingTreeFormats, QWCascadingTreeNode, QWCascadingTreeEmpty})
    entries_.remove(entries_.find(std::string_view(key)));
  for (auto& [key, value, hash] : copyOfEntries())
    if (!belongsToThisNode(value)) entries_.set(key, copyForChild(value), hash);
}

Object Node::setCopyForKey(const Object& value, const Object& key) {
  auto copy = copyForChild(value);
  // Prepares a finished node, so that selectors_ exists before the new children are linked to it.
  entries();
  forEachNodeIn(copy, key, [&](Node& child, const Object& key) { child.linkToParent(selectors_, key); });
  setObjectForKey(copy, key);
  return copy;
}

// A shallow copy: the values are shared, and the children stay linked to the original's selectors.
// entries() has to run first, because it can create selectors_ and clear needsLoading_, which are
// copied afterwards.
Object Node::mutableCopy() const {
  auto copy = make<Node>();
  copy->entries_ = entries();
  copy->needsLoading_ = bool(needsLoading_);
  copy->isFinished_ = isFinished_;
  copy->name_ = name_;
  copy->parentSelectors_ = parentSelectors_;
  copy->selectors_ = selectors_;
  return copy;
}

// ---- parents and selectors

Ref<Node> Node::parent() const {
  if (!isFinished_) return loadingParent;
  // The cast is safe, because only nodes contain nodes.
  return parentSelectors_ ? Ref<Node>::adopt(parentSelectors_->latest().node().releaseOwnership()) : Ref<Node>();
}

MutableDictionary Node::nearestForObjectPropertyName(const Object& object, const String& propertyName) const {
  auto& ownEntries = entries();
  if (!selectors_) return {};
  auto entry = [](const HashedList& entries, Key key) {
    auto found = entries.find(key);
    return found ? found->value.root() : nullptr;
  };
  auto found = selectors_->findEntry(object, propertyName, [&](Key key) { return entry(ownEntries, key); });
  for (auto nextSelectors = parentSelectors_.get(); nextSelectors && !found;) {
    auto selectors = &nextSelectors->latest();
    nextSelectors = selectors->parentSelectors().get();
    // Fetched only when findEntry() asks for an entry, and held outside the lambda so that the raw
    // pointer it returns stays valid during the search.
    MutableDictionary node;
    found = selectors->findEntry(object, propertyName, [&](Key key) -> NSObject* {
      if (!node) node = selectors->node();
      return node ? entry(static_cast<Node&>(*node).entries(), key) : nullptr;
    });
  }
  return found;
}

void Node::setFormat(const Ref<QWCascadingTreeItemFormat>& format) {
  // loadEntries() resets selectors_, so it has to run before the format is inserted.
  entries();
  if (!selectors_) selectors_ = make<Selectors>();
  // addInternalEntries() leaves this entry out while there are no formats, so the first format has
  // to add it.
  if (!selectors_->count()) setObjectForKey(selectors_, QWCascadingTreeFormats);
  selectors_->insert(format);
}

// ---- preparing a node at its first lookup

// Logs a warning for a key such as "UILable", which looks like a misspelt class name. No lookup for the class would
// find it.
static void reportMisspeltClass(const String& name) {
  auto letters = Key(name);
  // "UILable" passes, with seven letters and two leading capitals. "BigLabel" and "titleLabel"
  // don't, so ordinary names aren't compared with class names.
  bool isLikeClass = letters.size() > 3 && isupper(letters[0]) && isupper(letters[1]);
  auto meant = isLikeClass ? similarClassName(letters) : Key(nullptr);
  if (!meant.empty()) reportUnknownName(letters, "names no class", meant);
}

void Node::loadEntries() {
  if (!isFinished_) return;
  std::lock_guard guard(loadingLock());
  // Another thread may have prepared the node while this one waited for the lock.
  if (!needsLoading_) return;
  // Shared by all nodes, so that equal keys can share one parsed format. The spelling check is
  // part of parsing and isn't repeated for a cached key.
  static auto& formats = *new StringCache<Ref<QWCascadingTreeItemFormat>>;
  auto parse = [](const Object& key) {
    auto format = make<QWCascadingTreeItemFormat>(String::known(key.root()));
    if (format->propertyName()) reportMisspeltClass(format->propertyName());
    return format;
  };
  if (!selectors_) selectors_ = make<Selectors>();
  selectors_->reset(parentSelectors_, this);
  // Nodes in lists come without a key. They get no selector, but still need the link to their
  // parent.
  forEachChild([&](Node& child, const Object& key) {
    if (key) selectors_->insert(formats.getOrCompute(key, parse));
    child.linkToParent(selectors_, key);
  });
  // Follows the loop because forEachChild() forbids changes to the entries, and because the number
  // of selectors decides whether they get an entry.
  addInternalEntries();
  needsLoading_ = false;
}
void Node::linkToParent(const Ref<Selectors>& selectors, const Object& key) {
  loadingParent = nullptr;
  parentSelectors_ = selectors;
  name_ = key;
  isFinished_ = true;
}

namespace {

// The "name" and the "address" of a node. These entries are created when they are first read.
class QWCascadingTreeNodeInformation : public NSDictionary {
  OBJECT(QWCascadingTreeNodeInformation, NSDictionary)
  void init(const Object& name, const void* address) {
    name_ = name;
    address_ = address;
    needsLoading_ = true;
  }
  void loadEntries() override {
    std::lock_guard guard(loadingLock());
    if (!needsLoading_) return;
    // A node in a list has no key, and so no "name".
    if (name_) entries_.set("name", name_);
    entries_.set("address", format("address <%p>", address_));
    needsLoading_ = false;
  }

 private:
  Object name_;
  // Only printed, never dereferenced, so it doesn't matter whether the node still exists.
  const void* address_ = nullptr;
};
IMPLEMENT(QWCascadingTreeNodeInformation)

}  // namespace

void Node::addInternalEntries() {
  static const auto& parentKey = *new Object(QWCascadingTreeParent);
  static const auto& nodeKey = *new Object(QWCascadingTreeNode);
  static const auto& formatsKey = *new Object(QWCascadingTreeFormats);
  static const auto& emptyKey = *new Object(QWCascadingTreeEmpty);
  // The root has no parent and gets neither of these entries.
  if (auto parent = this->parent()) {
    entries_.set(parentKey, make<QWCascadingTreeLink>(parent));
    entries_.set(nodeKey, make<QWCascadingTreeNodeInformation>(name_, this));
  }
  if (selectors_->count()) entries_.set(formatsKey, selectors_);
  // This link leads to the node itself, not to its parent. The dictionary around it is not a node,
  // so forEachChild() doesn't visit it as a child.
  HashedList linkOnly;
  linkOnly.set(parentKey, make<QWCascadingTreeLink>(Ref<Node>(this)));
  entries_.set(emptyKey, make<NSMutableDictionary>(std::move(linkOnly)));
}
