// Tests the pages of films on both devices, opened from different lists and cards.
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
    Weak<QVDFilmPage> left = page();
    window->setRootViewController(nullptr);
    navigation = nullptr;
    settle(clock);
    EXPECT_FALSE(left.get()) << "somebody keeps the page";
    QWMappingManager::defaultManager()->setTree(nullptr);
    QWStyleManager::defaultManager()->setTree(nullptr);
    DeviceProfile::current() = former_;
  }

  // Opens a film that only has the data of its JSON, without streams and captions. A double tap must open a single
  // page.
  void open(const char* slug, bool isFree = true) {
    auto film = make<QVDMovie>(dictionaryOf({{"slug", slug}, {"title", slug}, {"is_free", box(isFree)}}));
    auto list = navigation->topViewController();
    for (int taps = 0; taps < 2; ++taps) openFilm(film, list);
    EXPECT_EQ(navigation->viewControllers()->count(), 2u);
    settle(clock);
  }
  // Returns the page in the middle of the screen.
  Ref<QVDFilmPage> page() {
    auto room = window->bounds();
    for (auto v = window->hitTestWithEvent({room.size.width / 2, room.size.height / 2}, nullptr); v; v = v->superview())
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
  // Waits for the consequence of a failure, however late the failure is reported.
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
  DeviceProfile former_ = DeviceProfile::current();
};

TEST_P(FilmPages, CompleteAFilmBeforeTheyOfferIt) {
  setNetwork(NotReachable);
  open("moth-season");
  EXPECT_EQ(offers(), "Favourite");
  EXPECT_EQ(note(), "No Internet Connection");
  EXPECT_TRUE(catalogue.asked().empty()) << "each request would bring up a message";
  catalogue.answerInstead(
      "films/", [](auto& exchange) { exchange.answer(503, ""); }, 2);  // also for related films
  setNetwork(ReachableViaWiFi);
  settle(clock);
  EXPECT_EQ(offers(), "Favourite");
  EXPECT_TRUE(comes([&] { return offers() == "Watch, Trailer, Download, Favourite"; })) << offers();
  EXPECT_EQ(note(), "");
  EXPECT_FALSE(part<UILabel>("story")->hidden());
  EXPECT_FALSE(part<UIView>("partner")->hidden());
}

TEST_P(FilmPages, AskAgainForAFilmWhenOthersLikeItHaveCome) {
  open("moth-season");
  catalogue.answerInstead("films/moth-season", [](auto& exchange) { exchange.answer(503, ""); });
  setNetwork(ReachableViaWWAN);
  settle(clock);
  auto asked = catalogue.asked("films/moth-season").size();
  EXPECT_TRUE(comes([&] { return catalogue.asked("films/moth-season").size() > asked; }));
  clock.step(100);
  settle(clock);
  EXPECT_EQ(catalogue.asked("films/moth-season").size(), asked + 1) << "which was answered";
}

TEST_P(FilmPages, AskAnewWhenTheApplicationComesBack) {
  open("moth-season");
  auto asked = catalogue.asked("films/moth-season").size();
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(kApplicationBecameActiveNotification, nullptr);
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("films/moth-season").size() > asked; }));
}

TEST_P(FilmPages, ChangeTheirLanguageWhileAnAnswerIsOnItsWay) {
  Gate former, partner;
  open("night-porter-at-the-meridian");
  catalogue.answerInstead("films/night-porter", former.answer("{}"));
  auto asked = catalogue.asked("films/night-porter").size();
  setNetwork(ReachableViaWWAN);  // this requests the details again
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("films/night-porter").size() > asked; }));
  catalogue.answerInstead("partners/", partner.answer("{}"));
  asked = catalogue.asked("partners/").size();
  settings()->setMoviesLanguage("fr");
  EXPECT_TRUE(clock.await([&] { return equal(page()->movie()->title(), String("Le veilleur du Méridien")); }));
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("partners/").size() > asked; }));
  navigation->popViewControllerAnimated(false);
  partner.open();  // the page is closed and isn't notified any more
  settle(clock);
}

TEST_P(FilmPages, GoWithoutWhatTheirSheetMisspells) {
  std::stringstream sheet;
  sheet << std::ifstream("resources/QVDStyles.style").rdbuf();
  std::regex names(": \"(film|facts|note|main|partner|related)\"");
  Folder folder;
  auto file = folder.write("QVDStyles.style", std::regex_replace(sheet.str(), names, ": \"my $1\""));
  QWStyleManager::defaultManager()->loadContentOfFile(file);
  open("moth-season");
  EXPECT_FALSE(part<UILabel>("story")->hidden());
  EXPECT_TRUE(log.has("No UILabel named 'facts' was found in this QVDFilmPage"));
}

