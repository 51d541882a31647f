/*
 * Wraps the Base64 coder for strings and data objects, and adds the splitting into lines.
 */
#include "framework/Classes/Foundation/Public/Helpers/Data/NSData+QWNSDataBase64Additions.h"
#include "platform/Foundation/Text/Base64.h"
#include "platform/Foundation/Text/NSStringEncoding.h"

// Three bytes become four characters, so 48 bytes fill a line of 64. The number must stay a
// multiple of 3, or there would be padding in the middle of the text.
static constexpr size_t lineBytes = 48;

std::string NewBase64Encode(std::string_view bytes, bool separateLines) {
  if (!separateLines) return encodeBase64(bytes);
  std::string text;
  // The separator precedes each line but the first, so the text doesn't end with a line break. 100
  // bytes give lines of 64, 64 and 8 characters.
  for (size_t at = 0; at < bytes.size(); at += lineBytes)
    text += (at ? "\r\n" : "") + encodeBase64(bytes.substr(at, lineBytes));
  return text;
}
std::string NewBase64Decode(std::string_view characters) { return decodeBase64(characters); }

Data dataWithBase64EncodedString(const String& text) {
  // Without lossy conversion, text outside ASCII gives null here, which becomes empty data below,
  // as does a null string.
  auto plain = text ? dataUsingEncodingAllowLossyConversion(text, NSASCIIStringEncoding, false) : Data();
  return make<NSData>(plain ? NewBase64Decode(plain->string()) : std::string());
}
String base64EncodedString(const Data& data) { return data ? String(NewBase64Encode(data->string(), true)) : nullptr; }
