#include <random>

#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Framework/QVDObjectTableViewController.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Library/QVDWebService+QVDRequest.h"
#include "app/Classes/Library/QVDWebService.h"
#include "app/Classes/Records/MovieCaption.h"
#include "app/Classes/Records/QVDChannel.h"
#include "app/Classes/Records/QVDPartner.h"
#include "framework/Classes/Mappings/QWMappingContext.h"
#include "framework/Classes/Mappings/QWMappingManager.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/Web/WebTransfer.h"
#include "platform/Graphics/UIImage.h"
#include "tests/HTTP2.h"
#include "tests/app/Online.h"

namespace {

class CatalogueFeeds : public Online {
 protected:
  CatalogueFeeds() { QWMappingManager::defaultManager()->loadContentOfFileNamed("QVDMappings"); }
  ~CatalogueFeeds() override { QWMappingManager::defaultManager()->setTree(nullptr); }

  // Fetches the next page and waits until the document contains it.
  void fetch(const Ref<QWFeedSource>& source, uint64_t count) {
    EXPECT_TRUE(fetchNextItems(source, count));
    EXPECT_TRUE(clock.await([&] { return !source->isFetching(); }));
    clock.step();
  }
  std::string pageOf(const char* path) { return lastQuery(path)["page"]; }
  static Ref<NSMutableArray> list(const char* key) { return document()->objectsForKey(key); }
  std::string partners() {
    std::string names;
    bool isDone = false;
    WebDataSingleton::getPartnersWithCompletion(
        [&](auto& answer) {
          for (auto& each : recordsFrom<QVDPartner>(valueAt(answer, {"data"})))
            names += as<QVDPartner>(each)->slug()->utf8() + " ";
          isDone = true;
        },
        [&](auto&) { names = "failure", isDone = true; });
    EXPECT_TRUE(clock.await([&] { return isDone; }));
    return names;
  }
  // Returns the number of captions.
  std::string fetchCaptions(const Ref<NSURL>& url) {
    std::string result;
    QVDWebService::fetchMovieCaptionsForFilmWithURLCompletionBlock(url, [&](auto& captions, auto& error) {
      result = captions ? std::to_string(captions->samples()->count()) : error ? "error" : "nothing";
    });
    EXPECT_TRUE(clock.await([&] { return !result.empty(); }));
    return result;
  }
  static Object transformed(const char* operation, const Object& value) {
    return send(QVDWebService::theClass(), operation, {value});
  }
};

TEST_F(CatalogueFeeds, UseTheAddressesOfTheirVersion) {
  auto site = "https://www." + catalogue.host() + "/";
  auto key = std::string("api_key=") + Catalogue::apiKey;
  const struct {
    const char *apps, *actions, *param;
    Dictionary parameters;
    int version;
    std::string address;
  } cases[] = {
      {"channel", "all", "en", dictionaryOf({{"a", "1"}}), 0, "api/v2/json/channel/all/en?" + key + "&a=1"},
      {"banner", "fr", nullptr, nullptr, 1, "banner/fr?" + key + "&version=3&accept=application%2Fjson"},
      {"channels", "content", "drama", nullptr, 3,
       "api/v4/channels/drama/films?" + key + "&per_page=200&page=1&locale=en"},
      {"channels", "content", "drama", dictionaryOf({{"page", "3"}}), 3,
       "api/v4/channels/drama/films?" + key + "&per_page=200&page=3&locale=en"},
      {"partners", "content", "paper-boat", nullptr, 3,
       "api/v4/partners/paper-boat/films?" + key + "&locale=en&per_page=200&page=1"},
      {"partners", "content", "atelier-neuf", nullptr, 3,
       "api/v4/partners/atelier-neuf/films?" + key + "&locale=fr&per_page=200&page=1"},
      {"films", "related-films", "a/b ?", nullptr, 3,
       "api/v4/films/a%2Fb%20%3F/related-films?" + key + "&locale=en&per_page=200&page=1"},
      {"films", "x", "x", nullptr, 3, "api/v4/films/x?" + key + "&locale=en&per_page=200&page=1"},
      {"search", "fr", nullptr, dictionaryOf({{"search_keywords", "a&b c%20"}}), 3,
       "api/v4/films?q=a%26b%20c%2520&" + key + "&per_page=10000&page=1&locale=fr"},
  };
  for (auto& [apps, actions, param, parameters, version, address] : cases)
    EXPECT_EQ(
        urlForAppsActionsParamParametersApiVersion(apps, actions, param, parameters, version)->absoluteString()->utf8(),
        site + address);
  for (auto name : {".", ".."})
    for (int version : {0, 3})
      EXPECT_FALSE(urlForAppsActionsParamParametersApiVersion("films", "x", name, nullptr, version));
  EXPECT_FALSE(urlForAppsActionsParamParametersApiVersion("films", "x", "x", nullptr, 2));
}

TEST_F(CatalogueFeeds, LoadAllFeaturedFilmsAtOnce) {
  catalogue.answerInstead("banner", [](auto& exchange) { exchange.answer(503, ""); });
  auto source = QVDWebService::sourceForFeaturedMovies();
  fetch(source, 7);
  EXPECT_TRUE(source->hasMore()) << "no film has been received yet";
  fetch(source, 7);
  EXPECT_FALSE(source->hasMore());
  ASSERT_EQ(list("pagefeature")->count(), 7u);
  auto film = as<QVDMovie>(list("pagefeature")[0]);
  EXPECT_EQ(film->title()->utf8(), "Keeper of the Ninth Light");
  EXPECT_EQ(film->director()->utf8(), "Rosalie Quintal");
  EXPECT_EQ(film->yearAndDuration()->utf8(), "1998 - 1H52M");
  EXPECT_FALSE(film->summary()->containsString("<"));
  EXPECT_EQ(film->streamURL()->remoteURL()->absoluteString()->utf8(),
            catalogue.address("streams/keeper-of-the-ninth-light/720p.mp4"));
  EXPECT_TRUE(film->trailer() && film->featureContentURL() && film->captionsURLs()["fr"] &&
              film->bigThumbnailURL()->url() && film->thumbnailURL()->url());
}

TEST_F(CatalogueFeeds, AreTheSameOverHTTP2) {
  auto expected = partners();
  Catalogue other;
  speakHTTP2(other.secureServer());
  WebTransfer::setHostOverrides({{"www.localhost", "127.0.0.1:" + std::to_string(other.secureServer().port())}});
  EXPECT_EQ(partners(), expected);
  EXPECT_FALSE(other.asked("partners").empty());
  WebTransfer::setHostOverrides({});
}

TEST_F(CatalogueFeeds, AreLoadedAgainInAnotherLanguage) {
  fetch(QVDWebService::sourceForFeaturedMovies(), 7);
  fetch(QVDWebService::sourceForMovies("drama"), 20);
  fetchNextItems(QVDWebService::sourceForMovies("comedy"), 20);  // still loading when the language changes
  settings()->setMoviesLanguage("fr");
  auto isFrench = [&](const char* key, const char* title) {
    return clock.await([&] { return list(key)->count() && equal(as<QVDMovie>(list(key)[0])->title(), title); });
  };
  EXPECT_TRUE(isFrench("pagefeature", "La gardienne du neuvième phare"));
  EXPECT_TRUE(isFrench("drama", "Le dernier traversier"));
  EXPECT_TRUE(isFrench("comedy", "Un vélo pour Auguste"));
  EXPECT_EQ(list("pagefeature")->count(), 7u);
}

TEST_F(CatalogueFeeds, ProvidePartnersToTables) {
  auto table = make<QVDObjectTableViewController>();
  table->view();
  auto showPartners = [] {
    NSNotificationCenter::defaultCenter()->postNotificationNameObject("showPartners", nullptr);
  };
  auto partners = [&] { return table->partnersDataSource() ? table->partnersDataSource()->count() : 0; };
  showPartners();
  EXPECT_TRUE(clock.await([&] { return partners() > 0; }));
  EXPECT_TRUE(table->addSection());
  auto countBefore = partners();
  catalogue.answerInstead("partners", [](auto& exchange) { exchange.answer(200, "{\"data\":\"none\"}"); });
  showPartners();
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("partners").size() == 3; }));
  auto isAnswered = std::make_shared<bool>();  // its response comes after the previous one
  WebDataSingleton::getPartnersWithCompletion([isAnswered](auto&) { *isAnswered = true; });
  EXPECT_TRUE(clock.await([&] { return *isAnswered; }));
  EXPECT_EQ(partners(), countBefore) << "the response contained no list";
}

