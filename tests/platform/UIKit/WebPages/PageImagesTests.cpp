#include <future>

#include "tests/platform/UIKit/WebPages/WebViewTests.h"

namespace {

TEST_F(WebScreenTests, ShowsThePageInPixelsOfTheScreen) {
  routes["/page"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0;background:red">
      <div style="position:absolute;left:0;bottom:0;width:100%;height:1px;background:blue">)");
  loadPage("/page");
  EXPECT_TRUE(shows('r', 639, 950));
  EXPECT_TRUE(shows('b', 320, 959));
  EXPECT_TRUE(size() == CGSizeMake(640, 960));
  view->setFrame(CGRectMake(0, 0, 480, 320));  // as if the device had been turned
  clock.step();
  EXPECT_TRUE(shows('b', 959, 639));
  EXPECT_TRUE(size() == CGSizeMake(960, 640));
  EXPECT_EQ(run("innerWidth + 'x' + innerHeight"), "480x320");

  // A page without a background shows the background of a view that isn't opaque.
  view->setOpaque(false);
  view->setBackgroundColor(UIColor::blackColor());
  view->setScalesPageToFit(true);
  view->loadHTMLStringBaseURL("<p>About", nullptr);
  waitFor("finishes");
  EXPECT_TRUE(shows('k', 900, 600));
  EXPECT_EQ(run("innerWidth"), "980");  // the width that pages get which aren't made for small screens
  view->setOpaque(true);
  EXPECT_TRUE(shows('w', 900, 600));
}

TEST_F(WebScreenTests, KeepsThePreviousPageUntilTheNextHasPainted) {
  std::promise<void> style;
  auto isStyleReady = style.get_future().share();
  routes["/red"] = page("<body style='background:red'>");
  routes["/blue"] = page("<link rel=stylesheet href=/style><body>Blue");
  routes["/style"] = [&](auto& exchange) {
    isStyleReady.wait();
    exchange.answer(200, "body { background: blue }", "Content-Type: text/css\r\n");
  };
  routes["/blank"] = page("");
  load(at("/red"));
  EXPECT_TRUE(shows('r', 300, 300));
  load(at("/blue"));
  EXPECT_TRUE(becomes("location.pathname", "/blue"));
  for (int moments = 0; moments < 20; ++moments) {
    clock.step(0.2);
    run("1");
    EXPECT_EQ(colourAt(300, 300), 'r');
  }
  style.set_value();
  EXPECT_TRUE(shows('b', 300, 300));
  load(at("/blank"));
  EXPECT_TRUE(shows('w', 300, 300));
  load(url("http://localhost:1/"));
  EXPECT_TRUE(clock.await([&] { return !view->layer()->contents(); })) << "a page that can't be loaded is empty";
}

}  // namespace
