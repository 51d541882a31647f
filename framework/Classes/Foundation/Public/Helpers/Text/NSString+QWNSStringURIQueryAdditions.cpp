#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringURIQueryAdditions.h"
#include "platform/Foundation/Text/NSScanner.h"

// ---- percent escapes

String encodePercentEscapesPerRFC2396(const String& text) {
  return encodePercentEscapesPerRFC2396ButNotButAlso(text, nullptr, nullptr);
}
String encodePercentEscapesPerRFC2396ButNotButAlso(const String& text, const String& leave, const String& escape) {
  return text ? addPercentEscapes(text, leave, escape) : text;
}
String encodePercentEscapesStrictlyPerRFC2396(const String& text) {
  auto decoded = decodeAllPercentEscapes(text);
  return decoded ? addPercentEscapes(decoded) : text;
}
String decodeAllPercentEscapes(const String& text) {
  if (!text) return {};
  auto decoded = removePercentEscapes(text);
  if (!decoded) NSLog("[%@ %@]: CF and Cocoa different for %@", text->isa().name(), __func__, text);
  return decoded;
}

// ---- dictionaries to queries

// Returns null for objects that only have the default conversion, which would write their address.
static String queryTextOf(const Object& value) {
  static constexpr char converter[] = "convertToNSString:";
  auto own = value->isa().operation(converter), general = NSObject::theClass().operation(converter);
  if (own && general && own->call == general->call) return {};
  return as<NSString>(transformToClass(value, &NSString::theClass()));
}

static std::string encodePair(const Object& key, const String& value) {
  return addPercentEscapes(key->description(), "", QWSpecialURLCharacters)->utf8() + "=" +
         addPercentEscapes(value, "", QWSpecialURLCharacters)->utf8();
}
static String encodePairs(const Object& key, const Array& values) {
  auto all = make<NSMutableArray>();
  for (auto& value : *values)
    if (auto text = as<NSString>(value))
      all->addObject(encodePair(key, text));
    else
      assertionFailure("Array value not supported: " + value->isa().name());
  return all->componentsJoinedByString("&");
}

String stringWithQueryDictionary(const Dictionary& dictionary) {
  if (!dictionary) return "";
  auto all = make<NSMutableArray>();
  for (auto& [key, value, hash] : *dictionary) {
    if (auto values = as<NSArray>(value)) {
      all->addObject(encodePairs(key, values));
    } else if (auto text = is<NSString>(value) ? as<NSString>(value) : queryTextOf(value)) {
      all->addObject(encodePair(key, text));
    } else {
      assertionFailure("Parameter type cannot be converted to string: " + value->isa().name());
    }
  }
  return all->componentsJoinedByString("&");
}

// ---- queries to dictionaries

Dictionary queryDictionaryUsingEncoding(const String& query, NSStringEncoding) {
  if (!query) return {};
  auto ends = NSCharacterSet::characterSetWithCharactersInString("&;");
  auto scanner = make<NSScanner>(query);
  auto values = make<NSMutableDictionary>();
  while (!scanner->isAtEnd()) {
    String pair = "";
    scanner->scanUpToCharactersFromSetIntoString(ends, &pair);
    scanner->scanCharactersFromSetIntoString(ends);
    auto equals = pair->rangeOfString("=").location;
    if (equals != NSNotFound)
      values->setObjectForKey(pair->substringFromIndex(equals + 1), pair->substringToIndex(equals));
  }
  return as<NSDictionary>(values->copy());
}
Dictionary queryDictionaryUsingEncoding(const Ref<NSURL>& url, NSStringEncoding encoding) {
  return url ? queryDictionaryUsingEncoding(url->query(), encoding) : Dictionary();
}