TEST_F(CatalogueFeeds, CountPagesForEachList) {
  catalogue.setLength(450);
  auto drama = QVDWebService::sourceForMovies("drama"), comedy = QVDWebService::sourceForMovies("comedy");
  for (auto page : {"1", "2"})
    for (auto& [source, path] : {std::pair{drama, "channels/drama"}, std::pair{comedy, "channels/comedy"}}) {
      fetch(source, 200);
      EXPECT_EQ(pageOf(path), page);
    }
  catalogue.answerInstead(
      "drama", [](auto& exchange) { exchange.breakOff(); }, 0);
  fetch(drama, 200);
  EXPECT_EQ(list("drama")->count(), 400u);
  auto again = QVDWebService::sourceForMovies("drama");  // the screen is opened again
  fetch(comedy, 200);
  EXPECT_EQ(pageOf("comedy"), "3");
  EXPECT_EQ(list("comedy")->count(), 450u);
  EXPECT_EQ(currentIndex(*again), 400);
}

// A list must end, whatever the length of the catalogue's pages and whatever it returns after the last one. Partners
// are all requested at once.
TEST_F(CatalogueFeeds, ContainEachFilmAndPartnerOnceAndEnd) {
  static constexpr int films = 30, length = 7, pages = 5;
  struct Page {
    int begin, end;
  };
  const struct {
    const char* catalogue;
    std::function<Page(int number)> page;
  } cases[] = {
      {"ends with an empty page",
       [](int n) {
         return Page{(n - 1) * length, n * length};
       }},
      {"ignores the page number",
       [](int) {
         return Page{0, films};
       }},
      {"repeats the last page",
       [](int n) {
         return Page{(std::min(n, pages) - 1) * length, n * length};
       }},
      {"responds with 404 after the last page",
       [](int n) {
         return n > pages ? Page{-1, -1} : Page{(n - 1) * length, n * length};
       }},
      {"has a new film at its top",
       [](int n) {
         return Page{(n - 1) * length - (n > 1), n * length - (n > 1)};
       }},
  };
  for (auto& [how, page] : cases) {
    auto answer = [page](auto& exchange) {
      auto number = parametersOf(exchange.request.query)["page"];
      auto [begin, end] = page(number.empty() ? 1 : std::stoi(number));
      std::string entries;
      for (int i = begin; i < std::min(end, films); ++i)
        entries += (entries.empty() ? "" : ",") + format(R"({"slug":"%i"})", i)->utf8();
      exchange.answer(begin < 0 ? 404 : 200, "{\"data\":[" + entries + "]}", "Content-Type: application/json\r\n");
    };
    for (auto list : {"drama", "partners"}) catalogue.answerInstead(list, answer, 0);
    beginListAnew(*document(), "drama");
    auto drama = QVDWebService::sourceForMovies("drama");
    for (int i = 0; i < pages + 2 && drama->hasMore(); ++i) fetch(drama, 10);
    EXPECT_FALSE(drama->hasMore()) << how;
    std::string numbers, expected;
    for (int i = 0; i < films; ++i) expected += std::to_string(i) + " ";
    for (auto& each : list("drama")) numbers += as<QVDMovie>(each)->identifier()->utf8() + " ";
    EXPECT_EQ(numbers, expected) << how;
    EXPECT_EQ(partners(), expected) << how;
  }
}

