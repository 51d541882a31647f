#include <gtest/gtest.h>

#include <cmath>
#include <thread>

#include "platform/CoreAnimation/CAGradientLayer.h"
#include "platform/CoreAnimation/CATransaction.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Graphics/CIFilter.h"
#include "platform/Graphics/Qt.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Log.h"
#include "tests/SteppedClock.h"

namespace {

// A view that draws a dot in its centre, and counts how often it draws.
class Spot : public UIView {
  OBJECT(Spot, UIView)
  void drawRect(CGRect rect) override {
    ++drawn;
    UIColor::redColor()->setFill();
    CGContextFillRect(UIGraphicsGetCurrentContext(), CGRectInset(rect, 4, 4));
  }
  int drawn = 0;
};
IMPLEMENT(Spot)

class Screens : public testing::Test {
 protected:
  Ref<UIView> add(CGRect frame, const Ref<UIColor>& color, const Ref<UIView>& parent = nullptr) {
    auto view = make<UIView>(frame);
    view->setBackgroundColor(color);
    (parent ? parent : root)->addSubview(view);
    return view;
  }
  QImage drawnAgain() {  // draws everything again, without any cached content
    ScreenPicture other(root->layer(), 1);
    other.update();
    return other.pixels().copy();
  }
  std::string at(int x, int y) {
    picture.update();
    return picture.pixels().pixelColor(x, y).name().toStdString();
  }

