/*
 * Checks drawing by looking at the resulting pixels. Most tests draw into a Canvas, whose y axis
 * runs downwards, while contexts from CGBitmapContextCreate run upwards, a difference that several
 * expectations rest on. The image tests start from corners(), whose four colours reveal any turn
 * or flip, and reduce the result to one letter per pixel with colorsOf(). The last tests cover
 * loading, use on several threads, invalid input and filters that work on plain bytes.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <thread>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSData.h"
#include "platform/Graphics/CGBitmapContext.h"
#include "platform/Graphics/CGGradient.h"
#include "platform/Graphics/NSString+Drawing.h"
#include "platform/Graphics/vImage.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/platform/Graphics/Canvas.h"

namespace {

constexpr char red[] = "ff0000ff", blue[] = "0000ffff", green[] = "00ff00ff", white[] = "ffffffff", none[] = "00000000";
// In memory this gives the bytes blue, green, red, alpha, the order in which pixel() reads them.
constexpr auto bitmapInfo = kCGImageAlphaPremultipliedFirst | kCGBitmapByteOrder32Little;

void fill(const CGContextRef& context, const Ref<UIColor>& color, CGRect rect) {
  CGContextSetFillColorWithColor(context, color->CGColor());
  CGContextFillRect(context, rect);
}

// An image whose four corners differ in colour: red and green above blue and white.
CGImageRef corners(size_t size = 2) {
  auto context = CGBitmapContextCreate(size, size, 8, 0, bitmapInfo);
  CGFloat half = CGFloat(size) / 2;
  // The origin of this context is at the bottom left, so the larger y is the upper half.
  fill(context, UIColor::redColor(), {{0, half}, {half, half}});
  fill(context, UIColor::greenColor(), {{half, half}, {half, half}});
  fill(context, UIColor::blueColor(), {{0, 0}, {half, half}});
  fill(context, UIColor::whiteColor(), {{half, 0}, {half, half}});
  return CGBitmapContextCreateImage(context);
}
std::string colorsOf(const CGImageRef& image) {  // the initials of the pixels' colours, row by row
  std::string letters;
  for (size_t y = 0; y < CGImageGetHeight(image); ++y)
    for (size_t x = 0; x < CGImageGetWidth(image); ++x) {
      auto color = pixel(image, x, y);
      // Only exact matches get a letter, so a blended pixel shows up as a dot.
      letters += color == red ? 'r' : color == green ? 'g' : color == blue ? 'b' : color == white ? 'w' : '.';
    }
  return letters;
}

TEST(Drawing, StatesAndTransformsNest) {
  // At scale 2 the bitmap has 20 by 20 pixels, and every point covers two of them each way.
  Canvas c({10, 10}, false, 2);
  CGContextSetFillColorWithColor(c, UIColor::redColor()->CGColor());
  CGContextSaveGState(c);
  CGContextTranslateCTM(c, 5, 0);
  CGContextScaleCTM(c, 2, 1);
  // Moved by 5 and doubled in width, the clip covers the points 5 to 7, which are the pixel
  // columns 10 to 13. The blue rectangle would reach point 9 without it.
  CGContextClipToRect(c, {{0, 0}, {1, 10}});
  fill(c, UIColor::blueColor(), {{0, 0}, {2, 1}});
  CGContextRestoreGState(c);
  // Colour, clip and transform are all back, so this is red and spans the full width in pixel rows
  // 18 and 19.
  CGContextFillRect(c, {{0, 9}, {10, 1}});
  EXPECT_EQ(c.at(10, 0) + c.at(13, 1), std::string(blue) + blue);
  EXPECT_EQ(c.at(9, 0) + c.at(14, 0) + c.at(10, 2), std::string(none) + none + none);
  EXPECT_EQ(c.at(0, 18) + c.at(19, 19), std::string(red) + red);
  EXPECT_EQ(CGContextGetCTM(c), (CGAffineTransform{2, 0, 0, 2, 0, 0}));
}

TEST(Drawing, RectanglesMayBeHuge) {
  Canvas c({10, 10});
  // 3e38 is just below the largest float, about 3.4e38, so doubling it in that type would
  // overflow.
  const CGRect huge{{-1e30, -1e30}, {3e38, 3e38}};
  CGContextSaveGState(c);
  CGContextClipToRect(c, huge);
  CGContextSetShadowWithColor(c, {2, 2}, 3, UIColor::blueColor()->CGColor());
  fill(c, UIColor::redColor(), huge);
  CGContextRestoreGState(c);
  EXPECT_EQ(c.at(0, 0) + c.at(9, 9), std::string(red) + red);
  // The canvas lies 1e7 from the edges of an image 1e9 wide, one hundredth of its size, and so
  // entirely inside the red quarter.
  UIImage::imageWithCGImage(corners())->drawInRect({{-1e7, -1e7}, {1e9, 1e9}});
  // This clip lies outside the canvas, so the blue fill must leave no trace.
  CGContextClipToRect(c, {{20, 20}, {1e30, 5}});
  fill(c, UIColor::blueColor(), huge);
  EXPECT_EQ(c.at(0, 0), red);
}

TEST(Drawing, APathKeepsTheCoordinatesItWasBuiltIn) {
  Canvas c({20, 20});
  CGContextSaveGState(c);
  CGContextTranslateCTM(c, 10, 10);
  // The corners are transformed when they are added, to 10 up to 15. Restoring the state before
  // the fill doesn't move them back.
  CGContextAddRect(c, {{0, 0}, {5, 5}});
  CGContextRestoreGState(c);
  CGContextFillPath(c);
  EXPECT_EQ(c.at(12, 12), "000000ff");
  EXPECT_EQ(c.at(2, 2), none);
  CGContextFillPath(c);  // filling has removed the current path
  CGContextStrokePath(c);
  EXPECT_EQ(c.at(2, 2), none);
}

TEST(Drawing, ArcsFollowTheirDirection) {
  struct Case {
    CGFloat from, to;
    bool clockwise, right, below, left, above;
  };
  // The y axis runs downwards, so a quarter of pi points to the lower right. Without the clockwise
  // flag the angle grows: from 1.5 pi to 0 it passes 1.75 pi, the upper right. With the flag it
  // falls: from -pi, the same as pi, to half pi through the lower left.
  const Case cases[] = {{0, M_PI / 2, false, true, true, false, false},
                        {1.5 * M_PI, 0, false, true, false, false, true},
                        {-M_PI, M_PI / 2, true, false, true, true, false},
                        {0, 2 * M_PI, false, true, true, true, true}};
  for (auto& k : cases) {
    Canvas c({41, 41});
    CGContextSetLineWidth(c, 4);
    CGContextAddArc(c, 20.5, 20.5, 15, k.from, k.to, k.clockwise);
    CGContextStrokePath(c);
    auto drawn = [&](double angle) {  // whether the pixel at this angle of the circle is drawn
      // The middle of the canvas is 20.5, and the radius 15 is the centre of the line, 2 away from
      // either edge.
      return c.at(size_t(20.5 + 15 * std::cos(angle)), size_t(20.5 + 15 * std::sin(angle))) != none;
    };
    EXPECT_EQ(drawn(M_PI / 4), k.right && k.below);
    EXPECT_EQ(drawn(3 * M_PI / 4), k.left && k.below);
    EXPECT_EQ(drawn(-M_PI / 4), k.right && k.above);
    EXPECT_EQ(drawn(-3 * M_PI / 4), k.left && k.above);
  }
}

TEST(Drawing, ArcsRoundCorners) {
  Canvas c({20, 20});
  CGContextMoveToPoint(c, 0, 20);
  // The arc touches both sides of the corner, from (0, 10) to (10, 0) around (10, 10). The centre
  // of pixel (1, 1) is about 12 away from there and stays empty, that of (4, 4) is about 7.8 away
  // and is filled.
  CGContextAddArcToPoint(c, 0, 0, 20, 0, 10);
  CGContextAddLineToPoint(c, 20, 0);
  CGContextAddLineToPoint(c, 20, 20);
  CGContextFillPath(c);
  EXPECT_EQ(c.at(1, 1), none);
  EXPECT_EQ(c.at(4, 4) + c.at(18, 1) + c.at(1, 12), "000000ff000000ff000000ff");
}

TEST(Drawing, GradientsEndAtTheirPointsUnlessTheyExtend) {
  auto gradient = CGGradientCreateWithColors(arrayOf(UIColor::redColor(), UIColor::blueColor()));
  Canvas c({10, 100});
  // Options of 0 leave the area before the first and after the second point untouched.
  CGContextDrawLinearGradient(c, gradient, {0, 20}, {0, 80}, 0);
  EXPECT_EQ(c.at(5, 10) + c.at(5, 90), std::string(none) + none);
  EXPECT_EQ(c.at(5, 21).substr(0, 1), "f");
  // The centre of row 50 is 30.5 of 60 along the way, so red has fallen to about 125, or 7d.
  EXPECT_EQ(c.at(5, 50).substr(0, 1), "7");
  EXPECT_EQ(c.at(5, 78).substr(4, 1), "f");
  CGContextDrawLinearGradient(c, gradient, {0, 20}, {0, 80}, kCGGradientDrawsBeforeStartLocation);
  EXPECT_EQ(c.at(5, 10) + c.at(5, 90), std::string(red) + none);
}
TEST(Drawing, GradientsHaveASharpEdgeBetweenEqualLocations) {
  auto first = UIColor::redColor(), second = UIColor::blueColor();
  Canvas c({10, 40});
  // Two colours share the location 0.5, so red changes to blue at y = 20 with no mixed row between
  // 19 and 20.
  auto gradient = CGGradientCreateWithColors(arrayOf(first, first, second, second), std::array{0.0, 0.5, 0.5, 1.0});
  CGContextDrawLinearGradient(c, gradient, {0, 0}, {0, 40}, 0);
  EXPECT_EQ(c.at(5, 0) + c.at(5, 19) + c.at(5, 20) + c.at(5, 39), std::string(red) + red + blue + blue);
}

TEST(Drawing, ShadowsAreOffsetAndBlurred) {
  Canvas c({40, 40}, true);
  fill(c, UIColor::whiteColor(), {{0, 0}, {40, 40}});
  // Without blur the shadow is the square moved down by 10, to rows 20 to 29, so row 31 is still
  // white.
  CGContextSetShadowWithColor(c, {0, 10}, 0, UIColor::blueColor()->CGColor());
  fill(c, UIColor::redColor(), {{10, 10}, {10, 10}});
  EXPECT_EQ(c.at(15, 15) + c.at(15, 25) + c.at(15, 31), std::string(red) + blue + white);
  CGContextSetShadowWithColor(c, {0, 0}, 6, UIColor::blackColor()->CGColor());
  fill(c, UIColor::redColor(), {{10, 10}, {10, 10}});
  // The strings are equally long with lowercase hex digits, so they compare like numbers, and a
  // smaller grey is darker.
  EXPECT_LT(c.at(9, 15), c.at(6, 15));  // darker near the edge
  EXPECT_EQ(c.at(15, 15) + c.at(1, 1), std::string(red) + white);
  // A null colour turns the shadow off. This has to come before the canvas is cleared and the
  // square drawn again.
  CGContextSetShadowWithColor(c, {}, 0, nullptr);
  fill(c, UIColor::whiteColor(), {{0, 0}, {40, 40}});
  fill(c, UIColor::redColor(), {{10, 10}, {10, 10}});
  EXPECT_EQ(c.at(9, 15), white);
}

TEST(Drawing, MasksApplyUntilTheStateIsRestored) {
  Canvas c({20, 20});
  auto mask = CGBitmapContextCreate(2, 2, 8, 0, bitmapInfo);
  // The left half is opaque black, the right half clear. Red appears on the left, so the mask's
  // alpha decides and not its brightness.
  fill(mask, UIColor::blackColor(), {{0, 0}, {1, 2}});
  CGContextSaveGState(c);
  CGContextClipToMask(c, {{0, 0}, {20, 20}}, CGBitmapContextCreateImage(mask));
  fill(c, UIColor::redColor(), {{0, 0}, {20, 20}});
  EXPECT_EQ(c.at(2, 5) + c.at(17, 5), std::string(red) + none);  // an image made in the meantime is masked, too
  // The mask must still apply after the image was made, so blue covers only the upper left
  // quarter.
  fill(c, UIColor::blueColor(), {{0, 0}, {20, 10}});
  CGContextRestoreGState(c);
  EXPECT_EQ(c.at(2, 5) + c.at(2, 15) + c.at(17, 5), std::string(blue) + red + none);
}

TEST(Images, AreDrawnUprightInEveryOrientation) {
  // The first four are up, down, left and right, the others their mirrored forms. Up reads "rg"
  // over "bw". Left is a quarter turn anticlockwise, which brings the right column to the top:
  // "gw" over "rb".
  const char* expected[] = {"rgbw", "wbgr", "gwrb", "brwg", "grwb", "bwrg", "rbgw", "wgbr"};
  for (int o = 0; o < 8; ++o) {
    auto image = UIImage::imageWithCGImageScaleOrientation(corners(), 1, UIImageOrientation(o));
    Canvas sameSize({2, 2});
    image->drawAtPoint({});
    EXPECT_EQ(colorsOf(sameSize.image()->CGImage()), expected[o]) << o;
    Canvas larger({2, 2});
    // Each pixel of the result stands for 10 by 10 pixels of a single colour, so reducing the
    // image must not blend neighbours.
    UIImage::imageWithCGImageScaleOrientation(corners(20), 1, UIImageOrientation(o))->drawInRect({{0, 0}, {2, 2}});
    EXPECT_EQ(colorsOf(larger.image()->CGImage()), expected[o]) << o;
  }
  auto side = UIImage::imageWithCGImageScaleOrientation(CGImageCreateWithImageInRect(corners(), {{0, 0}, {2, 1}}), 2,
                                                        UIImageOrientationRight);
  // At scale 2, the 2 by 1 pixels are 1 by 0.5 points, and the quarter turn swaps the sides.
  EXPECT_EQ(side->size(), (CGSize{0.5, 1}));
}

TEST(Images, AreFlippedInContextsThatRunDownwards) {
  Canvas c({2, 2});
  // Core Graphics puts the image's lower edge at the smaller y, which is the top of a Canvas, so
  // the rows change places.
  CGContextDrawImage(c, {{0, 0}, {2, 2}}, corners());
  EXPECT_EQ(colorsOf(c.image()->CGImage()), "bwrg");
  auto upward = CGBitmapContextCreate(2, 2, 8, 0, bitmapInfo);
  CGContextDrawImage(upward, {{0, 0}, {2, 2}}, corners());
  EXPECT_EQ(colorsOf(CGBitmapContextCreateImage(upward)), "rgbw");
}

TEST(Images, StretchBetweenTheirCaps) {
  Canvas c({8, 2});
  // With a left cap of 1, the second column is stretched and the other two form the right cap. Of
  // 8 columns, 1 red and 2 green keep their width and the red one between them fills 5, giving
  // "rrrrrrgg". Without a top cap the height is scaled as a whole.
  auto image = UIImage::imageWithCGImage(corners(4))->stretchableImageWithLeftCapWidthTopCapHeight(1, 0);
  image->drawInRect({{0, 0}, {8, 2}});
  EXPECT_EQ(colorsOf(c.image()->CGImage()), "rrrrrrggbbbbbbww");
}

TEST(Images, AreFoundInBundlesForTheScreensScale) {
  Folder folder;
  auto write = [&](const char* name, const CGImageRef& image, UIImageOrientation orientation) {
    auto picture = UIImage::imageWithCGImageScaleOrientation(image, 1, orientation);
    UIImagePNGRepresentation(picture)->writeToFileAtomically(folder.at(name));
  };
  write("corners.png", corners(), UIImageOrientationUp);
  write("corners@2x.png", corners(4), UIImageOrientationUp);
  write("turned@2x.png", corners(), UIImageOrientationDown);
  auto bundle = NSBundle::bundleWithPath(folder.path);
  auto named = [&](const char* name) {
    return UIImage::imageNamedInBundleCompatibleWithTraitCollection(name, bundle, nullptr);
  };
  auto& scale = DeviceProfile::current().scale;
  // The scale is shared by the whole process, so it has to be put back at the end for other tests.
  auto previousScale = std::exchange(scale, 2);
  auto highResolution = named("corners");
  EXPECT_EQ(highResolution->size(), (CGSize{2, 2}));
  EXPECT_EQ(CGImageGetWidth(highResolution->CGImage()), 4u);
  // The name with its extension must lead to the same image as the one without.
  EXPECT_TRUE(named("corners.png") == highResolution);
  scale = 1;
  // The image found at scale 2 must not be returned again now that the scale is 1.
  EXPECT_EQ(colorsOf(named("corners")->CGImage()), "rgbw");
  // This picture exists only as @2x, which has to serve at scale 1 too. Its half turn was drawn
  // into the file's pixels.
  EXPECT_EQ(colorsOf(named("turned")->CGImage()), "wbgr");
  EXPECT_FALSE(named("nothing"));
  scale = previousScale;
}

TEST(Images, AreDecodedDrawnAndWrittenOnAnyThread) {
  auto png = UIImagePNGRepresentation(make<UIImage>(corners()));
  // The vector has its final size before the threads start. Each thread writes to its own element,
  // so no lock is needed, and the elements are read after join().
  std::vector<std::string> results(4);
  std::vector<std::thread> workers;
  for (auto& result : results)
    workers.emplace_back([&] {
      auto image = UIImage::imageWithData(png);
      // Every thread needs a current context of its own, or the canvases would mix.
      Canvas canvas({6, 2});
      image->drawAtPoint({});
      image->drawInRect({{2, 0}, {2, 2}});
      auto word = sizeWithFont("word", UIFont::systemFontOfSize(12));
      // The red block appears only if the text could be measured on this thread, which makes the
      // last two letters of each row depend on the font.
      if (word.width > 6) fill(canvas, UIColor::redColor(), {{4, 0}, {2, 2}});
      result = colorsOf(UIImage::imageWithData(UIImagePNGRepresentation(canvas.image()))->CGImage());
    });
  for (auto& w : workers) w.join();
  for (auto& result : results) EXPECT_EQ(result, "rgrgrrbwbwrr");
}

TEST(Images, WithInvalidSizesOrDataAreNull) {
  // Besides zero, negative and undefined sides there is 30000 by 30000, where each side is
  // plausible but the pixels would take 3.6 billion bytes.
  for (CGSize size : {CGSize{0, 5}, {5, -1}, {1e9, 1}, {3e38, 3e38}, {NAN, 2}, {30000, 30000}}) {
    Canvas c(size);
    fill(c, UIColor::redColor(), {{0, 0}, {5, 5}});
    EXPECT_FALSE(c.image());
  }
  EXPECT_FALSE(CGBitmapContextCreate(0, 5, 8, 0, bitmapInfo));
  // A row of 5 pixels needs 20 bytes, one more than given.
  EXPECT_FALSE(CGBitmapContextCreate(5, 5, 8, 19, bitmapInfo));
  EXPECT_FALSE(CGBitmapContextCreate(5, 5, 5, 0, bitmapInfo));
  EXPECT_FALSE(CGBitmapContextCreate(5, 5, 8, 0, CGBitmapInfo(77)));
  // 30000 rows of 2 to the power of 62 bytes are a multiple of 2 to the power of 64. In 64 bits
  // the product wraps round to 0, so checking the product alone would miss it.
  EXPECT_FALSE(CGBitmapContextCreate(5, 30000, 8, size_t(1) << 62, bitmapInfo));

  Log log;
  EXPECT_FALSE(UIImage::imageWithData(make<NSData>("not a picture")));
  EXPECT_TRUE(log.has("Could not decode the image"));
  EXPECT_FALSE(UIImage::imageWithData(make<NSData>("P6 30000 30000 255\nabc")));  // the header's size is wrong
  EXPECT_FALSE(UIImage::imageWithContentsOfFile("/no/such/file.png"));
  // Drawing without a context is reported in the log and otherwise has no effect.
  CGContextFillRect(nullptr, {{0, 0}, {5, 5}});
  EXPECT_TRUE(log.has("Drawing without a context"));
}

TEST(Filters, ApplyBoxesAndMatricesToBytes) {
  uint8_t from[5 * 4] = {}, to[5 * 4];
  from[2 * 4] = 255, from[4 * 4 + 3] = 9;
  // The numbers after the data are height, width and bytes per row, so this is one row of five
  // pixels.
  vImage_Buffer source{from, 1, 5, 20}, destination{to, 1, 5, 20};
  vImageBoxConvolve_ARGB8888(source, destination, 3);
  // Pixel 1 averages the first bytes of the pixels 0 to 2: (0 + 0 + 255) / 3 = 85. Pixel 0 doesn't
  // reach the bright one.
  EXPECT_EQ(to[4], 85);
  EXPECT_EQ(to[0], 0);
  EXPECT_EQ(to[4 * 4 + 3], 6);  // pixels beyond the edge count as copies of the edge

  // A large image is processed by several threads. Each of its rows has a single colour.
  constexpr int width = 300, height = 1000;
  std::vector<uint8_t> large(width * height * 4), blurred(large.size());
  // Neighbouring rows differ by 7, or jump where the value wraps, so a wrong row at the border of
  // a thread's share is noticed. The clamp repeats the first and last rows as the filter does.
  auto colorOfRow = [&](int y) { return std::clamp(y, 0, height - 1) * 7 % 251; };
  for (size_t i = 0; i < large.size(); ++i) large[i] = uint8_t(colorOfRow(int(i / (width * 4))));
  vImageBoxConvolve_ARGB8888({large.data(), height, width, width * 4}, {blurred.data(), height, width, width * 4}, 3);
  for (int y = 0; y < height; ++y)
    ASSERT_NEAR(blurred[size_t(y) * width * 4 + 40], (colorOfRow(y - 1) + colorOfRow(y) + colorOfRow(y + 1)) / 3.0,
                0.51)
        << y;

  // Every row tells where one source byte goes, in units of 1/256. The first byte moves to the
  // second place, the second is doubled into the first, and the last is negated.
  const int16_t swapped[16] = {0, 256, 0, 0, 512, 0, 0, 0, 0, 0, 256, 0, 0, 0, 0, -256};
  uint8_t pixel[4] = {10, 200, 30, 40};
  vImage_Buffer buffer{pixel, 1, 1, 4};
  // Source and destination are the same, so a pixel must be read completely before it is written.
  // The results are limited to bytes: 200 * 2 = 400 becomes 255 and -40 becomes 0.
  vImageMatrixMultiply_ARGB8888(buffer, buffer, swapped, 256);
  EXPECT_EQ(std::vector<int>(pixel, pixel + 4), (std::vector<int>{255, 10, 30, 0}));
}

}  // namespace
