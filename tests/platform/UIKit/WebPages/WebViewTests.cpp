#include <csignal>

#include "platform/UIKit/Device/UIPasteboard.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "tests/Environment.h"
#include "tests/Folder.h"
#include "tests/WebPages.h"

IMPLEMENT(PageWatcher)

namespace {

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

TEST_F(WebViewTests, LoadsPagesAndFollowsTheirLinks) {
  routes["/a"] = page("<title>Été</title><body style='margin:0;height:640px'><a id=link href='/b?x|y'>b</a>");
  routes["/b"] = page("<title>B</title><form id=form method=post action=/c><input name=x></form>");
  routes["/c"] = page("<title>C</title>");
  EXPECT_EQ(loading("/a"), (Told{"5 /a", "starts", "finishes"}));
  EXPECT_EQ(run("document.title"), "Été");
  EXPECT_EQ(run("document.body.offsetHeight"), "640");
  EXPECT_EQ(run("window.location.href"), server.address("/a"));
  EXPECT_EQ(run("nonsense"), "");
  EXPECT_EQ(run("for (;;);"), "");
  EXPECT_FALSE(view->canGoBack());

  run("link.click()");
  EXPECT_EQ(until("finishes"), (Told{"0 /b", "starts", "finishes"}));
  run("form.submit()");
  EXPECT_EQ(until("finishes"), (Told{"1 /c", "starts", "finishes"}));
  EXPECT_FALSE(view->canGoForward());

  view->goBack();
  view->goBack();  // before the first step is done
  EXPECT_FALSE(view->canGoBack());
  EXPECT_EQ(until("finishes").front(), "2 /a");
  EXPECT_EQ(run("document.title"), "Été");
  view->goForward();
  until("finishes");
  view->reload();
  EXPECT_EQ(until("finishes"), (Told{"3 /b", "starts", "finishes"}));
  EXPECT_TRUE(view->canGoBack() && view->canGoForward());
}

TEST_F(WebViewTests, KnowsItsOwnStepsFromThoseOfNewWindows) {
  routes["/a"] = page("<a id=link href=/b>b</a>");
  routes["/b"] = page("b");
  loading("/a");
  run("link.dispatchEvent(new MouseEvent('click', {ctrlKey: true}))");
  EXPECT_EQ(loading("/b"), (Told{"5 /b", "starts", "finishes"}));
}

TEST_F(WebViewTests, ReachesHostsThatAreElsewhere) {
  routes["/a"] = [](auto& exchange) { exchange.answer(200, exchange.request.header("host")); };
  WebTransfer::setDetours({{"films.example.org", "127.0.0.1:" + std::to_string(server.port())}});
  auto here = make<UIWebView>(view->frame());
  here->setDelegate(watcher);
  here->loadRequest(make<NSURLRequest>(url("http://films.example.org:8443/a")));
  until("finishes");
  EXPECT_EQ(here->stringByEvaluatingJavaScriptFromString("document.body.innerText")->utf8(), "films.example.org:8443");
  WebTransfer::setDetours({});
}

TEST_F(WebViewTests, PagesOfOurOwnStandWhereverTheBrowserSeesThem) {
  routes["/film"] = page("<title>Strange</title>");
  view->loadHTMLStringBaseURL("<title>Own</title>", url("http://127.1:" + std::to_string(server.port()) + "/film"));
  until("finishes");
  EXPECT_EQ(run("document.title + location"), "Own" + server.address("/film"));
}

TEST_F(WebViewTests, ALoadMakesWayForTheNext) {
  std::atomic<int> times{0};
  routes["/film"] = page(R"(<meta name=viewport content="width=device-width"><form method=post action=/rent>
                            <button style="width:300px;height:100px">Rent</button></form>)");
  routes["/rent"] = [&](auto& exchange) {
    ++times == 1 ? exchange.stall() : exchange.answer(200, "<title>Rented</title>", "Content-Type: text/html\r\n");
  };
  loading("/film");
  finger.tap({100, 50});
  EXPECT_TRUE(clock.await([&] { return times == 1; }));
  finger.tap({100, 50});
  EXPECT_EQ(until("finishes"), (Told{"1 /rent", "starts", "1 /rent", "starts", "finishes"}));
  EXPECT_EQ(run("document.title"), "Rented");
}

// The application's own scheme ends a page's work: with a link, a script, a form, or where a server redirects.
TEST_F(WebViewTests, TellsOnceOfStepsToTheApplicationItself) {
  routes["/film"] = page(R"(<title>Film</title><a id=link href="zuvode://link"></a><a id=rent href=/rent></a>
                            <form id=form method=post action=/rent></form>)");
  routes["/rent"] = [](auto& exchange) { exchange.redirect("zuvode://paid"); };
  loading("/film");
  struct {
    const char *script, *step;
    Told others;
  } cases[] = {{"link.click()", "0 zuvode://link", {}},
               {"location='zuvode://script'", "5 zuvode://script", {}},
               {"rent.click()", "0 zuvode://paid", {"0 /rent", "starts", "finishes"}},
               {"form.submit()", "1 zuvode://paid", {"1 /rent", "starts", "finishes"}}};
  for (auto& [script, step, others] : cases) {
    run(script);
    until(others.empty() ? step : "finishes");
    EXPECT_TRUE(becomes("document.title", "Film")) << script;
  }
  EXPECT_FALSE(watcher->has("starts"));
  load(at("/rent"));
  EXPECT_EQ(until("finishes"), (Told{"5 /rent", "starts", "5 zuvode://paid", "finishes"}));
}

TEST_F(WebViewTests, ARequestsFieldsGoToItsServerAlone) {
  HTTPServer other([](auto& exchange) { exchange.answer(200, exchange.request.header("uuid_user")); });
  std::vector<std::string> heard;
  std::mutex lock;
  auto hear = [&](auto& exchange) {
    std::lock_guard guard(lock);
    heard.push_back(exchange.request.method + exchange.request.path + exchange.request.body + " " +
                    exchange.request.header("uuid_user") + exchange.request.header("cookie"));
  };
  routes["/enter"] = [&](auto& exchange) {
    hear(exchange);
    exchange.answer(302, "", "Location: /film\r\nSet-Cookie: member=ada\r\n");
  };
  routes["/film"] = [&](auto& exchange) {
    hear(exchange);
    exchange.answer(200, "<title>Film</title><img src=/picture>", "Content-Type: text/html\r\n");
  };
  routes["/picture"] = [&](auto& exchange) {
    hear(exchange);
    exchange.answer(404, "");
  };
  routes["/away"] = [&](auto& exchange) { exchange.redirect(other.address("/")); };
  auto request = make<NSMutableURLRequest>(at("/enter"));
  request->setValueForHTTPHeaderField("secret", "UUID_USER");
  request->setHTTPMethod("POST");
  request->setHTTPBody(make<NSData>("x=1"));
  view->loadRequest(request);
  request->setHTTPMethod("PUT");  // too late
  EXPECT_EQ(until("finishes"), (Told{"5 /enter", "starts", "5 /film", "finishes"}));
  EXPECT_EQ(heard, (Told{"POST/enterx=1 secret", "GET/film member=ada", "GET/picture member=ada"}));

  request->setURL(at("/away"));
  view->loadRequest(request);
  until("finishes");
  EXPECT_EQ(run("document.body.innerText"), "");
}

// Only the application opens files as pages. What belongs to such a page may lie beside it.
TEST_F(WebViewTests, NoLinkLeadsToAFile) {
  Folder folder;
  folder.write("point.svg", "<svg xmlns='http://www.w3.org/2000/svg' width='20' height='30'/>");
  auto secret = NSURL::fileURLWithPath(folder.write("secret.html", "<title>Secret</title>"));
  auto links = "<title>Links</title><img id=i src=point.svg><iframe id=f src=secret.html></iframe><a id=link href=\"" +
               secret->absoluteString()->utf8() + "\"></a>";
  auto about = NSURL::fileURLWithPath(folder.write("about.html", links));
  routes["/links"] = page(links);

  load(about);
  until("finishes");
  EXPECT_EQ(run("i.width + 'x' + i.height"), "20x30");
  view->loadHTMLStringBaseURL("<title>Été</title><img id=i src=point.svg>", about);
  until("finishes");
  EXPECT_EQ(run("document.title + i.width"), "Été20");

  for (auto& url : {about, at("/links")}) {
    load(url);
    until("finishes");
    run("link.click()");
    run("window.open(link.href)");
    run("location = link.href");
    run("link.target = '_blank'; link.click()");
    loading("/nothing");  // no step is left on its way
    view->goBack();
    until("finishes");
    EXPECT_EQ(run("document.title"), "Links") << url->absoluteString()->utf8();
    EXPECT_NE(run("try { f.contentDocument.title } catch (e) { '' }"), "Secret");
  }
  load(secret);
  until("finishes");
  EXPECT_EQ(run("document.title"), "Secret");
}

// Whatever a page does, the next one comes.
TEST_F(WebViewTests, BadPagesCanBeLeft) {
  auto redirect = [](auto& exchange) { exchange.redirect("/circle"); };
  routes["/good"] = page("<title>Good</title>");
  routes["/circle"] = redirect;
  routes["/download"] = [](auto& exchange) {
    exchange.answer(200, "x", "Content-Disposition: attachment; filename=x.bin\r\n");
  };
  routes["/password"] = [](auto& exchange) {
    exchange.answer(401, "<title>Who?</title>", "Content-Type: text/html\r\nWWW-Authenticate: Basic realm=x\r\n");
  };
  routes["/endless"] = [](auto& exchange) {
    exchange.head(200, "Content-Type: text/html\r\nConnection: close\r\n");
    exchange.send("<title>Endless</title><p>It begins");
    exchange.stall();
  };
  routes["/silent"] = [](auto& exchange) { exchange.stall(); };
  routes["/alert"] = page("<script>alert(1); document.title = confirm(2) + ' ' + prompt(3)</script>");
  routes["/alerts"] =
      page("<title>Alerts</title><script>onload = () => setTimeout(() => { for (;;) alert(1) })</script>");
  routes["/script"] = page("<title>Script</title><script>onload = () => setTimeout(() => { for (;;); })</script>");
  routes["/windows"] = page("<title>Windows</title><script>for (i = 0; i < 9; ++i) open('/good')</script>");
  routes["/leave"] = page("<title>Stay</title><script>onbeforeunload = e => e.preventDefault()</script>");

  struct {
    const char *path, *end, *title;
  } cases[] = {{"/circle", "fails: The server redirects without end.", nullptr},
               {"/download", "fails: What the server sends can't be shown.", nullptr},
               {"/password", "finishes", "Who?"},
               {"/endless", "starts", "Endless"},
               {"/silent", "starts", nullptr},
               {"/alert", "finishes", "false null"},
               {"/alerts", "finishes", nullptr},
               {"/script", "finishes", nullptr},
               {"/windows", "finishes", "Windows"},
               {"/leave", "finishes", "Stay"}};
  for (auto& [path, end, title] : cases) {
    SCOPED_TRACE(path);
    load(at(path));
    until(end);
    EXPECT_TRUE(!title || becomes("document.title", title)) << path;
    loading("/good");
    EXPECT_EQ(run("document.title"), "Good") << path;
  }
}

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

TEST_F(WebScreenTests, FingersTheWheelAndKeysReachThePage) {
  routes["/page"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0;height:3000px">
      <form onsubmit="document.title = a.value + '|' + b.value; return false" style="margin:0">
      <input id=a style="display:block;width:300px;height:40px;margin:0;border:0;padding:0">
      <input id=b style="display:block;width:300px;height:40px;margin:0;border:0;padding:0"><button></button></form>
      <script>fingers = 0; ontouchstart = e => fingers = Math.max(fingers, e.touches.length)</script>)");
  loading("/page");
  finger.tap({100, 20});
  EXPECT_TRUE(becomes("document.activeElement.id", "a"));
  EXPECT_TRUE(view->isFirstResponder());
  type("axy");
  press(KeyInput::Key::Backspace);
  press(KeyInput::Key::Left);
  press(KeyInput::Key::Text, "é");
  press(KeyInput::Key::Text, "a", false, true);
  press(KeyInput::Key::Text, "c", false, true);
  EXPECT_EQ(UIPasteboard::generalPasteboard()->string()->utf8(), "aéx");
  press(KeyInput::Key::End);
  press(KeyInput::Key::Tab);
  press(KeyInput::Key::Text, "v", false, true);
  type(" z");
  press(KeyInput::Key::Return);
  EXPECT_TRUE(becomes("document.title", "aéx|aéx z"));
  view->resignFirstResponder();
  EXPECT_TRUE(becomes("document.activeElement.id", ""));

  finger.drag({100, 400}, {100, 200});
  EXPECT_TRUE(becomes("scrollY > 100", "true"));
  run("scrollTo(0, 0)");
  DesktopInput::wheel({{100, 300}, {0, -200}});
  EXPECT_TRUE(becomes("scrollY > 100", "true"));
  Finger second(clock, 1);
  finger.down({100, 300});
  second.down({200, 300});
  finger.up();
  second.up();
  EXPECT_TRUE(becomes("fingers", "2"));

  DesktopInput::wheel({{100, 300}, {0, 60}, true});
  clock.step(1);  // the fingers leave before the page has followed them
  EXPECT_TRUE(becomes("visualViewport.scale > 1.15", "true")) << "one notch is enough";
}

// Two fingers spread a page by as much as they move, and what is touched then is what lies below the finger.
TEST_F(WebScreenTests, FingersMeetWhatTheySeeOnPagesOfAnySize) {
  auto feels = R"(<body style="margin:0;height:3000px"><script>
      touched = wheeled = null; left = false
      ontouchstart = e => touched = e.touches[0]; ontouchend = e => left = !e.touches.length; onwheel = e => wheeled = e
      lies = (e, x, y) => e && Math.hypot(visualViewport.offsetLeft + x / visualViewport.scale - e.clientX,
                                          visualViewport.offsetTop + y / visualViewport.scale - e.clientY) < 2
      </script>)";
  auto comesToRest = [&] {  // the browser sees the size of a page with its next pictures
    run("frames = 0; (function next() { ++frames < 5 && requestAnimationFrame(next) })()");
    EXPECT_TRUE(becomes("frames", "5"));
  };
  auto meets = [&](CGPoint at) {
    auto there = format(", %g, %g)", at.x, at.y)->utf8();
    comesToRest();
    run("touched = wheeled = null");
    finger.tap(at);
    EXPECT_TRUE(becomes("lies(touched" + there, "true"));
    DesktopInput::wheel({at, {0, -1}});
    EXPECT_TRUE(becomes("lies(wheeled" + there, "true"));
  };
  routes["/small"] = page(std::string("<meta name=viewport content='width=device-width'>") + feels);
  routes["/wide"] = page(feels);
  view->setScalesPageToFit(true);
  loading("/wide");
  EXPECT_TRUE(becomes("visualViewport.scale < 0.5", "true"));
  meets({200, 300});

