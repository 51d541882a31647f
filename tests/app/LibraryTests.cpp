#include "app/Classes/Films/FilmActions.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Library/LibraryFiles.h"
#include "app/Classes/Library/QVDMovieDownloader.h"
#include "tests/Finger.h"
#include "tests/app/Viewer.h"

namespace {

struct Library : Viewer {
  static bool exists(const String& path) { return NSFileManager::defaultManager()->fileExistsAtPath(path); }
  static std::string titles(const char* list) {
    std::string all;
    for (auto& film : document()->objectsForKey(list)) all += as<QVDMovie>(film)->identifier()->utf8() + " ";
    return all;
  }
  // Returns a film whose picture is a file on this device.
  static Ref<QVDMovie> filmWithFile(const String& identifier, const String& path) {
    auto movie = film(identifier);
    movie->thumbnailURL()->setLocalURL(NSURL::fileURLWithPath(path));
    return movie;
  }
};

TEST_F(Library, StoresEachFavouriteOnce) {
  document()->addObjectsForKey(arrayOf(film("a")), QVDFavoritesKey);
  document()->addObjectsForKey(arrayOf(film("a"), film("b")), QVDFavoritesKey);
  document()->save();
  restart();
  auto favourites = document()->objectsForKey(QVDFavoritesKey);
  ASSERT_EQ(favourites->count(), 2u);
  EXPECT_TRUE(film("b")->isEqual(favourites[1]));
}

TEST_F(Library, ReportsOnceThatItCanNotBeSaved) {
  auto messages = [] {
    int count = 0;
    while (Finger::canReach("kNotSavedTitle")) {
      ++count;
      Screen screen;
      screen.tapButton("Ok");
      screen.clock.step(1);
    }
    return count;
  };
  document()->addObjectsForKey(arrayOf(film("a")), QVDFavoritesKey);
  document()->objectsForKey(QVDDownloadedKey);
  auto file = home.at("Documents/favorites.archive")->utf8();
  for (int isFull : {1, 2}) {
    std::filesystem::remove_all(file);
    std::filesystem::create_directories(file + "/in the way");
    for (int i = 0; i < 3; ++i) document()->save();  // the other list can still be saved
    clock.step(1);
    EXPECT_EQ(messages(), 1) << isFull;
    EXPECT_EQ(document()->objectsForKey(QVDFavoritesKey)->count(), 1u);
    std::filesystem::remove_all(file);
    document()->save();
  }
}

TEST_F(Library, DeletesOnlyItsOwnUnusedFiles) {
  auto documents = NSSearchPathForDirectory(NSDocumentDirectory);
  auto shared = home.write("Documents/shared.png", "x"), unshared = home.write("Documents/alone.png", "x");
  auto foreign = home.write("foreign.png", "x");
  auto favourites =
      arrayOf(filmWithFile("a", shared), filmWithFile("b", unshared), filmWithFile("c", foreign),
              filmWithFile("d", documents->stringByAppendingString("/../foreign.png")), filmWithFile("e", documents));
  document()->addObjectsForKey(favourites, QVDFavoritesKey);
  auto downloaded = filmWithFile("a", shared);
  downloaded->setDownloadedDate(NSDate::date());
  document()->addObjectsForKey(arrayOf(downloaded), QVDDownloadedKey);
  document()->removeObjectsForKey(favourites, QVDFavoritesKey);
  EXPECT_TRUE(exists(shared) && exists(foreign) && exists(documents));
  EXPECT_FALSE(exists(unshared));
  document()->removeObjectsForKey(arrayOf(film("a")), QVDDownloadedKey);
  EXPECT_FALSE(exists(shared)) << "the file belongs to the record in the list, not to the given one";
}

TEST_F(Library, DropsDownloadsWhoseFilesAreMissing) {
  for (auto name : {"a", "b"}) {
    auto movie = film(name);
    movie->setStreamURL(make<QVDStreamUrlResource>());
    movie->streamURL()->setLocalURL(NSURL::fileURLWithPath(home.write(format("Documents/%s.mp4", name), "x")));
    movie->setDownloadedDate(NSDate::date());
    for (auto list : {QVDDownloadedKey, QVDFavoritesKey}) document()->addObjectsForKey(arrayOf(movie), list);
  }
  document()->save();
  std::filesystem::remove(
      home.at("Documents/a.mp4")->utf8());  // as if the removal of film a couldn't be saved on a full disk
  restart();
  EXPECT_EQ(titles(QVDDownloadedKey), "b ");
  EXPECT_TRUE(exists(home.at("Documents/b.mp4")));
  auto favourites = document()->objectsForKey(QVDFavoritesKey);
  ASSERT_EQ(favourites->count(), 2u);
  EXPECT_FALSE(as<QVDMovie>(favourites[0])->streamURL()->localURL());
  EXPECT_TRUE(as<QVDMovie>(favourites[1])->streamURL()->localURL());
}

// Records whether a file still exists when a list is saved.
class SaveWatcher : public NSObject, public QVDPersistentDocumentDelegate {
  OBJECT(SaveWatcher, NSObject)
  void documentDidLoadObjectsForKey(const Ref<QVDPersistentDocument>&, const Array&, const String&) override {}
  void documentDidSaveObjectsForKey(const Ref<QVDPersistentDocument>&, const Array&, const String&) override {
    ++saves;
    EXPECT_FALSE(Library::exists(file));
  }
  String file;
  int saves = 0;
};
IMPLEMENT(SaveWatcher)

TEST_F(Library, DeletesFilesBeforeItSaves) {
  auto watcher = make<SaveWatcher>();
  for (auto list : {QVDFavoritesKey, QVDDownloadedKey}) {
    watcher->file = home.write("Documents/a.png", "x");
    document()->addObjectsForKey(arrayOf(filmWithFile("a", watcher->file)), list);
    document()->setDelegate(watcher);
    document()->removeObjectsForKey(arrayOf(film("a")), list);
    document()->setDelegate(document());
  }
  EXPECT_EQ(watcher->saves, 3) << "removing a download saves both lists";
}

TEST_F(Library, NamesFilesSafelyWhateverAFilmIsCalled) {
  auto caches = NSSearchPathForDirectory(NSCachesDirectory)->utf8() + "/";
  for (auto& name : {std::string("../../x"), std::string("a/b"), std::string(".."), std::string(3000, 'e')}) {
    auto path = LibraryFiles::captionsFile(name)->path()->utf8();
    EXPECT_TRUE(path.starts_with(caches) && path.find('/', caches.size()) == path.npos) << path;
    EXPECT_TRUE(make<NSData>("x")->writeToFileAtomically(path)) << path;
  }
  EXPECT_EQ(LibraryFiles::captionsFile("alba-2")->path()->utf8(), caches + "alba-2.ttxt");
}

TEST_F(Library, MarksFilmsWhileTheyAreDownloaded) {
  for (bool all : {false, true}) {
    auto movie = film("a");
    document()->addObjectsForKey(arrayOf(movie), QVDDownloadedKey);
    document()->addObjectsForKey(arrayOf(QVDMovieDownloader::downloaderWithMovie(movie)), QVDDownloadersKey);
    EXPECT_EQ(movie->downloading(), 1);
    if (all)
      document()->removeAllObjectsForKey(QVDDownloadedKey);
    else
      document()->removeObjectsForKey(arrayOf(film("a")), QVDDownloadedKey);
    EXPECT_EQ(movie->downloading(), 0);
    EXPECT_EQ(document()->objectsForKey(QVDDownloadersKey)->count(), 0u);
  }
}

TEST_F(Library, ResumesUnfinishedDownloadsAfterAStart) {
  document()->addObjectsForKey(arrayOf(film("a")), QVDDownloadedKey);
  clock.step(2);
  EXPECT_EQ(document()->objectsForKey(QVDDownloadersKey)->count(), 0u)
      << "unfinished downloads are only resumed at the start";
  document()->save();
  restart();
  EXPECT_EQ(document()->objectsForKey(QVDDownloadedKey)->count(), 1u);
  EXPECT_TRUE(document()->objectsForKey(QVDDownloadersKey)->containsObject(film("a")));
  document()->cleanDownloadedMovies(true);
  EXPECT_EQ(document()->objectsForKey(QVDDownloadersKey)->count(), 1u) << "each download is resumed once";
}

TEST_F(Library, ShowsTheTimeLeftAndRemovesFilmsAfterTwoDays) {
  const std::tuple<double, const char*, const char*> cases[] = {
      {5400, "2", "hours"}, {3600, "60", "minutes"}, {90, "1", "minute"},    {60, "60", "seconds"},
      {1, "1", "second"},   {0.5, "", ""},           {172800, "48", "hours"}};
  auto movie = film("a");
  movie->setDownloadedDate(NSDate::dateWithTimeIntervalSinceNow(10 - 48 * 3600));
  for (auto& [seconds, number, unit] : cases) {
    movie->setTimeIntervalBeforeDying(seconds);
    EXPECT_EQ(QVDDocument::timeValidityDescriptionForMovie(movie)->utf8(), number) << seconds;
    EXPECT_EQ(QVDDocument::unitValidityDescriptionForMovie(movie)->utf8(), unit) << seconds;
  }
  auto playing = film("b");
  playing->setDownloadedDate(movie->downloadedDate());
  clock.step(600);  // the device's clock is trusted after this time
  for (auto& each : {movie, playing}) each->setDownloadedDate(NSDate::dateWithTimeIntervalSinceNow(10 - 48 * 3600));
  document()->addObjectsForKey(arrayOf(movie, playing), QVDDownloadedKey);
  document()->setCurrentlyPlayingMovie(playing);
  clock.step(4);
  EXPECT_NEAR(movie->timeIntervalBeforeDying(), 6, 1);
  clock.step(8);
  EXPECT_EQ(document()->objectsForKey(QVDDownloadedKey)->count(), 1u);
  EXPECT_FALSE(movie->downloadedDate());
  document()->setCurrentlyPlayingMovie(nullptr);
  clock.step(1);
  EXPECT_EQ(document()->objectsForKey(QVDDownloadedKey)->count(), 0u);
}

// The date is wrong for a while and then corrected. All these films have hours left, so none may be deleted.
TEST_F(Library, LosesNoFilmToAWrongDate) {
  constexpr double hour = 3600, day = 24 * hour;
  auto addDownload = [&](const char* name, double hoursLeft) {
    auto movie = film(name);
    movie->setDownloadedDate(NSDate::dateWithTimeIntervalSinceNow((hoursLeft - 48) * hour));
    document()->addObjectsForKey(arrayOf(movie), QVDDownloadedKey);
    return movie;
  };
  auto timeLeft = [](const Ref<QVDMovie>& movie) {
    return QVDDocument::timeValidityDescriptionForMovie(movie)->utf8() + " " +
           QVDDocument::unitValidityDescriptionForMovie(movie)->utf8();
  };
  auto free = addDownload("free", 40), rented = addDownload("rented", 30);
  rented->setRentalDate(rented->downloadedDate());
  clock.step(700);
  for (double error : {3 * day, -3 * day, 4000 * day}) {
    clock.setDateWrongBy(error);
    clock.step(300);
    EXPECT_EQ(timeLeft(free) + ", " + timeLeft(rented), "40 hours, 30 hours") << error / day;
    clock.setDateWrongBy(0);
    clock.step(700);
    EXPECT_EQ(titles(QVDDownloadedKey), "free rented ") << error / day;
  }

  clock.setDateWrongBy(-4000 * day);  // the date jumps to the past when the clock's battery is empty
  restart();
  document()->objectsForKey(QVDDownloadedKey);
  clock.step(700);
  auto duringWrongDate = addDownload("early", 48);
  clock.step(2 * hour);
  clock.setDateWrongBy(0);
  clock.step(700);
  EXPECT_EQ(timeLeft(duringWrongDate), "46 hours");

  auto fromTheFuture = addDownload("late", 48);
  fromTheFuture->setDownloadedDate(NSDate::dateWithTimeIntervalSinceNow(3650 * day));
  clock.step(1);
  EXPECT_EQ(timeLeft(fromTheFuture), "48 hours");
  clock.step(49 * hour);
  EXPECT_EQ(titles(QVDDownloadedKey), "") << "the date has been correct for a while, so films expire";
}

// The date may also be wrong when the application starts, so films that seem to have expired stay for ten minutes. They
// can't be watched without another rental meanwhile.
TEST_F(Library, KeepsExpiredFilmsForTenMinutesAfterAStart) {
  auto movie = film("a");
  movie->setIs_free(false);
  movie->setDownloadedDate(NSDate::dateWithTimeIntervalSinceNow(-47 * 3600));
  document()->addObjectsForKey(arrayOf(movie), QVDDownloadedKey);
  clock.step(1);
  EXPECT_FALSE(hasToBeRented(movie));
  movie->setDownloadedDate(NSDate::dateWithTimeIntervalSinceNow(-50 * 3600));
  document()->save();
  restart();
  EXPECT_EQ(titles(QVDDownloadedKey), "a ");
  EXPECT_TRUE(hasToBeRented(document()->downloadedMovie(movie)));
  clock.step(599);
  EXPECT_EQ(titles(QVDDownloadedKey), "a ");
  clock.step(2);
  EXPECT_EQ(titles(QVDDownloadedKey), "");
}

TEST_F(Library, ReloadsTheCataloguesListsInAnotherLanguage) {
  auto films = feedSourceWithDocumentForKey(document(), "films");
  auto favourites = feedSourceWithDocumentForKey(document(), QVDFavoritesKey);
  document()->setDataSourceForKey(films, "films");
  document()->setDataSourceForKey(favourites, QVDFavoritesKey);
  document()->addObjectsForKey(arrayOf(film("a")), "films");
  document()->addObjectsForKey(arrayOf(film("a")), QVDFavoritesKey);
  fetchNextItems(films, 1);
  films->addItems(arrayOf(film("old")));
  films->setHasMore(false);
  settings()->setMoviesLanguage("fr");
  clock.step();
  EXPECT_EQ(document()->objectsForKey("films")->count(), 0u);
  EXPECT_EQ(document()->objectsForKey(QVDFavoritesKey)->count(), 1u);
  EXPECT_TRUE(films->isFetching() && !favourites->isFetching());
  EXPECT_EQ(films->range(), (NSRange{0, 10}));
  films->addItems(arrayOf(film("b")));
  clock.step();
  document()->setCurrentLanguage("fr");
  EXPECT_EQ(document()->objectsForKey("films")->count(), 1u);
}

TEST_F(Library, ReloadsAReleasedListInAnotherLanguage) {
  auto films = feedSourceWithDocumentForKey(document(), "films");
  document()->setDataSourceForKey(films, "films");
  fetchNextItems(films, 2);
  document()->retainObjectsForKey("films");
  document()->releaseObjectsForKey("films");
  films->addItems(arrayOf(film("old")));
  clock.step();
  EXPECT_EQ(document()->objectsForKey("films")->count(), 0u) << "the page belongs to the released list";
  films->setHasMore(false);
  EXPECT_TRUE(fetchNextItems(films, 1)) << "the source is still in use";
  films->addItems(arrayOf(film("a")));
  clock.step();
  EXPECT_EQ(document()->objectsForKey("films")->count(), 1u);
  settings()->setMoviesLanguage("fr");
  EXPECT_EQ(films->range(), (NSRange{0, 10}));
  EXPECT_TRUE(films->isFetching());
}

class LanguageReader : public NSObject {
  OBJECT(LanguageReader, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    films = int(QVDDocument::sharedDocument()->objectsForKey("films")->count());
  }
  int films = -1;
};
IMPLEMENT(LanguageReader)

TEST_F(Library, EmptiesItsListsBeforeItReportsAnotherLanguage) {
  document()->addObjectsForKey(arrayOf(film("a")), "films");
  auto reader = make<LanguageReader>();
  document()->addObserverForKeyPathOptionsContext(reader, "currentLanguage", 0);
  settings()->setMoviesLanguage("fr");
  EXPECT_EQ(reader->films, 0);
}

TEST_F(Library, RemembersThePagesOfGrids) {
  EXPECT_EQ(document()->currentPageForKey("grid"), -1);
  document()->setCurrentPageForKey(3, "grid");
  EXPECT_EQ(document()->currentPageForKey("grid"), 3);
  document()->removePageForKey("grid");
  EXPECT_EQ(document()->currentPageForKey("grid"), -1);
}

}  // namespace
