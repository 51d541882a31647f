#include "app/Classes/Films/QVDMoviePlayerController.h"

#include <algorithm>
#include <cmath>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Films/FilmActions.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Framework/QVDWebRequest.h"
#include "app/Classes/Library/QVDDocument.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Network/QWNetworkActivityManager.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWAlertView.h"
#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Graphics/UIFont.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"
#include "platform/UIKit/WebPages/Browser.h"

IMPLEMENT(QVDMoviePlayerController)

using Player = QVDMoviePlayerController;

// ---- opening the player

static void showFailureAlert() {
  auto alert = make<QWAlertView>(QWLocalizedStringWithString("kFilmFailedTitle"),
                                 QWLocalizedStringWithString("kFilmFailedMessage"));
  alert->addButtonWithTitleAction(QWLocalizedStringWithString("Ok"), nullptr);
  alert->show();
}
static void presentPlayer(const Ref<NSURL>& url, const Ref<QVDMovie>& film, bool isTrailer,
                          const Ref<UIViewController>& from) {
  if (!url) return showFailureAlert();
  if (from->presentedViewController()) return;  // the second tap of two must not open another player
  auto player = make<Player>(url);
  isTrailer ? player->setMovieOfTrailer(film) : player->setMovie(film);
  player->setTitle(film->title());
  from->presentViewControllerAnimatedCompletion(make<UINavigationController>(Ref<UIViewController>(player)), true,
                                                nullptr);
}
void playFilm(const Ref<QVDMovie>& film, const Ref<UIViewController>& from) {
  auto stream = film->streamURL();
  auto url = stream ? stream->url() : nullptr;
  if (url && url->isFileURL() && !film->downloadedDate())
    url = stream->remoteURL();  // the local file is still incomplete
  presentPlayer(url, film, false, from);
}
void playTrailer(const Ref<QVDMovie>& film, const Ref<UIViewController>& from) {
  presentPlayer(film->trailer(), film, true, from);
}

// Returns the scale at which the web view is at most 1280 pixels wide, like most films. More pixels would make the
// playback stutter.
static double filmScale() {
  constexpr double width = 1280;
  auto screen = UIScreen::mainScreen();
  auto size = screen->bounds().size;
  return std::min(screen->scale(), width / std::max(size.width, size.height));
}
void prepareToPlay(const Ref<UIViewController>& from) {
  constexpr double secondsUntilPlayerUsesIt = 1;
  performBlockAfterDelay(
      from, [browser = Browser::running(filmScale())] {}, secondsUntilPlayerUsesIt);
}

// ---- the screen

void Player::loadView() {
  super::loadView();
  setView(make<UIView>(webView()->frame()));
  view()->addSubview(webView());
}
void Player::viewDidLoad() {
  super::viewDidLoad();
  view()->setBackgroundColor(UIColor::blackColor());
  webView()->setOpaque(false);
  webView()->setBackgroundColor(UIColor::blackColor());
  webView()->setContentScaleFactor(filmScale());
  webView()->setContentMode(UIViewContentModeScaleToFill);
  webView()->setUserInteractionEnabled(false);
  constexpr CGFloat spinnerSize = 72;
  spinner_ = make<UIActivityIndicatorView>(UIActivityIndicatorViewStyleWhiteLarge);
  spinner_->setBounds(CGRectMake(0, 0, spinnerSize, spinnerSize));
  spinner_->setBackgroundColor(UIColor::colorWithWhiteAlpha(0, 0.5));  // keeps it visible on bright frames
  spinner_->layer()->setCornerRadius(spinnerSize / 6);
  spinner_->startAnimating();
  view()->addSubview(spinner_);
  auto overlay = inflatePartFromStyleWithId("FilmOverlay");
  overlay->setFrame(view()->bounds());
  overlay->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  view()->addSubview(overlay);
  setCaptionLabel(requiredViewWithName<UILabel>(overlay, "caption"));
  setLeftButton(make<UIBarButtonItem>(UIBarButtonSystemItemDone, Object(this), "close"));
  makeButtons();
  fetchCaptions();
}
void Player::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (!URL()->isFileURL()) QWNetworkActivityManager::defaultManager()->addNetworkActivityForObject(this);
  QVDDocument::sharedDocument()->setCurrentlyPlayingMovie(movie());
  showButtons(true);
  schedulePoll();
}
void Player::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  becomeFirstResponder();
}
void Player::viewDidDisappear(bool animated) {
  super::viewDidDisappear(animated);
  setShouldPlay(false);
  cancelPreviousPerformRequestsWithTarget(this);
  QWNetworkActivityManager::defaultManager()->removeNetworkActivityForObject(this);
  QVDDocument::sharedDocument()->setCurrentlyPlayingMovie(nullptr);
}
void Player::close() {
  if (isShown()) dismissViewControllerAnimatedCompletion(true, nullptr);
}

