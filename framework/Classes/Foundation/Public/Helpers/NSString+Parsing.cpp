#include "framework/Classes/Foundation/Public/Helpers/NSString+Parsing.h"
#include "platform/Foundation/NSScanner.h"

String stringByDeletingHTMLTags(const String& text) {
  if (!text) return {};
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
String stringByRemovingCharactersInSet(const String& text, const CharacterSet& set) {
  return text ? text->componentsSeparatedByCharactersInSet(set)->componentsJoinedByString("") : text;
}
