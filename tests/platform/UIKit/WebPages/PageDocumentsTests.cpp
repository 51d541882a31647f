#include <atomic>
#include <csignal>

#include "tests/Environment.h"
#include "tests/Folder.h"
#include "tests/platform/UIKit/WebPages/WebViewTests.h"

namespace {

std::string documentOf(int pages) {
  std::string kids, all;
  for (int i = 3; i < 3 + pages; ++i) {
    kids += std::to_string(i) + " 0 R ";
    all += std::to_string(i) + " 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 200 300]>> endobj\n";
  }
  return "%PDF-1.4\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n2 0 obj <</Type /Pages /Count " +
         std::to_string(pages) + " /Kids [" + kids + "]>> endobj\n" + all + "trailer <</Root 1 0 R>>\n";
}

class PageDocumentsTests : public WebViewTests {
 protected:
  PageDocumentsTests() {
    routes["/shop"] = page(R"(<title>Shop</title><a id=link></a><form id=form method=post></form><div id=box></div>
        <script>
          step = 1;
          make = path => fetch(path).then(answer => answer.blob()).then(file => URL.createObjectURL(file));
          keep = (address, name) => { link.href = address; link.download = name; link.click(); };
        </script>)");
    loadPage("/shop");
    run("step = 2");
  }
  void serve(const std::string& path, const std::string& body, const std::string& headers) {
    routes[path] = [=](auto& exchange) { exchange.answer(200, body, headers); };
  }
};

TEST_F(PageDocumentsTests, ShowAnImageOfEachPage) {
  struct {
    const char *path, *headers, *step;
  } cases[] = {
      {"/receipt", "Content-Type: application/pdf; name=receipt\r\n", "link.click()"},
      {"/receipt", "Content-Type: Application/PDF\r\n", "form.submit()"},
      {"/receipt", "Content-Type: application/pdf\r\n", "link.target = '_blank'; link.click()"},
      {"/receipt", "Content-Type: application/pdf\r\n", "link.download = 'receipt.pdf'; link.click()"},
      {"/receipt.PDF", "Content-Type: application/octet-stream\r\n", "link.click()"},
      {"/receipt", "Content-Type: application/octet-stream\r\nContent-Disposition: attachment; filename=\"r.pdf\"\r\n",
       "link.click()"}};
  for (auto& [path, headers, step] : cases) {
    SCOPED_TRACE(std::string(headers) + step);
    serve(path, documentOf(3), headers);
    runAfterKey("link.href = form.action = '" + std::string(path) + "'; " + step);
    EXPECT_EQ(waitFor("finishes").back(), "finishes");
    EXPECT_TRUE(becomes("document.images.length", "3"));
    EXPECT_TRUE(becomes("document.images[2].naturalHeight", "2400"));
    view->becomeFirstResponder();
    press(KeyInput::Key::Return);  // goes back, like a tap on the bar
    EXPECT_EQ(run("document.title + step"), "Shop2") << "the page hasn't changed";
  }
}

TEST_F(PageDocumentsTests, OpenFromScriptsAndFrames) {
  serve("/receipt", documentOf(2), "Content-Type: application/pdf\r\n");
  serve("/unnamed", documentOf(2), "");
  for (auto step :
       {"make('/receipt').then(made => { open(made); URL.revokeObjectURL(made) })",
        "made = open(''); make('/receipt').then(address => made.location = address)",
        "make('/receipt').then(made => { location = made; URL.revokeObjectURL(made) })",
        "make('/receipt').then(made => { keep(made, 'receipt'); URL.revokeObjectURL(made) })",
        "make('/unnamed').then(made => keep(made, '../receipt.pdf'))",
        "fetch('/receipt').then(answer => answer.text()).then(text => open('data:application/pdf,' + escape(text)))",
        "box.innerHTML = '<iframe src=/receipt>'",
        "make('/receipt').then(made => box.innerHTML = `<iframe src=${made}>`)",
        "make('/receipt').then(made => box.innerHTML = `<embed type=application/pdf src=${made}>`)"}) {
    SCOPED_TRACE(step);
    runAfterKey(step);
    EXPECT_TRUE(becomes("document.images.length + document.title", "2"));
    view->goBack();
    EXPECT_EQ(run("document.title + step"), "Shop2");
  }
}

TEST_F(PageDocumentsTests, OpenOnceIfLinkedTwice) {
  std::atomic<int> count = 0;
  routes["/receipt"] = [&](auto& exchange) {
    exchange.answer(200, documentOf(2) + "%" + std::to_string(++count), "Content-Type: application/pdf\r\n");
  };
  run("link.href = '/receipt'; link.click()");
  EXPECT_TRUE(becomes("document.images.length", "2"));
  auto& shop = view->page();
  shop->window()->evaluate("link.click()");  // the page receives another tap late
  EXPECT_TRUE(clock.await([&] { return count == 2 && !shop->loads()->isLoading(); }));
  view->goBack();
  EXPECT_EQ(run("document.title"), "Shop");

  serve("/ticket", documentOf(3), "Content-Type: application/pdf\r\n");
  run("(async () => { for (const path of ['/ticket', '/ticket', '/receipt']) keep(await make(path), 'a.pdf') })()");
  for (auto pages : {"2", "3"}) {
    EXPECT_TRUE(becomes("document.images.length", pages));
    view->goBack();
  }
  EXPECT_EQ(run("document.title"), "Shop");
}

// A page can open documents without a tap.
TEST_F(PageDocumentsTests, LeaveAtMostFivePagesInFront) {
  for (int pages = 1; pages <= 5; ++pages) {
    auto path = "/" + std::to_string(pages);
    serve(path, documentOf(pages), "Content-Type: application/pdf\r\n");
    view->page()->window()->evaluate("box.innerHTML = '<iframe src=" + path + ">'");
    EXPECT_TRUE(becomes("document.images.length", std::to_string(pages)));
  }
  runAfterKey("opened = open('/shop')");
  EXPECT_TRUE(clock.await([&] { return view->page()->window()->evaluate("String(opened)")->utf8() == "null"; }));
  for (int pages = 1; pages <= 5; ++pages) view->goBack();
  EXPECT_EQ(run("document.title"), "Shop");
}

TEST_F(PageDocumentsTests, KeepThePageIfTheyCantBeShown) {
  constexpr char type[] = "Content-Type: application/pdf\r\n";
  serve("/damaged", "%PDF-1.4 and nothing else", type);
  serve("/empty", "", type);
  serve("/archive", "PK", "Content-Type: application/zip\r\n");
  serve("/list", "a,b", "Content-Type: text/csv\r\nContent-Disposition: attachment; filename=films.csv\r\n");
  serve("/valid", documentOf(1), type);
  auto checkFailure = [&](const std::string& script) {
    SCOPED_TRACE(script);
    runAfterKey(script);
    waitFor("fails: What the server sends can't be shown.");
    EXPECT_EQ(watcher->error->code(), NSURLErrorCannotDecodeContentData);
    EXPECT_EQ(run("document.title"), "Shop");
    EXPECT_FALSE(view->canGoBack());
    EXPECT_FALSE(view->loading()) << "the failure would be reported again";
  };
  run("setInterval(() => { for (const start = Date.now(); Date.now() < start + 20;); }, 1)");  // delays its responses
  for (std::string path : {"/damaged", "/empty", "/archive", "/list"}) {
    checkFailure("link.removeAttribute('download'); link.href = '" + path + "'; link.click()");
    checkFailure("keep('" + path + "', '')");
    checkFailure("box.innerHTML = '<iframe src=" + path + ">'");
    checkFailure("make('" + path + "').then(made => open(made))");
  }
  checkFailure("setTimeout(() => keep(URL.createObjectURL(new Blob([new Uint8Array(65 << 20)])), 'too long.pdf'))");
  EnvironmentVariable programs("PATH", "/nowhere");
  checkFailure("keep('/valid', '')");
}

// Converting a document may take very long. It must stop when the page is left.
TEST_F(PageDocumentsTests, StopConvertingWhenTheirPageEnds) {
  Folder programs, readers;
  programs.write("pdftoppm",
                 "#!/bin/sh\nmkdir " + readers.path->utf8() +
                     "/$$\nexec sleep 600\n");  // each folder stands for a running process
  chmod((programs.path->utf8() + "/pdftoppm").c_str(), 0755);
  EnvironmentVariable path("PATH", programs.path->utf8() + ":" + getenv("PATH"));
  serve("/endless", documentOf(1), "Content-Type: application/pdf\r\n");
  auto reader = [&] {
    for (auto& each : std::filesystem::directory_iterator(readers.path->utf8()))
      return std::stoi(each.path().filename().string());
    return 0;
  };
  auto checkEnd = [&](const std::function<void()>& leavePage) {
    run("link.href = '/endless'; link.click()");
    EXPECT_TRUE(clock.await(reader));
    int program = reader();
    EXPECT_EQ(kill(program, 0), 0);
    leavePage();
    EXPECT_TRUE(clock.await([&] { return kill(program, 0) != 0; }));
    std::filesystem::remove(readers.path->utf8() + "/" + std::to_string(program));
  };
  checkEnd([&] {
    load(at("/shop"));
    EXPECT_TRUE(becomes("step", "1"));
  });
  checkEnd([&] {
    view->removeFromSuperview();
    view = nullptr;
  });
}

}  // namespace
