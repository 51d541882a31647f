/*
 * Runs each filter of a table on the same 10 by 10 picture and checks the size and the top left
 * pixel of the result. The same loop checks how a filter treats its input: it has no output before
 * it gets an image, a value of the wrong type is logged and the old one stays, and an unknown key
 * throws. Afterwards come an output that is too large, a filter that makes its picture from text,
 * and an unknown filter name.
 */
#include <gtest/gtest.h>

#include "platform/Graphics/CIFilter.h"
#include "platform/Runtime/Values/NSDictionary.h"
#include "platform/Runtime/Values/NSString.h"
#include "tests/Log.h"
#include "tests/platform/Graphics/Canvas.h"

namespace {

TEST(Filters, AcceptOnlyTheirKindsOfInput) {
  Canvas c({10, 10});
  UIColor::redColor()->setFill();
  CGContextFillRect(c, {{0, 0}, {10, 5}});
  auto picture = make<CIImage>(c.image()->CGImage());

  struct Case {
    const char *filter, *key;
    Object value;
    size_t width, height;
    const char* corner;  // the colour of the top left pixel
  };
  // Red turned to grey keeps 0.2126 of its brightness, and 0.2126 x 255 = 54, the hexadecimal 36
  // in the first two colours. The scale of -1 turns the picture upside down, so its transparent
  // half comes to the top.
  const Case cases[] = {
      {"CIColorControls", "inputSaturation", box(0), 10, 10, "363636ff"},
      {"CIColorMonochrome", "inputColor", make<CIColor>(UIColor::blueColor()->CGColor()), 10, 10, "000036ff"},
      {"CIGaussianBlur", "inputRadius", box(1), 10, 10, "ff0000ff"},
      {"CICrop", "inputRectangle", make<CIVector>(std::vector<CGFloat>{1, 0, 4, 6}), 4, 6, "ff0000ff"},
      {"CIAffineTransform", "inputTransform", box(CGAffineTransformMakeScale(2, -1)), 20, 10, "00000000"},
  };
  for (auto& k : cases) {
    auto filter = CIFilter::filterWithName(k.filter);
    EXPECT_FALSE(filter->outputImage());
    // Defaults go first, since they could replace the values set below.
    filter->setDefaults();
    filter->setValueForKey(picture, "inputImage");
    filter->setValueForKey(k.value, k.key);
    auto result = filter->outputImage()->CGImage();
    EXPECT_EQ(CGImageGetWidth(result), k.width) << k.filter;
    EXPECT_EQ(CGImageGetHeight(result), k.height) << k.filter;
    EXPECT_EQ(pixel(result, 0, 0), k.corner) << k.filter;

    Log log;
    filter->setValueForKey("text", k.key);
    EXPECT_TRUE(log.has("takes a") && equal(filter->valueForKey(k.key), k.value)) << k.filter;
    EXPECT_THROW(filter->setValueForKey(k.value, "inputNothing"), NSException);
  }
  auto larger = CIFilter::filterWithName("CIAffineTransform");
  larger->setValueForKey(picture, "inputImage");
  // 10 pixels times 6000 make 60000 on each side.
  larger->setValueForKey(box(CGAffineTransformMakeScale(6000, 6000)), "inputTransform");
  EXPECT_FALSE(larger->outputImage());  // larger than any bitmap can be
  auto text = CIFilter::filterWithName("CITextImageGenerator");
  text->setDefaults();
  text->setValueForKey("Film", "inputText");
  EXPECT_GT(CGImageGetWidth(text->outputImage()->CGImage()), 10u);
  auto inputAttributes = as<NSDictionary>(text->attributes()["inputText"]);
  EXPECT_TRUE(equal(inputAttributes[kCIAttributeClass], "NSString"));
  EXPECT_FALSE(CIFilter::filterWithName("CINothing"));
}

}  // namespace
