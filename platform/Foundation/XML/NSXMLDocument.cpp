#include "platform/Foundation/XML/NSXMLDocument.h"

#include <libxml/parser.h>

#include <climits>

#include "platform/Foundation/XML/XMLAttributes.h"

IMPLEMENT(NSXMLDocument)

// Entities load files, and a short text grows to gigabytes by them. So it does by attributes that it gives to all its
// elements. The library's own limits come late: it may work for a minute before.
static void refuseDeclarations(xmlSAXHandler& reader) {
  auto refuse = [](void* parser, auto...) {
    xmlStopParser(static_cast<xmlParserCtxt*>(parser));
    static_cast<xmlParserCtxt*>(parser)->wellFormed = false;
  };
  reader.entityDecl = refuse;
  reader.unparsedEntityDecl = refuse;
  reader.attributeDecl = refuse;
}

Ref<NSXMLDocument> NSXMLDocument::read(const std::string& text, int options, Ref<NSError>* error) {
  if (text.size() > INT_MAX || hasTooManyAttributes(text))
    return NSError::report(error, NSFormatErrorDomain, 0,
                           "it is too long, or has an element with countless attributes");
  std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(xmlNewParserCtxt(), xmlFreeParserCtxt);
  refuseDeclarations(*parser->sax);
  options |= XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
  auto tree = xmlCtxtReadMemory(parser.get(), text.data(), int(text.size()), nullptr, nullptr, options);
  if (!tree) {
    auto& reason = parser->lastError;
    return NSError::report(error, NSFormatErrorDomain, reason.code,
                           reason.message ? format("line %d: %s", reason.line, reason.message)
                                          : "there is no XML, or it declares entities or attributes");
  }
  auto document = make<NSXMLDocument>();
  document->tree_ = std::shared_ptr<xmlDoc>(tree, xmlFreeDoc);
  document->place_ = tree;
  return document;
}
Ref<NSXMLDocument> NSXMLDocument::documentWithData(const Data& data, Ref<NSError>* error) {
  return read(data ? data->string() : "", 0, error);
}
Ref<NSXMLDocument> NSXMLDocument::documentWithXMLString(const String& text, Ref<NSError>* error) {
  return read(text ? text->utf8() : "", XML_PARSE_IGNORE_ENC, error);
}

Ref<NSXMLNode> NSXMLDocument::rootElement() const { return nodeAt(xmlDocGetRootElement(static_cast<xmlDoc*>(place_))); }

Data NSXMLDocument::XMLData() const {
  if (!place_) return {};
  xmlChar* text = nullptr;
  int length = 0;
  xmlDocDumpMemoryEnc(static_cast<xmlDoc*>(place_), &text, &length, "UTF-8");
  auto data = make<NSData>(text, size_t(length));
  xmlFree(text);
  return data;
}
