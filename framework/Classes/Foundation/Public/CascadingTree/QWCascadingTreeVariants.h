// The first passes over loaded files replace keys. They resolve aliases, variants for devices and system versions, and
// groups of selectors, and run the registered transformers.
#pragma once
#include <unordered_set>

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeGrowth.h"
#include "framework/Classes/Foundation/Public/CascadingTree/Remembered.h"
#include "framework/Classes/Foundation/Public/CascadingTree/RoughNames.h"

class QWCascadingTreeVariants {
 public:
  using Node = QWCascadingTreeDictionary;

  QWCascadingTreeVariants(const Dictionary& aliases, const Array& transformers, QWCascadingTreeGrowth& growth)
      : aliases_(aliases), transformers_(transformers), growth_(growth) {
    for (auto& alias : aliases) aliasNames_.add(textOf(alias.key));
  }
  // Records which keys a node has, and whether they must be replaced. Nodes are inspected while a file is read, after
  // the nodes inside them. Most have no such keys, so the passes skip them.
  void inspectNode(Node& node);
  void initAfterLoading(Node& node);
  void makeAllTransformRecursively(Node& root);

  bool hasImports() const { return hasImports_; }  // a node with "@import" was inspected
  bool mayBeReference(const Object& text);         // a quick test: false if no node has such a key

 private:
  struct KeyFacts {
    bool isResolved = false, inherits = false, hasObjects = false;
  };
  KeyFacts& keyFactsOf(const HashedList::Entry& entry);
  bool hasResolvedKey(const HashedList::Entry& entry);
  using Entries = std::vector<HashedList::Entry>;
  Entries entriesWithUnresolvedKeys(const Node& node);

  const Object& aliasOf(const Object& text);
  void makeAllAliases(Node& node, const Entries& open);
  void makeAllPlatformSpecific(Node& node, const Entries& open);
  void makeAllOSVersionSpecific(Node& node, const Entries& open);
  void splitSelectorGroup(const HashedList::Entry& group, Node& node, HashedList& separated);
  void splitSelectorGroups(Node& node, const Entries& open);
  bool mayBeAcceptedByTransformer(const HashedList::Entry& entry);
  bool needsTransforming(Node& node, Key nodeKey);
  bool makeAllTransform(Node& node, Key nodeKey);
  void runTransformersRecursively(Node& node, Key nodeKey, bool isChanged);
  void findReferences(Node& node);
  void findReferencesRecursively(Node& node);

  enum DeviceMatch : uint8_t { NoDeviceKey, OtherDevice, ThisDevice };
  DeviceMatch deviceMatchOf(const Object& key);
  template <class Settle>
  void mergeVariantIntoNode(const Object& value, Node& node, Settle settle);

  const Dictionary aliases_;
  RoughNames aliasNames_;
  const Array transformers_;
  QWCascadingTreeGrowth& growth_;
  Remembered<KeyFacts> facts_;  // by key
  bool hasImports_ = false;
  Remembered<Object> knownAliases_;
  Remembered<DeviceMatch> deviceMatches_;
  std::unordered_set<size_t> keys_;  // hashes of all keys in the tree
  Remembered<bool> references_;
  std::unordered_set<size_t> objectKeys_;  // hashes of the keys whose value is an object
  Remembered<bool> transformableKeys_;     // whether a transformer may accept a key
};
