/*
 * Checks how a description, either a bare name or a dictionary with a name and attributes, becomes
 * a CIFilter. The filter() helper sends it through transformToClass, and the tests read the inputs
 * back with valueForKey to compare them with a converted value or with a default. The last test
 * also counts on the log staying empty until the dictionary form fails.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "platform/Graphics/CIFilter.h"
#include "tests/Log.h"

namespace {

Ref<CIFilter> filter(const Object& description) {
  return as<CIFilter>(transformToClass(description, &CIFilter::theClass()));
}

TEST(FilterConversion, SetsInputsByTheirClass) {
  auto red = make<CIColor>(UIColor::colorWithRedGreenBlueAlpha(1, 0, 0, 1)->CGColor());
  struct {
    const char *name, *key;
    Object value;
    const char* input;
    Object converted;  // null keeps the default
  } cases[] = {
      {"CIGaussianBlur", "inputRadius", "4.5", "inputRadius", box(4.5)},
      {"CIGaussianBlur", "kCIInputRadiusKey", box(3), "inputRadius", box(3)},
      {"CIGaussianBlur", "inputWings", box(3), "inputRadius", {}},
      {"CIColorMonochrome", "kCIInputColorKey", "#FF0000", "inputColor", red},
      {"CICrop", "inputRectangle", "1 2 3", "inputRectangle", make<CIVector>(std::vector<CGFloat>{1, 2, 3})},
      {"CICrop", "inputRectangle", box(7), "inputRectangle", {}},
      {"CIGaussianBlur", "inputImage", make<NSDictionary>(), "inputImage", {}},
      {"CIAffineTransform", "inputTransform", "1 0 0 1 5 6", "inputTransform",
       box(CGAffineTransform{1, 0, 0, 1, 5, 6})},
      {"CITextImageGenerator", "inputText", "Alba", "inputText", "Alba"},
  };
  for (auto& c : cases) {
    auto result = filter(dictionaryOf({{"name", c.name}, {"attributes", dictionaryOf({{c.key, c.value}})}}));
    ASSERT_TRUE(result) << c.name;
    // A null in the table is replaced by the input of a second filter made from the bare name, so
    // a refused value such as box(7) for a rectangle must leave the input as it was at creation.
    auto expectedValue = c.converted ? c.converted : filter(c.name)->valueForKey(c.input);
    EXPECT_TRUE(equal(result->valueForKey(c.input), expectedValue)) << c.name << " " << c.key;
  }
}

TEST(FilterConversion, StartsWithDefaultsAndRejectsUnknownNames) {
  EXPECT_TRUE(equal(filter(dictionaryOf({{"name", "CIGaussianBlur"}}))->valueForKey("inputRadius"), box(10)));
  Log log;
  // A bare unknown name fails silently, while the same name in a dictionary is logged, so this
  // call has to come first.
  EXPECT_FALSE(filter("CINothing"));
  EXPECT_TRUE(log.lines.empty());
  EXPECT_FALSE(filter(dictionaryOf({{"name", "CINothing"}})));
  EXPECT_TRUE(log.has("Could not create CIFilter with name : 'CINothing'"));
}

}  // namespace
