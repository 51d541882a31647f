// Operates the phone's tabs and lists by touches.
#include "app/Classes/Classes-iPhone/QVDiPhoneAppDelegate.h"
#include "app/Classes/Framework/QVDObjectTableViewController.h"
#include "app/Classes/Library/QVDMovieDownloader.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "tests/app/Started.h"

namespace {

class Phone : public Started {
 protected:
  Phone() : Started(DeviceProfile::phone(), QVDiPhoneAppDelegate::theClass()) {}
};

TEST_F(Phone, ListsPartnersAsSoonAsTheyCanBeFetched) {
  catalogue.answerInstead(
      "partners", [](auto& exchange) { exchange.answer(503, ""); }, 2);
  tap("Channels");
  EXPECT_TRUE(sees("Drama"));
  settle(clock);
  clock.step(6);
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("partners").size() > 1; }))
      << "the request is repeated without the viewer";
  settle(clock);
  NetworkReachability::setStatus(NotReachable);
  clock.step(1);
  NetworkReachability::setStatus(ReachableViaWiFi);
  settle(clock);
  EXPECT_TRUE(comes([&] {  // the partners may still be loading
    finger.drag({180, 550}, {180, 100}, 0.3);
    clock.step(2);
    return Finger::canReach("North Light");
  }));
  tap("North Light");
  settle(clock);
  auto requests = [&] { return catalogue.asked("partners/north-light/films").size(); };
  EXPECT_EQ(requests(), 1u);
  clock.step(3 * 3600);
  delegate->applicationDidBecomeActive(UIApplication::sharedApplication());
  settle(clock);
  EXPECT_EQ(requests(), 2u) << "the films are requested again after three hours";
}

TEST_F(Phone, WorksWithoutViewsThatTheStyleSheetLacks) { openEveryScreen({"Channels", "My films", "Featured"}); }

TEST_F(Phone, IgnoresSpacesInASearch) {
  tap("Search");
  tap("A title, a director, a word");
  type("  ");
  EXPECT_EQ(timesBegun("api/v4/films"), 0);
  type("moth");
  EXPECT_TRUE(sees("Moth Season"));
  EXPECT_EQ(timesBegun("api/v4/films"), 1);
  type(" ");
  settle(clock);
  EXPECT_EQ(timesBegun("api/v4/films"), 1) << "the same words";
  EXPECT_EQ(lastQuery("api/v4/films")["q"], "moth");
  settings()->setMoviesLanguage("fr");
  EXPECT_TRUE(comes([&] {  // the server may read the cancelled request in English after this one
    auto searches = catalogue.asked("api/v4/films");
    return std::any_of(searches.begin(), searches.end(),
                       [](auto& search) { return parametersOf(search.query)["locale"] == "fr"; });
  }));
  settle(clock);
  auto message = [&] { return bool(viewWithName(tabs()->view(), "emptyMessage")); };
  type("s and no film");
  settle(clock);
  EXPECT_TRUE(message());
  finger.tap({330, 22});  // the field's clear button
  clock.step(1);
  EXPECT_FALSE(message()) << "the search is over";
}

TEST_F(Phone, ShowsTheCompleteLogInInLandscape) {
  tap("Settings");
  tap("Log in");
  UIApplication::sharedApplication()->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeRight);
  clock.step(1);
  auto lowestView = viewWithName(tabs()->presentedViewController()->view(), "registrationLink");
  EXPECT_LE(CGRectGetMaxY(lowestView->convertRectToView(lowestView->bounds(), nullptr)), 375);
}

TEST_F(Phone, KeepsTheOrderOfTheViewersFilms) {
  auto filmWithTitle = [](const char* name) {
    auto film = Viewer::film(name);
    film->setTitle(name);
    return arrayOf(film);
  };
  for (auto name : {"one", "two", "three"}) document()->addObjectsForKey(filmWithTitle(name), QVDFavoritesKey);
  document()->addObjectsForKey(filmWithTitle("four"), QVDDownloadedKey);
  auto one = filmWithTitle("one");
  auto downloader = QVDMovieDownloader::downloaderWithMovie(as<QVDMovie>(one->firstObject()));
  document()->addObjectsForKey(arrayOf(downloader), QVDDownloadersKey);
  EXPECT_EQ(numberOn("My films"), "3") << "a film that is both a favourite and downloaded counts once";
  document()->removeAllObjectsForKey(QVDDownloadersKey);
  tap("My films");
  finger.drag({300, 215}, {150, 215}, 0.2);  // swipes the second film
  tap("Delete");
  EXPECT_EQ(titles(QVDFavoritesKey), "one three ");
  EXPECT_EQ(numberOn("My films"), "2");
  tap("Edit");
  finger.down({350, 115});
  clock.step(0.6);
  finger.glide({350, 230}, 0.4);
  finger.up();
  clock.step(1);
  EXPECT_EQ(titles(QVDFavoritesKey), "three one ");
  auto stored = make<QVDDocument>()->objectsForKey(QVDFavoritesKey);
  EXPECT_TRUE(film("three")->isEqual(stored->firstObject())) << "the new order is stored at once";
  finger.tap({230, 22});  // shows the downloaded films
  EXPECT_TRUE(sees("four"));
  tap("Done");
  document()->removeAllObjectsForKey(QVDDownloadedKey);
  clock.step(1);
  auto screen = as<QVDObjectTableViewController>(
      as<UINavigationController>(tabs()->selectedViewController())->topViewController());
  EXPECT_FALSE(screen->editButton()->enabled()) << "there is nothing to edit";
}

