#include "framework/Classes/UI/Public/Controllers/QWWebBrowserViewController.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "tests/WebPages.h"

namespace {

using Told = std::vector<std::string>;

class WebControllerTests : public WebPageTests {
 protected:
  ~WebControllerTests() override { window->setRootViewController(nullptr); }
  void show(const Ref<UIViewController>& controller) {
    window->setRootViewController(controller);
    clock.step();
  }
  QWWebViewDidFinishLoadingBlock writeDown() {
    return [this](auto&, auto& error) { watcher->told.push_back(error ? "block: fails" : "block"); };
  }
  Told until(const std::string& last) {
    EXPECT_TRUE(clock.await([&] { return watcher->has(last); })) << last;
    return std::exchange(watcher->told, {});
  }
  Ref<PageWatcher> watcher = make<PageWatcher>();
};

TEST_F(WebControllerTests, LoadsItsAddressAndTellsOfIt) {
  routes["/tall"] = page("<body style='margin:0;height:640px'>");
  routes["/empty"] = page("<!doctype html><body style='margin:0'>");
  auto controller = make<QWWebViewController>(at("/nothing"), writeDown());
  controller->loadURL(at("/tall"));
  EXPECT_FALSE(controller->loadCurrentURL());
  EXPECT_FALSE(controller->currentURL());
  controller->setDelegate(watcher);
  controller->setContentSizeForViewInPopover({300, 200});
  show(controller);
  EXPECT_EQ(until("finishes"), (Told{"starts", "block", "finishes"}));
  EXPECT_TRUE(controller->contentSizeForViewInPopover() == CGSizeMake(300, 640));
  EXPECT_EQ(controller->currentURL()->path()->utf8(), "/tall");

  controller->loadURL(at("/empty"));
  until("finishes");
  EXPECT_TRUE(controller->contentSizeForViewInPopover() == CGSizeMake(300, 640));
  routes["/gone"] = [](auto& exchange) { exchange.reset(); };
  controller->loadURL(at("/gone"));
  EXPECT_EQ(until("fails: Could not connect to the server."),
            (Told{"starts", "block: fails", "fails: Could not connect to the server."}));
}

TEST_F(WebControllerTests, ADelegateThatDecidesIsAskedAlone) {
  auto blank = make<NSURLRequest>(url("about:blank"));
  auto controller = make<QWWebViewController>();
  auto mayLoad = [&](UIWebViewNavigationType type) {
    return controller->webViewShouldStartLoadWithRequestNavigationType(nullptr, blank, type);
  };
  EXPECT_FALSE(mayLoad(UIWebViewNavigationTypeReload));
  EXPECT_TRUE(mayLoad(UIWebViewNavigationTypeOther));
  controller->setDelegate(watcher);
  EXPECT_FALSE(mayLoad(UIWebViewNavigationTypeReload));
  watcher->decides = true;
  EXPECT_TRUE(mayLoad(UIWebViewNavigationTypeReload));
  EXPECT_EQ(watcher->told, Told{"3 about:blank"});
}

TEST_F(WebControllerTests, LoadsAgainWhenTheNetworkReturnsWhileItShows) {
  routes["/page"] = page("");
  auto controller = make<QWWebViewController>(at("/page"), writeDown());
  auto change = [](NetworkStatus status) {
    NetworkReachability::setStatus(status);
    NSNotificationCenter::defaultCenter()->postNotificationNameObject(kNetworkReachabilityChangedNotification, nullptr);
  };
  show(controller);
  until("block");
  change(NotReachable);
  clock.step();
  EXPECT_FALSE(controller->webView()->loading());
  change(ReachableViaWWAN);
  until("block");
  show(make<UIViewController>());
  change(ReachableViaWiFi);
  clock.step();
  EXPECT_FALSE(controller->webView()->loading());
}

// ---- the browser

class WebBrowserTests : public WebControllerTests {
 protected:
  WebBrowserTests() {
    NSBundle::setMainBundle(NSBundle::bundleWithPath("resources"));  // the bundle contains the images
    routes["/a"] = page("<title>A</title><a href=/b style='display:block;height:200px'>b</a>");
    routes["/b"] = page("<title>B</title>");
    navigation = make<UINavigationController>(make<UIViewController>());
    navigation->setNavigationBarHidden(true);
    show(navigation);
  }
  ~WebBrowserTests() override { NSBundle::setMainBundle(former_); }
  void push(const Ref<QWWebBrowserViewController>& made) {
    browser = made;
    browser->setShowDocumentTitle(true);
    navigation->pushViewControllerAnimated(browser, true);
    clock.step(1);
  }
  // Returns the states of the buttons for back, forward and refresh: "< > o", with "-" for a disabled button.
  std::string buttons() {
    std::string text;
    auto items = navigation->toolbar()->items();
    for (auto& each : items) {
      auto item = as<UIBarButtonItem>(each);
      if (item == browser->backButtonItem()) text += item->enabled() ? "<" : "-";
      if (item == browser->forwardButtonItem()) text += item->enabled() ? ">" : "-";
      if (item == browser->refreshButtonItem()) text += "o";
      if (item == browser->spinnerItem()) text += "*";
    }
    return text;
  }
  bool shows(const std::string& title, const std::string& wanted) {
    bool comes =
        clock.await([&] { return browser->title() && browser->title()->utf8() == title && buttons() == wanted; });
    if (!comes) ADD_FAILURE() << (browser->title() ? browser->title()->utf8() : "no title") << " " << buttons();
    return comes;
  }
  void press(const Ref<UIBarButtonItem>& item) {  // presses twice, as people do
    clock.step();                                 // the bar has changed in the meantime
    auto button = item->shownView();
    auto size = button->bounds().size;
    finger.tap(button->convertPointToView({size.width / 2, size.height / 2}, nullptr));
    finger.tapAgain();
  }

