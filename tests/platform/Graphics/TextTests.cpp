/*
 * Checks that measuring and drawing text agree, often by looking for the pixels that a drawing
 * left on a Canvas. inkedRect turns such a picture into a rectangle, which is compared with the
 * size that was measured or the limits that were given. Other tests compare layouts with each
 * other: one that is limited again to its own measured size, or one whose width changed with a new
 * one of that width. Several expected heights are derived from the line height of the font, so
 * they don't depend on which font the system provides.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <optional>
#include <thread>

#include "platform/Graphics/NSString+Drawing.h"
#include "tests/platform/Graphics/Canvas.h"

namespace {

const char story[] = "The quick brown fox jumps over the lazy dog, again and again";
Ref<UIFont> font() { return UIFont::systemFontOfSize(13); }

// Returns the smallest rectangle with whole coordinates that contains everything drawn.
CGRect inkedRect(const Ref<UIImage>& image) {
  auto bitmap = image->CGImage();
  auto bytes = CGImageGetData(bitmap);
  // left and top start beyond any possible position, so the first inked pixel replaces them. If
  // nothing is drawn they stay there, and the result has a negative width and height.
  size_t row = CGImageGetBytesPerRow(bitmap), left = row, right = 0, top = bytes.size(), bottom = 0;
  for (size_t i = 3; i < bytes.size(); i += 4) {
    if (bytes[i] == std::byte()) continue;
    left = std::min(left, i % row / 4), right = std::max(right, i % row / 4 + 1);
    // The lines are visited from top to bottom, so the last inked pixel decides bottom without a
    // comparison.
    top = std::min(top, i / row), bottom = i / row + 1;
  }
  return {{double(left), double(top)}, {double(right) - double(left), double(bottom) - double(top)}};
}

// Runs in a separate process, where nothing has been drawn before.
TEST(TextLayoutsDeathTest, WorkOnAnyThreadBeforeTheMainThreadDrawsText) {
  // This style starts the program anew for the child. A plain fork would inherit whatever earlier
  // tests had already set up.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto draw = [] {
    // If drawing waits for the main thread, which is blocked in join, the alarm ends the process
    // after 60 seconds and the expected exit code is missed.
    alarm(60);
    std::thread([] {
      Canvas c({100, 20});
      drawInRectWithFontLineBreakModeAlignment(story, {{0, 0}, {100, 20}}, font(), NSLineBreakByClipping,
                                               NSTextAlignmentLeft);
      // An empty rectangle gives exit code 1, so code 0 also proves that something was drawn.
      // _exit ends the whole process from this thread and runs no static destructors while the
      // main thread still waits.
      _exit(CGRectIsEmpty(inkedRect(UIImage::imageWithData(UIImagePNGRepresentation(c.image())))));
    }).join();
  };
  EXPECT_EXIT(draw(), testing::ExitedWithCode(0), "");
}

TEST(TextLayouts, MeasureWhatTheyDraw) {
  for (CGFloat width : {60, 100, 400}) {
    // The height of 1e5 has room for all lines, so only the width limits this layout.
    auto size = sizeWithFontConstrainedToSizeLineBreakMode(story, font(), {width, 1e5}, NSLineBreakByWordWrapping);
    EXPECT_LE(size.width, width);
    // remainder gives the distance to the nearest multiple, so a height slightly below a whole
    // number of lines passes as well as one slightly above it.
    EXPECT_NEAR(std::remainder(size.height, font()->lineHeight()), 0, 0.01);
    Canvas c({420, 200});
    CGRect rect{{10, 10}, {width, 190}};
    EXPECT_EQ(
        drawInRectWithFontLineBreakModeAlignment(story, rect, font(), NSLineBreakByWordWrapping, NSTextAlignmentLeft),
        size);
    auto ink = inkedRect(c.image());
    // The tolerances leave room for antialiased edges and for glyphs that don't fill their advance
    // exactly.
    EXPECT_NEAR(ink.origin.x, 10, 1.01);
    EXPECT_NEAR(CGRectGetMaxX(ink), 10 + size.width, 1.5);
    EXPECT_GE(ink.origin.y, 10);
    EXPECT_LE(CGRectGetMaxY(ink), 11 + size.height);
  }
  EXPECT_EQ(sizeWithFont("", font()), CGSize());
  EXPECT_EQ(sizeWithFont("a", nullptr), CGSize());
  // 26 is twice the size of font(), so the width must double as well.
  EXPECT_NEAR(sizeWithFont("Wide", UIFont::systemFontOfSize(26)).width, 2 * sizeWithFont("Wide", font()).width, 0.1);
}

// A layout that gets exactly its measured size as its limit must not break differently, or a view
// sized to fit its text would wrap or cut it. Six texts, six styles, eight widths and two heights,
// each with plain and mixed text, make 1152 layouts.
TEST(TextLayouts, BreakTheSameWayInTheirMeasuredSize) {
  // These bring breaks without spaces, emoji made of several code points, right to left scripts, a
  // line feed and soft hyphens.
  const char* texts[] = {story,
                         "《臥虎藏龍》是一部關於冬天的電影",
                         "千と千尋の神隠し：映画「七人の侍」",
                         "Film night 🎬🍿 with 👨‍👩‍👧‍👦 and 🇫🇷",
                         "السينما العربية\nסרט חדש, Stalker",
                         "Donau\u00ADdampf\u00ADschiff\u00ADi"};
  const TextStyle styles[] = {{font(), NSLineBreakByWordWrapping},
                              {UIFont::italicSystemFontOfSize(18.5), NSLineBreakByCharWrapping, NSTextAlignmentRight},
                              {font(), NSLineBreakByClipping, NSTextAlignmentLeft, 2},
                              {UIFont::boldSystemFontOfSize(17), NSLineBreakByTruncatingHead, NSTextAlignmentCenter, 2},
                              {UIFont::italicSystemFontOfSize(18.5), NSLineBreakByTruncatingTail},
                              {font(), NSLineBreakByTruncatingMiddle, NSTextAlignmentLeft, 3}};
  auto tall = make<NSAttributedString>(" tall f", dictionaryOf({{"NSFont", UIFont::italicSystemFontOfSize(31)}}));
  for (auto text : texts)
    for (auto& style : styles)
      for (CGFloat width = 40; width < 320; width += 37.3)
        for (CGFloat height : {55.0, HUGE_VAL}) {
          auto mixed = make<NSMutableAttributedString>();
          mixed->appendAttributedString(make<NSAttributedString>(text, dictionaryOf({{"NSFont", style.font}})));
          mixed->appendAttributedString(tall);
          for (auto& measured : {TextLayout(text, style, {width, height}), TextLayout(mixed, style, {width, height})}) {
            auto limited = measured;
            limited.setLimit(measured.size());
            EXPECT_LE(measured.size().width, width);
            EXPECT_EQ(std::tuple(limited.size(), limited.numberOfLines(), limited.isTruncated()),
                      std::tuple(measured.size(), measured.numberOfLines(), measured.isTruncated()))
                << text << ", mode " << style.lineBreakMode << " in " << width << " x " << height;
          }
        }
}

TEST(TextLayouts, AlignInTheRectangle) {
  // The number is the share of the free space that lies to the left of the text. A text 30 wide in
  // 200 has its middle at 15, 100 or 185. The undefined alignment 208 must act like left.
  const std::pair<NSTextAlignment, double> middles[] = {
      {NSTextAlignmentLeft, 0}, {NSTextAlignmentCenter, 0.5}, {NSTextAlignmentRight, 1}, {NSTextAlignment(208), 0}};
  auto width = sizeWithFont("Hello", font()).width;
  for (auto& [alignment, part] : middles) {
    Canvas c({200, 20});
    drawInRectWithFontLineBreakModeAlignment("Hello", {{0, 0}, {200, 20}}, font(), NSLineBreakByWordWrapping,
                                             alignment);
    EXPECT_NEAR(CGRectGetMidX(inkedRect(c.image())), width / 2 + (200 - width) * part, 1.5);
  }
}

TEST(TextLayouts, KeepToTheirLinesAndHeight) {
  auto lines = [](NSLineBreakMode mode, uint64_t maximumLines, CGFloat height) {
    return TextLayout(String(story), {font(), mode, NSTextAlignmentLeft, maximumLines}, {80, height}).numberOfLines();
  };
  // A maximum of 0 means no limit.
  EXPECT_GT(lines(NSLineBreakByWordWrapping, 0, 1000), 3u);
  EXPECT_EQ(lines(NSLineBreakByWordWrapping, 2, 1000), 2u);
  // Two line heights and one point hold two lines, as a third would need almost a whole line more.
  EXPECT_EQ(lines(NSLineBreakByTruncatingTail, 0, font()->lineHeight() * 2 + 1), 2u);
  EXPECT_EQ(lines(NSLineBreakByTruncatingTail, 0, 1), 1u);  // the first line is always drawn
  for (auto mode : {NSLineBreakByClipping, NSLineBreakByTruncatingHead, NSLineBreakByTruncatingTail,
                    NSLineBreakByTruncatingMiddle}) {
    for (auto text : {story, "film السينما العربية, סרט חדש fjord", "العربيةالعربيةالعربية"}) {
      // The line is 80 wide and drawn at x = 60, so it may cover 60 to 140. The checks below allow
      // one more point on either side.
      TextLayout singleLine(String(text), {font(), mode, NSTextAlignmentLeft, 1}, {80, 1000});
      EXPECT_TRUE(singleLine.isTruncated());
      Canvas c({200, 20});
      singleLine.draw(c, {60, 0}, UIColor::blackColor()->CGColor());
      auto ink = inkedRect(c.image());
      EXPECT_GT(ink.size.width, 65) << text << ", mode " << mode;  // wider than the words that fit completely
      EXPECT_GE(ink.origin.x, 59) << text << ", mode " << mode;
      EXPECT_LE(CGRectGetMaxX(ink), 141) << text << ", mode " << mode;
    }
  }
  auto narrow = [](NSLineBreakMode mode) {
    Canvas c({40, 20});
    // Twice the font size is 26 points, too narrow for this text. Here truncation in the middle
    // must give the same picture as truncation at the tail, while truncation at the head still
    // looks different.
    TextLayout(String("Watch it"), {font(), mode, NSTextAlignmentLeft, 1}, {font()->pointSize() * 2, 20})
        .draw(c, {}, UIColor::blackColor()->CGColor());
    return UIImagePNGRepresentation(c.image());
  };
  EXPECT_TRUE(equal(narrow(NSLineBreakByTruncatingMiddle), narrow(NSLineBreakByTruncatingTail)));
  EXPECT_FALSE(equal(narrow(NSLineBreakByTruncatingHead), narrow(NSLineBreakByTruncatingTail)));
  EXPECT_FALSE(TextLayout(String("short"), {font(), NSLineBreakByTruncatingTail, NSTextAlignmentLeft, 1}, {80, 20})
                   .isTruncated());
}

TEST(TextLayouts, ChangeTheirLineBreaksWithTheirWidth) {
  auto text = "One line, then another\nand one that is longer than all the others";
  for (auto mode : {NSLineBreakByWordWrapping, NSLineBreakByTruncatingTail}) {
    TextStyle style{UIFont::systemFontOfSize(14), mode, NSTextAlignmentRight, 3};
    TextLayout layout(text, style, {500, 500});
    // The widths go up and down, so line breaks wrongly kept from the previous width would show as
    // a difference from newLayout. A copy exists at 200, 1000 and 120; at 60 and 30 the layout
    // changes without one.
    for (CGFloat width : {60, 200, 30, 1000, 120}) {
      std::optional<TextLayout> copy;
      if (width > 100) copy = layout;  // the copy must keep its line breaks when the original gets another width
      auto previousSize = layout.size();
      layout.setLimit({width, 500});
      TextLayout newLayout(text, style, {width, 500});
      EXPECT_EQ(layout.size(), newLayout.size()) << width;
      EXPECT_EQ(layout.numberOfLines(), newLayout.numberOfLines());
      EXPECT_EQ(layout.caretRectAtIndex(12), newLayout.caretRectAtIndex(12));
      // Without a copy this compares previousSize with itself and passes.
      EXPECT_EQ(copy ? copy->size() : previousSize, previousSize);
    }
  }
}

TEST(TextLayouts, UseTheFontsAndColoursOfTheText) {
  auto text = make<NSMutableAttributedString>();
  // This part names no font and the next one no colour, so the defaults are tested too.
  text->appendAttributedString(make<NSAttributedString>("HH", dictionaryOf({{"NSColor", UIColor::redColor()}})));
  text->appendAttributedString(
      make<NSAttributedString>("HH", dictionaryOf({{"NSFont", UIFont::boldSystemFontOfSize(26)}})));
  auto size = boundingRectWithSizeOptionsContext(text, {500, 500}, NSStringDrawingUsesLineFragmentOrigin, nullptr).size;
  // The tallest font in the line decides its height.
  EXPECT_NEAR(size.height, UIFont::boldSystemFontOfSize(26)->lineHeight(), 0.1);
  Canvas c({100, 40}, true);
  CGContextSetFillColorWithColor(c, UIColor::whiteColor()->CGColor());
  CGContextFillRect(c, {{0, 0}, {100, 40}});
  drawInRect(text, {{0, 0}, {100, 40}});
  bool red = false, black = false;
  for (size_t x = 0; x < 90; ++x) {
    auto color = c.at(x, 19);
    // White starts with ff as well, so green must be below 80, which also leaves out pale edge
    // pixels. Comparing strings works because hexadecimal numbers of equal length sort like their
    // values.
    red |= color.substr(0, 2) == "ff" && color.substr(2, 2) < "80" && x < 20;
    black |= color == "000000ff" && x > 20;
  }
  EXPECT_TRUE(red && black);
}

TEST(TextLayouts, ConvertBetweenIndexesAndCaretPositions) {
  // The lines start at 0, 14, 19 and 24: the first breaks after the space at 13, the next two end
  // with the line feeds at 18 and 23.
  TextLayout text(String("one two three four\nfive\n"), {font()}, {80, 1000});
  ASSERT_EQ(text.numberOfLines(), 4u);  // the last line is still empty
  auto height = font()->lineHeight();
  for (uint64_t i : {0, 3, 9, 17, 18, 19, 22, 24}) {
    auto caret = text.caretRectAtIndex(i);
    // Half a line down, the point is clear of the border between two lines.
    EXPECT_EQ(text.indexAtPoint({caret.origin.x, caret.origin.y + height / 2}), i);
  }
  EXPECT_NEAR(text.caretRectAtIndex(24).origin.y, 3 * height, 0.1);
  EXPECT_EQ(text.indexAtPoint({500, 1}), 13u);  // before the space at the end of the first line
  // Location 4 and length 16 reach index 19, the first letter of the third line, so three lines
  // are touched.
  EXPECT_EQ(text.rectsForRange({4, 16}).size(), 3u);
  // Even an empty text must give a caret that can be seen.
  EXPECT_GT(TextLayout(String(""), {font()}, {80, 100}).caretRectAtIndex(0).size.height, 10);
}

}  // namespace
