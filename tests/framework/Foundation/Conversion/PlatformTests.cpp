#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "platform/Graphics/UIFont.h"
#include "tests/Log.h"

namespace {

template <class T>
Ref<T> converted(const Object& value) {
  return as<T>(transformToClass(value, &T::theClass()));
}

TEST(FontConversion, TakesANameAndASize) {
  auto font = converted<UIFont>("Helvetica-Bold 14");
  EXPECT_TRUE(equal(font, UIFont::fontWithNameSize("Helvetica-Bold", 14)));
  EXPECT_TRUE(equal(converted<UIFont>(arrayOf("Helvetica-Bold", box(14))), font));
  EXPECT_TRUE(equal(converted<NSString>(font), "Helvetica-Bold,14"));
  Log log;
  EXPECT_TRUE(equal(converted<UIFont>("Helvetica"), UIFont::systemFontOfSize(18)));
  EXPECT_TRUE(log.has("Invalid font format : (Helvetica)"));
}

}  // namespace
