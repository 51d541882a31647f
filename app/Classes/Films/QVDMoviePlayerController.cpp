#include "app/Classes/Films/QVDMoviePlayerController.h"

#include <algorithm>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Films/FilmActions.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Framework/QVDWebRequest.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDWebService.h"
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

// ---- the ways here

static void tellOfFailure() {
  auto alert = make<QWAlertView>(QWLocalizedStringWithString("kFilmFailedTitle"),
                                 QWLocalizedStringWithString("kFilmFailedMessage"));
  alert->addButtonWithTitleAction(QWLocalizedStringWithString("Ok"), nullptr);
  alert->show();
}
static void play(const Ref<NSURL>& url, const Ref<QVDMovie>& film, bool isTrailer, const Ref<UIViewController>& from) {
  if (!url) return tellOfFailure();
  if (from->presentedViewController()) return;  // play was tapped twice
  auto player = make<Player>(url);
  isTrailer ? player->setMovieOfTrailer(film) : player->setMovie(film);
  player->setTitle(film->title());
  from->presentViewControllerAnimatedCompletion(make<UINavigationController>(Ref<UIViewController>(player)), true,
                                                nullptr);
}
void playFilm(const Ref<QVDMovie>& film, const Ref<UIViewController>& from) {
  auto stream = film->streamURL();
  auto url = stream ? stream->url() : nullptr;
  if (url && url->isFileURL() && !film->downloadedDate()) url = stream->remoteURL();  // the rest has yet to come
  play(url, film, false, from);
}
void playTrailer(const Ref<QVDMovie>& film, const Ref<UIViewController>& from) {
  play(film->trailer(), film, true, from);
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
  webView()->setContentScaleFactor(scaleOfFilm());
  webView()->setContentMode(UIViewContentModeScaleToFill);
  webView()->setUserInteractionEnabled(false);
  constexpr CGFloat room = 72;
  spinner_ = make<UIActivityIndicatorView>(UIActivityIndicatorViewStyleWhiteLarge);
  spinner_->setBounds(CGRectMake(0, 0, room, room));
  spinner_->setBackgroundColor(UIColor::colorWithWhiteAlpha(0, 0.5));  // so that it can be seen on snow
  spinner_->layer()->setCornerRadius(room / 6);
  spinner_->startAnimating();
  view()->addSubview(spinner_);
  auto over = inflatePartFromStyleWithId("FilmOverlay");
  over->setFrame(view()->bounds());
  over->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  view()->addSubview(over);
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
  becomeFirstResponder();
}
void Player::viewDidDisappear(bool animated) {
  super::viewDidDisappear(animated);
  setPlays(false);
  cancelPreviousPerformRequestsWithTarget(this);
  QWNetworkActivityManager::defaultManager()->removeNetworkActivityForObject(this);
  QVDDocument::sharedDocument()->setCurrentlyPlayingMovie(nullptr);
}
void Player::close() {
  if (isShown()) dismissViewControllerAnimatedCompletion(true, nullptr);
}

// ---- the film

// The browser's own page for a film would ask for it twice. Some servers show theirs nowhere else, though.
static constexpr char page[] = R"html(<!DOCTYPE html>
<meta name="viewport" content="width=device-width">
<video preload="auto"></video>)html";

bool Player::loadCurrentURL() {
  if (isAlone_ || !webView()) return super::loadCurrentURL();
  auto here = NSURL::fileURLWithPath("/");  // a page from the web may not ask servers in the viewer's own network
  webView()->loadHTMLStringBaseURL(page, here);
  return true;
}

