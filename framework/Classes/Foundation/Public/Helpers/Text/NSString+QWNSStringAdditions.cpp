#include <cstdlib>

#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringAdditions.h"
#include "platform/Foundation/Text/NSStringEncoding.h"

String stringWithNewUUID() {
  uint8_t bytes[16];
  arc4random_buf(bytes, sizeof bytes);
  bytes[6] = (bytes[6] & 0x0F) | 0x40;  // version 4: a random UUID
  bytes[8] = (bytes[8] & 0x3F) | 0x80;
  std::string text;
  for (int i = 0; i < 16; ++i) text += format(i >= 4 && i <= 10 && i % 2 == 0 ? "-%02X" : "%02X", bytes[i])->utf8();
  return text;
}

String stringByTruncatingToLengthWithEllipsisString(const String& text, uint64_t length, const String& ellipsis) {
  if (!text || length >= text->length()) return text;
  if (ellipsis->length() >= length) return ellipsis->substringToIndex(length);
  auto keptLength = length - ellipsis->length();
  // An emoji, for example, is two characters long and must not be split.
  bool splitsCharacter = (text->characterAtIndex(keptLength) & 0xFC00) == 0xDC00;
  return text->substringToIndex(keptLength - splitsCharacter)->stringByAppendingString(ellipsis);
}
String stringUsingASCIIEncoding(const String& text) {
  return text ? dataUsingEncodingAllowLossyConversion(text, NSASCIIStringEncoding, true)->text() : text;
}
String stringByTrimmingLeadingAndEndingSpaces(const String& text) {
  if (!text) return {};
  auto space = NSCharacterSet::whitespaceAndNewlineCharacterSet();
  size_t from = 0;
  while (from < text->length() && space->characterIsMember(text->characterAtIndex(from))) ++from;
  return text->substringFromIndex(from);
}
