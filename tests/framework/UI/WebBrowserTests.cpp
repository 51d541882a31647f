/*
 * Loads pages from routes defined in each test and checks how a web view controller, and the
 * browser built on it, report loads, move through history and treat the bars around them. The
 * first fixture collects callbacks as strings in a watcher; the second adds a navigation
 * controller and reads the toolbar as a short text. Loading takes time, so tests wait for a
 * certain callback, or for a title together with its button states, before they go on.
 */
#include "framework/Classes/UI/Public/Controllers/QWWebBrowserViewController.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "tests/WebPages.h"

namespace {

using Calls = std::vector<std::string>;

class WebControllerTests : public WebPageTests {
 protected:
  // This runs before the watcher is destroyed, so a shown controller leaves the window while its
  // delegate still exists.
  ~WebControllerTests() override { window->setRootViewController(nullptr); }
  void show(const Ref<UIViewController>& controller) {
    window->setRootViewController(controller);
    clock.step();
  }
  QWWebViewDidFinishLoadingBlock recordCompletion() {
    // The block holds a plain pointer to the fixture and must not be called after the test has
    // ended.
    return [this](auto&, auto& error) { watcher->told.push_back(error ? "block: fails" : "block"); };
  }
  // Waits for one call, then returns everything recorded so far and empties the list, so that the
  // next wait can't be met by an old entry. If the call doesn't come, the test fails but carries
  // on with what there is.
  Calls callsUntil(const std::string& last) {
    EXPECT_TRUE(clock.await([&] { return watcher->has(last); })) << last;
    return std::exchange(watcher->told, {});
  }
  Ref<PageWatcher> watcher = make<PageWatcher>();
};

TEST_F(WebControllerTests, LoadsItsAddressAndReportsIt) {
  routes["/tall"] = page("<body style='margin:0;height:640px'>");
  routes["/empty"] = page("<!doctype html><body style='margin:0'>");
  auto controller = make<QWWebViewController>(at("/nothing"), recordCompletion());
  // Replaces the address given to the constructor before anything is shown. The calls below
  // contain a single start, so only the later address is loaded.
  controller->loadURL(at("/tall"));
  EXPECT_FALSE(controller->loadCurrentURL());
  EXPECT_FALSE(controller->currentURL());
  controller->setDelegate(watcher);
  controller->setContentSizeForViewInPopover({300, 200});
  show(controller);
  EXPECT_EQ(callsUntil("finishes"), (Calls{"starts", "block", "finishes"}));
  // The height comes from the page, 640, while the width stays at the 300 set before.
  EXPECT_TRUE(controller->contentSizeForViewInPopover() == CGSizeMake(300, 640));
  EXPECT_EQ(controller->currentURL()->path()->utf8(), "/tall");

  controller->loadURL(at("/empty"));
  callsUntil("finishes");
  // A page without any height leaves the last size in place.
  EXPECT_TRUE(controller->contentSizeForViewInPopover() == CGSizeMake(300, 640));
  // Dropping the exchange without an answer makes the load fail. The block hears of it before the
  // delegate does.
  routes["/gone"] = [](auto& exchange) { exchange.reset(); };
  controller->loadURL(at("/gone"));
  EXPECT_EQ(callsUntil("fails: Could not connect to the server."),
            (Calls{"starts", "block: fails", "fails: Could not connect to the server."}));
}

TEST_F(WebControllerTests, LetsADelegateDecideAlone) {
  auto blank = make<NSURLRequest>(url("about:blank"));
  auto controller = make<QWWebViewController>();
  auto mayLoad = [&](UIWebViewNavigationType type) {
    return controller->webViewShouldStartLoadWithRequestNavigationType(nullptr, blank, type);
  };
  // Without a delegate the controller refuses a reload but lets other loads pass; with one, the
  // delegate's answer counts for the reload.
  EXPECT_FALSE(mayLoad(UIWebViewNavigationTypeReload));
  EXPECT_TRUE(mayLoad(UIWebViewNavigationTypeOther));
  controller->setDelegate(watcher);
  EXPECT_FALSE(mayLoad(UIWebViewNavigationTypeReload));
  watcher->decides = true;
  EXPECT_TRUE(mayLoad(UIWebViewNavigationTypeReload));
  // 3 is the value of UIWebViewNavigationTypeReload.
  EXPECT_EQ(watcher->told, Calls{"3 about:blank"});
}

TEST_F(WebControllerTests, ReloadsWhenTheNetworkReturnsWhileItIsVisible) {
  routes["/page"] = page("");
  auto controller = make<QWWebViewController>(at("/page"), recordCompletion());
  auto change = [](NetworkStatus status) {
    // The status is set before the notification is posted, so that observers which look it up find
    // the new one.
    NetworkReachability::setStatus(status);
    NSNotificationCenter::defaultCenter()->postNotificationNameObject(kNetworkReachabilityChangedNotification, nullptr);
  };
  show(controller);
  callsUntil("block");
  change(NotReachable);
  clock.step();
  EXPECT_FALSE(controller->webView()->loading());
  change(ReachableViaWWAN);
  callsUntil("block");
  // The controller still exists, held by this test, but is no longer visible, so the next change
  // must not make it load.
  show(make<UIViewController>());
  change(ReachableViaWiFi);
  clock.step();
  EXPECT_FALSE(controller->webView()->loading());
}

// ---- the browser

class WebBrowserTests : public WebControllerTests {
 protected:
  WebBrowserTests() {
    // previousBundle_ is initialized before this body runs and therefore holds the bundle that the
    // destructor puts back.
    NSBundle::setMainBundle(NSBundle::bundleWithPath("resources"));  // the bundle contains the images
    // The link is a block 200 high, so a tap at {100, 100} hits it.
    routes["/a"] = page("<title>A</title><a href=/b style='display:block;height:200px'>b</a>");
    routes["/b"] = page("<title>B</title>");
    navigation = make<UINavigationController>(make<UIViewController>());
    // The bar starts hidden so that a test can tell whether the browser restores it on leaving.
    navigation->setNavigationBarHidden(true);
    show(navigation);
  }
  ~WebBrowserTests() override { NSBundle::setMainBundle(previousBundle_); }
  void push(const Ref<QWWebBrowserViewController>& newBrowser) {
    browser = newBrowser;
    browser->setShowDocumentTitle(true);
    navigation->pushViewControllerAnimated(browser, true);
    clock.step(1);
  }
  // Returns the states of the buttons for back, forward and refresh: "< > o", with "-" for a disabled button.
  std::string buttons() {
    std::string text;
    auto items = navigation->toolbar()->items();
    // Items that match none of the four add nothing, so a toolbar of five gives three characters.
    // A "*" is the spinner, which takes the place of the "o" during a load.
    for (auto& each : items) {
      auto item = as<UIBarButtonItem>(each);
      if (item == browser->backButtonItem()) text += item->enabled() ? "<" : "-";
      if (item == browser->forwardButtonItem()) text += item->enabled() ? ">" : "-";
      if (item == browser->refreshButtonItem()) text += "o";
      if (item == browser->spinnerItem()) text += "*";
    }
    return text;
  }
  bool shows(const std::string& title, const std::string& expectedButtons) {
    // Title and buttons don't have to change at the same moment, so both are awaited together. On
    // failure the message contains the state that was reached instead.
    bool isShown = clock.await(
        [&] { return browser->title() && browser->title()->utf8() == title && buttons() == expectedButtons; });
    if (!isShown) ADD_FAILURE() << (browser->title() ? browser->title()->utf8() : "no title") << " " << buttons();
    return isShown;
  }
  void press(const Ref<UIBarButtonItem>& item) {  // presses twice, as people do
    clock.step();                                 // the bar has changed in the meantime
    auto button = item->shownView();
    auto size = button->bounds().size;
    finger.tap(button->convertPointToView({size.width / 2, size.height / 2}, nullptr));
    // The states expected after a press have to hold after both taps: going back from B must end
    // at A with forward enabled, not one step further.
    finger.tapAgain();
  }

