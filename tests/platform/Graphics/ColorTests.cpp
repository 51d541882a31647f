/*
 * Checks the components and equality of colours and the lookup of colours and fonts by name.
 * Colours are also passed through selectors and key-value coding, for which Frame supplies a
 * property of a Core Graphics type.
 */
#include <gtest/gtest.h>

#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIFont.h"
#include "tests/Log.h"

namespace {

class Frame : public NSObject {
  OBJECT(Frame, NSObject)
  PROPERTY(CGColorRef, borderColor, setBorderColor)
};
IMPLEMENT(Frame)

TEST(Colors, ReturnTheirComponents) {
  CGFloat r, g, b, a;
  auto grey = UIColor::colorWithWhiteAlpha(0.25, 0.5);
  EXPECT_TRUE(grey->getRedGreenBlueAlpha(&r, &g, &b, &a));
  // The grey keeps just white and alpha, and the white value is repeated for red, green and blue.
  EXPECT_EQ((std::vector<CGFloat>{r, g, b, a}), (std::vector<CGFloat>{0.25, 0.25, 0.25, 0.5}));
  EXPECT_EQ(CGColorGetNumberOfComponents(grey->CGColor()), 2u);
  // The conversion doesn't work the other way: red has no single white value, so the call returns
  // false.
  EXPECT_FALSE(UIColor::redColor()->getWhiteAlpha(&r, &a));
  EXPECT_TRUE(equal(grey->colorWithAlphaComponent(1), UIColor::colorWithWhiteAlpha(0.25, 1)));
  // The two whites look alike but have different numbers of components, so they aren't equal.
  EXPECT_FALSE(equal(UIColor::whiteColor(), UIColor::colorWithRedGreenBlueAlpha(1, 1, 1, 1)));
  EXPECT_TRUE(equal(UIColor::colorWithRedGreenBlueAlpha(0.7, 0.7, 0.7, 1)->description(), "0.7 0.7 0.7 1"));
}

TEST(Colors, AreFoundByName) {
  EXPECT_TRUE(send(UIColor::theClass(), "clearColor") == UIColor::clearColor());
  auto frame = make<Frame>();
  frame->setValueForKey(UIColor::redColor()->CGColor(), "borderColor");
  EXPECT_TRUE(frame->borderColor() == UIColor::redColor()->CGColor());
  // The type is written as a pointer to a CGColor struct, N means nonatomic, and V precedes the
  // variable's name.
  EXPECT_EQ(Frame::theClass().property("borderColor")->attributes(), "T^{CGColor=},N,V_borderColor");
}

TEST(Fonts, AreFoundByNameAndScaleEvenly) {
  auto font = UIFont::fontWithNameSize("Helvetica-Bold", 17);
  EXPECT_TRUE(equal(font->fontName(), "Helvetica-Bold"));
  EXPECT_EQ(font->pointSize(), 17);
  EXPECT_NEAR(font->fontWithSize(34)->lineHeight(), 2 * font->lineHeight(), 0.1);
  // The descender is negative, so subtracting it adds the part below the baseline.
  EXPECT_NEAR(font->lineHeight(), font->ascender() - font->descender(), 1e-9);
  auto system = UIFont::italicSystemFontOfSize(12.5);
  EXPECT_TRUE(UIFont::fontWithNameSize(system->fontName(), 12.5) == system);
  Log log;
  EXPECT_FALSE(UIFont::fontWithNameSize("Nobody-Bold", 17));
  // A known family with an unknown style is refused as well, not replaced by a similar font.
  EXPECT_FALSE(UIFont::fontWithNameSize("Helvetica-Tall", 17));
  EXPECT_TRUE(log.has("There is no font named Nobody-Bold"));
}

}  // namespace