// ---- the film

// The film is shown in this page, since the browser requests a film twice if it opens the URL directly. Some servers
// only allow opening the URL directly: see isOpenedDirectly_.
static constexpr char playerPage[] = R"html(<!DOCTYPE html>
<meta name="viewport" content="width=device-width">
<video preload="auto"></video>)html";

bool Player::loadCurrentURL() {
  state_ = FilmState::Loading;
  isPageLoading_ = true;
  isServerBusy_ = isAwaitingScript_ = false;
  ++scriptNumber_;  // results of the previous page's scripts are ignored
  if (isOpenedDirectly_ || !webView()) return super::loadCurrentURL();
  auto base = NSURL::fileURLWithPath("/");  // a page from the web couldn't load films from the local network
  webView()->loadHTMLStringBaseURL(playerPage, base);
  return true;
}

// Starts the film after the page has loaded. If the page itself named the film, it would count as loading until the
// film has loaded. The film is stretched to fill the page, since the web view has the film's aspect ratio.
static constexpr char playerScript[] = R"js(
  const loading = 0, ready = 1, ended = 2, refused = 3, failed = 4;  // the values of FilmState
  film = document.querySelector('video');
  film.controls = false;
  film.style = 'position: fixed; top: 0; left: 0; width: 100%%; height: 100%%; object-fit: fill';
  film.src = "%@";
  seekTarget = %f || null;            // the position to seek to; null once that has begun
  film.hidden = seekTarget !== null;  // until that seek has ended: otherwise the film's first frame would flash up
  lastProgress = performance.now();   // unlike Date.now(), this doesn't jump when the date is set
  film.onprogress = () => lastProgress = performance.now();
  initialDuration = null;
  film.onloadedmetadata = () => initialDuration = film.duration;

  // Plays, pauses and seeks as the viewer has chosen. Returns the state for applyPlaybackState.
  function update(shouldPlay, newSeekTarget) {
    seekTarget = newSeekTarget ?? seekTarget;
    if (film.readyState >= film.HAVE_CURRENT_DATA && !film.seeking) film.hidden = false;
    // Waits for the last seek to finish. Otherwise no frame would appear while the slider is being dragged.
    if (seekTarget !== null && !film.seeking) {
      film.currentTime = seekTarget;
      seekTarget = null;
    }
    // At the end, the browser pauses the film itself, and play() would start it again.
    if (film.paused == shouldPlay && !film.ended) shouldPlay ? film.play() : film.pause();

    const lacksData = film.seeking || film.readyState < (shouldPlay ? film.HAVE_FUTURE_DATA : film.HAVE_CURRENT_DATA);
    let state = film.ended ? ended : lacksData ? loading : ready;
    if (state != loading) lastProgress = performance.now();
    if (performance.now() - lastProgress > 60000) state = failed;  // no data for a minute
    if (film.error) state = initialDuration === null ? refused : failed;

    // The duration of an endless stream grows while its data arrives, so it is reported as 0. It is -1 while unknown.
    const seekableEnd = film.seekable.length && film.seekable.end(0);
    const hasDuration = isFinite(film.duration) && (seekableEnd || film.duration == initialDuration);
    const duration = initialDuration === null ? -1 : hasDuration ? film.duration : 0;
    return [state, seekTarget ?? film.currentTime, duration, duration && seekableEnd,
            film.videoWidth / film.videoHeight || 16 / 9].join(' ');
  }
  update(%d);
)js";
// Doesn't call super, which would wait for the page to measure it for a popover.
void Player::webViewDidFinishLoad(WebView) {
  isPageLoading_ = false;
  if (isShown() && !isInterrupted()) evaluateInPage(format(playerScript, URL()->absoluteString(), time_, shouldPlay_));
}
// Applies the state that the script returns, unless another script has been evaluated by then: it would undo what the
// viewer has chosen since.
void Player::evaluateInPage(const String& script) {
  isAwaitingScript_ = true;
  auto onCompletion = [weak = Weak<Player>(this), number = ++scriptNumber_](const String& result) {
    auto player = weak.get();
    if (!player || number != player->scriptNumber_) return;
    player->isAwaitingScript_ = false;
    if (player->isShown()) player->applyPlaybackState(result);
  };
  webView()->evaluateJavaScriptCompletion(script, onCompletion);
}
void Player::updateFilm(const std::optional<double>& seekTarget) {
  if (isPageLoading_) return;  // the film will start with the current choices
  auto target = seekTarget ? format("%f", *seekTarget) : String("null");
  evaluateInPage(format("update(%d, %@)", shouldPlay_, target));
}

