/*
 * Checks the helpers for raw bytes: Base64 in both directions, inflating of zlib and gzip data,
 * the search for a pattern in a range, and digests as hexadecimal text. Each test calls free
 * functions on small inputs and compares complete results, so the tests share no state and can run
 * in any order.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Helpers/Data/NSData+QWNSDataBase64Additions.h"
#include "framework/Classes/Foundation/Public/Helpers/Data/NSData+QWNSDataCompression.h"
#include "framework/Classes/Foundation/Public/Helpers/Data/NSData+QWNSDataMatching.h"
#include "framework/Classes/Foundation/Public/Helpers/Data/NSData+QWNSDataSHA1Additions.h"
#include "platform/Foundation/Files/Decompressor.h"
#include "tests/Packed.h"

namespace {

TEST(Base64, IsWrittenInLinesOfSixtyFourLetters) {
  auto encoded = [](std::string bytes) { return base64EncodedString(make<NSData>(bytes))->utf8(); };
  EXPECT_EQ(encoded(""), "");
  EXPECT_EQ(encoded("a"), "YQ==");
  EXPECT_EQ(encoded("ab"), "YWI=");
  // The bits of these bytes form the groups 62, 63, 63 and 62, which covers both digits that are
  // neither letters nor numbers.
  EXPECT_EQ(encoded("\xFB\xFF\xFE"), "+//+");
  // 48 bytes fill one line of 64 letters exactly, and no line break follows. The 49th byte starts
  // the next line.
  EXPECT_EQ(encoded(std::string(48, 'a')).size(), 64u);
  auto lines = encoded(std::string(49, 'a'));
  EXPECT_EQ(lines.substr(64), "\r\nYQ==");
  EXPECT_EQ(dataWithBase64EncodedString(lines)->string(), std::string(49, 'a'));
}

TEST(Base64, IsReadWithoutInvalidCharacters) {
  // Padding is skipped like a space: "YQ==YQ==" is read as the single group YQYQ, which gives the
  // bytes 61, 06 and 10. Three letters hold 18 bits, enough for two bytes. A letter beyond ASCII
  // voids the whole text.
  for (auto [text, bytes] :
       {std::pair{"YW Jj\r\n", "abc"}, {"YWJ", "ab"}, {"YQ==YQ==", "a\x06\x10"}, {"=", ""}, {"YWJjé", ""}})
    EXPECT_EQ(dataWithBase64EncodedString(text)->string(), bytes) << text;
}

TEST(Inflating, ReturnsTheCompleteContentOrNull) {
  std::string uncompressed(100000, 'x');
  for (int windowBits : {15, 15 + 16}) {  // zlib, gzip
    auto bytes = packed(uncompressed, windowBits);
    EXPECT_EQ(inflatedData(make<NSData>(bytes))->string(), uncompressed);
    // The last byte belongs to the checksum or length after the content, so even complete content
    // is refused if its end is missing.
    EXPECT_FALSE(inflatedData(make<NSData>(bytes.substr(0, bytes.size() - 1))));
    // The second argument limits the size of the result. One byte too few gives null, not a
    // shortened text.
    EXPECT_FALSE(decompress(bytes, uncompressed.size() - 1));
  }
  EXPECT_FALSE(inflatedData(make<NSData>("x")));
  auto none = make<NSData>();
  EXPECT_EQ(inflatedData(none), none);
}

TEST(Matching, FindsThePatternInsideTheRange) {
  auto indexOf = [](const char* bytes, const char* pattern, NSRange range) {
    return indexOfDataSearchRange(make<NSData>(bytes), make<NSData>(pattern), range);
  };
  EXPECT_EQ(indexOf("abaabab", "abab", {0, 7}), 3u);
  EXPECT_EQ(indexOf("abaabab", "abab", {4, 3}), NSNotFound);
  EXPECT_EQ(indexOf("abaabab", "abab", {0, 6}), NSNotFound);
  // The end of this range overflows if it is computed as location plus length. The range must
  // reach to the end of the data instead.
  EXPECT_EQ(indexOf("abaabab", "abab", {1, UINT64_MAX}), 3u);
  EXPECT_EQ(indexOf("", "a", {0, 0}), NSNotFound);
  EXPECT_EQ(indexOf("a", "", {0, 1}), NSNotFound);
}

TEST(Digests, MatchTheirStandards) {
  auto text = [](const Data& data) { return hexadecimalRepresentation(data)->utf8(); };
  EXPECT_EQ(text(dataWithSHA1EncodedString("")), "DA39A3EE5E6B4B0D3255BFEF95601890AFD80709");
  EXPECT_EQ(text(dataWithSHA1EncodedString("abc")), "A9993E364706816ABA3E25717850C26C9CD0D89D");
  EXPECT_EQ(text(dataWithMD5EncodedString("")), "D41D8CD98F00B204E9800998ECF8427E");
  // The explicit length is needed because the bytes begin with a zero, which would end a C string.
  EXPECT_EQ(text(make<NSData>(std::string("\0\xAB\x0F", 3))), "00AB0F");
}

}  // namespace