// The catalogue lists each film twice. After the third response, it adds as many new films at its top as are requested.
TEST_F(CatalogueFeeds, ContinueAfterAPageWithoutNewFilms) {
  static constexpr int films = 8, pageLength = 2;
  int answers = 0;
  auto answer = [&](auto& exchange) {
    auto index = std::stoi(parametersOf(exchange.request.query)["at_index"]);
    int added = ++answers > 3 ? pageLength : 0;
    std::string entries;
    for (int i = index - added; i < std::min(index - added + pageLength, 2 * films); ++i)
      entries += (entries.empty() ? "" : ",") + format(R"({"slug":"%i"})", i / 2)->utf8();
    exchange.answer(200, "{\"data\":[" + entries + "]}", "Content-Type: application/json\r\n");
  };
  catalogue.answerInstead("channel/content", answer, 0);
  auto source = QVDWebService::sourceForMoviesVersion2("drama");
  for (int i = 0; i < films + 2 && source->hasMore(); ++i) fetch(source, pageLength);
  EXPECT_FALSE(source->hasMore());
  std::string numbers;
  for (auto& film : list("drama")) numbers += as<QVDMovie>(film)->identifier()->utf8() + " ";
  EXPECT_EQ(numbers, "0 1 2 3 4 5 6 7 ");
}

TEST_F(CatalogueFeeds, LoadAllPartnersOrFail) {
  std::atomic<int> status;  // the status of the second page, or 0 if there is no response
  auto answer = [&](auto& exchange) {
    bool isFirst = !parametersOf(exchange.request.query).contains("page");
    if (!isFirst && !status) return exchange.breakOff();
    exchange.answer(isFirst ? 200 : status.load(),
                    isFirst ? R"({"data":[{"slug":"a"}]})" : R"({"data":[{"slug":"b"}]})",
                    "Content-Type: application/json\r\n");
  };
  catalogue.answerInstead("partners", answer, 0);
  const std::pair<int, const char*> cases[] = {{429, "failure"}, {503, "failure"}, {0, "failure"},
                                               {400, "a "},      {500, "a "},      {200, "a b "}};
  for (auto& [answered, expected] : cases) {
    status = answered;
    EXPECT_EQ(partners(), expected) << answered;
  }
}

