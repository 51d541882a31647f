// Tests the page of a film on both devices, opened from different lists.
#include <fstream>
#include <regex>
#include <sstream>

#include "app/Classes/Account/QVDLoginViewController.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Catalogue/WebViewController.h"
#include "app/Classes/Classes-iPhone/QVDiPhoneMovieViewController.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Films/QVDFilmPage.h"
#include "app/Classes/Films/QVDFilmView.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Mappings/QWMappingManager.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "framework/Classes/UI/Public/Controllers/QWWebBrowserViewController.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "tests/Finger.h"
#include "tests/WholeScreen.h"
#include "tests/app/Online.h"

namespace {

enum class Device { Phone, Tablet };

class FilmPages : public Online, public testing::WithParamInterface<Device> {
 protected:
  FilmPages() {
    DeviceProfile::current() = GetParam() == Device::Phone ? DeviceProfile::phone() : DeviceProfile::tablet();
    QWMappingManager::defaultManager()->loadContentOfFileNamed("QVDMappings");
    QWStyleManager::defaultManager()->loadContentOfFileNamed("QVDStyles");
    for (auto language : {"fr", "en"}) settings()->setMoviesLanguage(language);  // loads the bundle's texts
    window = make<UIWindow>(UIScreen::mainScreen()->bounds());
    window->setRootViewController(navigation);
    window->makeKeyAndVisible();
  }
  ~FilmPages() override {
    document()->removeAllObjectsForKey(QVDDownloadersKey);
    Weak<QVDFilmPage> released = page();
    window->setRootViewController(nullptr);
    navigation = nullptr;
    settle(clock);
    EXPECT_FALSE(released.get()) << "the page is still retained";
    QWMappingManager::defaultManager()->setTree(nullptr);
    QWStyleManager::defaultManager()->setTree(nullptr);
    DeviceProfile::current() = previousDevice_;
  }

  // Opens a film that only has the data of its JSON, without streams and captions. Calls `openFilm` twice like a double
  // tap, which must open a single page.
  void open(const char* slug, bool isFree = true) {
    auto film = make<QVDMovie>(dictionaryOf({{"slug", slug}, {"title", slug}, {"is_free", box(isFree)}}));
    auto list = navigation->topViewController();
    for (int taps = 0; taps < 2; ++taps) openFilm(film, list);
    EXPECT_EQ(navigation->viewControllers()->count(), 2u);
    settle(clock);
  }
  // Returns the page in the middle of the screen.
  Ref<QVDFilmPage> page() {
    auto bounds = window->bounds();
    for (auto v = window->hitTestWithEvent({bounds.size.width / 2, bounds.size.height / 2}, nullptr); v;
         v = v->superview())
      if (auto page = as<QVDFilmPage>(v)) return page;
    return {};
  }
  template <class V>
  Ref<V> part(const char* name) {
    return as<V>(viewWithName(page(), name));
  }
  // Returns the titles of the visible buttons, in the page's order.
  std::string offers() {
    std::string all;
    for (auto name : {"main", "trailer", "download", "keep"})
      if (auto button = part<UIButton>(name); !button->hidden())
        all += (all.empty() ? "" : ", ") + button->titleForState(UIControlStateNormal)->utf8();
    return all;
  }
  std::string note() {
    auto label = part<UILabel>("note");
    return label->hidden() ? "" : label->text()->utf8();
  }
  void tap(const Ref<UIView>& view) {
    ASSERT_TRUE(view);
    page()->scrollRectToVisibleAnimated(view->convertRectToView(view->bounds(), page()), false);
    auto size = view->bounds().size;
    Finger(clock).tap(view->convertPointToView({size.width / 2, size.height / 2}, nullptr));
    clock.step(1);
  }
  void tap(const char* button) { tap(part<UIButton>(button)); }
  static void setNetwork(NetworkStatus status) { NetworkReachability::setStatus(status); }
  // Lets time pass until the condition holds, because a failed request is repeated after a pause.
  bool comes(const std::function<bool()>& condition) {
    for (int pauses = 0; !condition(); ++pauses) {
      if (pauses == 10) return false;
      clock.step(6);
      settle(clock);
    }
    return true;
  }

