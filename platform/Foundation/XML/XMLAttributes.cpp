#include "platform/Foundation/XML/XMLAttributes.h"

#include <algorithm>

static constexpr size_t mostAttributes = 2'000;

static constexpr struct {
  std::string_view begin, end;
} withoutAttributes[] = {{"<!--", "-->"}, {"<![CDATA[", "]]>"}, {"<?", "?>"}};

// Where what goes on here ends, behind the mark.
static size_t endOf(std::string_view xml, size_t at, std::string_view mark) {
  auto end = xml.find(mark, at);
  return end == xml.npos ? xml.size() : end + mark.size();
}

bool hasTooManyAttributes(std::string_view xml) {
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
