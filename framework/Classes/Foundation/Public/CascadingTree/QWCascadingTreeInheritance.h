// The second pass over what files hold: objects take over what others hold and they don't.
//
//   "A" : { "x" : 1 },  "B" : { "@inherits" : ["A"] }
//
// A source is completed before its entries are copied, wherever it stands. Three cases make that less than simple.
//
// Rivals: what an object in B inherits itself comes before what A has in its place.
//   "A" : { "o" : { "x" : 1 } },  "P" : { "x" : 2 },  "B" : { "@inherits" : ["A"], "o" : { "@inherits" : ["P"] } }
// B takes over all else from A first. Its "o" waits until somebody looks for it, or until the others are done.
//
// Ways: a path may lead through an object that gets the next step from its own source.
//   "B" : { "@inherits" : ["C.c"] },  "C" : { "@inherits" : ["D"] },  "D" : { "c" : { "x" : 1 } }
// C is completed on the way.
//
// Stand-ins: an object on the way may need what its heir is yet to get.
//   "A" : { "@inherits" : ["x.y", "B"], "x" : { "@inherits" : ["n"], "y" : { "p" : 1 } } },  "B" : { "n" : { } }
// The "n" for x comes into A with B, and only after x.y. So a copy of x with what can be had by now stands in for it,
// and x itself is completed later. To know which case it is, the copy is tried first: what isn't whole has leaned on
// something that was still under way.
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
  Object findObjectInHierarchy(Key path, Node& node) { return findInHierarchy(path, node).object; }

 private:
  struct SearchResult {
    Object object;
    bool isComplete = true;  // false when it may still get more, or when something may still come
  };
  SearchResult findInHierarchy(Key path, Node& node);
  SearchResult valueAtPath(Key path, Node& node);
  SearchResult completeObjectOnPath(Node& node);
  SearchResult temporaryCopyOf(Node& node);
  SearchResult findSource(const Object& name, Node& node);

  // An object takes over the entries of its sources one by one, since its own objects may inherit from each other.
  struct InheritanceStep;
  bool makeAllInherits(Node& node);
  bool resolveConflict(InheritanceStep& work, const Object& key);
  bool resolveConflictOf(const Node& node);

  QWCascadingTreeGrowth& growth_;
  int depth_ = 0;  // objects that wait for each other
  InheritanceStep* currentStep_ = nullptr;

  // Copies of objects that can't be completed yet. One of each has to do: copies of copies would never come to an end.
  struct TemporaryCopy {
    Ref<Node> original, copy;
  };
  std::unordered_map<const Node*, TemporaryCopy> temporaryCopies_;
  int trialDepth_ = 0;  // a copy is being completed: complaints come later, from the object itself
};

bool isSameOrInside(const QWCascadingTreeDictionary& node, const QWCascadingTreeDictionary& other);  // or the same
