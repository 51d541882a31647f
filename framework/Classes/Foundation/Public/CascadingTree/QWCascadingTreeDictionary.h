// A node of a cascading tree.
//
// While files are loaded, a node has only the entries from the files. Its internal entries and its children's links to
// it are created at the first lookup, because most nodes of a large file are never used. A later load works on copies
// of the nodes, so it doesn't disturb lookups in other threads.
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
  // Ends loading, so that the node can be used for lookups. Lookups that start inside the previous root then continue
  // in this one.
  void finishLoading(const Node* previous);

  // The entries as they are stored. Unlike entries(), this doesn't create the internal entries.
  HashedList& storedEntries() { return entries_; }
  const HashedList& storedEntries() const { return entries_; }
  Object storedValue(Key key) const;
  // Returns whether an ancestor has an object under `key`. The nearest such object must not be a reference to another
  // value.
  bool hasObjectInAncestors(Key key) const;
  std::vector<HashedList::Entry> copyOfEntries() const;
  // Calls `visit` for each node in the entries, with its key. Nodes in lists are passed without a key. `visit` must not
  // change the entries.
  template <class Visit>
  void forEachChild(Visit visit) const;

  Ref<Node> deepCleanCopy() const;  // without internal entries
  // Returns a copy of `value` for an entry of this node. Its dictionaries become nodes. A value that can't contain
  // dictionaries is returned unchanged.
  Object copyForChild(const Object& value);
  void adoptAddedDictionaries();  // replaces dictionaries that a transformer has added by nodes

  Node* loadingParent = nullptr;  // the parent while files are loaded
  // Unresolved: some keys or strings have yet to be replaced, such as aliases and groups. Resolved: only nodes inside
  // this one may have such keys. AllResolved: no node inside it has any, at any depth.
  enum KeyState : uint8_t { Unknown, Unresolved, Resolved, AllResolved } keyState = Unknown;
  bool hasReferences = false;  // a string in it, at any depth, may name another value
  void markReferences() {
    for (auto node = this; node && !node->hasReferences; node = node->loadingParent) node->hasReferences = true;
  }
  struct Inheritance {
    bool isPending : 1 = false;  // this node, or a node inside it, may still have to inherit entries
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
  Object name_;                                    // the node's key in its parent
  Ref<QWCascadingTreeSelectors> parentSelectors_;  // the parent's selectors, which know the parent
  Ref<QWCascadingTreeSelectors> selectors_;
};

static_assert(sizeof(QWCascadingTreeDictionary) <= 128,
              "large files create thousands of nodes, so each must fit into two cache lines");

// Recognizes the most common values quickly. They aren't tree nodes and contain none.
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
