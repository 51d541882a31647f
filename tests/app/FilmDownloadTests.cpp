#include <cmath>

#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Library/CaptionsFetcher.h"
#include "app/Classes/Library/FilmDownload.h"
#include "app/Classes/Library/LibraryFiles.h"
#include "app/Classes/Library/QVDMovieDownloader.h"
#include "framework/Classes/Mappings/QWMappingManager.h"
#include "platform/Foundation/Archives/NSKeyedArchiver.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "tests/WholeScreen.h"
#include "tests/app/Online.h"
#include "tests/platform/Graphics/Canvas.h"

namespace {

class FilmDownloads : public Online {
 protected:
  FilmDownloads() {
    catalogue.answerInstead(
        "streams", [this](auto& exchange) { exchange.answerPart(stream); }, 0);
  }
  ~FilmDownloads() override { document()->removeAllObjectsForKey(QVDDownloadersKey); }

  static Ref<NSURL> address(const std::string& text) { return NSURL::URLWithString(text); }
  Ref<QVDMovie> filmToDownload(const std::string& name = "moth-season") {
    auto movie = film(name);
    movie->setStreamURL(make<QVDStreamUrlResource>());
    auto quality = [&](const char* size) {
      return address(catalogue.address("streams/" + name + "/" + size + ".mp4"));
    };
    movie->streamURL()->setResolutionsUrls(dictionaryOf({{box(1), quality("480p")}, {box(3), quality("720p")}}));
    return movie;
  }
  // Starts a download in the same way as the film's page.
  Ref<QVDMovieDownloader> download(const Ref<QVDMovie>& movie) {
    auto downloader = QVDMovieDownloader::downloaderWithMovie(movie);
    document()->addObjectsForKey(arrayOf(downloader), QVDDownloadersKey);
    document()->addObjectsForKey(arrayOf(movie), QVDDownloadedKey);
    document()->save();
    return downloader;
  }
  void awaitEnd(const Ref<QVDMovieDownloader>& downloader) {
    EXPECT_TRUE(clock.await([&] { return !downloader->request() || downloader->request()->isFinished(); }));
    clock.step();
  }
  void networkComesBack() {
    NetworkReachability::setStatus(NotReachable);
    clock.step();
    NetworkReachability::setStatus(ReachableViaWiFi);
    clock.step();
  }
  static std::string content(const Ref<QVDMovie>& movie) {
    auto data = NSData::dataWithContentsOfFile(movie->streamURL()->localURL()->path());
    return data ? data->string() : "(no file)";
  }
  static int filesIn(const String& folder, const char* kind) {
    int count = 0;
    for (auto& name : NSFileManager::defaultManager()->contentsOfDirectoryAtPath(folder))
      count += as<NSString>(name)->hasSuffix(kind);
    return count;
  }
  static size_t running() { return document()->objectsForKey(QVDDownloadersKey)->count(); }

