#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeGrowth.h"

using Node = QWCascadingTreeDictionary;

// Stops counting beyond the limit.
static void count(const Node& node, size_t& left) {
  if (left) --left;
  node.eachChild([&](Node& child, const Object&) {
    if (left) count(child, left);
  });
}

bool QWCascadingTreeGrowth::takes(const Object& value) {
  auto left = room_;
  eachNodeIn(value, {}, [&](Node& node, const Object&) { count(node, left); });
  room_ = left;  // none, where it was too little: each further look would take as long as this one
  return left;
}
