#include "app/Classes/Films/PlaybackRecovery.h"

#include <cmath>

#include "app/Classes/Films/FilmActions.h"
#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(PlaybackRecovery)

void PlaybackRecovery::init(const Ref<FilmPlayback>& playback, const Ref<QVDMovie>& film, bool isTrailer,
                            const Ref<PlaybackRecoveryDelegate>& delegate) {
  playback_ = playback;
  film_ = film;
  isTrailer_ = isTrailer;
  delegate_ = delegate;
  playback_->setDelegate(this);
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "networkDidChange", kNetworkReachabilityChangedNotification, nullptr);
}
void PlaybackRecovery::dealloc() {
  NSNotificationCenter::defaultCenter()->removeObserver(this);
  super::dealloc();
}

void PlaybackRecovery::filmDidUpdate() {
  if (playback_->state() == FilmPlayback::State::Ready && !isInterrupted()) address_ = Address::Valid;
  if (auto listener = delegate_.get()) listener->filmDidUpdate();
}
void PlaybackRecovery::giveUp() {
  NSLog("%@ can't be played", playback_->URL()->path());
  if (auto listener = delegate_.get()) listener->filmCannotContinue();
}

// ---- failures

void PlaybackRecovery::filmDidFail() {
  if (!isInterrupted()) waitOrGiveUp(playback_->isServerBusy());
}
// Loads the film again after a pause, if that may help. Without a network, it waits for networkDidChange.
void PlaybackRecovery::waitOrGiveUp(bool isServerBusy) {
  constexpr double longestPause = 40;
  auto time = playback_->time();
  bool isFromNetwork = !playback_->URL()->isFileURL();
  bool isOffline = isFromNetwork && !ZUVOdeDelegateMessageHandler::isOnline();
  bool hasMoved = std::abs(time - failureTime_) > 1;  // the film has played since, or the viewer has moved it
  if (isOffline || hasMoved) pause_.reset();
  failureTime_ = time;
  auto pause = pause_.nextDelay();
  bool isTemporary = isOffline || isServerBusy || (isFromNetwork && time > 0);
  if (!isTemporary || pause > longestPause) return giveUp();
  isWaiting_ = true;
  auto loadAgain = [this] { retry(); };
  if (!isOffline) performBlockAfterDelay(self(), loadAgain, pause);
  if (auto listener = delegate_.get()) listener->filmWasInterrupted();
}
void PlaybackRecovery::retry() {
  KeepAlive alive(this);
  cancelPeformBlock(self());
  isWaiting_ = false;
  if (address_ == Address::Rejected) return requestNewURL();
  if (playback_->state() == FilmPlayback::State::Ready) return;  // the server has sent the missing data after all
  playback_->load();
}
void PlaybackRecovery::networkDidChange() {
  if (!isWaiting_ || !ZUVOdeDelegateMessageHandler::isOnline()) return;
  if (address_ == Address::Renewed)
    address_ = Address::Valid;  // the renewed URL may have expired since, too, so it may be renewed again
  pause_.reset();
  retry();
}

// ---- a new URL. Signed URLs expire, often before the film has ended, and the server then rejects them.

void PlaybackRecovery::serverDidRejectFilm() {
  if (isInterrupted()) return;  // the browser repeats a rejected request many times, but one is enough
  address_ == Address::Renewed ? giveUp() : requestNewURL();
}
void PlaybackRecovery::requestNewURL() {
  address_ = Address::Rejected;
  auto stream = isTrailer_ ? nullptr : film_->streamURL();
  auto quality = stream ? stream->qualityOf(playback_->URL()) : nullptr;
  auto onDetails = [weak = Weak<PlaybackRecovery>(this), quality](auto result) {
    if (auto recovery = weak.get()) recovery->continueWithNewURL(result, quality);
  };
  detailsSource_ = QVDWebService::describeMovieCompletionBlock(film_, onDetails);
  if (!detailsSource_) giveUp();
}
void PlaybackRecovery::continueWithNewURL(QVDWebService::Description result, const Ref<NSNumber>& quality) {
  detailsSource_ = nullptr;
  if (result == QVDWebService::Description::Unavailable) return waitOrGiveUp(true);
  auto stream = film_->streamURL();
  auto next = isTrailer_ ? film_->trailer() : stream ? stream->urlInQuality(quality) : nullptr;
  bool hasRentalEnded = !isTrailer_ && hasToBeRented(film_);
  if (result == QVDWebService::Description::Denied || !next || hasRentalEnded) return giveUp();
  address_ = Address::Renewed;
  playback_->setURL(next);
  playback_->load();
  if (auto listener = delegate_.get()) listener->filmDetailsDidChange();
}