  loading("/small");
  auto point = [&](PointerInput::Phase phase, CGFloat apart) {
    Turn turn;
    DesktopInput::pointers({{phase, {160 - apart / 2, 240}, CACurrentMediaTime(), 0},
                            {phase, {160 + apart / 2, 240}, CACurrentMediaTime(), 1}});
  };
  constexpr CGFloat from = 100, to = 260, slack = 30;  // by which a browser tells a pinch
  point(PointerInput::Phase::Down, from);
  for (CGFloat apart = from; apart <= to; apart += 10) {
    point(PointerInput::Phase::Move, apart);
    clock.step(0.02);
    comesToRest();
  }
  point(PointerInput::Phase::Up, to);
  clock.step(0.1);
  EXPECT_TRUE(becomes("left", "true"));
  auto zoom = std::stod(run("visualViewport.scale"));
  EXPECT_GT(zoom, 1.2);
  EXPECT_LE(zoom, to / (from + slack) + 0.01);
  meets({200, 300});
  finger.drag({200, 300}, {100, 200});
  meets({200, 300});
}

TEST_F(WebScreenTests, TheKeyboardKnowsItsFields) {
  routes["/frame"] = page("<body style='margin:0'><input id=inner inputmode=numeric>");
  routes["/page"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0">
      <input id=mail type=email style="position:absolute;top:40px;left:10px;width:200px;height:30px">
      <input id=secret type=password><input id=fixed readonly><input id=box type=checkbox><p id=note contenteditable>
      <iframe id=frame src=/frame style="position:absolute;top:200px;left:20px;border:0"></iframe>)");
  loading("/page");
  auto& keyboard = Keyboard::current();
  run("mail.focus()");
  EXPECT_TRUE(becomes("document.activeElement.id", "mail"));
  EXPECT_FALSE(keyboard.typedIn()) << "keys go elsewhere";
  view->becomeFirstResponder();
  auto isTypedIn = [&](UIKeyboardType kind, bool isSecret = false) {
    return clock.await([&] {
      auto text = keyboard.typedIn();
      return text && text->traits().keyboardType == kind && text->traits().secureTextEntry == isSecret;
    });
  };
  EXPECT_TRUE(isTypedIn(UIKeyboardTypeEmailAddress));
  EXPECT_EQ(keyboard.typedIn()->frameOnScreen(), CGRectMake(10, 40, 200, 30));
  run("mail.style.height = '1e9px'; mail.dispatchEvent(new Event('input'))");
  EXPECT_TRUE(clock.await([&] { return keyboard.typedIn()->frameOnScreen() == CGRectMake(10, 40, 200, 440); }));
  for (auto ends : {"fixed.focus()", "box.focus()", "mail.disabled = true", "mail.hidden = true"}) {
    run(ends);
    EXPECT_TRUE(clock.await([&] { return !keyboard.typedIn(); })) << ends;
    run("note.focus()");
    EXPECT_TRUE(isTypedIn(UIKeyboardTypeDefault)) << ends;
    run("mail.disabled = mail.hidden = false; mail.focus()");
  }
  run("secret.focus()");
  EXPECT_TRUE(isTypedIn(UIKeyboardTypeDefault, true));
  run("frame.contentWindow.inner.focus()");
  EXPECT_TRUE(isTypedIn(UIKeyboardTypeNumberPad));
  EXPECT_EQ(keyboard.typedIn()->frameOnScreen().origin, CGPointMake(20, 200));
  run("frame.remove()");
  EXPECT_TRUE(clock.await([&] { return !keyboard.typedIn(); }));
  run("secret.focus()");
  EXPECT_TRUE(isTypedIn(UIKeyboardTypeDefault, true));
  run("location.reload()");
  EXPECT_TRUE(clock.await([&] { return !keyboard.typedIn(); }));
}