  std::string stream = [] {
    std::string bytes;
    for (int i = 0; i < 40000; ++i) bytes += std::to_string(i);
    return bytes;
  }();
};

TEST_F(FilmDownloads, DateAndSaveTheFilm) {
  auto movie = filmToDownload();
  auto downloader = download(movie);
  EXPECT_EQ(movie->downloading(), 1);
  awaitEnd(downloader);
  EXPECT_EQ(content(movie), stream);
  EXPECT_EQ(downloader->progress()->floatValue(), 1);
  EXPECT_EQ(movie->downloadedDate()->timeIntervalSince1970(), clock.date());
  EXPECT_EQ(movie->downloading(), 0);
  EXPECT_EQ(running(), 0u);
  EXPECT_EQ(downloader->backgroundTaskID(), UIBackgroundTaskInvalid);
  restart();
  auto saved = as<QVDMovie>(document()->objectsForKey(QVDDownloadedKey)->firstObject());
  EXPECT_TRUE(equal(saved->downloadedDate(), movie->downloadedDate()));
  EXPECT_TRUE(saved->streamURL()->url()->isFileURL());
}

// The service breaks off at the first byte, near the end, and at positions in between. Each time, the download
// continues when the network is back.
TEST_F(FilmDownloads, AreCompleteWhereverTheyWereInterrupted) {
  size_t cuts = 0;
  catalogue.answerInstead(
      "cut",
      [&](auto& exchange) {
        const size_t lengths[] = {0, 1, 5000, stream.size() / 2, stream.size() - 1};
        auto range = exchange.request.header("range");
        size_t from = range.empty() ? 0 : std::stoul(range.substr(6));
        if (cuts == std::size(lengths)) return exchange.answerPart(stream);
        size_t to = std::max(from, lengths[cuts++]);
        exchange.head(from ? 206 : 200, "Content-Length: " + std::to_string(stream.size() - from) +
                                            "\r\nContent-Range: bytes " + std::to_string(from) + "-" +
                                            std::to_string(stream.size() - 1) + "/" + std::to_string(stream.size()) +
                                            "\r\n");
        exchange.send(std::string_view(stream).substr(from, to - from));
        exchange.breakOff();
      },
      0);
  auto movie = filmToDownload("cut");
  auto downloader = download(movie);
  for (int tries = 0; tries < 10 && !movie->downloadedDate(); ++tries) {
    awaitEnd(downloader);
    if (!movie->downloadedDate()) networkComesBack();
  }
  EXPECT_TRUE(movie->downloadedDate());
  EXPECT_EQ(content(movie), stream);
}

TEST_F(FilmDownloads, ContinueInTheQualityInWhichTheyStarted) {
  auto begin = [&](auto& exchange) {
    exchange.head(200, "ETag: \"a\"\r\nContent-Length: " + std::to_string(stream.size()) + "\r\n");
    exchange.send(std::string_view(stream).substr(0, 5000));
    exchange.breakOff();
  };
  catalogue.answerInstead("720p", begin, 0);
  auto movie = filmToDownload("other");
  auto downloader = download(movie);
  awaitEnd(downloader);
  EXPECT_EQ(running(), 1u);
  settings()->setMoviesWifiQuality(QVDMovieQuality480p);
  restart();
  movie = as<QVDMovie>(document()->objectsForKey(QVDDownloadedKey)->firstObject());
  downloader = as<QVDMovieDownloader>(document()->objectsForKey(QVDDownloadersKey)->firstObject());
  ASSERT_TRUE(downloader);
  awaitEnd(downloader);
  EXPECT_TRUE(catalogue.asked("480p").empty());
}

// The application is killed before or after the record has stored the start of the download. The address then leads to
// another film of the same length.
TEST_F(FilmDownloads, StartAgainIfTheFilmHasChanged) {
  std::atomic<bool> changed;
  catalogue.answerInstead(
      "changing",
      [&](auto& exchange) {
        if (changed) return exchange.answerPart(stream, "ETag: \"new\"\r\n");
        exchange.head(200, "Content-Length: " + std::to_string(stream.size()) + "\r\nETag: \"old\"\r\n");
        exchange.send(std::string(5000, 'x'));
        exchange.stall();
      },
      0);
  for (bool isKnown : {false, true}) {
    changed = false;
    auto movie = filmToDownload("changing");
    auto downloader = download(movie);
    auto archive = NSSearchPathForDirectory(NSDocumentDirectory)->stringByAppendingString("/downloaded.archive");
    auto before = NSData::dataWithContentsOfFile(archive);
    EXPECT_TRUE(clock.await([&] { return content(movie).size() == 5000; }));
    clock.step();
    if (!isKnown) before->writeToFileAtomically(archive);
    downloader->cancel();
    changed = true;
    restart();
    movie = as<QVDMovie>(document()->objectsForKey(QVDDownloadedKey)->firstObject());
    EXPECT_TRUE(clock.await([&] { return !!movie->downloadedDate(); }));
    EXPECT_EQ(content(movie), stream) << isKnown;
    document()->removeObjectsForKey(arrayOf(movie), QVDDownloadedKey);
  }
}

TEST_F(FilmDownloads, ContinueWhenTheViewerReturnsToTheApplication) {
  catalogue.answerInstead("moth-season", [](auto& exchange) { exchange.breakOff(); });
  auto movie = filmToDownload();
  awaitEnd(download(movie));
  EXPECT_FALSE(movie->downloadedDate());
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(UIApplicationWillEnterForegroundNotification,
                                                                    nullptr);
  EXPECT_TRUE(clock.await([&] { return !!movie->downloadedDate(); }));
}

// After a temporary refusal, the download continues by itself. After any other, the viewer can still resume it, because
// the film may have another address by then.
TEST_F(FilmDownloads, FailIfTheServiceRefuses) {
  for (int status : {400, 401, 404, 408, 429, 500}) {
    bool isFinal = status < 408;
    auto name = "refused" + std::to_string(status);
    catalogue.answerInstead(name, [status](auto& exchange) { exchange.answer(status, "no film"); });
    auto movie = filmToDownload(name);
    auto downloader = download(movie);
    awaitEnd(downloader);
    EXPECT_EQ(downloader->backgroundTaskID(), UIBackgroundTaskInvalid) << status;
    EXPECT_FALSE(movie->downloadedDate()) << status;
    EXPECT_NE(content(movie), "no film") << status;
    auto state = isFinal ? "Can’t be downloaded" : "Downloading, 0%";  // the catalogue knows no other address
    EXPECT_TRUE(clock.await([&] { return downloadStateOfFilm(movie)->utf8() == state; })) << status;
    clock.step(6);
    if (isFinal) {
      EXPECT_EQ(catalogue.asked("streams/" + name).size(), 1u) << status;
      movie->setStreamURL(filmToDownload("elsewhere")->streamURL());
      downloader->resumeDownload();
    }
    EXPECT_TRUE(clock.await([&] { return !!movie->downloadedDate(); })) << status;
  }
}

TEST_F(FilmDownloads, FailIfTheServerIsNotTrusted) {
  auto answer = [this](auto& exchange) { exchange.answerPart(stream); };
  HTTPServer server(answer, Certificate::authority("Unknown").signedFor({"127.0.0.1"}));
  catalogue.answerInstead("films/moth-season", [](auto& exchange) { exchange.answer(503, "later"); });
  auto movie = filmToDownload();
  movie->streamURL()->setResolutionsUrls(dictionaryOf({{box(1), address(server.address("/film.mp4"))}}));
  auto downloader = download(movie);
  EXPECT_TRUE(clock.await([&] { return downloadStateOfFilm(movie)->utf8() == "Can’t be downloaded"; }));
  movie->setStreamURL(filmToDownload("elsewhere")->streamURL());
  downloader->resumeDownload();
  EXPECT_TRUE(clock.await([&] { return !!movie->downloadedDate(); }));
}

// The films' addresses are signed and expire. The first one expires when half of the film has been downloaded.
class SignedFilmDownloads : public FilmDownloads {
 protected:
  SignedFilmDownloads() {
    QWMappingManager::defaultManager()->loadContentOfFileNamed("QVDMappings");
    catalogue.answerInstead(
        "streams",
        [this](auto& exchange) {
          auto mark = "ETag: \"" + std::to_string(version) + "\"\r\n";
          if (exchange.request.query != "key=" + std::to_string(key))
            return exchange.answer(refusal, "<Error>Expired</Error>",
                                   mark + "Content-Type: application/xml\r\nWWW-Authenticate: Basic realm=\"x\"\r\n");
          if (!breaksOff.exchange(false)) return exchange.answerPart(stream, mark);
          exchange.head(200, mark + "Content-Length: " + std::to_string(stream.size()) + "\r\n");
          exchange.send(std::string_view(stream).substr(0, half));
          exchange.breakOff();
        },
        0);
  }
  ~SignedFilmDownloads() override { QWMappingManager::defaultManager()->setTree(nullptr); }

