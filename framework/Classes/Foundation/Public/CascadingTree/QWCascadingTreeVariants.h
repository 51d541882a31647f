// The first pass over what files hold settles the keys: aliases, variants for devices and system versions, groups of
// selectors, and what the registered transformers rewrite.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeDictionary.h"

namespace QWCascadingTreeVariants {
void initAfterLoading(QWCascadingTreeDictionary& node, Key nodeKey);
}
