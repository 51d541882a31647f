// A node as trees make them.
//
// While files are loaded it holds just what they say. Its internal entries, and the way from the nodes in it to itself,
// are made when somebody first looks into it: most of a large file is never looked at. From then on no load changes it,
// but for the root: the next one works on copies.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeSelectors.h"

class QWCascadingTreeDictionary : public NSMutableDictionary {
  OBJECT(QWCascadingTreeDictionary, NSMutableDictionary)
  using Node = QWCascadingTreeDictionary;

  QWCascadingTreeDictionary() { needsLoading_ = true; }
  void init() override {}
  static Node* nodeFrom(const Object& value) { return is<Node>(value) ? static_cast<Node*>(value.root()) : nullptr; }

  Ref<Node> parent() const;
  // The child whose selector fits the object, or names the property, in this node or else in the nearest one around;
  // nothing when none does.
  MutableDictionary nearestForObjectPropertyName(const Object& object, const String& propertyName) const;
  void setFormat(const Ref<QWCascadingTreeItemFormat>& format);
  // Sets an entry. Objects in it get this node as their parent.
  Object setCopyForKey(const Object& value, const Object& key);
  Object mutableCopy() const override;

  // ---- while files are loaded

  static Ref<Node> copyForLoading(const NSDictionary& root);  // a copy, to which the next file is added
  // From now on whoever looks sees finished nodes, and those that lie in the former root look up here.
  void finishLoading(const Node* former);

  // What the files say, to be read and changed.
  HashedList& ownEntries() { return entries_; }
  const HashedList& ownEntries() const { return entries_; }
  Object ownValue(Key key) const;
  bool hasObjectInAncestors(Key key) const;  // under that key in any node around
  std::vector<HashedList::Entry> snapshot() const;
  // Visits the nodes in entries, with their keys, and those in lists, without one. The entries must stay meanwhile.
  template <class Visit>
  void forEachChild(Visit visit) const;

  Ref<Node> deepCleanCopy() const;  // without internal entries
  // The value itself, or a copy that lies in this node when it holds objects. Dictionaries become nodes.
  Object copyForChild(const Object& value);
  void convertForeignValues();  // what a transformer has put into it becomes nodes of its own

  Node* loadingParent = nullptr;  // the parent, until the load is over
  // Open keys will become others. Settled ones won't, and All of them neither in the nodes in it, at whatever depth.
  enum KeyState : uint8_t { Unknown, Unresolved, Resolved, AllResolved } keyState = Unknown;
  bool hasReferences = false;  // a text in it, at whatever depth, may name something else
  void markReferences() {
    for (auto node = this; node && !node->hasReferences; node = node->loadingParent) node->hasReferences = true;
  }
  struct Inheritance {
    bool isPending : 1 = false;  // it, or something in it, may have to take over what others hold
    bool isVisited : 1 = false, isVisiting : 1 = false, isInheriting : 1 = false;
  } inheritance;

 protected:
  void loadEntries() override;

 private:
  template <class Entries>
  static Ref<Node> cleanCopyOf(const Entries& entries);
  static Ref<Node> cleanCopy(const NSDictionary& dictionary);
  bool belongsToThisNode(const Object& value) const;
  void finishInParent(const Ref<QWCascadingTreeSelectors>& selectors, const Object& key);
  void addInternalEntries();

  bool isFinished_ = false;
  Object name_;                                    // the key that it stands under
  Ref<QWCascadingTreeSelectors> parentSelectors_;  // the parent's, through which a finished node finds it
  Ref<QWCascadingTreeSelectors> selectors_;
};

static_assert(sizeof(QWCascadingTreeDictionary) <= 128, "large files make thousands: each has two lines of the cache");

// Most values hold nothing. They can be told without a call.
inline bool isStringOrNumber(const Object& value) {
  auto type = &typeid(*value.root());
  return type == &typeid(NSString) || type == &typeid(NSNumber);
}

// Visits the nodes in a value: itself, or those in a list, which stand under no key.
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
