#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeGrowth.h"

using Node = QWCascadingTreeDictionary;

// Stops counting beyond the limit.
static void count(const Node& node, size_t& left) {
  if (left) --left;
  node.forEachChild([&](Node& child, const Object&) {
    if (left) count(child, left);
  });
}

bool QWCascadingTreeGrowth::reserveCopy(const Object& value) {
  auto left = remainingNodes_;
  forEachNodeIn(value, {}, [&](Node& node, const Object&) { count(node, left); });
  remainingNodes_ = left;  // none, where it was too little: each further look would take as long as this one
  return left;
}