  std::string describe(const std::string& name, const std::string& folder, int key) {
    auto quality = [&](const std::string& size) {
      auto url = catalogue.address("streams/" + folder + "/" + size + ".mp4?key=" + std::to_string(key));
      return "\"" + size + R"(":{"16/9":{"url":")" + url + "\"}}";
    };
    return R"({"slug":")" + name + R"(","is_free":true,"mobile_versions":{)" + quality("480p") + "," + quality("720p") +
           "}}";
  }
  void answerDescription(const std::string& name, const std::string& text, int status = 200, int times = 0) {
    auto answer = [=](auto& exchange) { exchange.answer(status, text, "Content-Type: application/json\r\n"); };
    catalogue.answerInstead("films/" + name, answer, times);
  }
  Ref<QVDMovie> begin(const std::string& name) {
    key = 1;
    breaksOff = true;
    auto listed = film(name);
    auto address = catalogue.address("streams/" + name + "/480p.mp4?key=1");
    listed->setStreamURL(make<QVDStreamUrlResource>());
    listed->streamURL()->setResolutionsUrls(dictionaryOf({{box(QVDMovieQuality480p), NSURL::URLWithString(address)}}));
    auto movie = document()->downloadMovie(listed);
    EXPECT_TRUE(comes([&] { return content(movie).size() == half; }));
    key = 2;
    return movie;
  }
  HTTPRequest lastOfStreams() { return catalogue.asked("streams").back(); }

  const size_t half = stream.size() / 2;
  std::atomic<int> key{1}, refusal{403}, version{1};
  std::atomic<bool> breaksOff{true};
};

TEST_F(SignedFilmDownloads, ContinueAtTheNewAddress) {
  struct Case {
    const char *name, *folder;
    int refusal, version;
    bool continues;
  };
  for (auto& [name, folder, status, newVersion, continues] : {Case{"signed-anew", "signed-anew", 403, 1, true},
                                                              {"log-in", "log-in", 401, 1, true},
                                                              {"moved", "elsewhere", 404, 1, true},
                                                              {"changed", "changed", 410, 2, false}}) {
    version = 1;
    refusal = status;
    auto movie = begin(name);
    version = newVersion;
    answerDescription(name, describe(name, folder, 2));
    EXPECT_TRUE(comes([&] { return !!movie->downloadedDate(); })) << name;
    EXPECT_TRUE(content(movie) == stream) << name;
    auto request = lastOfStreams();
    EXPECT_EQ(request.path, "/streams/" + std::string(folder) + "/480p.mp4")
        << "the quality in which the download started";
    EXPECT_EQ(request.header("range"), continues ? "bytes=" + std::to_string(half) + "-" : "") << name;
    EXPECT_EQ(catalogue.asked("films/" + std::string(name)).size(), 1u);
  }
}

// The catalogue is asked for another address once, and again when the viewer resumes the download.
TEST_F(SignedFilmDownloads, FailIfTheCatalogueHasNoOtherAddress) {
  for (auto& [name, status, text] : std::initializer_list<std::tuple<const char*, int, std::string>>{
           {"gone", 404, "{}"},
           {"denied", 200, "{\"status\": -2}"},
           {"for-members", 200, "{\"slug\": \"for-members\"}"},
           {"not-signed-anew", 200, describe("not-signed-anew", "not-signed-anew", 1)},
           {"never-signed-well", 200, describe("never-signed-well", "never-signed-well", 3)}}) {
    auto movie = begin(name);
    answerDescription(name, text, status);
    EXPECT_TRUE(comes([&] { return downloadStateOfFilm(movie)->utf8() == "Can’t be downloaded"; })) << name;
    clock.step(200);
    EXPECT_EQ(catalogue.asked("films/" + std::string(name)).size(), 1u) << name;
    answerDescription(name, describe(name, name, 2));
    downloaderOfFilm(movie)->resumeDownload();
    EXPECT_TRUE(comes([&] { return !!movie->downloadedDate(); })) << name;
    EXPECT_TRUE(content(movie) == stream) << name;
    EXPECT_NE(lastOfStreams().header("range"), "") << name;
  }
}

TEST_F(SignedFilmDownloads, RequestTheAddressAgainAfterAFailure) {
  auto movie = begin("late");
  answerDescription("late", describe("late", "late", 2));
  answerDescription("late", "", 503, 2);
  EXPECT_TRUE(comes([&] { return !!movie->downloadedDate(); }));
  EXPECT_TRUE(content(movie) == stream);
}

TEST_F(SignedFilmDownloads, SurviveARestartBeforeTheNewAddressArrives) {
  for (bool isRemoved : {false, true}) {
    Gate description;
    auto movie = begin("ended");
    auto path = movie->streamURL()->localURL()->path();
    catalogue.answerInstead("films/ended", description.answer(describe("ended", "ended", 2)), 0);
    auto asked = catalogue.asked("films/ended").size();
    EXPECT_TRUE(comes([&] { return catalogue.asked("films/ended").size() > asked; }));
    isRemoved ? document()->removeObjectsForKey(arrayOf(movie), QVDDownloadedKey) : restart();
    auto streams = catalogue.asked("streams").size();
    description.open();
    auto remaining = as<QVDMovie>(document()->objectsForKey(QVDDownloadedKey)->firstObject());
    if (!isRemoved) {
      EXPECT_TRUE(comes([&] { return !!remaining->downloadedDate(); }));
      EXPECT_TRUE(content(remaining) == stream);
      EXPECT_NE(lastOfStreams().header("range"), "");
      document()->removeObjectsForKey(arrayOf(remaining), QVDDownloadedKey);
      continue;
    }
    clock.step(10);
    EXPECT_FALSE(remaining);
    EXPECT_EQ(catalogue.asked("streams").size(), streams);
    EXPECT_FALSE(NSFileManager::defaultManager()->fileExistsAtPath(path));
  }
}

TEST_F(FilmDownloads, ReportAFullDisk) {
  catalogue.answerInstead("moth-season", [](auto& exchange) { exchange.stall(); });
  auto movie = filmToDownload();
  auto downloader = download(movie);
  EXPECT_TRUE(clock.await([&] { return !catalogue.asked("streams").empty(); }));
  downloader->cancel();
  downloader->downloaderDidFailWithError(downloader, make<NSError>(NSPOSIXErrorDomain, ENOSPC, nullptr));
  EXPECT_EQ(downloadStateOfFilm(movie)->utf8(), "No room on this device");
  clock.step(100);
  EXPECT_FALSE(downloader->request());
  downloader->resumeDownload();
  EXPECT_TRUE(clock.await([&] { return !!movie->downloadedDate(); }));
}

TEST_F(FilmDownloads, PauseLongerAfterEachFailure) {
  catalogue.answerInstead(
      "streams", [](auto& exchange) { exchange.breakOff(); }, 0);
  auto downloader = download(filmToDownload());
  std::vector<int> pauses;
  for (int i = 0; i < 6; ++i) {
    awaitEnd(downloader);
    auto before = downloader->request();
    for (pauses.push_back(0); downloader->request() == before; ++pauses.back()) clock.step(1);
  }
  EXPECT_EQ(pauses, (std::vector{5, 10, 20, 40, 80, 80}));
}

// The server reports neither the film's length nor its version. The application is killed during each attempt, which
// must not leave a second file behind.
TEST_F(FilmDownloads, LeaveNoPartialFilesBehind) {
  std::atomic<int> attempts{0};
  catalogue.answerInstead(
      "endless",
      [&](auto& exchange) {
        exchange.head(200, "");
        exchange.send(std::string(5000, 'x'));
        ++attempts;
        exchange.stall();
      },
      0);
  auto movie = document()->downloadMovie(filmToDownload("endless"));
  for (int attempt = 1; attempt <= 3; ++attempt) {
    EXPECT_TRUE(clock.await([&] { return attempts == attempt && content(movie).size() == 5000; }));
    clock.step();
    EXPECT_EQ(filesIn(NSSearchPathForDirectory(NSDocumentDirectory), ".mp4"), 1) << attempt;
    as<QVDMovieDownloader>(document()->objectsForKey(QVDDownloadersKey)->firstObject())->cancel();
    restart();
    movie = as<QVDMovie>(document()->objectsForKey(QVDDownloadedKey)->firstObject());
  }
}

// Each rental has 24 hours left. The application learns of the rental before the download, during the download, or
// afterwards.
TEST_F(FilmDownloads, OfRentedFilmsExpireWithTheRental) {
  enum Learned { Before, Meanwhile, Afterwards };
  auto rentals = WebDataSingleton::sharedInstance()->myRentals();
  for (auto learned : {Before, Meanwhile, Afterwards}) {
    auto movie = filmToDownload("film" + std::to_string(learned));
    movie->setIs_free(false);
    auto addRentalIf = [&](Learned moment) {
      if (learned == moment)
        rentals->setObjectForKey(dictionaryOf({{"expiration_date", "2015-04-02T12:00:00Z"}}), movie->identifier());
    };
    addRentalIf(Before);
    auto downloader = download(movie);
    addRentalIf(Meanwhile);
    document()->cleanDownloadedMovies(false);
    rentals->removeAllObjects();  // as after a log-out
    awaitEnd(downloader);
    EXPECT_TRUE(movie->downloadedDate());
    addRentalIf(Afterwards);
    document()->cleanDownloadedMovies(false);
    EXPECT_EQ(movie->downloadedDate()->timeIntervalSince1970(), SteppedClock::startDate - 24 * 3600) << learned;
    rentals->removeAllObjects();
  }
}

// The application starts with a later date after the download, and somebody logs in who has rented the same film. All
// times are in hours since the download.
TEST_F(FilmDownloads, KeepTheTimeThatTheViewerWasPromised) {
  const struct {
    const char* name;
    int firstRentalEnds, startsAt, secondRentalEnds, expires;
  } cases[] = {{"another member has less time, and the date is wrong", 40, 72, 10, 40},
               {"the film was free, and the date is wrong", 0, 72, 10, 48},
               {"the rental has ended, and the film is rented again", 10, 12, 40, 40}};
  auto rentals = WebDataSingleton::sharedInstance()->myRentals();
  auto rent = [&](const String& film, int end) {
    constexpr int noon = 12, day = 24;  // the download starts at noon on the first of April
    auto date = format("2015-04-%02iT%02i:00:00Z", 1 + (noon + end) / day, (noon + end) % day);
    rentals->setObjectForKey(dictionaryOf({{"expiration_date", date}}), film);
  };
  for (auto& [name, firstRentalEnds, startsAt, secondRentalEnds, expires] : cases) {
    auto movie = filmToDownload();
    movie->setIs_free(!firstRentalEnds);
    if (firstRentalEnds) rent(movie->identifier(), firstRentalEnds);
    awaitEnd(download(movie));
    rentals->removeAllObjects();
    clock.setDateWrongBy(startsAt * 3600);
    restart();
    movie = document()->downloadedMovie(movie);
    movie->setIs_free(false);
    rent(movie->identifier(), secondRentalEnds);
    clock.step(2);
    clock.setDateWrongBy(0);
    clock.step(2);
    ASSERT_TRUE(movie->downloadedDate()) << name;
    double sinceDownload = movie->downloadedDate()->timeIntervalSince1970() - SteppedClock::startDate;
    EXPECT_NEAR(48 + sinceDownload / 3600, expires, 0.1) << name;
    document()->removeObjectsForKey(arrayOf(movie), QVDDownloadedKey);
    rentals->removeAllObjects();
  }
}

// The application learns of the extension just before the old end of the rental, when it fetches the rentals again.
TEST_F(FilmDownloads, StayWhenTheirRentalIsExtendedOnTheSite) {
  clock.step(0.4);  // a rental hardly ever ends exactly when the downloads are checked
  std::atomic<const char*> end = "2015-04-01T13:00:00Z";  // in an hour
  catalogue.answerInstead(
      "active-rentals",
      [&](auto& exchange) {
        auto rental = R"({"film_slug": "moth-season", "expiration_date": ")" + std::string(end) + "\"}";
        exchange.answer(200, "{\"data\": [" + rental + "]}", "Content-Type: application/json\r\n");
      },
      0);
  CatalogueSite::setMemberSession(dictionaryOf({{"token", "a"}, {"username", "ada"}}));
  WebDataSingleton::getMyRentals();
  EXPECT_TRUE(clock.await([] { return bool(WebDataSingleton::rentalOfFilm("moth-season")); }));
  auto movie = filmToDownload();
  movie->setIs_free(false);
  awaitEnd(download(movie));
  auto hoursLeft = [&] { return std::lround(movie->timeIntervalBeforeDying() / 3600); };
  EXPECT_EQ(hoursLeft(), 1);
  end = "2015-04-01T15:00:00Z";
  clock.step(3570);
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("active-rentals").size() == 2; }));
  EXPECT_TRUE(comes([&] { return hoursLeft() == 2; }));
  clock.step(60);
  EXPECT_TRUE(document()->downloadedMovie(movie));

  end = "2015-04-03T15:00:00Z";
  document()->setCurrentlyPlayingMovie(movie);  // while the old end passes
  clock.step(2 * 3600);
  document()->setCurrentlyPlayingMovie(nullptr);
  EXPECT_TRUE(comes([&] { return hoursLeft() == 48; }));

  auto sleep = [&] {
    document()->cleanDownloadsTimer()->invalidate();
    clock.step(49 * 3600);
    document()->cleanDownloadedMovies(false);
  };
  end = "2015-04-05T15:00:00Z";
  sleep();
  ASSERT_TRUE(document()->downloadedMovie(movie)) << "the rentals are still being fetched";
  EXPECT_TRUE(clock.await([&] {
    document()->cleanDownloadedMovies(false);
    return hoursLeft() == 47;
  }));

  setSharedInstance(WebDataSingleton::theClass(), make<WebDataSingleton>());  // without the rentals
  restart();
  movie = document()->downloadedMovie(movie);
  EXPECT_TRUE(movie && hoursLeft() == 47) << "the new end must be saved at once, in case the application crashes";

  sleep();
  clock.step(60);
  document()->cleanDownloadedMovies(false);
  EXPECT_FALSE(document()->downloadedMovie(movie)) << "an expired film makes room even if the device is used briefly";
}

