#include "platform/Foundation/XML/NSXMLDocument.h"

#include <libxml/parser.h>

#include "platform/Foundation/XML/XMLReading.h"

IMPLEMENT(NSXMLDocument)

Ref<NSXMLDocument> NSXMLDocument::parseXML(const std::string& text, int options, Ref<NSError>* error) {
  auto tree = readXML(text, error, options);
  if (!tree) return {};
  auto document = make<NSXMLDocument>();
  document->tree_ = tree;
  document->node_ = tree.get();
  return document;
}
Ref<NSXMLDocument> NSXMLDocument::documentWithData(const Data& data, Ref<NSError>* error) {
  return parseXML(data ? data->string() : "", 0, error);
}
Ref<NSXMLDocument> NSXMLDocument::documentWithXMLString(const String& text, Ref<NSError>* error) {
  return parseXML(text ? text->utf8() : "", XML_PARSE_IGNORE_ENC, error);
}

Ref<NSXMLNode> NSXMLDocument::rootElement() const {
  return wrapNode(xmlDocGetRootElement(static_cast<xmlDoc*>(node_)));
}

Data NSXMLDocument::XMLData() const {
  if (!node_) return {};
  xmlChar* text = nullptr;
  int length = 0;
  xmlDocDumpMemoryEnc(static_cast<xmlDoc*>(node_), &text, &length, "UTF-8");
  auto data = make<NSData>(text, size_t(length));
  xmlFree(text);
  return data;
}
