// Operates the tablet's tabs and lists by touches.
#include <random>

#include "app/Classes/Classes-iPad/QVDLibraryViewController.h"
#include "app/Classes/Classes-iPad/QVDThumbnailView.h"
#include "app/Classes/Films/QVDFilmView.h"
#include "app/Classes/QVDApplicationDelegate.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "platform/UIKit/Controls/UISlider.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "tests/app/Started.h"

namespace {

class Tablet : public Started {
 protected:
  Tablet() : Started(DeviceProfile::tablet(), QVDApplicationDelegate::theClass()) {}

  Ref<QVDThumbnailsViewController> list() {
    auto tabs = as<UITabBarController>(delegate->window()->rootViewController());
    return as<QVDThumbnailsViewController>(
        as<UINavigationController>(tabs->selectedViewController())->topViewController());
  }
  void openSettings() {
    finger.tap({1004, 22});
    clock.step(0.6);
  }
  // Returns the films on the visible page, in the order of their positions on the screen.
  std::string visibleFilms() {
    std::string all;
    auto size = list()->sizeOfSingleView();
    auto first = list()->currentPage() * int64_t(list()->gridSize().width * list()->gridSize().height);
    for (int i = 0; i < 12; ++i) {
      auto at = list()->positionOfSingleViewForModelAtIndex(first + i);
      auto hit = list()->view()->hitTestWithEvent({at.x + size.width / 2, at.y + 60}, nullptr);
      for (auto v = hit; v; v = v->superview())
        if (auto thumbnail = as<QVDThumbnailView>(v))
          if (auto film = as<QVDFilmView>(thumbnail->item())) all += film->movie()->identifier()->utf8() + " ";
    }
    return all;
  }
  void addFavourites(int films) {
    for (int i = 0; i < films; ++i) document()->addObjectsForKey(arrayOf(film(std::to_string(i))), QVDFavoritesKey);
  }
  CGPoint positionOf(int64_t index) {
    auto at = list()->positionOfSingleViewForModelAtIndex(index);
    auto size = list()->sizeOfSingleView();
    return list()->view()->convertPointToView({at.x + size.width / 2, at.y + 60}, nullptr);
  }
};

TEST_F(Tablet, LoadsOnlyVisibleLists) {
  EXPECT_EQ(catalogue.asked("api/v4").size(), 0u);
  EXPECT_EQ(catalogue.asked("banner").size(), 1u);
  tap("Children");
  settle(clock);
  EXPECT_EQ(timesBegun("kids_cartoon"), 1);
  tap("Featured");
  tap("Children");
  settle(clock);
  EXPECT_EQ(timesBegun("kids_cartoon"), 2) << "a list is loaded again after its tab was left";
  NetworkReachability::setStatus(NotReachable);
  tap("Dismiss");
  tap("Featured");
  tap("Children");
  EXPECT_NE(visibleFilms(), "") << "without a network, the known films stay";
}

TEST_F(Tablet, LoadsTheVisiblePictureFirst) {
  auto pictures = [&] { return catalogue.asked("1024x576").size(); };
  auto picture = UIImagePNGRepresentation(UIImage::imageNamed("icon-settings"))->string();
  tap("Children");
  settle(clock);
  auto countBefore = pictures();
  Gate gate;
  catalogue.answerInstead("paper-lanterns/1024x576", gate.answer(picture, 200, "image/png"));
  tap("Paper Lanterns");
  EXPECT_TRUE(sees("Trailer"));
  EXPECT_TRUE(clock.await([&] { return pictures() > countBefore; }));
  EXPECT_EQ(pictures(), countBefore + 1);
  gate.open();
  EXPECT_TRUE(clock.await([&] { return pictures() == countBefore + 2; })) << "the next film's picture follows";
}

TEST_F(Tablet, ShowsPicturesAgainWithoutDelay) {
  tap("Children");
  settle(clock);
  {
    Turn turn;
    UIApplication::sharedApplication()->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait);
  }
  for (int film : {0, 4}) {
    auto thumbnail = list()->singleViewForModelAtIndex(film);
    ASSERT_TRUE(thumbnail) << film;
    EXPECT_TRUE(as<QWImageView>(viewWithName(thumbnail, "still"))->image()) << film;
  }
}