TEST_F(FilmDownloads, IncludeCaptionsInTheViewersLanguage) {
  auto withCaptions = [&](const char* name) {
    auto movie = filmToDownload(name);
    auto remote = address(catalogue.address("captions/moth-season/fr.ttxt"));
    movie->setCaptionsURLs(dictionaryOf({{"fr", remote}}));
    return movie;
  };
  auto withoutCaptions = withCaptions("a");
  awaitEnd(download(withoutCaptions));
  EXPECT_EQ(withoutCaptions->captionsURLs()->count(), 0u);

  settings()->setCaptionsLanguage("en");
  auto otherLanguage = withCaptions("b");
  awaitEnd(download(otherLanguage));
  EXPECT_FALSE(as<NSURL>(otherLanguage->captionsURLs()["fr"])->isFileURL());

  settings()->setCaptionsLanguage("fr");
  catalogue.answerInstead(
      "captions", [](auto& exchange) { exchange.answer(200, "<p>Back soon</p>", "Content-Type: text/html\r\n"); });
  auto failed = withCaptions("c");
  awaitEnd(download(failed));
  auto movie = withCaptions("../d");
  awaitEnd(download(movie));
  auto isStored = [](const Ref<QVDMovie>& movie) {
    auto captions = as<NSURL>(movie->captionsURLs()["fr"]);
    return captions && captions->isFileURL();
  };
  EXPECT_TRUE(clock.await([&] { return isStored(movie); }));
  EXPECT_FALSE(isStored(failed));
  document()->movieWasDescribed(otherLanguage, "en");
  EXPECT_TRUE(clock.await([&] { return isStored(otherLanguage); })) << "the viewer has opened its page again";

  auto urls = as<NSMutableDictionary>(otherLanguage->captionsURLs()->mutableCopy());
  urls->setObjectForKey(address(catalogue.address("captions/moth-season/en.ttxt")), "en");
  otherLanguage->setCaptionsURLs(urls);
  settings()->setCaptionsLanguage("en");
  document()->movieWasDescribed(otherLanguage, "en");
  settings()->setCaptionsLanguage("fr");
  EXPECT_TRUE(clock.await([&] { return !catalogue.asked("en.ttxt").empty(); }));
  document()->movieWasDescribed(failed, "en");
  EXPECT_TRUE(clock.await([&] { return isStored(failed); }));
  EXPECT_TRUE(isStored(otherLanguage)) << "English captions replace those that the viewer wants again";
  auto path = LibraryFiles::captionsFile("../d")->path(), streamPath = movie->streamURL()->localURL()->path();
  EXPECT_TRUE(NSData::dataWithContentsOfFile(path)->text()->containsString("TextStream"));
  document()->removeObjectsForKey(arrayOf(movie), QVDDownloadedKey);
  EXPECT_FALSE(NSFileManager::defaultManager()->fileExistsAtPath(path));
  EXPECT_FALSE(NSFileManager::defaultManager()->fileExistsAtPath(streamPath));
  restart();
  EXPECT_FALSE(document()->objectsForKey(QVDDownloadedKey)->containsObject(movie))
      << "a removed film mustn't return after a restart";

  auto nameless = withCaptions("e");
  nameless->setIdentifier(nullptr);
  awaitEnd(download(nameless));
  EXPECT_TRUE(nameless->downloadedDate());
}

