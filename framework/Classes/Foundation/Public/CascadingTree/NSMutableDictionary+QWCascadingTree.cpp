#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeDictionary.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeLink.h"

using Node = QWCascadingTreeDictionary;

// ---- key words

static void addReservedKeyWords(Class&, NSMutableSet& words) {
  for (auto word : {QWCascadingTreeFormats, QWCascadingTreeParent, QWCascadingTreeEmpty, QWCascadingTreeInherits,
                    QWCascadingTreeImport, QWCascadingTreeNode})
    words.addObject(word);
}
static const bool extended = NSObject::theClass().extend({updateReservedKeyWords.by<addReservedKeyWords>()});

bool isReservedKeyWord(Key key) {
  auto words = make<NSMutableSet>();
  updateReservedKeyWords(NSObject::theClass(), *words);
  return words->containsObject(std::string(key));
}

// ---- a node

static MutableDictionary around(const MutableDictionary& node) {
  if (auto known = Node::in(node)) return known->parent();
  auto link = as<QWCascadingTreeLink>(node->objectForKey(QWCascadingTreeParent));
  return link ? link->parent() : MutableDictionary();
}
static Object opened(const Object& value) {
  if (auto node = Node::in(value)) node->open();
  return value;
}

MutableDictionary parentDictionary(const MutableDictionary& node) {
  auto known = Node::in(node);
  auto parent = around(node);
  return known && !known->isLoaded() ? parent : as<NSMutableDictionary>(opened(parent));
}
bool isEmpty(const MutableDictionary& node) {
  size_t internal = 0;
  for (auto key : {QWCascadingTreeFormats, QWCascadingTreeParent, QWCascadingTreeEmpty, QWCascadingTreeNode})
    internal += containsObjectForKey(node, key);
  return node->count() == internal;
}
String path(const MutableDictionary& node) {
  std::string names;
  for (auto n = node; n; n = around(n)) {
    auto about = as<NSDictionary>(n->objectForKey(QWCascadingTreeNode));
    auto name = about ? as<NSString>(about["name"]) : String();
    if (name) names = name->utf8() + (names.empty() ? "" : "/") + names;
  }
  return names;
}

// ---- lookups

MutableDictionary dictionaryForObjectPropertyName(const MutableDictionary& node, const Object& object,
                                                  const String& propertyName) {
  auto start = node;
  for (; start && !Node::in(start); start = around(start))  // made outside a tree, or the empty node of another one
    if (auto found = Node::childOutsideTree(start, object, propertyName)) return found;
  if (start)
    if (auto found = Node::in(start)->nearestForObjectPropertyName(object, propertyName)) return found;
  auto empty = as<NSMutableDictionary>(node->objectForKey(QWCascadingTreeEmpty));
  return empty ? empty : node;
}

MutableDictionary dictionaryForClass(const MutableDictionary& node, Class& c) {
  for (auto n = node; n; n = around(n))
    for (auto named = &c; named; named = named->superclass())
      if (auto found = as<NSMutableDictionary>(opened(n->objectForKey(Key(named->name()))))) return found;
  return {};
}
Object dictionaryForKey(const MutableDictionary& node, Key key) {
  for (auto n = node; n; n = around(n))
    if (auto found = n->objectForKey(key)) return opened(found);
  return {};
}

void setDictionaryForKey(const MutableDictionary& node, const Object& dictionary, const String& key) {
  node->setObjectForKey(dictionary, key);
  setFormat(node, make<QWCascadingTreeItemFormat>(key));
}
void setFormat(const MutableDictionary& node, const Ref<QWCascadingTreeItemFormat>& format) {
  if (auto known = Node::in(node)) return known->setFormat(format);
  Node::setFormatOutsideTree(node, format);
}
