#include "app/Classes/Films/QVDMoviePlayerController.h"

#include <algorithm>

#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Library/QVDDocument.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Network/QWNetworkActivityManager.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWAlertView.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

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

// ---- coming and going

// With as many pixels as most films have. More would only cost time, and let films stutter.
static double scaleOfFilm() {
  constexpr double width = 1280;
  auto screen = UIScreen::mainScreen();
  auto size = screen->bounds().size;
  return std::min(screen->scale(), width / std::max(size.width, size.height));
}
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
  fetchCaptions();
}
void Player::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (!URL()->isFileURL()) QWNetworkActivityManager::defaultManager()->addNetworkActivityForObject(this);
  QVDDocument::sharedDocument()->setCurrentlyPlayingMovie(movie());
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
  bool rests = !runs_ && cover_->hidden();
  performSelectorWithObjectAfterDelay(this, "look", nullptr, rests ? 0.5 : 0.15);
}
// At first, the browser's buttons move to the bottom of the screen, without those that lead out of here; no fingers
// make the film larger than that, and it goes where it stopped. Then this tells where it is, and whether it runs.
// Without a picture, it is still to come.
static constexpr char question[] = R"js(
  film = document.querySelector('video');
  if (film && !film.disablePictureInPicture) {
    film.disablePictureInPicture = true;
    film.controlsList = 'nodownload noremoteplayback noplaybackrate';
    film.style = 'width: 100%%; height: 100%%; touch-action: none';
    document.head.innerHTML += '<style>::-webkit-media-controls-fullscreen-button { display: none }</style>';
    film.currentTime = %f;
  }
  film && !film.error && film.networkState != film.NETWORK_NO_SOURCE
    ? film.currentTime + (film.readyState < film.HAVE_CURRENT_DATA ? ' comes' : film.paused ? ' rests' : ' runs')
    : 'fails'
)js";
void Player::look() {
  if (hasFailed_) return;
  auto answer = webView()->loading() ? "" : webView()->stringByEvaluatingJavaScriptFromString(format(question, time_));
  if (answer->isEqualToString("fails")) return fail();
  if (answer->length()) time_ = answer->doubleValue();
  if (answer->length() && !answer->hasSuffix("comes")) coverPage(false);
  runs_ = answer->hasSuffix("runs");
  showCaption();
  lookLater();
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