TEST_F(Tablet, RequestsChannelsAndPartnersAgainAfterAFailure) {
  auto fails = [](auto& exchange) { exchange.answer(503, ""); };
  catalogue.answerInstead("api/v4/channels", fails);
  catalogue.answerInstead("api/v4/partners", fails);
  tap("Channels");
  settle(clock);
  EXPECT_FALSE(Finger::canReach("Drama"));
  clock.step(6);
  EXPECT_TRUE(sees("Drama"));
  settle(clock);
  EXPECT_FALSE(Finger::canReach("Paper Boat"));
  clock.step(12);
  tap("Paper Boat");
  settle(clock);
  EXPECT_EQ(timesBegun("partners/paper-boat/films"), 1);
  tap("Channels");  // the button in the bar
  EXPECT_TRUE(sees("Drama"));
  settle(clock);
  EXPECT_EQ(document()->objectsForKey("channels and partners")->count(), 12u);
}

TEST_F(Tablet, ShowsTwoLinesOfEachTextOfAChannel) {
  std::string words = "Documentaries of the far north and south";
  auto channel = R"({"data": [{"slug": "north", "title": ")" + words + R"(", "description": ")" + words + R"("}]})";
  catalogue.answerInstead("api/v4/channels",
                          [&](auto& exchange) { exchange.answer(200, channel, "Content-Type: application/json\r\n"); });
  tap("Channels");
  Ref<UIView> card;
  ASSERT_TRUE(clock.await([&] { return !!(card = list()->singleViewForModelAtIndex(0)); }));
  settle(clock);
  for (auto name : {"title", "about"}) {
    auto label = as<UILabel>(viewWithName(card, name));
    EXPECT_GE(label->bounds().size.height, 2 * label->font()->pointSize()) << name;
    auto bottom = CGRectGetMaxY(card->convertRectFromView(label->bounds(), label));
    EXPECT_LT(bottom + 8, card->bounds().size.height) << "the text touches the next channel";
  }
}

TEST_F(Tablet, WorksWithoutViewsThatTheStyleSheetLacks) {
  addFavourites(2);
  openEveryScreen({"Channels", "Children", "Favourites", "Featured"});
}

TEST_F(Tablet, OpensAFilmWhileTheListIsStillMoving) {
  tap("Children");
  settle(clock);
  tap("Paper Lanterns");
  finger.tap({30, 22});  // the back button
  clock.step(0.25);
  finger.tap({400, 150});
  clock.step(1);
  EXPECT_TRUE(Finger::canReach("Trailer")) << "a tap must work although the list was still moving";
}

TEST_F(Tablet, OpensNoFilmWhenTheFingerMoves) {
  tap("Children");
  settle(clock);
  auto at = positionOf(1);
  auto thumbnail = as<QVDThumbnailView>(Finger::frontViewAt(at));
  ASSERT_TRUE(thumbnail);
  for (double pause : {0.0, 0.2}) {
    finger.down(at);
    clock.step(pause);
    EXPECT_EQ(thumbnail->highlighted(), pause > 0);
    finger.move({at.x, at.y + 12});
    clock.step(0.2);
    EXPECT_FALSE(thumbnail->highlighted()) << pause;
    finger.move(at);
    finger.up();
    clock.step(1);
    EXPECT_FALSE(Finger::canReach("Trailer")) << pause;
  }
  finger.drag(at, {at.x + 4, at.y + 7});
  clock.step(1);
  EXPECT_TRUE(Finger::canReach("Trailer")) << "a small movement counts as a tap";
}

TEST_F(Tablet, ReturnsToTheFilmThatWasSeenLast) {
  auto navigation = as<UINavigationController>(tabs()->selectedViewController());
  auto featured = as<QVDGridTableViewController>(navigation->topViewController());
  finger.tap({500, 400});
  settle(clock);
  finger.drag({900, 200}, {300, 200}, 0.2);
  clock.step(1);
  finger.tap({30, 22});  // the back button
  clock.step(1);
  EXPECT_EQ(navigation->topViewController(), featured);
  EXPECT_EQ(featured->currentPage(), 1);
}

