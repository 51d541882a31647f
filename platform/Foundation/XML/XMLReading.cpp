#include "platform/Foundation/XML/XMLReading.h"

#include <libxml/parser.h>

#include <algorithm>
#include <climits>

// The library compares each attribute of an element with all the others: a megabyte of them takes it minutes.
static constexpr size_t mostAttributes = 2'000;

static constexpr struct {
  std::string_view begin, end;
} withoutAttributes[] = {{"<!--", "-->"}, {"<![CDATA[", "]]>"}, {"<?", "?>"}};

// Where what goes on here ends, behind the mark.
static size_t endOf(std::string_view xml, size_t at, std::string_view mark) {
  auto end = xml.find(mark, at);
  return end == xml.npos ? xml.size() : end + mark.size();
}

static bool hasTooManyAttributes(std::string_view xml) {
  for (size_t at = 0; (at = xml.find('<', at)) != xml.npos;) {
    auto other = std::find_if(std::begin(withoutAttributes), std::end(withoutAttributes),
                              [&](auto& each) { return xml.substr(at).starts_with(each.begin); });
    if (other != std::end(withoutAttributes)) {
      at = endOf(xml, at + other->begin.size(), other->end);
      continue;
    }
    size_t attributes = 0;
    // A document type holds other marks before it ends.
    for (++at; (at = xml.find_first_of("='\"<>", at)) != xml.npos && xml[at] != '<' && xml[at] != '>';) {
      if (xml[at] == '=' && ++attributes > mostAttributes) return true;
      at = xml[at] == '=' ? at + 1 : endOf(xml, at + 1, xml.substr(at, 1));
    }
  }
  return false;
}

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

// What is no XML any more is not searched for further faults: telling thousands of them takes seconds. Stopping the
// parser here would free what it still reads.
static void endAtFirstFault(xmlSAXHandler& reader) {
  reader.serror = [](void* parser, auto* fault) {
    if (fault->level == XML_ERR_FATAL) static_cast<xmlParserCtxt*>(parser)->instate = XML_PARSER_EOF;
  };
}

std::shared_ptr<xmlDoc> readXML(const std::string& text, Ref<NSError>* error, int options) {
  auto fail = [&](int code, const String& why) { return NSError::report(error, NSFormatErrorDomain, code, why); };
  if (text.size() > INT_MAX || hasTooManyAttributes(text))
    return fail(0, "it is too long, or has an element with countless attributes");
  std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(xmlNewParserCtxt(), xmlFreeParserCtxt);
  refuseDeclarations(*parser->sax);
  endAtFirstFault(*parser->sax);
  options |= XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
  if (auto tree = xmlCtxtReadMemory(parser.get(), text.data(), int(text.size()), nullptr, nullptr, options))
    return {tree, xmlFreeDoc};
  auto& reason = parser->lastError;
  return fail(reason.code, reason.message ? format("line %d: %s", reason.line, reason.message)
                                          : "there is no XML, or it declares entities or attributes");
}
