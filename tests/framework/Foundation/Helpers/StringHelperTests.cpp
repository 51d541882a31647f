/*
 * Checks text helpers for percent escapes, query strings, tags, validation, truncation, ASCII and
 * UUIDs. Several tests run through tables or lists of inputs, which makes a new case one more
 * entry. Where input is unsupported, a Log created before the call captures the messages that are
 * expected along with the result. Null text gives null or false instead of failing.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+Parsing.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringURIQueryAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+QWNSStringValidationsAdditions.h"
#include "platform/Foundation/Time/NSLocale.h"
#include "tests/Log.h"

namespace {

TEST(PercentEscapes, ReplaceTheRequestedCharacters) {
  // Escapes are made from UTF-8 bytes, so é takes two. The / and ? of a URL stay, while a bare %
  // is escaped.
  EXPECT_EQ(encodePercentEscapesPerRFC2396("a b/c?é<%")->utf8(), "a%20b/c?%C3%A9%3C%25");
  // The second argument lists characters to leave alone, the third additional ones to escape.
  EXPECT_EQ(encodePercentEscapesPerRFC2396ButNotButAlso("a b/c", " ", "/")->utf8(), "a b%2Fc");
  // An existing escape isn't escaped again: %20 stays and doesn't become %2520.
  EXPECT_EQ(encodePercentEscapesStrictlyPerRFC2396("a%20b c")->utf8(), "a%20b%20c");
  EXPECT_EQ(decodeAllPercentEscapes("a%20%C3%A9")->utf8(), "a é");

  Log log;
  // No digits, digits that aren't hexadecimal, and the first byte of an incomplete UTF-8 sequence.
  // Decoding gives null, and strict encoding returns the text unchanged.
  for (auto broken : {"100%", "%zz", "%C3"}) {
    EXPECT_FALSE(decodeAllPercentEscapes(broken));
    EXPECT_EQ(encodePercentEscapesStrictlyPerRFC2396(broken)->utf8(), broken);
  }
  EXPECT_TRUE(log.has("[NSString decodeAllPercentEscapes]: CF and Cocoa different for 100%"));
}

TEST(QueryDictionary, BecomesAQuery) {
  struct Case {
    Dictionary dictionary;
    const char* query;
  };
  // An array repeats its key for each element. An empty one adds nothing but its separator, hence
  // the leading & before n. Large numbers are written without an exponent.
  for (auto& c : {Case{dictionaryOf({{"q", "a b&c"}}), "q=a%20b%26c"},
                  {dictionaryOf({{"ids", arrayOf("1", "2")}, {"n", box(5)}}), "ids=1&ids=2&n=5"},
                  {dictionaryOf({{"none", arrayOf()}, {"n", box(12345678.25)}}), "&n=12345678.25"},
                  {dictionaryOf({{"é", "-_.~/?=&+%"}}), "%C3%A9=-_.~%2F%3F%3D%26%2B%25"},
                  {dictionaryOf({}), ""}})
    EXPECT_EQ(stringWithQueryDictionary(c.dictionary)->utf8(), c.query);

  Log log;
  // Array elements must be strings, so 1 is skipped and "2" kept. Unsupported values are logged by
  // class and leave no separator behind.
  auto query = stringWithQueryDictionary(dictionaryOf(
      {{"ids", arrayOf(1, "2")}, {"object", NSLocale::currentLocale()}, {"null", NSNull::null()}, {"a", "b"}}));
  EXPECT_EQ(query->utf8(), "ids=2&a=b");
  EXPECT_TRUE(log.has("Array value not supported: NSNumber"));
  EXPECT_TRUE(log.has("Parameter type cannot be converted to string: NSLocale"));
  EXPECT_TRUE(log.has("Parameter type cannot be converted to string: NSNull"));
}

TEST(QueryDictionary, IsReadFromAQuery) {
  // Both & and ; separate pairs, and a later a replaces the earlier one. Only the first = splits a
  // pair, values stay escaped, and d is skipped because it has no value.
  auto expected = dictionaryOf({{"a", "3"}, {"b", "2"}, {"c", "x=y%20z"}});
  EXPECT_TRUE(
      equal(queryDictionaryUsingEncoding(String("&&a=1&b=2;c=x=y%20z&d&a=3&"), NSUTF8StringEncoding), expected));
  EXPECT_EQ(queryDictionaryUsingEncoding(String(""), NSUTF8StringEncoding)->count(), 0u);
  // The query ends before the fragment, so "top" isn't part of the name.
  auto url = NSURL::URLWithString("scheme://film?id=7&name=Alba#top");
  EXPECT_TRUE(
      equal(queryDictionaryUsingEncoding(url, NSUTF8StringEncoding), dictionaryOf({{"id", "7"}, {"name", "Alba"}})));
  // A URL without a query gives null, unlike empty text, which gives an empty dictionary.
  EXPECT_FALSE(queryDictionaryUsingEncoding(NSURL::URLWithString("scheme://film"), NSUTF8StringEncoding));
}

TEST(Texts, LoseTagsAndCharacters) {
  struct Case {
    const char *text, *result;
  };
  // A < with no tag to open stays, even if a real tag follows it. A lone > disappears from text
  // without any <, but stays in "a > b < c".
  for (auto& c : {Case{"<p>Hello</p>", "Hello"},
                  {"a<b>c", "ac"},
                  {"<p class=\"x\">One <i>two</i> <i>three</i></p>\n", "One two three\n"},
                  {"x > y", "x  y"},
                  {"a < b", "a < b"},
                  {"a > b < c", "a > b < c"},
                  {"<i>1</i> < 2 <i>or</i> 3", "1 < 2 or 3"},
                  {"", ""}})
    EXPECT_EQ(stringByDeletingHTMLTags(c.text)->utf8(), c.result);
  EXPECT_EQ(stringByRemovingCharactersInSet("(514) 555-é", NSCharacterSet::decimalDigitCharacterSet())->utf8(),
            "() -é");
}

TEST(Texts, AreValidatedCompletely) {
  EXPECT_TRUE(isValidFormat("abc", "[a-c]+"));
  // The whole text has to match, not just its first three characters.
  EXPECT_FALSE(isValidFormat("abcd", "[a-c]+"));
  // The last part of the domain takes two to six letters: "museum" passes, while "o" and "library"
  // don't.
  for (auto valid : {"ada@example.org", "a.b_c%d+e-f@mail.example.museum"}) EXPECT_TRUE(isValidEmail(valid)) << valid;
  for (auto invalid : {"ada", "ada@example", "ada@example.o", "ada@example.library", "a da@example.org", "@example.org",
                       "ada@example.org ", ""})
    EXPECT_FALSE(isValidEmail(invalid)) << invalid;
}

TEST(Texts, AreTruncatedTrimmedAndReducedToASCII) {
  auto shortened = [](uint64_t length, const char* ellipsis) {
    return stringByTruncatingToLengthWithEllipsisString("abcdefgh", length, ellipsis)->utf8();
  };
  // The length includes the ellipsis: 5 leaves two letters and three dots. If the ellipsis alone
  // is too long, it is cut as well.
  EXPECT_EQ(shortened(5, "..."), "ab...");
  EXPECT_EQ(shortened(8, "..."), "abcdefgh");
  EXPECT_EQ(shortened(2, "..."), "..");
  // The emoji takes two UTF-16 units. After the ellipsis three units remain, which would split it,
  // so it is dropped whole.
  EXPECT_EQ(stringByTruncatingToLengthWithEllipsisString("ab😀cdef", 4, "…")->utf8(), "ab…");
  // Spaces, tabs and line breaks are removed from the start, while the two spaces after b remain.
  EXPECT_EQ(stringByTrimmingLeadingAndEndingSpaces(" \n\t b  ")->utf8(), "b  ");
  EXPECT_EQ(stringByTrimmingLeadingAndEndingSpaces("  ")->utf8(), "");
  // Accents are dropped and № is spelled out. A character without an ASCII form gives one question
  // mark, even a Hangul syllable that decomposes into several parts.
  EXPECT_EQ(stringUsingASCIIEncoding("Élève № 日각")->utf8(), "Eleve No ??");
}

TEST(Texts, OfAnyLengthAreProcessedQuickly) {
  constexpr int count = 100'000;
  std::string tags, doubled, accents;
  for (int i = 0; i < count; ++i) {
    // The numbers make each tag a different text, so replacing one tag throughout the string can't
    // remove the others as well.
    tags += "<a id=" + std::to_string(i) + ">x</a>";
    doubled += "<<a id=" + std::to_string(i) + ">x";
    accents += "é";
  }
  EXPECT_EQ(stringByDeletingHTMLTags(tags)->utf8(), std::string(count, 'x'));
  EXPECT_EQ(stringByDeletingHTMLTags(doubled)->utf8(), std::string(count, 'x'));
  EXPECT_EQ(stringUsingASCIIEncoding(accents)->utf8(), std::string(count, 'e'));
  // A matcher that recursed for each of the 200,000 characters could exhaust the stack.
  EXPECT_TRUE(isValidFormat(std::string(2 * count, 'x'), "(x|y)*"));
}

TEST(Texts, ThatAreNullResultInNull) {
  for (auto change : {encodePercentEscapesPerRFC2396, encodePercentEscapesStrictlyPerRFC2396, decodeAllPercentEscapes,
                      stringByDeletingHTMLTags, stringUsingASCIIEncoding, stringByTrimmingLeadingAndEndingSpaces})
    EXPECT_FALSE(change(nullptr));
  EXPECT_FALSE(stringByTruncatingToLengthWithEllipsisString(nullptr, 5, "..."));
  EXPECT_FALSE(queryDictionaryUsingEncoding(String(), NSUTF8StringEncoding));
  EXPECT_FALSE(isValidEmail(nullptr));
}

TEST(UUIDs, AreRandomAndWellFormed) {
  auto one = stringWithNewUUID();
  // The fixed 4 marks a random UUID, and 8, 9, A or B its variant.
  EXPECT_TRUE(isValidFormat(one, "[0-9A-F]{8}-[0-9A-F]{4}-4[0-9A-F]{3}-[89AB][0-9A-F]{3}-[0-9A-F]{12}")) << one->utf8();
  EXPECT_FALSE(equal(one, stringWithNewUUID()));
}

}  // namespace
