/*
 * Checks the functions that read geometry structs from loosely typed objects. Texts, dictionaries,
 * boxed structs, null and objects of a wrong class go in, and the resulting struct is compared
 * exactly, except for the rotated point, where rounding is tolerated. Invalid input still gives a
 * value, so those cases also read the log. The last test writes structs as text with
 * transformToClass and reads them back.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWCGTypes.h"
#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWNativeTypes.h"
#include "tests/Log.h"

namespace {

TEST(GeometryConversion, AcceptsTextsDictionariesAndBoxedValues) {
  EXPECT_EQ(convertCGSizeFromObject("3 4.5"), (CGSize{3, 4.5}));
  EXPECT_EQ(convertCGPointFromObject(box(CGPoint{1, 2})), (CGPoint{1, 2}));
  // The size has no height, which then counts as 0.
  EXPECT_EQ(convertCGRectFromObject(dictionaryOf({{"origin", "1 2"}, {"size", dictionaryOf({{"width", box(3)}})}})),
            (CGRect{{1, 2}, {3, 0}}));
  EXPECT_EQ(convertUIEdgeInsetsFromObject("1 2 3 4"), (UIEdgeInsets{1, 2, 3, 4}));
  EXPECT_EQ(convertCLLocationCoordinate2DFromObject("48.5 2"), (CLLocationCoordinate2D{48.5, 2}));

  // For a point, nullptr and NSNull differ: the first gives the default of 10 and 10, the second a
  // zero point.
  EXPECT_EQ(convertCGRectFromObject(nullptr), (CGRect{{0, 0}, {10, 10}}));
  EXPECT_EQ(convertCGPointFromObject(nullptr), (CGPoint{10, 10}));
  EXPECT_EQ(convertCGPointFromObject(NSNull::null()), CGPoint());
  EXPECT_EQ(convertUIEdgeInsetsFromObject(nullptr), UIEdgeInsets());
  EXPECT_EQ(convertCGAffineTransformFromObject(nullptr), CGAffineTransform());
}

TEST(GeometryConversion, ReportsInvalidValues) {
  Log log;
  // With two spaces between the numbers, the height becomes 0 instead of 4 and the format is
  // reported.
  EXPECT_EQ(convertCGSizeFromObject("3  4"), (CGSize{3, 0}));
  EXPECT_TRUE(log.has("invalid size format"));
  EXPECT_EQ(convertCGSizeFromObject(box(3)), CGSize());
  EXPECT_TRUE(log.has("invalid class for cgsize"));
  EXPECT_EQ(convertCGRectFromObject("1 2 3"), (CGRect{{1, 2}, {3, 0}}));
  EXPECT_TRUE(log.has("invalid rect format"));
  EXPECT_EQ(convertIntegerFromObject(make<NSSet>()), 0);
  EXPECT_TRUE(log.has("invalid class for int"));
}

TEST(GeometryConversion, ReadsRotationsTranslationsAndScales) {
  auto rotated = convertCGAffineTransformFromObject(dictionaryOf({{"rotation", box(90)}, {"translation", "5 6"}}));
  // The rotation is in degrees and comes before the translation: (1, 0) turns to (0, 1) and then
  // moves by (5, 6) to (5, 7).
  auto point = CGPointApplyAffineTransform({1, 0}, rotated);
  EXPECT_NEAR(point.x, 5, 1e-9);
  EXPECT_NEAR(point.y, 7, 1e-9);
  EXPECT_EQ(convertCGAffineTransformFromObject(dictionaryOf({{"scale", "2 3"}})),
            (CGAffineTransform{2, 0, 0, 3, 0, 0}));
  EXPECT_EQ(convertCGAffineTransformFromObject(dictionaryOf({{"scale", NSNull::null()}})), CGAffineTransform());
  EXPECT_EQ(convertCGAffineTransformFromObject("1 2 3 4 5 6"), (CGAffineTransform{1, 2, 3, 4, 5, 6}));
}

TEST(GeometryConversion, ReadsWrittenValuesWithoutLoss) {
  auto text = [](const Object& value) { return transformToClass(value, &NSString::theClass()); };
  auto rotated = CGAffineTransformRotate({}, 1);
  EXPECT_EQ(convertCGAffineTransformFromObject(text(box(rotated))), rotated);
  CLLocationCoordinate2D location{48.85837009, -2.294481305};
  EXPECT_EQ(convertCLLocationCoordinate2DFromObject(text(box(location))), location);
  // The text must hold enough digits for a double, as 1e60 is beyond the range of a float. Yet a
  // plain "0.3" is read as the nearest float, which is what the last line expects.
  CGSize size{double(0.3f), 1e60};
  EXPECT_EQ(convertCGSizeFromObject(text(box(size))), size);
  EXPECT_EQ(convertCGSizeFromObject("0.3 7").width, double(0.3f));
}

}  // namespace
