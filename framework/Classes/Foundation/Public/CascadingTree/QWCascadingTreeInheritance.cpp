#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInheritance.h"

#include <algorithm>

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"

using Node = QWCascadingTreeDictionary;

static constexpr int deepest = 200;  // objects that wait for each other

bool isInside(const Node& node, const Node& other) {
  auto n = &node;
  while (n && n != &other) n = n->around;
  return n;
}

// ---- the pass

bool QWCascadingTreeInheritance::postInitAfterLoading(Node& node) {
  if (!node.inheritance.isAhead || node.inheritance.isVisited) return true;
  node.inheritance.isVisited = node.inheritance.isVisiting = true;
  ++depth_;
  bool isWhole = makeAllInherits(node);
  // All children take over what they inherit before anybody looks into one of them: a path leads to all that it holds.
  node.eachChild([&](Node& child, const Object&) { isWhole &= makeAllInherits(child); });
  node.eachChild([&](Node& child, const Object&) { isWhole &= postInitAfterLoading(child); });
  --depth_;
  node.inheritance.isVisiting = false;
  return isWhole;
}

// ---- finding objects

QWCascadingTreeInheritance::Found QWCascadingTreeInheritance::find(Key path, Node& node) {
  auto normal =
      QWCascadingTreeItemFormat::mayBeNormalized(path) ? QWCascadingTreeItemFormat::normalizeFormat(path) : String();
  bool isWhole = true;
  for (auto around = &node; around; around = around->around) {
    auto found = valueAtPath(path, *around);
    isWhole &= found.isWhole;
    if ((!found.object || found.object.root() == &node) && normal) found = valueAtPath(normal, *around);
    isWhole &= found.isWhole;
    if (found.object && found.object.root() != &node) return {found.object, isWhole};
    if (around != &node && around->inheritance.isTakingOver) isWhole = false;  // it may come to have one
  }
  return {{}, isWhole};
}

QWCascadingTreeInheritance::Found QWCascadingTreeInheritance::valueAtPath(Key path, Node& start) {
  Found found{&start};
  while (!path.starts_with('@')) {
    auto node = Node::in(found.object);
    if (!node) break;
    if (node != &start && node->inheritance.isAhead && node->ownValue(QWCascadingTreeInherits)) {
      auto completed = completedOnTheWay(*node);
      found.isWhole &= completed.isWhole;
      node = Node::in(completed.object);
    }
    auto dot = path.find('.');
    found.object = node->ownValue(path.substr(0, dot));
    if (auto next = Node::in(found.object)) found.isWhole &= takeOverRivalsAround(*next);
    if (dot == path.npos) return found;
    path = path.substr(dot + 1);
  }
  return {{}, found.isWhole};
}

// A path needs all that the objects on its way hold. One that can't take over everything yet, since the path starts
// somewhere in that, waits for its turn; until then a copy with what there is stands in for it.
QWCascadingTreeInheritance::Found QWCascadingTreeInheritance::completedOnTheWay(Node& node) {
  if (node.inheritance.isTakingOver) return {&node, false};
  if (auto known = standIns_.find(&node); known != standIns_.end()) return {known->second.copy};
  auto standIn = standInFor(node);
  if (!standIn.isWhole) return standIn;
  return {&node, makeAllInherits(node)};
}
QWCascadingTreeInheritance::Found QWCascadingTreeInheritance::standInFor(Node& node) {
  if (auto known = standIns_.find(&node); known != standIns_.end()) return {known->second.copy};
  if (!growth_.takes(&node)) return {&node, false};
  auto copy = node.deepCleanCopy();
  standIns_[&node] = {&node, copy};
  copy->around = node.around;
  node.inheritance.isTakingOver = true;
  ++trying_;
  bool isWhole = makeAllInherits(*copy);
  --trying_;
  node.inheritance.isTakingOver = false;
  return {copy, isWhole};
}

// ---- taking over

// Everything that the target doesn't hold itself, level by level.
static void applyHierarchically(const Node& source, Node& target) {
  target.hasNames |= source.hasNames;
  for (auto& [key, value, hash] : source.ownEntries()) {
    auto own = target.ownEntries().find(key, hash);
    if (!own)
      target.ownEntries().set(key, target.copyForChild(value), hash);
    else if (isPlain(value) || isPlain(own->value))
      continue;
    else if (auto from = Node::in(value), to = Node::in(own->value); from && to)
      applyHierarchically(*from, *to);
  }
}

static bool holdsObjects(const Array& list) { return list->count() && Node::in(list->firstObject()); }

// Position by position; the longer list's end stays.
static Object mergedLists(const Array& source, const Array& own, Node& target) {
  auto merged = own->objects();
  for (size_t i = 0; i < source->count(); ++i) {
    if (i == merged.size())
      merged.push_back(as<NSArray>(target.copyForChild(arrayOf(source[i])))->firstObject());
    else if (auto from = Node::in(source[i]), to = Node::in(merged[i]); from && to)
      applyHierarchically(*from, *to);
  }
  return make<NSMutableArray>(std::move(merged));
}

