/*
 * Converts between JSON text and objects. For reading, `JSONText` first parses all the data into a
 * flat vector of parts, and `objectFrom` then walks these recursively, so no lists or dictionaries
 * are built from text that fails to parse. For writing, `writeValue` appends recursively to one
 * string and gives up at the first value that JSON can't express.
 */
#include "platform/Foundation/Archives/NSJSONSerialization.h"

#include <cmath>

#include "platform/Foundation/Archives/JSONText.h"

IMPLEMENT(NSJSONSerialization)

// ---- reading

static Object objectFrom(const JSONPart& part, JSONText& text, const NSJSONSerialization::MakeDictionary& dictionary) {
  if (part.kind == JSONPart::Dictionary) {
    std::vector<HashedList::Entry> entries;
    entries.reserve(part.size);
    // A key is a single part, so its `next` is the value. The value's own `next` skips everything
    // nested in it and reaches the following key.
    for (auto key = part.firstChild(); key != part.next(); key = key->next()->next()) {
      auto& name = text.cachedKey(*key);
      // The text and hash are copied before the recursive call, because `name` refers to a cache
      // entry that a nested string may replace.
      entries.push_back({name.text, {}, name.hash});
      entries.back().value = objectFrom(*key->next(), text, dictionary);
    }
    return dictionary(HashedList(std::move(entries)));
  }
  if (part.kind != JSONPart::List) return text.scalarObject(part);
  std::vector<Object> objects;
  objects.reserve(part.size);
  for (auto element = part.firstChild(); element != part.next(); element = element->next())
    objects.push_back(objectFrom(*element, text, dictionary));
  return make<NSMutableArray>(std::move(objects));
}

Object NSJSONSerialization::JSONObjectWithData(const Data& data, Ref<NSError>* error) {
  return JSONObjectWithData(
      data, [](HashedList&& entries) { return make<NSMutableDictionary>(std::move(entries)); }, error);
}
Object NSJSONSerialization::JSONObjectWithData(const Data& data, MakeDictionary dictionary, Ref<NSError>* error) {
  JSONText text;
  return text.read(data, error) ? objectFrom(text.root(), text, dictionary) : Object();
}

// ---- writing

void NSJSONSerialization::appendQuoted(std::string_view text, std::string& json) {
  // Both strings have the same order: a line feed is at index 2 of `special`, and `letters[2]` is
  // the `n` of its escape.
  static constexpr std::string_view special = "\"\\\n\r\t\b\f", letters = "\"\\nrtbf";
  // Checks all characters without branching, which is faster than stopping at the first special one.
  bool isPlain = true;
  // The cast makes the bytes of non-ASCII characters count as 128 or more, so they are copied
  // unchanged.
  for (char c : text) isPlain &= (c != '"') & (c != '\\') & (uint8_t(c) >= ' ');
  json += '"';
  if (isPlain) {
    json += text;
  } else {
    for (char c : text)
      if (auto i = special.find(c); i != special.npos)
        (json += '\\') += letters[i];
      else if (c >= 0 && c < ' ')
        json += format("\\u%04x", c)->utf8();
      else
        json += c;
  }
  json += '"';
}

static bool writeValue(std::string& json, const Object& object, size_t depth) {
  // The outermost value has depth 0, so 500 nested containers are written and the 501st is
  // refused.
  if (depth == JSONText::maxDepth && (is<NSArray>(object) || is<NSDictionary>(object))) return false;
  // A bracket at the end means that the container was just opened. Text can't be mistaken for one,
  // because it ends with a quote.
  auto separate = [&] { json += json.ends_with('[') || json.ends_with('{') ? "" : ","; };
  if (auto list = as<NSArray>(object)) {
    json += '[';
    for (auto& element : *list) {
      separate();
      if (!writeValue(json, element, depth + 1)) return false;
    }
    json += ']';
  } else if (auto dictionary = as<NSDictionary>(object)) {
    json += '{';
    for (auto& entry : *dictionary) {
      separate();
      if (!is<NSString>(entry.key) || !writeValue(json, entry.key, depth + 1)) return false;
      json += ':';
      if (!writeValue(json, entry.value, depth + 1)) return false;
    }
    json += '}';
  } else if (auto text = as<NSString>(object)) {
    NSJSONSerialization::appendQuoted(text->utf8(), json);
  } else if (auto number = as<NSNumber>(object)) {
    // Booleans are numbers too, so they are told apart first. Infinity and NaN are appended as
    // well, but the result false makes the caller discard the text.
    json += number->isBool() ? number->boolValue() ? "true" : "false" : number->stringValue()->utf8();
    return std::isfinite(number->real());
  } else {
    json += "null";
    return is<NSNull>(object);
  }
  return true;
}
Data NSJSONSerialization::dataWithJSONObject(const Object& object, Ref<NSError>* error) {
  std::string json;
  if (writeValue(json, object, 0)) return make<NSData>(std::move(json));
  return NSError::report(error, NSFormatErrorDomain, 0,
                         "JSON can only contain strings, numbers, lists, and dictionaries with strings as keys.");
}
