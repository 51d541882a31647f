// A node of an XML document, such as an element, an attribute, a text or a comment. Retains the document, which can't
// be changed.
#pragma once
#include "platform/Foundation/NSError.h"

class NSXMLNode : public NSObject {
  OBJECT(NSXMLNode, NSObject)
  String name() const;         // with its prefix, as in "media:title"
  String stringValue() const;  // all text in the node and its descendants

  Array children() const;                        // elements, texts, comments and processing instructions, in order
  Array elementsForName(Key name) const;         // searches only the children
  String attributeForName(Key attribute) const;  // null if the element has no such attribute

  // Returns the nodes that an XPath selects, starting from this node. The path can use the prefixes that are declared
  // here. For elements in a namespace without a prefix, it has to use local-name(). Returns null and an error if the
  // path is invalid or gives a number or a text instead of nodes.
  Array nodesForXPath(const String& path, Ref<NSError>* error = nullptr) const;

 protected:
  Ref<NSXMLNode> wrapNode(void* pointer) const;

  std::shared_ptr<void> tree_;  // the library's tree, shared by all nodes of the document
  void* node_ = nullptr;        // this node in the tree
};
