#include "tests/platform/UIKit/WebPages/WebViewTests.h"

namespace {

// A shop, and its bank on another site, which writes down what it hears.
class PageWindowsTests : public WebViewTests {
 protected:
  static constexpr char head[] = R"(<meta name=viewport content="width=device-width"><title>Shop</title>
      <style>body { margin: 0 } #go { display: block; width: 300px; height: 100px }</style>)";

  void tapAt(const std::string& html) {
    routes["/shop"] = page(head + html);
    loading("/shop");
    run("frames = 0; (function next() { ++frames < 5 && requestAnimationFrame(next) })()");
    EXPECT_TRUE(becomes("frames", "5")) << "a page feels nothing before it can be seen";
    finger.tap({100, 50});
  }
  std::vector<HTTPRequest> heard() {
    std::lock_guard guard(lock_);
    return std::exchange(heard_, {});
  }
  int windows() {
    auto told = Browser::running()->ask("Target.getTargets", dictionaryOf({}), "", 5);
    return told && *told ? int(as<NSArray>((*told)["targetInfos"])->count()) : 0;
  }

 private:
  std::mutex lock_;
  std::vector<HTTPRequest> heard_;
  HTTPServer bank_{[this](auto& exchange) {
    if (exchange.request.path != "/pay") return exchange.answer(404, "");
    std::lock_guard guard(lock_);
    heard_.push_back(exchange.request);
    exchange.answer(200, "<title>Bank</title>",
                    "Content-Type: text/html\r\nSet-Cookie: member=ada; SameSite=Strict\r\n"
                    "Set-Cookie: visitor=ada; SameSite=None; Secure\r\n");
  }};

 protected:
  const std::string bank = "http://localhost:" + std::to_string(bank_.port()) + "/pay";
};

// Each part of such a body is parted from the next by a line of its own choice.
std::string withoutBoundary(std::string text) {
  constexpr std::string_view begin = "WebKitFormBoundary";
  for (size_t at = 0; (at = text.find(begin, at)) != text.npos; at += begin.size()) text.erase(at + begin.size(), 16);
  return text;
}

TEST_F(PageWindowsTests, FormsAreSentOnceAndWholeAsInTheSameWindow) {
  struct {
    const char *form, *more;
  } cases[] = {{"", ""},
               {"accept-charset=iso-8859-1", ""},
               {"enctype=text/plain", ""},
               {"enctype=multipart/form-data", R"(<input type=file name=none><input type=file name=some id=some><script>
          const files = new DataTransfer;
          files.items.add(new File([Uint8Array.from({length: 600}, (all, i) => i)], 'é".bin', {type: 'image/png'}));
          some.files = files.files;
        </script>)"}};
  load(url(bank));  // which knows its visitors from then on
  until("finishes");
  heard();
  for (auto& [attributes, more] : cases) {
    SCOPED_TRACE(attributes);
    auto form = [&](const char* target, const char* button) {
      return "<form method=post action='" + bank + "' " + attributes + " target=" + target + ">" + button +
             R"(<input type=hidden name="é&amp;%41 =" value="42+é€%41"><input type=hidden name=_charset_>
                <textarea name=text>)" +
             "\n\n a\nb</textarea>" + more + "</form>";
    };
    constexpr char button[] = "<button id=go name=by value=button></button>";
    const Told steps{"1 /pay", "starts", "finishes"};
    tapAt(form("_self", button));
    EXPECT_EQ(until("finishes"), steps);
    auto here = heard();
    constexpr char opensFirst[] = R"(<script>
          const pay = () => { window.open('', 'bank'); document.forms[0].submit(); };
        </script><button id=go onclick=pay()></button>)";
    for (auto& page : {form("_blank", button), opensFirst + form("bank", "<input type=hidden name=by value=button>")}) {
      tapAt(page);
      EXPECT_EQ(until("finishes"), steps);
      auto there = heard();
      ASSERT_EQ(there.size(), 1);
      EXPECT_EQ(there[0].method, "POST");
      EXPECT_EQ(withoutBoundary(there[0].body), withoutBoundary(here[0].body));
      for (auto& [name, value] : here[0].headers)
        EXPECT_EQ(withoutBoundary(there[0].header(name)), withoutBoundary(value)) << name;
      EXPECT_EQ(run("document.title"), "Bank");
      view->goBack();
      until("finishes");
      EXPECT_EQ(run("document.title"), "Shop");
    }
  }
}

TEST_F(PageWindowsTests, WhatTheViewerOpensShowsHere) {
  struct {
    const char* html;
    bool isAsked = true, isTold = true;  // and the bank, who has sent the viewer
  } cases[] = {
      {"<a id=go target=_blank href='BANK'></a>"},
      {"<a id=go target=_blank rel=noopener href='BANK'></a>"},
      {"<a id=go target=_blank rel=noreferrer href='BANK'></a>", true, false},
      {"<button id=go onclick=\"window.open('BANK')\"></button>"},
      {"<button id=go onclick=\"const w = window.open(); fetch('/').then(() => w.location = 'BANK')\"></button>"},
      {"<iframe id=go srcdoc=\"<a target=_blank href='BANK' style='position:fixed;inset:0'></a>\"></iframe>"},
      {"<script>window.open('BANK')</script>", false},
      {"<a id=link href='BANK'></a><script>link.dispatchEvent(new MouseEvent('click', {ctrlKey: true}))</script>",
       false}};
  routes["/"] = page("");
  loading("/");
  int before = windows();
  for (auto& [html, isAsked, isTold] : cases) {
    SCOPED_TRACE(html);
    std::string text = html;
    text.replace(text.find("BANK"), 4, bank);
    tapAt(text);
    if (isAsked) {
      EXPECT_EQ(until("finishes"), (Told{"0 /pay", "starts", "finishes"}));
    }
    EXPECT_TRUE(clock.await([&] { return windows() == before; })) << "none is left behind";
    auto there = heard();
    EXPECT_EQ(there.size(), isAsked);
    for (auto& request : there) EXPECT_EQ(request.header("referer"), isTold ? server.address("/") : "");
    EXPECT_EQ(run("document.title"), isAsked ? "Bank" : "Shop");
  }
}

}  // namespace
