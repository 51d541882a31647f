// A part of an XML document: an element, an attribute, a text. It keeps the document, which can only be read.
#pragma once
#include "platform/Foundation/NSError.h"

class NSXMLNode : public NSObject {
  OBJECT(NSXMLNode, NSObject)
  String name() const;         // as it is written, with its prefix
  String stringValue() const;  // all text in it

  Array children() const;                        // elements, texts, comments, in their order
  Array elementsForName(Key name) const;         // of the children
  String attributeForName(Key attribute) const;  // empty where the element has none

  // What an XPath finds from here. Prefixes mean what they mean here; an element of a namespace without a prefix is
  // found by its local-name(). Empty for a path that can't be read, or that gives something else than nodes.
  Array nodesForXPath(const String& path, Ref<NSError>* error = nullptr) const;

 protected:
  Ref<NSXMLNode> wrapNode(void* place) const;

  std::shared_ptr<void> tree_;  // the library's, shared by all nodes of a document
  void* node_ = nullptr;        // in it
};
