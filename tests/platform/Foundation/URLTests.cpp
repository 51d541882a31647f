/*
 * Checks how URL text is split, validated and escaped. NSURL accepts only text that is already
 * escaped properly and returns null for the rest, while addMissingEscapes turns loosely written
 * addresses into text it accepts. The other helpers add and remove escapes in single parts.
 */
#include <gtest/gtest.h>

#include "platform/Foundation/Web/WebAddress.h"

namespace {

// Tells a part that is absent from one that is empty, such as the query of "a/b:c?".
std::string text(const String& part) { return part ? part->utf8() : "none"; }

TEST(URLs, AreSplitIntoParts) {
  struct Case {
    const char *url, *scheme, *host, *path, *query, *fragment;
  };
  // The host comes without user, password and port, but an IPv6 address keeps its brackets. The
  // path is unescaped, the query is not. In the last case the colon follows a slash, so it doesn't
  // end a scheme.
  for (auto& c : {Case{"http://me:pw@host:80/a%20b/c?x=%20y#z", "http", "host", "/a b/c", "x=%20y", "z"},
                  {"http://[::1]:8080/", "http", "[::1]", "/", "none", "none"},
                  {"file:///tmp/a", "file", "none", "/tmp/a", "none", "none"},
                  {"about:blank", "about", "none", "blank", "none", "none"},
                  {"a/b:c?", "none", "none", "a/b:c", "", "none"}}) {
    auto url = NSURL::URLWithString(c.url);
    ASSERT_TRUE(url) << c.url;
    EXPECT_EQ(text(url->scheme()), c.scheme) << c.url;
    EXPECT_EQ(text(url->host()), c.host) << c.url;
    EXPECT_EQ(text(url->path()), c.path) << c.url;
    EXPECT_EQ(text(url->query()), c.query) << c.url;
    EXPECT_EQ(text(url->fragment()), c.fragment) << c.url;
  }
}

TEST(URLs, RejectInvalidText) {
  for (auto bad : {"", "a b", "é", "100%", "%4x", "a#b#c", "<a>"}) EXPECT_FALSE(NSURL::URLWithString(bad)) << bad;
  // The explicit length keeps the null character in the string. A plain literal would end at it
  // and leave the valid URL "a".
  EXPECT_FALSE(NSURL::URLWithString(make<NSString>(std::string_view("a\0b", 3))));
}

TEST(URLs, OfFilesReturnTheirPaths) {
  // An unescaped # or ? would start a fragment or a query and cut the path short.
  auto url = NSURL::fileURLWithPath("/tmp/é #1?.png");
  EXPECT_EQ(text(url->absoluteString()), "file:///tmp/%C3%A9%20%231%3F.png");
  EXPECT_TRUE(url->isFileURL());
  EXPECT_EQ(text(url->path()), "/tmp/é #1?.png");
  EXPECT_TRUE(equal(url, NSURL::fileURLWithPath("/tmp/é #1?.png")));
}

TEST(PercentEscapes, AreAddedWhereTheyAreMissing) {
  // Complete escapes such as %20 and %41 stay, while a % without two hex digits becomes %25, so
  // "%4x" turns into "%254x". Only the first # separates a fragment, later ones are escaped.
  for (auto [written, url] : {std::pair("http://[::1]/a%20b?x=[1]#y", "http://[::1]/a%20b?x=[1]#y"),
                              {"http://[::1]/é a|b", "http://[::1]/%C3%A9%20a%7Cb"},
                              {"/?off=20%&%4x%41%4", "/?off=20%25&%254x%41%254"},
                              {"a#b#c#", "a#b%23c%23"}}) {
    EXPECT_EQ(text(addMissingEscapes(written)), url);
    EXPECT_TRUE(NSURL::URLWithString(url));
  }
}

TEST(PercentEscapes, AreAddedAndRemoved) {
  EXPECT_EQ(text(addPercentEscapes("a b/é%\"~")), "a%20b/%C3%A9%25%22~");
  // The second argument lists characters to leave alone, the third those to escape in addition,
  // even a plain letter: "a" becomes %61.
  EXPECT_EQ(text(addPercentEscapes("a b/é", "é ", "/a")), "%61 b%2Fé");
  EXPECT_EQ(text(removePercentEscapes("%C3%a9+%2F")), "é+/");
  // The last one is a complete escape, but its byte is only the first half of a UTF-8 character.
  for (auto bad : {"%", "%4", "%zz", "%C3"}) EXPECT_FALSE(removePercentEscapes(bad)) << bad;
  auto editable = make<NSMutableString>("plain");
  // Nothing needs unescaping here, yet the result must not change along with the editable string.
  auto result = removePercentEscapes(editable);
  editable->setString("changed");
  EXPECT_EQ(text(result), "plain");
}

}  // namespace