TEST_F(Phone, ShowsAllButtonsOfAFilmInLandscape) {
  tap("Search");
  tap("A title, a director, a word");
  type("moth");
  tap("Moth Season");
  EXPECT_TRUE(sees("Watch"));
  auto frameOf = [&](const char* name) { return viewWithName(tabs()->view(), name)->frame(); };
  EXPECT_GT(frameOf("download").origin.y, frameOf("main").origin.y) << "the buttons take two rows in portrait";
  UIApplication::sharedApplication()->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  clock.step(1);
  for (auto button : {"Watch", "Trailer", "Download", "Favourite"}) EXPECT_TRUE(Finger::canReach(button)) << button;
}

// The catalogue fails to describe three films at first, each in another way, and has removed the last one.
TEST_F(Phone, TranslatesTheViewersFilmsDespiteFailures) {
  for (auto name : {"moth-season", "paper-lanterns", "the-last-ferry", "removed"})
    document()->addObjectsForKey(arrayOf(film(name)), QVDFavoritesKey);
  auto fail = [&](const char* name, int status, const char* text) {
    auto answer = [=](auto& exchange) { exchange.answer(status, text, "Content-Type: application/json\r\n"); };
    catalogue.answerInstead(format("films/%s", name)->utf8(), answer, 2);
  };
  fail("moth-season", 503, "");
  fail("paper-lanterns", 200, R"({"status":-1,"message":"busy"})");
  catalogue.answerInstead(
      "films/the-last-ferry", [](auto& exchange) { exchange.reset(); }, 2);
  settings()->setMoviesLanguage("fr");
  EXPECT_TRUE(comes([&] { return document()->moviesInOtherLanguages()->count() == 1; }));
  for (int i = 0; i < 10; ++i) {
    clock.step(100);
    settle(clock);
  }
  auto requests = [&] { return catalogue.asked("films/removed").size(); };
  auto attempts = requests();
  EXPECT_LT(attempts, 10u) << "a removed film isn't requested for ever";
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(UIApplicationWillEnterForegroundNotification,
                                                                    nullptr);
  settle(clock);
  EXPECT_GT(requests(), attempts) << "the film may be back";
}

TEST_F(Phone, ChangesItsLanguageOnAllScreens) {
  auto scrollDown = [&] {
    for (int i = 0; i < 4; ++i) finger.drag({180, 550}, {180, 100}, 0.3), clock.step(2);
  };
  tap("My films");
  tap("Channels");
  EXPECT_TRUE(sees("Drama"));
  settle(clock);
  scrollDown();
  EXPECT_TRUE(sees("Partners"));
  for (int i = 0; i < 4; ++i) finger.drag({180, 100}, {180, 550}, 0.3), clock.step(2);
  tap("Comedy");
  tap("Night Porter at the Meridian");
  tap("Settings");
  tap("Language of films");
  tap("French");
  EXPECT_TRUE(sees("Français") && sees("Anglais") && sees("Langue des films"));

  tap("Chaînes");
  EXPECT_TRUE(sees("Le veilleur du Méridien"));
  tap("Comédie");  // the back button
  tap("Chaînes");
  scrollDown();
  EXPECT_TRUE(sees("Partenaires"));
  tap("Mes films");
  auto message =
      as<UILabel>(viewWithName(as<UIViewController>(tabs()->selectedViewController())->view(), "emptyMessage"));
  ASSERT_TRUE(message);
  EXPECT_EQ(message->bounds().size, message->sizeThatFits({280, 0})) << message->text()->utf8();
  tap("Réglages");
  tap("Anglais");
  EXPECT_TRUE(sees("French") && sees("English"));
}

// The evening of a new viewer, who finds a film, watches it, adds it to the favourites, downloads it and watches it
// again without a network. Then the viewer logs in, rents another film, watches it from the rentals, changes to French
// and logs out.
TEST_F(Phone, SupportsACompleteEvening) {
  auto browser = Browser::running();
  findWatchAndKeepAFilm();
  tap("My films");
  EXPECT_TRUE(sees("48 hours left"));
  NetworkReachability::setStatus(NotReachable);
  clock.step(1);
  tap("Moth Season");
  tap("Watch");
  EXPECT_TRUE(plays());
  tap("Done");
  NetworkReachability::setStatus(ReachableViaWiFi);

  tap("Settings");
  logIn();

  tap("Channels");
  tap("Comedy");
  tap("Night Porter at the Meridian");
  tap("Rent");
  auto run = [&](const char* script) { return page()->stringByEvaluatingJavaScriptFromString(script); };
  ASSERT_TRUE(clock.await([&] { return page() && equal(run("String(document.forms.length)"), String("1")); }));
  run("document.forms[0].submit()");
  EXPECT_TRUE(clock.await([&] { return numberOn("Rentals") == "4"; }));
  clock.step(1);
  tap("Rentals");
  tap("Night Porter at the Meridian");
  settle(clock);
  tap("Watch");
  EXPECT_TRUE(plays());
  tap("Done");

  tap("Settings");
  tap("Language of films");
  tap("French");
  tap("À la une");
  EXPECT_TRUE(sees("La gardienne du neuvième phare"));
  tap("Chaînes");
  tap("Chaînes");
  EXPECT_TRUE(sees("Comédie")) << "a second tap on a tab returns to its first screen";
  tap("Locations");
  tap("Locations");
  EXPECT_TRUE(sees("Le veilleur du Méridien"));
  tap("Réglages");
  tap("Réglages");
  tap("Se déconnecter                    ada@example.org");
  tap("Déconnexion");
  EXPECT_EQ(numberOn("Locations"), "");
  EXPECT_TRUE(sees("Se connecter"));
}

}  // namespace