TEST_F(WebScreenTests, ComposedTextsShowInItsFields) {
  routes["/page"] = page(R"(<meta name=viewport content="width=device-width"><body style="margin:0">
      <input id=a style="display:block;width:300px;height:40px"><input id=b>)");
  loading("/page");
  finger.tap({100, 20});
  EXPECT_TRUE(clock.await([&] { return bool(Keyboard::current().typedIn()); }));
  type("x");
  view->compose("ni", {2, 0});
  EXPECT_TRUE(becomes("a.value", "xni"));
  view->compose("", {});
  EXPECT_TRUE(becomes("a.value", "x"));
  view->compose("ni", {2, 0});
  press(KeyInput::Key::Text, "你");
  EXPECT_TRUE(becomes("a.value", "x你"));
  view->compose("hao", {3, 0});
  EXPECT_TRUE(becomes("a.value", "x你hao"));
  run("b.focus()");
  EXPECT_TRUE(clock.await([&] { return !view->isComposing(); })) << "its own field has kept it";
  type("y");
  EXPECT_TRUE(becomes("a.value + '|' + b.value", "x你hao|y"));
  view->compose("ni", {2, 0});
  press(KeyInput::Key::Left);
  type("-");
  EXPECT_TRUE(becomes("b.value", "yn-i"));
  view->compose("hao", {3, 0});
  press(KeyInput::Key::Text, "a", false, true);
  type("z");
  EXPECT_TRUE(becomes("b.value", "z")) << "a shortcut goes for all of it";
}