// Begins the film once its page is there, no sooner: that would take as long to load as the film. The film fills it,
// since its place on the screen has the film's shape.
static constexpr char beginning[] = R"js(
  const awaited = 0, shows = 1, over = 2, refused = 3, failed = 4;  // as the player knows them
  film = document.querySelector('video');
  film.controls = false;
  film.style = 'position: fixed; top: 0; left: 0; width: 100%%; height: 100%%; object-fit: fill';
  film.src = "%@";
  place = %f || null;           // that it has yet to go to
  arrival = performance.now();  // of what has come last, by a clock that nobody sets
  film.onprogress = () => arrival = performance.now();
  firstLength = null;
  film.onloadedmetadata = () => firstLength = film.duration;

  // Does what the viewer wants, and tells what the film does.
  function follow(plays) {
    // Step by step: sent on before a part has arrived, it would show none of them.
    if (place !== null && !film.seeking) {
      film.currentTime = place;
      place = null;
    }
    if (film.paused == plays && !film.ended) plays ? film.play() : film.pause();  // the browser pauses it at its end

    const lacksData = film.seeking || film.readyState < (plays ? film.HAVE_FUTURE_DATA : film.HAVE_CURRENT_DATA);
    let does = film.ended ? over : lacksData ? awaited : shows;
    if (does != awaited) arrival = performance.now();
    if (performance.now() - arrival > 60000) does = failed;  // a minute of silence
    if (film.error) does = firstLength === null ? refused : failed;

    // A stream without an end gets longer as it comes.
    const reach = film.seekable.length && film.seekable.end(0);
    const hasLength = isFinite(film.duration) && (reach || film.duration == firstLength);
    const length = hasLength ? film.duration : 0;
    return [does, place ?? film.currentTime, length, length && reach, film.videoWidth / film.videoHeight || 16 / 9]
        .join(' ');
  }
  'begins';
)js";
void Player::webViewDidFinishLoad(WebView view) {
  KeepAlive alive(this);
  super::webViewDidFinishLoad(view);
  if (!isShown() || description_) return;
  film_ = Film::Awaited;
  auto script = format(beginning, URL()->absoluteString(), time_);
  view->stringByEvaluatingJavaScriptFromString(script)->length() ? look() : fail();
}
void Player::lookLater() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "look", nullptr);
  bool isAwaited = film_ == Film::Awaited || spinner_->isAnimating();
  performSelectorWithObjectAfterDelay(this, "look", nullptr, isAwaited ? 0.05 : plays_ ? 0.15 : 0.5);
}
void Player::look() {
  bool isThere = film_ != Film::Failed && film_ != Film::Moves;  // and needn't wait for the network, say
  UIApplication::sharedApplication()->setIdleTimerDisabled(plays_ && isThere);
  if (film_ == Film::Failed) return;
  auto question = format("follow(%d)", plays_);
  auto answer =
      film_ == Film::Moves || webView()->loading() ? "" : webView()->stringByEvaluatingJavaScriptFromString(question);
  if (answer->length()) follow(answer->componentsSeparatedByString(" "));
  showCaption();
  lookLater();
}
void Player::follow(const Array& told) {
  auto number = [&](size_t i) { return as<NSString>(told[i])->doubleValue(); };
  auto former = std::exchange(film_, Film(number(0)));
  if (film_ == Film::Shows) hasAsked_ = false;
  if (film_ == Film::Refused && former != film_) return;  // what its server has said is heard of only now
  if (film_ == Film::Refused && !std::exchange(isAlone_, true)) return void(loadCurrentURL());
  if (film_ == Film::Refused || film_ == Film::Failed) return fail();
  if (film_ == Film::Over && plays_ && !slider_->isTracking()) return close();
  time_ = number(1);
  showTime(number(2), number(3) > 0);
  if (shape_ != number(4)) view()->setNeedsLayout();
  shape_ = number(4);
  showWhetherAwaited();
}
// The spinner comes a moment after the pictures have stopped, and goes with the next one. Where that looks the same, as
// when a film begins black, or there is none, as with sound alone, a moment is enough, too. A film that rests has only
// one, which may have come before the browser tells of it.
void Player::showWhetherAwaited() {
  constexpr double moment = 0.7;
  bool isAwaited = film_ == Film::Awaited && !slider_->isTracking();  // a finger leads from one picture to another
  auto now = CACurrentMediaTime();
  auto picture = webView()->layer()->contents();
  if (isAwaited == spinner_->isAnimating()) {
    wrongSince_ = 0;
    picture_ = picture;
    return;
  }
  if (!wrongSince_) wrongSince_ = now;
  bool hasNext = !isAwaited && (!plays_ || picture != picture_);
  if (hasNext || now - wrongSince_ > moment) showSpinner(isAwaited);
}
void Player::showSpinner(bool shows) {
  shows ? spinner_->startAnimating() : spinner_->stopAnimating();
  spinner_->setHidden(!shows);
  showButtons(!navigationController()->navigationBarHidden());  // if they are there, for a while more
}

// Without a network, it waits for its return.
void Player::fail() {
  if (!isShown() || description_) return;
  film_ = Film::Failed;
  bool isOffline = !URL()->isFileURL() && reachability()->currentReachabilityStatus() == NotReachable;
  if (isOffline) return showSpinner(true);
  NSLog("%@ can't be played", URL()->path());
  tellOfFailure();
  close();
}
void Player::webViewDidFailLoadWithError(WebView view, const Ref<NSError>& error) {
  KeepAlive alive(this);
  super::webViewDidFailLoadWithError(view, error);
  NSLog("%@: %@", URL()->path(), error->localizedDescription());
  fail();
}
void Player::reachabilityChanged(const Object&) {
  if (film_ != Film::Failed || reachability()->currentReachabilityStatus() == NotReachable) return;
  film_ = Film::Awaited;
  hasAsked_ = false;
  loadCurrentURL();
  lookLater();
}

// ---- another address. Those that are signed end, often before their film is over.