  Ref<UINavigationController> navigation = make<UINavigationController>(make<UIViewController>());
  Ref<UIWindow> window;

 private:
  DeviceProfile previousDevice_ = DeviceProfile::current();
};

TEST_P(FilmPages, LoadDetailsBeforeTheyOfferAFilm) {
  setNetwork(NotReachable);
  open("moth-season");
  EXPECT_EQ(offers(), "Favourite");
  EXPECT_EQ(note(), "No Internet Connection");
  EXPECT_TRUE(catalogue.asked().empty()) << "each request would show an alert";
  catalogue.answerInstead(
      "films/", [](auto& exchange) { exchange.answer(503, ""); }, 2);  // one for the film, one for its related films
  setNetwork(ReachableViaWiFi);
  settle(clock);
  EXPECT_EQ(offers(), "Favourite");
  EXPECT_TRUE(comes([&] { return offers() == "Watch, Trailer, Download, Favourite"; })) << offers();
  EXPECT_EQ(note(), "");
  EXPECT_FALSE(part<UILabel>("story")->hidden());
  EXPECT_FALSE(part<UIView>("partner")->hidden());
}

TEST_P(FilmPages, RequestDetailsAgainAfterAFailure) {
  open("moth-season");
  catalogue.answerInstead("films/moth-season", [](auto& exchange) { exchange.answer(503, ""); });
  setNetwork(ReachableViaWWAN);
  settle(clock);
  auto requests = catalogue.asked("films/moth-season").size();
  EXPECT_TRUE(comes([&] { return catalogue.asked("films/moth-season").size() > requests; }));
  clock.step(100);
  settle(clock);
  EXPECT_EQ(catalogue.asked("films/moth-season").size(), requests + 1)
      << "the second request was answered, so no third one follows";
}

TEST_P(FilmPages, RequestDetailsAgainWhenTheApplicationBecomesActive) {
  open("moth-season");
  auto requests = catalogue.asked("films/moth-season").size();
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(kApplicationBecameActiveNotification, nullptr);
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("films/moth-season").size() > requests; }));
}

TEST_P(FilmPages, ChangeTheirLanguageDuringARequest) {
  Gate formerDetails, partner;
  open("night-porter-at-the-meridian");
  catalogue.answerInstead("films/night-porter", formerDetails.answer("{}"));
  auto requests = catalogue.asked("films/night-porter").size();
  setNetwork(ReachableViaWWAN);  // requests the details again
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("films/night-porter").size() > requests; }));
  catalogue.answerInstead("partners/", partner.answer("{}"));
  requests = catalogue.asked("partners/").size();
  settings()->setMoviesLanguage("fr");
  EXPECT_TRUE(clock.await([&] { return equal(page()->movie()->title(), String("Le veilleur du Méridien")); }));
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("partners/").size() > requests; }));
  navigation->popViewControllerAnimated(false);
  partner.open();  // the page is closed, so it mustn't be notified any more
  settle(clock);
}

TEST_P(FilmPages, WorkWithoutViewsThatTheStyleSheetMisspells) {
  std::stringstream styleSheet;
  styleSheet << std::ifstream("resources/QVDStyles.style").rdbuf();
  std::regex names(": \"(film|facts|note|main|partner|related)\"");
  Folder folder;
  auto file = folder.write("QVDStyles.style", std::regex_replace(styleSheet.str(), names, ": \"my $1\""));
  QWStyleManager::defaultManager()->loadContentOfFile(file);
  open("moth-season");
  EXPECT_FALSE(part<UILabel>("story")->hidden());
  EXPECT_TRUE(log.has("No UILabel named 'facts' was found in this QVDFilmPage"));
}

TEST_P(FilmPages, AddAFilmToTheFavourites) {
  open("moth-season");
  tap("keep");
  EXPECT_EQ(part<UIButton>("keep")->imageForState(UIControlStateNormal),
            UIImage::imageNamed("icon-favorites-selected"));
  EXPECT_EQ(document()->objectsForKey(QVDFavoritesKey)->count(), 1u);
  restart();
  EXPECT_EQ(document()->objectsForKey(QVDFavoritesKey)->count(), 1u);
  tap("keep");
  EXPECT_EQ(document()->objectsForKey(QVDFavoritesKey)->count(), 0u);
}

