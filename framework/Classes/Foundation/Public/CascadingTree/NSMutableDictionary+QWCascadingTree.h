// Nodes of cascading trees: dictionaries that have a parent, and are found for an object or a class.
//
// A lookup that starts at a node goes on in its parent, and so on up to the root. A dictionary made outside a tree can
// be asked as well; it has no parent.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWCascadingTreeItemFormat;

// ---- key words

inline constexpr char QWCascadingTreeInherits[] = "@inherits";
inline constexpr char QWCascadingTreeImport[] = "@import";
inline constexpr char QWCascadingTreeDevice[] = "@device";
inline constexpr char QWCascadingTreeOSVersion[] = "@ios";

// Entries that a tree keeps in its nodes for itself. Their keys begin with the prefix.
inline constexpr char QWCascadingTreePrefix[] = "QWCascadingTree";
inline constexpr char QWCascadingTreeParent[] = "QWCascadingTreeParent";    // a reference that doesn't own the parent
inline constexpr char QWCascadingTreeFormats[] = "QWCascadingTreeFormats";  // lists of selectors by class or name
inline constexpr char QWCascadingTreeEmpty[] = "QWCascadingTreeEmpty";      // what lookups without a result answer
inline constexpr char QWCascadingTreeNode[] = "QWCascadingTreeNode";        // the "name" and the "address" of the node

// Keys that are no values of a node. A class adds its own to those of its superclass.
inline constexpr Open<void(Class&, NSMutableSet&)> updateReservedKeyWords{"updateReservedKeyWords:"};
bool isReservedKeyWord(Key key);

// ---- a node

MutableDictionary parentDictionary(const MutableDictionary& node);
bool isEmpty(const MutableDictionary& node);  // nothing but internal entries
inline bool containsObjectForKey(const MutableDictionary& node, Key key) { return bool(node->objectForKey(key)); }
Object copyWithoutInternalEntries(const Object& value);  // of the lists and dictionaries in it, too
String path(const MutableDictionary& node);              // the names of the node and of those around it: MyView/button

// ---- lookups

// The node whose selector fits the object, or names the property. Never nothing: an empty node when none fits.
MutableDictionary dictionaryForObjectPropertyName(const MutableDictionary& node, const Object& object,
                                                  const String& propertyName);
// The node under the name of the class, or else of a superclass. Conditions don't count.
MutableDictionary dictionaryForClass(const MutableDictionary& node, Class& c);
Object dictionaryForKey(const MutableDictionary& node, Key key);

// Sets an entry that lookups find.
void setDictionaryForKey(const MutableDictionary& node, const Object& dictionary, const String& key);
void setFormat(const MutableDictionary& node, const Ref<QWCascadingTreeItemFormat>& format);
