#include "platform/UIKit/Text/Keyboard.h"
#include "tests/platform/UIKit/WebPages/WebViewTests.h"

namespace {

// A shop during a purchase, and its bank on another site, which records the requests that it receives.
class PageWindowsTests : public WebViewTests {
 protected:
  static constexpr char head[] = R"(<meta name=viewport content="width=device-width">
      <style>body { margin: 0 } #go { display: block; width: 300px; height: 100px }</style>)";

  void open(std::string html) {
    for (size_t at; (at = html.find("BANK")) != html.npos;) html.replace(at, 4, bank);
    routes["/shop"] = page(head + ("<title>Shop</title>" + html) +
                           "<input id=who value=Ada><script>step = 1; onmessage = event => step = event.data</script>");
    watcher->told.clear();
    loadPage("/shop");
    run("step = 2; who.value += ' L.'");
    waitUntilVisible();
  }
  void waitUntilVisible() {
    run("frames = 0; (function next() { ++frames < 5 && requestAnimationFrame(next) })()");
    EXPECT_TRUE(becomes("frames", "5")) << "a page gets no touches before it is drawn";
  }
  void openAndTap(const std::string& html) {
    open(html);
    finger.tap({100, 50});
  }
  std::string shopState() { return run("document.title + step + who.value"); }
  std::vector<HTTPRequest> takeBankRequests() {
    std::lock_guard guard(lock_);
    return std::exchange(bankRequests_, {});
  }
  int countWindows() {
    auto result = Browser::running()->sendAndWait("Target.getTargets", dictionaryOf({}), "", 5);
    return result && *result ? int(as<NSArray>((*result)["targetInfos"])->count()) : 0;
  }
  // Goes back by a tap, which has the same effect as a call by the application.
  void tapBack() {
    clock.step(0.5);
    finger.tapText("Back");
  }

