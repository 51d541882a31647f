#include "app/Classes/Library/QVDMovieDownloader.h"

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Catalogue/WebDataSingleton.h"
#include "app/Classes/Framework/ResponseValues.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "app/Classes/Library/CaptionsFetcher.h"
#include "app/Classes/Library/LibraryFiles.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Web/NSURLError.h"
#include "platform/Foundation/XML/NSXMLDocument.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(QVDMovieDownloader)

Ref<NSURL> QVDMovieDownloader::localURLForMovie(const Ref<QVDMovie>&) { return LibraryFiles::newStreamFile(); }

Ref<QVDMovieDownloader> QVDMovieDownloader::downloaderWithMovie(const Ref<QVDMovie>& movie) {
  auto downloader = make<QVDMovieDownloader>();
  downloader->setMovie(movie);
  movie->setDownloadedDate(nullptr);  // the film may have been downloaded before
  if (!downloader->canContinuePartialFile()) movie->setRentalDate(nullptr);
  updateRentalDate(movie);
  if (!sharedInstance<QVDUserDefaults>()->captionsEnabled()) movie->setCaptionsURLs(make<NSDictionary>());
  fetchCaptions(movie);
  downloader->fetchStream();
  if (downloader->request()) downloader->beginBackgroundTask();
  return downloader;
}
void QVDMovieDownloader::init() {
  super::init();
  setDelegate(this);
  auto reachability = ZUVOdeDelegateMessageHandler::sharedMessageHandler()->reachability();
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "onNotification:", kNetworkReachabilityChangedNotification, reachability);
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "onNotification:", UIApplicationWillEnterForegroundNotification, nullptr);
}
void QVDMovieDownloader::dealloc() {
  endBackgroundTask();
  super::dealloc();
}

bool QVDMovieDownloader::isEqual(const Object& other) const {
  auto downloader = as<QVDMovieDownloader>(other);
  auto theirs = downloader ? downloader->movie() : as<QVDMovie>(other);
  return theirs && movie() && theirs->isEqual(movie());
}

// Returns the `downloadedDate` that the viewer was promised, or null if the film's rental isn't known yet.
static Date promisedDate(const Ref<QVDMovie>& movie) {
  if (movie->rentalDate()) return movie->rentalDate();
  return movie->awaitsRentalDate() ? nullptr : movie->downloadedDate();
}
void QVDMovieDownloader::updateRentalDate(const Ref<QVDMovie>& movie) {
  auto rental = movie->is_free() ? nullptr : WebDataSingleton::rentalOfFilm(movie->identifier());
  if (!rental || !dateFrom(rental["expiration_date"])) return;
  auto date = WebDataSingleton::getExpirationDateForRental(rental);
  if (auto promised = promisedDate(movie); promised && date->compare(promised) <= 0) return;
  movie->setRentalDate(date);
  movie->setAwaitsRentalDate(false);
  if (!movie->downloadedDate()) return;
  movie->setDownloadedDate(date);
  QVDDocument::sharedDocument()->save();  // the catalogue may be out of reach after the next start
}

// ---- captions

// Belongs to the film, because the captions may arrive after the download has ended.
static constexpr Attached<Ref<CaptionsFetcher>> captionsFetcher{"captionsFetcher"};

static String chosenLanguage() { return sharedInstance<QVDUserDefaults>()->captionsLanguage(); }
static Ref<NSURL> chosenCaptions(const QVDMovie& movie) {
  auto language = chosenLanguage();
  auto captions = movie.captionsURLs();
  return captions && language ? as<NSURL>(captions[language]) : nullptr;
}
void QVDMovieDownloader::fetchCaptions(const Ref<QVDMovie>& movie) {
  auto remote = chosenCaptions(*movie);
  if (!remote || remote->isFileURL() || !movie->identifier()) return;
  auto saveCaptions = [language = chosenLanguage(), film = Weak<QVDMovie>(movie)](const Ref<MovieCaption>& captions) {
    auto movie = film.get();
    auto document = QVDDocument::sharedDocument();
    auto downloaded = document->objectsForKey(QVDDownloadedKey);
    if (!movie || downloaded->indexOfObjectIdenticalTo(movie) == NSNotFound) return;  // removed, or downloaded again
    auto chosen = chosenCaptions(*movie);
    if (chosen && chosen->isFileURL()) return;  // the viewer has gone back to the captions that are stored
    auto local = LibraryFiles::captionsFile(movie->identifier());
    Ref<NSError> reason;
    if (!captions->document()->XMLData()->writeToFileAtomically(local->path(), &reason))
      return NSLog("%@", reason->localizedDescription());
    movie->setCaptionsURLs(dictionaryOf({{language, local}}));
    document->save();
  };
  captionsFetcher.set(*movie, make<CaptionsFetcher>(remote, saveCaptions));
}