// The server of the captions is busy until the film is complete, and then until the application has ended.
TEST_F(FilmDownloads, FetchCaptionsUntilTheyArrive) {
  settings()->setCaptionsLanguage("fr");
  auto isStored = [](const Ref<QVDMovie>& movie) { return as<NSURL>(movie->captionsURLs()["fr"])->isFileURL(); };
  for (bool restarts : {false, true}) {
    catalogue.answerInstead("captions", [](auto& exchange) { exchange.answer(503, ""); });
    auto movie = filmToDownload(restarts ? "a" : "b");
    movie->setCaptionsURLs(dictionaryOf({{"fr", address(catalogue.address("captions/moth-season/fr.ttxt"))}}));
    awaitEnd(download(movie));
    EXPECT_TRUE(clock.await([&] { return !catalogue.asked("captions").empty(); }));
    EXPECT_TRUE(movie->downloadedDate() && !isStored(movie));
    if (restarts) restart();
    movie = document()->downloadedMovie(movie);
    EXPECT_TRUE(comes([&] { return isStored(movie); })) << restarts;
  }
}

// A server denies a request for good if it has no captions, but only for now if it is busy.
TEST_F(FilmDownloads, GiveUpDeniedCaptionsUntilTheNetworkChanges) {
  for (int status : {404, 503}) {
    auto path = "captions/" + std::to_string(status);
    catalogue.answerInstead(
        path, [=](auto& exchange) { exchange.answer(status, ""); }, 0);
    auto fetcher = make<CaptionsFetcher>(address(catalogue.address(path)), [](auto&) {});
    auto countRequests = [&] {
      for (int seconds = 0; seconds < 200; seconds += 5) {
        settle(clock);
        clock.step(5);
      }
      return catalogue.asked(path).size();
    };
    auto first = countRequests();
    EXPECT_EQ(countRequests() == first, status == 404);
    networkComesBack();
    EXPECT_GT(countRequests(), first + 1) << "several attempts are possible again";
  }
}