TEST_P(FilmPages, KeepAFilm) {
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
  setNetwork(ReachableViaWWAN);  // this requests them again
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
  EXPECT_EQ(offers(), "Watch, Trailer, Download, Favourite") << "it has expired, and can still be watched";
}

TEST_P(FilmPages, TakeADoubleClickForOne) {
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
  EXPECT_EQ(offers(), "Watch, Trailer, Download, Favourite") << "whoever has seen what it says now means that";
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
  auto asked = catalogue.asked("films/night-porter").size();
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(QVDMyRentalsUpdateNotification, nullptr);
  EXPECT_EQ(offers(), "Watch, Trailer, Download, Favourite");
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("films/night-porter").size() > asked; }))
      << "its stream may be for members only";

  auto film = page()->movie();
  film->setDownloadedDate(NSDate::date());
  document()->addObjectsForKey(arrayOf(film), QVDDownloadedKey);
  clock.step(2);
  WebDataSingleton::eraseUserTokenAndRentals();
  EXPECT_EQ(offers(), "Watch, Trailer, Remove, Favourite") << "what is on the device stays after a log-out";
}

TEST_P(FilmPages, SellNoFilmASecondTime) {
  auto front = [&] {
    auto presented = as<UINavigationController>(navigation->presentedViewController());
    return presented ? presented->topViewController() : nullptr;
  };
  auto leadsTo = [&] { return !front() ? offers() : is<WebViewController>(front()) ? "the shop" : "the log-in"; };
  for (auto [film, next] : {std::pair("concrete-summer", "Watch"), {"night-porter-at-the-meridian", "the shop"}}) {
    open(film, false);
    tap("main");
    auto logIn = as<QVDLoginViewController>(front());
    ASSERT_TRUE(logIn);
    logIn->loginView()->emailTextField()->setText(Catalogue::member);
    logIn->loginView()->passwordTextField()->setText(Catalogue::password);
    logIn->connect(nullptr);
    EXPECT_TRUE(Online::comes([&] { return leadsTo().starts_with(next); })) << film;
    EXPECT_TRUE(catalogue.asked("mobile-entry").empty() || is<WebViewController>(front()))
        << "nobody need see the shop";
    WebDataSingleton::eraseUserTokenAndRentals();
    navigation->dismissViewControllerAnimatedCompletion(false, nullptr);
    navigation->popViewControllerAnimated(false);
    settle(clock);
  }
}

// Opens related films, and other featured films.
TEST_P(FilmPages, LeadToOthers) {
  open("moth-season");
  std::vector<Ref<QVDFilmView>> related;
  std::function<void(const Ref<UIView>&)> collect = [&](auto& view) {
    if (auto film = as<QVDFilmView>(view); film && film->showsThumbnail()) related.push_back(film);
    for (auto& inner : view->subviews()) collect(as<UIView>(inner));
  };
  collect(page());
  ASSERT_GT(related.size(), 2u);
  auto film = related[1]->movie();
  tap(related[1]);
  settle(clock);
  EXPECT_EQ(page()->movie(), film);
  navigation->popViewControllerAnimated(true);
  settle(clock);
  EXPECT_EQ(page()->movie()->identifier()->utf8(), "moth-season");

  auto work = make<QVDMovie>();
  work->setType(QVDFeatureTypeHyperlink);
  work->setFeatureContentURL(NSURL::URLWithString(catalogue.address("works/letters-from-the-coast")));
  openFilm(work, navigation->topViewController());
  auto site = as<QWWebBrowserViewController>(navigation->topViewController());
  ASSERT_TRUE(site);
  clock.step(1);
  for (auto [link, leadsBack] : {std::pair("https://localhost/", false), {"zuvode://", true}}) {
    site->webViewShouldStartLoadWithRequestNavigationType(
        site->webView(), make<NSURLRequest>(NSURL::URLWithString(link)), UIWebViewNavigationTypeLinkClicked);
    EXPECT_EQ(navigation->topViewController() != site, leadsBack) << link;
  }
}

// The list below the pages may be loaded again, as after hours in the background.
TEST_P(FilmPages, StayWhereTheyAreInTheirList) {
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
    auto third = as<QVDMovie>(items(source)[2])->identifier()->utf8();
    EXPECT_EQ(turnPage(), third);
    auto fourth = turnPage();
    EXPECT_NE(fourth, third) << "the list goes on";
    beginListAnew(*document(), objectsKey(*source));
    settle(clock);
    EXPECT_EQ(page()->movie()->identifier()->utf8(), fourth);
    page()->setContentOffset({0, 100});
    page()->setMovie(film);
    EXPECT_EQ(page()->contentOffset(), CGPoint()) << "each film begins at its top";
  }
}

INSTANTIATE_TEST_SUITE_P(OnEachDevice, FilmPages, testing::Values(Device::Phone, Device::Tablet),
                         [](auto& device) { return device.param == Device::Phone ? "Phone" : "Tablet"; });

}  // namespace