// What the browser itself makes of fingers and keys: a step back, a window of its own.
TEST_F(WebScreenTests, OnlyThePageAndTheApplicationLeadElsewhere) {
  auto link = R"(<meta name=viewport content="width=device-width"><a id=link href=/c>c</a>
                 <script>touches = 0; ontouchend = () => ++touches</script>)";
  routes["/a"] = routes["/b"] = page(link);
  routes["/c"] = page("<title>C</title>");
  loading("/a");
  loading("/b");
  finger.drag({10, 300}, {310, 300});
  finger.drag({10, 300}, {310, 300});
  EXPECT_TRUE(becomes("touches", "2"));
  press(KeyInput::Key::Tab);
  press(KeyInput::Key::Return, "", true, true);
  EXPECT_EQ(until("finishes"), (Told{"0 /c", "starts", "finishes"}));
  EXPECT_EQ(run("document.title"), "C");
}

// A view around it may be scrolled from side to side. Up and down scrolls the page.
TEST_F(WebScreenTests, SharesDragsWithWhatLiesAround) {
  routes["/page"] = page("<body style='height:3000px'>");
  auto around = make<UIScrollView>(CGRectMake(0, 0, 320, 480));
  around->setContentSize({640, 960});
  window->addSubview(around);
  around->addSubview(view);
  loading("/page");
  finger.drag({200, 400}, {200, 200});
  EXPECT_TRUE(becomes("scrollY > 100", "true"));
  EXPECT_TRUE(around->contentOffset() == CGPointMake(0, 0));
  finger.drag({200, 400}, {100, 400});
  EXPECT_GT(around->contentOffset().x, 50);
}