TEST_F(Tablet, IgnoresSpacesInASearch) {
  tap("Search");
  tap("A title, a director, a word");
  type("  ");
  EXPECT_EQ(catalogue.asked("api/v4/films").size(), 0u);
  type("moth");
  settle(clock);
  EXPECT_EQ(visibleFilms().substr(0, 12), "moth-season ");
  type("zzz");
  settle(clock);
  EXPECT_EQ(visibleFilms(), "") << "the former results are removed";
}

TEST_F(Tablet, TurnsToAnyPageWithASlider) {
  addFavourites(100);
  tap("Favourites");
  settle(clock);
  auto title = list()->navigationItem()->titleView();
  auto slider = as<UISlider>(title->viewWithTag(1));
  ASSERT_TRUE(slider);
  EXPECT_EQ(slider->frame(), CGRectMake(40, 0, 180, 36))
      << "the slider lies between the numbers of the first and last film";
  slider->setValue(7);
  slider->sendActionsForControlEvents(UIControlEventValueChanged);
  clock.step(1);
  EXPECT_EQ(list()->currentPage(), 7);
}

TEST_F(Tablet, KeepsAFilmOpenInAnyLanguage) {
  tap("Children");
  tap("Paper Lanterns");
  settle(clock);
  settings()->setMoviesLanguage("fr");
  EXPECT_TRUE(sees("Une location dure 48 heures."));
  NetworkReachability::setStatus(NotReachable);
  clock.step(1);
  NetworkReachability::setStatus(ReachableViaWiFi);
  settle(clock);
  EXPECT_TRUE(Finger::canReach("Bande-annonce"));
}

TEST_F(Tablet, TranslatesTheTitleOfAnOpenChannel) {
  tap("Channels");
  tap("Family");
  settle(clock);
  for (auto [language, title] : {std::pair{"fr", "Famille"}, std::pair{"en", "Family"}}) {
    settings()->setMoviesLanguage(language);
    EXPECT_TRUE(sees(title));
  }
}

TEST_F(Tablet, StoresDatesOnlyForTheListsOfItsTabs) {
  auto& defaults = *NSUserDefaults::standardUserDefaults();
  auto dates = [&] {
    std::string all;
    for (auto& entry : defaults.dictionaryRepresentation())
      if (auto key = as<NSString>(entry.key)->utf8(); key.starts_with("lastFeedSourceDateFor:"))
        all += key.substr(key.find(':') + 1) + " ";
    return all;
  };
  auto formerDates = dates();
  finger.tap({500, 400});  // opens the featured film
  settle(clock);
  EXPECT_TRUE(sees("Trailer"));
  EXPECT_EQ(dates(), formerDates);
  defaults.setObjectForKey(NSDate::date(), "lastFeedSourceDateFor:films of 0x5581");
  delegate->applicationDidFinishLaunchingWithOptions(UIApplication::sharedApplication(), nullptr);
  EXPECT_EQ(dates(), formerDates);
}

TEST_F(Tablet, ExplainsWhichListIsEmpty) {
  auto message = [&] { return as<UILabel>(viewWithName(list()->view(), "emptyMessage"))->text()->utf8(); };
  addFavourites(25);
  tap("Favourites");
  auto films = document()->objectsForKey(QVDFavoritesKey);
  while (films->count()) document()->removeObjectsForKey(arrayOf(films->firstObject()), QVDFavoritesKey);
  clock.step(1);
  EXPECT_EQ(message(), "No favourites yet");
  tap("Downloaded");
  EXPECT_EQ(message(), "Nothing downloaded");
}

TEST_F(Tablet, ShowsFilmsInTheirFinalPositionsAtOnce) {
  addFavourites(5);
  finger.tapText("Favourites");
  EXPECT_EQ(visibleFilms(), "0 1 2 3 4 ");
  tap("Featured");
  UIApplication::sharedApplication()->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait);
  clock.step(1);
  finger.tapText("Favourites");
  EXPECT_EQ(visibleFilms(), "0 1 2 3 4 ") << "the device was turned meanwhile";
}

