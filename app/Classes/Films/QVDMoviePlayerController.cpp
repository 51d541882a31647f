#include "app/Classes/Films/QVDMoviePlayerController.h"

#include <algorithm>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Library/CaptionsFetcher.h"
#include "app/Classes/Library/QVDDocument.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Network/QWNetworkActivityManager.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWAlertView.h"
#include "platform/CoreAnimation/CAAnimation.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Graphics/UIFont.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"

IMPLEMENT(QVDMoviePlayerController)

using Player = QVDMoviePlayerController;
using State = FilmPlayback::State;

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
  auto player = make<Player>();
  player->setPlayback(make<FilmPlayback>(url));
  player->setMovie(film);
  player->setShowsTrailer(isTrailer);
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

// ---- the screen

void Player::viewDidLoad() {
  super::viewDidLoad();
  view()->setBackgroundColor(UIColor::blackColor());
  view()->addSubview(playback()->view());
  playback()->load();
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
  recovery_ = make<PlaybackRecovery>(playback(), movie(), showsTrailer(), this);
  if (!playback()->URL()->isFileURL()) QWNetworkActivityManager::defaultManager()->addNetworkActivityForObject(this);
  if (!showsTrailer()) QVDDocument::sharedDocument()->setCurrentlyPlayingMovie(movie());
  showButtons(true);
  schedulePoll();
}
void Player::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  becomeFirstResponder();
}
void Player::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  recovery_ = nullptr;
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

void Player::schedulePoll() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "pollFilm", nullptr);
  bool isLoading = playback()->state() == State::Loading || spinner_->isAnimating();
  auto delay = isLoading ? 0.05 : playback()->shouldPlay() ? 0.15 : 0.5;
  performSelectorWithObjectAfterDelay(this, "pollFilm", nullptr, delay);
}
void Player::pollFilm() {
  // The screen may turn off while an interrupted film waits for the network or for a server.
  bool isInterrupted = recovery_ && recovery_->isInterrupted();
  bool isAvailable = !isInterrupted || playback()->state() == State::Ready;
  UIApplication::sharedApplication()->setIdleTimerDisabled(playback()->shouldPlay() && isAvailable);
  playback()->update();
  updateSpinner();
  showCaption();
  schedulePoll();
}
void Player::filmDidUpdate() {
  bool isOver = playback()->state() == State::Ended && playback()->shouldPlay();
  if (isOver && !slider_->isTracking()) return close();
  slider_->setMaximumValue(float(playback()->duration()));
  slider_->setEnabled(playback()->canSeek());
  updateTimeLabel();
  if (aspectRatio_ != playback()->aspectRatio()) view()->setNeedsLayout();
  updateSpinner();
}
void Player::filmWasInterrupted() {
  if (playback()->state() != State::Ready) showSpinner(true);
  pollFilm();
}
void Player::filmDetailsDidChange() {
  if (!captions()) fetchCaptions();  // their URL may have expired too
}
void Player::filmCannotContinue() {
  showFailureAlert();
  close();
}

// Shows the spinner when the film has been loading for 0.7 seconds. Hides it with the next frame, or at once if the
// film is paused. If the frames don't change, because the film starts black or has only sound, hides it after 0.7
// seconds.
void Player::updateSpinner() {
  constexpr double delay = 0.7;
  auto state = playback()->state();
  bool isLoading = state != State::Ready && state != State::Ended && !slider_->isTracking();
  auto now = CACurrentMediaTime();
  auto frame = playback()->frame();
  if (isLoading == spinner_->isAnimating()) {
    spinnerWrongSince_ = 0;
    lastFrame_ = frame;
    return;
  }
  if (!spinnerWrongSince_) spinnerWrongSince_ = now;
  bool hasNextFrame = !isLoading && (!playback()->shouldPlay() || frame != lastFrame_);
  if (hasNextFrame || now - spinnerWrongSince_ > delay) showSpinner(isLoading);
}
void Player::showSpinner(bool shows) {
  shows ? spinner_->startAnimating() : spinner_->stopAnimating();
  spinner_->setHidden(!shows);
  showButtons(!navigationController()->navigationBarHidden());  // restarts the delay after which they are hidden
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
  aspectRatio_ = playback()->aspectRatio();
  auto width = std::min(bounds.size.width, bounds.size.height * aspectRatio_);
  playback()->view()->setBounds(CGRectMake(0, 0, width, width / aspectRatio_));
  for (auto& each : {playback()->view(), Ref<UIView>(spinner_)})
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
void Player::hideButtons() {
  showButtons(!playback()->shouldPlay() || spinner_->isAnimating() || slider_->isTracking());
}

void Player::setShouldPlay(bool shouldPlay) {
  playButton_->setSystemItem(shouldPlay ? UIBarButtonSystemItemPause : UIBarButtonSystemItemPlay);
  playback()->setShouldPlay(shouldPlay);
  pollFilm();
}
void Player::playOrPause() {
  if (playback()->state() == State::Ended) seekTo(0);
  setShouldPlay(!playback()->shouldPlay());
  showButtons(true);
}
void Player::pressKey(const KeyInput& key) {
  if (key.text == " " && !key.repeats) playOrPause();
}
void Player::seekTo(double seconds) {
  playback()->seekTo(seconds);
  updateTimeLabel();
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
  auto time = playback()->time();
  if (!slider_->isTracking()) slider_->setValue(float(time));
  auto duration = slider_->maximumValue();
  auto text = String(timeString(time) + (duration ? " / " + timeString(duration) : ""));
  if (!equal(text, timeLabel_->text())) timeLabel_->setText(text);
}

// ---- captions

void Player::fetchCaptions() {
  auto addresses = showsTrailer() ? nullptr : movie()->captionsURLs();
  auto language = sharedInstance<QVDUserDefaults>()->captionsLanguage();
  auto url = addresses && language ? as<NSURL>(addresses[language]) : nullptr;
  if (url) captionsFetcher_ = make<CaptionsFetcher>(url, [this](auto& captions) { setCaptions(captions); });
}
// Shows the last caption that starts before the current time. An empty one ends the caption before it.
void Player::showCaption() {
  String text = "";
  if (captions())
    for (auto& each : captions()->samples())
      if (auto sample = as<MovieCaptionSample>(each); sample->time() <= playback()->time()) text = sample->text();
  if (equal(text, captionLabel()->text())) return;
  captionLabel()->setText(text);
  captionLabel()->superview()->setHidden(!text->length());
  invalidateLayout(*captionLabel());
}
