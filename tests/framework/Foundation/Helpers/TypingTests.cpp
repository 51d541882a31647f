/*
 * Drives the formatting that text fields apply during typing, with each edit given as a range and
 * its replacement. The first phone number function changes the field and places the cursor itself,
 * returning false so that the edit isn't applied twice. The second leaves an accepted edit to its
 * caller, and the last one merely judges an edit.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Helpers/Text/NSString+Formating.h"

namespace {

Ref<UITextField> fieldWith(const char* text) {
  auto field = make<UITextField>(CGRect{{0, 0}, {200, 30}});
  field->setText(text);
  return field;
}

TEST(Typing, FormatsAPhoneNumberAsItGrowsAndShrinks) {
  struct Case {
    const char* before;
    NSRange range;
    const char *typed, *after;
    uint64_t cursor;
  };
  // The third digit closes the area code and moves the cursor behind the space. Deleting the digit
  // after it puts the cursor at 4, behind the last remaining digit and before the parenthesis, so
  // the next deletion reaches a digit.
  for (auto& c : {Case{"", {0, 0}, "5", "(5", 2},
                  {"(51", {3, 0}, "4", "(514) ", 6},
                  {"(514) 55", {8, 0}, "5", "(514) 555", 9},
                  {"(514) 555", {9, 0}, "0", "(514) 555-0", 11},
                  {"(514) 5", {6, 1}, "", "(514) ", 4},
                  {"(514) 555-0", {10, 1}, "", "(514) 555", 9},
                  {"(5", {1, 1}, "", "", 0}}) {
    auto field = fieldWith(c.before);
    EXPECT_FALSE(formatAsPhoneNumberUsingTextFieldRangeReplacementString(field, c.range, c.typed));
    EXPECT_EQ(field->text()->utf8(), c.after) << c.before;
    EXPECT_EQ(field->selectedTextRange()->range(), (NSRange{c.cursor, 0})) << c.before;
  }

  for (auto refused : {"1", "x"}) {  // an eleventh digit, and a letter
    auto full = fieldWith("(514) 555-0199");
    EXPECT_FALSE(formatAsPhoneNumberUsingTextFieldRangeReplacementString(full, {14, 0}, refused));
    EXPECT_EQ(full->text()->utf8(), "(514) 555-0199");
  }
  auto field = fieldWith("(5");
  // Starts past the end, ends past it, and has a sum that wraps around to 1, which a plain check
  // of location plus length would let through.
  for (auto outside : {NSRange{3, 0}, {1, 2}, {UINT64_MAX, 2}})
    EXPECT_FALSE(formatAsPhoneNumberUsingTextFieldRangeReplacementString(field, outside, ""));
  EXPECT_EQ(field->text()->utf8(), "(5");
}

TEST(Typing, FormatsAPhoneNumberWithoutACursor) {
  struct Case {
    const char* before;
    NSRange range;
    const char* typed;
    bool applied;
    const char* after;
  };
  // The typed character is missing from the expected text because true lets the caller insert it:
  // "514" becomes "(514) " before the 5 arrives.
  for (auto& c : {Case{"514", {3, 0}, "5", true, "(514) "},
                  {"(514) 555", {9, 0}, "0", true, "(514) 555-"},
                  {"(514) 555-0199", {14, 0}, "1", false, "(514) 555-0199"},
                  {"51", {2, 0}, "x", false, "51"},
                  {"51", {1, 1}, "", true, "51"}}) {
    auto field = fieldWith(c.before);
    EXPECT_EQ(formatAsPhoneNumberUsingTextFieldForIOS4RangeReplacementString(field, c.range, c.typed), c.applied);
    EXPECT_EQ(field->text()->utf8(), c.after) << c.before;
  }
  // Keeps the last ten of the eleven digits, while getLength counts them all.
  EXPECT_EQ(formatNumber("+1 (514) 555-0199")->utf8(), "5145550199");
  EXPECT_EQ(getLength("+1 (514) 555-0199"), 11u);
}

TEST(Typing, LimitsNumbers) {
  // No field is needed, since the new length follows from the range and the text. A limit of -1
  // means none.
  auto typed = [](NSRange range, const char* text, int64_t minimum, int64_t maximum, bool separators) {
    return formatAsAlphanumericUsingTextFieldRangeReplacementStringMinimumLengthMaximumLengthAllowingFloatingSeparators(
        nullptr, range, text, minimum, maximum, separators);
  };
  // Typing at 3 gives 3 + 1 = 4 characters, which is still allowed; typing at 4 gives 5.
  EXPECT_TRUE(typed({3, 0}, "1", -1, 4, false));
  EXPECT_FALSE(typed({4, 0}, "1", -1, 4, false));
  EXPECT_FALSE(typed({0, 0}, "a", -1, -1, false) || typed({0, 0}, ",", -1, -1, false));
  EXPECT_TRUE(typed({0, 0}, ",", -1, -1, true));
  // Deleting at 2 leaves two characters, the minimum; deleting at 1 would leave one.
  EXPECT_TRUE(typed({2, 1}, "", 2, -1, false));
  EXPECT_FALSE(typed({1, 1}, "", 2, -1, false));
}

}  // namespace