TEST_P(FilmPages, DownloadAFilmAndShowTheCopy) {
  Gate gate, details;
  catalogue.answerInstead("streams", gate.answer("a film", 200, "video/mp4"), 0);
  open("moth-season");
  catalogue.answerInstead("films/moth-season", details.answer("", 503));
  setNetwork(ReachableViaWWAN);  // requests the details again
  tap("download");
  details.open();
  clock.step(1);
  EXPECT_EQ(offers(), "Watch, Trailer, Cancel, Favourite");
  EXPECT_NE(note(), "");
  tap("download");
  EXPECT_EQ(document()->objectsForKey(QVDDownloadedKey)->count(), 0u);
  EXPECT_EQ(offers(), "Watch, Trailer, Download, Favourite");
  tap("download");
  gate.open();
  EXPECT_TRUE(clock.await([&] { return offers() == "Watch, Trailer, Remove, Favourite"; }));
  clock.step(2);
  EXPECT_EQ(note(), "48 hours left");
  auto copy = document()->downloadedMovie(page()->movie());
  clock.step(600);
  copy->setDownloadedDate(copy->downloadedDate()->dateByAddingTimeInterval(-48 * 3600));
  clock.step(2);
  EXPECT_EQ(offers(), "Watch, Trailer, Download, Favourite")
      << "the download has expired, but the film can still be streamed";
}

TEST_P(FilmPages, TreatADoubleClickAsOneClick) {
  Gate gate;
  catalogue.answerInstead("streams", gate.answer("a film", 200, "video/mp4"), 0);
  open("moth-season");
  Finger finger(clock);
  auto clickTwice = [&](const char* button) {
    finger.tap(Finger::middleOf(*part<UIButton>(button)));
    clock.step(0.2);
    finger.tapAgain();
    clock.step(1);
  };
  clickTwice("download");
  EXPECT_EQ(offers(), "Watch, Trailer, Cancel, Favourite");
  finger.tapAgain();
  clock.step(1);
  EXPECT_EQ(offers(), "Watch, Trailer, Download, Favourite") << "a tap after a pause applies to the new title";
  clickTwice("download");
  gate.open();
  EXPECT_TRUE(clock.await([&] { return offers() == "Watch, Trailer, Remove, Favourite"; }));
  clickTwice("download");
  EXPECT_EQ(offers(), "Watch, Trailer, Download, Favourite");
  clickTwice("keep");
  EXPECT_EQ(document()->objectsForKey(QVDFavoritesKey)->count(), 1u);
}

TEST_P(FilmPages, OfferAFilmThatWasRentedMeanwhile) {
  open("night-porter-at-the-meridian", false);
  EXPECT_EQ(offers(), "Rent, Trailer, Favourite");
  EXPECT_EQ(note(), "A rental lasts 48 hours.");
  WebDataSingleton::sharedInstance()->myRentals()->setObjectForKey(make<NSDictionary>(),
                                                                   "night-porter-at-the-meridian");
  auto requests = catalogue.asked("films/night-porter").size();
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDMyRentalsUpdateNotification, nullptr);
  EXPECT_EQ(offers(), "Watch, Trailer, Download, Favourite");
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("films/night-porter").size() > requests; }))
      << "its stream may be for members only";

  auto film = page()->movie();
  film->setDownloadedDate(NSDate::date());
  document()->addObjectsForKey(arrayOf(film), QVDDownloadedKey);
  clock.step(2);
  WebDataSingleton::eraseUserTokenAndRentals();
  EXPECT_EQ(offers(), "Watch, Trailer, Remove, Favourite") << "a downloaded film stays after a log-out";
}