TEST_F(WebViewTests, ItsPageGoesWithIt) {
  routes["/endless"] = [](auto& exchange) {
    exchange.head(200, "Content-Type: text/html\r\nConnection: close\r\n");
    exchange.send("<title>Endless</title>");
    exchange.stall();
  };
  auto pages = [&] {
    auto told = Browser::running()->ask("Target.getTargets", dictionaryOf({}), "", 5);
    auto all = told ? as<NSArray>((*told)["targetInfos"]) : nullptr;
    int count = 0;
    for (size_t i = 0; all && i < all->count(); ++i)
      count += textIn(as<NSDictionary>(all[i]), "url").starts_with(server.address("/"));
    return count;
  };
  load(at("/endless"));
  EXPECT_TRUE(becomes("document.title", "Endless"));
  EXPECT_EQ(pages(), 1);
  view->removeFromSuperview();
  view = nullptr;
  clock.step();
  EXPECT_TRUE(clock.await([&] { return !pages(); }));
}

TEST_F(WebViewTests, GivesUpOnSilentServers) {
  routes["/silent"] = [](auto& exchange) { exchange.stall(); };
  view->loadRequest(make<NSURLRequest>(at("/silent"), NSURLRequestUseProtocolCachePolicy, 30));
  until("starts");
  clock.step(31);
  until("fails: The request timed out.");
}