void Player::schedulePoll() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "pollFilm", nullptr);
  bool isLoading = state_ == FilmState::Loading || spinner_->isAnimating();
  performSelectorWithObjectAfterDelay(this, "pollFilm", nullptr, isLoading ? 0.05 : shouldPlay_ ? 0.15 : 0.5);
}
void Player::pollFilm() {
  // The screen may turn off while an interrupted film waits for the network or for a server.
  bool isAvailable = !isInterrupted() || state_ == FilmState::Ready;
  UIApplication::sharedApplication()->setIdleTimerDisabled(shouldPlay_ && isAvailable);
  if (!isAwaitingScript_) updateFilm();
  updateSpinner();
  showCaption();
  schedulePoll();
}
void Player::applyPlaybackState(const String& result) {
  if (!result->length()) {  // the page has no film
    state_ = FilmState::Failed;
    return handleFailure();
  }
  auto state = result->componentsSeparatedByString(" ");
  auto number = [&](size_t i) { return as<NSString>(state[i])->doubleValue(); };
  auto previous = std::exchange(state_, FilmState(number(0)));
  // If the server has rejected the URL, webViewIsRefusedFilmWithStatus is called a moment later, so this waits for the
  // next poll.
  if (state_ == FilmState::Refused && previous != state_) return;
  bool mayOpenDirectly = state_ == FilmState::Refused && !isServerBusy_ && !isInterrupted();
  if (mayOpenDirectly && !std::exchange(isOpenedDirectly_, true)) return void(loadCurrentURL());
  if (state_ == FilmState::Refused || state_ == FilmState::Failed) return handleFailure();
  if (state_ == FilmState::Ended && shouldPlay_ && !slider_->isTracking()) return close();
  if (state_ == FilmState::Ready && !isInterrupted()) addressState_ = Address::Valid;
  time_ = number(1);
  if (auto duration = number(2); duration >= 0) {  // a film that is loaded again keeps its slider meanwhile
    slider_->setMaximumValue(float(duration));
    slider_->setEnabled(number(3) > 0);
  }
  updateTimeLabel();
  if (aspectRatio_ != number(4)) view()->setNeedsLayout();
  aspectRatio_ = number(4);
  updateSpinner();
}
// Shows the spinner when the film has been loading for 0.7 seconds. Hides it with the next frame, or at once if the
// film is paused. If the frames don't change, because the film starts black or has only sound, hides it after 0.7
// seconds.
void Player::updateSpinner() {
  constexpr double delay = 0.7;
  bool isLoading = state_ != FilmState::Ready && state_ != FilmState::Ended && !slider_->isTracking();
  auto now = CACurrentMediaTime();
  auto frame = webView()->layer()->contents();
  if (isLoading == spinner_->isAnimating()) {
    spinnerWrongSince_ = 0;
    lastFrame_ = frame;
    return;
  }
  if (!spinnerWrongSince_) spinnerWrongSince_ = now;
  bool hasNextFrame = !isLoading && (!shouldPlay_ || frame != lastFrame_);
  if (hasNextFrame || now - spinnerWrongSince_ > delay) showSpinner(isLoading);
}
void Player::showSpinner(bool shows) {
  shows ? spinner_->startAnimating() : spinner_->stopAnimating();
  spinner_->setHidden(!shows);
  showButtons(!navigationController()->navigationBarHidden());  // restarts the delay after which they are hidden
}

// ---- interruptions