TEST_P(FilmPages, DoNotSellAFilmTwice) {
  auto front = [&] {
    auto presented = as<UINavigationController>(navigation->presentedViewController());
    return presented ? presented->topViewController() : nullptr;
  };
  auto destination = [&] { return !front() ? offers() : is<WebViewController>(front()) ? "the shop" : "the log-in"; };
  for (auto [film, expected] : {std::pair("concrete-summer", "Watch"), {"night-porter-at-the-meridian", "the shop"}}) {
    open(film, false);
    tap("main");
    auto logIn = as<QVDLoginViewController>(front());
    ASSERT_TRUE(logIn);
    logIn->loginView()->emailTextField()->setText(Catalogue::member);
    logIn->loginView()->passwordTextField()->setText(Catalogue::password);
    logIn->connect(nullptr);
    EXPECT_TRUE(Online::comes([&] { return destination().starts_with(expected); })) << film;
    EXPECT_TRUE(catalogue.asked("mobile-entry").empty() || is<WebViewController>(front()))
        << "the shop isn't opened for a rented film";
    WebDataSingleton::eraseUserTokenAndRentals();
    navigation->dismissViewControllerAnimatedCompletion(false, nullptr);
    navigation->popViewControllerAnimated(false);
    settle(clock);
  }
}

// A related film opens its own page. A featured link opens a web page, whose links to the application lead back.
TEST_P(FilmPages, OpenRelatedFilmsAndFeaturedLinks) {
  open("moth-season");
  std::vector<Ref<QVDFilmView>> related;
  std::function<void(const Ref<UIView>&)> collect = [&](auto& view) {
    if (auto relatedFilm = as<QVDFilmView>(view); relatedFilm && relatedFilm->showsThumbnail())
      related.push_back(relatedFilm);
    for (auto& inner : view->subviews()) collect(as<UIView>(inner));
  };
  collect(page());
  ASSERT_GT(related.size(), 2u);
  auto relatedFilm = related[1]->movie();
  tap(related[1]);
  settle(clock);
  EXPECT_EQ(page()->movie(), relatedFilm);
  navigation->popViewControllerAnimated(true);
  settle(clock);
  EXPECT_EQ(page()->movie()->identifier()->utf8(), "moth-season");

  auto featuredLink = make<QVDMovie>();
  featuredLink->setType(QVDFeatureTypeHyperlink);
  featuredLink->setFeatureContentURL(NSURL::URLWithString(catalogue.address("works/letters-from-the-coast")));
  openFilm(featuredLink, navigation->topViewController());
  auto browser = as<QWWebBrowserViewController>(navigation->topViewController());
  ASSERT_TRUE(browser);
  clock.step(1);
  for (auto [link, leadsBack] : {std::pair("https://localhost/", false), {"zuvode://", true}}) {
    browser->webViewShouldStartLoadWithRequestNavigationType(
        browser->webView(), make<NSURLRequest>(NSURL::URLWithString(link)), UIWebViewNavigationTypeLinkClicked);
    EXPECT_EQ(navigation->topViewController() != browser, leadsBack) << link;
  }
}

// The list behind the pages may be loaded again, for example after hours in the background.
TEST_P(FilmPages, KeepTheirPositionInTheList) {
  catalogue.setLength(30);
  auto source = QVDWebService::sourceForMovies("documentary");
  fetchNextItems(source, 3);
  settle(clock);
  auto film = as<QVDMovie>(items(source)[1]);
  openFilm(film, navigation->topViewController(), [&] { return source; });
  settle(clock);
  EXPECT_EQ(page()->movie(), film);
  if (GetParam() == Device::Tablet) {
    auto turnPage = [&] {
      Finger(clock).drag({800, 300}, {200, 300}, 0.1);
      settle(clock);
      return page()->movie()->identifier()->utf8();
    };
    auto thirdFilm = as<QVDMovie>(items(source)[2])->identifier()->utf8();
    EXPECT_EQ(turnPage(), thirdFilm);
    auto fourthFilm = turnPage();
    EXPECT_NE(fourthFilm, thirdFilm) << "the list continues";
    beginListAnew(*document(), objectsKey(*source));
    settle(clock);
    EXPECT_EQ(page()->movie()->identifier()->utf8(), fourthFilm);
    page()->setContentOffset({0, 100});
    page()->setMovie(film);
    EXPECT_EQ(page()->contentOffset(), CGPoint()) << "each film is shown from its top";
  }
}

INSTANTIATE_TEST_SUITE_P(OnEachDevice, FilmPages, testing::Values(Device::Phone, Device::Tablet),
                         [](auto& device) { return device.param == Device::Phone ? "Phone" : "Tablet"; });

}  // namespace