TEST_F(Tablet, ShowsAndStoresTheSameOrderAfterAnyMoves) {
  addFavourites(15);
  tap("Favourites");
  finger.tap(positionOf(0));
  settle(clock);
  tap("Favourites");  // returns from the film's page
  tap("Edit");
  std::mt19937 random(7);
  for (int i = 0; i < 30; ++i) {
    auto count = int(document()->objectsForKey(QVDFavoritesKey)->count());
    auto randomIndex = [&] { return int64_t(random() % size_t(std::min(count, 12))); };
    finger.down(positionOf(randomIndex()));
    clock.step(0.4);
    for (int moves = 0; moves < 3; ++moves) {
      auto seconds = 0.1 + 0.1 * double(random() % 4);
      finger.glide(positionOf(randomIndex()), seconds);
    }
    finger.up();
    if (random() % 2) clock.step(0.1 * double(random() % 5));
    if (i % 6 == 5) {
      clock.step(0.2);  // until the film is back in its position
      auto at = positionOf(randomIndex());
      finger.down({at.x - 85, at.y - 45});
      finger.up(i % 12 == 5 ? 0.02 : 0.5);  // some people press a button longer than others
    }
  }
  clock.step(2);
  auto films = document()->objectsForKey(QVDFavoritesKey);
  EXPECT_EQ(films->count(), 10u);
  std::string expected;
  for (auto& film : films) expected += as<QVDMovie>(film)->identifier()->utf8() + " ";
  EXPECT_EQ(visibleFilms(), expected);
  restart();
  EXPECT_EQ(titles(QVDFavoritesKey), expected) << "the order is stored";
}

TEST_F(Tablet, RemovesOneFilmByTwoQuickTaps) {
  addFavourites(5);
  tap("Favourites");
  tap("Edit");
  auto at = positionOf(1);
  for (int i = 0; i < 2; ++i) {
    finger.tap({at.x - 85, at.y - 45});
    clock.step(0.3);
  }
  EXPECT_EQ(titles(QVDFavoritesKey), "0 2 3 4 ");
  clock.step(0.1);
  finger.tapAgain();
  EXPECT_EQ(titles(QVDFavoritesKey), "0 3 4 ");
}

TEST_F(Tablet, ShowsTheNumberOfFilms) {
  addFavourites(100);
  tap("Favourites");
  EXPECT_TRUE(sees("100"));
  document()->removeObjectsForKey(arrayOf(film("50")), QVDFavoritesKey);
  clock.step(1);
  EXPECT_TRUE(Finger::canReach("99"));
}

TEST_F(Tablet, ShowsEachFilmOnceWhenAPageTurnsAfterADrag) {
  addFavourites(13);
  tap("Favourites");
  tap("Edit");
  for (int film = 0; film < 4; ++film) {
    finger.down(positionOf(film));
    clock.step(0.4);
    finger.up();
    finger.drag({900, 400}, {500, 400}, 0.05);
    clock.step(1);
    EXPECT_EQ(visibleFilms(), "12 ") << film;
    finger.drag({500, 400}, {900, 400}, 0.05);
    clock.step(1);
  }
}

TEST_F(Tablet, DragsNoOtherFilmThanTheOneUnderTheFinger) {
  addFavourites(30);
  tap("Favourites");
  tap("Edit");
  auto films = titles(QVDFavoritesKey);
  auto dragAfterPageTurn = [&](double pause) {
    finger.drag({800, 300}, {400, 300}, 0.15);
    clock.step(pause);
    finger.down({250, 160});
    clock.step(0.6);
    finger.glide({650, 160}, 0.5);
    finger.up();
    clock.step(1);
  };
  dragAfterPageTurn(0.05);
  EXPECT_EQ(titles(QVDFavoritesKey), films) << "the finger has stopped the page halfway, on a film of the first one";
  dragAfterPageTurn(0.3);
  EXPECT_NE(titles(QVDFavoritesKey), films);
}

TEST_F(Tablet, IgnoresASecondFingerDuringADrag) {
  addFavourites(12);
  tap("Favourites");
  tap("Edit");
  Finger palm(clock, 1);
  finger.down(positionOf(0));
  clock.step(0.4);
  palm.down(positionOf(11));
  finger.glide(positionOf(1), 0.3);
  finger.up();
  clock.step(1);
  EXPECT_EQ(visibleFilms().substr(0, 6), "1 0 2 ");
  palm.up();
}

