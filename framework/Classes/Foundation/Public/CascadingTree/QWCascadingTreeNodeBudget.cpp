#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeNodeBudget.h"

using Node = QWCascadingTreeDictionary;

// Subtracts the number of nodes in `node`, including itself, from `remaining`. Stops counting at 0.
static void subtractNodes(const Node& node, size_t& remaining) {
  if (remaining) --remaining;
  node.forEachChild([&](Node& child, const Object&) {
    if (remaining) subtractNodes(child, remaining);
  });
}

bool QWCascadingTreeNodeBudget::reserveCopy(const Object& value) {
  auto remaining = remainingNodes_;
  forEachNodeIn(value, {}, [&](Node& node, const Object&) { subtractNodes(node, remaining); });
  remainingNodes_ = remaining;  // 0 if the limit is reached, so that later calls fail without counting everything again
  return remaining;
}
