#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInheritance.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"

using Node = QWCascadingTreeDictionary;

static constexpr int maxDepth = 200;  // of objects that wait for each other to be completed

bool isSameOrInside(const Node& node, const Node& other) {
  auto n = &node;
  while (n && n != &other) n = n->loadingParent;
  return n;
}

// ---- completing all objects

bool QWCascadingTreeInheritance::completeRecursively(Node& node) {
  if (!node.inheritance.isPending || node.inheritance.isVisited) return true;
  node.inheritance.isVisited = node.inheritance.isVisiting = true;
  ++depth_;
  bool isWhole = inheritEntries(node);
  // All children inherit their entries before the objects inside them are completed, because a path may lead through
  // any child.
  node.forEachChild([&](Node& child, const Object&) { isWhole &= inheritEntries(child); });
  node.forEachChild([&](Node& child, const Object&) { isWhole &= completeRecursively(child); });
  --depth_;
  node.inheritance.isVisiting = false;
  return isWhole;
}

// ---- finding objects

QWCascadingTreeInheritance::SearchResult QWCascadingTreeInheritance::findInHierarchy(Key path, Node& node) {
  auto normal =
      QWCascadingTreeItemFormat::mayNeedNormalizing(path) ? QWCascadingTreeItemFormat::normalizeFormat(path) : String();
  bool isWhole = true;
  for (auto around = &node; around; around = around->loadingParent) {
    auto found = valueAtPath(path, *around);
    isWhole &= found.isComplete;
    if ((!found.object || found.object.root() == &node) && normal) found = valueAtPath(normal, *around);
    isWhole &= found.isComplete;
    if (found.object && found.object.root() != &node) return {found.object, isWhole};
    if (around != &node && around->inheritance.isInheriting) isWhole = false;  // it may still inherit one
  }
  return {{}, isWhole};
}

QWCascadingTreeInheritance::SearchResult QWCascadingTreeInheritance::valueAtPath(Key path, Node& start) {
  SearchResult found{&start};
  while (!path.starts_with('@')) {
    auto node = Node::nodeFrom(found.object);
    if (!node) break;
    if (node != &start && node->inheritance.isPending && node->storedValue(QWCascadingTreeInherits)) {
      auto completed = completeNodeForPath(*node);
      found.isComplete &= completed.isComplete;
      node = Node::nodeFrom(completed.object);
    }
    auto dot = path.find('.');
    found.object = node->storedValue(path.substr(0, dot));
    if (auto next = Node::nodeFrom(found.object)) found.isComplete &= completeIfConflicting(*next);
    if (dot == path.npos) return found;
    path = path.substr(dot + 1);
  }
  return {{}, found.isComplete};
}

// A path needs all entries of the objects that it leads through. If such an object can't be completed yet, the path
// leads through a temporary copy, which has the entries that are available by now.
QWCascadingTreeInheritance::SearchResult QWCascadingTreeInheritance::completeNodeForPath(Node& node) {
  if (node.inheritance.isInheriting) return {&node, false};
  if (auto known = temporaryCopies_.find(&node); known != temporaryCopies_.end()) return {known->second.copy};
  auto standIn = temporaryCopyOf(node);
  if (!standIn.isComplete) return standIn;
  return {&node, inheritEntries(node)};
}
QWCascadingTreeInheritance::SearchResult QWCascadingTreeInheritance::temporaryCopyOf(Node& node) {
  if (auto known = temporaryCopies_.find(&node); known != temporaryCopies_.end()) return {known->second.copy};
  if (!nodeBudget_.reserveCopy(&node)) return {&node, false};
  auto copy = node.deepCleanCopy();
  temporaryCopies_[&node] = {&node, copy};
  copy->loadingParent = node.loadingParent;
  node.inheritance.isInheriting = true;
  ++trialDepth_;
  bool isWhole = inheritEntries(*copy);
  --trialDepth_;
  node.inheritance.isInheriting = false;
  return {copy, isWhole};
}

// ---- copying entries

// Copies all entries that the target doesn't have, at every level.
static void applyHierarchically(const Node& source, Node& target) {
  target.hasReferences |= source.hasReferences;
  for (auto& [key, value, hash] : source.storedEntries()) {
    auto own = target.storedEntries().find(key, hash);
    if (!own)
      target.storedEntries().set(key, target.copyForChild(value), hash);
    else if (isStringOrNumber(value) || isStringOrNumber(own->value))
      continue;
    else if (auto from = Node::nodeFrom(value), to = Node::nodeFrom(own->value); from && to)
      applyHierarchically(*from, *to);
  }
}

static bool startsWithObject(const Array& list) { return list->count() && Node::nodeFrom(list->firstObject()); }

// Merges the objects at the same positions. The rest of the longer list is kept.
static Object mergeLists(const Array& source, const Array& own, Node& target) {
  auto merged = own->objects();
  for (size_t i = 0; i < source->count(); ++i) {
    if (i == merged.size())
      merged.push_back(as<NSArray>(target.copyForChild(arrayOf(source[i])))->firstObject());
    else if (auto from = Node::nodeFrom(source[i]), to = Node::nodeFrom(merged[i]); from && to)
      applyHierarchically(*from, *to);
  }
  return make<NSMutableArray>(std::move(merged));
}

