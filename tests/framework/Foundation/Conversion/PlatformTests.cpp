/*
 * Checks conversions between plain values and the colors, fonts, images, URLs and labels of the
 * platform. Most tests go through converted(), which names the target class once for both the
 * conversion and the cast; colors of layers go through transformInProperty instead, where the
 * property decides the type. The color tests rely on two class operations that are added to
 * UIColor before any test runs. The image test replaces the main bundle for its duration and has
 * to restore it.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+QWUIColorAdditions.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceDependencyContext.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Graphics/UIFont.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Folder.h"
#include "tests/Log.h"

namespace {

template <class T>
Ref<T> converted(const Object& value) {
  return as<T>(transformToClass(value, &T::theClass()));
}

class Swatch : public NSObject {
  // Has a CGColorRef property, so that a converted UIColor has to be turned into its CGColor
  // before it is stored.
  OBJECT(Swatch, NSObject)
  PROPERTY(CGColorRef, color, setColor)
};
IMPLEMENT(Swatch)

Ref<UIColor> slateColor(Class&) { return UIColor::colorWithWhiteAlpha(0.25, 1); }
Object noColor(Class&) { return "not to be called"; }
// Both operations can be found by name, but only the first is declared to return a color. A text
// that names the second must give the fallback color without calling it.
const bool extended =
    UIColor::theClass().extend({operation<slateColor>("slateColor"), operation<noColor>("deleteEverything")});

TEST(ColorConversion, ReadsComponentsHexadecimalsAndNames) {
  auto red = UIColor::colorWithRedGreenBlueAlpha(1, 0, 0, 1);
  // Components may reach to 1 or to 255: "1 0 0" and "255 0 0" are the same red, and an alpha of
  // 128 then means 128 / 255. With a fifth component the alpha of 0.5 is dropped, and 1e30 still
  // gives plain red.
  struct {
    Object value;
    Ref<UIColor> color;
  } cases[] = {
      {"255 0 0", red},
      {"1 0 0", red},
      {"255 0 0 128", red->colorWithAlphaComponent(128 / 255.)},
      {"0.5 0.5 0.5", UIColor::colorWithRedGreenBlueAlpha(0.5, 0.5, 0.5, 1)},
      {"1 0 0 0.5 7", red},
      {"1e30 0 0", red},
      {"#FF0000", red},
      {"0xff0000 0.5", red->colorWithAlphaComponent(0.5)},
      {"redColor", UIColor::redColor()},
      {"slateColor", UIColor::colorWithWhiteAlpha(0.25, 1)},
      {box(0xFF0000), red},
      {box(CGPoint()), UIColor::clearColor()},
  };
  for (auto& c : cases) EXPECT_TRUE(equal(converted<UIColor>(c.value), c.color)) << c.value->description()->utf8();

  auto teal = colorWithRGBValue(0x0A8081);
  EXPECT_TRUE(equal(converted<UIColor>(converted<NSString>(teal)), teal));
  // Components outside of 0 to 1 don't survive the way through text: 1.2 comes back as 1 and -1 as
  // 0.
  auto beyondRed = UIColor::colorWithRedGreenBlueAlpha(1.2, -1, 0, 1);
  EXPECT_TRUE(equal(converted<UIColor>(converted<NSString>(beyondRed)), red));

  Log log;
  // The second text names a conversion method rather than a color. Like the others it must end in
  // the clear color.
  for (auto text : {"deleteEverything", "convertFromNSString:", "#red", ""})
    EXPECT_EQ(converted<UIColor>(text), UIColor::clearColor()) << text;
  EXPECT_TRUE(log.has("Couldn't a valid format for converting color 'deleteEverything'"));
}

TEST(ColorConversion, ConvertsTheColorsOfLayers) {
  auto swatch = make<Swatch>();
  transformInProperty("redColor", make<QWProperty>(swatch, "color"));
  EXPECT_EQ(swatch->color(), UIColor::redColor()->CGColor());
  transformInProperty(UIColor::blueColor(), make<QWProperty>(swatch, "color"));
  EXPECT_EQ(swatch->color(), UIColor::blueColor()->CGColor());
  transformInProperty(NSNull::null(), make<QWProperty>(swatch, "color"));
  EXPECT_FALSE(swatch->color());
}

TEST(FontConversion, AcceptsANameAndASize) {
  auto font = converted<UIFont>("Helvetica-Bold 14");
  EXPECT_TRUE(equal(font, UIFont::fontWithNameSize("Helvetica-Bold", 14)));
  EXPECT_TRUE(equal(converted<UIFont>(arrayOf("Helvetica-Bold", box(14))), font));
  // The written form separates name and size with a comma, although a space is accepted when
  // reading.
  EXPECT_TRUE(equal(converted<NSString>(font), "Helvetica-Bold,14"));
  Log log;
  // Without a size the name is dropped too, and the system font in size 18 is used.
  EXPECT_TRUE(equal(converted<UIFont>("Helvetica"), UIFont::systemFontOfSize(18)));
  EXPECT_TRUE(log.has("Invalid font format : (Helvetica)"));
}

TEST(ImageConversion, AcceptsNamesFilesAndCaps) {
  Folder folder;
  // The scale of 1 makes the file 8 by 6 pixels, so the image has the same size in points when it
  // is read.
  UIGraphicsBeginImageContextWithOptions({8, 6}, true, 1);
  auto file = folder.at("tile.png");
  UIImagePNGRepresentation(UIGraphicsGetImageFromCurrentImageContext())->writeToFileAtomically(file);
  UIGraphicsEndImageContext();
  // The main bundle is shared by the whole process. It is kept here and set again at the end, or
  // later tests would search for their resources in this folder.
  auto program = NSBundle::mainBundle();
  NSBundle::setMainBundle(NSBundle::bundleWithPath(folder.path));

  EXPECT_EQ(converted<UIImage>("tile")->size(), (CGSize{8, 6}));
  // With two nested contexts, the file is recorded in the inner one only. The outer one ends with
  // an empty set, and a third call has no context left and returns null.
  QWResourceDependencyContext::beginContext();
  QWResourceDependencyContext::beginContext();
  EXPECT_EQ(converted<UIImage>(NSURL::fileURLWithPath(file))->size(), (CGSize{8, 6}));
  EXPECT_TRUE(equal(QWResourceDependencyContext::endContext(), make<NSSet>(arrayOf(file))));
  EXPECT_EQ(QWResourceDependencyContext::endContext()->count(), 0u);
  EXPECT_FALSE(QWResourceDependencyContext::endContext());
  EXPECT_EQ(converted<UIImage>(arrayOf("tile", "3 2"))->leftCapWidth(), 3);
  // A cap can't exceed the image: 1e30 becomes the width of 8.
  EXPECT_EQ(converted<UIImage>(arrayOf("tile", "1e30 2"))->leftCapWidth(), 8);
  EXPECT_EQ(converted<UIColor>("tile")->CGColor()->colorSpaceModel(), kCGColorSpaceModelPattern);
  EXPECT_FALSE(converted<UIImage>("nothing"));
  Log log;
  EXPECT_FALSE(converted<UIImage>(NSURL::URLWithString("http://example.org/tile.png")));
  EXPECT_TRUE(log.has("Styles only supports file url yet"));

  NSBundle::setMainBundle(program);
}

TEST(URLConversion, KeepsTheText) {
  // The escaped space must be neither decoded nor escaped a second time.
  auto url = converted<NSURL>("http://example.org/a%20b?c=d");
  EXPECT_TRUE(equal(converted<NSString>(url), "http://example.org/a%20b?c=d"));
  EXPECT_FALSE(converted<NSURL>("no url"));
}

TEST(LabelConversion, UsesItsTextAsTheKeyOfATranslation) {
  auto label = converted<UILabel>(dictionaryOf({{"text", "kTitle"}}));
  auto text = as<QWLocalizedString>(label->text());
  // Stops the test if the label holds an ordinary string, since the next line uses the cast
  // result.
  ASSERT_TRUE(text);
  EXPECT_TRUE(equal(text->key(), "kTitle"));
}

}  // namespace
