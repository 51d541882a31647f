#include "app/Classes/Account/QVDLoginViewController.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Catalogue/WebViewController.h"
#include "app/Classes/Classes-iPad/QVDRentalCell.h"
#include "app/Classes/Classes-iPad/QVDRentalsViewController.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Controllers/UITabBarController.h"
#include "platform/UIKit/Views/InterfaceFile.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "tests/Finger.h"
#include "tests/WholeScreen.h"
#include "tests/app/Online.h"

namespace {

class RentalsScreen : public QVDRentalsViewController {
  OBJECT(RentalsScreen, QVDRentalsViewController)
  void showFilm(const Ref<QVDMovie>& film, const Dictionary&) override { openedFilms.push_back(film); }
  std::vector<Ref<QVDMovie>> openedFilms;
};
IMPLEMENT(RentalsScreen)

class RentedFilms : public Online {
 protected:
  RentedFilms() { QWStyleManager::defaultManager()->loadContentOfFileNamed("QVDStyles"); }
  ~RentedFilms() override {
    window->setHidden(true);
    window->setRootViewController(nullptr);
    requestRentals();  // waits for the earlier requests of the screens
    settle(clock);
    DeviceProfile::current() = DeviceProfile::tablet();
    QWStyleManager::defaultManager()->setTree(nullptr);
  }

  void logIn() {
    bool isDone = false;
    auto storeSession = [&](auto& session) {
      NSUserDefaults::standardUserDefaults()->setObjectForKey(session, "userInfo");
      isDone = true;
    };
    WebDataSingleton::postLoginWithUsernameWithPasswordAndSuccessAndFailure(Catalogue::member, Catalogue::password,
                                                                            storeSession, nullptr);
    EXPECT_TRUE(clock.await([&] { return isDone; }));
  }
  // Lets the catalogue return these rentals, each with the given number of hours left.
  void rent(const std::vector<std::pair<std::string, double>>& films) {
    std::string all;
    for (auto& [film, hours] : films) {
      time_t end = time_t(clock.date() + hours * 3600);
      char date[32];
      strftime(date, sizeof date, "%FT%TZ", gmtime(&end));
      all += (all.empty() ? "" : ",") + ("{\"film_slug\":\"" + film) + "\",\"film_title\":\"" + film +
             "\",\"film_jacket\":\"" + catalogue.address("pictures/" + film + "/440x600.jpg") +
             "\",\"expiration_date\":\"" + date + "\"}";
    }
    catalogue.answerInstead(
        "active-rentals",
        [all](auto& e) { e.answer(200, "{\"data\":[" + all + "]}", "Content-Type: application/json\r\n"); }, 0);
  }
  void show() {
    screen = make<RentalsScreen>();
    tabs = make<UITabBarController>();
    tabs->setViewControllers(arrayOf(make<UIViewController>(), make<UINavigationController>(screen)));
    tabs->setSelectedIndex(1);
    window->setFrame(UIScreen::mainScreen()->bounds());
    window->setRootViewController(tabs);
    window->makeKeyAndVisible();
    if (CatalogueSite::memberToken()) {
      EXPECT_TRUE(clock.await([&] { return bool(screen->rentals()); }));
    }
    settle(clock);
  }
  void requestRentals() {
    bool isDone = false;
    WebDataSingleton::getMyRentalsWithCompletion([&](auto&) { isDone = true; });
    EXPECT_TRUE(clock.await([&] { return isDone; }));
  }
  std::string cards() {
    std::string films;
    for (auto& rental : screen->rentals()) films += textFrom(valueAt(rental, {"film_slug"}))->utf8() + " ";
    return films;
  }
  void tap(const Ref<UIView>& view) {
    auto size = view->bounds().size;
    finger.tap(view->convertPointToView({size.width / 2, size.height / 2}, nullptr));
  }
  void tapCard(int64_t index) {
    screen->collectionView()->layoutIfNeeded();
    tap(screen->collectionView()->cellForItemAtIndexPath(NSIndexPath::indexPathForRowInSection(index, 0)));
  }
  template <class T>
  Ref<T> presented() {
    auto navigation = as<UINavigationController>(tabs->presentedViewController());
    return navigation ? as<T>(navigation->topViewController()) : nullptr;
  }
  Ref<QVDLoginViewController> logInScreen() { return presented<QVDLoginViewController>(); }
  Ref<WebViewController> page() { return presented<WebViewController>(); }

