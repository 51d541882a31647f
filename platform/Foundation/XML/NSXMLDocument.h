// An XML document, read from its text. Reading it never loads other files.
#pragma once
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/XML/NSXMLNode.h"

class NSXMLDocument : public NSXMLNode {
  OBJECT(NSXMLDocument, NSXMLNode)
  // Returns null if the text isn't well-formed, or if it declares entities or attributes.
  static Ref<NSXMLDocument> documentWithData(const Data& data, Ref<NSError>* error = nullptr);
  // Reads a document from a string. The string has been decoded already, so the encoding that it declares is ignored.
  static Ref<NSXMLDocument> documentWithXMLString(const String& text, Ref<NSError>* error = nullptr);

  Ref<NSXMLNode> rootElement() const;
  Data XMLData() const;  // always in UTF-8

 private:
  static Ref<NSXMLDocument> parseXML(const std::string& text, int options, Ref<NSError>* error);
};
