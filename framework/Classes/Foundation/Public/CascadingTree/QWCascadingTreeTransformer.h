// Rewrites entries while a tree is loaded, so that files can use shorter forms.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWCascadingTreeTransformer : public NSObject {
  OBJECT(QWCascadingTreeTransformer, NSObject)
  // The arguments are the key of a node, the node, and the key and the value of one of its entries.
  using Predicate = std::function<bool(Key, NSMutableDictionary&, Key, const Object&)>;
  using Transformer = std::function<void(Key, NSMutableDictionary&, Key, const Object&)>;

  // Returns false if the predicate would reject each entry with this key, so that these entries are skipped.
  // `hasObjects` is true if an object has this key anywhere in the tree. Without a key test, the predicate is called
  // for all entries.
  using KeyTest = std::function<bool(Key, bool hasObjects)>;

  PROPERTY(KeyTest, keyTest, setKeyTest)
  PROPERTY(Predicate, predicate, setPredicate)
  PROPERTY(Transformer, transformer, setTransformer)  // may change the node, but not its ancestors

  bool mayAccept(Key key, bool hasObjects) const { return !keyTest_ || keyTest_(key, hasObjects); }
  bool accepts(Key nodeKey, NSMutableDictionary& node, Key key, const Object& value) const {
    return predicate_(nodeKey, node, key, value);
  }
  void transform(Key nodeKey, NSMutableDictionary& node, Key key, const Object& value) const {
    if (accepts(nodeKey, node, key, value)) transformer_(nodeKey, node, key, value);
  }
};