// Loads the film again after a pause, if that may help. Without a network, it waits for reachabilityChanged.
void Player::handleFailure() {
  if (!isShown() || isInterrupted()) return;
  constexpr double longestPause = 40;
  bool isFromNetwork = !URL()->isFileURL();
  bool isOffline = isFromNetwork && reachability()->currentReachabilityStatus() == NotReachable;
  bool hasMoved = std::abs(time_ - failureTime_) > 1;  // the film has played since, or the viewer has moved it
  if (isOffline || hasMoved) retryPause_.reset();
  failureTime_ = time_;
  auto pause = retryPause_.nextDelay();
  bool isTemporary = isOffline || isServerBusy_ || (isFromNetwork && time_ > 0);
  if (!isTemporary || pause > longestPause) return closeWithFailureAlert();
  isWaitingToRetry_ = true;
  if (state_ != FilmState::Ready) showSpinner(true);
  if (!isOffline) performSelectorWithObjectAfterDelay(this, "retry", nullptr, pause);
  pollFilm();
}
void Player::closeWithFailureAlert() {
  if (!isShown()) return;
  NSLog("%@ can't be played", URL()->path());
  showFailureAlert();
  close();
}
void Player::retry() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "retry", nullptr);
  isWaitingToRetry_ = false;
  if (addressState_ == Address::Rejected) return requestNewAddress();
  if (state_ == FilmState::Ready) return;  // the server has sent the missing data after all
  isOpenedDirectly_ = false;
  loadCurrentURL();
}
void Player::webViewDidFailLoadWithError(WebView view, const Ref<NSError>& error) {
  KeepAlive alive(this);
  super::webViewDidFailLoadWithError(view, error);
  NSLog("%@: %@", URL()->path(), error->localizedDescription());
  isPageLoading_ = false;
  state_ = FilmState::Failed;
  handleFailure();
}
void Player::reachabilityChanged(const Object&) {
  if (!isWaitingToRetry_ || reachability()->currentReachabilityStatus() == NotReachable) return;
  if (addressState_ == Address::Renewed)
    addressState_ = Address::Valid;  // the renewed URL may have expired since, too, so it may be renewed again
  retryPause_.reset();
  retry();
}

// ---- a new address. Signed URLs expire, often before the film has ended, and the server then rejects them. The film
// plays on meanwhile, as far as its data has arrived.

void Player::webViewIsRefusedFilmWithStatus(WebView, int64_t status) {
  KeepAlive alive(this);
  if (!isShown() || isInterrupted()) return;  // the browser repeats a rejected request many times, but one is enough
  // The player's page requests its film only after it has loaded, unless the film is opened directly. An earlier
  // refusal concerns the previous page, which repeats its request until it is replaced.
  if (isPageLoading_ && !isOpenedDirectly_) return;
  if (!QVDWebRequest::isPermanentFailure(status)) return void(isServerBusy_ = true);
  addressState_ == Address::Renewed ? closeWithFailureAlert() : requestNewAddress();
}
void Player::requestNewAddress() {
  addressState_ = Address::Rejected;
  auto stream = movie() ? movie()->streamURL() : nullptr;
  auto quality = stream ? stream->qualityOf(URL()) : nullptr;
  auto onDetails = [weak = Weak<Player>(this), quality](auto result) {
    if (auto player = weak.get()) player->continueWithNewURL(result, quality);
  };
  detailsSource_ = QVDWebService::describeMovieCompletionBlock(movie() ? movie() : movieOfTrailer(), onDetails);
  if (!detailsSource_) closeWithFailureAlert();
}
void Player::continueWithNewURL(QVDWebService::Description result, const Ref<NSNumber>& quality) {
  detailsSource_ = nullptr;
  if (!isShown()) return;
  if (result == QVDWebService::Description::Unavailable) {
    isServerBusy_ = true;
    return handleFailure();
  }
  auto stream = movie() ? movie()->streamURL() : nullptr;
  auto next = stream ? stream->urlInQuality(quality) : movie() ? nullptr : movieOfTrailer()->trailer();
  bool hasRentalEnded = movie() && hasToBeRented(movie());
  if (result == QVDWebService::Description::Denied || !next || hasRentalEnded) return closeWithFailureAlert();
  addressState_ = Address::Renewed;
  setURL(next);
  if (!captions()) fetchCaptions();  // their URL may have expired too
  isOpenedDirectly_ = false;
  loadCurrentURL();
}

// ---- buttons

static constexpr CGFloat timeWidth = 112;

