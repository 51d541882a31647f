#include "app/Classes/Films/QVDMoviePlayerController.h"

#include <algorithm>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Network/QWNetworkActivityManager.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWAlertView.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Graphics/UIFont.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"
#include "platform/UIKit/WebPages/Browser.h"

IMPLEMENT(QVDMoviePlayerController)

using Player = QVDMoviePlayerController;

// ---- the ways here

static void tellOfFailure() {
  auto alert = make<QWAlertView>(QWLocalizedStringWithString("kFilmFailedTitle"),
                                 QWLocalizedStringWithString("kFilmFailedMessage"));
  alert->addButtonWithTitleAction(QWLocalizedStringWithString("Ok"), nullptr);
  alert->show();
}
static void play(const Ref<NSURL>& url, const String& title, const Ref<QVDMovie>& movie,
                 const Ref<UIViewController>& from) {
  if (!url) return tellOfFailure();
  if (from->presentedViewController()) return;  // play was tapped twice
  auto player = make<Player>(url);
  player->setMovie(movie);
  player->setTitle(title);
  from->presentViewControllerAnimatedCompletion(make<UINavigationController>(Ref<UIViewController>(player)), true,
                                                nullptr);
}
void playFilm(const Ref<QVDMovie>& film, const Ref<UIViewController>& from) {
  auto stream = film->streamURL();
  auto url = stream ? stream->url() : nullptr;
  if (url && url->isFileURL() && !film->downloadedDate()) url = stream->remoteURL();  // the rest has yet to come
  play(url, film->title(), film, from);
}
void playTrailer(const Ref<QVDMovie>& film, const Ref<UIViewController>& from) {
  play(film->trailer(), film->title(), nullptr, from);
}

// With as many pixels as most films have. More would only cost time, and let films stutter.
static double scaleOfFilm() {
  constexpr double width = 1280;
  auto screen = UIScreen::mainScreen();
  auto size = screen->bounds().size;
  return std::min(screen->scale(), width / std::max(size.width, size.height));
}
void prepareToPlay(const Ref<UIViewController>& from) {
  constexpr double untilItIsUsed = 1;
  performBlockAfterDelay(
      from, [browser = Browser::running(scaleOfFilm())] {}, untilItIsUsed);
}

// ---- coming and going

void Player::viewDidLoad() {
  super::viewDidLoad();
  webView()->setOpaque(false);
  webView()->setBackgroundColor(UIColor::blackColor());
  webView()->setContentScaleFactor(scaleOfFilm());
  cover_ = make<UIActivityIndicatorView>(UIActivityIndicatorViewStyleWhiteLarge);
  cover_->setFrame(webView()->bounds());
  cover_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  cover_->setBackgroundColor(UIColor::blackColor());
  webView()->addSubview(cover_);
  coverPage(true);
  auto over = inflateViewFromStyleWithId("FilmOverlay");
  over->setFrame(webView()->bounds());
  over->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  webView()->addSubview(over);
  setCaptionLabel(partWithName<UILabel>(over, "caption"));
  setLeftButton(make<UIBarButtonItem>(UIBarButtonSystemItemDone, Object(this), "close"));
  makeButtons();
  fetchCaptions();
}
void Player::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (!URL()->isFileURL()) QWNetworkActivityManager::defaultManager()->addNetworkActivityForObject(this);
  QVDDocument::sharedDocument()->setCurrentlyPlayingMovie(movie());
  showButtons(true);
  lookLater();
}
void Player::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  webView()->becomeFirstResponder();  // the space key pauses
}
void Player::viewDidDisappear(bool animated) {
  super::viewDidDisappear(animated);
  cancelPreviousPerformRequestsWithTarget(this);
  stop();
  QWNetworkActivityManager::defaultManager()->removeNetworkActivityForObject(this);
  QVDDocument::sharedDocument()->setCurrentlyPlayingMovie(nullptr);
}
void Player::coverPage(bool covers) {
  covers ? cover_->startAnimating() : cover_->stopAnimating();
  cover_->setHidden(!covers);
}
void Player::close() {
  if (isShown()) dismissViewControllerAnimatedCompletion(true, nullptr);
}

// ---- the film

