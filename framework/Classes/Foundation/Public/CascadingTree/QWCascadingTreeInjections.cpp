/*
 * Works from the top of the tree down. In each marked node, strings that lead to a value are first
 * exchanged for copies, and only then does the walk enter the children, so references inside a
 * fresh copy are replaced in the same pass. While the walk is inside copies, a stack holds the
 * values they came from. Together with limits on depth and node count, it keeps a value from being
 * inserted into itself without end.
 */
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInjections.h"

#include <algorithm>

using Node = QWCascadingTreeDictionary;

static constexpr size_t maxDepth = 100;       // of inserted objects inside each other
static constexpr size_t maxTreeDepth = 1000;  // of a tree after an insertion; files have 500 levels at most

static size_t depthOfTree(const Node& node) {
  size_t below = 0;
  node.forEachChild([&](Node& child, const Object&) { below = std::max(below, depthOfTree(child)); });
  return below + 1;
}
// The node itself counts as an ancestor here. At level 998, a source with 2 levels still fits
// (1000), but one with 3 levels gives 1001 and is refused.
static bool wouldBeTooDeep(const Object& source, const Node& node) {
  size_t levels = 0, ancestorCount = 0;
  forEachNodeIn(source, {}, [&](Node& object, const Object&) { levels = std::max(levels, depthOfTree(object)); });
  for (auto n = &node; n; n = n->loadingParent) ++ancestorCount;
  return ancestorCount + levels > maxTreeDepth;
}

void QWCascadingTreeInjections::replaceReferencesRecursively(Node& node) {
  // This skips the whole subtree, so a node with references needs the mark on all nodes above it
  // too.
  if (!node.hasReferences) return;
  replaceReferencesWithCopies(node);
  node.forEachChild([&](Node& child, const Object& key) {
    if (textOf(key) == variables) return;
    auto source = originals_.find(&child);
    bool isInserted = source != originals_.end();
    if (isInserted) enclosingOriginals_.push_back(source->second);
    replaceReferencesRecursively(child);
    if (isInserted) enclosingOriginals_.pop_back();
  });
}

// Keywords and names are never replaced: in "name" : "title", the string is only a label, even if there is an object
// "title".
static bool canBeReference(Key key) { return !key.starts_with('@') && key != "name"; }

void QWCascadingTreeInjections::replaceReferencesWithCopies(Node& node) {
  // Collected first, because each replacement writes to the list that this loop reads.
  std::vector<HashedList::Entry> candidates;
  for (auto& entry : node.storedEntries())
    if (is<NSString>(entry.value) && keyResolver_.mayBeReference(entry.value) && canBeReference(textOf(entry.key)))
      candidates.push_back(entry);
  for (auto& entry : candidates) replaceReferenceWithCopy(entry, node);
}

void QWCascadingTreeInjections::replaceReferenceWithCopy(const HashedList::Entry& entry, Node& node) {
  auto found = inheritance_.findObjectInHierarchy(textOf(entry.value), node);
  if (!found) return;
  if (!nodeBudget_.isExhausted() && wouldContainItself(found, node))
    return NSLog("QWCascadingTree Injection - '%@' stays a string under '%@': it leads back to itself", entry.value,
                 entry.key);
  if (!nodeBudget_.reserveCopy(found))
    return NSLog("QWCascadingTree Injection - '%@' stays a string under '%@': the tree would have too many nodes",
                 entry.value, entry.key);
  auto copy = node.copyForChild(found);
  node.storedEntries().set(entry.key, copy);
  forEachNodeIn(copy, entry.key, [&](Node& object, const Object&) { originals_[&object] = found; });
}

// Example: "c" : { "x" : "a" }, "a" : { "y" : "b" }, "b" : { "z" : "a" }. Under c, x becomes a
// copy of a, and its y a copy of b. The "a" in there isn't inside the original a, but a is among
// the enclosing originals, so the string stays.
bool QWCascadingTreeInjections::wouldContainItself(const Object& source, const Node& node) const {
  auto isInside = [&](const Object& object) {
    return Node::nodeFrom(object) && isSameOrInside(node, *Node::nodeFrom(object));
  };
  auto list = as<NSArray>(source);
  return isInside(source) || (list && std::any_of(list->begin(), list->end(), isInside)) ||
         enclosingOriginals_.size() == maxDepth || wouldBeTooDeep(source, node) ||
         std::find(enclosingOriginals_.begin(), enclosingOriginals_.end(), source) != enclosingOriginals_.end();
}
