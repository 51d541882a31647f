#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInjections.h"

#include <algorithm>

using Node = QWCascadingTreeDictionary;

static constexpr size_t deepest = 100;      // objects put into each other
static constexpr size_t mostLevels = 1000;  // that a tree gets by that; files have 500 at most

static size_t levelsIn(const Node& node) {
  size_t below = 0;
  node.eachChild([&](Node& child, const Object&) { below = std::max(below, levelsIn(child)); });
  return below + 1;
}
static bool wouldBeTooDeep(const Object& source, const Node& node) {
  size_t levels = 0, around = 0;
  eachNodeIn(source, {}, [&](Node& object, const Object&) { levels = std::max(levels, levelsIn(object)); });
  for (auto n = &node; n; n = n->around) ++around;
  return around + levels > mostLevels;
}

void QWCascadingTreeInjections::makeAllInjectionsAfterLoading(Node& node) {
  if (!node.hasNames) return;
  makeAllInjections(node);
  node.eachChild([&](Node& child, const Object& key) {
    if (textOf(key) == variables) return;
    auto source = sources_.find(&child);
    bool wasPutIn = source != sources_.end();
    if (wasPutIn) around_.push_back(source->second);
    makeAllInjectionsAfterLoading(child);
    if (wasPutIn) around_.pop_back();
  });
}

// What an object is called stands for nothing else: the label "title" in a style that has a "title".
static bool mayStandForAnother(Key key) { return !key.starts_with('@') && key != "name"; }

void QWCascadingTreeInjections::makeAllInjections(Node& node) {
  std::vector<HashedList::Entry> candidates;
  for (auto& entry : node.ownEntries())
    if (is<NSString>(entry.value) && variants_.mayName(entry.value) && mayStandForAnother(textOf(entry.key)))
      candidates.push_back(entry);
  for (auto& entry : candidates) inject(entry, node);
}

void QWCascadingTreeInjections::inject(const HashedList::Entry& entry, Node& node) {
  auto found = inheritance_.findObjectInHierarchy(textOf(entry.value), node);
  if (!found) return;
  if (!growth_.isSpent() && leadsBack(found, node))
    return NSLog("QWCascadingTree Injection - '%@' stays a text under '%@': it leads back to itself", entry.value,
                 entry.key);
  if (!growth_.takes(found))
    return NSLog("QWCascadingTree Injection - '%@' stays a text under '%@': the tree would grow beyond any use",
                 entry.value, entry.key);
  auto copy = node.copyForChild(found);
  node.ownEntries().set(entry.key, copy);
  eachNodeIn(copy, entry.key, [&](Node& object, const Object&) { sources_[&object] = found; });
}

bool QWCascadingTreeInjections::leadsBack(const Object& source, const Node& node) const {
  auto liesIn = [&](const Object& object) { return Node::in(object) && isInside(node, *Node::in(object)); };
  auto list = as<NSArray>(source);
  return liesIn(source) || (list && std::any_of(list->begin(), list->end(), liesIn)) || around_.size() == deepest ||
         wouldBeTooDeep(source, node) || std::find(around_.begin(), around_.end(), source) != around_.end();
}
