#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "platform/Runtime/Values/NSIndexPath.h"

// Expects indexes with spaces between them, such as "1 2 3".
static IndexPath pathFromText(Class&, const String& text) {
  std::vector<int64_t> indexes;
  if (text->length())
    forEachPart(text->utf8(), ' ', [&](std::string_view part) { indexes.push_back(leadingInteger(part)); });
  return make<NSIndexPath>(std::move(indexes));
}
static String textFromPath(Class&, const IndexPath& path) {
  std::string text;
  for (size_t i = 0; i < path->length(); ++i) text += (i ? " " : "") + std::to_string(path->indexAtPosition(i));
  return text;
}

[[maybe_unused]] static const bool extended = NSIndexPath::theClass().extend({
    operation<pathFromText>("convertFromNSString:"),
    operation<textFromPath>("convertToNSString:"),
});
