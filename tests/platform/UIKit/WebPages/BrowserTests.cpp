#include <csignal>

#include "tests/Environment.h"
#include "tests/Folder.h"
#include "tests/platform/UIKit/WebPages/WebViewTests.h"

IMPLEMENT(PageWatcher)

namespace {

TEST_F(WebViewTests, ClosesItsPageWhenDestroyed) {
  routes["/endless"] = [](auto& exchange) {
    exchange.head(200, "Content-Type: text/html\r\nConnection: close\r\n");
    exchange.send("<title>Endless</title>");
    exchange.stall();
  };
  auto pages = [&] {
    auto result = Browser::running()->sendAndWait("Target.getTargets", dictionaryOf({}), "", 5);
    auto windows = result ? as<NSArray>((*result)["targetInfos"]) : nullptr;
    int count = 0;
    for (size_t i = 0; windows && i < windows->count(); ++i)
      count += textIn(as<NSDictionary>(windows[i]), "url").starts_with(server.address("/"));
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

TEST_F(WebViewTests, RestartsACrashedBrowser) {
  routes["/page"] = page("<title>Page</title>");
  loadPage("/page");
  Browser::running()->send("Browser.crash", dictionaryOf({}));
  waitFor("fails: The browser that shows web pages (chromium-headless-shell) has ended, or is missing.");
  EXPECT_EQ(run("document.title"), "");
  EXPECT_FALSE(view->canGoBack());
  view->reload();
  waitFor("finishes");
  EXPECT_EQ(run("document.title"), "Page");

  Browser::running()->send("Browser.crash", dictionaryOf({}));
  waitFor("fails: The browser that shows web pages (chromium-headless-shell) has ended, or is missing.");
  EnvironmentVariable path("PATH", "/nowhere");
  load(at("/page"));
  waitFor("fails: The browser that shows web pages (chromium-headless-shell) has ended, or is missing.");
}

TEST_F(WebViewTests, DeletesCookiesInOpenAndNewPages) {
  routes["/page"] = [](auto& exchange) {
    exchange.answer(200, "<title>" + exchange.request.header("cookie") + "</title>",
                    "Content-Type: text/html\r\nSet-Cookie: member=ada\r\n");
  };
  loadPage("/page");
  loadPage("/page");
  EXPECT_EQ(run("localStorage.member = document.title"), "member=ada");
  Browser::deleteCookies();
  loadPage("/page");
  EXPECT_EQ(run("document.title"), "");

  view->removeFromSuperview();
  auto formerView = std::exchange(view, make<UIWebView>(view->frame()));
  view->setDelegate(watcher);
  window->addSubview(view);
  loadPage("/page");
  EXPECT_EQ(run("document.title + localStorage.member"), "undefined") << "the former page has got a cookie again";
}

TEST_F(WebViewTests, DescribesTheDeviceToThePage) {
  const std::string script = R"([navigator.userAgent.replace(/\d+(?=\.0\.0\.0)/, 'N'), navigator.language,
      new Date(2000, 0).toLocaleDateString(undefined, {month: 'long'}),
      navigator.userAgentData.brands.map(each => each.brand), navigator.userAgentData.mobile,
      navigator.webdriver].join('; '))";
  routes["/frame"] = page("<script>parent.postMessage(" + script + ", '*')</script>");
  routes["/page"] = [&](auto& exchange) {
    auto headers = exchange.request.header("user-agent") + "; " + exchange.request.header("sec-ch-ua-mobile");
    auto frame = "http://localhost:" + std::to_string(server.port()) + "/frame";
    page("<script>headers = '" + headers + "'; onmessage = event => framed = event.data;" + R"(
        new SharedWorker('data:text/javascript,onconnect = event => event.ports[0].postMessage(navigator.userAgent)')
          .port.onmessage = event => shared = event.data</script><iframe src=)" +
         frame + ">")(exchange);
  };
  auto french = DeviceProfile::phone();
  french.languages = {"fr", "en"};
  french.locale = "fr_FR";
  const std::pair<DeviceProfile, std::string> cases[] = {
      {french,
       "Mozilla/5.0 (Linux; Phone) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/N.0.0.0 Mobile Safari/537.36; "
       "fr; janvier; Chromium; true; false"},
      {DeviceProfile::tablet(),
       "Mozilla/5.0 (Linux; Tablet) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/N.0.0.0 "
       "Safari/537.36; en; January; Chromium; false; false"}};
  for (auto& [device, description] : cases) {
    DeviceProfile::current() = device;
    view = make<UIWebView>(CGRectMake(0, 0, 320, 480));
    view->setDelegate(watcher);
    loadPage("/page");
    EXPECT_EQ(run(script), description);
    EXPECT_TRUE(becomes("framed", description)) << run("framed");
    EXPECT_TRUE(becomes("shared == navigator.userAgent", "true")) << run("shared");
    EXPECT_EQ(run("headers"), run("navigator.userAgent + '; ?' + Number(navigator.userAgentData.mobile)"));
  }
}

// Removes all proxy settings from the environment, except for those that a test sets.
struct ProxyVariables {
  EnvironmentVariable http{"http_proxy"}, https{"https_proxy"}, all{"all_proxy"}, none{"no_proxy"};
  EnvironmentVariable capitalHTTPS{"HTTPS_PROXY"}, capitalAll{"ALL_PROXY"}, capitalNone{"NO_PROXY"};
};