TEST_F(CatalogueFeeds, LoadAllPartnersInOneLanguage) {
  std::atomic<bool> hasChanged = false;
  auto answer = [&](auto& exchange) {
    auto asked = parametersOf(exchange.request.query);
    auto page = asked["page"].empty() ? "1" : asked["page"], name = asked["locale"] + page;
    if (name == "en2") {  // the viewer changes the language between two pages
      DispatchQueue::mainQueue()->async([&] {
        settings()->setMoviesLanguage("fr");
        hasChanged = true;
      });
      while (!hasChanged) std::this_thread::yield();
    }
    exchange.answer(200, page > "2" ? R"({"data":[]})" : R"({"data":[{"slug":")" + name + "\"}]}",
                    "Content-Type: application/json\r\n");
  };
  catalogue.answerInstead("partners", answer, 0);
  EXPECT_EQ(partners(), "fr1 fr2 ");
}

// Entries without a name in the catalogue can't be requested, so they are left out.
TEST_F(CatalogueFeeds, LeaveOutEntriesWithoutAName) {
  std::atomic<int> named{0};
  auto page = [&](auto& exchange) {
    std::string films = R"(null,"text",{},{"slug":null},{"slug":" "},{"slug":7,"title":"Seven"})";
    films += R"(,{"slug":"film)" + std::to_string(++named) + R"("})";
    for (int i = 7; i < 200; ++i) films += R"(,{"title":"nameless"})";
    exchange.answer(200, "{\"data\":[" + films + "]}", "Content-Type: application/json\r\n");
  };
  catalogue.answerInstead("drama", page, 0);
  auto drama = QVDWebService::sourceForMovies("drama");
  for (size_t i = 1; i <= 3; ++i) {
    fetch(drama, 10);
    EXPECT_EQ(pageOf("drama"), std::to_string(i));
    EXPECT_EQ(list("drama")->count(), 1 + i);
    if (i == 2) drama = QVDWebService::sourceForMovies("drama");  // another screen continues the list
  }
  beginListAnew(*document(), "drama");
  fetch(drama, 10);
  EXPECT_EQ(pageOf("drama"), "1");

  catalogue.answerInstead("banner", [](auto& exchange) {
    exchange.answer(200, R"({"data":[{"title":"a"},{"type":"hyperlink","url":"https://example.org/"}]})",
                    "Content-Type: application/json\r\n");
  });
  fetch(QVDWebService::sourceForFeaturedMovies(), 7);
  EXPECT_EQ(list("pagefeature")->count(), 1u) << "a link needs no name";
  catalogue.answerInstead("channel/all", [](auto& exchange) {
    exchange.answer(200, R"({"data":[{"title":"a"},{"id":3,"slug":""}]})", "Content-Type: application/json\r\n");
  });
  fetch(QVDWebService::sourceForChannels(), 10);
  ASSERT_EQ(list("channel")->count(), 1u);
  EXPECT_EQ(as<QVDChannel>(list("channel")[0])->name()->utf8(), "3");
  EXPECT_EQ(
      recordsFrom<QVDPartner>(arrayOf(dictionaryOf({{"name", "a"}}), "text", dictionaryOf({{"slug", "b"}})))->count(),
      1u);
}

TEST_F(CatalogueFeeds, StartEachSearchAtItsFirstPage) {
  document()->addObjectsForKey(arrayOf(film("a")), "search");
  auto search = QVDWebService::sourceForSearchQueryLanguage("kite", "en");
  fetch(search, 10);
  EXPECT_EQ(pageOf("films"), "1");
  EXPECT_GT(list("search")->count(), 1u);
  EXPECT_FALSE(list("search")->containsObject(film("a")));
  auto next = QVDWebService::sourceForSearchQueryLanguage("moth", "en");
  fetchNextItems(next, 10);
  document()->removeAllObjectsForKey("search");  // like a screen that doesn't know of the new search
  EXPECT_TRUE(clock.await([&] { return list("search")->count() > 0; }));
}

