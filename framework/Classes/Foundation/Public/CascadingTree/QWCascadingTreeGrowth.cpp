#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeGrowth.h"

using Node = QWCascadingTreeDictionary;

// Subtracts the number of nodes from `left`, and stops at 0.
static void subtractNodes(const Node& node, size_t& left) {
  if (left) --left;
  node.forEachChild([&](Node& child, const Object&) {
    if (left) subtractNodes(child, left);
  });
}

bool QWCascadingTreeNodeBudget::reserveCopy(const Object& value) {
  auto left = remainingNodes_;
  forEachNodeIn(value, {}, [&](Node& node, const Object&) { subtractNodes(node, left); });
  remainingNodes_ = left;  // 0 if it wasn't enough, so that later calls fail without counting everything again
  return left;
}
