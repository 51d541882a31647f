#include "app/Classes/Library/QVDDocument.h"

#include <algorithm>
#include <cmath>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ZUVOdeearance.h"
#include "app/Classes/Library/LibraryFiles.h"
#include "app/Classes/Library/QVDMovieDownloader.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWAlertView.h"
#include "platform/Foundation/RunLoops/NSTimer.h"
#include "platform/Foundation/Time/Clock.h"

IMPLEMENT(QVDDocument)

Ref<QVDDocument> QVDDocument::sharedDocument() { return sharedInstance<QVDDocument>(); }
void QVDDocument::init() {
  super::init();
  setDelegate(this);
  setPersistentKeys(make<NSMutableArray>());
  persistentKeys()->addObjectsFromArray(arrayOf(QVDFavoritesKey, QVDDownloadedKey));
  currentLanguage_ = sharedInstance<QVDUserDefaults>()->moviesLanguage();
}

static bool isLibraryList(const String& key) {
  return key->isEqualToString(QVDFavoritesKey) || key->isEqualToString(QVDDownloadedKey) ||
         key->isEqualToString(QVDDownloadersKey);
}

// ---- adding and removing

static void markAsDownloading(const Array& downloaders, bool are) {
  for (auto& object : *downloaders)
    if (auto downloader = as<QVDMovieDownloader>(object); downloader && downloader->movie())
      downloader->movie()->setDownloading(are);
}
static void cancelDownloads(const Array& downloaders) {
  markAsDownloading(downloaders, false);
  for (auto& object : *downloaders)
    if (auto downloader = as<QVDMovieDownloader>(object)) downloader->cancel();
}

void QVDDocument::addObjectsForKey(const Array& objects, const String& key) {
  if (!objects || !objects->count()) return;
  auto added = as<NSMutableArray>(objects->mutableCopy());
  if (key->isEqualToString(QVDFavoritesKey))
    for (auto& object : *objects)
      if (objectsForKey(key)->containsObject(object)) added->removeObject(object);
  if (isLibraryList(key))
    for (auto& each : *added)
      if (auto movie = as<QVDMovie>(each); movie && !movie->language()) movie->setLanguage(currentLanguage_);
  super::addObjectsForKey(added, key);
  if (key->isEqualToString(QVDDownloadersKey)) markAsDownloading(added, true);
}

// Returns `objects` together with the records of the same films in `list`. The records in the list know the films'
// files, while those in `objects` may come from the catalogue.
static Array withListedRecords(const Array& objects, const Array& list) {
  auto records = as<NSMutableArray>(objects->mutableCopy());
  for (auto& object : *objects)
    if (auto index = list->indexOfObject(object); index != NSNotFound) records->addObject(list[index]);
  return records;
}
void QVDDocument::removeObjectsForKey(const Array& objects, const String& key) {
  if (!objects || !objects->count()) return;
  auto removed = objects->copied(), known = withListedRecords(objects, objectsForKey(key));
  if (key->isEqualToString(QVDDownloadersKey)) cancelDownloads(removed);
  super::removeObjectsForKey(removed, key);
  if (key->isEqualToString(QVDDownloadedKey)) removeDownloadersOfMovies(removed);
  bool wereDownloaded = key->isEqualToString(QVDDownloadedKey);
  if (!wereDownloaded && !key->isEqualToString(QVDFavoritesKey)) return;
  auto favourites = objectsForKey(QVDFavoritesKey), downloaded = objectsForKey(QVDDownloadedKey);
  auto files = wereDownloaded ? LibraryFiles::forgetDownloads(known, downloaded, favourites) : LibraryFiles::Paths();
  // The files are deleted before the lists are saved, because the archives may need their space on a full disk.
  LibraryFiles::removeFiles(known, {favourites, downloaded}, files);
  saveObjectsForKey(QVDFavoritesKey);
  if (wereDownloaded) saveObjectsForKey(key);
}
void QVDDocument::removeDownloadersOfMovies(const Array& movies) {
  auto downloaders = objectsForKey(QVDDownloadersKey);
  auto removed = make<NSMutableArray>();
  for (auto& movie : *movies)
    if (auto index = downloaders->indexOfObject(movie); index != NSNotFound) removed->addObject(downloaders[index]);
  removeObjectsForKey(removed, QVDDownloadersKey);
}

void QVDDocument::removeAllObjectsForKey(const String& key) {
  if (key->isEqualToString(QVDDownloadersKey)) cancelDownloads(objectsForKey(key)->copied());
  super::removeAllObjectsForKey(key);
  if (key->isEqualToString(QVDDownloadedKey)) removeAllObjectsForKey(QVDDownloadersKey);
}

// ---- downloads

