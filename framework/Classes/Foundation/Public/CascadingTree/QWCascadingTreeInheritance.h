// Copies inherited entries: each object gets the entries of the objects that its "@inherits" names.
//
//   "A" : { "x" : 1 },  "B" : { "@inherits" : ["A"] }
//
// An object is completed before others copy its entries, wherever it is in the file. Three cases need special care.
//
// Conflicts: B and A both have an object "o", and the one in B inherits entries itself. These take precedence over A's.
//   "A" : { "o" : { "x" : 1 } },  "P" : { "x" : 2 },  "B" : { "@inherits" : ["A"], "o" : { "@inherits" : ["P"] } }
// B copies everything else from A first. Its "o" is completed when a path leads to it, or at the end.
//
// Paths: a path may lead through an object that inherits the next object of the path.
//   "B" : { "@inherits" : ["C.c"] },  "C" : { "@inherits" : ["D"] },  "D" : { "c" : { "x" : 1 } }
// C is completed before the path continues.
//
// Temporary copies: an object on a path may inherit something that isn't available yet.
//   "A" : { "@inherits" : ["x.y", "B"], "x" : { "@inherits" : ["n"], "y" : { "p" : 1 } } },  "B" : { "n" : { } }
// x needs "n", which A gets from B, but only after "x.y". So the path leads through a temporary copy of x with the
// entries that are available by now, and x itself is completed later. Each object on a path is first tried as a
// temporary copy. If the copy can be completed, the object itself is completed at once and used instead.
#pragma once
#include <unordered_map>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeNodeBudget.h"

class QWCascadingTreeInheritance {
 public:
  using Node = QWCascadingTreeDictionary;

  explicit QWCascadingTreeInheritance(QWCascadingTreeNodeBudget& nodeBudget) : nodeBudget_(nodeBudget) {}

  // Completes the node and all objects in it. Returns false if something that they inherit may still change.
  bool completeRecursively(Node& node);

  // Returns the value at a key path in the node, or in its nearest ancestor that has one. The path can only lead
  // through objects. The node itself is never returned.
  Object findObjectInHierarchy(Key path, Node& node) { return findInHierarchy(path, node).object; }

 private:
  struct SearchResult {
    Object object;
    bool isComplete = true;  // false if the object may still get more entries, or if another object may still be found
  };
  SearchResult findInHierarchy(Key path, Node& node);
  SearchResult valueAtPath(Key path, Node& node);
  SearchResult completeNodeForPath(Node& node);
  SearchResult temporaryCopyOf(Node& node);
  SearchResult findInheritedNode(const Object& name, Node& node);

  // The state of an object while it copies the entries of its sources.
  struct InheritanceStep;
  bool inheritEntries(Node& node);
  bool completeConflictingObject(InheritanceStep& step, const Object& key);
  bool completeIfConflicting(const Node& node);

  QWCascadingTreeNodeBudget& nodeBudget_;
  int depth_ = 0;  // number of objects that wait for each other to be completed
  InheritanceStep* currentStep_ = nullptr;

  // The temporary copies (see the start of this file) by their originals. If a search reaches the same object again, it
  // uses the existing copy instead of making another one.
  struct TemporaryCopy {
    Ref<Node> original, copy;
  };
  std::unordered_map<const Node*, TemporaryCopy> temporaryCopies_;
  int trialDepth_ = 0;  // greater than 0 while a temporary copy is completed. Errors are logged later, when the
                        // original is completed.
};

bool isSameOrInside(const QWCascadingTreeDictionary& node, const QWCascadingTreeDictionary& other);
