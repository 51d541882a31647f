// The second pass over what files hold: objects take over what others hold and they don't.
#pragma once
#include <unordered_map>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeGrowth.h"

class QWCascadingTreeInheritance {
 public:
  using Node = QWCascadingTreeDictionary;

  explicit QWCascadingTreeInheritance(QWCascadingTreeGrowth& growth) : growth_(growth) {}

  // False when something that it has to take over may still come.
  bool postInitAfterLoading(Node& node);

  // The value at a key path in the node, or else in the next one around it that has one. Only objects are gone through.
  Object findObjectInHierarchy(Key path, Node& node) { return find(path, node).object; }

 private:
  struct Found {
    Object object;
    bool isWhole = true;  // false when it may still get more, or when something may still come
  };
  Found find(Key path, Node& node);
  Found valueAtPath(Key path, Node& node);
  Found completedOnTheWay(Node& node);
  Found standInFor(Node& node);
  Found sourceNamed(const Object& name, Node& node);

  // An object takes over the entries of its sources one by one, since its own objects may inherit from each other.
  struct TakingOver;
  bool makeAllInherits(Node& node);
  bool takeOverRival(TakingOver& work, const Object& key);
  bool takeOverRivalsAround(const Node& node);

  QWCascadingTreeGrowth& growth_;
  int depth_ = 0;  // objects that wait for each other
  TakingOver* innermost_ = nullptr;

  // Copies of objects that can't be completed yet. One of each has to do: copies of copies would never come to an end.
  struct StandIn {
    Ref<Node> original, copy;
  };
  std::unordered_map<const Node*, StandIn> standIns_;
  int trying_ = 0;  // a copy is being completed: complaints come later, from the object itself
};

bool isInside(const QWCascadingTreeDictionary& node, const QWCascadingTreeDictionary& other);  // or the same
