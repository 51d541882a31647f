/*
 * Encodes bytes in groups of three and decodes by collecting six bits per character, using a
 * decoding table that is derived from the encoding one so that the two agree.
 */
#include "platform/Foundation/Text/Base64.h"

#include <array>
#include <cstdint>

static constexpr char base64EncodeLookup[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
static constexpr uint8_t invalid = 65;
static constexpr auto base64DecodeLookup = [] {
  std::array<uint8_t, 256> values{};
  values.fill(invalid);
  for (uint8_t i = 0; i < 64; ++i) values[uint8_t(base64EncodeLookup[i])] = i;
  return values;
}();

std::string encodeBase64(std::string_view bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (size_t at = 0; at < bytes.size(); at += 3) {
    auto group = bytes.substr(at, 3);
    uint32_t bits = 0;
    for (size_t i = 0; i < 3; ++i) bits = bits << 8 | (i < group.size() ? uint8_t(group[i]) : 0);
    // n bytes need n + 1 characters, and "=" fills up the four: the single byte 77 gives 19 and
    // 16, so "TQ==".
    for (size_t i = 0; i < 4; ++i) text += i <= group.size() ? base64EncodeLookup[bits >> (18 - 6 * i) & 63] : '=';
  }
  return text;
}

std::string decodeBase64(std::string_view text) {
  std::string bytes;
  bytes.reserve(text.size() / 4 * 3 + 3);
  uint32_t bits = 0;
  int count = 0;  // the number of bits that don't fill a byte yet
  for (char c : text) {
    auto value = base64DecodeLookup[uint8_t(c)];
    if (value == invalid) continue;
    bits = bits << 6 | value;
    // Fewer than eight bits stay behind after each byte. "TQ" has 12 bits: one byte, and four bits
    // that are dropped.
    if ((count += 6) >= 8) bytes += char(bits >> (count -= 8));
  }
  return bytes;
}
