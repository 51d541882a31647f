// Percent escapes after RFC 2396, and the queries of URLs as dictionaries.
#pragma once
#include "platform/Foundation/Text/NSStringEncoding.h"
#include "platform/Foundation/Web/NSURL.h"

// What a name or a value in a query escapes besides.
inline constexpr char QWSpecialURLCharacters[] = "!*'();:@&=+$,/?%#[]";

String encodePercentEscapesPerRFC2396(const String& text);
String encodePercentEscapesPerRFC2396ButNotButAlso(const String& text, const String& leave, const String& escape);
String encodePercentEscapesStrictlyPerRFC2396(const String& text);  // what is escaped already is not escaped twice
String decodeAllPercentEscapes(const String& text);                 // empty where an escape stands for nothing

// A list gives one pair for each of its texts. Values without a text form are reported and left out.
String stringWithQueryDictionary(const Dictionary& dictionary);

// Pairs end with & or ;. Names and values keep their escapes, and the last of several values holds.
Dictionary queryDictionaryUsingEncoding(const String& query, NSStringEncoding encoding);
Dictionary queryDictionaryUsingEncoding(const Ref<NSURL>& url, NSStringEncoding encoding);  // empty without a query