  Ref<UINavigationController> navigation;
  Ref<QWWebBrowserViewController> browser;

 private:
  Ref<NSBundle> former_ = NSBundle::mainBundle();
};

TEST_F(WebBrowserTests, GoesBackAndForwardAndKeepsTheBarsAsTheyWere) {
  push(make<QWWebBrowserViewController>(at("/a"), writeDown()));
  EXPECT_FALSE(navigation->navigationBarHidden() || navigation->toolbarHidden());
  EXPECT_EQ(navigation->toolbar()->items()->count(), 5u);
  EXPECT_TRUE(shows("A", "--o"));
  EXPECT_EQ(until("block"), Told{"block"});

  finger.tap({100, 100});
  EXPECT_TRUE(shows("B", "<-o"));
  press(browser->backButtonItem());
  EXPECT_TRUE(shows("A", "->o"));
  press(browser->forwardButtonItem());
  EXPECT_TRUE(shows("B", "<-o"));
  press(browser->refreshButtonItem());
  EXPECT_TRUE(shows("B", "<-o"));
  EXPECT_EQ(browser->currentURL()->path()->utf8(), "/b");

  browser->setHomeURL(at("/a"));
  EXPECT_EQ(buttons(), "--o");
  EXPECT_TRUE(shows("A", "<-o"));

  navigation->popViewControllerAnimated(true);
  clock.step(1);
  EXPECT_TRUE(navigation->navigationBarHidden() && navigation->toolbarHidden());
}

TEST_F(WebBrowserTests, KeepsItsPageWhenASwipeIsGivenUp) {
  push(make<QWWebBrowserViewController>(at("/a")));
  EXPECT_TRUE(shows("A", "--o"));
  finger.tap({100, 100});
  EXPECT_TRUE(shows("B", "<-o"));
  finger.down({3, 300});
  finger.glide({100, 300}, 0.3);
  finger.glide({60, 300}, 0.3);
  finger.up(0.2);
  clock.step(1);
  EXPECT_EQ(navigation->topViewController(), browser);
  EXPECT_FALSE(navigation->navigationBarHidden() || navigation->toolbarHidden());
  EXPECT_FALSE(browser->webView()->loading());
  EXPECT_TRUE(shows("B", "<-o"));
}

TEST_F(WebBrowserTests, APageThatFailsCanBeLoadedAgainAndLeft) {
  std::atomic<bool> isThere{true};
  routes["/shy"] = [&](auto& exchange) { isThere ? page("<title>Shy</title>")(exchange) : exchange.reset(); };
  routes["/silent"] = [](auto& exchange) { exchange.stall(); };
  push(make<QWWebBrowserViewController>(at("/a")));
  EXPECT_TRUE(shows("A", "--o"));
  isThere = false;
  browser->setHomeURL(at("/shy"));
  EXPECT_TRUE(shows("A", "--*"));
  EXPECT_TRUE(shows("A", "<-o"));
  isThere = true;
  press(browser->refreshButtonItem());
  EXPECT_TRUE(shows("Shy", "<-o"));

  // A load that is replaced by another one hasn't failed.
  browser->setHomeURL(at("/silent"));
  EXPECT_TRUE(shows("Shy", "--*"));
  browser->setHomeURL(at("/b"));
  EXPECT_TRUE(shows("B", "<-o"));
  EXPECT_FALSE(UIApplication::sharedApplication()->networkActivityIndicatorVisible());
}

TEST_F(WebBrowserTests, HasAButtonOfItsOwnersChoice) {
  auto made = make<QWWebBrowserViewController>(at("/a"));
  made->setAutoManageNavigationAndToolBar(false);
  made->setButtonItemWithSystemItemTypeTargetAction(UIBarButtonSystemItemAction, QWWebBrowserItemTypeAction, watcher,
                                                    "press");
  made->setButtonItemWithSystemItemTypeTargetAction(UIBarButtonSystemItemDone, QWWebBrowserItemTypeBack, watcher,
                                                    "press");
  EXPECT_TRUE(made->actionButtonItem()->enabled() && made->actionButtonItem()->target() == watcher);
  EXPECT_TRUE(made->backButtonItem()->target() == made && !made->backButtonItem()->enabled());
  std::string order;
  made->setViewWillAppearEndBlock(
      [&](auto& screen, bool) { order += std::to_string(screen->toolbarItems()->count()); });
  push(made);
  EXPECT_EQ(order, "7");
  EXPECT_TRUE(navigation->navigationBarHidden() && navigation->toolbarHidden());
  EXPECT_TRUE(bool(made->viewWillAppearEndBlock()));
}

}  // namespace
