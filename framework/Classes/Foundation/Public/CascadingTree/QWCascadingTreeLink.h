// A weak reference to a node's parent. It can be stored as an entry of the node.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWCascadingTreeLink : public NSObject {
  OBJECT(QWCascadingTreeLink, NSObject)
  void init(const MutableDictionary& parent) { parent_ = parent; }
  MutableDictionary parent() const { return parent_; }

 private:
  Weak<NSMutableDictionary> parent_;
};
