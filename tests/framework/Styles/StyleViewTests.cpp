#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Conversion/NSValueTransformer+QWAddition.h"
#include "framework/Classes/Styles/QWStyleView.h"
#include "platform/Runtime/Values/Values.h"
#include "tests/platform/Graphics/Canvas.h"

namespace {

Ref<QWStyleView> styleView(CGRect frame) {
  auto view = make<QWStyleView>();
  view->setFrame(frame);
  return view;
}
struct Picture {
  explicit Picture(const Ref<QWStyleView>& view) : size(view->bounds().size), canvas(size) { view->drawRect({}); }
  std::string at(int x, int y) const { return canvas.at(size_t(x), size_t(y)); }
  CGSize size;
  Canvas canvas;
};
constexpr char none[] = "00000000", red[] = "ff0000ff", blue[] = "0000ffff", green[] = "00ff00ff";

TEST(StyleView, ReservesSpaceForItsShadow) {
  auto view = make<QWStyleView>();
  view->setBorderShadowColor(UIColor::blackColor());
  view->setBorderShadowOffset({0, 3});
  view->setBorderLocation(QWStyleViewBorderLocation(QWStyleViewBorderLocationTop | QWStyleViewBorderLocationBottom));
  view->setFrame({{10, 10}, {100, 40}});
  EXPECT_EQ(view->frame(), (CGRect{{10, 6}, {100, 51}}));
  EXPECT_EQ(view->drawFrame(), (CGRect{{0, 4}, {100, 40}}));

  view->setBorderLocation(QWStyleViewBorderLocationBottom);  // the drawn area keeps its size, but moves within the view
  EXPECT_EQ(view->frame(), (CGRect{{10, 10}, {100, 47}}));
  EXPECT_EQ(view->drawFrame(), (CGRect{{0, 0}, {100, 40}}));

  auto parent = make<UIView>(CGRect{{0, 0}, {120, 60}});
  parent->addSubview(view);
  for (double width : {220, 120, 320}) parent->setFrame({{0, 0}, {width, 60}});
  EXPECT_EQ(view->originalFrame().size.height, 40);
  EXPECT_EQ(view->frame().size.height, 47);

  auto framed = make<QWStyleView>(CGRect{{1, 2}, {30, 40}});
  framed->setBorderWidth(3);
  EXPECT_EQ(framed->frame(), (CGRect{{1, 2}, {30, 40}}));
}

TEST(StyleView, DrawsFillCornersAndBorders) {
  auto view = styleView({{0, 0}, {40, 40}});
  EXPECT_EQ(Picture(view).at(20, 20), none);
  view->setBackgroundColor(UIColor::redColor());
  EXPECT_EQ(Picture(view).at(0, 0), red);
  EXPECT_EQ(view->backgroundColor(), UIColor::redColor());

  view->setCorners(QWStyleViewCornerTypeTop);
  EXPECT_FALSE(view->opaque());
  Picture round(view);
  EXPECT_EQ(round.at(0, 0) + round.at(39, 0), std::string(none) + none);
  EXPECT_EQ(round.at(0, 39) + round.at(20, 0), std::string(red) + red);
  view->setRoundedCornerSize(20);
  auto roundest = Picture(view).canvas.pixels();
  view->setRoundedCornerSize(1000);  // more than fits into the view
  EXPECT_TRUE(Picture(view).canvas.pixels() == roundest);

  view->setCorners(QWStyleViewCornerTypeNone);
  view->setBorderColor(UIColor::blueColor());
  view->setBorderWidth(4);
  view->setBorderLocation(QWStyleViewBorderLocationAll);
  Picture bordered(view);
  for (auto [x, y] : {std::pair{0, 0}, {39, 0}, {39, 39}, {0, 39}, {3, 20}})
    EXPECT_EQ(bordered.at(x, y), blue) << x << y;
  EXPECT_EQ(bordered.at(4, 20), red);
  view->setBorderLocation(QWStyleViewBorderLocationLeft);
  Picture left(view);
  EXPECT_EQ(left.at(3, 39) + left.at(20, 39), std::string(blue) + red);
}

TEST(StyleView, DrawsGradientsAndSeparators) {
  auto view = styleView({{0, 0}, {40, 40}});
  view->setGradientColors(arrayOf(UIColor::redColor(), UIColor::greenColor(), UIColor::blueColor()));
  EXPECT_EQ(view->backgroundColor(), UIColor::clearColor());
  Picture even(view);
  EXPECT_EQ(even.at(3, 20), even.at(35, 20));
  EXPECT_TRUE(even.at(20, 20).starts_with("0") && even.at(20, 20).substr(2, 1) == "f") << even.at(20, 20);
  view->setGradientStyle(QWStyleViewGradientStyleHorizontal);
  view->setGradientColorLocations(arrayOf(box(0), box(0.1), box(0.2)));
  EXPECT_EQ(Picture(view).at(20, 1), blue);
  view->setGradientStyle(QWStyleViewGradientStyle(7));
  EXPECT_EQ(Picture(view).at(20, 1), none);

  view->setSeparatorColor(UIColor::redColor());
  view->setSeparatorWidth(2);
  view->setSeparatorInsets({0, 15, 0, 0});
  view->setSeparatorLocation(QWStyleViewSeparatorLocationTop);
  Picture separated(view);
  EXPECT_EQ(separated.at(14, 0) + separated.at(15, 0) + separated.at(39, 1) + separated.at(39, 2),
            std::string(none) + red + red + none);
  view->setSeparatorDashLengths(arrayOf(box(5), box(5)));
  EXPECT_EQ(Picture(view).at(22, 0), none);
}

TEST(StyleView, PlacesImages) {
  Canvas drawn({20, 10});
  UIColor::greenColor()->setFill();
  CGContextFillRect(drawn, {{0, 0}, {20, 10}});
  auto view = styleView({{0, 0}, {40, 40}});
  view->setImage(drawn.image());
  struct {
    UIViewContentMode mode;
    CGRect covered;
  } cases[] = {{UIViewContentModeScaleToFill, {{0, 0}, {40, 40}}},
               {UIViewContentModeScaleAspectFit, {{0, 10}, {40, 20}}},
               {UIViewContentModeScaleAspectFill, {{0, 0}, {40, 40}}},
               {UIViewContentModeCenter, {{10, 15}, {20, 10}}},
               {UIViewContentModeTopRight, {{20, 0}, {20, 10}}},
               {UIViewContentModeBottom, {{10, 30}, {20, 10}}},
               {UIViewContentModeLeft, {{0, 15}, {20, 10}}}};
  for (auto& c : cases) {
    view->setImageContentMode(c.mode);
    Picture picture(view);
    for (int x = 0; x < 40; x += 3)
      for (int y = 0; y < 40; y += 3)
        ASSERT_EQ(picture.at(x, y), CGRectContainsPoint(c.covered, {x + 0.5, y + 0.5}) ? green : none)
            << c.mode << " " << x << " " << y;
  }
}

TEST(StyleView, CastsShadowsAndEmbossesEdges) {
  auto view = make<QWStyleView>();
  view->setBackgroundColor(UIColor::whiteColor());
  view->setBorderColor(UIColor::whiteColor());
  view->setBorderShadowColor(UIColor::blackColor());
  view->setBorderLocation(QWStyleViewBorderLocationBottom);
  view->setFrame({{0, 0}, {40, 40}});
  Picture shadow(view);
  EXPECT_EQ(shadow.size.height, 44);
  EXPECT_NE(shadow.at(20, 40), none);
  EXPECT_EQ(shadow.at(20, 40), shadow.at(1, 40));  // the shadow reaches both sides
  EXPECT_EQ(shadow.at(20, 20), "ffffffff");

  auto embossed = styleView({{0, 0}, {40, 40}});
  embossed->setEmbossTopColor(UIColor::redColor());
  embossed->setEmbossBottomColor(UIColor::blueColor());
  for (auto corners : {QWStyleViewCornerTypeNone, QWStyleViewCornerTypeAll}) {
    embossed->setCorners(corners);
    Picture lines(embossed);
    EXPECT_TRUE(lines.at(20, 0).starts_with("ff0000") && lines.at(20, 39).starts_with("0000ff"));
    EXPECT_EQ(lines.at(20, 20), none);
    embossed->setRoundedCornerSize(1000);  // more than fits into the view
  }
}

TEST(StyleView, AcceptsLabelsOfConstants) {
  auto view = make<QWStyleView>();
  transformToObject(dictionaryOf({{"borderLocation", "QWStyleViewBorderLocationTop|QWStyleViewBorderLocationLeft"},
                                  {"gradientStyle", "QWStyleViewGradientStyleHorizontal"},
                                  {"separatorLineCap", "kCGLineCapRound"},
                                  {"imageContentMode", "UIViewContentModeBottomRight"},
                                  {"separatorDashLengths", arrayOf("2", "3.5")}}),
                    view);
  EXPECT_EQ(view->borderLocation(), 18);
  EXPECT_EQ(view->gradientStyle(), 1);
  EXPECT_EQ(view->separatorLineCap(), kCGLineCapRound);
  EXPECT_EQ(view->imageContentMode(), 12);
  EXPECT_TRUE(equal(view->separatorDashLengths(), arrayOf(box(2.), box(3.5))));
}

}  // namespace