// The viewer wants captions in the other language, so the film is downloaded again. The former captions arrive after
// that, while a page still shows the former record.
TEST_F(FilmDownloads, KeepTheirCaptionsIfFormerOnesArriveLate) {
  auto listed = filmToDownload();
  auto captions = [&](const char* file) { return address(catalogue.address("captions/moth-season/") + file); };
  listed->setCaptionsURLs(dictionaryOf({{"en", captions("en.ttxt")}, {"fr", captions("fr.ttxt")}}));
  catalogue.answerInstead("en.ttxt", [](auto& exchange) { exchange.answer(503, ""); });
  settings()->setCaptionsLanguage("en");
  auto former = document()->downloadMovie(listed);
  EXPECT_TRUE(clock.await([&] { return !catalogue.asked("en.ttxt").empty(); }));
  document()->removeObjectsForKey(arrayOf(former), QVDDownloadedKey);
  settings()->setCaptionsLanguage("fr");
  auto movie = document()->downloadMovie(listed);
  auto file = LibraryFiles::captionsFile(movie->identifier());
  EXPECT_TRUE(clock.await([&] { return equal(movie->captionsURLs()["fr"], file); }));
  auto french = NSData::dataWithContentsOfFile(file->path())->string();
  EXPECT_TRUE(comes([&] { return catalogue.asked("en.ttxt").size() == 2; }));
  settle(clock);
  EXPECT_EQ(NSData::dataWithContentsOfFile(file->path())->string(), french);
}

