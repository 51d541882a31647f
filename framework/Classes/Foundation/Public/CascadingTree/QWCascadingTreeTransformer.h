// Rewrites entries of a tree while it is loaded, so that files can be written more shortly.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWCascadingTreeTransformer : public NSObject {
  OBJECT(QWCascadingTreeTransformer, NSObject)
  // Both get the key of a node, the node, and the key and the value of one of its entries.
  using Predicate = std::function<bool(Key, NSMutableDictionary&, Key, const Object&)>;
  using Transformer = std::function<void(Key, NSMutableDictionary&, Key, const Object&)>;

  // Could it accept an entry with that key, whatever its value? It is told whether objects stand under the key
  // somewhere in the tree, and asked once, so that most entries are passed by. Without this it is offered all of them.
  using KeyTest = std::function<bool(Key, bool hasObjects)>;

  PROPERTY(KeyTest, keyTest, setKeyTest)
  PROPERTY(Predicate, predicate, setPredicate)
  PROPERTY(Transformer, transformer, setTransformer)  // may change the node in any way, but not those around it

  bool mayAccept(Key key, bool hasObjects) const { return !keyTest_ || keyTest_(key, hasObjects); }
  bool accepts(Key nodeKey, NSMutableDictionary& node, Key key, const Object& value) const {
    return predicate_(nodeKey, node, key, value);
  }
  void transform(Key nodeKey, NSMutableDictionary& node, Key key, const Object& value) const {
    if (accepts(nodeKey, node, key, value)) transformer_(nodeKey, node, key, value);
  }
};