TEST_F(WebViewTests, SendsAProxyLoginOnlyToTheProxy) {
  const std::string login = "Basic dmlld2VyOnBAc3M6d29yZA==";  // "viewer:p@ss:word" in Base64
  int refusals = 0;
  std::string siteAuthorization;
  HTTPServer proxy([&](auto& exchange) {
    siteAuthorization += exchange.request.header("authorization");
    if (exchange.request.header("proxy-authorization") != login) {
      ++refusals;
      exchange.answer(407, "refused", "Proxy-Authenticate: Basic realm=\"proxy\"\r\n");
    } else if (exchange.request.path.ends_with("/members")) {
      exchange.answer(401, "members only", "WWW-Authenticate: Basic realm=\"proxy\"\r\n");
    } else {
      exchange.answer(200, "from a site");
    }
  });
  ProxyVariables variables;
  auto show = [&](const std::string& password, const char* address) {
    variables.http.set("viewer:" + password + "@127.0.0.1:" + std::to_string(proxy.port()));
    view = make<UIWebView>(CGRectMake(0, 0, 320, 480));
    view->setDelegate(watcher);
    load(url(address));
    waitFor("finishes");
    return run("document.body.innerText");
  };
  EXPECT_EQ(show("p%40ss%3Aword", "http://films.example/"), "from a site");
  EXPECT_EQ(show("p%40ss%3Aword", "http://films.example/members"), "members only");
  EXPECT_EQ(siteAuthorization, "");
  refusals = 0;
  EXPECT_EQ(show("wrong", "http://films.example/"), "refused");
  EXPECT_LE(refusals, 4) << "a wrong password isn't sent forever";
}

TEST(Browsers, ReadProxiesFromTheEnvironment) {
  ProxyVariables variables;
  EXPECT_EQ(BrowserProxies::current().servers, "direct://");
  variables.capitalAll.set("socks5h://Proxy.example");
  EXPECT_EQ(BrowserProxies::current().servers, "http=socks5://proxy.example:1080;https=socks5://proxy.example:1080");
  variables.capitalHTTPS.set("https://ada:moon%20rise@proxy.example");
  variables.http.set("proxy.example:3128");
  auto proxies = BrowserProxies::current();
  EXPECT_EQ(proxies.servers, "http=http://proxy.example:3128;https=https://proxy.example:443");
  EXPECT_EQ(proxies.logins, (decltype(proxies.logins){{"https://proxy.example:443", {"ada", "moon rise"}}}));

  variables.capitalNone.set(".example.org, films.example.  10.0.0.0/8,::1 *.example.com");
  EXPECT_EQ(BrowserProxies::current().exceptions,
            "example.org,*.example.org,films.example,*.films.example,10.0.0.0/8,[::1]");
  variables.none.set("*");
  EXPECT_EQ(BrowserProxies::current().servers, "direct://");
}

TEST(Browsers, TrustTheAuthoritiesOfThisMachine) {
  auto certificate = [](const std::string& text, const char* lineBreak = "\n") {
    return "-----BEGIN CERTIFICATE-----" + (lineBreak + text) + lineBreak + "-----END CERTIFICATE-----\n";
  };
  Folder publicAuthorities, trusted;
  auto write = [](const String& path, const std::string& text) { make<NSData>(text)->writeToFileAtomically(path); };
  write(publicAuthorities.at("a.crt"), certificate("public"));
  write(publicAuthorities.at("b.crt"), certificate("disabled"));
  write(trusted.at("5ad8a5d6.0"), certificate("public", "\r\n"));
  write(trusted.at("0a775a30.1"), certificate("company"));
  write(trusted.at("company.pem"), certificate("not in use"));
  auto authorities = BrowserAuthorities::compare("ours: " + certificate("ours"), {trusted.path->utf8()},
                                                 publicAuthorities.path->utf8());
  EXPECT_EQ(authorities.trusted, (std::set{certificate("company"), certificate("ours")}));
  EXPECT_EQ(authorities.refused, std::set{certificate("disabled")});
}

TEST(Browsers, StartWithAnyTemporaryFolder) {
  Folder folder;
  auto longPath = folder.at(std::string(60, 'x'));
  NSFileManager::defaultManager()->createDirectoryAtPathWithIntermediateDirectories(longPath);
  for (auto& path : {longPath, folder.at("missing")}) {
    EnvironmentVariable temporary("TMPDIR", path->utf8());
    BrowserProcess browser({}, {}, 1);
    browser.write(R"({"id": 1, "method": "Browser.getVersion"})" + std::string(1, 0));
    std::string answer;
    EXPECT_TRUE(browser.read(answer)) << path->utf8();
  }
}

// However the program ends, its browser ends with it and leaves no files behind.
TEST(BrowserDeathTest, EndsWithItsProgram) {
  testing::GTEST_FLAG(death_test_style) = "threadsafe";
  bool isDying = !testing::GTEST_FLAG(internal_run_death_test).empty();
  EnvironmentVariable shortPath("TMPDIR", isDying ? getenv("TMPDIR") : "/tmp");  // the browser can't use a long path
  Folder folder;
  EnvironmentVariable temporary("TMPDIR", folder.path->utf8());
  auto hasHome = [&] {  // searches subfolders, too: the program that dies creates its folder within this one
    std::error_code gone;
    for (std::filesystem::recursive_directory_iterator at(folder.path->utf8(), gone), end; at != end;
         at.increment(gone))
      if (at->path().filename().string().starts_with("web-pages-")) return true;
    return false;
  };
  auto showAndDie = [&] {
    auto answer = Browser::running()->sendAndWait("Browser.getVersion", dictionaryOf({}), "", 20);
    fprintf(stderr, answer && *answer && hasHome() ? "runs" : "fails");
    raise(SIGKILL);
  };
  EXPECT_EXIT(showAndDie(), testing::KilledBySignal(SIGKILL), "runs");
  EXPECT_TRUE(SteppedClock().await([&] { return !hasHome(); }));
}

}  // namespace