  Ref<UIView> root = [] {
    auto view = make<UIView>(CGRectMake(0, 0, 60, 60));
    view->setBackgroundColor(UIColor::whiteColor());
    return view;
  }();
  ScreenPicture picture{root->layer(), 1};
  Ref<UIColor> red = UIColor::redColor(), green = UIColor::greenColor(), blue = UIColor::blueColor();
};

TEST_F(Screens, ShowCornersBordersClipsAndMasks) {
  auto round = add(CGRectMake(0, 0, 20, 20), red);
  round->layer()->setCornerRadius(10);
  round->layer()->setBorderWidth(2);
  round->layer()->setBorderColor(blue->CGColor());
  add(CGRectMake(8, 8, 20, 4), green, round);
  EXPECT_EQ(at(1, 1), "#ffffff");
  EXPECT_EQ(at(10, 4), "#ff0000");
  EXPECT_EQ(at(10, 1), "#0000ff");
  EXPECT_EQ(at(18, 10), "#0000ff") << "the border lies in front";
  EXPECT_EQ(at(24, 10), "#00ff00");
  round->setClipsToBounds(true);
  EXPECT_EQ(at(24, 10), "#ffffff");

  auto masked = add(CGRectMake(30, 0, 20, 20), red);
  auto mask = make<CALayer>();
  mask->setFrame(CGRectMake(0, 0, 10, 20));
  mask->setBackgroundColor(UIColor::blackColor()->CGColor());
  masked->layer()->setMask(mask);
  EXPECT_EQ(at(35, 10), "#ff0000");
  EXPECT_EQ(at(45, 10), "#ffffff");
  CATransaction::begin();
  CATransaction::setDisableActions(true);
  mask->setFrame(CGRectMake(10, 0, 10, 20));
  CATransaction::commit();
  EXPECT_EQ(at(45, 10), "#ff0000");
}

Ref<UIImage> twoPixels() {  // an image of a red pixel beside a blue one
  UIGraphicsBeginImageContextWithOptions({2, 1}, true, 1);
  auto context = UIGraphicsGetCurrentContext();
  CGContextSetFillColorWithColor(context, UIColor::redColor()->CGColor());
  CGContextFillRect(context, CGRectMake(0, 0, 1, 1));
  CGContextSetFillColorWithColor(context, UIColor::blueColor()->CGColor());
  CGContextFillRect(context, CGRectMake(1, 0, 1, 1));
  auto image = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return image;
}

TEST_F(Screens, EnlargePixelsByTheirFilter) {
  auto layer = make<CALayer>();
  layer->setFrame(CGRectMake(0, 0, 40, 40));
  layer->setContents(twoPixels()->CGImage());
  root->layer()->addSublayer(layer);
  EXPECT_NE(at(17, 20), "#ff0000") << "by default, the colours must blend";
  layer->setMagnificationFilter(kCAFilterNearest);
  EXPECT_EQ(at(17, 20), "#ff0000");
  EXPECT_EQ(at(22, 20), "#0000ff");
}

// A view that draws through a mask and doesn't restore the graphics state.
class Masked : public UIView {
  OBJECT(Masked, UIView)
  void drawRect(CGRect rect) override {
    UIGraphicsBeginImageContextWithOptions({20, 20}, false, 1);
    CGContextFillRect(UIGraphicsGetCurrentContext(), CGRectMake(0, 0, 10, 20));
    auto left = UIGraphicsGetImageFromCurrentImageContext();
    UIGraphicsEndImageContext();
    auto context = UIGraphicsGetCurrentContext();
    CGContextClipToMask(context, rect, left->CGImage());
    UIColor::redColor()->setFill();
    CGContextFillRect(context, rect);
  }
};
IMPLEMENT(Masked)

TEST_F(Screens, ShowWhatWasDrawnThroughAMask) {
  auto view = make<Masked>(CGRectMake(0, 0, 20, 20));
  view->setOpaque(false);
  root->addSubview(view);
  EXPECT_EQ(at(5, 10), "#ff0000");
  EXPECT_EQ(at(15, 10), "#ffffff");
}

TEST_F(Screens, DrawRoundCornersAtEachOffset) {
  auto round = add(CGRectMake(10, 10, 20, 20), red);
  round->layer()->setCornerRadius(5);
  for (int y = 0; y < 4; ++y) {
    root->setBounds(CGRectMake(0, y, 60, 60));
    EXPECT_EQ(at(20, 29 - y), "#ff0000");
    EXPECT_EQ(at(20, 30 - y), "#ffffff");
    EXPECT_EQ(at(10, 29 - y), "#ffffff");
  }
  round->setBackgroundColor(blue);
  EXPECT_EQ(at(20, 20), "#0000ff");
}

TEST_F(Screens, AcceptViewsOfAnySize) {
  auto endless = add(CGRectMake(5, 5, 10, std::numeric_limits<float>::max()), red);
  add(CGRectMake(0, 0, std::numeric_limits<float>::max(), 5), green, endless);
  endless->setClipsToBounds(true);
  endless->setAlpha(0.5);
  endless->layer()->setShadowColor(blue->CGColor());
  endless->layer()->setShadowRadius(0);
  endless->layer()->setShadowOpacity(1);
  EXPECT_EQ(at(10, 50), "#bf4080");
  EXPECT_EQ(at(40, 30), "#ffffff");

  auto tall = make<Spot>(CGRectMake(20, 0, 40, 1e5));  // higher than any bitmap can be
  root->addSubview(tall);
  EXPECT_EQ(at(40, 30), "#ff0000");
  tall->removeFromSuperview();

  auto far = add(CGRectMake(1e20, 0, 10, 10), red);
  far->layer()->setShadowOpacity(1);
  far->setContentScaleFactor(0);
  EXPECT_GT(far->contentScaleFactor(), 0);
  UIGraphicsBeginImageContext({60, 60});
  root->layer()->renderInContext(UIGraphicsGetCurrentContext());
  EXPECT_EQ(pixelsOf(UIGraphicsGetImageFromCurrentImageContext()->CGImage()).pixelColor(40, 30), Qt::white);
  UIGraphicsEndImageContext();
}

TEST_F(Screens, FadeAViewTogetherWithItsSubviews) {
  auto faded = add(CGRectMake(0, 0, 20, 20), red);
  add(CGRectMake(0, 0, 10, 20), blue, faded);
  faded->setAlpha(0.5);
  EXPECT_EQ(at(5, 5), "#8080ff") << "the red view must not shine through the blue one";
  EXPECT_EQ(at(15, 5), "#ff8080");
}

TEST_F(Screens, RotateScrollAndOrderViews) {
  auto turned = add(CGRectMake(20, 0, 20, 20), red);
  add(CGRectMake(0, 0, 5, 5), blue, turned);
  turned->setTransform(CGAffineTransformMakeRotation(M_PI / 2));
  EXPECT_EQ(at(37, 2), "#0000ff");
  auto scrolled = add(CGRectMake(0, 30, 20, 20), green);
  add(CGRectMake(0, 100, 20, 5), blue, scrolled);
  scrolled->setClipsToBounds(true);
  EXPECT_EQ(at(5, 32), "#00ff00");
  scrolled->setBounds(CGRectMake(0, 100, 20, 20));
  EXPECT_EQ(at(5, 32), "#0000ff");
  auto first = add(CGRectMake(40, 40, 10, 10), red), second = add(CGRectMake(40, 40, 10, 10), blue);
  EXPECT_EQ(at(45, 45), "#0000ff");
  first->layer()->setZPosition(1);
  EXPECT_EQ(at(45, 45), "#ff0000");
}

TEST_F(Screens, BlendColoursAndCastShadows) {
  auto gradient = make<CAGradientLayer>();
  gradient->setFrame(CGRectMake(0, 0, 10, 40));
  gradient->setColors(arrayOf(red->CGColor(), green->CGColor(), blue->CGColor()));
  root->layer()->addSublayer(gradient);
  EXPECT_EQ(at(5, 0).substr(0, 2), "#f");
  EXPECT_EQ(at(5, 20).substr(3, 1), "f");
  gradient->setColors(arrayOf(red->CGColor(), green->CGColor(), green->CGColor()));
  gradient->setLocations(arrayOf(0.5, 0.5, 1.0));
  EXPECT_EQ(at(5, 19) + at(5, 20), "#ff0000#00ff00") << "two colours at one location must make a sharp edge";
  auto box = add(CGRectMake(30, 20, 10, 10), red);
  box->layer()->setShadowOffset({0, 10});
  box->layer()->setShadowRadius(0);
  box->layer()->setShadowOpacity(1);
  EXPECT_EQ(at(35, 25), "#ff0000");
  EXPECT_EQ(at(35, 35), "#000000");
  EXPECT_EQ(at(35, 45), "#ffffff");
  add(CGRectMake(0, 0, 10, 20), red, box);  // its shadow reaches below that of the box
  EXPECT_EQ(at(35, 45), "#000000") << "the shadow must include the sublayers";
}

TEST_F(Screens, StaySharpInFramesWithFractions) {
  QImage stripes(21, 10, QImage::Format_RGB32);
  for (int x = 0; x < 21; ++x)
    for (int y = 0; y < 10; ++y) stripes.setPixelColor(x, y, x % 2 ? Qt::white : Qt::black);
  auto drawn = add(CGRectMake(3, 3, 20.3, 9.5), nullptr);
  drawn->setContentScaleFactor(1);
  drawn->layer()->setContents(imageOf(stripes));
  for (int x = 0; x < 20; ++x) EXPECT_EQ(at(3 + x, 6), x % 2 ? "#ffffff" : "#000000") << x;
}

// Returns the heights in pixels of the stripes that an image shows from top to bottom. The height is 0 where a stripe
// isn't of its pure colour.
std::vector<int> stripes(const QImage& image, const std::set<QRgb>& colors) {
  std::vector<int> heights;
  for (int y = 0; y < image.height(); ++y) {
    bool continues = y && image.pixel(5, y) == image.pixel(5, y - 1);
    if (!continues) heights.push_back(0);
    if (colors.count(image.pixel(5, y))) ++heights.back();
  }
  return heights;
}

TEST_F(Screens, LeaveNoGapsBetweenAdjacentViews) {
  auto list = add(CGRectMake(0, 0, 60, 60), nullptr);
  for (int i = 0; i < 20; ++i) add(CGRectMake(0, 3 * i, 60, 3), i % 2 ? red : blue, list);
  const std::set<QRgb> colors{qRgb(255, 0, 0), qRgb(0, 0, 255)};
  for (double scale : {0.4, 0.8, 0.91927, 1.0, 1.25, 1.5, 2.0}) {
    ScreenPicture scaledPicture(root->layer(), scale);
    scaledPicture.update();
    auto heights = stripes(scaledPicture.pixels(), colors);
    EXPECT_EQ(heights.size(), 20) << scale;
    for (int height : heights) EXPECT_NEAR(height, 3 * scale, 1) << scale;
  }
}

TEST_F(Screens, FillTheirLastPixel) {
  for (auto [scale, length] : {std::pair(0.7625, 46), std::pair(0.755, 45)}) {  // the exact lengths are 45.75 and 45.3
    ScreenPicture scaledPicture(root->layer(), scale);
    scaledPicture.update();
    ASSERT_EQ(scaledPicture.pixels().size(), QSize(length, length));
    EXPECT_EQ(scaledPicture.pixels().pixelColor(length - 1, length - 1), Qt::white) << scale;
  }
}

TEST_F(Screens, KeepTheShapeOfMovingViews) {
  SteppedClock clock;
  auto list = add(CGRectMake(0, 0, 60, 60), nullptr);
  for (int i = 0; i < 20; ++i) add(CGRectMake(0, 3 * i, 60, 3), i % 2 ? red : blue, list);
  ScreenPicture scaledPicture(root->layer(), 0.91927);
  scaledPicture.update();
  UIView::animateWithDurationAnimations(1, [&] { list->setCenter({30, 60}); });
  const std::set<QRgb> colors{qRgb(255, 0, 0), qRgb(0, 0, 255), qRgb(255, 255, 255)};
  std::vector<std::vector<int>> heightsByFrame;
  for (int i = 0; i <= 10; ++i) {
    clock.step(0.1);
    scaledPicture.update();
    heightsByFrame.push_back(stripes(scaledPicture.pixels(), colors));
  }
  auto& lastHeights = heightsByFrame.back();
  for (size_t i = 1; i < heightsByFrame.size(); ++i)
    for (size_t row = 1; row + 1 < lastHeights.size(); ++row)
      EXPECT_EQ(heightsByFrame[i][row], lastHeights[row]) << i << ", row " << row;
}

TEST_F(Screens, DrawSharpTextAtAnyScale) {
  auto label = make<UILabel>(CGRectMake(3, 5, 50, 20));
  label->setText("Films");
  root->addSubview(label);
  auto lettersAt = [&](double scale) {
    ScreenPicture scaledPicture(root->layer(), scale);
    scaledPicture.update();
    return scaledPicture.pixels().copy();
  };
  auto& scale = DeviceProfile::current().scale;
  auto deviceScale = scale;
  auto first = lettersAt(1.4), second = lettersAt(0.9);
  scale = 1.4;
  label->setContentScaleFactor(scale);
  EXPECT_TRUE(lettersAt(1.4) == first) << "the text must look as on a device of this scale";
  scale = deviceScale;
  label->setContentScaleFactor(scale);
  EXPECT_TRUE(lettersAt(0.9) == second);
}

// Another layer may show the same drawing, and the view may be drawn into an image. Neither may depend on the window's
// scale.
TEST_F(Screens, ShareDrawingsAtAnyScale) {
  auto spot = make<Spot>(CGRectMake(0, 0, 20, 20));
  spot->setContentMode(UIViewContentModeTopLeft);
  root->addSubview(spot);
  auto copy = add(CGRectMake(30, 0, 20, 20), nullptr);
  copy->setContentMode(UIViewContentModeCenter);
  auto imageOfView = [&] {
    UIGraphicsBeginImageContextWithOptions({20, 20}, false, DeviceProfile::current().scale);
    spot->layer()->renderInContext(UIGraphicsGetCurrentContext());
    auto pixels = pixelsOf(UIGraphicsGetImageFromCurrentImageContext()->CGImage()).copy();
    UIGraphicsEndImageContext();
    return pixels;
  };
  auto before = imageOfView();
  for (double scale : {0.5, 1.5, 3.0}) {
    ScreenPicture scaledPicture(root->layer(), scale);
    scaledPicture.update();
    copy->layer()->setContents(spot->layer()->contents());
    for (auto moment : {"at once", "after a picture"}) {
      scaledPicture.update();
      auto half = int(30 * scale);
      EXPECT_TRUE(scaledPicture.pixels().copy(0, 0, half, half) == scaledPicture.pixels().copy(half, 0, half, half))
          << scale << moment;
      EXPECT_TRUE(imageOfView() == before) << scale;
    }
  }
}

TEST_F(Screens, PlaceContentsByTheirMode) {
  QImage bitmap(4, 2, QImage::Format_ARGB32_Premultiplied);
  bitmap.fill(Qt::red);
  struct {
    UIViewContentMode mode;
    QRect area;
  } cases[] = {{UIViewContentModeScaleToFill, {0, 0, 20, 20}},
               {UIViewContentModeScaleAspectFit, {0, 5, 20, 10}},
               {UIViewContentModeScaleAspectFill, {0, 0, 30, 20}},  // exceeds the view on both sides
               {UIViewContentModeCenter, {8, 9, 4, 2}},
               {UIViewContentModeTop, {8, 0, 4, 2}},
               {UIViewContentModeRight, {16, 9, 4, 2}},
               {UIViewContentModeBottomLeft, {0, 18, 4, 2}}};
  auto view = add(CGRectMake(0, 0, 20, 20), UIColor::whiteColor());
  view->layer()->setContents(imageOf(bitmap));
  view->layer()->setContentsScale(1);
  for (auto& c : cases) {
    view->setContentMode(c.mode);
    picture.update();
    QRect found;
    for (int x = 0; x < 60; ++x)
      for (int y = 0; y < 60; ++y)
        if (picture.pixels().pixelColor(x, y) == Qt::red) found |= QRect(x, y, 1, 1);
    EXPECT_TRUE(found == c.area) << c.mode << ": " << found.x() << " " << found.y() << " " << found.width() << " "
                                 << found.height();
  }
}

TEST_F(Screens, StretchOnlyTheMiddleOfContents) {
  QImage bitmap(4, 4, QImage::Format_ARGB32_Premultiplied);
  bitmap.fill(Qt::red);
  bitmap.setPixelColor(0, 0, Qt::blue);
  auto view = add(CGRectMake(0, 0, 20, 20), UIColor::whiteColor());
  view->layer()->setContents(imageOf(bitmap));
  view->layer()->setContentsScale(1);
  view->setContentStretch(CGRectMake(0.25, 0.25, 0.5, 0.5));
  EXPECT_EQ(at(0, 0), "#0000ff");
  EXPECT_EQ(at(1, 1), "#ff0000");
  EXPECT_EQ(at(2, 0), "#ff0000");
}

TEST_F(Screens, DrawAViewOnlyWhenNeeded) {
  auto spot = make<Spot>(CGRectMake(0, 0, 10, 10));
  root->addSubview(spot);
  EXPECT_EQ(at(5, 5), "#ff0000");
  EXPECT_EQ(at(2, 2), "#ffffff");
  spot->setFrame(CGRectMake(20, 20, 20, 20));  // the existing drawing is stretched
  EXPECT_EQ(at(29, 29), "#ff0000");
  EXPECT_EQ(at(25, 25), "#ffffff");
  EXPECT_EQ(spot->drawn, 1);
  spot->setNeedsDisplay();
  spot->setNeedsDisplay();
  EXPECT_EQ(at(25, 25), "#ff0000");
  EXPECT_EQ(spot->drawn, 2);
  spot->setContentMode(UIViewContentModeRedraw);
  spot->setFrame(CGRectMake(20, 20, 30, 30));
  picture.update();
  EXPECT_EQ(spot->drawn, 3);
  spot->setHidden(true);
  spot->setNeedsDisplay();
  picture.update();
  EXPECT_EQ(spot->drawn, 3);

  UIGraphicsBeginImageContextWithOptions({30, 30}, false, 1);  // the view is drawn into an image although it is hidden
  spot->layer()->renderInContext(UIGraphicsGetCurrentContext());
  auto image = pixelsOf(UIGraphicsGetImageFromCurrentImageContext()->CGImage());
  UIGraphicsEndImageContext();
  EXPECT_EQ(image.pixelColor(15, 15), Qt::red);
  EXPECT_EQ(image.pixelColor(1, 1).alpha(), 0);
  EXPECT_EQ(spot->drawn, 4);
}

TEST_F(Screens, BlurTheContentBehindALayer) {
  auto left = add(CGRectMake(0, 0, 30, 60), red), spot = add(CGRectMake(50, 30, 4, 4), blue);
  auto glass = make<UIView>(CGRectMake(0, 20, 60, 30));
  auto blur = CIFilter::filterWithName("CIGaussianBlur");
  blur->setValueForKey(box(4.0), "inputRadius");
  glass->layer()->setBackgroundFilters(arrayOf(blur));
  root->addSubview(glass);
  EXPECT_EQ(at(28, 10), "#ff0000");
  EXPECT_NE(at(28, 35), "#ff0000") << "the edge is soft";
  EXPECT_EQ(at(2, 35), "#ff0000");
  spot->setCenter({40, 35});  // a small change below the blurred layer
  picture.update();
  EXPECT_TRUE(picture.pixels() == drawnAgain());
  left->setHidden(true);
  picture.update();
  EXPECT_TRUE(picture.pixels() == drawnAgain());
}

TEST_F(Screens, ReportChangesOnOtherThreads) {
  auto visibleView = add(CGRectMake(5, 5, 20, 20), red);
  picture.update();
  Log log;
  std::thread([&] { make<UIView>()->setBackgroundColor(red); }).join();
  EXPECT_FALSE(log.has("main thread")) << "an invisible view may change on any thread";
  std::thread([&] { visibleView->setBackgroundColor(green); }).join();
  EXPECT_TRUE(log.has("off the main thread"));
}

TEST_F(Screens, RedrawExactlyWhatHasChanged) {
  auto a = add(CGRectMake(5, 5, 20, 20), red), b = add(CGRectMake(10, 10, 30, 30), green);
  auto c = add(CGRectMake(5, 5, 10, 10), blue, b);
  picture.update();
  EXPECT_TRUE(picture.update().isEmpty());
  const std::function<void()> changes[] = {
      [&] { c->setFrame(CGRectMake(25, 25, 10, 10)); },
      [&] { b->setClipsToBounds(true); },
      [&] { c->setBackgroundColor(red); },
      [&] { a->addSubview(c); },
      [&] { b->setAlpha(0.3); },
      [&] { a->setHidden(true); },
      [&] { c->setFrame(CGRectMake(0, 0, 8, 8)); },
      [&] { a->setHidden(false); },
      [&] { root->bringSubviewToFront(a); },
      [&] { a->layer()->setShadowColor(red->CGColor()), a->layer()->setShadowOpacity(1); },
      [&] { c->removeFromSuperview(); },
      [&] { b->setTransform(CGAffineTransformMakeScale(0.5, 1.2)); },
      [&] { b->removeFromSuperview(), b->addSubview(c); },
      [&] { root->addSubview(b); },
      [&] { root->setBounds(CGRectMake(3, 4, 60, 60)); },
  };
  int step = 0;
  for (auto& change : changes) {
    change();
    picture.update();
    EXPECT_TRUE(picture.pixels() == drawnAgain()) << step++;
  }
  c->setFrame(CGRectMake(1, 1, 5, 5));
  auto changed = picture.update().boundingRect();
  EXPECT_LT(changed.width() * changed.height(), 600);
}

}  // namespace
