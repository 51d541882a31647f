/*
 * Measures an empty box that claims the whole offered length in its stack's direction, and
 * registers its short names at program start.
 */
#include "framework/Classes/Layout/QWLayoutFlexibleSpace.h"

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

IMPLEMENT(QWLayoutFlexibleSpace)

CGSize QWLayoutFlexibleSpace::measure(CGSize constraint) {
  // A constraint of 200 by 50 gives 200 by 1 before the limits apply.
  if (container() && container()->stacksHorizontally()) return withinLimits({constraint.width, 1});
  if (container() && container()->stacksVertically()) return withinLimits({1, constraint.height});
  // Outside a stack the previous result stays, which is zero after clearing.
  return lastPreferedSize();
}

static bool registerAliases() {
  for (auto alias : {"FlexibleSpace", "Flexible"}) QWCascadingTree::registerAliasForKey("QWLayoutFlexibleSpace", alias);
  return true;
}
[[maybe_unused]] static const bool registered = registerAliases();
