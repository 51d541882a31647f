// The last pass over what files hold: texts that name another value are replaced by it.
#pragma once
#include <unordered_map>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInheritance.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeVariants.h"

class QWCascadingTreeInjections {
 public:
  using Node = QWCascadingTreeDictionary;
  static constexpr char variables[] = "@vars";  // of an object graph; they hold ids of objects, which stay ids

  QWCascadingTreeInjections(QWCascadingTreeVariants& variants, QWCascadingTreeInheritance& inheritance,
                            QWCascadingTreeGrowth& growth)
      : variants_(variants), inheritance_(inheritance), growth_(growth) {}
  void makeAllInjectionsAfterLoading(Node& node);

 private:
  void makeAllInjections(Node& node);
  void replaceReference(const HashedList::Entry& entry, Node& node);
  bool wouldContainItself(const Object& source, const Node& node) const;

  QWCascadingTreeVariants& variants_;
  QWCascadingTreeInheritance& inheritance_;
  QWCascadingTreeGrowth& growth_;
  std::unordered_map<const Node*, Object>
      originals_;                           // what the nodes that were put in are copies of, or lie in one of
  std::vector<Object> enclosingOriginals_;  // the sources of what the present node lies in
};