Ref<QVDMovie> QVDDocument::downloadedMovie(const Ref<QVDMovie>& movie) {
  auto downloaded = objectsForKey(QVDDownloadedKey);
  auto index = downloaded->indexOfObject(movie);
  return index == NSNotFound ? nullptr : as<QVDMovie>(downloaded[index]);
}
Ref<QVDMovie> QVDDocument::downloadMovie(const Ref<QVDMovie>& movie) {
  if (auto known = downloadedMovie(movie)) return known;
  auto copy = as<QVDMovie>(movie->copy());
  addObjectsForKey(arrayOf(QVDMovieDownloader::downloaderWithMovie(copy)), QVDDownloadersKey);
  addObjectsForKey(arrayOf(copy), QVDDownloadedKey);
  save();
  return copy;
}

// The list of downloaded films is kept while downloads are running, even if no screen uses it.
void QVDDocument::removeList(const String& key) {
  if (key->isEqualToString(QVDDownloadedKey)) {
    isDownloadedClosed_ = objectsForKey(QVDDownloadersKey)->count();
    if (isDownloadedClosed_) return saveObjectsForKey(key);
  }
  super::removeList(key);
}

// ---- failed saves. The viewer is alerted once, and again only after saving has worked.

void QVDDocument::documentDidSaveObjectsForKey(const Ref<QVDPersistentDocument>&, const Array&, const String& key) {
  unsavedKeys_.erase(key->utf8());
}
void QVDDocument::documentCouldNotSaveObjectsForKey(const Ref<QVDPersistentDocument>&, const String& key) {
  bool isKnown = !unsavedKeys_.empty();
  unsavedKeys_.insert(key->utf8());
  if (isKnown) return;
  auto alert =
      make<QWAlertView>(QWLocalizedStringWithString("kNotSavedTitle"), QWLocalizedStringWithString("kNotSavedMessage"));
  alert->addButtonWithTitleAction(QWLocalizedStringWithString("Ok"), nullptr);
  alert->show();
}

// ---- the language of the films

void QVDDocument::setCurrentLanguage(String language) {
  if (equal(language, currentLanguage_)) return;
  change("currentLanguage", [&] {  // observers must find the lists already emptied
    currentLanguage_ = language ? as<NSString>(language->copy()) : nullptr;
    reloadCatalogueLists();
  });
}
void QVDDocument::reloadCatalogueLists() {
  std::vector<Ref<QWFeedSource>> catalogue;
  for (auto& [key, source, hash] : dataSources())
    if (!isLibraryList(as<NSString>(key))) catalogue.push_back(as<QWFeedSource>(source));
  for (auto& source : catalogue) source->reset();
  auto keys = objects()->allKeys();
  for (auto& key : *keys)
    if (!isLibraryList(as<NSString>(key))) removeAllObjectsForKey(as<NSString>(key));
  for (auto& source : catalogue) fetchNextItems(source, 10);
}

Array QVDDocument::moviesInOtherLanguages() {
  auto movies = make<NSMutableArray>();
  for (auto key : {QVDFavoritesKey, QVDDownloadedKey})
    for (auto& each : objectsForKey(key))
      if (auto movie = as<QVDMovie>(each); movie && !equal(movie->language(), currentLanguage_))
        movies->addObject(movie);
  return movies;
}
// Saves the library one second later, because the texts of many films may arrive in a row.
void QVDDocument::movieWasDescribed(const Ref<QVDMovie>& movie, const String& language) {
  movie->setLanguage(language);
  auto isListed = [&](auto key) { return objectsForKey(key)->indexOfObjectIdenticalTo(movie) != NSNotFound; };
  if (isListed(QVDDownloadedKey)) QVDMovieDownloader::fetchCaptions(movie);  // the viewer may have chosen others
  if (!isListed(QVDFavoritesKey) && !isListed(QVDDownloadedKey)) return;
  if (std::exchange(isSaveScheduled_, true)) return;
  constexpr double delay = 1;
  auto save = [this] {
    isSaveScheduled_ = false;
    this->save();
  };
  performBlockAfterDelay(self(), save, delay);
}

// ---- expiry of downloaded films

void QVDDocument::documentDidLoadObjectsForKey(const Ref<QVDPersistentDocument>&, const Array& objects,
                                               const String& key) {
  auto withoutStream = LibraryFiles::forgetMissingFiles(objects);
  if (!key->isEqualToString(QVDDownloadedKey)) return;
  removeObjectsForKey(withoutStream, key);  // for example films whose removal could not be saved
  cleanDownloadedMovies(true);
  if (auto previous = cleanDownloadsTimer()) previous->invalidate();
  setCleanDownloadsTimer(NSTimer::scheduledTimerWithTimeIntervalTargetSelectorUserInfoRepeats(
      1, this, "cleanDownloads:", userInfo(), true));
}
Dictionary QVDDocument::userInfo() const { return dictionaryOf({{"document", self()}}); }
void QVDDocument::cleanDownloads(const Object&) {
  cleanDownloadedMovies(false);
  bool isClosed = isDownloadedClosed_ && !objectsRefCount()[QVDDownloadedKey];
  if (isClosed && !objectsForKey(QVDDownloadersKey)->count()) removeList(QVDDownloadedKey);
}

