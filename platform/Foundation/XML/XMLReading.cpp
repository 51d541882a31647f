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
  auto refuse = [](void* parser, auto...) { xmlStopParser(static_cast<xmlParserCtxt*>(parser)); };
  reader.entityDecl = refuse;
  reader.unparsedEntityDecl = refuse;
  reader.attributeDecl = [](void* parser, auto... declared) {
    xmlSAX2AttributeDecl(parser, declared...);  // which frees the values
    xmlStopParser(static_cast<xmlParserCtxt*>(parser));
  };
}

// What is no XML any more is not searched for further faults: telling thousands of them takes seconds.
static void endAtFirstFault(xmlSAXHandler& reader) {
  reader.serror = [](void* context, auto* fault) {
    auto parser = static_cast<xmlParserCtxt*>(context);
    if (fault->level != XML_ERR_FATAL) return;
#if LIBXML_VERSION < 21500
    parser->instate = XML_PARSER_EOF;  // stopping it here would free what it still reads
#else
    xmlStopParser(parser);
#endif
  };
}

std::shared_ptr<xmlDoc> readXML(const std::string& text, Ref<NSError>* error, int options) {
  auto fail = [&](int code, const String& why) { return NSError::report(error, NSFormatErrorDomain, code, why); };
  if (text.size() > INT_MAX || hasTooManyAttributes(text))
    return fail(0, "it is too long, or has an element with countless attributes");
  xmlSAXHandler reader{};
  xmlSAXVersion(&reader, 2);  // the library's own
  refuseDeclarations(reader);
  endAtFirstFault(reader);
  // It is meant for texts in parts and takes whole ones as well. No other comes with such a reader in each release.
  std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(
      xmlCreatePushParserCtxt(&reader, nullptr, nullptr, 0, nullptr), xmlFreeParserCtxt);
  options |= XML_PARSE_NONET;
  std::shared_ptr<xmlDoc> tree(
      xmlCtxtReadMemory(parser.get(), text.data(), int(text.size()), nullptr, nullptr, options), xmlFreeDoc);
  if (xmlDocGetRootElement(tree.get())) return tree;  // there is none where a declaration has stopped it
  auto reason = xmlCtxtGetLastError(parser.get());
  return fail(reason ? reason->code : 0, reason && reason->message
                                             ? format("line %d: %s", reason->line, reason->message)
                                             : "there is no XML, or it declares entities or attributes");
}
