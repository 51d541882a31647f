// Refers to the parent of a node without owning it, as the value of an entry.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWCascadingTreeLink : public NSObject {
  OBJECT(QWCascadingTreeLink, NSObject)
  void init(const MutableDictionary& parent) { parent_ = parent; }
  MutableDictionary parent() const { return parent_; }

 private:
  Weak<NSMutableDictionary> parent_;
};
