#include <cmath>

#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectJSON.h"
#include "platform/Foundation/Archives/JSONText.h"
#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Runtime/WorkInProgress.h"

static std::string toJSON(const Object& object) {
  auto text = JSONRepresentation(*object);
  return text && text->length() ? text->utf8() : "null";
}
static std::string toJSON(const NSArray& list) {
  std::string pieces;
  for (auto& element : list) pieces += (pieces.empty() ? "" : ",") + toJSON(element);
  return "[" + pieces + "]";
}
static std::string toJSON(const NSDictionary& dictionary) {
  std::string pieces;
  for (auto& [key, value, hash] : dictionary) {
    auto name = is<NSString>(key) ? toJSON(key) : NSJSONSerialization::quoted(toJSON(key));
    pieces += (pieces.empty() ? "" : ",") + name + ":" + toJSON(value);
  }
  return "{" + pieces + "}";
}

static String defaultJSONRepresentation(NSObject& object) {
  if (auto text = as<NSString>(&object)) return NSJSONSerialization::quoted(text->utf8());
  if (auto number = as<NSNumber>(&object)) return std::isfinite(number->doubleValue()) ? number->stringValue() : "null";

  struct Writing {
    const NSObject* object;
    size_t level;
  };
  auto outer = WorkInProgress<Writing>::find([](auto&) { return true; });
  auto level = outer ? outer->level + 1 : 1;
  bool standsInItself = WorkInProgress<Writing>::find([&](auto& w) { return w.object == &object; });
  if (standsInItself || level > JSONText::maxDepth) return "null";
  WorkInProgress<Writing> now{{&object, level}};
  if (auto list = as<NSArray>(&object)) return toJSON(*list);
  if (auto dictionary = as<NSDictionary>(&object)) return toJSON(*dictionary);
  return "null";
}
static const bool known = NSObject::theClass().extend({JSONRepresentation.implementedBy<&defaultJSONRepresentation>()});

Object objectFromJSONDataError(const Data& data, Ref<NSError>* error) {
  return NSJSONSerialization::JSONObjectWithData(data, error);
}