TEST_F(CatalogueFeeds, AreOutOfDateAfterTwoHours) {
  auto drama = QVDWebService::sourceForMovies("drama");
  saveFeedStart(*drama);
  clock.step(7100);
  EXPECT_FALSE(isOutOfDate(*drama));
  clock.step(200);
  EXPECT_TRUE(isOutOfDate(*drama));
  clock.setDateWrongBy(1e8);
  saveFeedStart(*drama);
  clock.setDateWrongBy(0);
  EXPECT_TRUE(isOutOfDate(*drama)) << "the time of its start is in the future";
}

TEST_F(CatalogueFeeds, CompleteListsOfTheDeviceAtOnce) {
  document()->addObjectsForKey(arrayOf(film("a")), QVDFavoritesKey);
  for (auto& source : {QVDWebService::favorites(), QVDWebService::downloaded()}) {
    EXPECT_TRUE(fetchNextItems(source, 10));
    EXPECT_FALSE(awaitsItems(*source) || source->hasMore());
    document()->removeAllObjectsForKey(QVDFavoritesKey);
    clock.step();
    EXPECT_FALSE(source->hasMore());
  }
}

TEST_F(CatalogueFeeds, LoadChannelsFilmsAndRelatedFilms) {
  fetch(QVDWebService::sourceForChannels(), 20);
  EXPECT_EQ(list("channel")->count(), channels().size());
  EXPECT_EQ(as<QVDChannel>(list("channel")[0])->title()->utf8(), "Drama");
  EXPECT_EQ(QVDWebService::sourceForRelatedMovies("moth-season"), QVDWebService::sourceForRelatedMovies("moth-season"));
  document()->addObjectsForKey(arrayOf("old"), "singlemovie");
  fetch(QVDWebService::sourceForMovieWithIdentifier("moth-season"), 1);
  ASSERT_EQ(list("singlemovie")->count(), 1u);
  EXPECT_TRUE(film("moth-season")->isEqual(list("singlemovie")[0]));

  for (auto name : {"favorites", "downloaded", "search"}) {
    QVDWebService::sourceForRelatedMovies(name)->addItems(arrayOf(film("a")));
    QVDWebService::sourceForMovies(name)->addItems(arrayOf(film("b")));
    clock.step();
    EXPECT_EQ(list(name)->count(), 0u) << "a channel mustn't change the viewer's own lists";
  }
}

TEST_F(CatalogueFeeds, CompleteFilmsButKeepTheirFiles) {
  auto knownFilm = film("moth-season");
  auto file = NSURL::fileURLWithPath(home.at("film"));
  knownFilm->setStreamURL(make<QVDStreamUrlResource>());
  knownFilm->streamURL()->setLocalURL(file);
  knownFilm->setCaptionsURLs(dictionaryOf({{"en", file}}));
  knownFilm->setFeedSourceForDetails(QVDWebService::sourceForMovieDetails(knownFilm));
  fetch(knownFilm->feedSourceForDetails(), 1);
  EXPECT_EQ(knownFilm->title()->utf8(), "Moth Season");
  EXPECT_TRUE(knownFilm->streamURL()->remoteURL());
  EXPECT_TRUE(equal(knownFilm->streamURL()->localURL(), file));
  EXPECT_TRUE(equal(knownFilm->captionsURLs()["en"], file) && knownFilm->captionsURLs()["fr"]);
  Weak<QVDMovie> released = knownFilm;
  knownFilm = nullptr;
  EXPECT_TRUE(clock.await([&] { return !released; })) << "the request releases it on its own thread";
}

TEST_F(CatalogueFeeds, StoreNewDescriptionsOfTheViewersFilms) {
  auto favourite = film("moth-season");
  favourite->setTitle("Moth Season");
  document()->addObjectsForKey(arrayOf(favourite), QVDFavoritesKey);
  document()->save();
  EXPECT_EQ(document()->moviesInOtherLanguages()->count(), 0u);
  settings()->setMoviesLanguage("fr");
  catalogue.answerInstead("films/moth-season", [](auto& exchange) {
    exchange.answer(200, R"({"status":-1,"message":"busy"})", "Content-Type: application/json\r\n");
  });
  for (int left : {1, 0}) {
    fetch(QVDWebService::sourceForMovieDetails(favourite), 1);
    EXPECT_EQ(document()->moviesInOtherLanguages()->count(), uint64_t(left));
  }
  clock.step(1);
  restart();
  auto stored = as<QVDMovie>(document()->objectsForKey(QVDFavoritesKey)->firstObject());
  EXPECT_EQ(stored->title()->utf8(), "La saison des phalènes");
  EXPECT_EQ(document()->moviesInOtherLanguages()->count(), 0u);
}

