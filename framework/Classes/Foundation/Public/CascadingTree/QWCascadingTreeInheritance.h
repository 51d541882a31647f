// The second pass over what files hold: objects take over what others hold and they don't.
#pragma once
#include <unordered_map>
#include <unordered_set>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeDictionary.h"

class QWCascadingTreeInheritance {
 public:
  using Node = QWCascadingTreeDictionary;

  explicit QWCascadingTreeInheritance(Node& present);
  void postInitAfterLoading(Node& node);

  // The value at a key path in the node, or else in the next one around it that has one. Only objects are gone through.
  // An object in another section is answered as a copy, which is kept for as long as this lasts.
  Object findObjectInHierarchy(Key path, Node& node);

 private:
  Object valueAtPath(Key path, Node& node);
  Node* reached(Node& found, const Node& from, Key key);
  void makeAllInherits(Node& node);
  void completeRivals(Node& source, Node& node);
  Node* sourceNamed(const Object& name, Node& node);

  Node& present_;  // what is being made ready: the root, or a section
  Node& root_;
  std::unordered_map<Node*, Ref<Node>> sections_;  // copies of others
  std::unordered_set<Node*> visiting_, visited_, inheriting_;
  int passing_ = 0;  // objects that a path leads through: part of them may do, whatever the whole leads to
};

bool isInside(const QWCascadingTreeDictionary& node, const QWCascadingTreeDictionary& other);  // or the same