// Copies an entry of a source to the node. If both have a list, lists with objects are merged, while an inherited list
// of plain values replaces the node's own.
static void inheritEntry(const HashedList::Entry& entry, Node& node) {
  auto& [key, value, hash] = entry;
  auto own = node.storedEntries().find(key, hash);
  if (!own) return node.storedEntries().set(key, node.copyForChild(value), hash);
  if (isStringOrNumber(value) || isStringOrNumber(own->value)) return;
  if (auto from = as<NSArray>(value), to = as<NSArray>(own->value); from && to)
    node.storedEntries().set(
        key, startsWithObject(from) || startsWithObject(to) ? mergeLists(from, to, node) : node.copyForChild(from),
        hash);
  else if (auto from = Node::nodeFrom(value), to = Node::nodeFrom(own->value); from && to)
    applyHierarchically(*from, *to);
}

// ---- inheriting

struct QWCascadingTreeInheritance::InheritanceStep {
  explicit InheritanceStep(Node& node, InheritanceStep*& currentStep)
      : node(node), currentStep(currentStep), outerStep(currentStep) {
    node.inheritance.isInheriting = true;
    for (auto& entry : node.storedEntries())
      forEachNodeIn(entry.value, entry.key, [&](Node& object, const Object&) {
        if (object.inheritance.isPending) conflictingKeys.set(entry.key, {}, entry.hash);
      });
    currentStep = this;
  }
  ~InheritanceStep() {
    currentStep = outerStep;
    node.inheritance.isInheriting = false;
  }

  Node& node;
  std::vector<Ref<Node>> sources;
  HashedList conflictingKeys;  // keys of the node's own objects that may have to inherit entries themselves
  InheritanceStep*& currentStep;
  InheritanceStep* outerStep;
};

bool QWCascadingTreeInheritance::inheritEntries(Node& node) {
  if (!node.inheritance.isPending || node.inheritance.isInheriting) return true;
  auto names = as<NSArray>(node.storedValue(QWCascadingTreeInherits));
  if (!names) return true;
  bool isWhole = true;
  {
    InheritanceStep now(node, currentStep_);
    for (auto& name : names) {
      auto found = findInheritedNode(name, node);
      isWhole &= found.isComplete;
      Ref<Node> source = Node::nodeFrom(found.object);
      if (!source) continue;
      if (isSameOrInside(*source, node))
        source = source->deepCleanCopy();  // a copy, because the source would change while its entries are copied
      now.sources.push_back(source);
      if (source->hasReferences) node.markReferences();
      for (auto& entry : source->storedEntries())
        if (!now.conflictingKeys.find(entry.key, entry.hash)) inheritEntry(entry, node);
    }
    while (now.conflictingKeys.count()) isWhole &= completeConflictingObject(now, now.conflictingKeys.begin()->key);
  }
  node.storedEntries().remove(node.storedEntries().find(std::string_view(QWCascadingTreeInherits)));
  return isWhole;
}

// Completes the node's own object first, so that what it inherits itself takes precedence over the entries of the
// node's sources.
bool QWCascadingTreeInheritance::completeConflictingObject(InheritanceStep& work, const Object& rival) {
  auto key = rival;
  work.conflictingKeys.remove(work.conflictingKeys.find(key));
  std::vector<HashedList::Entry> entries;
  for (auto& source : work.sources)
    if (auto entry = source->storedEntries().find(key)) entries.push_back(*entry);
  if (entries.empty()) return true;  // no source has this key: the object is completed later
  bool isWhole = true;
  auto value = work.node.storedValue(textOf(key));
  forEachNodeIn(value, key, [&](Node& object, const Object&) { isWhole &= completeRecursively(object); });
  for (auto& entry : entries) inheritEntry(entry, work.node);
  return isWhole;
}
// If the object that contains `node` is still copying entries, completes `node` before a path leads into it.
bool QWCascadingTreeInheritance::completeIfConflicting(const Node& node) {
  for (auto work = currentStep_; work; work = work->outerStep)
    if (node.loadingParent == &work->node)
      for (auto& rival : work->conflictingKeys)
        if (work->node.storedValue(textOf(rival.key)).root() == &node)
          return completeConflictingObject(*work, rival.key);
  return true;
}

QWCascadingTreeInheritance::SearchResult QWCascadingTreeInheritance::findInheritedNode(const Object& name, Node& node) {
  auto complain = [&](const char* complaint, bool isWhole) {
    if (!trialDepth_) NSLog(complaint, name);
    return SearchResult{{}, isWhole};
  };
  auto found = findInHierarchy(textOf(name), node);
  auto source = Node::nodeFrom(found.object);
  if (!source)
    return complain("QWCascadingTree Inheritance - Could Not find object with keypath : '%@'", found.isComplete);
  // A source that contains the node, or that is being completed right now, would come to contain itself.
  auto wouldHoldItself = [&] {
    return isSameOrInside(node, *source) || source->inheritance.isVisiting || source->inheritance.isInheriting;
  };
  if (trialDepth_ && !wouldHoldItself() && source->inheritance.isPending && !source->inheritance.isVisited) {
    found = temporaryCopyOf(*source);
    source = Node::nodeFrom(found.object);
  }
  if (wouldHoldItself() || depth_ > maxDepth)
    return complain("QWCascadingTree Inheritance - '%@' leads back to the object that inherits it", false);
  found.isComplete &= completeRecursively(*source);
  if (!nodeBudget_.reserveCopy(found.object))
    return complain("QWCascadingTree Inheritance - with '%@' the tree would grow beyond any use", false);
  return found;
}