 private:
  std::mutex lock_;
  std::vector<HTTPRequest> bankRequests_;
  HTTPServer bank_{[this](auto& exchange) {
    if (exchange.request.path != "/pay") return exchange.answer(404, "");
    std::lock_guard guard(lock_);
    bankRequests_.push_back(exchange.request);
    page(head +
         std::string(R"html(<title>Bank</title><button id=go onclick="opener.postMessage('paid', '*'); window.close()">
        </button>)html"))(exchange);
  }};

 protected:
  const std::string bank = "http://localhost:" + std::to_string(bank_.port()) + "/pay";
};

TEST_F(PageWindowsTests, ShowInFrontIfTheViewerOpensThem) {
  struct {
    const char *html, *step;    // `step` is what the delegate records
    bool isRefererSent = true;  // whether the bank learns which page has sent the viewer
  } cases[] = {
      {"<a id=go target=_blank href='BANK'></a>", "0 /pay"},
      {"<a id=go target=_blank rel=noreferrer href='BANK'></a>", "0 /pay", false},
      {"<button id=go onclick=\"window.open('BANK')\"></button>", "5 /pay"},
      {"<button id=go onclick=\"const w = window.open(); fetch('/').then(() => w.location = 'BANK')\"></button>",
       "5 /pay"},
      {"<button id=go onclick=\"fetch('/').then(() => window.open('BANK', 'bank'))\"></button>", "5 /pay"},
      {"<iframe id=go srcdoc=\"<a target=_blank href='BANK' style='position:fixed;inset:0'></a>\"></iframe>", "0 /pay"},
      {"<form method=post target=_blank action='BANK'><button id=go name=card value=42></button></form>", "1 /pay"}};
  routes["/"] = page("");
  loadPage("/");
  int before = countWindows();
  for (auto& [html, step, isRefererSent] : cases) {
    SCOPED_TRACE(html);
    openAndTap(html);
    waitFor("finishes");
    EXPECT_TRUE(becomes("document.title", "Bank"));
    auto requests = takeBankRequests();
    ASSERT_EQ(requests.size(), 1);
    EXPECT_EQ(requests[0].header("referer"), isRefererSent ? server.address("/") : "");
    EXPECT_EQ(requests[0].header("sec-ch-ua").find("Headless"), std::string::npos);
    EXPECT_EQ(requests[0].body, requests[0].method == "POST" ? "card=42" : "");
    EXPECT_TRUE(view->canGoBack());
    tapBack();
    EXPECT_EQ(shopState(), "Shop2Ada L.");
    EXPECT_TRUE(clock.await([&] { return countWindows() == before; })) << "the window has closed";
  }
}

TEST_F(PageWindowsTests, StayClosedUnlessTheViewerOpensThem) {
  routes["/"] = page("");
  loadPage("/");
  int before = countWindows();
  constexpr char script[] = "String(navigator.userActivation.isActive)";
  EXPECT_EQ(run(script), "false") << "the application's own scripts must not count as taps";
  String isActive;
  view->evaluateJavaScriptCompletion(script, [&](auto& result) { isActive = result; });
  EXPECT_TRUE(clock.await([&] { return bool(isActive); }));
  EXPECT_EQ(isActive->utf8(), "false");
  for (auto html :
       {"<script>window.open('BANK')</script>", "<script>setTimeout(() => window.open())</script>",
        "<a id=link target=_blank href='BANK'></a><script>link.click()</script>",
        "<a id=link href='BANK'></a><script>link.dispatchEvent(new MouseEvent('click', {ctrlKey: true}))</script>"}) {
    open(html);
    EXPECT_TRUE(clock.await([&] { return countWindows() == before; })) << html;
    EXPECT_EQ(shopState(), "Shop2Ada L.") << html;
  }
  EXPECT_TRUE(takeBankRequests().empty());
  open(
      "<iframe name=part></iframe><script>Reflect = {}; opened = [window.open('BANK'), window.open('', "
      "'part')].join()</script>");
  EXPECT_EQ(run("opened"), ",[object Window]") << "null tells a page to offer a button instead";
}

TEST_F(PageWindowsTests, ExchangeMessagesWithTheirOpener) {
  openAndTap("<button id=go onclick=\"bank = window.open('BANK', 'bank')\"></button>");
  EXPECT_TRUE(becomes("document.title", "Bank"));
  waitUntilVisible();
  finger.tap({100, 94});  // below the bar
  EXPECT_TRUE(becomes("document.title + self.step", "Shoppaid"));
  EXPECT_EQ(run("bank.closed"), "true");
  EXPECT_FALSE(view->canGoBack());
}

// Shops load another page some time after the payment, while the viewer may still be reading the receipt.
TEST_F(PageWindowsTests, StayOpenWhenTheirOpenerLeavesForTheApplication) {
  openAndTap("<button id=go onclick=\"onmessage = () => location = 'zuvode://paid'; window.open('BANK')\"></button>");
  EXPECT_TRUE(becomes("document.title", "Bank"));
  run("opener.postMessage('', '*')");
  clock.step(1);
  EXPECT_FALSE(watcher->has("5 zuvode://paid"));
  tapBack();
  EXPECT_TRUE(clock.await([&] { return watcher->has("5 zuvode://paid"); }));
}

// With a second tap, the shop's page would open another window, and lose the first.
TEST_F(PageWindowsTests, OpenOnceIfTappedTwice) {
  for (double pause : {0.0, 0.06, 0.2}) {
    open("<button id=go onclick=\"window.open('BANK', '_blank')\"></button>");
    int before = countWindows();
    finger.tap({100, 50});
    NSRunLoop::mainRunLoop()->runFor(pause);
    finger.tap({100, 50});
    EXPECT_TRUE(becomes("document.title", "Bank"));
    waitUntilVisible();
    EXPECT_EQ(countWindows(), before + 1) << pause;
    tapBack();
    EXPECT_EQ(run("document.title"), "Shop") << pause;
  }
}

TEST_F(PageWindowsTests, OpenFurtherWindows) {
  routes["/terms"] = page(head + std::string(R"(<title>Terms</title><a id=go target=_blank href=/more></a>)"));
  routes["/more"] = page(head + std::string(R"(<title>More</title><a id=go href=/end></a>)"));
  routes["/end"] = page("<title>End</title>");
  openAndTap("<a id=go target=_blank href=/terms></a>");
  for (auto title : {"Terms", "More"}) {
    EXPECT_TRUE(becomes("document.title", title));
    waitUntilVisible();
    finger.tap({100, 94});
  }
  EXPECT_TRUE(becomes("document.title", "End"));
  for (auto title : {"More", "Terms", "Shop"}) {
    EXPECT_TRUE(clock.await([&] { return !view->loading(); }));
    EXPECT_TRUE(view->canGoBack());
    view->goBack();
    EXPECT_TRUE(becomes("document.title", title));
  }
  EXPECT_EQ(shopState(), "Shop2Ada L.");
}

TEST_F(PageWindowsTests, GoBackWhileAPageIsLoading) {
  routes["/terms"] = page(head + std::string(R"(<title>Terms</title><a id=go target=_self href=/more></a>)"));
  routes["/more"] = page(head + std::string(R"(<title>More</title><a id=go href=/slow></a>)"));
  routes["/slow"] = [](auto& exchange) { exchange.stall(); };
  openAndTap("<a id=go target=_blank href=/terms></a>");
  for (auto title : {"Terms", "More"}) {
    EXPECT_TRUE(becomes("document.title", title));
    waitUntilVisible();
    finger.tap({100, 94});
  }
  EXPECT_TRUE(clock.await([&] { return watcher->has("0 /slow"); }));
  view->goBack();
  EXPECT_TRUE(becomes("document.title", "Terms")) << "the previous page of the window, and not the shop";
}

// Banks ask for a code in a frame of their page, so going back may concern the frame only.
TEST_F(PageWindowsTests, GoBackInTheirFrames) {
  routes["/frame"] = page("<title>Frame</title><iframe name=part src=/card></iframe>");
  routes["/card"] = page("Card");
  routes["/code"] = page("Code");
  openAndTap("<a id=go target=_blank href=/frame></a>");
  EXPECT_TRUE(becomes("part.document.body.innerText", "Card"));
  run("part.document.body.innerHTML = '<a id=next href=/code></a>'; part.next.click()");
  EXPECT_TRUE(becomes("part.document.body.innerText", "Code"));
  EXPECT_TRUE(clock.await([&] { return !view->loading(); }));
  view->goBack();
  EXPECT_TRUE(becomes("part.document.body.innerText", "Card"));
  EXPECT_TRUE(clock.await([&] { return !view->loading(); })) << "the load has ended";
  EXPECT_FALSE(watcher->error);
  view->goBack();
  EXPECT_EQ(shopState(), "Shop2Ada L.");
}

TEST_F(PageWindowsTests, AcceptTypedText) {
  routes["/terms"] = page("<title>Terms</title><input autofocus>");
  view->becomeFirstResponder();
  openAndTap("<a id=go target=_blank href=/terms></a>");
  auto isTypedIn = [] { return bool(Keyboard::current().focusedText()); };
  EXPECT_TRUE(clock.await(isTypedIn));
  type("x");
  press(KeyInput::Key::Escape);  // the key is meant for the field, not for the window
  EXPECT_TRUE(becomes("document.activeElement.value", "x"));
  run("document.activeElement.blur()");
  EXPECT_TRUE(clock.await([&] { return !isTypedIn(); }));
  press(KeyInput::Key::Escape);
  EXPECT_EQ(shopState(), "Shop2Ada L.");
  run("who.focus()");
  EXPECT_TRUE(clock.await(isTypedIn));
  type("!");
  EXPECT_TRUE(becomes("who.value", "Ada L.!"));
}

TEST_F(PageWindowsTests, ShowWhatTheirOpenerWrites) {
  openAndTap(
      "<button id=go onclick=\"window.open('').document.write('<title>Own</title><input autofocus>')\"></button>");
  EXPECT_TRUE(becomes("document.title + document.activeElement.localName", "Owninput"));
  waitUntilVisible();
  view->becomeFirstResponder();
  type("x");
  EXPECT_TRUE(becomes("document.activeElement.value", "x"));
  tapBack();
  EXPECT_EQ(shopState(), "Shop2Ada L.");
}

// The browser sometimes ignores the command to close a window while one page replaces another there.
TEST_F(PageWindowsTests, CloseWhileTheirPageIsLoading) {
  open("<button id=go onclick=\"bank = window.open('')\"></button>");
  int before = countWindows();
  for (int times = 0; times < 20; ++times) {
    finger.tap({100, 50});
    EXPECT_TRUE(clock.await([&] { return view->canGoBack(); }));
    run("opener.bank.location = '" + bank + "'");
    EXPECT_TRUE(clock.await([&] { return !takeBankRequests().empty(); }));
    view->goBack();
    EXPECT_TRUE(becomes("document.title + bank.closed", "Shoptrue"));
    EXPECT_TRUE(clock.await([&] { return countWindows() == before; }));
    clock.step(0.5);
  }
}

// The page may contain text that the viewer has typed, and loading it again might repeat a payment.
TEST_F(PageWindowsTests, KeepTheirPageIfALoadFails) {
  std::atomic<int> payments{0};
  routes["/pay"] = [&](auto& exchange) {
    ++payments;
    exchange.answer(200, head + std::string("<title>Card</title><a id=go href=/code></a>"),
                    "Content-Type: text/html\r\nCache-Control: no-store\r\n");
  };
  routes["/code"] = page(head + std::string("<title>Code</title><a id=go href=/gone></a>"));
  routes["/gone"] = [](auto& exchange) { exchange.reset(); };
  openAndTap("<form method=post target=_blank action=/pay><button id=go></button></form>");
  EXPECT_TRUE(becomes("document.title", "Card"));
  waitUntilVisible();
  finger.tap({100, 94});
  EXPECT_TRUE(becomes("document.title", "Code"));
  waitUntilVisible();
  run("document.title = 'Used'");
  watcher->told.clear();
  finger.tap({100, 94});
  waitFor("fails: Could not connect to the server.");
  EXPECT_EQ(run("document.title"), "Used");
  view->goBack();
  waitFor("fails: The page came from a form, which isn't sent again.");
  EXPECT_EQ(run("document.title"), "Used");
  view->goBack();
  EXPECT_EQ(shopState(), "Shop2Ada L.") << "the next step gets past the form";
  EXPECT_EQ(payments, 1);
}

TEST_F(PageWindowsTests, CloseIfTheyHaveNothingToShow) {
  routes["/"] = page("");
  routes["/gone"] = [](auto& exchange) { exchange.breakOff(); };
  routes["/table"] = [](auto& exchange) {
    exchange.answer(200, "a,b", "Content-Disposition: attachment; filename=films.csv\r\n");
  };
  routes["/paid"] = [](auto& exchange) { exchange.redirect("zuvode://paid"); };
  loadPage("/");
  int before = countWindows();
  const std::pair<const char*, const char*> cases[] = {{"/gone", "fails: "},
                                                       {"/table", "fails: What the server sends can't be shown."},
                                                       {"/paid", "finishes"},
                                                       {"/refused", "0 /refused"},
                                                       {"zuvode://link", "0 zuvode://link"}};
  watcher->refused = "/refused";
  for (auto& [address, end] : cases) {
    SCOPED_TRACE(address);
    openAndTap("<a id=go target=_blank href='" + std::string(address) + "'></a>");
    EXPECT_TRUE(clock.await([&] {
      return std::any_of(watcher->told.begin(), watcher->told.end(), [&](auto& each) { return each.starts_with(end); });
    }));
    EXPECT_TRUE(clock.await([&] { return countWindows() == before; }));
    EXPECT_EQ(shopState(), "Shop2Ada L.");
    EXPECT_FALSE(view->loading());
  }
}

TEST_F(PageWindowsTests, CloseIfAFileCantBeShown) {
  open(
      "<button id=go onclick=\"++clicks; window.open(window.URL.createObjectURL(new Blob(['PK'], {type: "
      "'application/zip'})))\"></button>"
      "<script>clicks = 0</script>");
  int before = countWindows();
  for (const char* clicks : {"1", "2"}) {
    finger.tap({100, 50});
    waitFor("fails: What the server sends can't be shown.");
    EXPECT_EQ(run("document.title + clicks"), std::string("Shop") + clicks);
    EXPECT_TRUE(clock.await([&] { return countWindows() == before; }));
    clock.step(0.5);
  }
}

// Shops open a window immediately and write "Loading..." into it, because they may not open one later, when the receipt
// is ready.
TEST_F(PageWindowsTests, ShowADocumentInPlaceUnlessAlreadyUsed) {
  routes["/receipt"] = [](auto& exchange) {
    exchange.answer(
        200,
        "%PDF-1.4\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n2 0 obj <</Type /Pages /Count 1 /Kids [3 "
        "0 R]>> endobj\n3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 200 300]>> endobj\ntrailer "
        "<</Root 1 0 R>>\n",
        "Content-Type: application/pdf\r\n");
  };
  routes["/list"] = [](auto& exchange) { exchange.answer(200, "PK", "Content-Type: application/zip\r\n"); };
  openAndTap(
      "<button id=go onclick=\"bill = window.open(''); bill.document.write('<title>Loading</title>')\"></button>");
  EXPECT_TRUE(becomes("document.title", "Loading"));
  view->page()->window()->evaluate("bill.location = '/receipt'");
  EXPECT_TRUE(becomes("document.images.length", "1"));
  tapBack();
  EXPECT_EQ(shopState(), "Shop2Ada L.");

  openAndTap(
      "<button id=go onclick=\"window.open('').document.body.innerHTML = '<title>Bill</title><a style=position:fixed;"
      "inset:0 href=/list></a>'\"></button>");
  EXPECT_TRUE(becomes("document.title", "Bill"));
  waitUntilVisible();
  finger.tap({100, 94});
  waitFor("fails: What the server sends can't be shown.");
  EXPECT_EQ(run("document.title"), "Bill");
  run("document.links[0].href = '/receipt'");
  clock.step(0.5);
  finger.tap({100, 94});
  EXPECT_TRUE(becomes("document.images.length", "1"));
  for (auto title : {"Bill", "Shop"}) {
    tapBack();
    EXPECT_EQ(run("document.title"), title);
  }
}

TEST_F(PageWindowsTests, NotifyTheDelegateOfTheVisiblePageOnly) {
  routes["/next"] = page("<title>Next</title>");
  routes["/gone"] = [](auto& exchange) { exchange.breakOff(); };
  for (std::string next : {"/next", "/gone"}) {
    openAndTap("<button id=go onclick=\"window.open('BANK'); onmessage = () => location = '" + next + "'\"></button>");
    waitFor("finishes");
    EXPECT_TRUE(becomes("document.title", "Bank"));
    run("opener.postMessage('', '*')");
    EXPECT_TRUE(clock.await([&] { return watcher->has("5 " + next); }));
    clock.step(0.1);
    EXPECT_EQ(watcher->told, Calls{"5 " + next});
    watcher->told.clear();
    view->goBack();
    EXPECT_TRUE(becomes("document.title", next == "/next" ? "Next" : "Shop"));
    EXPECT_TRUE(clock.await([&] { return !view->loading(); }));
    EXPECT_EQ(bool(watcher->error), next == "/gone");
  }
}

TEST_F(PageWindowsTests, CloseWhenTheViewLoadsAnotherPage) {
  routes["/next"] = page("<title>Next</title>");
  loadPage("/next");
  int before = countWindows();
  openAndTap("<a id=go target=_blank href='BANK'></a>");
  waitFor("finishes");
  EXPECT_EQ(countWindows(), before + 1);
  watcher->told.clear();
  loadPage("/next");
  EXPECT_EQ(run("document.title"), "Next");
  EXPECT_TRUE(clock.await([&] { return countWindows() == before; }));
  openAndTap("<a id=go target=_blank href='BANK'></a>");
  EXPECT_TRUE(becomes("document.title", "Bank"));
  view->removeFromSuperview();
  view = nullptr;
  clock.step();
  EXPECT_TRUE(clock.await([&] { return countWindows() == before - 1; }));
}

// A view that is released is destroyed at the end of the run loop's pass, and may still be notified until then.
TEST_F(PageWindowsTests, IgnoreEventsAfterClosing) {
  openAndTap("<a id=go target=_blank href='BANK'></a>");
  EXPECT_TRUE(becomes("document.title", "Bank"));
  auto front = as<FrontPage>(view->subviews()->firstObject());
  ASSERT_TRUE(front);
  view->goBack();
  front->pageDidChange();
  EXPECT_EQ(shopState(), "Shop2Ada L.") << "the closed page doesn't appear again";
  view->removeFromSuperview();
  Weak<UIWebView> container = view;
  view = nullptr;
  clock.step();
  EXPECT_FALSE(container);
  runAfterKey(*front, "opened = window.open('/next')");
  EXPECT_TRUE(clock.await([&] { return front->page()->window()->evaluate("String(opened)")->utf8() == "null"; }));
}

}  // namespace
