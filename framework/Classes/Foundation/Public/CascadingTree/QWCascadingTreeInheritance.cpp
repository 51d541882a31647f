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
  bool isComplete = inheritEntries(node);
  // All children inherit their entries before the objects inside them are completed, because a path may lead through
  // any child. However, a child that another one inherits from is completed at once, with all objects inside it.
  node.forEachChild([&](Node& child, const Object&) { isComplete &= inheritEntries(child); });
  node.forEachChild([&](Node& child, const Object&) { isComplete &= completeRecursively(child); });
  --depth_;
  node.inheritance.isVisiting = false;
  return isComplete;
}

// ---- finding objects

QWCascadingTreeInheritance::SearchResult QWCascadingTreeInheritance::findInHierarchy(Key path, Node& node) {
  auto normalizedPath =
      QWCascadingTreeItemFormat::mayNeedNormalizing(path) ? QWCascadingTreeItemFormat::normalizeFormat(path) : String();
  bool isComplete = true;
  for (auto ancestor = &node; ancestor; ancestor = ancestor->loadingParent) {
    auto found = valueAtPath(path, *ancestor);
    isComplete &= found.isComplete;
    if ((!found.object || found.object.root() == &node) && normalizedPath)
      found = valueAtPath(normalizedPath, *ancestor);
    isComplete &= found.isComplete;
    if (found.object && found.object.root() != &node) return {found.object, isComplete};
    if (ancestor != &node && ancestor->inheritance.isInheriting)
      isComplete = false;  // this ancestor may still inherit an object with this path
  }
  return {{}, isComplete};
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
// leads through a temporary copy, which has the entries that are available by now. An object that is inheriting entries
// at this moment is used as it is.
QWCascadingTreeInheritance::SearchResult QWCascadingTreeInheritance::completeNodeForPath(Node& node) {
  if (node.inheritance.isInheriting) return {&node, false};
  if (auto cached = temporaryCopies_.find(&node); cached != temporaryCopies_.end()) return {cached->second.copy};
  auto temporaryCopy = temporaryCopyOf(node);
  if (!temporaryCopy.isComplete) return temporaryCopy;
  return {&node, inheritEntries(node)};
}
QWCascadingTreeInheritance::SearchResult QWCascadingTreeInheritance::temporaryCopyOf(Node& node) {
  if (auto cached = temporaryCopies_.find(&node); cached != temporaryCopies_.end()) return {cached->second.copy};
  if (!nodeBudget_.reserveCopy(&node)) return {&node, false};
  auto copy = node.deepCleanCopy();
  temporaryCopies_[&node] = {&node, copy};
  copy->loadingParent = node.loadingParent;
  node.inheritance.isInheriting = true;
  ++trialDepth_;
  bool isComplete = inheritEntries(*copy);
  --trialDepth_;
  node.inheritance.isInheriting = false;
  return {copy, isComplete};
}

// ---- copying entries

// Adds the entries of `source` that `target` doesn't have. Objects that both have are merged in the same way.
static void applyHierarchically(const Node& source, Node& target) {
  target.hasReferences |= source.hasReferences;
  for (auto& [key, value, hash] : source.storedEntries()) {
    auto existing = target.storedEntries().find(key, hash);
    if (!existing)
      target.storedEntries().set(key, target.copyForChild(value), hash);
    else if (isStringOrNumber(value) || isStringOrNumber(existing->value))
      continue;
    else if (auto from = Node::nodeFrom(value), to = Node::nodeFrom(existing->value); from && to)
      applyHierarchically(*from, *to);
  }
}

static bool startsWithObject(const Array& list) { return list->count() && Node::nodeFrom(list->firstObject()); }

// Merges the objects at the same positions of both lists. The rest of the longer list is kept.
static Object mergeLists(const Array& source, const Array& existing, Node& target) {
  auto merged = existing->objects();
  for (size_t i = 0; i < source->count(); ++i) {
    if (i == merged.size())
      merged.push_back(as<NSArray>(target.copyForChild(arrayOf(source[i])))->firstObject());
    else if (auto from = Node::nodeFrom(source[i]), to = Node::nodeFrom(merged[i]); from && to)
      applyHierarchically(*from, *to);
  }
  return make<NSMutableArray>(std::move(merged));
}

// Copies an entry of a source to the node, which keeps its own value if it has one. Objects are merged. Lists are
// merged if one of them starts with an object, otherwise the inherited list replaces the node's own.
static void inheritEntry(const HashedList::Entry& entry, Node& node) {
  auto& [key, value, hash] = entry;
  auto existing = node.storedEntries().find(key, hash);
  if (!existing) return node.storedEntries().set(key, node.copyForChild(value), hash);
  if (isStringOrNumber(value) || isStringOrNumber(existing->value)) return;
  if (auto from = as<NSArray>(value), to = as<NSArray>(existing->value); from && to)
    node.storedEntries().set(
        key, startsWithObject(from) || startsWithObject(to) ? mergeLists(from, to, node) : node.copyForChild(from),
        hash);
  else if (auto from = Node::nodeFrom(value), to = Node::nodeFrom(existing->value); from && to)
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
  HashedList conflictingKeys;  // keys of the node's objects that may have to inherit entries themselves
  InheritanceStep*& currentStep;
  InheritanceStep* outerStep;
};

bool QWCascadingTreeInheritance::inheritEntries(Node& node) {
  if (!node.inheritance.isPending || node.inheritance.isInheriting) return true;
  auto names = as<NSArray>(node.storedValue(QWCascadingTreeInherits));
  if (!names) return true;
  bool isComplete = true;
  {
    InheritanceStep step(node, currentStep_);
    for (auto& name : names) {
      auto found = findInheritedNode(name, node);
      isComplete &= found.isComplete;
      Ref<Node> source = Node::nodeFrom(found.object);
      if (!source) continue;
      // The source is part of the node, so it would change while its entries are copied.
      if (isSameOrInside(*source, node)) source = source->deepCleanCopy();
      step.sources.push_back(source);
      if (source->hasReferences) node.markReferences();
      for (auto& entry : source->storedEntries())
        if (!step.conflictingKeys.find(entry.key, entry.hash)) inheritEntry(entry, node);
    }
    while (step.conflictingKeys.count())
      isComplete &= completeConflictingObject(step, step.conflictingKeys.begin()->key);
  }
  node.storedEntries().remove(node.storedEntries().find(std::string_view(QWCascadingTreeInherits)));
  return isComplete;
}

// Called if the node has an object under a key that its sources may have, too. Completes the node's object first, and
// then adds the entries of the sources' objects. So the entries that the node's object inherits itself take precedence.
bool QWCascadingTreeInheritance::completeConflictingObject(InheritanceStep& step, const Object& conflictingKey) {
  auto key = conflictingKey;
  step.conflictingKeys.remove(step.conflictingKeys.find(key));
  std::vector<HashedList::Entry> entries;
  for (auto& source : step.sources)
    if (auto entry = source->storedEntries().find(key)) entries.push_back(*entry);
  if (entries.empty()) return true;  // no source has this key, so the object is completed later
  bool isComplete = true;
  auto value = step.node.storedValue(textOf(key));
  forEachNodeIn(value, key, [&](Node& object, const Object&) { isComplete &= completeRecursively(object); });
  for (auto& entry : entries) inheritEntry(entry, step.node);
  return isComplete;
}
// Called when a path reaches `node`. If the object that contains `node` is still copying entries, `node` may not have
// its inherited entries yet, so it is completed first.
bool QWCascadingTreeInheritance::completeIfConflicting(const Node& node) {
  for (auto step = currentStep_; step; step = step->outerStep)
    if (node.loadingParent == &step->node)
      for (auto& conflict : step->conflictingKeys)
        if (step->node.storedValue(textOf(conflict.key)).root() == &node)
          return completeConflictingObject(*step, conflict.key);
  return true;
}

QWCascadingTreeInheritance::SearchResult QWCascadingTreeInheritance::findInheritedNode(const Object& name, Node& node) {
  auto logFailure = [&](const char* complaint, bool isComplete) {
    if (!trialDepth_) NSLog(complaint, name);
    return SearchResult{{}, isComplete};
  };
  auto found = findInHierarchy(textOf(name), node);
  auto source = Node::nodeFrom(found.object);
  if (!source)
    return logFailure("QWCascadingTree Inheritance - Could Not find object with keypath : '%@'", found.isComplete);
  // A source that contains the node, or that is still being completed, would end up containing itself.
  auto wouldContainItself = [&] {
    return isSameOrInside(node, *source) || source->inheritance.isVisiting || source->inheritance.isInheriting;
  };
  if (trialDepth_ && !wouldContainItself() && source->inheritance.isPending && !source->inheritance.isVisited) {
    found = temporaryCopyOf(*source);
    source = Node::nodeFrom(found.object);
  }
  if (wouldContainItself() || depth_ > maxDepth)
    return logFailure("QWCascadingTree Inheritance - '%@' leads back to the object that inherits it", false);
  found.isComplete &= completeRecursively(*source);
  if (!nodeBudget_.reserveCopy(found.object))
    return logFailure("QWCascadingTree Inheritance - '%@' is not inherited: the tree would have too many nodes", false);
  return found;
}
