#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+Parsing.h"
#include "platform/Foundation/Text/NSScanner.h"

// Where a tag holds another "<", what it says may stand elsewhere as well, and each is looked for in the whole text.
static String withoutTagsWhereverTheyOccur(const String& text) {
  auto scanner = make<NSScanner>(text);
  String left = text;
  while (!scanner->isAtEnd()) {
    String tag = "";
    scanner->scanUpToStringIntoString("<");
    scanner->scanUpToStringIntoString(">", &tag);
    left = left->stringByReplacingOccurrencesOfStringWithString(tag->utf8() + ">", "");
  }
  return left;
}
String stringByDeletingHTMLTags(const String& text) {
  if (!text) return {};
  std::string_view all = text->utf8();
  std::string left;
  size_t from = 0;
  for (size_t open; (open = all.find('<', from)) != all.npos;) {
    auto close = all.find('>', open);
    if (close == all.npos) return left + std::string(all.substr(from));
    if (all.find('<', open + 1) < close) return withoutTagsWhereverTheyOccur(text);
    left += all.substr(from, open - from);
    from = close + 1;
  }
  left += all.substr(from);
  std::erase(left, '>');
  return left;
}
String stringByRemovingCharactersInSet(const String& text, const CharacterSet& set) {
  return text ? text->componentsSeparatedByCharactersInSet(set)->componentsJoinedByString("") : text;
}
