#include "platform/Foundation/XML/XMLAttributes.h"

static constexpr size_t mostAttributes = 2'000;

// Where what begins here ends, behind the mark.
static size_t endOf(std::string_view xml, size_t at, std::string_view mark) {
  auto end = xml.find(mark, at);
  return end == xml.npos ? xml.size() : end + mark.size();
}

bool hasTooManyAttributes(std::string_view xml) {
  for (size_t at = 0; (at = xml.find('<', at)) != xml.npos;) {
    auto rest = xml.substr(at);
    if (rest.starts_with("<!--")) {
      at = endOf(xml, at, "-->");
      continue;
    }
    if (rest.starts_with("<![CDATA[")) {
      at = endOf(xml, at, "]]>");
      continue;
    }
    size_t attributes = 0;
    while ((at = std::min(xml.find_first_of("='\">", at), xml.size())) < xml.size() && xml[at] != '>') {
      if (xml[at] == '=' && ++attributes > mostAttributes) return true;
      at = xml[at] == '=' ? at + 1 : endOf(xml, at + 1, xml.substr(at, 1));
    }
  }
  return false;
}