  Ref<UINavigationController> navigation;
  Ref<QWWebBrowserViewController> browser;

 private:
  Ref<NSBundle> previousBundle_ = NSBundle::mainBundle();
};

TEST_F(WebBrowserTests, NavigatesThePagesAndRestoresTheBars) {
  push(make<QWWebBrowserViewController>(at("/a"), recordCompletion()));
  EXPECT_FALSE(navigation->navigationBarHidden() || navigation->toolbarHidden());
  EXPECT_EQ(navigation->toolbar()->items()->count(), 5u);
  EXPECT_TRUE(shows("A", "--o"));
  EXPECT_EQ(callsUntil("block"), Calls{"block"});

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
  // No clock step lies in between, so the buttons are already disabled when the call returns. Once
  // A is shown, back is enabled, since the home page was added to the history after B.
  EXPECT_EQ(buttons(), "--o");
  EXPECT_TRUE(shows("A", "<-o"));

  navigation->popViewControllerAnimated(true);
  clock.step(1);
  // Both bars were hidden before the push and have to be hidden again.
  EXPECT_TRUE(navigation->navigationBarHidden() && navigation->toolbarHidden());
}

TEST_F(WebBrowserTests, KeepsItsPageWhenASwipeIsCancelled) {
  push(make<QWWebBrowserViewController>(at("/a")));
  EXPECT_TRUE(shows("A", "--o"));
  finger.tap({100, 100});
  EXPECT_TRUE(shows("B", "<-o"));
  // The swipe starts at the left edge, goes to 100 and returns to 60 before the finger lifts, so
  // the pop begins but isn't completed.
  finger.down({3, 300});
  finger.glide({100, 300}, 0.3);
  finger.glide({60, 300}, 0.3);
  finger.up(0.2);
  clock.step(1);
  EXPECT_EQ(navigation->topViewController(), browser);
  EXPECT_FALSE(navigation->navigationBarHidden() || navigation->toolbarHidden());
  // The browser appears again after the cancelled swipe, which must not start another load.
  EXPECT_FALSE(browser->webView()->loading());
  EXPECT_TRUE(shows("B", "<-o"));
}

TEST_F(WebBrowserTests, CanReloadAndLeaveAPageThatFailed) {
  std::atomic<bool> isThere{true};
  // The flag is read at each request, so changing it decides how the next one is answered.
  routes["/shy"] = [&](auto& exchange) { isThere ? page("<title>Shy</title>")(exchange) : exchange.reset(); };
  routes["/silent"] = [](auto& exchange) { exchange.stall(); };
  push(make<QWWebBrowserViewController>(at("/a")));
  EXPECT_TRUE(shows("A", "--o"));
  isThere = false;
  browser->setHomeURL(at("/shy"));
  EXPECT_TRUE(shows("A", "--*"));
  // The failed page has no title of its own and A stays, but back is enabled as after any other
  // step.
  EXPECT_TRUE(shows("A", "<-o"));
  isThere = true;
  // Refresh has to ask for the address that failed, not for the page that is still shown.
  press(browser->refreshButtonItem());
  EXPECT_TRUE(shows("Shy", "<-o"));

  // A load that is replaced by another one hasn't failed.
  browser->setHomeURL(at("/silent"));
  // The stalled request keeps the load pending, so the spinner stays until the next address
  // replaces it.
  EXPECT_TRUE(shows("Shy", "--*"));
  browser->setHomeURL(at("/b"));
  EXPECT_TRUE(shows("B", "<-o"));
  // The replaced load has to end its share of the network activity too, or the indicator would
  // stay on.
  EXPECT_FALSE(UIApplication::sharedApplication()->networkActivityIndicatorVisible());
}

TEST_F(WebBrowserTests, ShortensLongTitles) {
  // The page makes slice and substring return the whole title, so a script that relies on them
  // there gets nothing shorter.
  routes["/long"] = page(R"(<script>document.title = 'x' + '😀'.repeat(1e6)
      String.prototype.slice = String.prototype.substring = () => document.title</script>)");
  push(make<QWWebBrowserViewController>(at("/long")));
  std::string title = "x";
  // One x and 99 emoji are 100 characters but 199 UTF-16 units. A cut after 100 units would split
  // an emoji in half.
  for (int i = 0; i < 99; ++i) title += "😀";
  EXPECT_TRUE(shows(title, "--o"));
}

TEST_F(WebBrowserTests, CanHaveACustomActionButton) {
  auto withActionButton = make<QWWebBrowserViewController>(at("/a"));
  withActionButton->setAutoManageNavigationAndToolBar(false);
  withActionButton->setButtonItemWithSystemItemTypeTargetAction(UIBarButtonSystemItemAction, QWWebBrowserItemTypeAction,
                                                                watcher, "press");
  // Only the action button takes a custom target: the back button keeps the browser as its target
  // and stays disabled.
  withActionButton->setButtonItemWithSystemItemTypeTargetAction(UIBarButtonSystemItemDone, QWWebBrowserItemTypeBack,
                                                                watcher, "press");
  EXPECT_TRUE(withActionButton->actionButtonItem()->enabled() &&
              withActionButton->actionButtonItem()->target() == watcher);
  EXPECT_TRUE(withActionButton->backButtonItem()->target() == withActionButton &&
              !withActionButton->backButtonItem()->enabled());
  std::string order;
  // Appends the count at each call, so "7" also shows that the block ran once. The custom button
  // brings two items more than the usual five, and they are in place before the block runs.
  withActionButton->setViewWillAppearEndBlock(
      [&](auto& screen, bool) { order += std::to_string(screen->toolbarItems()->count()); });
  push(withActionButton);
  EXPECT_EQ(order, "7");
  // The bars aren't managed here, so they stay hidden as the fixture left them.
  EXPECT_TRUE(navigation->navigationBarHidden() && navigation->toolbarHidden());
  EXPECT_TRUE(bool(withActionButton->viewWillAppearEndBlock()));
}

}  // namespace
