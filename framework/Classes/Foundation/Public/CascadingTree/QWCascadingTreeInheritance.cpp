#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInheritance.h"

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"

using Node = QWCascadingTreeDictionary;

static constexpr int deepest = 200;  // objects that wait for each other

bool isInside(const Node& node, const Node& other) {
  auto n = &node;
  while (n && n != &other) n = n->around;
  return n;
}

size_t countOf(const Node& node) {
  size_t count = 1;
  node.eachChild([&](Node& child, const Object&) { count += countOf(child); });
  return count;
}

// ---- the pass

void QWCascadingTreeInheritance::postInitAfterLoading(Node& node) {
  if (!node.inheritance.isAhead || node.inheritance.isVisited) return;
  node.inheritance.isVisited = node.inheritance.isVisiting = true;
  ++depth_;
  makeAllInherits(node);
  // All children take over what they inherit before anybody looks into one of them: a path leads to all that it holds.
  node.eachChild([&](Node& child, const Object&) { makeAllInherits(child); });
  node.eachChild([&](Node& child, const Object&) { postInitAfterLoading(child); });
  --depth_;
  node.inheritance.isVisiting = false;
}

// ---- finding objects

Object QWCascadingTreeInheritance::findObjectInHierarchy(Key path, Node& node) {
  auto normal =
      QWCascadingTreeItemFormat::mayBeNormalized(path) ? QWCascadingTreeItemFormat::normalizeFormat(path) : String();
  for (auto around = &node; around; around = around->around) {
    auto found = valueAtPath(path, *around);
    if ((!found || found.root() == &node) && normal) found = valueAtPath(normal, *around);
    if (found && found.root() != &node) return found;
    isShort_ |= around != &node && around->inheritance.isTakingOver;  // it may come to have one
  }
  return {};
}

bool QWCascadingTreeInheritance::leadsNowhere(const Object& path) {
  return strangers_.about(path, [&](const Object& path) {
    auto text = textOf(path);
    auto first = text.substr(0, text.find('.'));
    return !keys_.count(std::hash<std::string_view>()(first)) && !QWCascadingTreeItemFormat::mayBeNormalized(text);
  });
}

Object QWCascadingTreeInheritance::valueAtPath(Key path, Node& start) {
  for (auto node = &start; !path.starts_with('@');) {
    auto dot = path.find('.');
    auto value = node->ownValue(path.substr(0, dot));
    if (dot == path.npos) return value;
    node = Node::in(value);
    if (!node) break;
    if (node->inheritance.isAhead && node->ownValue(QWCascadingTreeInherits)) node = &completedOnTheWay(*node);
    path = path.substr(dot + 1);
  }
  return {};
}

// A path needs all that the objects on its way hold. One that can't take over everything yet, since the path starts
// somewhere in that, waits for its turn; until then a copy with what there is stands in for it.
Node& QWCascadingTreeInheritance::completedOnTheWay(Node& node) {
  if (node.inheritance.isTakingOver) {
    isShort_ = true;
    return node;
  }
  if (auto known = standIns_.find(&node); known != standIns_.end()) return *known->second.copy.get();
  bool wasShort = std::exchange(isShort_, false);
  auto& copy = standInFor(node);
  bool isWhole = !isShort_;
  isShort_ |= wasShort;
  if (!isWhole) return copy;
  makeAllInherits(node);
  return node;
}
Node& QWCascadingTreeInheritance::standInFor(Node& node) {
  auto [known, isNew] = standIns_.try_emplace(&node);
  if (!isNew) return *known->second.copy.get();
  auto copy = node.deepCleanCopy();
  known->second = {&node, copy};
  copy->around = node.around;
  takenOver_ += countOf(node);
  node.inheritance.isTakingOver = true;
  ++trying_;
  makeAllInherits(*copy);
  --trying_;
  node.inheritance.isTakingOver = false;
  return *copy.get();
}

// ---- taking over

// Everything that the target doesn't hold itself, level by level.
static void applyHierarchically(const Node& source, Node& target) {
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

// The same, but for the node's own lists: those of objects are merged, and an inherited list of plain values replaces
// them.
static void inherit(const Node& source, Node& target) {
  for (auto& entry : source.ownEntries()) {
    if (isPlain(entry.value) || !is<NSArray>(entry.value)) continue;
    auto from = as<NSArray>(entry.value), to = as<NSArray>(target.ownValue(textOf(entry.key)));
    if (to)
      target.ownEntries().set(entry.key, holdsObjects(from) || holdsObjects(to) ? mergedLists(from, to, target)
                                                                                : target.copyForChild(from));
  }
  applyHierarchically(source, target);
}

// ---- inheriting

void QWCascadingTreeInheritance::makeAllInherits(Node& node) {
  if (!node.inheritance.isAhead || node.inheritance.isTakingOver) return;
  auto names = as<NSArray>(node.ownValue(QWCascadingTreeInherits));
  if (!names) return;
  node.inheritance.isTakingOver = true;
  for (auto& name : names)
    if (Ref<Node> source = sourceNamed(name, node)) {
      if (isInside(*source, node)) source = source->deepCleanCopy();  // it would change while it is taken over
      completeRivals(*source, node);
      inherit(*source, node);
    }
  node.inheritance.isTakingOver = false;
  node.ownEntries().remove(node.ownEntries().find(std::string_view(QWCascadingTreeInherits)));
}

Node* QWCascadingTreeInheritance::sourceNamed(const Object& name, Node& node) {
  auto complain = [&](const char* complaint) {
    if (!trying_) NSLog(complaint, name);
    return nullptr;
  };
  auto source = Node::in(findObjectInHierarchy(textOf(name), node));
  if (!source) return complain("QWCascadingTree Inheritance - Could Not find object with keypath : '%@'");
  // What the node lies in, and what is being put together right now, would come to contain itself.
  auto wouldHoldItself = [&] {
    return isInside(node, *source) || source->inheritance.isVisiting || source->inheritance.isTakingOver;
  };
  if (trying_ && !wouldHoldItself() && source->inheritance.isAhead && !source->inheritance.isVisited)
    source = &standInFor(*source);
  takenOver_ += source->inheritance.isAhead ? countOf(*source) : 1;  // most sources take over nothing themselves
  if (wouldHoldItself() || depth_ > deepest || takenOver_ > most_) {
    isShort_ = true;
    return complain("QWCascadingTree Inheritance - '%@' leads back to the object that inherits it");
  }
  postInitAfterLoading(*source);
  return source;
}

// What the node's own objects inherit comes before what the source has in their places.
void QWCascadingTreeInheritance::completeRivals(const Node& source, Node& node) {
  std::vector<Ref<Node>> rivals;
  auto add = [&](const Object& value) {
    if (auto object = Node::in(value); object && object->inheritance.isAhead) rivals.emplace_back(object);
  };
  for (auto& [key, value, hash] : node.ownEntries()) {
    if (isPlain(value) || !source.ownEntries().find(key, hash)) continue;
    add(value);
    if (auto list = as<NSArray>(value)) std::for_each(list->begin(), list->end(), add);
  }
  if (rivals.empty()) return;
  for (auto& [key, value, hash] : source.ownEntries())  // they may inherit from that
    if (!node.ownEntries().find(key, hash)) node.ownEntries().set(key, node.copyForChild(value), hash);
  for (auto& rival : rivals) postInitAfterLoading(*rival);
}
