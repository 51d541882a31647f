// Rewrites entries of a tree while it is loaded, so that files can be written more shortly.
#pragma once
#include "platform/Runtime/Values.h"

class QWCascadingTreeTransformer : public NSObject {
  OBJECT(QWCascadingTreeTransformer, NSObject)
  // Both get the key of a node, the node, and the key and the value of one of its entries.
  using Predicate = std::function<bool(Key, NSMutableDictionary&, Key, const Object&)>;
  using Transformer = std::function<void(Key, NSMutableDictionary&, Key, const Object&)>;

  PROPERTY(Predicate, predicate, setPredicate)
  PROPERTY(Transformer, transformer, setTransformer)  // may change the node in any way, but not those around it

  bool accepts(Key nodeKey, NSMutableDictionary& node, Key key, const Object& value) const {
    return predicate_(nodeKey, node, key, value);
  }
  void transform(Key nodeKey, NSMutableDictionary& node, Key key, const Object& value) const {
    if (accepts(nodeKey, node, key, value)) transformer_(nodeKey, node, key, value);
  }
};