  Finger finger{clock};
  Ref<UIWindow> window = make<UIWindow>(CGRect());
  Ref<UITabBarController> tabs;
  Ref<RentalsScreen> screen;
};

TEST_F(RentedFilms, ShowTheTimeLeft) {
  auto cell = as<QVDRentalCell>(loadInterfaceFile("QVDRentalCell", nullptr)->firstObject());
  const std::pair<double, const char*> cases[] = {{5400, "2 hours"},    {3601, "2 hours"}, {3600, "1 hour"},
                                                  {3599, "59 minutes"}, {61, "1 minute"},  {30, "0 minutes"},
                                                  {-1800, "0 minutes"}};
  for (auto& [seconds, expected] : cases) {
    auto end = time_t(clock.date() + seconds);
    char date[32];
    strftime(date, sizeof date, "%FT%TZ", gmtime(&end));
    cell->modifyTime(dictionaryOf({{"expiration_date", date}}));
    EXPECT_EQ(cell->expireHoursLabel()->text()->utf8() + " " + cell->expireSubtitleLabel()->text()->utf8(), expected);
  }
  cell->configureCellWithRental(dictionaryOf({{"film_title", arrayOf("a")}, {"expiration_date", "soon"}}));
  EXPECT_EQ(cell->expireHoursLabel()->text()->utf8(), "0");
}

TEST_F(RentedFilms, FollowTheListOfRentals) {
  logIn();
  rent({{"concrete-summer", 2}, {"paper-lanterns", 2}});
  show();
  EXPECT_EQ(cards(), "concrete-summer paper-lanterns ");
  rent({{"moth-season", 48}, {"paper-lanterns", 1}});
  requestRentals();
  EXPECT_EQ(cards(), "paper-lanterns moth-season ");
  catalogue.answerInstead(
      "active-rentals", [](auto& exchange) { exchange.breakOff(); }, 0);
  requestRentals();
  EXPECT_EQ(cards(), "paper-lanterns moth-season ") << "a failed request doesn't change the list";
  WebDataSingleton::eraseUserTokenAndRentals();
  EXPECT_EQ(cards(), "");
  clock.step(1);
  EXPECT_TRUE(logInScreen()) << "only members can see this screen";
}

TEST_F(RentedFilms, AskGuestsToLogIn) {
  show();
  ASSERT_TRUE(logInScreen());
  logInScreen()->dismissMe();
  clock.step(2);
  EXPECT_EQ(tabs->selectedIndex(), 0u) << "without a log-in, the previous tab is shown again";
  EXPECT_FALSE(logInScreen());

  tabs->setSelectedIndex(1);
  clock.step(1);
  ASSERT_TRUE(logInScreen());
  logInScreen()->loginView()->emailTextField()->setText(Catalogue::member);
  logInScreen()->loginView()->passwordTextField()->setText(Catalogue::password);
  logInScreen()->connect(nullptr);
  EXPECT_TRUE(clock.await([&] { return screen->rentals() && screen->rentals()->count() == 3; }));
  clock.step(2);
  EXPECT_FALSE(logInScreen());
  EXPECT_EQ(tabs->selectedIndex(), 1u);
}

// A downloaded film opens immediately. For any other film, the details are requested first, while the card is dimmed.
TEST_F(RentedFilms, OpenTheCardThatWasTappedLast) {
  DeviceProfile::current() = DeviceProfile::phone();
  logIn();
  rent({{"concrete-summer", 2}, {"paper-lanterns", 2}});
  auto downloaded = film("paper-lanterns");
  document()->addObjectsForKey(arrayOf(downloaded), QVDDownloadedKey);
  show();
  auto isOpening = [&] {
    auto cell = screen->collectionView()->cellForItemAtIndexPath(NSIndexPath::indexPathForRowInSection(0, 0));
    return as<QVDRentalCell>(cell)->backImageView()->alpha() < 1;
  };
  auto tapWithDelayedResponse = [&](const Gate& gate) {
    catalogue.answerInstead("films", gate.answer("{\"slug\":\"concrete-summer\"}"));
    auto requests = catalogue.asked("films").size();
    tapCard(0);
    EXPECT_TRUE(clock.await([&] { return catalogue.asked("films").size() > requests; }));
    EXPECT_TRUE(isOpening());
  };
  Gate first, abandoned, last;
  tapWithDelayedResponse(first);
  tapCard(1);
  ASSERT_EQ(screen->openedFilms.size(), 1u);
  EXPECT_EQ(screen->openedFilms[0], downloaded);
  EXPECT_FALSE(isOpening());
  tapWithDelayedResponse(abandoned);
  tabs->setSelectedIndex(0);
  for (auto gate : {&first, &abandoned}) gate->open();
  requestRentals();
  settle(clock);
  EXPECT_EQ(screen->openedFilms.size(), 1u) << "another card was tapped since, or the viewer has left the tab";

  tabs->setSelectedIndex(1);
  requestRentals();  // the cards move to the middle meanwhile
  settle(clock);
  tapWithDelayedResponse(last);
  last.open();
  EXPECT_TRUE(clock.await([&] { return screen->openedFilms.size() == 2; }));
  EXPECT_TRUE(equal(screen->openedFilms[1]->identifier(), "concrete-summer"));
  const char* noFilms[] = {"{\"slug\":null}", "{\"slug\":\"\"}", "no answer"};
  for (auto answer : noFilms) {
    catalogue.answerInstead("films", [answer](auto& exchange) { exchange.answer(200, answer); });
    tapCard(0);
    EXPECT_TRUE(clock.await([&] { return !isOpening(); })) << answer;
  }
  EXPECT_EQ(screen->openedFilms.size(), 2u);
}

TEST_F(RentedFilms, ExplainWhyTheListIsEmpty) {
  auto showsMessage = [&](const char* key) {
    auto label = as<UILabel>(viewWithName(screen->collectionView()->backgroundView(), "emptyMessage"));
    return label && equal(label->text(), QWLocalizedStringWithString(key));
  };
  logIn();
  catalogue.answerInstead("active-rentals", [](auto& exchange) { exchange.answer(503, ""); });
  screen = make<RentalsScreen>();
  window->setRootViewController(make<UINavigationController>(screen));
  window->makeKeyAndVisible();
  EXPECT_TRUE(clock.await([&] { return showsMessage("kNoAnswer"); }));
  rent({});
  clock.step(6);
  EXPECT_TRUE(clock.await([&] { return showsMessage("No rentals yet"); }));
  rent({{"concrete-summer", 2}});
  requestRentals();
  EXPECT_FALSE(showsMessage("No rentals yet"));
  EXPECT_EQ(cards(), "concrete-summer ");
}

TEST_F(RentedFilms, OpenTheReceipts) {
  auto browser = Browser::running();
  logIn();
  show();
  tap(screen->subtitleLabel());
  finger.tapAgain();
  clock.step(1);
  auto receipts = page();
  ASSERT_TRUE(receipts);
  ASSERT_TRUE(clock.await([&] { return catalogue.asked("order_history").size() == 1; }));
  EXPECT_TRUE(equal(String(catalogue.asked("order_history")[0].header("uuid_user")), CatalogueSite::memberToken()));
  receipts->dismissMe();
  receipts->dismissMe();
  clock.step(1);
  EXPECT_FALSE(page());
  EXPECT_TRUE(screen->hasAppeared());
}

TEST_F(RentedFilms, OfferToReloadAPageThatFailed) {
  auto browser = Browser::running();
  logIn();
  show();
  std::atomic<bool> isReachable{false};
  catalogue.answerInstead(
      "order_history",
      [&](auto& exchange) {
        isReachable ? exchange.answer(200, "receipts", "Content-Type: text/html\r\n") : exchange.breakOff();
      },
      0);
  screen->showReceipts();
  clock.step(1);
  auto receipts = page();
  ASSERT_TRUE(receipts);
  EXPECT_TRUE(clock.await([&] { return receipts->webView()->hidden(); }));
  settle(clock);
  EXPECT_EQ(receipts->loadingView()->alpha(), 0);
  isReachable = true;
  tap(viewWithName(receipts->view(), "again"));
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("order_history").size() == 2; }));
  EXPECT_FALSE(receipts->webView()->hidden()) << "the page becomes visible as soon as it has contents";
  EXPECT_TRUE(equal(String(catalogue.asked("order_history").back().header("uuid_user")), CatalogueSite::memberToken()));
}

