// What tests of web views have in common: one on the screen, and somebody before it.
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
  // What is told until a load has ended.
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

// What the view shows at a place, in its own pixels, as one letter: pictures of pages aren't exact.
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
  // A page is looked at once more when it has rested for a moment.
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