TEST_F(CatalogueFeeds, DescribeFilmsInTheLanguageThatWasChosenMeanwhile) {
  auto knownFilm = film("moth-season");
  Gate late;
  catalogue.answerInstead("films/moth-season", late.answer(R"({"slug": "moth-season", "title": "Moth Season"})"));
  std::string titles;
  auto source = QVDWebService::describeMovieCompletionBlock(
      knownFilm, [&](auto) { titles += knownFilm->title() ? knownFilm->title()->utf8() + " " : "none "; });
  EXPECT_TRUE(clock.await([&] { return !catalogue.asked("films/moth-season").empty(); }));
  settings()->setMoviesLanguage("fr");
  late.open();
  EXPECT_TRUE(clock.await([&] { return knownFilm->title() || !titles.empty(); }));
  EXPECT_EQ(knownFilm->title()->utf8(), "La saison des phalènes");
  EXPECT_TRUE(clock.await([&] { return !titles.empty(); }));
  EXPECT_EQ(titles, "La saison des phalènes ");
}

TEST_F(CatalogueFeeds, StoreThePicturesOfFavouritesOnTheDevice) {
  auto favourite = film("moth-season");
  auto picture = favourite->thumbnailURL();
  picture->setRemoteURL(NSURL::URLWithString(catalogue.address("pictures/moth-season/32x18.jpg")));
  document()->addObjectsForKey(arrayOf(favourite), QVDFavoritesKey);
  document()->save();
  document()->save();
  EXPECT_EQ(picture->url(), picture->remoteURL());
  EXPECT_TRUE(clock.await([&] { return picture->url() != picture->remoteURL(); }));
  EXPECT_EQ(catalogue.asked("pictures").size(), 1u);
  restart();
  auto read = as<QVDMovie>(list(QVDFavoritesKey)->firstObject());
  EXPECT_EQ(UIImage::imageWithContentsOfFile(read->thumbnailURL()->url()->path())->size().width, 32);
  document()->removeObjectsForKey(arrayOf(read), QVDFavoritesKey);
  EXPECT_FALSE(NSFileManager::defaultManager()->fileExistsAtPath(picture->localURL()->path()));
}

TEST_F(CatalogueFeeds, ReadOnlyValuesOfASuitableType) {
  catalogue.answerInstead("drama", [](auto& exchange) {
    exchange.answer(200,
                    "{\"data\":[{\"slug\":\"../../x\",\"title\":7,\"year\":\"1952\",\"is_free\":0,"
                    "\"thumbnail\":\"file:///etc/passwd\",\"mobile_versions\":\"none\",\"director\":{}},"
                    "null,\"text\",{\"slug\":\"b\",\"title\":null,\"year\":\"soon\",\"time\":[]}]}",
                    "Content-Type: application/json\r\n");
  });
  fetch(QVDWebService::sourceForMovies("drama"), 10);
  ASSERT_GE(list("drama")->count(), 2u);
  auto first = as<QVDMovie>(list("drama")[0]);
  EXPECT_EQ(first->identifier()->utf8(), "../../x");
  EXPECT_EQ(first->year(), 1952);
  EXPECT_TRUE(equal(first->title(), "7"));
  EXPECT_FALSE(first->is_free() || first->thumbnailURL()->url() || first->director());
  auto last = as<QVDMovie>(list("drama")->lastObject());
  EXPECT_TRUE(last->is_free() && !last->title() && !last->duration() && last->year() == 0);
}

// The service has several ways to refuse a request. Nothing may be taken over from such a response, and the next
// response must still be accepted.
TEST_F(CatalogueFeeds, IgnoreTheContentsOfRefusals) {
  auto knownFilm = film("moth-season");
  knownFilm->setTitle("Moth Season");
  knownFilm->setStreamURL(make<QVDStreamUrlResource>());
  knownFilm->streamURL()->setRemoteURL(NSURL::URLWithString("https://example.org/a.mp4"));
  for (std::string answer : {R"({"status":-1,"message":"busy"})", R"({"status":"-1","data":[]})", R"({"data":null})",
                             R"({"data":7})", "{}"}) {
    catalogue.answerInstead(
        "api", [=](auto& exchange) { exchange.answer(200, answer, "Content-Type: application/json\r\n"); }, 0);
    for (auto& source : {QVDWebService::sourceForMovies("drama"), QVDWebService::sourceForChannels(),
                         QVDWebService::sourceForMovieWithIdentifier("moth-season")}) {
      fetch(source, 10);
      EXPECT_TRUE(source->hasMore()) << answer;
      EXPECT_EQ(items(source)->count(), 0u) << answer;
    }
    fetch(QVDWebService::sourceForMovieDetails(knownFilm), 1);
    EXPECT_TRUE(knownFilm->title() && knownFilm->streamURL()->url()) << answer;
  }
}

