#include "platform/Foundation/XML/XMLReading.h"

#include <libxml/parser.h>

#include <algorithm>
#include <climits>

// libxml2 compares each attribute of an element with all others, so an element with a megabyte of attributes would take
// tens of seconds.
static constexpr size_t maxAttributes = 2'000;

static constexpr struct {
  std::string_view begin, end;
} opaqueSections[] = {{"<!--", "-->"}, {"<![CDATA[", "]]>"}, {"<?", "?>"}};

// Returns the position after the next `mark`, or the end of the text if there is none.
static size_t endAfter(std::string_view xml, size_t at, std::string_view mark) {
  auto end = xml.find(mark, at);
  return end == xml.npos ? xml.size() : end + mark.size();
}

static bool hasTooManyAttributes(std::string_view xml) {
  for (size_t at = 0; (at = xml.find('<', at)) != xml.npos;) {
    auto other = std::find_if(std::begin(opaqueSections), std::end(opaqueSections),
                              [&](auto& each) { return xml.substr(at).starts_with(each.begin); });
    if (other != std::end(opaqueSections)) {
      at = endAfter(xml, at + other->begin.size(), other->end);
      continue;
    }
    size_t attributes = 0;
    // "<" ends the search, too, because a document type contains other declarations before its own ">".
    for (++at; (at = xml.find_first_of("='\"<>", at)) != xml.npos && xml[at] != '<' && xml[at] != '>';) {
      if (xml[at] == '=' && ++attributes > maxAttributes) return true;
      at = xml[at] == '=' ? at + 1 : endAfter(xml, at + 1, xml.substr(at, 1));
    }
  }
  return false;
}

// Stops parsing at declarations of entities and attributes. Entities can load files, and both can make a short text
// grow to gigabytes. It may take a minute before libxml2 applies its own limits.
static void rejectDeclarations(xmlSAXHandler& reader) {
  auto reject = [](void* parser, auto...) { xmlStopParser(static_cast<xmlParserCtxt*>(parser)); };
  reader.entityDecl = reject;
  reader.unparsedEntityDecl = reject;
  reader.attributeDecl = [](void* parser, auto... declared) {
    xmlSAX2AttributeDecl(parser, declared...);  // frees the declared values
    xmlStopParser(static_cast<xmlParserCtxt*>(parser));
  };
}

// Stops parsing at the first fatal error, because reporting thousands of further ones would take seconds.
static void stopAtFirstError(xmlSAXHandler& reader) {
  reader.serror = [](void* context, auto* parseError) {
    auto parser = static_cast<xmlParserCtxt*>(context);
    if (parseError->level != XML_ERR_FATAL) return;
#if LIBXML_VERSION < 21500
    parser->instate = XML_PARSER_EOF;  // `xmlStopParser` would free memory that the parser still reads here
#else
    xmlStopParser(parser);
#endif
  };
}

std::shared_ptr<xmlDoc> readXML(const std::string& text, Ref<NSError>* error, int options) {
  auto fail = [&](int code, const String& why) { return NSError::report(error, NSFormatErrorDomain, code, why); };
  if (text.size() > INT_MAX || hasTooManyAttributes(text))
    return fail(0, "it is too long, or an element has too many attributes");
  xmlSAXHandler reader{};
  xmlSAXVersion(&reader, 2);  // starts with the library's default functions
  rejectDeclarations(reader);
  stopAtFirstError(reader);
  // Creates a parser for text that arrives in pieces, although the text is complete. Only this function accepts the
  // callbacks in all versions of the library.
  std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(
      xmlCreatePushParserCtxt(&reader, nullptr, nullptr, 0, nullptr), xmlFreeParserCtxt);
  options |= XML_PARSE_NONET;
  std::shared_ptr<xmlDoc> tree(
      xmlCtxtReadMemory(parser.get(), text.data(), int(text.size()), nullptr, nullptr, options), xmlFreeDoc);
  if (xmlDocGetRootElement(tree.get())) return tree;  // a parser that was stopped by a declaration has no root element
  auto reason = xmlCtxtGetLastError(parser.get());
  return fail(reason ? reason->code : 0, reason && reason->message
                                             ? format("line %d: %s", reason->line, reason->message)
                                             : "it contains no XML, or declares entities or attributes");
}