TEST_F(WebViewTests, ABrowserThatDiesIsStartedAnew) {
  routes["/page"] = page("<title>Page</title>");
  loading("/page");
  Browser::running()->send("Browser.crash", dictionaryOf({}));
  until("fails: The browser that shows web pages (chromium-headless-shell) has ended, or is missing.");
  EXPECT_EQ(run("document.title"), "");
  EXPECT_FALSE(view->canGoBack());
  view->reload();
  until("finishes");
  EXPECT_EQ(run("document.title"), "Page");

  Browser::running()->send("Browser.crash", dictionaryOf({}));
  until("fails: The browser that shows web pages (chromium-headless-shell) has ended, or is missing.");
  EnvironmentVariable path("PATH", "/nowhere");
  load(at("/page"));
  until("fails: The browser that shows web pages (chromium-headless-shell) has ended, or is missing.");
}

TEST(Browsers, StartWhereverTemporaryFilesGo) {
  Folder folder;
  auto far = folder.at(std::string(60, 'x'));
  NSFileManager::defaultManager()->createDirectoryAtPathWithIntermediateDirectories(far);
  for (auto& place : {far, folder.at("missing")}) {
    EnvironmentVariable temporary("TMPDIR", place->utf8());
    BrowserProcess browser({}, "en", 1);
    browser.write(R"({"id": 1, "method": "Browser.getVersion"})" + std::string(1, 0));
    std::string answer;
    EXPECT_TRUE(browser.read(answer)) << place->utf8();
  }
}

// However the program ends, its browser does too, and leaves nothing behind.
TEST(BrowserDeathTest, EndsWithItsProgram) {
  testing::GTEST_FLAG(death_test_style) = "threadsafe";
  bool isDying = !testing::GTEST_FLAG(internal_run_death_test).empty();
  EnvironmentVariable near("TMPDIR", isDying ? getenv("TMPDIR") : "/tmp");  // the browser needs a short path
  Folder folder;
  EnvironmentVariable temporary("TMPDIR", folder.path->utf8());
  auto hasHome = [&] {  // at any depth: the program that dies has a folder in this one
    std::error_code gone;
    for (std::filesystem::recursive_directory_iterator at(folder.path->utf8(), gone), end; at != end;
         at.increment(gone))
      if (at->path().filename().string().starts_with("web-pages-")) return true;
    return false;
  };
  auto showAndDie = [&] {
    auto answer = Browser::running()->ask("Browser.getVersion", dictionaryOf({}), "", 20);
    fprintf(stderr, answer && *answer && hasHome() ? "runs" : "fails");
    raise(SIGKILL);
  };
  EXPECT_EXIT(showAndDie(), testing::KilledBySignal(SIGKILL), "runs");
  EXPECT_TRUE(SteppedClock().await([&] { return !hasHome(); }));
}

}  // namespace