TEST_F(FilmDownloads, StartOnceForEachFilm) {
  auto listed = filmToDownload();
  EXPECT_FALSE(document()->downloadedMovie(listed));
  auto movie = document()->downloadMovie(listed);
  EXPECT_NE(movie, listed);
  EXPECT_EQ(document()->downloadMovie(listed), movie);
  EXPECT_TRUE(clock.await([&] { return !!movie->downloadedDate(); }));
  EXPECT_EQ(document()->downloadMovie(film("moth-season")), movie);
  EXPECT_EQ(document()->objectsForKey(QVDDownloadedKey)->count(), 1u);
  EXPECT_EQ(catalogue.asked("streams").size(), 1u);
}

TEST_F(FilmDownloads, LeaveNoFilesBehindWhenTheFilmIsRemovedEarly) {
  auto image = UIImagePNGRepresentation(Canvas({2, 2}).image())->string();
  auto isGone = std::make_shared<std::atomic<bool>>(false);  // shared, because a response may outlast the test
  auto late = [&](std::string body, const char* type) {
    return [isGone, body, type](auto& exchange) {
      while (!*isGone) std::this_thread::yield();
      exchange.answer(200, body, type);
    };
  };
  catalogue.answerInstead("pictures", late(image, "Content-Type: image/png\r\n"));
  catalogue.answerInstead("captions", late("<TextStream/>", "Content-Type: text/xml\r\n"));
  settings()->setCaptionsLanguage("fr");
  auto movie = filmToDownload();
  movie->setCaptionsURLs(dictionaryOf({{"fr", address(catalogue.address("captions/a/fr.ttxt"))}}));
  movie->thumbnailURL()->setRemoteURL(address(catalogue.address("pictures/a/32x18.jpg")));
  awaitEnd(download(movie));
  EXPECT_TRUE(clock.await([&] { return catalogue.asked("pictures").size() && catalogue.asked("captions").size(); }));
  document()->removeObjectsForKey(arrayOf(movie), QVDDownloadedKey);
  *isGone = true;
  EXPECT_TRUE(clock.await([] { return !QWWebRequestManager::sharedManager()->numberOfRunningRequest(); }));
  clock.step();
  auto caches = NSSearchPathForDirectory(NSCachesDirectory);
  EXPECT_EQ(NSFileManager::defaultManager()->contentsOfDirectoryAtPath(caches)->description()->utf8(), "()");
}