// Adjusts the start of the 48 hours for films that aren't rented. If the device's date was set after a download in this
// run of the application, the start moves by the same time. If a wrong date has put the start into the future, it
// becomes the current date.
static void adjustDownloadDate(const Ref<QVDMovie>& movie, const DateWatch& date, double dateChange) {
  auto downloadDate = movie->downloadedDate();
  if (!downloadDate || movie->rentalDate()) return;
  if (dateChange && date.isSinceStart(downloadDate->timeIntervalSince1970() + dateChange))
    movie->setDownloadedDate(downloadDate->dateByAddingTimeInterval(dateChange));
  else if (date.isSettled() && downloadDate->timeIntervalSinceNow() > 0)
    movie->setDownloadedDate(NSDate::date());
}
// Updates the remaining time of the film and returns whether it has expired. While the date may be wrong, no film
// expires. After the date was set, the last known remaining time stays for ten minutes.
bool QVDDocument::updateRemainingTimeAndCheckExpiry(const Ref<QVDMovie>& movie) {
  if (movie == currentlyPlayingMovie() || (dateWatch_.wasSet() && movie->timeIntervalBeforeDying() > 0)) return false;
  auto since = movie->downloadedDate()->timeIntervalSinceNow();
  auto left = ZUVOdeearance::movieExpirationDuration() + (movie->rentalDate() ? since : std::min(since, 0.0));
  constexpr double lastMinute = 60;
  bool endsSoon = left < lastMinute && movie->timeIntervalBeforeDying() >= lastMinute;
  if (endsSoon && movie->rentalDate()) {
    WebDataSingleton::sharedInstance()->fetchRentalsIfOnline();  // it may have been extended on the site
    earliestExpiry_ = Clock::current().uptimeAfter(lastMinute);  // the end may have passed during a sleep or a film
  }
  movie->setTimeIntervalBeforeDying(std::max(left, 0.0));
  return left < 0 && dateWatch_.isSettled() && Clock::current().uptime() >= earliestExpiry_;
}
void QVDDocument::cleanDownloadedMovies(bool restart) {
  if (!restart && !objects()[QVDDownloadedKey]) return;  // the list isn't in use
  auto expired = make<NSMutableArray>();
  auto dateChange = dateWatch_.detectChange();
  auto downloaded = objectsForKey(QVDDownloadedKey)->copied();
  for (auto& object : *downloaded) {
    auto movie = as<QVDMovie>(object);
    if (!movie) continue;
    QVDMovieDownloader::updateRentalDate(movie);  // the rental may have been extended
    adjustDownloadDate(movie, dateWatch_, dateChange);
    if (!movie->downloadedDate()) {
      if (restart && !objectsForKey(QVDDownloadersKey)->containsObject(movie))
        addObjectsForKey(arrayOf(QVDMovieDownloader::downloaderWithMovie(movie)), QVDDownloadersKey);
    } else if (updateRemainingTimeAndCheckExpiry(movie)) {
      movie->setDownloadedDate(nullptr);
      expired->addObject(movie);
    } else if (restart) {
      QVDMovieDownloader::fetchCaptions(movie);  // the application may have ended before they arrived
    }
  }
  removeObjectsForKey(expired, QVDDownloadedKey);
}

String QVDDocument::timeValidityDescriptionForMovieUnit(const Ref<QVDMovie>& movie, bool unit) {
  double seconds = movie->timeIntervalBeforeDying();
  auto countOrUnit = [&](double count, const char* singular, const char* plural) -> String {
    return unit ? QWLocalizedStringWithString(count == 1 ? singular : plural) : format("%ld", int64_t(count));
  };
  if (!movie->downloadedDate()) return "";
  if (seconds / 3600 > 1) return countOrUnit(std::ceil(seconds / 3600), "hour", "hours");
  if (seconds / 60 > 1) return countOrUnit(std::trunc(seconds / 60), "minute", "minutes");
  return seconds < 1 ? String("") : countOrUnit(std::trunc(seconds), "second", "seconds");
}
String QVDDocument::timeValidityDescriptionForMovie(const Ref<QVDMovie>& movie) {
  return timeValidityDescriptionForMovieUnit(movie, false);
}
String QVDDocument::unitValidityDescriptionForMovie(const Ref<QVDMovie>& movie) {
  return timeValidityDescriptionForMovieUnit(movie, true);
}
