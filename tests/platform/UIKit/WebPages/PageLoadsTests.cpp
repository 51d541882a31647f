#include <sys/stat.h>

#include <fstream>

#include "tests/Environment.h"
#include "tests/Folder.h"
#include "tests/platform/UIKit/WebPages/WebViewTests.h"

namespace {

TEST_F(WebViewTests, LoadsPagesAndFollowsTheirLinks) {
  routes["/a"] = page("<title>Été</title><body style='margin:0;height:640px'><a id=link href='/b?x|y'>b</a>");
  routes["/b"] = page("<title>B</title><form id=form method=post action=/c><input name=x></form>");
  routes["/c"] = page("<title>C</title>");
  EXPECT_EQ(loadPage("/a"), (Calls{"5 /a", "starts", "finishes"}));
  EXPECT_EQ(run("document.title"), "Été");
  EXPECT_EQ(run("document.body.offsetHeight"), "640");
  EXPECT_EQ(run("window.location.href"), server.address("/a"));
  EXPECT_EQ(run("nonsense"), "");
  EXPECT_EQ(run("for (;;);"), "");
  EXPECT_FALSE(view->canGoBack());

  run("link.click()");
  EXPECT_EQ(waitFor("finishes"), (Calls{"0 /b", "starts", "finishes"}));
  run("form.submit()");
  EXPECT_EQ(waitFor("finishes"), (Calls{"1 /c", "starts", "finishes"}));
  EXPECT_FALSE(view->canGoForward());

  view->goBack();
  view->goBack();  // before the first step has ended
  EXPECT_FALSE(view->canGoBack());
  EXPECT_EQ(waitFor("finishes").front(), "2 /a");
  EXPECT_EQ(run("document.title"), "Été");
  view->goForward();
  waitFor("finishes");
  view->reload();
  EXPECT_EQ(waitFor("finishes"), (Calls{"3 /b", "starts", "finishes"}));
  EXPECT_TRUE(view->canGoBack() && view->canGoForward());
}

TEST_F(WebViewTests, GoesBackAndForwardToUnusualAddresses) {
  routes["/next"] = page("<title>Next</title>");
  for (std::string address : {"/next?off=20%", "/next#a#b", "/next?a b|{é}^\\"}) {
    routes["/links"] = page("<title>Links</title><a id=link href='" + address +
                            "'></a><form id=form method=post action='" + address + "'></form>");
    for (auto step : {"link.click()", "form.submit()"}) {
      loadPage("/links");
      run(step);
      waitFor("finishes");
      view->goBack();
      waitFor("finishes");
      EXPECT_EQ(run("document.title"), "Links") << address;
      view->goForward();
      waitFor("finishes");
      EXPECT_EQ(run("document.title"), "Next") << address;
    }
  }
}

TEST_F(WebViewTests, DistinguishesItsLoadsFromThoseOfNewWindows) {
  routes["/a"] = page("<a id=link href=/b>b</a>");
  routes["/b"] = page("b");
  loadPage("/a");
  run("link.dispatchEvent(new MouseEvent('click', {ctrlKey: true}))");
  EXPECT_EQ(loadPage("/b"), (Calls{"5 /b", "starts", "finishes"}));
}

TEST_F(WebViewTests, AppliesHostOverrides) {
  routes["/a"] = [](auto& exchange) { exchange.answer(200, exchange.request.header("host")); };
  WebTransfer::setHostOverrides({{"films.example.org", "127.0.0.1:" + std::to_string(server.port())}});
  auto webView = make<UIWebView>(view->frame());
  webView->setDelegate(watcher);
  webView->loadRequest(make<NSURLRequest>(url("http://films.example.org:8443/a")));
  waitFor("finishes");
  EXPECT_EQ(webView->stringByEvaluatingJavaScriptFromString("document.body.innerText")->utf8(),
            "films.example.org:8443");
  WebTransfer::setHostOverrides({});
}

TEST_F(WebViewTests, ShowsHTMLUnderAnyAddress) {
  routes["/film"] = page("<title>Strange</title>");
  view->loadHTMLStringBaseURL("<title>Own</title>", url("http://127.1:" + std::to_string(server.port()) + "/film"));
  waitFor("finishes");
  EXPECT_EQ(run("document.title + location"), "Own" + server.address("/film"));
}

TEST_F(WebViewTests, ReplacesALoadByTheNext) {
  std::atomic<int> times{0};
  routes["/film"] = page(R"(<meta name=viewport content="width=device-width">
                            <a href=/rent style="display:block;width:300px;height:100px">Rent</a>)");
  routes["/rent"] = [&](auto& exchange) {
    ++times == 1 ? exchange.stall() : exchange.answer(200, "<title>Rented</title>", "Content-Type: text/html\r\n");
  };
  loadPage("/film");
  finger.tap({100, 50});
  EXPECT_TRUE(clock.await([&] { return times == 1; }));
  finger.tap({100, 50});
  EXPECT_EQ(waitFor("finishes"), (Calls{"0 /rent", "starts", "0 /rent", "starts", "finishes"}));
  EXPECT_EQ(run("document.title"), "Rented");

  times = 0;
  load(at("/rent"));
  EXPECT_TRUE(clock.await([&] { return times == 1; }));
  loadPage("/rent");
  EXPECT_EQ(times, 2) << "also if both load the same page";
}

// A link, script, form or redirect to the application's own URL scheme must notify the delegate exactly once.
TEST_F(WebViewTests, ReportsLinksToTheApplicationOnce) {
  routes["/film"] = page(R"(<title>Film</title><a id=link href="zuvode://link"></a><a id=rent href=/rent></a>
                            <form id=form method=post action=/rent></form>)");
  routes["/rent"] = [](auto& exchange) { exchange.redirect("zuvode://paid"); };
  loadPage("/film");
  struct {
    const char *script, *firstCall;
    Calls otherCalls;
  } cases[] = {{"link.click()", "0 zuvode://link", {}},
               {"location='zuvode://script'", "5 zuvode://script", {}},
               {"rent.click()", "0 zuvode://paid", {"0 /rent", "starts", "finishes"}},
               {"form.submit()", "1 zuvode://paid", {"1 /rent", "starts", "finishes"}}};
  for (auto& [script, firstCall, otherCalls] : cases) {
    run(script);
    waitFor(otherCalls.empty() ? firstCall : "finishes");
    EXPECT_TRUE(becomes("document.title", "Film")) << script;
  }
  EXPECT_FALSE(watcher->has("starts"));
  load(at("/rent"));
  EXPECT_EQ(waitFor("finishes"), (Calls{"5 /rent", "starts", "5 zuvode://paid", "finishes"}));
}

TEST_F(WebViewTests, SendsHeaderFieldsOnlyToTheRequestedServer) {
  HTTPServer other([](auto& exchange) { exchange.answer(200, exchange.request.header("uuid_user")); });
  std::vector<std::string> requests;
  std::mutex lock;
  auto record = [&](auto& exchange) {
    std::lock_guard guard(lock);
    requests.push_back(exchange.request.method + exchange.request.path + exchange.request.body + " " +
                       exchange.request.header("uuid_user") + exchange.request.header("cookie"));
  };
  routes["/enter"] = [&](auto& exchange) {
    record(exchange);
    exchange.answer(302, "", "Location: /film\r\nSet-Cookie: member=ada\r\n");
  };
  routes["/film"] = [&](auto& exchange) {
    record(exchange);
    exchange.answer(200, "<title>Film</title><img src=/picture>", "Content-Type: text/html\r\n");
  };
  routes["/picture"] = [&](auto& exchange) {
    record(exchange);
    exchange.answer(404, "");
  };
  routes["/away"] = [&](auto& exchange) { exchange.redirect(other.address("/")); };
  auto request = make<NSMutableURLRequest>(at("/enter"));
  request->setValueForHTTPHeaderField("secret", "UUID_USER");
  request->setHTTPMethod("POST");
  request->setHTTPBody(make<NSData>("x=1"));
  view->loadRequest(request);
  request->setHTTPMethod("PUT");  // too late to have an effect
  EXPECT_EQ(waitFor("finishes"), (Calls{"5 /enter", "starts", "5 /film", "finishes"}));
  EXPECT_EQ(requests, (Calls{"POST/enterx=1 secret", "GET/film member=ada", "GET/picture member=ada"}));

  request->setURL(at("/away"));
  view->loadRequest(request);
  waitFor("finishes");
  EXPECT_EQ(run("document.body.innerText"), "");
}

// Only the application can open files as pages. Such a page may load the files beside it.
TEST_F(WebViewTests, OpensNoFilesFromLinks) {
  Folder folder;
  folder.write("point.svg", "<svg xmlns='http://www.w3.org/2000/svg' width='20' height='30'/>");
  auto secret = NSURL::fileURLWithPath(folder.write("secret.html", "<title>Secret</title>"));
  auto links = "<title>Links</title><img id=i src=point.svg><iframe id=f src=secret.html></iframe><a id=link href=\"" +
               secret->absoluteString()->utf8() + "\"></a>";
  auto about = NSURL::fileURLWithPath(folder.write("about.html", links));
  routes["/links"] = page(links);

  load(about);
  waitFor("finishes");
  EXPECT_EQ(run("i.width + 'x' + i.height"), "20x30");
  view->loadHTMLStringBaseURL("<title>Été</title><img id=i src=point.svg>", about);
  waitFor("finishes");
  EXPECT_EQ(run("document.title + i.width"), "Été20");

  for (auto& url : {about, at("/links")}) {
    load(url);
    waitFor("finishes");
    run("link.click()");
    runAfterKey("window.open(link.href)");
    run("location = link.href");
    run("location = 'file:///%E9'");
    runAfterKey("link.target = '_blank'; link.click()");
    loadPage("/nothing");  // waits until no navigation is pending
    view->goBack();
    waitFor("finishes");
    EXPECT_EQ(run("document.title"), "Links") << url->absoluteString()->utf8();
    EXPECT_NE(run("try { f.contentDocument.title } catch (e) { '' }"), "Secret");
  }
  load(secret);
  waitFor("finishes");
  EXPECT_EQ(run("document.title"), "Secret");
}

// A fake program records the addresses that the desktop would open.
TEST_F(WebViewTests, OpensOtherProgramsOnlyForTheViewer) {
  Folder programs;
  auto opened = programs.path->utf8() + "/opened";
  programs.write("xdg-open", "#!/bin/sh\nprintf '%s\\n' \"$1\" >>" + opened + "\n");
  chmod((programs.path->utf8() + "/xdg-open").c_str(), 0755);
  EnvironmentVariable path("PATH", programs.path->utf8() + ":" + getenv("PATH"));
  auto text = [&] {
    std::ifstream file(opened);
    return std::string(std::istreambuf_iterator<char>(file), {});
  };
  routes["/script"] = page("<title>Script</title><script>onload = () => location = 'mailto:script@a.b'</script>");
  routes["/server"] = [](auto& exchange) { exchange.redirect("mailto:server@a.b"); };
  routes["/help"] = page(R"(<title>Help</title><a id=server href=/server></a><a id=call href="tel:+15550100"></a>
      <a id=mail href="mailto:help@a.b?subject=$(id)&%61ttach=/etc/passwd&Attach=/etc/passwd&body=20%"></a>
      <a id=aside href="mailto:aside@a.b" target=_blank></a><iframe id=frame srcdoc="<a href='mailto:frame@a.b'></a>">)");
  load(at("/script"));
  EXPECT_TRUE(clock.await([&] { return watcher->has("5 mailto:script@a.b") && !view->loading(); }));
  watcher->told.clear();
  loadPage("/help");
  for (auto [script, call] :
       {std::pair("server.click()", "finishes"),
        {"call.click()", "0 tel:+15550100"},
        {"mail.click()", "0 mailto:help@a.b?subject=$(id)&%61ttach=/etc/passwd&Attach=/etc/passwd&body=20%25"},
        {"aside.click()", "0 mailto:aside@a.b"}}) {
    EXPECT_TRUE(becomes("document.title", "Help"));
    auto before = text();
    runAfterKey(script);
    waitFor(call);
    bool isMail = std::string(script).find("server") && std::string(script).find("call");
    EXPECT_TRUE(!isMail || clock.await([&] { return text() != before; })) << script;
  }
  EXPECT_TRUE(becomes("document.title", "Help"));
  runAfterKey(R"(for (let i = 0; i < 9; ++i)
      document.body.append(Object.assign(document.createElement('iframe'), {src: 'mailto:many@a.b'})))");
  EXPECT_TRUE(clock.await([&] { return text().find("many") != std::string::npos; }));
  runAfterKey("frame.contentDocument.links[0].click()");
  const std::string all =
      "mailto:help@a.b?subject=$(id)&body=20%25\nmailto:aside@a.b\nmailto:many@a.b\nmailto:frame@a.b\n";
  EXPECT_TRUE(clock.await([&] { return text().size() >= all.size(); }));
  EXPECT_EQ(text(), all);
  EXPECT_EQ(run("document.title"), "Help");
  EXPECT_FALSE(watcher->has("starts"));
}

// Banks confirm card payments like this: in a frame of the shop's page or in its place, with a cookie of their own, and
// then back to the shop with the data that they were sent.
TEST_F(WebViewTests, ConfirmsPaymentsOnAnotherSite) {
  std::string shop = server.address("/paid");
  HTTPServer bank([&](auto& exchange) {
    if (exchange.request.path == "/card")
      return exchange.answer(200,
                             R"(<meta name=viewport content="width=device-width">
          <form method=post action=/confirm target=_top><input type=hidden name=card value=)" +
                                 parametersOf(exchange.request.body)["card"] +
                                 R"(><button style="position:fixed;inset:0;width:100%"></button></form><script>
          onmessage = () => isReady = true;
          let frames = 0;
          (function next() { ++frames < 5 ? requestAnimationFrame(next) : top.postMessage('', '*') })()</script>)",
                             "Content-Type: text/html\r\nSet-Cookie: visit=7; SameSite=None; Secure\r\n");
    if (exchange.request.header("cookie") != "visit=7") return exchange.answer(403, "Who are you?");
    exchange.redirect(shop, 307);
  });
  routes["/paid"] = [](auto& exchange) {
    exchange.answer(200, "<title>" + exchange.request.method + " " + exchange.request.body + "</title>",
                    "Content-Type: text/html\r\n");
  };
  for (std::string target : {"bank", "_self"}) {
    routes["/shop"] =
        page(R"(<meta name=viewport content="width=device-width"><script>onmessage = () => isReady = true</script>
        <iframe name=bank style="position:fixed;inset:0;width:100%;height:100%"></iframe>
        <form id=form method=post target=)" +
             target + " action='http://localhost:" + std::to_string(bank.port()) +
             "/card'><input name=card value=42></form>");
    loadPage("/shop");
    run("form.submit()");
    EXPECT_TRUE(becomes("isReady", "true"));
    finger.tap({160, 240});
    EXPECT_TRUE(becomes("document.title", "POST card=42")) << target;
    EXPECT_TRUE(clock.await([&] { return !view->loading(); }));
    watcher->told.clear();
  }
}

