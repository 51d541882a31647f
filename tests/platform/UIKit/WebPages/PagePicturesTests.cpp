#include "tests/platform/UIKit/WebPages/WebViewTests.h"

namespace {

TEST_F(WebScreenTests, ShowsThePageInTheScreensOwnPixels) {
  routes["/page"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0;background:red">
      <div style="position:absolute;left:0;bottom:0;width:100%;height:1px;background:blue">)");
  loading("/page");
  EXPECT_TRUE(shows('r', 639, 950));
  EXPECT_TRUE(shows('b', 320, 959));
  EXPECT_TRUE(size() == CGSizeMake(640, 960));
  view->setFrame(CGRectMake(0, 0, 480, 320));  // the device has been turned
  clock.step();
  EXPECT_TRUE(shows('b', 959, 639));
  EXPECT_TRUE(size() == CGSizeMake(960, 640));
  EXPECT_EQ(run("innerWidth + 'x' + innerHeight"), "480x320");

  // A page without a ground of its own shows that of a view that isn't opaque.
  view->setOpaque(false);
  view->setBackgroundColor(UIColor::blackColor());
  view->setScalesPageToFit(true);
  view->loadHTMLStringBaseURL("<p>About", nullptr);
  until("finishes");
  EXPECT_TRUE(shows('k', 900, 600));
  EXPECT_EQ(run("innerWidth"), "980");  // of a page that doesn't know small screens
}

}  // namespace