TEST_F(RentedFilms, ShowPagesWhosePicturesAreStillLoading) {
  auto browser = Browser::running();
  logIn();
  show();
  catalogue.answerInstead("order_history", [](auto& exchange) {
    exchange.answer(200, "<body onclick='document.title = \"tapped\"'>Receipts<img src=/never>",
                    "Content-Type: text/html\r\n");
  });
  catalogue.answerInstead("never", [](auto& exchange) { exchange.stall(); });
  screen->showReceipts();
  clock.step(1);
  auto receipts = page();
  ASSERT_TRUE(receipts);
  ASSERT_TRUE(clock.await([&] { return bool(receipts->webView()->layer()->contents()); }));
  clock.step(1);
  EXPECT_EQ(receipts->loadingView()->alpha(), 1);
  tap(receipts->loadingView());
  EXPECT_TRUE(clock.await([&] {
    return receipts->webView()->stringByEvaluatingJavaScriptFromString("document.title")->isEqualToString("tapped");
  }));

  for (auto [code, message] : {std::pair(NSURLErrorCannotDecodeContentData, "This file can't be shown"),
                               {NSURLErrorResourceUnavailable, "This page can't be shown again"},
                               {NSURLErrorTimedOut, "Could not validate with server. Please try again"}}) {
    receipts->webViewDidFailLoadWithError(nullptr, urlError(code));
    clock.step(1);
    EXPECT_TRUE(finger.canReach(QWLocalizedStringWithString(message)->utf8())) << message;
    receipts->webViewDidFailLoadWithError(nullptr, urlError(code));  // pages can do this again and again
    finger.tapText(QWLocalizedStringWithString("Ok")->utf8());
    clock.step(2);
    EXPECT_TRUE(finger.canReach(QWLocalizedStringWithString("Cancel")->utf8())) << "the viewer has time to leave";
    clock.step(2);
    finger.tapText(QWLocalizedStringWithString("Ok")->utf8());
    clock.step(4);
  }
  EXPECT_FALSE(receipts->webView()->hidden()) << "the page stays visible";
}

