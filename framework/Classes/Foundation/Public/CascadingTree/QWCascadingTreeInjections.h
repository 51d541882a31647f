// The last pass over what files hold: texts that name another value are replaced by it.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInheritance.h"

class QWCascadingTreeInjections {
 public:
  using Node = QWCascadingTreeDictionary;
  static constexpr char variables[] = "@vars";  // of an object graph; they hold ids of objects, which stay ids

  explicit QWCascadingTreeInjections(QWCascadingTreeInheritance& inheritance) : inheritance_(inheritance) {}
  void makeAllInjectionsAfterLoading(Node& node);

 private:
  using Sources = std::unordered_map<Node*, Node*>;  // by the copies that were put in
  Sources makeAllInjections(Node& node);
  bool leadsBack(Node& source, Node& node) const;

  QWCascadingTreeInheritance& inheritance_;
  std::vector<Node*> around_;  // the sources of what the present node lies in
};
