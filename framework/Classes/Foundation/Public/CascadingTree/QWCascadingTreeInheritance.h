// The second pass over what files hold: objects take over what others hold and they don't.
#pragma once
#include <unordered_map>
#include <unordered_set>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeDictionary.h"
#include "framework/Classes/Foundation/Public/CascadingTree/Remembered.h"

class QWCascadingTreeInheritance {
 public:
  using Node = QWCascadingTreeDictionary;

  // Takes the hashes of all keys that there are, and the number of nodes that are new.
  QWCascadingTreeInheritance(const std::unordered_set<size_t>& keys, size_t newNodes)
      : keys_(keys), most_(1000 + 100 * newNodes) {}
  void postInitAfterLoading(Node& node);

  // The value at a key path in the node, or else in the next one around it that has one. Only objects are gone through.
  Object findObjectInHierarchy(Key path, Node& node);
  bool leadsNowhere(const Object& path);  // from any node; told without a search

  // So many nodes may be taken over, and put into others, in all: far more than files of that size have a use for.
  size_t most() const { return most_; }

 private:
  Object valueAtPath(Key path, Node& node);
  Node& completedOnTheWay(Node& node);
  Node& standInFor(Node& node);
  void makeAllInherits(Node& node);
  void completeRivals(const Node& source, Node& node);
  Node* sourceNamed(const Object& name, Node& node);

  const std::unordered_set<size_t>& keys_;
  Remembered<bool> strangers_;

  const size_t most_;
  size_t takenOver_ = 0;
  int depth_ = 0;  // objects that wait for each other

  // Copies of objects that can't be completed yet. One of each has to do: copies of copies would never come to an end.
  struct StandIn {
    Ref<Node> original, copy;
  };
  std::unordered_map<const Node*, StandIn> standIns_;
  int trying_ = 0;        // a copy is being completed: complaints come later, from the object itself
  bool isShort_ = false;  // something was missing that may still come
};

size_t countOf(const QWCascadingTreeDictionary& node);                                         // with all nodes in it
bool isInside(const QWCascadingTreeDictionary& node, const QWCascadingTreeDictionary& other);  // or the same