TEST_F(RentedFilms, ArePaidForOnAPageOfTheSite) {
  auto browser = Browser::running();
  logIn();
  show();
  WebDataSingleton::postMobileSessionForMovieSlugWithViewController("night-porter-at-the-meridian",
                                                                    screen->navigationController());
  clock.step(1);
  auto site = page();
  ASSERT_TRUE(site);
  auto run = [&](const char* script) { return site->webView()->stringByEvaluatingJavaScriptFromString(script); };
  EXPECT_TRUE(clock.await([&] { return run("String(document.forms.length)")->isEqualToString("1"); }));
  EXPECT_TRUE(clock.await([&] { return !site->webView()->loading(); }));
  clock.step(1);
  EXPECT_EQ(site->loadingView()->alpha(), 0);
  Gate list;
  catalogue.answerInstead("active-rentals", list.answer("{\"data\":[]}"), 0);
  run("document.forms[0].submit()");
  auto isRented = [] { return bool(WebDataSingleton::rentalOfFilm("night-porter-at-the-meridian")); };
  EXPECT_TRUE(clock.await(isRented)) << "the film counts as rented before the new list arrives";
  clock.step(1);
  EXPECT_FALSE(page());
  list.open();
  EXPECT_TRUE(clock.await([&] { return !isRented(); })) << "the catalogue's list overrides this";
  EXPECT_EQ(catalogue.asked("night-porter-at-the-meridian/rent").size(), 1u);
}

TEST_F(RentedFilms, AreNotPaidForByALinkBack) {
  auto site = make<WebViewController>();
  site->setFilm("moth-season");
  auto back = make<NSURLRequest>(NSURL::URLWithString("zuvode://"));
  site->webViewShouldStartLoadWithRequestNavigationType(nullptr, back, UIWebViewNavigationTypeLinkClicked);
  EXPECT_FALSE(WebDataSingleton::rentalOfFilm("moth-season"));
}

TEST_F(RentedFilms, StartInTheMiddleAndKeepTheirPosition) {
  DeviceProfile::current() = DeviceProfile::phone();
  logIn();
  rent({{"a", 2}, {"b", 2}, {"c", 2}, {"d", 2}, {"e", 2}, {"f", 2}, {"g", 2}});
  show();
  clock.step(1);
  auto list = screen->collectionView();
  auto expectInMiddle = [&](int64_t card) {
    auto cell = list->cellForItemAtIndexPath(NSIndexPath::indexPathForRowInSection(card, 0));
    ASSERT_TRUE(cell) << card;
    EXPECT_NEAR(cell->center().x - list->contentOffset().x, list->bounds().size.width / 2, 1) << card;
  };
  expectInMiddle(3);
  auto card = screen->rentalCellSize();
  EXPECT_NEAR(card.width / card.height, 0.35 / 0.6, 1e-9);

  auto scrollTo = [&](int64_t card) {
    list->scrollToItemAtIndexPathAtScrollPositionAnimated(NSIndexPath::indexPathForRowInSection(card, 0),
                                                          UICollectionViewScrollPositionCenteredHorizontally, false);
  };
  scrollTo(4);
  screen->navigationController()->pushViewControllerAnimated(make<UIViewController>(), false);
  clock.step(1);
  screen->navigationController()->popViewControllerAnimated(false);
  settle(clock);
  clock.step(1);
  expectInMiddle(4);
  auto turn = [&](UIInterfaceOrientation orientation) {
    UIApplication::sharedApplication()->rotateToInterfaceOrientation(orientation);
    clock.step(1);
    list->layoutIfNeeded();
  };
  for (auto orientation : {UIInterfaceOrientationLandscapeLeft, UIInterfaceOrientationPortrait}) {
    turn(orientation);
    expectInMiddle(4);
  }
  scrollTo(5);
  for (auto orientation : {UIInterfaceOrientationLandscapeLeft, UIInterfaceOrientationPortrait}) turn(orientation);
  expectInMiddle(5);  // in landscape, too few cards follow this one to center it
}

}  // namespace
