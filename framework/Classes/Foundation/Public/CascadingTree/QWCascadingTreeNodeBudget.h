// Limits how many nodes are copied while a tree is loaded. Groups, inheritance, references and variables can cause
// copies of copies, so a small file could otherwise fill the memory. Real files stay far below the limit.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeDictionary.h"

class QWCascadingTreeNodeBudget {
 public:
  void addNodesOfFile(size_t nodesInFile) { remainingNodes_ += 5 * nodesInFile; }
  // Counts a copy of `value`, with all nodes in it, towards the limit. Returns false if the limit is reached, and the
  // copy must not be made.
  bool reserveCopy(const Object& value);
  bool isExhausted() const { return !remainingNodes_; }  // whether the limit was reached

 private:
  size_t remainingNodes_ = 20'000;
};
