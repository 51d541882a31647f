/*
 * Checks that measured text sizes are rounded up to whole points and that a missing text or font
 * gives an empty size.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "framework/Classes/Foundation/Public/Helpers/Text/QWStringHelper.h"

namespace {

TEST(StringHelper, RoundsTextSizesUpToWholePoints) {
  auto font = UIFont::systemFontOfSize(13);
  auto size = [&](const String& text, CGFloat width) {
    return QWStringHelper::sizeForTextFontConstrainedToSizeLineBreakMode(text, font, {width, 1e5},
                                                                         NSLineBreakByWordWrapping);
  };
  auto exact = sizeWithFont("A film", font);
  EXPECT_EQ(size("A film", 500), (CGSize{std::ceil(exact.width), std::ceil(exact.height)}));
  // One point too narrow for the text, so it breaks at the space; the height is doubled before it
  // is rounded.
  EXPECT_EQ(size("A film", exact.width - 1).height, std::ceil(2 * exact.height));
  EXPECT_EQ(size(nullptr, 500), CGSize());
  // The lambda refers to this variable, so it now passes no font.
  font = nullptr;
  EXPECT_EQ(size("A film", 500), CGSize());
  EXPECT_EQ(QWStringHelper::sizeForAttributedTextConstrainedToSize(nullptr, {5, 5}), CGSize());
}

}  // namespace
