/*
 * Computes digests of a string's UTF-8 bytes as raw data, which can then be turned into
 * hexadecimal text; null gives null in each step.
 */
#include "framework/Classes/Foundation/Public/Helpers/Data/NSData+QWNSDataSHA1Additions.h"
#include "platform/Foundation/Files/Digests.h"

Data dataWithSHA1EncodedString(const String& text) { return text ? make<NSData>(sha1(text->utf8())) : nullptr; }
Data dataWithMD5EncodedString(const String& text) { return text ? make<NSData>(md5(text->utf8())) : nullptr; }
String hexadecimalRepresentation(const Data& data) {
  if (!data) return {};
  static constexpr char digits[] = "0123456789ABCDEF";
  std::string text;
  // A char may be signed, so the mask is needed after the shift too: the byte AB can be -85, which
  // shifts to -6, and only `& 15` turns that into 10, the index of A.
  for (auto byte : data->string()) (text += digits[byte >> 4 & 15]) += digits[byte & 15];
  return text;
}
