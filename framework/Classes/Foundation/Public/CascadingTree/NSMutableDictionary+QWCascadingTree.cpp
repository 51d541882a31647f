/*
 * Implements lookups that climb from a node to its ancestors, and the entries these lookups rely
 * on. Nodes of a tree answer through QWCascadingTreeDictionary, while other dictionaries keep
 * their parent link and selectors as internal entries. Loops over ancestors go through
 * parentDictionary, which hides this difference and returns null at the root.
 */
#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeDictionary.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeLink.h"

using Node = QWCascadingTreeDictionary;

// ---- keywords

static void addReservedKeyWords(Class&, NSMutableSet& words) {
  for (auto word : {QWCascadingTreeFormats, QWCascadingTreeParent, QWCascadingTreeEmpty, QWCascadingTreeInherits,
                    QWCascadingTreeImport, QWCascadingTreeNode})
    words.addObject(word);
}
static const bool extended = NSObject::theClass().extend({updateReservedKeyWords.implementedBy<addReservedKeyWords>()});

bool isReservedKeyWord(Key key) {
  // Filled at the first call, so keywords that are registered later aren't recognized.
  static const auto& words = *[] {  // cached, because this is called for many entries of a file
    auto allWords = new auto(make<NSMutableSet>());
    updateReservedKeyWords(NSObject::theClass(), **allWords);
    return allWords;
  }();
  return words->containsObject(std::string(key));
}

// ---- a node

MutableDictionary parentDictionary(const MutableDictionary& node) {
  // A dictionary outside a tree stores a link object instead of the parent itself. Without a link
  // it counts as a root.
  if (auto treeNode = Node::nodeFrom(node)) return treeNode->parent();
  auto link = as<QWCascadingTreeLink>(node->objectForKey(QWCascadingTreeParent));
  return link ? link->parent() : MutableDictionary();
}

bool isEmpty(const MutableDictionary& node) {
  for (auto& entry : node)
    if (!textOf(entry.key).starts_with(QWCascadingTreePrefix)) return false;
  return true;
}
// Lists and dictionaries are copied at every level, while other values are shared with the
// original. The copies are plain dictionaries and don't know a parent.
Object copyWithoutInternalEntries(const Object& value) {
  if (auto list = as<NSArray>(value)) {
    auto copy = make<NSMutableArray>();
    for (auto& element : *list) copy->addObject(copyWithoutInternalEntries(element));
    return copy;
  }
  auto dictionary = as<NSDictionary>(value);
  if (!dictionary) return value;
  auto copy = make<NSMutableDictionary>();
  for (auto& entry : *dictionary)
    if (!textOf(entry.key).starts_with(QWCascadingTreePrefix))
      copy->setObjectForKey(copyWithoutInternalEntries(entry.value), entry.key);
  return copy;
}
String path(const MutableDictionary& node) {
  std::string names;
  // Climbs to the root and puts each name in front: "button" first, then "MyView/button". Nodes
  // without a name are left out, along with their slash.
  for (auto n = node; n; n = parentDictionary(n)) {
    auto about = as<NSDictionary>(n->objectForKey(QWCascadingTreeNode));
    auto name = about ? as<NSString>(about["name"]) : String();
    if (name) names = name->utf8() + (names.empty() ? "" : "/") + names;
  }
  return names;
}

// ---- lookups

// Searches a dictionary that was created outside a tree, then its ancestors. The empty nodes that lookups return are
// such dictionaries, too.
static MutableDictionary findOutsideTree(const MutableDictionary& node, const Object& object,
                                         const String& propertyName) {
  for (auto start = node; start; start = parentDictionary(start)) {
    // Once the climb reaches a node of a tree, that node does the rest of the search and its
    // result is final, even if it is null.
    if (auto treeNode = Node::nodeFrom(start)) return treeNode->nearestForObjectPropertyName(object, propertyName);
    auto selectors = as<QWCascadingTreeSelectors>(start->objectForKey(QWCascadingTreeFormats));
    auto entry = [&](Key key) { return start->objectForKey(key).root(); };
    if (auto found = selectors ? selectors->findEntry(object, propertyName, entry) : nullptr) return found;
  }
  return {};
}
MutableDictionary dictionaryForObjectPropertyName(const MutableDictionary& node, const Object& object,
                                                  const String& propertyName) {
  auto treeNode = Node::nodeFrom(node);
  auto found = treeNode ? treeNode->nearestForObjectPropertyName(object, propertyName)
                        : findOutsideTree(node, object, propertyName);
  // Without a match, the empty node keeps callers from reading the values of `node` as if they
  // belonged to the object.
  if (found) return found;
  auto empty = as<NSMutableDictionary>(node->objectForKey(QWCascadingTreeEmpty));
  return empty ? empty : node;
}

// Distance in the tree counts more than distance between classes. For a UIButton, an entry
// "UIView" in the node itself wins over an entry "UIButton" in its parent.
MutableDictionary dictionaryForClass(const MutableDictionary& node, Class& c) {
  for (auto n = node; n; n = parentDictionary(n))
    for (auto named = &c; named; named = named->superclass())
      if (auto found = as<NSMutableDictionary>(n->objectForKey(Key(named->name())))) return found;
  return {};
}
// Returns the nearest value of whatever type, so despite the name it needn't be a dictionary.
Object dictionaryForKey(const MutableDictionary& node, Key key) {
  for (auto n = node; n; n = parentDictionary(n))
    if (auto found = n->objectForKey(key)) return found;
  return {};
}

// Both steps are needed: the entry holds the values, and the format lets a lookup by object or
// property find its key.
void setDictionaryForKey(const MutableDictionary& node, const Object& dictionary, const String& key) {
  node->setObjectForKey(dictionary, key);
  setFormat(node, make<QWCascadingTreeItemFormat>(key));
}
// Nodes of a tree manage their selectors themselves. For other dictionaries, the selectors are
// created with the first format and stored as an internal entry.
void setFormat(const MutableDictionary& node, const Ref<QWCascadingTreeItemFormat>& format) {
  if (auto treeNode = Node::nodeFrom(node)) return treeNode->setFormat(format);
  auto selectors = as<QWCascadingTreeSelectors>(node->objectForKey(QWCascadingTreeFormats));
  if (!selectors) node->setObjectForKey(selectors = make<QWCascadingTreeSelectors>(), QWCascadingTreeFormats);
  selectors->insert(format);
}