// However the load ended: the film itself knows whether it can be played.
void Player::webViewDidFinishLoad(WebView view) {
  KeepAlive alive(this);
  super::webViewDidFinishLoad(view);
  isShown() ? look() : stop();
}
void Player::webViewDidFailLoadWithError(WebView view, const Ref<NSError>& error) {
  KeepAlive alive(this);
  super::webViewDidFailLoadWithError(view, error);
  NSLog("%@: %@", URL()->path(), error->localizedDescription());
  if (!isShown()) return;
  bool hasBrowser = view->stringByEvaluatingJavaScriptFromString("1")->length();
  hasBrowser ? look() : fail();
}
void Player::stop() { webView()->stringByEvaluatingJavaScriptFromString("document.querySelector('video')?.pause()"); }

void Player::lookLater() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "look", nullptr);
  bool isAwaited = !cover_->hidden();
  performSelectorWithObjectAfterDelay(this, "look", nullptr, isAwaited ? 0.05 : runs_ ? 0.15 : 0.5);
}
// At first, the film gets the whole page without the browser's buttons, and goes where it stopped. Then this tells
// where it is, how long, and whether it runs. It is still to come until what is seen of the page is younger than its
// first picture. Only a film that runs pauses at its end: who moves a resting one there stays.
static constexpr char question[] = R"js(
  film = document.querySelector('video');
  if (film?.controls) {
    film.controls = false;
    film.style = 'width: 100%%; height: 100%%; touch-action: none';
    if (place = %f) film.currentTime = place;
    film.onpause = () => isOver = film.ended;
    film.requestVideoFrameCallback(() => firstPicture = Date.now() / 1000);
    firstPicture = Infinity;
    isOver = false;
    next = null;
  }
  if (!film || film.error || film.networkState == film.NETWORK_NO_SOURCE) {
    'fails';
  } else {
    comes = film.readyState < film.HAVE_CURRENT_DATA || film.videoWidth && firstPicture > %f;
    state = comes ? 'comes' : isOver ? 'ends' : film.paused ? 'rests' : 'runs';
    [next ?? film.currentTime, film.duration, state].join(' ');
  }
)js";
void Player::look() {
  if (hasFailed_) return;
  auto state = format(question, time_, webView()->pictureTime());
  auto answer = webView()->loading() ? "" : webView()->stringByEvaluatingJavaScriptFromString(state);
  if (answer->isEqualToString("fails")) return fail();
  if (answer->length()) follow(answer);
  showCaption();
  lookLater();
}
void Player::follow(const String& answer) {
  auto words = answer->componentsSeparatedByString(" ");
  auto state = as<NSString>(words[2]);
  time_ = as<NSString>(words[0])->doubleValue();
  showTime(as<NSString>(words[1])->doubleValue());
  if (state->isEqualToString("comes")) return;
  bool isFirst = !cover_->hidden();
  coverPage(false);
  bool isOver = state->isEqualToString("ends");
  if (isOver && !slider_->isTracking()) return close();  // a finger may still lead back from the end
  bool runs = isOver || state->isEqualToString("runs");
  if (std::exchange(runs_, runs) == runs && !isFirst) return;
  playButton_->setSystemItem(runs ? UIBarButtonSystemItemPause : UIBarButtonSystemItemPlay);
  showButtons(true);
}

// Without a network, it waits for its return.
void Player::fail() {
  if (!isShown()) return;
  hasFailed_ = true;
  bool isOffline = !URL()->isFileURL() && reachability()->currentReachabilityStatus() == NotReachable;
  if (isOffline) return coverPage(true);
  NSLog("%@ can't be played", URL()->path());
  tellOfFailure();
  close();
}
void Player::reachabilityChanged(const Object&) {
  if (!hasFailed_ || reachability()->currentReachabilityStatus() == NotReachable) return;
  hasFailed_ = false;
  loadCurrentURL();
  lookLater();
}

// ---- its buttons

static constexpr CGFloat clockWidth = 112;