// ---- the stream

// Returns whether there is a partial file, and enough is known to check that the server still has the same version.
bool QVDMovieDownloader::canContinuePartialFile() const {
  auto stream = movie()->streamURL();
  if (!stream || !stream->downloadedURL() || !stream->localURL() || !stream->localURL()->isFileURL()) return false;
  PartialDownload file{int64_t(movie()->expectedLength()), stream->downloadedVersion()};
  return file.canBeContinued() && NSFileManager::defaultManager()->fileSizeAtPath(stream->localURL()->path()) > 0;
}

// A partial file is continued from the URL where it started, because the viewer's settings may select another one by
// now.
void QVDMovieDownloader::fetchStream() {
  auto stream = movie()->streamURL();
  if (!stream) return NSLog("%@ has no stream that could be downloaded", movie()->identifier());
  if (canContinuePartialFile()) {
    setExpectedLength(movie()->expectedLength());
    setVersion(stream->downloadedVersion());
  } else {
    bool wasBegun = stream->downloadedURL() && stream->localURL() && stream->localURL()->isFileURL();
    if (wasBegun) NSFileManager::defaultManager()->removeItemAtPath(stream->localURL()->path());
    stream->setLocalURL(localURLForMovie(movie()));
    stream->setDownloadedURL(stream->remoteURL());
    stream->setDownloadedVersion(nullptr);
    movie()->setExpectedLength(0);
    isNewFile_ = true;
  }
  downloadContentOfURLToLocalURL(stream->downloadedURL(), stream->localURL());
}

void QVDMovieDownloader::downloaderDidReceivedLength(const Ref<QVDDownloader>&, uint64_t length) {
  auto film = movie();
  auto stream = film ? film->streamURL() : nullptr;
  if (!stream) return;
  bool isKnown = film->expectedLength() == length && equal(stream->downloadedVersion(), file().version);
  if (!std::exchange(isNewFile_, false) && isKnown) return;
  film->setExpectedLength(length);
  stream->setDownloadedVersion(file().version);
  QVDDocument::sharedDocument()
      ->save();  // after a crash, the file can only be continued or deleted if the archive names it
}
void QVDMovieDownloader::downloaderDidDownloadContent(const Ref<QVDDownloader>&, const Object&) {
  KeepAlive alive(this);
  if (auto film = movie()) {
    updateRentalDate(film);
    film->setAwaitsRentalDate(!film->is_free() && !film->rentalDate());
    film->setDownloadedDate(!film->is_free() && film->rentalDate() ? film->rentalDate() : NSDate::date());
  }
  auto document = QVDDocument::sharedDocument();
  document->removeObjectsForKey(arrayOf(this), QVDDownloadersKey);
  document->cleanDownloadedMovies(false);  // computes the remaining time at once
  document->save();
  endBackgroundTask();
}

// ---- retrying after a failure

static constexpr char refused[] = "kDownloadRefused", full[] = "kDiskFull";

