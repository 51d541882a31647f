#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInjections.h"

#include <algorithm>

using Node = QWCascadingTreeDictionary;

static constexpr size_t deepest = 100;  // objects put into each other

void QWCascadingTreeInjections::makeAllInjectionsAfterLoading(Node& node) {
  auto sources = makeAllInjections(node);
  for (auto& [child, key] : node.children()) {
    if (textOf(key) == variables) continue;
    auto source = sources.find(child.get());
    if (source != sources.end()) around_.push_back(source->second);
    makeAllInjectionsAfterLoading(*child);
    if (source != sources.end()) around_.pop_back();
  }
}

QWCascadingTreeInjections::Sources QWCascadingTreeInjections::makeAllInjections(Node& node) {
  Sources sources;
  auto& entries = node.ownEntries();
  for (auto& [key, value, hash] : node.snapshot()) {
    if (!is<NSString>(value) || textOf(key).starts_with('@')) continue;
    auto found = inheritance_.findObjectInHierarchy(textOf(value), node);
    if (!found) continue;
    auto source = Node::in(found);
    if (source && leadsBack(*source, node)) {
      NSLog("QWCascadingTree Injection - '%@' stays a text under '%@': it leads back to itself", value, key);
      continue;
    }
    if (source) inheritance_.postInitAfterLoading(*source);
    auto copy = node.copyForChild(found);
    entries.set(key, copy);
    if (source) sources[Node::in(copy)] = source;
  }
  return sources;
}

bool QWCascadingTreeInjections::leadsBack(Node& source, Node& node) const {
  return isInside(node, source) || around_.size() == deepest ||
         std::find(around_.begin(), around_.end(), &source) != around_.end();
}
