// How many more nodes a tree may get as copies of what its files hold: far more than files of that size have a use for.
// Groups, inheritance, injections and variables can ask for copies of copies, and so for any number.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeDictionary.h"

class QWCascadingTreeGrowth {
 public:
  void addNodesOfFile(size_t nodesInFile) { remainingNodes_ += 5 * nodesInFile; }
  // Is there room for a copy of the value, with all nodes in it? Then it is taken.
  bool reserveCopy(const Object& value);
  bool isExhausted() const { return !remainingNodes_; }  // since something was refused

 private:
  size_t remainingNodes_ = 20'000;
};
