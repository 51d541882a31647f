// Functions for the nodes of a cascading tree. Nodes are dictionaries that know their parent.
//
// A lookup that finds nothing in a node continues in its parent, up to the root. The functions also accept a dictionary
// that belongs to no tree and treat it as a root.
#pragma once
#include "platform/Runtime/Values/Values.h"

class QWCascadingTreeItemFormat;

// ---- keywords

inline constexpr char QWCascadingTreeInherits[] = "@inherits";
inline constexpr char QWCascadingTreeImport[] = "@import";
inline constexpr char QWCascadingTreeDevice[] = "@device";
inline constexpr char QWCascadingTreeOSVersion[] = "@ios";

// Internal entries, which a tree adds to its nodes. Their keys start with QWCascadingTreePrefix.
inline constexpr char QWCascadingTreePrefix[] = "QWCascadingTree";
inline constexpr char QWCascadingTreeParent[] = "QWCascadingTreeParent";    // weak reference to the parent
inline constexpr char QWCascadingTreeFormats[] = "QWCascadingTreeFormats";  // selectors by class or property name
inline constexpr char QWCascadingTreeEmpty[] = "QWCascadingTreeEmpty";      // empty node for lookups that find nothing
inline constexpr char QWCascadingTreeNode[] = "QWCascadingTreeNode";  // "name" and "address" of the node, for logs

// Collects the keywords, such as "@inherits", which aren't values of a node. A class adds its own to those of its
// superclass.
inline constexpr Open<void(Class&, NSMutableSet&)> updateReservedKeyWords{"updateReservedKeyWords:"};
bool isReservedKeyWord(Key key);

// ---- a node

MutableDictionary parentDictionary(const MutableDictionary& node);
bool isEmpty(const MutableDictionary& node);  // ignores internal entries
inline bool containsObjectForKey(const MutableDictionary& node, Key key) { return bool(node->objectForKey(key)); }
Object copyWithoutInternalEntries(const Object& value);  // also removes them from nested lists and dictionaries
String path(const MutableDictionary& node);              // names of its ancestors and its own name: "MyView/button"

// ---- lookups

// Finds the entry whose selector matches the object or names the property, in the node or its nearest ancestor that has
// one. If there is none, returns an empty node, or `node` itself if it belongs to no tree.
MutableDictionary dictionaryForObjectPropertyName(const MutableDictionary& node, const Object& object,
                                                  const String& propertyName);
// Finds the entry with the name of the class or of its nearest superclass, in the node or its nearest ancestor that has
// one. Selectors with conditions are ignored.
MutableDictionary dictionaryForClass(const MutableDictionary& node, Class& c);
Object dictionaryForKey(const MutableDictionary& node, Key key);

// Sets an entry and registers its key as a selector, so that lookups find it.
void setDictionaryForKey(const MutableDictionary& node, const Object& dictionary, const String& key);
void setFormat(const MutableDictionary& node, const Ref<QWCascadingTreeItemFormat>& format);
