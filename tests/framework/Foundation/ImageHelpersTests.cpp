/*
 * Checks the helpers for transforms, colours, image effects, image transformations and raw image
 * files. Most image tests start from halves(), an image with a sharp edge between red and blue,
 * and read single pixels of the result through at(), so that a shift, a turn or a blur shows up as
 * a changed colour. Helpers that depend on the screen's scale are run under a ScreenScale, which
 * puts the old scale back at the end of the test.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <fstream>

#include "framework/Classes/Foundation/Public/Helpers/Looks/QWCGAffineTransform.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+Components.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+QWUIColorAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+FastLoading.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+ImageEffects.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Runtime/Values/NSString.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/platform/Graphics/Canvas.h"

namespace {

constexpr char red[] = "ff0000ff", blue[] = "0000ffff", none[] = "00000000";

// Sets the screen's scale for the duration of a test.
class ScreenScale {
 public:
  // The argument first stores the new scale in scale_, then the swap exchanges it with the current
  // one, so scale_ ends up holding the old scale for the destructor.
  explicit ScreenScale(double scale) { std::swap(DeviceProfile::current().scale, scale_ = scale); }
  ~ScreenScale() { DeviceProfile::current().scale = scale_; }

 private:
  double scale_;
};

// Returns an image whose left half is red and whose right half is blue.
Ref<UIImage> halves(CGSize size, UIImageOrientation orientation = UIImageOrientationUp) {
  Canvas c(size);
  UIColor::redColor()->setFill();
  CGContextFillRect(c, {{}, size});
  UIColor::blueColor()->setFill();
  // The blue rectangle starts in the middle but has the full width, so its right half falls
  // outside the canvas and is cut off.
  CGContextFillRect(c, {{size.width / 2, 0}, size});
  return UIImage::imageWithCGImageScaleOrientation(c.image()->CGImage(), 1, orientation);
}
// Reads the stored pixels, so x and y ignore the scale and orientation of the image.
std::string at(const Ref<UIImage>& image, size_t x, size_t y) { return pixel(image->CGImage(), x, y); }

TEST(GeometryHelpers, ReadAndInterpolateTransforms) {
  auto rotation = CGAffineTransformMakeRotation(M_PI / 6);
  EXPECT_EQ(CGPointOffset({10, 10}, 0, -22), (CGPoint{10, -12}));
  EXPECT_EQ(QWCGAffineTransformGetRotation({}), 0);
  // The helper answers the negated angle: a rotation by 30 degrees is read as -0.5236.
  EXPECT_NEAR(QWCGAffineTransformGetRotation(rotation), -0.5235987755982988, 1e-7);
  EXPECT_NEAR(QWCGAffineTransformGetRotation(CGAffineTransformScale(rotation, 3, 2)), -M_PI / 6, 1e-6);
  EXPECT_EQ(CGAffineTransformGetFlip(CGAffineTransformScale(rotation, 1, -1)), -1);
  // The length of the second column: the root of 3 * 3 + 4 * 4 is 5.
  EXPECT_EQ(QWCGAffineTransformGetScaleY0({1, 0, 3, 4, 0, 0}), 5);
  EXPECT_EQ(QWCGAffineTransformInterpolate({}, CGAffineTransformMakeTranslation(10, 20), 0.5),
            CGAffineTransformMakeTranslation(5, 10));
  // The expected value is slightly less than pi, which is 3.14159265..., so M_PI would fail this
  // exact comparison.
  EXPECT_EQ(QWUnitConvertDegreesToRadians(180), 3.1415926292538643);
}

TEST(ColourHelpers, CreateAndReadComponents) {
  // Digits above the lowest six are ignored: ff is red 1, 80 is green 128 / 255 = 0.501961, 00 is
  // blue 0, and alpha is 1.
  auto orange = colorWithRGBValue(0x7FF8000);
  EXPECT_EQ(orange->description()->utf8(), "1 0.501961 0 1");
  EXPECT_EQ(alpha(colorWithRedIntGreenIntBlueIntAlphaInt(0, 0, 0, 51)), 0.2);
  auto grey = UIColor::colorWithWhiteAlpha(0.25, 0.5);
  EXPECT_EQ(green(grey), 0.25);
  EXPECT_TRUE(equal(RGBColor(grey), UIColor::colorWithRedGreenBlueAlpha(0.25, 0.25, 0.25, 0.5)));
  // A colour that is RGB already comes back as the same object, not as an equal copy.
  EXPECT_TRUE(RGBColor(orange) == orange);
  Log log;
  auto pattern = UIColor::colorWithPatternImage(halves({2, 2}));
  EXPECT_FALSE(RGBColor(pattern));
  ::red(pattern);
  EXPECT_TRUE(log.has("CGColorSpaceModel (6) not supported."));
  EXPECT_TRUE(log.has("Must be a RGB color to use -red, -green, -blue"));
}

TEST(ImageEffects, BlurTintAndMask) {
  ScreenScale plain(1);
  auto image = halves({60, 20});
  auto blurred = [&](double radius, const Ref<UIColor>& tint, double saturation, const Ref<UIImage>& mask) {
    return applyBlurWithRadiusTintColorSaturationDeltaFactorMaskImage(image, radius, tint, saturation, mask);
  };
  // Without a radius the edge between pixels 29 and 30 stays sharp, and the colours stay although
  // the saturation is 0. With a radius of 5, the same saturation gives grey below.
  auto sharp = blurred(0, nullptr, 0, nullptr);
  EXPECT_EQ(at(sharp, 29, 10) + at(sharp, 30, 10), std::string(red) + blue);
  auto soft = blurred(5, nullptr, 1, nullptr);
  // Pixel 1 is closer to the border than the radius, yet it stays pure red: nothing transparent
  // may be mixed in from outside the image.
  EXPECT_EQ(at(soft, 1, 10) + at(soft, 58, 10), std::string(red) + blue);
  auto middle = at(soft, 30, 10);
  // Compares hexadecimal text, so the first two digits, the red part, decide. Next to the edge it
  // must be roughly half of ff.
  EXPECT_TRUE(middle > "60" && middle < "90") << middle;
  auto grey = at(blurred(5, nullptr, 0, nullptr), 1, 10);
  EXPECT_EQ(grey, "363636ff");  // the brightness of red
  auto tinted = at(blurred(0, UIColor::colorWithWhiteAlpha(1, 0.5), 1, nullptr), 1, 1);
  // Half white over red gives 127.5 for green and blue, which may be rounded either way.
  EXPECT_TRUE(tinted == "ff8080ff" || tinted == "ff7f7fff") << tinted;

  Canvas mask({60, 20});
  // The mask covers the upper half alone, so row 5 is blurred while row 15 keeps the original
  // blue.
  CGContextFillRect(mask, {{0, 0}, {60, 10}});
  auto partly = blurred(5, nullptr, 1, mask.image());
  EXPECT_EQ(at(partly, 30, 15), blue);
  EXPECT_NE(at(partly, 30, 5), blue);
  EXPECT_NE(at(applyDarkEffect(image), 1, 1), red);

  // The pixels lie 60 by 20, but the orientation turns them by a quarter. The effect must draw
  // them upright, with red at the top and blue at the bottom.
  auto rotated = applyBlurWithRadiusTintColorSaturationDeltaFactorMaskImage(halves({60, 20}, UIImageOrientationRight),
                                                                            0, nullptr, 1, nullptr);
  EXPECT_EQ(rotated->size(), (CGSize{20, 60}));
  EXPECT_EQ(at(rotated, 10, 1) + at(rotated, 10, 58), std::string(red) + blue);
}

TEST(ImageEffects, RejectImagesWithoutASize) {
  Log log;
  // One pixel at scale 2 is half a point wide. The limit of 1 applies to points, not to pixels.
  auto thin = make<UIImage>(halves({1, 20})->CGImage(), 2.0);
  EXPECT_FALSE(applyLightEffect(thin));
  EXPECT_TRUE(log.has("*** error: invalid size: (0.50 x 10.00). Both dimensions must be >= 1: "));
  EXPECT_FALSE(applyLightEffect(make<UIImage>(nullptr)));
  EXPECT_TRUE(log.has("*** error: image must be backed by a CGImage: "));
  EXPECT_FALSE(applyLightEffect(nullptr) || imageThatFitsCrop(nullptr, {9, 9}, true));  // as for an unreadable file
}

TEST(ImageTransformations, FillTheSizeInEveryOrientation) {
  for (int o = 0; o < 8; ++o) {
    auto image = halves({40, 20}, UIImageOrientation(o));
    // Orientations 2, 3, 6 and 7 turn the image by a quarter, mirrored or not.
    bool isSideways = o % 4 >= 2;
    auto stretched = imageThatFitsCrop(image, {30, 30}, false);
    EXPECT_EQ(stretched->size(), (CGSize{30, 30}));
    auto first = at(stretched, 1, 1), last = at(stretched, 28, 28);
    EXPECT_TRUE((first == red && last == blue) || (first == blue && last == red)) << o << first << last;
    // In a sideways image the edge runs horizontally, so the top right corner has the colour of
    // the top left one; otherwise it has that of the bottom right one.
    EXPECT_EQ(at(stretched, 28, 1), isSideways ? first : last) << o;

    // The requested size turns with the image: 40 by 10 becomes 10 by 40 if it is sideways. The
    // corners must be filled, too.
    auto cropped = imageThatFitsCrop(image, {40, 10}, true);
    EXPECT_EQ(cropped->size(), isSideways ? (CGSize{10, 40}) : (CGSize{40, 10}));
    EXPECT_NE(at(cropped, 1, 1), none);
    EXPECT_NE(at(cropped, isSideways ? 8 : 38, isSideways ? 38 : 8), none) << o;
  }
  // The crop is taken from the middle, columns 50 to 149, so the edge at column 100 moves to
  // column 50.
  auto middle = imageThatFitsCrop(halves({200, 100}), {100, 100}, true);
  EXPECT_EQ(at(middle, 49, 50) + at(middle, 50, 50), std::string(red) + blue);
  EXPECT_THROW(scaleImageToFitSize(halves({4, 4}, UIImageOrientation(8)), {4, 4}), NSException);
}

TEST(ImageTransformations, RoundCornersCropAndFill) {
  auto image = halves({40, 40});
  auto rounded = imageByAddingBorderWithColorCornerRadius(image, UIColor::greenColor(), 10);
  EXPECT_EQ(at(rounded, 0, 0) + at(rounded, 39, 39), std::string(none) + none);
  // The border covers the outermost pixel but ends before the third one.
  EXPECT_EQ(at(rounded, 0, 20) + at(rounded, 2, 20), "00ff00ff" + std::string(red));
  auto plain = imageByAddingBorderWithColorCornerRadius(image, UIColor::clearColor(), 0);
  EXPECT_EQ(at(plain, 0, 0), red);

  ScreenScale fine(2);
  // The rectangle is multiplied by the screen's scale of 2, which makes it 20 by 10 pixels
  // starting at (10, 10). The edge at column 20 therefore appears at column 10 of the part.
  auto part = imageInRect(image, {{5, 5}, {10, 5}});
  EXPECT_EQ(part->size(), (CGSize{10, 5}));
  EXPECT_EQ(at(part, 9, 0) + at(part, 10, 0), std::string(red) + blue);
  EXPECT_EQ(at(imageWithColorSize(UIColor::redColor(), {2, 2}), 1, 1), red);
}

TEST(RawImages, LoadAsTheyWereWritten) {
  Folder folder;
  auto path = folder.at("image");
  auto image = make<UIImage>(halves({6, 4})->CGImage(), 2.0);
  writeFastLoadingContentsToFile(image, path);
  auto loaded = fastLoadingImageWithContentsOfFile(path);
  ASSERT_TRUE(loaded);
  EXPECT_EQ(loaded->scale(), 2);
  EXPECT_EQ(at(loaded, 0, 0) + at(loaded, 5, 3), std::string(red) + blue);

  std::ifstream file(path->utf8(), std::ios::binary);
  const std::string complete(std::istreambuf_iterator<char>(file), {});
  // A header of 48 bytes is followed by four bytes for each of the 6 * 4 pixels, 144 in total.
  EXPECT_EQ(complete.size(), 48 + 6 * 4 * 4u);
  Log log;
  // Overwrites the file and tells whether it can still be loaded. The temporary stream is closed
  // at the end of its statement, before the file is read.
  auto reads = [&](std::string bytes) {
    std::ofstream(path->utf8(), std::ios::binary) << bytes;
    return bool(fastLoadingImageWithContentsOfFile(path));
  };
  auto withByte = [&](size_t index, char value) {
    auto bytes = complete;
    bytes[index] = value;
    return bytes;
  };
  EXPECT_TRUE(reads(complete));
  // The cuts fall inside the header, inside the pixels and before the first byte.
  EXPECT_FALSE(reads(complete.substr(0, 40)) || reads(complete.substr(0, 100)) || reads(""));
  // The changed bytes here and below lie within the header and the length stays 144, so it is the
  // header's content that must be refused.
  EXPECT_FALSE(reads(withByte(0, 0)) || reads(withByte(3, 0x7f)) || reads(withByte(6, 1)) ||
               reads(withByte(7, char(0xff))));
  EXPECT_FALSE(reads(withByte(16, 5)) || reads(withByte(32, 0)) || reads(withByte(39, 0x7f)) ||
               reads(withByte(40, 99)));
  EXPECT_TRUE(log.has("Not an image file"));
  EXPECT_FALSE(fastLoadingImageWithContentsOfFile(folder.at("none")));
}

}  // namespace