// Replaces random parts of a value, at any depth, by other values.
Object corrupted(const Object& value, std::mt19937& random) {
  const Object others[] = {
      NSNull::null(), "text",           "file:///etc/passwd",        box(-1), box(1e300), box(true), "",
      arrayOf(),      dictionaryOf({}), arrayOf(NSNull::null(), "x")};
  if (random() % 12 == 0) return others[random() % std::size(others)];
  if (auto list = as<NSArray>(value)) {
    auto result = make<NSMutableArray>();
    for (auto& element : *list) result->addObject(corrupted(element, random));
    return result;
  }
  auto dictionary = as<NSDictionary>(value);
  if (!dictionary) return value;
  auto result = make<NSMutableDictionary>();
  for (auto& entry : *dictionary)
    if (random() % 12) result->setObjectForKey(corrupted(entry.value, random), entry.key);
  return result;
}

TEST_F(CatalogueFeeds, SurviveAnyResponse) {
  auto url = NSURL::URLWithString(catalogue.address("api/v4/films/moth-season?api_key=") + Catalogue::apiKey);
  Object answer;
  QWWebRequest::scheduledRequest(url, [&](auto& value, auto&, auto&) { answer = value; });
  ASSERT_TRUE(clock.await([&] { return bool(answer); }));
  std::mt19937 random(7);
  for (int i = 0; i < 300; ++i) {
    auto value = corrupted(answer, random);
    for (auto mappings : {"$QVDFeature", "$QVDChannel"}) {
      Ref<NSError> error;
      auto records = QWMappingContext::contextWithIdentifier(mappings)->objectsFromValueError(arrayOf(value), &error);
      ASSERT_EQ(records->count(), 1u);
      if (auto movie = as<QVDMovie>(records[0])) {
        EXPECT_FALSE(movie->thumbnailURL()->url() && movie->thumbnailURL()->url()->isFileURL());
        document()->addObjectsForKey(arrayOf(movie), QVDFavoritesKey);
      }
    }
    if (is<NSDictionary>(value)) make<QVDMovie>(as<NSDictionary>(value))->dictionaryRepresentation();
  }
  auto count = document()->objectsForKey(QVDFavoritesKey)->count();
  for (auto& movie : document()->objectsForKey(QVDFavoritesKey)) {  // prevents loading pictures for all of them
    as<QVDMovie>(movie)->thumbnailURL()->setRemoteURL(nullptr);
    as<QVDMovie>(movie)->bigThumbnailURL()->setRemoteURL(nullptr);
  }
  document()->save();
  restart();
  EXPECT_EQ(document()->objectsForKey(QVDFavoritesKey)->count(), count);
}

TEST_F(CatalogueFeeds, ContinueWhenTheNetworkIsBack) {
  ZUVOdeDelegateMessageHandler::sharedMessageHandler();
  auto manager = QWWebRequestManager::sharedManager();
  auto formerBlock = manager->disconnectBlock();
  manager->setDisconnectBlock([&] { manager->pauseAllRequests(); });
  NetworkReachability::setStatus(NotReachable);
  auto channels = QVDWebService::sourceForChannels();
  EXPECT_TRUE(fetchNextItems(channels, 3));
  EXPECT_TRUE(channels->valueForKeyPath("request.isPaused")->isEqual(box(true)));
  NetworkReachability::setStatus(ReachableViaWiFi);
  EXPECT_TRUE(clock.await([&] { return !channels->isFetching(); }));
  clock.step();
  EXPECT_GT(list("channel")->count(), 0u);
  manager->setDisconnectBlock(formerBlock);
}

