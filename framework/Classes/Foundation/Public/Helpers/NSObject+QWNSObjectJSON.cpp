#include <cmath>

#include "framework/Classes/Foundation/Public/Helpers/NSObject+QWNSObjectJSON.h"
#include "platform/Foundation/NSJSONSerialization.h"

static std::string quoted(std::string_view text) {
  static constexpr std::string_view special = "\"\\\n\r\t\b\f", letters = "\"\\nrtbf";
  std::string result = "\"";
  for (char c : text) {
    if (auto i = special.find(c); i != special.npos)
      (result += '\\') += letters[i];
    else if (c >= 0 && c < ' ')
      result += format("\\u%04x", c)->utf8();
    else
      result += c;
  }
  return result + '"';
}
static std::string keyOf(const Object& key) {
  auto text = as<NSString>(key);
  return quoted(text ? text->utf8() : JSONRepresentation(*key)->utf8());
}

static String plainRepresentation(NSObject& object) {
  if (auto text = as<NSString>(&object)) return quoted(text->utf8());
  std::string pieces;
  if (auto list = as<NSArray>(&object)) {
    for (auto& element : *list) pieces += (pieces.empty() ? "" : ",") + JSONRepresentation(*element)->utf8();
    return "[" + pieces + "]";
  }
  if (auto dictionary = as<NSDictionary>(&object)) {
    for (auto& entry : *dictionary)
      pieces += (pieces.empty() ? "" : ",") + keyOf(entry.key) + ":" + JSONRepresentation(*entry.value)->utf8();
    return "{" + pieces + "}";
  }
  auto number = as<NSNumber>(&object);
  return number && std::isfinite(number->doubleValue()) ? number->stringValue() : "null";
}
static const bool known = NSObject::theClass().extend({JSONRepresentation.by<&plainRepresentation>()});

Object objectFromJSONDataError(const Data& data, Ref<NSError>* error) {
  return NSJSONSerialization::JSONObjectWithData(data, error);
}
