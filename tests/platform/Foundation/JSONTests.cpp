/*
 * Checks the reading and writing of JSON, mainly by a round trip: `read` turns a text into
 * objects, `written` turns them back, and the texts are compared. A failure shows as a null object
 * from `read` and as "none" from `written`.
 */
#include <gtest/gtest.h>

#include "platform/Foundation/Archives/NSJSONSerialization.h"

namespace {

Object read(const std::string& text, Ref<NSError>* error = nullptr) {
  return NSJSONSerialization::JSONObjectWithData(make<NSData>(text), error);
}
std::string written(const Object& object) {
  auto data = NSJSONSerialization::dataWithJSONObject(object);
  // Can't be mistaken for a written text, which would have quotes around it.
  return data ? data->string() : "none";
}

TEST(JSON, IsWrittenAsItWasRead) {
  // The order of keys must survive ("b" before "a"), as must the integer limits, which a double
  // would round.
  for (std::string text : {R"({"b":1,"a":[true,false,null,-2.5,0.1],"é\n\u0001\"":{}})", "18446744073709551615",
                           "\"x\"", "-9223372036854775808", "[]", R"(["a\u0000b"])",
                           R"("in the midst \u001f of a text that is so long that it is looked through in blocks")"})
    EXPECT_EQ(written(read(text)), text);
  EXPECT_TRUE(is<NSMutableDictionary>(read("{}")) && is<NSMutableArray>(read("[]")));
}

TEST(JSON, IsReadDespiteCommentsAndInvalidCharacters) {
  struct Case {
    const char *text, *read;
  };
  // The separators U+2028 and U+2029 count as space, end a line comment, and stay unchanged inside
  // strings. Half of a surrogate pair becomes U+FFFD, but an escaped backslash before "ud83d"
  // starts no escape. A repeated key keeps its first place and takes its last value.
  for (auto& c : {Case{"{ // one \"\n \"a\": /* two */ 1 } trailing", R"({"a":1})"},
                  {"[\u20281,\u2029\u00852] // x", "[1,2]"},
                  {"[1, // x\u2028 2]", "[1,2]"},
                  {"[\"\u2028\"]", "[\"\u2028\"]"},
                  {"[\"\xFF\"]", "[\"\uFFFD\"]"},
                  {R"(["\ud83d\ude00", "\ud83dx", "\udE00", "\\ud83d"])", R"(["😀","�x","�","\\ud83d"])"},
                  {"\xEF\xBB\xBF[1]", "[1]"},
                  {R"("\udE00")", "\"�\""},
                  {"\xEF\xBB\xBF\"\\ud83d\"", "\"�\""},
                  {"/**//*\n \" */ [\"\u2028\"]", "[\"\u2028\"]"},
                  {R"({"released_first_at_home":1,"released_later_at_home":2})",
                   R"({"released_first_at_home":1,"released_later_at_home":2})"},
                  {R"({"a":1,"b":2,"a":3})", R"({"a":3,"b":2})"}})
    EXPECT_EQ(written(read(c.text)), c.read) << c.text;
}

TEST(JSON, NumbersAreRoundedToTheNearestDouble) {
  // The first number lies just below half of the smallest double, 5e-324, and so becomes 0.
  // Numbers that are too small aren't errors.
  for (auto [text, value] : {std::pair<std::string, double>{"2.4703282292062327e-324", 0},
                             {"5e-324", 5e-324},
                             {"0." + std::string(330, '0') + "123", 0},
                             {"0e309", 0},
                             {"0.00E+4000", 0},
                             {"1.7976931348623157e308", 1.7976931348623157e308}})
    EXPECT_TRUE(equal(read(text), box(value))) << text;
  // Lies more than half a step above the largest double, so it would round to infinity and is
  // refused.
  EXPECT_FALSE(read("1.7976931348623159e308"));
}

TEST(JSON, ErrorsContainTheLine) {
  Ref<NSError> error;
  EXPECT_FALSE(read("{\n\"a\": 1\n\"b\": 2}", &error));
  EXPECT_TRUE(equal(error->userInfo()[NSJSONSerialization::lineKey], box(3)));
  EXPECT_TRUE(error->localizedDescription()->length());
  // The million brackets must give an error and not exhaust the stack.
  for (auto text : {std::string(), std::string("[1"), std::string(R"(["\ud8", "])"),
                    std::string("[\"a control character, at any place: \x1b\"]"), std::string(1000000, '[')})
    EXPECT_FALSE(read(text, &error)) << text.size();
}

TEST(JSON, IsReadAndWrittenToTheSameDepth) {
  std::string deepest = std::string(500, '[') + std::string(500, ']');
  EXPECT_EQ(written(read(deepest)), deepest);
  // 500 levels are the limit: the 501st is refused here in reading, and below in writing.
  EXPECT_FALSE(read("[" + deepest + "]"));
  EXPECT_EQ(written(arrayOf(read(deepest))), "none");
}

TEST(JSON, IsNotWrittenForUnsupportedValues) {
  auto circle = make<NSMutableArray>();
  circle->addObject(circle);
  for (Object object : {Object(circle), Object(make<NSSet>()), Object(dictionaryOf({{box(1), "a"}})), box(1 / 0.0)})
    EXPECT_EQ(written(object), "none");
  // The list owns itself, so it would never be released without this.
  circle->removeAllObjects();
}

}  // namespace