TEST_F(CatalogueFeeds, TransformPartsOfResponses) {
  auto person = [](const char* first, const char* last) { return dictionaryOf({{"surname", first}, {"name", last}}); };
  EXPECT_EQ(transformed("directorString:error:", arrayOf(person("A", "B"), person("C", "D")))->description()->utf8(),
            "A B, C D");
  EXPECT_EQ(transformed("directorString:error:", arrayOf())->description()->utf8(), "");
  auto partly = arrayOf(dictionaryOf({{"surname", "A"}, {"name", NSNull::null()}}), dictionaryOf({{"name", "D"}}), "x");
  EXPECT_EQ(transformed("directorString:error:", partly)->description()->utf8(), "A, D");
  EXPECT_FALSE(transformed("directorString:error:", box(1)));
  EXPECT_EQ(unboxed<int>(transformed("featureType:error:", "hyperlink")), 3);
  EXPECT_EQ(unboxed<int>(transformed("featureType:error:", "opera")), 0);
  EXPECT_EQ(transformed("trimmedString:error:", " \ta b\n ")->description()->utf8(), "a b\n");
  auto format = dictionaryOf({{"url", "https://e.org/a"}});
  auto versions =
      dictionaryOf({{"720p", dictionaryOf({{"4/3", format}})}, {"2160p", dictionaryOf({{"16/9", format}})}});
  auto stream =
      as<QVDStreamUrlResource>(transformed("movieStreamUrl:error:", dictionaryOf({{"mobile_versions", versions}})));
  EXPECT_EQ(stream->resolutionsUrls()->count(), 1u);
  EXPECT_TRUE(stream->resolutionsUrls()[box(3)]);
  EXPECT_TRUE(log.has("Resolution '2160p' not supported"));
  for (auto& empty : {Object(NSNull::null()), Object(dictionaryOf({{"url", ""}}))}) {
    versions = dictionaryOf({{"720p", dictionaryOf({{"16/9", empty}, {"4/3", format}})}});
    stream =
        as<QVDStreamUrlResource>(transformed("movieStreamUrl:error:", dictionaryOf({{"mobile_versions", versions}})));
    EXPECT_TRUE(stream->url()) << empty->description()->utf8();
  }
  auto captions = as<NSDictionary>(
      transformed("movieTTXTCaptions:error:",
                  dictionaryOf({{"fr", " https://e.org/a b\n"}, {"de", "https://e.org/b"}, {"en", box(1)}})));
  EXPECT_EQ(captions->description()->utf8(), "{fr = https://e.org/a%20b}");
}

TEST_F(CatalogueFeeds, SubscribeToTheNewsletterAndReportErrors) {
  auto subscribe = [&](const char* email) {
    int64_t code = 1;
    bool isDone = false;
    QVDWebService::registerToNewsLetterUsingEmailCompletionBlock(
        email, [&](auto& error) { code = error ? error->code() : 0, isDone = true; });
    EXPECT_TRUE(clock.await([&] { return isDone; }));
    return code;
  };
  EXPECT_EQ(subscribe("ada@example.org"), 0);
  EXPECT_EQ(subscribe("ada"), -2);
  catalogue.answerInstead("subscribe", [](auto& exchange) { exchange.answer(500, ""); });
  EXPECT_EQ(subscribe("ada@example.org"), 500);
  const std::pair<const char*, int> others[] = {{"{\"status\":\"-3\"}", -3}, {"<p>Log in to this network</p>", -1}};
  for (auto& [answer, code] : others) {
    catalogue.answerInstead("subscribe", [text = answer](auto& exchange) {
      exchange.answer(200, text, *text == '{' ? "Content-Type: application/json\r\n" : "Content-Type: text/html\r\n");
    });
    EXPECT_EQ(subscribe("ada@example.org"), code);
  }
}

TEST_F(CatalogueFeeds, FetchCaptionsFromTheWebAndFromFiles) {
  EXPECT_EQ(fetchCaptions(NSURL::URLWithString(catalogue.address("captions/moth-season/fr.ttxt"))), "4")
      << "two sentences, each with a pause after it";
  EXPECT_EQ(fetchCaptions(NSURL::fileURLWithPath(home.write("a.ttxt", "<TextStream/>"))), "0");
  EXPECT_EQ(fetchCaptions(NSURL::fileURLWithPath(home.at("missing"))), "error");
}

// Addresses that the device has stored must lead to the catalogue that runs the next time, whatever its port.
TEST_F(CatalogueFeeds, KeepAddressesValidWhenTheCatalogueRestarts) {
  const std::string storedAddress = "https://www.localhost:8443/captions/moth-season/fr.ttxt";
  const std::string storedInFrench = "https://www.fr.localhost:8443/captions/moth-season/fr.ttxt";
  for (int i = 0; i < 2; ++i) {
    Catalogue restarted(Catalogue::usualPort);
    Folder bundle;
    restarted.writeBundle("resources", bundle.path->utf8());
    NSBundle::setMainBundle(NSBundle::bundleWithPath(bundle.path));
    CatalogueSite::prepare();
    EXPECT_EQ(restarted.address("captions/moth-season/fr.ttxt"), storedAddress);
    for (auto& address : {storedAddress, storedInFrench})
      EXPECT_EQ(fetchCaptions(NSURL::URLWithString(address)), "4") << address;
    EXPECT_EQ(restarted.asked("captions").size(), 2u);
  }
  WebTransfer::setHostOverrides({});
}

}  // namespace
