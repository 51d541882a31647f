// Resolves the keys of loaded files: aliases, variants for devices and system versions, and groups of selectors. Also
// runs the registered transformers.
#pragma once
#include <unordered_set>

#include "framework/Classes/Foundation/Public/CascadingTree/NameFilter.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeNodeBudget.h"
#include "framework/Classes/Foundation/Public/CascadingTree/StringCache.h"

class QWCascadingTreeKeyResolver {
 public:
  using Node = QWCascadingTreeDictionary;

  QWCascadingTreeKeyResolver(const Dictionary& aliases, const Array& transformers,
                             QWCascadingTreeNodeBudget& nodeBudget)
      : aliases_(aliases), transformers_(transformers), nodeBudget_(nodeBudget) {
    for (auto& alias : aliases) aliasNames_.add(textOf(alias.key));
  }
  // Records whether some keys or strings of a node must be replaced. While a file is read, each node is inspected after
  // the nodes inside it. Most nodes need no replacement, so they are skipped later.
  void inspectNode(Node& node);
  void resolveKeysRecursively(Node& node);
  void runTransformers(Node& root);

  bool hasImports() const { return hasImports_; }  // whether a node with "@import" was inspected
  bool mayBeReference(const Object& text);         // a quick test: false if `text` can't name a value of the tree

 private:
  struct KeyFacts {
    bool isResolved = false, inherits = false, hasObjects = false;
  };
  KeyFacts& factsAboutKey(const HashedList::Entry& entry);
  bool hasResolvedKey(const HashedList::Entry& entry);
  using Entries = std::vector<HashedList::Entry>;
  Entries entriesWithUnresolvedKeys(const Node& node);

  const Object& replacementForAlias(const Object& text);
  void replaceAliases(Node& node, const Entries& unresolved);
  void makeAllPlatformSpecific(Node& node, const Entries& unresolved);
  void makeAllOSVersionSpecific(Node& node, const Entries& unresolved);
  void splitSelectorGroup(const HashedList::Entry& group, Node& node, HashedList& separated);
  void splitSelectorGroups(Node& node, const Entries& unresolved);
  bool mayBeAcceptedByTransformer(const HashedList::Entry& entry);
  bool hasEntryForTransformer(Node& node, Key nodeKey);
  bool transformEntries(Node& node, Key nodeKey);
  void runTransformersRecursively(Node& node, Key nodeKey, bool isChanged);
  void markIfHasReferences(Node& node);
  void markAllWithReferences(Node& node);

  enum DeviceMatch : uint8_t { NoDeviceKey, OtherDevice, ThisDevice };
  DeviceMatch deviceMatchOf(const Object& key);
  template <class Resolve>
  void mergeVariantIntoNode(const Object& value, Node& node, Resolve resolveVariant);

  const Dictionary aliases_;
  NameFilter aliasNames_;
  const Array transformers_;
  QWCascadingTreeNodeBudget& nodeBudget_;
  StringCache<KeyFacts> keyFacts_;  // by key
  bool hasImports_ = false;
  StringCache<Object> knownAliases_;
  StringCache<DeviceMatch> deviceMatches_;
  std::unordered_set<size_t> keyHashes_;  // hashes of all keys in the tree
  StringCache<bool> possibleReferences_;
  std::unordered_set<size_t> objectKeyHashes_;  // hashes of the keys under which there is an object
  StringCache<bool> transformableKeys_;         // whether a transformer may accept a key
};
