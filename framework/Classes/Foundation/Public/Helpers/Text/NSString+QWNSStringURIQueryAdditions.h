// Encodes and decodes percent escapes as in RFC 2396, and converts dictionaries to URL queries and back.
#pragma once
#include "platform/Foundation/Text/NSStringEncoding.h"
#include "platform/Foundation/Web/NSURL.h"

// Characters that must also be escaped in the names and values of a query.
inline constexpr char QWSpecialURLCharacters[] = "!*'();:@&=+$,/?%#[]";

String encodePercentEscapesPerRFC2396(const String& text);
String encodePercentEscapesPerRFC2396ButNotButAlso(const String& text, const String& leave, const String& escape);
String encodePercentEscapesStrictlyPerRFC2396(const String& text);  // doesn't escape existing escapes again
String decodeAllPercentEscapes(const String& text);                 // null if an escape is invalid

// A list gives one name=value pair for each of its strings. Its other elements, and values that can't be converted to a
// string, fail an assertion and are left out.
String stringWithQueryDictionary(const Dictionary& dictionary);

// Pairs are separated by & or ;. Names and values aren't decoded. If a name occurs several times, its last value
// counts.
Dictionary queryDictionaryUsingEncoding(const String& query, NSStringEncoding encoding);
Dictionary queryDictionaryUsingEncoding(const Ref<NSURL>& url, NSStringEncoding encoding);  // null without a query
