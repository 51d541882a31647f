// The first passes over what files hold settle the keys: aliases, variants for devices and system versions, groups of
// selectors, and what the registered transformers rewrite.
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
  // Takes note of what a node holds. While a file is read, each node is entered after those in it: most are settled
  // then, and no step of the pass has to change them.
  void enter(Node& node);
  void initAfterLoading(Node& node);
  void makeAllTransformRecursively(Node& root);

  bool hasImports() const { return hasImports_; }  // some node that was entered
  bool mayName(const Object& text);                // something in the tree, from any node; told without a search

 private:
  struct Facts {
    bool isSettled = false, inherits = false, hasObjects = false;
  };
  Facts& factsAbout(const HashedList::Entry& entry);
  bool isSettled(const HashedList::Entry& entry);
  using Entries = std::vector<HashedList::Entry>;
  Entries unsettled(const Node& node);

  const Object& aliasOf(const Object& text);
  void makeAllAliases(Node& node, const Entries& open);
  void makeAllPlatformSpecific(Node& node, const Entries& open);
  void makeAllOSVersionSpecific(Node& node, const Entries& open);
  void separateGroup(const HashedList::Entry& group, Node& node, HashedList& separated);
  void separateGroups(Node& node, const Entries& open);
  bool mayBeWanted(const HashedList::Entry& entry);
  bool isWanted(Node& node, Key nodeKey);
  bool makeAllTransform(Node& node, Key nodeKey);
  void transformWithin(Node& node, Key nodeKey, bool isChanged);
  void noteNames(Node& node);
  void noteNamesWithin(Node& node);

  enum Variant : uint8_t { No, Unfit, Fit };
  Variant isForDevice(const Object& key);
  template <class Settle>
  void merge(const Object& value, Node& node, Settle settle);

  const Dictionary aliases_;
  RoughNames aliasNames_;
  const Array transformers_;
  QWCascadingTreeGrowth& growth_;
  Remembered<Facts> facts_;  // about keys
  bool hasImports_ = false;
  Remembered<Object> knownAliases_;
  Remembered<Variant> devices_;
  std::unordered_set<size_t> keys_;  // hashes of all that there are
  Remembered<bool> names_;
  std::unordered_set<size_t> objectKeys_;  // hashes of those that objects stand under
  Remembered<bool> wantedKeys_;            // by a transformer
};