void Player::makeButtons() {
  playButton_ = make<UIBarButtonItem>(UIBarButtonSystemItemPause, Object(this), "playOrPause");
  slider_ = make<UISlider>(CGRectMake(0, 0, timeWidth, 44));
  slider_->setMaximumValue(0);
  slider_->setEnabled(false);  // until the film's duration is known
  slider_->addTargetActionForControlEvents(this, "moveFilm", UIControlEventValueChanged);
  slider_->addGestureRecognizer(make<UITapGestureRecognizer>(this, "seekToTap:"));
  sliderItem_ = make<UIBarButtonItem>(Ref<UIView>(slider_));
  timeLabel_ = make<UILabel>(CGRectMake(0, 0, timeWidth, 44));
  timeLabel_->setTextAlignment(NSTextAlignmentRight);
  timeLabel_->setTextColor(UIColor::whiteColor());
  timeLabel_->setFont(UIFont::systemFontOfSize(13));
  setToolbarItems(arrayOf(playButton_, sliderItem_, make<UIBarButtonItem>(Ref<UIView>(timeLabel_))));
  view()->addGestureRecognizer(make<UITapGestureRecognizer>(this, "toggleButtons"));
}
void Player::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  constexpr CGFloat restOfToolbar = 16 + 22 + 16 + 16 + timeWidth + 16;  // the other items and the spaces between them
  auto bounds = view()->bounds();
  sliderItem_->setWidth(bounds.size.width - restOfToolbar);
  auto width = std::min(bounds.size.width, bounds.size.height * aspectRatio_);
  webView()->setBounds(CGRectMake(0, 0, width, width / aspectRatio_));
  for (auto& each : {Ref<UIView>(webView()), Ref<UIView>(spinner_)})
    each->setCenter({CGRectGetMidX(bounds), CGRectGetMidY(bounds)});
}

// Shows or hides the buttons. After 4 seconds they are hidden again, unless the film is paused or loading by then, or
// the viewer is dragging the slider.
void Player::showButtons(bool shows) {
  auto navigation = navigationController();
  navigation->setNavigationBarHiddenAnimated(!shows, true);
  navigation->setToolbarHiddenAnimated(!shows, true);
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "hideButtons", nullptr);
  if (shows) performSelectorWithObjectAfterDelay(this, "hideButtons", nullptr, 4);
}
void Player::toggleButtons() { showButtons(navigationController()->navigationBarHidden()); }
void Player::hideButtons() { showButtons(!shouldPlay_ || spinner_->isAnimating() || slider_->isTracking()); }

void Player::setShouldPlay(bool shouldPlay) {
  shouldPlay_ = shouldPlay;
  playButton_->setSystemItem(shouldPlay ? UIBarButtonSystemItemPause : UIBarButtonSystemItemPlay);
  updateFilm();
  pollFilm();
}
void Player::playOrPause() {
  if (state_ == FilmState::Ended) seekTo(0);
  setShouldPlay(!shouldPlay_);
  showButtons(true);
}
void Player::pressKey(const KeyInput& key) {
  if (key.text == " " && !key.repeats) playOrPause();
}
void Player::seekTo(double seconds) {
  time_ = seconds;  // if the film has to be loaded again, it starts here
  updateTimeLabel();
  updateFilm(seconds);
  pollFilm();
}
void Player::moveFilm() {
  seekTo(slider_->value());
  showButtons(true);
}
void Player::seekToTap(const Ref<UIGestureRecognizer>& tap) {
  if (!slider_->enabled()) return;
  auto part = tap->locationInView(slider_).x / slider_->bounds().size.width;
  slider_->setValue(float(part) * slider_->maximumValue());
  moveFilm();
}

static std::string timeString(double seconds) {
  auto all = int64_t(seconds), hours = all / 3600;
  auto digits = [](int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); };
  auto minutes = all / 60 % 60;
  return (hours ? std::to_string(hours) + ":" + digits(minutes) : std::to_string(minutes)) + ":" + digits(all % 60);
}
void Player::updateTimeLabel() {
  if (!slider_->isTracking()) slider_->setValue(float(time_));
  auto duration = slider_->maximumValue();
  auto text = String(timeString(time_) + (duration ? " / " + timeString(duration) : ""));
  if (!equal(text, timeLabel_->text())) timeLabel_->setText(text);
}

// ---- captions

void Player::fetchCaptions() {
  auto addresses = movie() ? movie()->captionsURLs() : nullptr;
  auto language = sharedInstance<QVDUserDefaults>()->captionsLanguage();
  auto url = addresses && language ? as<NSURL>(addresses[language]) : nullptr;
  if (!url) return;
  auto onSuccess = [weak = Weak<Player>(this)](auto& captions, auto&) {
    if (auto player = weak.get()) player->setCaptions(captions);
  };
  QVDWebService::fetchMovieCaptionsForFilmWithURLCompletionBlock(url, onSuccess);
}
// Shows the last caption that starts before the current time. An empty one ends the caption before it.
void Player::showCaption() {
  String text = "";
  if (captions())
    for (auto& each : captions()->samples())
      if (auto sample = as<MovieCaptionSample>(each); sample->time() <= time_) text = sample->text();
  if (equal(text, captionLabel()->text())) return;
  captionLabel()->setText(text);
  captionLabel()->superview()->setHidden(!text->length());
  invalidateLayout(*captionLabel());
}