// One entry of a source. Lists of objects are merged, and an inherited list of plain values replaces the node's own.
static void takeOver(const HashedList::Entry& entry, Node& node) {
  auto& [key, value, hash] = entry;
  auto own = node.ownEntries().find(key, hash);
  if (!own) return node.ownEntries().set(key, node.copyForChild(value), hash);
  if (isPlain(value) || isPlain(own->value)) return;
  if (auto from = as<NSArray>(value), to = as<NSArray>(own->value); from && to)
    node.ownEntries().set(
        key, holdsObjects(from) || holdsObjects(to) ? mergedLists(from, to, node) : node.copyForChild(from), hash);
  else if (auto from = Node::in(value), to = Node::in(own->value); from && to)
    applyHierarchically(*from, *to);
}

// ---- inheriting

struct QWCascadingTreeInheritance::TakingOver {
  explicit TakingOver(Node& node, TakingOver*& innermost) : node(node), innermost(innermost), outer(innermost) {
    node.inheritance.isTakingOver = true;
    for (auto& entry : node.ownEntries())
      eachNodeIn(entry.value, entry.key, [&](Node& object, const Object&) {
        if (object.inheritance.isAhead) rivals.set(entry.key, {}, entry.hash);
      });
    innermost = this;
  }
  ~TakingOver() {
    innermost = outer;
    node.inheritance.isTakingOver = false;
  }

  Node& node;
  std::vector<Ref<Node>> sources;
  HashedList rivals;  // the keys of its own objects that have to take over something themselves
  TakingOver*& innermost;
  TakingOver* outer;
};

bool QWCascadingTreeInheritance::makeAllInherits(Node& node) {
  if (!node.inheritance.isAhead || node.inheritance.isTakingOver) return true;
  auto names = as<NSArray>(node.ownValue(QWCascadingTreeInherits));
  if (!names) return true;
  bool isWhole = true;
  {
    TakingOver now(node, innermost_);
    for (auto& name : names) {
      auto found = sourceNamed(name, node);
      isWhole &= found.isWhole;
      Ref<Node> source = Node::in(found.object);
      if (!source) continue;
      if (isInside(*source, node)) source = source->deepCleanCopy();  // it would change while it is taken over
      now.sources.push_back(source);
      if (source->hasNames) node.markNames();
      for (auto& entry : source->ownEntries())
        if (!now.rivals.find(entry.key, entry.hash)) takeOver(entry, node);
    }
    while (now.rivals.count()) isWhole &= takeOverRival(now, now.rivals.begin()->key);
  }
  node.ownEntries().remove(node.ownEntries().find(std::string_view(QWCascadingTreeInherits)));
  return isWhole;
}

// What the node's own objects inherit comes before what the sources have in their places.
bool QWCascadingTreeInheritance::takeOverRival(TakingOver& work, const Object& rival) {
  auto key = rival;
  work.rivals.remove(work.rivals.find(key));
  std::vector<HashedList::Entry> entries;
  for (auto& source : work.sources)
    if (auto entry = source->ownEntries().find(key)) entries.push_back(*entry);
  if (entries.empty()) return true;  // its turn comes
  bool isWhole = true;
  auto value = work.node.ownValue(textOf(key));
  eachNodeIn(value, key, [&](Node& object, const Object&) { isWhole &= postInitAfterLoading(object); });
  for (auto& entry : entries) takeOver(entry, work.node);
  return isWhole;
}
// Whoever looks at an object finds it with what the one around it takes over for it.
bool QWCascadingTreeInheritance::takeOverRivalsAround(const Node& node) {
  for (auto work = innermost_; work; work = work->outer)
    if (node.around == &work->node)
      for (auto& rival : work->rivals)
        if (work->node.ownValue(textOf(rival.key)).root() == &node) return takeOverRival(*work, rival.key);
  return true;
}

QWCascadingTreeInheritance::Found QWCascadingTreeInheritance::sourceNamed(const Object& name, Node& node) {
  auto complain = [&](const char* complaint, bool isWhole) {
    if (!trying_) NSLog(complaint, name);
    return Found{{}, isWhole};
  };
  auto found = find(textOf(name), node);
  auto source = Node::in(found.object);
  if (!source)
    return complain("QWCascadingTree Inheritance - Could Not find object with keypath : '%@'", found.isWhole);
  // What the node lies in, and what is being put together right now, would come to contain itself.
  auto wouldHoldItself = [&] {
    return isInside(node, *source) || source->inheritance.isVisiting || source->inheritance.isTakingOver;
  };
  if (trying_ && !wouldHoldItself() && source->inheritance.isAhead && !source->inheritance.isVisited) {
    found = standInFor(*source);
    source = Node::in(found.object);
  }
  if (wouldHoldItself() || depth_ > deepest)
    return complain("QWCascadingTree Inheritance - '%@' leads back to the object that inherits it", false);
  found.isWhole &= postInitAfterLoading(*source);
  if (!growth_.takes(found.object))
    return complain("QWCascadingTree Inheritance - with '%@' the tree would grow beyond any use", false);
  return found;
}
