// A node as trees make them.
//
// The objects at the top of a file are its sections. A section stays text until somebody looks into it; then it is made
// ready, with everything below it. What it takes from other sections comes from fresh copies of their texts: it becomes
// the same whoever looks first.
#pragma once
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeItemFormat.h"
#include "platform/Foundation/NSData.h"

class QWCascadingTreeSelectors;

class QWCascadingTreeDictionary : public NSMutableDictionary {
  OBJECT(QWCascadingTreeDictionary, NSMutableDictionary)
  using Node = QWCascadingTreeDictionary;
  using Entry = HashedList::Entry;

  void init() override {}
  void init(const Data& text, NSRange section);
  static Node* in(const Object& value) { return is<Node>(value) ? static_cast<Node*>(value.root()) : nullptr; }
  // The value with nodes in place of all dictionaries in it.
  static Object madeOfNodes(const Object& value);

  // A section waits until somebody looks into it. Whatever hands out a node opens it first, on any thread; the root
  // opens with all its sections.
  void open();

  Ref<Node> parent() const;
  // The child whose selector fits the object, or names the property; nothing when none does.
  MutableDictionary childForObjectPropertyName(const Object& object, const String& propertyName) const;
  // The same, or else in the nearest node around.
  MutableDictionary nearestForObjectPropertyName(const Object& object, const String& propertyName) const;
  void setFormat(const Ref<QWCascadingTreeItemFormat>& format);
  // Both for a dictionary that was made outside a tree.
  static MutableDictionary childOutsideTree(const MutableDictionary& node, const Object& object,
                                            const String& propertyName);
  static void setFormatOutsideTree(const MutableDictionary& node, const Ref<QWCascadingTreeItemFormat>& format);
  // Sets an entry. An object in it gets this node as its parent.
  Object putCopy(const Object& value, const Object& key);
  Object mutableCopy() const override;

  // ---- while a tree is made ready

  // Settles the node with everything below it. Sections that are still text wait.
  void makeReady();
  bool isText() const { return text_ && !isRead_; }
  void readText();
  bool isLoaded() const { return state_ != AsInFile; }
  bool mayMention(Key key) const;  // false when it is a text without that key

  // What the files hold: the entries without the internal ones, to be read and changed.
  HashedList& ownEntries();
  std::vector<Entry> snapshot();
  Object ownValue(Key key) const;
  // The objects in entries, with their keys, and those in lists, without a key. Texts aren't among them.
  struct Child {
    Ref<Node> node;
    Object key;
  };
  std::vector<Child> children();

  Ref<Node> deepCleanCopy();
  Ref<Node> copyAsInFile();  // a section's text is read again; what the program has changed doesn't count
  Object copyForChild(const Object& value);  // the value itself, or a copy that lies in this node when it holds objects
  Node* around = nullptr;                    // the parent, while there is no link to it

  // Settles a section that waits, and shows the internal entries of the node and of all below it.
  void complete();

 private:
  enum State : uint8_t { AsInFile, Waiting, Ready };
  std::string_view letters() const;
  void linkTo(const Weak<Node>& parent, const Object& name);
  void showInternalEntries();

  State state_ = AsInFile;
  std::atomic<bool> isOpen_{false};
  bool showsInternalEntries_ = false;
  bool isRead_ = false;
  Data text_;
  NSRange section_{};
  Weak<Node> parent_;
  Object name_;  // the key that it stands under
  Ref<QWCascadingTreeSelectors> formats_;
};
