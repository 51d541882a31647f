/*
 * Checks the text classes, largely with tables of inputs and expected results: predicates,
 * character sets, the scanner, attributed texts and the conversion of HTML to plain text. Lengths
 * and ranges count UTF-16 units, so an emoji takes two. Malformed input is part of most tables,
 * since it must lead to an exception, a null text or an unchanged text, depending on the class.
 */
#include <gtest/gtest.h>

#include <ctime>

#include "platform/Foundation/Text/HTMLText.h"
#include "platform/Foundation/Text/NSAttributedString.h"
#include "platform/Foundation/Text/NSPredicate.h"
#include "platform/Foundation/Text/NSScanner.h"
#include "platform/Foundation/Text/NSStringEncoding.h"

namespace {

Dictionary film(const char* name, int year, const Array& actors) {
  return dictionaryOf({{"name", name}, {"year", box(year)}, {"actors", actors}});
}

TEST(Predicate, ReadsFormats) {
  auto actors = arrayOf(dictionaryOf({{"name", "Ada"}}), dictionaryOf({{"name", "Bo"}}));
  auto alba = dictionaryOf({{"film", film("Alba", 1960, actors)}, {"note", "it's"}});
  struct Case {
    const char* format;
    Array arguments;
    bool holds;
  };
  // A dotted name follows nested dictionaries, and ANY needs one match in a list. MATCHES compares
  // the whole text: "[A-Z]l" fits only the start of "Alba" and fails, "[A-Z]l.*" holds. A missing
  // key equals NSNull.
  for (auto& c : {Case{"film.name == %@", arrayOf("Alba"), true},
                  {"(film.name = 'Alba')AND (film.year == 1961)", arrayOf(), false},
                  {"film.name == 'x' or film.year != 1961", arrayOf(), true},
                  {"film.name IN %@", arrayOf(arrayOf("Alba", "Brume")), true},
                  {"(ANY film.actors.name == 'Bo') AND (note == \"it's\")", arrayOf(), true},
                  {"ANY film.actors.name == 'Cy'", arrayOf(), false},
                  {"self = %@", arrayOf(alba), true},
                  {"film.name MATCHES %@", arrayOf("[A-Z]l"), false},
                  {"SELF.film.name MATCHES %@", arrayOf("[A-Z]l.*"), true},
                  {"missing == %@", arrayOf(NSNull::null()), true}})
    EXPECT_EQ(NSPredicate::predicateWithFormatArgumentArray(c.format, c.arguments)->evaluateWithObject(alba), c.holds)
        << c.format;

  // These fail when the format is read, before there is an object to test; "name == %@" fails
  // because its argument is missing.
  for (auto format : {"", "name", "name ==", "(name == 'a'", "name == 'a", "name == %@", "name ~ 2", "name == 'a' 'b'"})
    EXPECT_THROW(NSPredicate::predicateWithFormat(format), NSException) << format;
  // Nesting this deep must end in an exception and not exhaust the stack.
  EXPECT_THROW(NSPredicate::predicateWithFormat(std::string(100000, '(')), NSException);
  EXPECT_THROW(NSPredicate::predicateWithFormat("SELF MATCHES '('")->evaluateWithObject("x"), NSException);
}

TEST(Predicate, CanBeAKeyAndFilterLists) {
  auto matches = [](const char* type) { return NSPredicate::predicateWithFormat("SELF MATCHES %@", type); };
  auto converters = dictionaryOf({{matches("text/.*"), "text"}, {matches("image/.*"), "image"}});
  // The key is a new predicate, so the lookup works only if predicates with the same format and
  // arguments are equal and have the same hash.
  EXPECT_TRUE(equal(converters[matches("image/.*")], "image"));
  auto yes = NSPredicate::predicateWithValue(true);
  EXPECT_TRUE(yes->evaluateWithObject(nullptr) && equal(yes, yes));
  // Predicates made from a value or a block have no format to compare, so they equal only
  // themselves.
  EXPECT_FALSE(equal(yes, NSPredicate::predicateWithValue(true)));
  auto longTexts = NSPredicate::predicateWithBlock([](auto& o) { return as<NSString>(o)->length() > 2; });
  EXPECT_TRUE(equal(filteredArrayUsingPredicate(arrayOf("a", "abc", "ab", "né😀"), longTexts), arrayOf("abc", "né😀")));
  auto list = make<NSMutableArray>();
  for (int i = 0; i < 3; ++i) list->addObject(format("text %d", i));  // only the list owns these texts
  // The first call empties the list, so filtering must hold its own references to the texts.
  // Otherwise "text 2" would be gone before its turn.
  auto emptiesList = NSPredicate::predicateWithBlock([&](auto& text) {
    list->removeAllObjects();
    return as<NSString>(text)->hasSuffix("2");
  });
  EXPECT_TRUE(equal(filteredArrayUsingPredicate(list, emptiesList), arrayOf("text 2")));
}

TEST(CharacterSets, AreFoundByName) {
  struct Case {
    const char *name, *bytes, *text;
  };
  // A null text stands for failure: the byte 0xE9 alone is neither UTF-8 nor ASCII, and the last
  // two names are unknown.
  for (auto& c : {Case{"iso-8859-1", "caf\xE9", "café"},
                  {"UTF-8", "café", "café"},
                  {"utf-8", "caf\xE9", nullptr},
                  {"us-ascii", "caf\xE9", nullptr},
                  {"windows-1252", "\x80", "€"},
                  {"Shift_JIS", "\x83\x65", "テ"},
                  {"klingon", "a", nullptr},
                  {"", "a", nullptr}})
    EXPECT_TRUE(equal(textInCharacterSet(make<NSData>(c.bytes), c.name), String(c.text))) << c.name;
}

TEST(Scanner, SkipsSpaceAndStopsAtTheGivenCharacters) {
  auto scanner = make<NSScanner>("  one & two;;\nthree ");
  auto stops = NSCharacterSet::characterSetWithCharactersInString("&;");
  String piece;
  std::string found;
  while (!scanner->isAtEnd()) {
    // Space is skipped before a piece but kept at its end, hence "one " and "three ". The line
    // break after ";;" is skipped in the same way before "three".
    if (scanner->scanUpToCharactersFromSetIntoString(stops, &piece)) found += piece->utf8() + "|";
    scanner->scanCharactersFromSetIntoString(stops);
  }
  EXPECT_EQ(found, "one |two|three |");

  scanner = make<NSScanner>("a <b> c");
  // The text starts with "a", so nothing is scanned, which counts as a failure.
  EXPECT_FALSE(scanner->scanUpToStringIntoString("a"));
  EXPECT_TRUE(scanner->scanUpToStringIntoString("<") && scanner->scanUpToStringIntoString(">", &piece));
  EXPECT_EQ(piece->utf8(), "<b");
  // No further "<" follows, so the scan takes the rest of the text and still succeeds.
  EXPECT_TRUE(scanner->scanUpToStringIntoString("<", &piece) && scanner->isAtEnd());
  EXPECT_EQ(piece->utf8(), "> c");
}

TEST(AttributedText, KeepsAttributesByRange) {
  auto red = dictionaryOf({{"colour", "red"}});
  auto text = make<NSMutableAttributedString>("né😀", red);
  text->appendAttributedString(make<NSAttributedString>(" and more"));
  text->appendAttributedString(make<NSAttributedString>("", red));
  // "né😀" has 1 + 1 + 2 units and " and more" has 9. The empty text appended last adds no part,
  // even though its attributes differ from those before it.
  EXPECT_EQ(text->length(), 13u);
  EXPECT_EQ(text->parts().size(), 2u);

  // Covers units 2 to 7, the emoji and " and", and so splits both parts in two.
  text->addAttributeValueRange("font", "bold", {2, 6});
  EXPECT_EQ(text->description()->utf8(), "né{colour = red}😀{colour = red; font = bold} and{font = bold} more{}");
  NSRange range;
  // Index 3 is the second half of the emoji. The range returned is that of its part, although the
  // next part is bold too.
  EXPECT_TRUE(equal(text->attributeAtIndexEffectiveRange("font", 3, &range), "bold"));
  EXPECT_EQ(range, (NSRange{2, 2}));
  // The range would end at 14, beyond the length of 13; the index below is the first one past the
  // end.
  EXPECT_THROW(text->addAttributeValueRange("font", "bold", {10, 4}), NSException);
  EXPECT_THROW(text->attributesAtIndexEffectiveRange(13), NSException);

  auto copy = text->copy();
  EXPECT_TRUE(equal(copy, text));
  text->addAttributeValueRange("font", "plain", {0, 1});
  EXPECT_FALSE(equal(copy, text));
  // A null value removes the attribute, and neighbours that have become equal are joined again,
  // which leaves the two parts from the start.
  text->addAttributeValueRange("font", nullptr, {0, text->length()});
  EXPECT_EQ(text->parts().size(), 2u);
}

TEST(TextOfPage, ContainsWhatThePageShows) {
  // A null text means that the page must come back unchanged. References are decoded once, so
  // "&amp;eacute;" becomes "&eacute;"; the number 146 is read as in windows-1252, and numbers that
  // stand for no usable character vanish. Line breaks in the source become spaces in a page with
  // paragraphs, but stay where there are only inline tags or references.
  const std::pair<const char*, const char*> cases[] = {
      // character references
      {"Au c&oelig;ur de l&rsquo;hiver&nbsp;: 1 &lt; 2 &amp; 3", "Au cœur de l’hiver : 1 < 2 & 3"},
      {"l&#146;&#233;t&#xE9;, l&#x92;hiver &#128512;", "l’été, l’hiver 😀"},
      {"&eacute;&#55357;&#0;&#999999999;&#13;.", "é."},
      {"&amp;eacute;", "&eacute;"},
      {"one&#10;two\nthree &amp; four", "one\ntwo\nthree & four"},
      // line breaks
      {"<p>Tom\n  &amp; <em>Anna</em>.</p>\n\n<p>&nbsp;</p><P class='a>b'>Fin.<br />2 < 3</P>",
       "Tom & Anna.\nFin.\n2 < 3"},
      {"Genres:<ul><li>comedy<li>crime</ul>and more", "Genres:\ncomedy\ncrime\nand more"},
      {"Tom's <b>first</b> film.\nAnd <i>last</i>", "Tom's first film.\nAnd last"},
      // content that isn't displayed
      {"a<!-- <p>b</p> -->c<style>p > b { }</style><SCRIPT>if (a<b) '</p>'</script>d", "acd"},
      {"<img src=\"a.jpg\" alt='x > y'>Tom", "Tom"},
      {"<![CDATA[<p>Tom</p>]]>", "Tom"},
      {"<p>Tom and <a href=\"https://exam", "Tom and"},
      // texts that aren't HTML
      {"2 < 3 & 4 > 1, x<y && y>z", nullptr},
      {"<Untitled> &c. &; &#; &#x; &nothing; </3 <", nullptr},
      {" two \n  lines ", nullptr},
      {"", nullptr}};
  for (auto& [page, text] : cases) EXPECT_EQ(textOfPage(page)->utf8(), text ? text : page);
  EXPECT_FALSE(textOfPage(nullptr));
}

// Reading a long text must not take long, even if it is malformed.
TEST(TextOfPage, MayBeVeryLong) {
  // Each part opens something that is often never closed. If every "<!--" were searched to the end
  // for its close, 125,000 of them with 250,000 bytes ahead on average would take about 31 billion
  // steps.
  for (std::string part :
       {"<", "<a ", "<a b=\"", "<a b='\">", "</a", "<!--", "<p>", "<script>", "&", "&#1", "&lt;", "a ]]>"}) {
    std::string page = "<p>";
    while (page.size() < 500'000) page += part;
    // Measures the processor time of this process, so other programs on a busy machine hardly
    // affect the limit.
    auto start = std::clock();
    textOfPage(page);
    EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 5) << part;
  }
}

}  // namespace