void Player::webViewIsRefusedFilmWithStatus(WebView, int64_t status) {
  KeepAlive alive(this);
  bool isKnown = film_ == Film::Failed || film_ == Film::Moves;  // the browser asks again and again
  if (!isKnown && isShown() && QVDWebRequest::isRefusal(status)) askForAddress();
}
void Player::askForAddress() {
  if (std::exchange(hasAsked_, true)) return fail();
  auto stream = movie() ? movie()->streamURL() : nullptr;
  auto quality = stream ? stream->qualityOf(URL()) : nullptr;
  auto follow = [weak = Weak<Player>(this), quality](auto answer) {
    if (auto player = weak.get()) player->followDescription(answer == QVDWebService::Description::Came, quality);
  };
  description_ = QVDWebService::describeMovieCompletionBlock(movie() ? movie() : movieOfTrailer(), follow);
  if (!description_) return fail();
  film_ = Film::Moves;
  showSpinner(true);
}
void Player::followDescription(bool hasCome, const Ref<NSNumber>& quality) {
  description_ = nullptr;
  auto stream = movie() ? movie()->streamURL() : nullptr;
  auto next = stream ? stream->urlInQuality(quality) : movie() ? nullptr : movieOfTrailer()->trailer();
  bool isOver = movie() && hasToBeRented(movie());  // its rental
  if (!hasCome || !next || isOver) return fail();
  setURL(next);
  if (!captions()) fetchCaptions();  // their address may have ended, too
  isAlone_ = false;
  loadCurrentURL();
}

// ---- its buttons

static constexpr CGFloat clockWidth = 112;

void Player::makeButtons() {
  playButton_ = make<UIBarButtonItem>(UIBarButtonSystemItemPause, Object(this), "playOrPause");
  slider_ = make<UISlider>(CGRectMake(0, 0, clockWidth, 44));
  slider_->setEnabled(false);  // until the film tells where it can go
  slider_->addTargetActionForControlEvents(this, "moveFilm", UIControlEventValueChanged);
  slider_->addGestureRecognizer(make<UITapGestureRecognizer>(this, "jump:"));
  sliderItem_ = make<UIBarButtonItem>(Ref<UIView>(slider_));
  clock_ = make<UILabel>(CGRectMake(0, 0, clockWidth, 44));
  clock_->setTextAlignment(NSTextAlignmentRight);
  clock_->setTextColor(UIColor::whiteColor());
  clock_->setFont(UIFont::systemFontOfSize(13));
  setToolbarItems(arrayOf(playButton_, sliderItem_, make<UIBarButtonItem>(Ref<UIView>(clock_))));
  view()->addGestureRecognizer(make<UITapGestureRecognizer>(this, "toggleButtons"));
}
void Player::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  constexpr CGFloat others = 16 + 22 + 16 + 16 + clockWidth + 16;
  auto room = view()->bounds();
  sliderItem_->setWidth(room.size.width - others);
  auto width = std::min(room.size.width, room.size.height * shape_);
  webView()->setBounds(CGRectMake(0, 0, width, width / shape_));
  for (auto& each : {Ref<UIView>(webView()), Ref<UIView>(spinner_)})
    each->setCenter({CGRectGetMidX(room), CGRectGetMidY(room)});
}

// They go after a while, unless the film rests or is awaited.
void Player::showButtons(bool shows) {
  auto navigation = navigationController();
  navigation->setNavigationBarHiddenAnimated(!shows, true);
  navigation->setToolbarHiddenAnimated(!shows, true);
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "hideButtons", nullptr);
  if (shows) performSelectorWithObjectAfterDelay(this, "hideButtons", nullptr, 4);
}
void Player::toggleButtons() { showButtons(navigationController()->navigationBarHidden()); }
void Player::hideButtons() { showButtons(!plays_ || spinner_->isAnimating() || slider_->isTracking()); }

void Player::setPlays(bool plays) {
  plays_ = plays;
  playButton_->setSystemItem(plays ? UIBarButtonSystemItemPause : UIBarButtonSystemItemPlay);
  look();
}
void Player::playOrPause() {
  if (film_ == Film::Over) goTo(0);
  setPlays(!plays_);
  showButtons(true);
}
void Player::pressKey(const KeyInput& key) {
  if (key.text == " " && !key.repeats) playOrPause();
}
void Player::goTo(double place) {
  time_ = place;  // also of one that waits for the network
  webView()->stringByEvaluatingJavaScriptFromString(format("place = %f", place));
  look();
}
void Player::moveFilm() {
  goTo(slider_->value());
  showButtons(true);
}
void Player::jump(const Ref<UIGestureRecognizer>& tap) {
  if (!slider_->enabled()) return;
  auto part = tap->locationInView(slider_).x / slider_->bounds().size.width;
  slider_->setValue(float(part) * slider_->maximumValue());
  moveFilm();
}

static std::string clockTime(double seconds) {
  auto all = int64_t(seconds), hours = all / 3600;
  auto digits = [](int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); };
  auto minutes = all / 60 % 60;
  return (hours ? std::to_string(hours) + ":" + digits(minutes) : std::to_string(minutes)) + ":" + digits(all % 60);
}
void Player::showTime(double length, bool canMove) {
  slider_->setMaximumValue(float(length));
  slider_->setEnabled(canMove);
  if (!slider_->isTracking()) slider_->setValue(float(time_));
  auto text = String(clockTime(time_) + (length ? " / " + clockTime(length) : ""));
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