// Other browsers ask the viewer first.
TEST_F(WebViewTests, SendsNoFormAgainToReloadItsPage) {
  std::atomic<int> payments{0};
  routes["/shop"] = page("<form method=post action=/paid></form>");
  routes["/paid"] = [&](auto& exchange) {
    ++payments;
    exchange.answer(200, "<title>Thank you</title>", "Content-Type: text/html\r\n");
  };
  loadPage("/shop");
  run("document.forms[0].submit()");
  waitFor("finishes");
  view->reload();
  waitFor("fails: The page came from a form, which isn't sent again.");
  EXPECT_EQ(run("document.title"), "Thank you");
  EXPECT_EQ(payments, 1);
}

// Whatever a page does, the next one can be loaded.
TEST_F(WebViewTests, LeavesPagesThatMisbehave) {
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
  routes["/nothing"] = [](auto& exchange) { exchange.answer(204, ""); };
  routes["/silent"] = [](auto& exchange) { exchange.stall(); };
  routes["/alert"] = page("<script>alert(1); document.title = confirm(2) + ' ' + prompt(3)</script>");
  routes["/alerts"] =
      page("<title>Alerts</title><script>onload = () => setTimeout(() => { for (;;) alert(1) })</script>");
  routes["/script"] = page("<title>Script</title><script>onload = () => setTimeout(() => { for (;;); })</script>");
  routes["/windows"] = page("<title>Windows</title><script>for (i = 0; i < 9; ++i) open('/good')</script>");
  routes["/leave"] = page("<title>Stay</title><script>onbeforeunload = e => e.preventDefault()</script>");

  struct {
    const char *path, *end, *title;
  } cases[] = {{"/circle", "fails: The server redirects too often.", nullptr},
               {"/download", "fails: What the server sends can't be shown.", nullptr},
               {"/password", "finishes", "Who?"},
               {"/endless", "starts", "Endless"},
               {"/silent", "starts", nullptr},
               {"/alert", "starts", nullptr},
               {"/alerts", "finishes", nullptr},
               {"/script", "finishes", nullptr},
               {"/windows", "finishes", "Windows"},
               {"/nothing", "finishes", "Good"},  // still the page of the previous case
               {"/leave", "finishes", "Stay"}};
  for (auto& [path, end, title] : cases) {
    SCOPED_TRACE(path);
    load(at(path));
    waitFor(end);
    EXPECT_TRUE(!title || becomes("document.title", title)) << path;
    loadPage("/good");
    EXPECT_EQ(run("document.title"), "Good") << path;
  }
}

TEST_F(WebViewTests, TimesOutIfTheServerIsSilent) {
  routes["/silent"] = [](auto& exchange) { exchange.stall(); };
  view->loadRequest(make<NSURLRequest>(at("/silent"), NSURLRequestUseProtocolCachePolicy, 30));
  waitFor("starts");
  clock.step(31);
  waitFor("fails: The request timed out.");
}

}  // namespace