static bool isCertificateError(const NSError& error) {
  return equal(error.domain(), NSURLErrorDomain) && error.code() == NSURLErrorServerCertificateUntrusted;
}
static const char* obstacleForError(const NSError& error) {
  auto code = error.code();
  bool isAnswer = equal(error.domain(), QVDWebRequestHTTPErrorDomain);
  bool isFinal = equal(error.domain(), NSURLErrorDomain) &&
                 (code == NSURLErrorUserCancelledAuthentication || code == NSURLErrorCannotDecodeContentData);
  if (isFinal || isCertificateError(error) || (isAnswer && QVDWebRequest::isPermanentFailure(code))) return refused;
  return error.isSystemError() && (code == ENOSPC || code == EDQUOT) ? full : nullptr;
}
void QVDMovieDownloader::downloaderProgress(const Ref<QVDDownloader>&, float) {
  retryDelay_.reset();
  hasRequestedURL_ = false;
}
void QVDMovieDownloader::downloaderDidFailWithError(const Ref<QVDDownloader>&, const Ref<NSError>& error) {
  endBackgroundTask();
  if (!error) return;  // only the time in the background has expired
  auto obstacle = obstacleForError(*error);
  obstacle == refused && !std::exchange(hasRequestedURL_, true) ? requestNewURL(*error) : stopOrRetryLater(obstacle);
}
void QVDMovieDownloader::stopOrRetryLater(const char* obstacle) {
  setObstacle(obstacle ? String(obstacle) : nullptr);
  if (!obstacle)
    performBlockAfterDelay(
        this, [this] { resumeDownload(); }, retryDelay_.nextDelay());
}
bool QVDMovieDownloader::canResume() const {
  auto listed = QVDDocument::sharedDocument()->objectsForKey(QVDDownloadersKey);
  bool isListed = listed->indexOfObjectIdenticalTo(self()) != NSNotFound;
  bool isRunning = request() && !request()->isFinished();
  return isListed && !isRunning && ZUVOdeDelegateMessageHandler::isOnline();
}
void QVDMovieDownloader::resumeDownload() {
  if (!canResume()) return;
  cancelPeformBlock(this);
  setObstacle(nullptr);
  detailsSource_ = nullptr;
  hasRequestedURL_ = false;
  retry();
}

// ---- new URLs. Signed URLs expire, often before the download is complete.

void QVDMovieDownloader::requestNewURL(const NSError& refusal) {
  auto stream = movie() ? movie()->streamURL() : nullptr;
  if (!stream) return stopOrRetryLater(refused);
  // The catalogue often uses the same certificate as the films' server, so trying again soon would not help if that is
  // rejected.
  auto outOfReach = isCertificateError(refusal) ? refused : nullptr;
  auto onResult = [weak = Weak<QVDMovieDownloader>(this), outOfReach,
                   quality = stream->qualityOf(stream->downloadedURL())](auto answer) {
    auto self = weak.get();
    if (!self || !self->canResume()) return;
    if (answer == QVDWebService::Description::Received) return self->downloadFromNewURL(quality);
    self->stopOrRetryLater(answer == QVDWebService::Description::Denied ? refused : outOfReach);
  };
  detailsSource_ = QVDWebService::describeMovieCompletionBlock(movie(), onResult);
  if (!detailsSource_) stopOrRetryLater(refused);
}
// Continues the partial file from the new URL. If the server reports that it has another file there, the download
// starts again.
void QVDMovieDownloader::downloadFromNewURL(const Ref<NSNumber>& quality) {
  auto stream = movie() ? movie()->streamURL() : nullptr;
  if (!stream) return;
  auto next = stream->urlInQuality(quality);
  if (!next || equal(next, stream->downloadedURL())) return stopOrRetryLater(refused);
  stream->setDownloadedURL(next);
  fetchStream();
}

// ---- background time

void QVDMovieDownloader::beginBackgroundTask() {
  auto expire = [downloader = Weak<QVDMovieDownloader>(this)] {
    if (auto alive = downloader.get()) alive->downloaderDidFailWithError(alive, nullptr);
  };
  setBackgroundTaskID(UIApplication::sharedApplication()->beginBackgroundTaskWithExpirationHandler(expire));
}
void QVDMovieDownloader::endBackgroundTask() {
  auto task = std::exchange(backgroundTaskID_, UIBackgroundTaskInvalid);
  if (task != UIBackgroundTaskInvalid) UIApplication::sharedApplication()->endBackgroundTask(task);
}
