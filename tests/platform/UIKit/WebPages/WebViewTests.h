// Fixtures for tests of web views: a web view on the screen, and a user who taps and types.
#pragma once
#include "tests/WebPages.h"

using Told = std::vector<std::string>;

class WebViewTests : public WebPageTests {
 protected:
  WebViewTests() {
    view->setDelegate(watcher);
    window->addSubview(view);
  }
  void load(const Ref<NSURL>& url) { view->loadRequest(make<NSURLRequest>(url)); }
  // Waits for the delegate's call `last`, and returns all calls until then.
  Told until(const std::string& last) {
    EXPECT_TRUE(clock.await([&] { return watcher->has(last); })) << last;
    return std::exchange(watcher->told, {});
  }
  Told loading(const std::string& path) {
    load(at(path));
    return until("finishes");
  }
  std::string run(const std::string& script) { return view->stringByEvaluatingJavaScriptFromString(script)->utf8(); }
  bool becomes(const std::string& script, const std::string& value) {
    return clock.await([&] { return run(script) == value; });
  }

  Ref<PageWatcher> watcher = make<PageWatcher>();
  Ref<UIWebView> view = make<UIWebView>(CGRectMake(0, 0, 320, 480));
};

// `colourAt` returns the colour that the view shows at a position, in the view's own pixels, as one letter. Pictures of
// pages aren't exact, so similar colours count as equal.
class WebScreenTests : public WebViewTests {
 protected:
  char colourAt(size_t x, size_t y) {
    auto picture = as<CGImage>(view->layer()->contents());
    if (!picture || x >= CGImageGetWidth(picture) || y >= CGImageGetHeight(picture)) return 0;
    auto pixel = CGImageGetData(picture).data() + y * CGImageGetBytesPerRow(picture) + x * 4;
    auto [blue, green, red] = std::array{int(pixel[0]), int(pixel[1]), int(pixel[2])};
    if (red > 200) return green > 200 ? 'w' : 'r';
    return green > 100 ? 'g' : blue > 200 ? 'b' : 'k';
  }
  // Waits until the view shows this colour. The browser takes another picture of a page once the page has been still
  // for a moment.
  bool shows(char colour, size_t x, size_t y) {
    for (int moments = 0; moments < 50 && colourAt(x, y) != colour; ++moments) {
      int turns = 0;
      clock.await([&] { return colourAt(x, y) == colour || ++turns > 20; });
      clock.step(0.2);
    }
    return colourAt(x, y) == colour;
  }
  CGSize size() {
    auto picture = as<CGImage>(view->layer()->contents());
    if (!picture) return {};
    return {CGFloat(CGImageGetWidth(picture)), CGFloat(CGImageGetHeight(picture))};
  }
};
