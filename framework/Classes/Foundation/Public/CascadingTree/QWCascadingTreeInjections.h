// The last pass over loaded files: replaces each string that names another value by a copy of that value.
#pragma once
#include <unordered_map>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInheritance.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeKeyResolver.h"

class QWCascadingTreeInjections {
 public:
  using Node = QWCascadingTreeDictionary;
  // The key of an object graph's variables. Strings inside them are never replaced.
  static constexpr char variables[] = "@vars";

  QWCascadingTreeInjections(QWCascadingTreeKeyResolver& keyResolver, QWCascadingTreeInheritance& inheritance,
                            QWCascadingTreeNodeBudget& nodeBudget)
      : keyResolver_(keyResolver), inheritance_(inheritance), nodeBudget_(nodeBudget) {}
  void replaceReferencesRecursively(Node& node);

 private:
  void replaceReferencesWithCopies(Node& node);
  void replaceReferenceWithCopy(const HashedList::Entry& entry, Node& node);
  bool wouldContainItself(const Object& source, const Node& node) const;

  QWCascadingTreeKeyResolver& keyResolver_;
  QWCascadingTreeInheritance& inheritance_;
  QWCascadingTreeNodeBudget& nodeBudget_;
  std::unordered_map<const Node*, Object> originals_;  // the value that each inserted node was copied from
  std::vector<Object> enclosingOriginals_;  // the originals of the inserted nodes that contain the current node
};