TEST_F(Tablet, TurnsPagesDuringADrag) {
  addFavourites(20);
  tap("Favourites");
  auto application = UIApplication::sharedApplication();
  application->rotateToInterfaceOrientation(UIInterfaceOrientationPortrait);
  clock.step(1);
  EXPECT_EQ(list()->gridSize(), (CGSize{3, 4})) << "in portrait, a page has three columns";
  application->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  clock.step(1);
  tap("Edit");
  tap("Children");
  tap("Favourites");
  tap("Edit");  // editing ended when the tab was left
  finger.tap(positionOf(1));
  clock.step(1);
  ASSERT_TRUE(list()) << "films don't open in editing mode";
  finger.down(positionOf(1));
  clock.step(0.4);
  for (auto orientation : {UIInterfaceOrientationPortrait, UIInterfaceOrientationLandscapeLeft}) {
    application->rotateToInterfaceOrientation(orientation);
    clock.step(1);
    EXPECT_EQ(visibleFilms().substr(0, 4), "0 2 ") << "a dragged film isn't shown in the grid";
  }
  finger.glide({1015, 300}, 0.3);
  clock.step(1.5);
  EXPECT_EQ(list()->currentPage(), 1);
  finger.glide({300, 150}, 0.3);
  finger.up();
  clock.step(1);
  EXPECT_EQ(visibleFilms().substr(0, 9), "13 1 14 1");
  finger.down(positionOf(12));
  clock.step(0.4);
  document()->removeAllObjectsForKey(QVDFavoritesKey);
  finger.glide({300, 150}, 0.3);
  finger.up();
  EXPECT_EQ(titles(QVDFavoritesKey), "") << "dropping a removed film doesn't add it again";
}

// The evening of a new viewer, who finds a film, watches it, adds it to the favourites, downloads it and watches it
// again without a network. Then the viewer logs in, rents another film and finds it among the rentals, changes to
// French and logs out.
TEST_F(Tablet, SupportsACompleteEvening) {
  auto browser = Browser::running();
  findWatchAndKeepAFilm();
  EXPECT_EQ(numberOn("Favourites"), "1");
  tap("Downloaded");
  EXPECT_TRUE(sees("48 hours left"));
  EXPECT_EQ(numberOn("Downloaded"), "");
  NetworkReachability::setStatus(NotReachable);
  tap("Dismiss");
  tap("Moth Season");
  tap("Watch");
  EXPECT_TRUE(plays());
  tap("Done");
  NetworkReachability::setStatus(ReachableViaWiFi);

  tap("Featured");
  openSettings();
  logIn();
  tap("Search");
  for (int i = 0; i < 2; ++i) finger.tap({434, 72});  // taps the field, and then its clear button
  type("night porter");
  tap("Night Porter at the Meridian");
  tap("Rent");
  ASSERT_TRUE(clock.await([&] { return page() && !page()->loading(); }));
  page()->stringByEvaluatingJavaScriptFromString("document.forms[0].submit()");
  EXPECT_TRUE(clock.await([&] { return numberOn("Rentals") == "4"; }));
  EXPECT_TRUE(sees("Watch"));
  tap("Rentals");
  tap("Night Porter at the Meridian");
  EXPECT_TRUE(sees("Watch"));
  clock.step(5);

  tap("Featured");
  openSettings();
  tap("Language of films");
  tap("French");
  auto favourite = as<QVDMovie>(document()->objectsForKey(QVDFavoritesKey)->firstObject());
  EXPECT_TRUE(clock.await([&] { return favourite->title()->isEqualToString("La saison des phalènes"); }));
  clock.step(1);
  settle(clock);
  tap("Se déconnecter" + std::string(20, ' ') + Catalogue::member);
  tap("Déconnexion");
  EXPECT_EQ(numberOn("Locations"), "");
  tap("Locations");
  EXPECT_TRUE(sees("Mot de passe")) << "only members rent films";
}

}  // namespace
