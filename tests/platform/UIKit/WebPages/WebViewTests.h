// Fixtures for tests of web views: a web view on the screen, and a user who taps and types.
#pragma once
#include "tests/WebPages.h"

using Calls = std::vector<std::string>;

class WebViewTests : public WebPageTests {
 protected:
  WebViewTests() {
    view->setDelegate(watcher);
    window->addSubview(view);
  }
  void load(const Ref<NSURL>& url) { view->loadRequest(make<NSURLRequest>(url)); }
  // Waits until the delegate gets the call `last`. Returns all calls since the previous wait.
  Calls waitFor(const std::string& last) {
    EXPECT_TRUE(clock.await([&] { return watcher->has(last); })) << last;
    return std::exchange(watcher->told, {});
  }
  Calls loadPage(const std::string& path) {
    load(at(path));
    return waitFor("finishes");
  }
  std::string run(const std::string& script) { return view->stringByEvaluatingJavaScriptFromString(script)->utf8(); }
  // Runs a script as the page's response to a key, so that it may open windows and other programs.
  std::string runAfterKey(const std::string& script) { return runAfterKey(*view, script); }
  std::string runAfterKey(PageView& shown, const std::string& script) {
    auto window = shown.page()->window();
    bool isHandled = false;
    window->pressKey({KeyInput::Key::Home});
    window->waitForKeys([&] { isHandled = true; });
    EXPECT_TRUE(clock.await([&] { return isHandled; }));
    return window->evaluate(script)->utf8();
  }
  bool becomes(const std::string& script, const std::string& value) {
    return clock.await([&] { return run(script) == value; });
  }

  Ref<PageWatcher> watcher = make<PageWatcher>();
  Ref<UIWebView> view = make<UIWebView>(CGRectMake(0, 0, 320, 480));
};

// `colourAt` returns the colour that the view shows at a position, in the view's own pixels, as one letter. Images of
// pages aren't exact, so similar colours count as equal.
class WebScreenTests : public WebViewTests {
 protected:
  char colourAt(size_t x, size_t y) {
    auto image = as<CGImage>(view->layer()->contents());
    if (!image || x >= CGImageGetWidth(image) || y >= CGImageGetHeight(image)) return 0;
    auto pixel = CGImageGetData(image).data() + y * CGImageGetBytesPerRow(image) + x * 4;
    auto [blue, green, red] = std::array{int(pixel[0]), int(pixel[1]), int(pixel[2])};
    if (red > 200) return green > 200 ? 'w' : 'r';
    return green > 100 ? 'g' : blue > 200 ? 'b' : 'k';
  }
  // Waits until the view shows this colour. The page takes a screenshot once it hasn't changed for a moment, so this
  // also steps the clock.
  bool shows(char colour, size_t x, size_t y) {
    for (int moments = 0; moments < 50 && colourAt(x, y) != colour; ++moments) {
      int passes = 0;
      clock.await([&] { return colourAt(x, y) == colour || ++passes > 20; });
      clock.step(0.2);
    }
    return colourAt(x, y) == colour;
  }
  CGSize size() {
    auto image = as<CGImage>(view->layer()->contents());
    if (!image) return {};
    return {CGFloat(CGImageGetWidth(image)), CGFloat(CGImageGetHeight(image))};
  }
};
