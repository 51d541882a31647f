// The last pass over loaded files: strings that name another value are replaced by a copy of it.
#pragma once
#include <unordered_map>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInheritance.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeVariants.h"

class QWCascadingTreeInjections {
 public:
  using Node = QWCascadingTreeDictionary;
  static constexpr char variables[] = "@vars";  // variables of an object graph, whose strings are never replaced

  QWCascadingTreeInjections(QWCascadingTreeKeyResolver& variants, QWCascadingTreeInheritance& inheritance,
                            QWCascadingTreeNodeBudget& growth)
      : keyResolver_(variants), inheritance_(inheritance), nodeBudget_(growth) {}
  void replaceReferencesRecursively(Node& node);

 private:
  void replaceReferences(Node& node);
  void replaceReferenceWithCopy(const HashedList::Entry& entry, Node& node);
  bool wouldContainItself(const Object& source, const Node& node) const;

  QWCascadingTreeKeyResolver& keyResolver_;
  QWCascadingTreeInheritance& inheritance_;
  QWCascadingTreeNodeBudget& nodeBudget_;
  std::unordered_map<const Node*, Object> originals_;  // the value that each inserted node was copied from
  std::vector<Object> enclosingOriginals_;             // the originals of all inserted nodes around the current one
};
