#include <unordered_set>

#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+Parsing.h"

String stringByDeletingHTMLTags(const String& text) {
  if (!text) return {};
  std::string_view all = text->utf8();
  if (all.find_first_of("<>") == all.npos) return as<NSString>(text->copy());
  std::unordered_set<std::string_view> tags;
  std::string left;
  size_t from = 0;
  for (size_t open; (open = all.find('<', from)) != all.npos;) {
    auto close = all.find('>', open);
    if (close == all.npos) return left + std::string(all.substr(from));
    // In "<i>1</i> < 2 <i>or</i> 3", the "<" before the 2 doesn't start a tag. The next "<" starts one that is already
    // known.
    auto nearest = all.rfind('<', close);
    if (tags.count(all.substr(nearest, close - nearest))) open = nearest;
    tags.insert(all.substr(open, close - open));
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
