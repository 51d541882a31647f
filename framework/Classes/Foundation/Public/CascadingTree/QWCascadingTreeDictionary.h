// A node of a cascading tree.
//
// While files are loaded, a node has only the entries from the files. Its internal entries and its children's links to
// it are created at the first lookup, because most nodes of a large file are never used. A later load works on copies
// of the nodes, so that lookups aren't disturbed.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeSelectors.h"

class QWCascadingTreeDictionary : public NSMutableDictionary {
  OBJECT(QWCascadingTreeDictionary, NSMutableDictionary)
  using Node = QWCascadingTreeDictionary;

  QWCascadingTreeDictionary() { needsLoading_ = true; }
  void init() override {}
  static Node* nodeFrom(const Object& value) { return is<Node>(value) ? static_cast<Node*>(value.root()) : nullptr; }

  Ref<Node> parent() const;
  // Finds the child whose selector matches the object or names the property, in this node or its nearest ancestor that
  // has one. Returns null if there is none.
  MutableDictionary nearestForObjectPropertyName(const Object& object, const String& propertyName) const;
  void setFormat(const Ref<QWCascadingTreeItemFormat>& format);
  // Sets an entry to a copy of `value`, and returns the copy. Objects in it get this node as their parent.
  Object setCopyForKey(const Object& value, const Object& key);
  Object mutableCopy() const override;

  // ---- while files are loaded

  static Ref<Node> copyForLoading(const NSDictionary& root);  // a copy, to which the next file is added
  // Ends loading: the node can be used for lookups. Nodes inside the previous root continue their lookups here.
  void finishLoading(const Node* former);

  // The entries from the files. Reading them doesn't create the internal entries.
  HashedList& storedEntries() { return entries_; }
  const HashedList& storedEntries() const { return entries_; }
  Object storedValue(Key key) const;
  bool hasObjectInAncestors(Key key) const;  // whether an ancestor has an object under `key`
  std::vector<HashedList::Entry> copyOfEntries() const;
  // Calls `visit` for each node in the entries, with its key. Nodes in lists are passed without a key. `visit` must not
  // change the entries.
  template <class Visit>
  void forEachChild(Visit visit) const;

  Ref<Node> deepCleanCopy() const;  // without internal entries
  // Returns a copy of `value` for an entry of this node: its dictionaries become nodes. A value that can't contain
  // dictionaries is returned as it is.
  Object copyForChild(const Object& value);
  void adoptAddedDictionaries();  // turns dictionaries that a transformer has added into nodes

  Node* loadingParent = nullptr;  // the parent while files are loaded
  // Unresolved: some keys have yet to be replaced, such as aliases and groups. AllResolved: neither this node nor a
  // node in it, at any depth, has such keys.
  enum KeyState : uint8_t { Unknown, Unresolved, Resolved, AllResolved } keyState = Unknown;
  bool hasReferences = false;  // a string in it, at any depth, may name an object
  void markReferences() {
    for (auto node = this; node && !node->hasReferences; node = node->loadingParent) node->hasReferences = true;
  }
  struct Inheritance {
    bool isPending : 1 = false;  // it, or a node in it, may still have to inherit entries
    bool isVisited : 1 = false, isVisiting : 1 = false, isInheriting : 1 = false;
  } inheritance;

 protected:
  void loadEntries() override;

 private:
  template <class Entries>
  static Ref<Node> copyWithoutInternalEntries(const Entries& entries);
  static Ref<Node> copyNodeWithoutInternalEntries(const NSDictionary& dictionary);
  bool belongsToThisNode(const Object& value) const;
  void linkToParent(const Ref<QWCascadingTreeSelectors>& selectors, const Object& key);
  void addInternalEntries();

  bool isFinished_ = false;
  Object name_;                                    // the key under which the parent has it
  Ref<QWCascadingTreeSelectors> parentSelectors_;  // the parent's selectors, which lead to the parent
  Ref<QWCascadingTreeSelectors> selectors_;
};

static_assert(sizeof(QWCascadingTreeDictionary) <= 128, "large files make thousands: each has two lines of the cache");

// Recognizes the most common values, which contain no nodes, without a function call.
inline bool isStringOrNumber(const Object& value) {
  auto type = &typeid(*value.root());
  return type == &typeid(NSString) || type == &typeid(NSNumber);
}

// Calls `visit` with `value` if it is a node, or with each node in it if it is a list. Nodes in a list are passed
// without a key.
template <class Visit>
void forEachNodeIn(const Object& value, const Object& key, Visit visit) {
  using Node = QWCascadingTreeDictionary;
  if (isStringOrNumber(value)) return;
  if (auto node = Node::nodeFrom(value))
    visit(*node, key);
  else if (is<NSArray>(value))
    for (auto& element : static_cast<NSArray&>(*value.root()))
      if (auto node = Node::nodeFrom(element)) visit(*node, Object());
}
template <class Visit>
void QWCascadingTreeDictionary::forEachChild(Visit visit) const {
  for (auto& [key, value, hash] : entries_) forEachNodeIn(value, key, visit);
}
