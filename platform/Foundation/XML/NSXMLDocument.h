// An XML document, read from its text. Nothing outside the text is ever loaded, and a document type may name the
// document but declare nothing.
#pragma once
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/XML/NSXMLNode.h"

class NSXMLDocument : public NSXMLNode {
  OBJECT(NSXMLDocument, NSXMLNode)
  // Empty for a text that isn't well-formed, or that declares entities or attributes.
  static Ref<NSXMLDocument> documentWithData(const Data& data, Ref<NSError>* error = nullptr);
  // From a text that was decoded before, whatever encoding it still declares.
  static Ref<NSXMLDocument> documentWithXMLString(const String& text, Ref<NSError>* error = nullptr);

  Ref<NSXMLNode> rootElement() const;
  Data XMLData() const;  // in UTF-8, whatever it was read from

 private:
  static Ref<NSXMLDocument> parseXML(const std::string& text, int options, Ref<NSError>* error);
};
