// A node as trees make them.
//
// While files are loaded it holds just what they say. Its internal entries, and the way from the nodes in it to itself,
// are made when somebody first looks into it: most of a large file is never looked at.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeSelectors.h"

class QWCascadingTreeDictionary : public NSMutableDictionary {
  OBJECT(QWCascadingTreeDictionary, NSMutableDictionary)
  using Node = QWCascadingTreeDictionary;

  QWCascadingTreeDictionary() { waits_ = true; }
  void init() override {}
  static Node* in(const Object& value) { return is<Node>(value) ? static_cast<Node*>(value.root()) : nullptr; }

  Ref<Node> parent() const;
  // The child whose selector fits the object, or names the property, in this node or else in the nearest one around;
  // nothing when none does.
  MutableDictionary nearestForObjectPropertyName(const Object& object, const String& propertyName) const;
  void setFormat(const Ref<QWCascadingTreeItemFormat>& format);
  // Sets an entry. An object in it gets this node as its parent.
  Object putCopy(const Object& value, const Object& key);
  Object mutableCopy() const override;

  // ---- while files are loaded

  void startLoading();   // leaves only what the files say and the program added
  void finishLoading();  // of the root: from now on whoever looks sees finished nodes

  // What the files say, to be read and changed.
  HashedList& ownEntries() { return entries_; }
  const HashedList& ownEntries() const { return entries_; }
  Object ownValue(Key key) const;
  bool hasObjectAround(Key key) const;  // under that key in any node around
  std::vector<HashedList::Entry> snapshot() const;
  // Visits the nodes in entries, with their keys, and those in lists, without one. The entries must stay meanwhile.
  template <class Visit>
  void eachChild(Visit visit) const;

  // The value with nodes in place of all dictionaries in it.
  static Object madeOfNodes(const Object& value);
  Ref<Node> deepCleanCopy() const;           // without internal entries
  Object copyForChild(const Object& value);  // the value itself, or a copy that lies in this node when it holds objects

  Node* around = nullptr;  // the parent
  struct Inheritance {
    bool isAhead = false;  // it, or something in it, may have to take over what others hold
    bool isVisited = false, isVisiting = false, isTakingOver = false;
  } inheritance;

 protected:
  void fill() override;

 private:
  void comeToLieIn(const Ref<QWCascadingTreeSelectors>& selectors, const Object& key);
  void addInternalEntries();

  bool isFinished_ = false;
  Object name_;                           // the key that it stands under
  Ref<QWCascadingTreeSelectors> around_;  // the parent's
  Ref<QWCascadingTreeSelectors> selectors_;
};

// Most values hold nothing. They can be told without a call.
inline bool isPlain(const Object& value) {
  auto type = &typeid(*value.root());
  return type == &typeid(NSString) || type == &typeid(NSNumber);
}

template <class Visit>
void QWCascadingTreeDictionary::eachChild(Visit visit) const {
  for (auto& [key, value, hash] : entries_) {
    if (isPlain(value)) continue;
    if (auto node = in(value))
      visit(*node, key);
    else if (is<NSArray>(value))
      for (auto& element : static_cast<NSArray&>(*value.root()))
        if (auto node = in(element)) visit(*node, Object());
  }
}