TEST_F(FilmDownloads, StorePicturesWhicheverThreadWritesTheArchive) {
  auto movie = filmToDownload();
  movie->thumbnailURL()->setRemoteURL(address(catalogue.address("pictures/moth-season/32x18.jpg")));
  std::thread([&] { NSKeyedArchiver::archivedDataWithRootObject(movie); }).join();
  auto copy = movie->thumbnailURL()->localURL()->path();
  EXPECT_TRUE(clock.await([&] { return NSFileManager::defaultManager()->fileExistsAtPath(copy); }));
  EXPECT_FALSE(log.has("off the main thread"));
}

TEST_F(FilmDownloads, EndForFavouritesWhenTheyLeaveTheDownloads) {
  settings()->setCaptionsLanguage("fr");
  for (bool expires : {false, true}) {
    auto movie = filmToDownload();
    movie->setCaptionsURLs(dictionaryOf({{"fr", address(catalogue.address("captions/moth-season/fr.ttxt"))}}));
    awaitEnd(download(movie));
    EXPECT_TRUE(clock.await([&] { return as<NSURL>(movie->captionsURLs()["fr"])->isFileURL(); }));
    auto file = movie->streamURL()->localURL()->path();
    auto copy = as<QVDMovie>(movie->copy());
    document()->addObjectsForKey(arrayOf(expires ? movie : copy), QVDFavoritesKey);
    if (expires) {
      clock.step(600);  // the date is trusted after this time
      movie->setDownloadedDate(movie->downloadedDate()->dateByAddingTimeInterval(-48 * 3600));
      clock.step(2);
    } else {
      document()->removeObjectsForKey(arrayOf(movie), QVDDownloadedKey);
    }
    EXPECT_EQ(document()->objectsForKey(QVDDownloadedKey)->count(), 0u);
    EXPECT_FALSE(NSFileManager::defaultManager()->fileExistsAtPath(file));
    restart();
    auto favourite = as<QVDMovie>(document()->objectsForKey(QVDFavoritesKey)->firstObject());
    EXPECT_FALSE(favourite->streamURL()->localURL() || favourite->captionsURLs()->count() ||
                 favourite->downloadedDate());
    document()->removeObjectsForKey(arrayOf(favourite), QVDFavoritesKey);
  }
}

TEST_F(FilmDownloads, ContinueWhileTheirListIsClosed) {
  std::atomic<bool> isClosed{false};
  catalogue.answerInstead("slow", [&](auto& exchange) {
    while (!isClosed) std::this_thread::yield();
    exchange.answerPart(stream);
  });
  document()->retainObjectsForKey(QVDDownloadedKey);
  auto movie = filmToDownload("slow");
  download(movie);
  document()->releaseObjectsForKey(QVDDownloadedKey);
  clock.step(2);
  EXPECT_EQ(running(), 1u);
  isClosed = true;
  EXPECT_TRUE(clock.await([&] { return !running(); }));
  EXPECT_TRUE(document()->objects()[QVDDownloadedKey]);
  clock.step(2);
  EXPECT_FALSE(document()->objects()[QVDDownloadedKey]) << "the list is released when no download needs it";
  auto saved = as<QVDMovie>(document()->objectsForKey(QVDDownloadedKey)->firstObject());
  EXPECT_TRUE(saved && saved->downloadedDate());
}

TEST_F(FilmDownloads, StartAgainForARemovedFilm) {
  settings()->setMoviesWifiQuality(QVDMovieQuality480p);
  auto movie = filmToDownload();
  awaitEnd(download(movie));
  document()->removeObjectsForKey(arrayOf(movie), QVDDownloadedKey);
  settings()->setMoviesWifiQuality(QVDMovieQuality1080p);
  auto again = as<QVDMovie>(movie->copy());
  auto downloader = download(again);
  EXPECT_FALSE(again->downloadedDate()) << "it hasn't been downloaded again yet";
  awaitEnd(downloader);
  EXPECT_TRUE(again->downloadedDate());
  EXPECT_EQ(content(again), stream);
  EXPECT_EQ(catalogue.asked("720p").size(), 1u) << "in the current quality";
}

TEST_F(FilmDownloads, StopWhenTheFilmIsRemoved) {
  catalogue.answerInstead("slow", [](auto& exchange) { exchange.stall(); });
  auto movie = filmToDownload("slow");
  auto downloader = download(movie);
  auto request = downloader->request();
  networkComesBack();
  EXPECT_EQ(downloader->request(), request) << "the download is still running";
  document()->removeObjectsForKey(arrayOf(film("slow")), QVDDownloadedKey);
  EXPECT_FALSE(downloader->request());
  networkComesBack();
  EXPECT_FALSE(downloader->request()) << "the film has been removed";
}

}  // namespace