void Player::makeButtons() {
  playButton_ = make<UIBarButtonItem>(UIBarButtonSystemItemPause, Object(this), "playOrPause");
  slider_ = make<UISlider>(CGRectMake(0, 0, clockWidth, 44));
  slider_->setMaximumValue(0);  // until the film tells its length
  slider_->addTargetActionForControlEvents(this, "moveFilm", UIControlEventValueChanged);
  slider_->addGestureRecognizer(make<UITapGestureRecognizer>(this, "jump:"));
  sliderItem_ = make<UIBarButtonItem>(Ref<UIView>(slider_));
  clock_ = make<UILabel>(CGRectMake(0, 0, clockWidth, 44));
  clock_->setTextAlignment(NSTextAlignmentRight);
  clock_->setTextColor(UIColor::whiteColor());
  clock_->setFont(UIFont::systemFontOfSize(13));
  setToolbarItems(arrayOf(playButton_, sliderItem_, make<UIBarButtonItem>(Ref<UIView>(clock_))));
  webView()->addGestureRecognizer(make<UITapGestureRecognizer>(this, "toggleButtons"));
}
void Player::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  constexpr CGFloat others = 16 + 22 + 16 + 16 + clockWidth + 16;
  auto size = view()->bounds().size;
  sliderItem_->setWidth(size.width - others);
  // After a turn, the film's former pictures take its new place until the browser has laid it out anew.
  webView()->setContentMode(size.width > size.height ? UIViewContentModeScaleAspectFill
                                                     : UIViewContentModeScaleAspectFit);
}

// They go after a while, unless the film rests.
void Player::showButtons(bool shows) {
  auto navigation = navigationController();
  navigation->setNavigationBarHiddenAnimated(!shows, true);
  navigation->setToolbarHiddenAnimated(!shows, true);
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "hideButtons", nullptr);
  if (shows && runs_) performSelectorWithObjectAfterDelay(this, "hideButtons", nullptr, 4);
}
void Player::toggleButtons() { showButtons(navigationController()->navigationBarHidden()); }
void Player::hideButtons() { showButtons(slider_->isTracking()); }

void Player::playOrPause() {
  webView()->stringByEvaluatingJavaScriptFromString("film.paused ? film.play() : film.pause()");
  look();
}
// Step by step: a film that is sent on before it has arrived shows no picture on the way. One that has run to its end
// under the finger runs on as it comes back from there.
static constexpr char move[] = R"js(
  next = %f;
  film.onseeked = () => {
    if (next === null) return;
    film.currentTime = next;
    next = null;
    if (isOver && !film.ended) {
      isOver = false;
      film.play();
    }
  };
  if (!film.seeking) film.onseeked();
)js";
void Player::moveFilm() {
  if (slider_->maximumValue() <= 0) return;
  time_ = slider_->value();
  showTime(slider_->maximumValue());
  webView()->stringByEvaluatingJavaScriptFromString(format(move, time_));
  showButtons(true);
}

void Player::jump(const Ref<UIGestureRecognizer>& tap) {
  auto part = tap->locationInView(slider_).x / slider_->bounds().size.width;
  slider_->setValue(float(part) * slider_->maximumValue());
  moveFilm();
}

static std::string clockTime(double seconds) {
  int all = int(seconds), hours = all / 3600;
  auto digits = [](int number) { return (number < 10 ? "0" : "") + std::to_string(number); };
  auto minutes = all / 60 % 60;
  return (hours ? std::to_string(hours) + ":" + digits(minutes) : std::to_string(minutes)) + ":" + digits(all % 60);
}
void Player::showTime(double duration) {
  slider_->setMaximumValue(float(duration));
  if (!slider_->isTracking()) slider_->setValue(float(time_));
  auto text = String(clockTime(time_) + " / " + clockTime(duration));
  if (!equal(text, clock_->text())) clock_->setText(text);
}

// ---- captions

void Player::fetchCaptions() {
  auto addresses = movie() ? movie()->captionsURLs() : nullptr;
  auto language = sharedInstance<QVDUserDefaults>()->captionsLanguage();
  auto url = addresses && language ? as<NSURL>(addresses[language]) : nullptr;
  if (!url) return;
  auto keep = [weak = Weak<Player>(this)](auto& captions, auto&) {
    if (auto player = weak.get()) player->setCaptions(captions);
  };
  QVDWebService::fetchMovieCaptionsForFilmWithURLCompletionBlock(url, keep);
}
// Each one holds until the next.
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
