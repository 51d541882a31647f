#include "app/Classes/Films/FilmPlayback.h"

#include <algorithm>

#include "app/Classes/Framework/QVDWebRequest.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/UIKit/WebPages/Browser.h"

IMPLEMENT(FilmPlayback)

// Returns the scale at which the web view is at most 1280 pixels wide, like most films. More pixels would make the
// playback stutter.
static double filmScale() {
  constexpr double width = 1280;
  auto screen = UIScreen::mainScreen();
  auto size = screen->bounds().size;
  return std::min(screen->scale(), width / std::max(size.width, size.height));
}
void FilmPlayback::prepare(const Object& owner) {
  constexpr double secondsUntilPlayerUsesIt = 1;
  performBlockAfterDelay(
      owner, [browser = Browser::running(filmScale())] {}, secondsUntilPlayerUsesIt);
}

void FilmPlayback::init(const Ref<NSURL>& url) {
  super::init();
  setURL(url);
  page_ = make<UIWebView>(UIScreen::mainScreen()->bounds());
  page_->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  page_->setScalesPageToFit(true);
  page_->setOpaque(false);
  page_->setBackgroundColor(UIColor::blackColor());
  page_->setContentScaleFactor(filmScale());
  page_->setContentMode(UIViewContentModeScaleToFill);
  page_->setUserInteractionEnabled(false);
  page_->setDelegate(this);
}
void FilmPlayback::dealloc() {
  page_->setDelegate(nullptr);
  super::dealloc();
}

Object FilmPlayback::frame() const { return page_->layer()->contents(); }

// ---- loading

// The film is shown in this page, since the browser requests a film twice if it opens the URL directly. Some servers
// only allow opening the URL directly: see isOpenedDirectly_.
static constexpr char playerPage[] = R"html(<!DOCTYPE html>
<meta name="viewport" content="width=device-width">
<video preload="auto"></video>)html";

void FilmPlayback::load() {
  isOpenedDirectly_ = false;
  loadPage();
}
void FilmPlayback::loadPage() {
  state_ = State::Loading;
  isPageLoading_ = true;
  refusalStatus_.reset();
  isAwaitingScript_ = false;
  ++scriptNumber_;  // results of the previous page's scripts are ignored
  if (isOpenedDirectly_) return page_->loadRequest(make<NSURLRequest>(URL()));
  auto base = NSURL::fileURLWithPath("/");  // a page from the web couldn't load films from the local network
  page_->loadHTMLStringBaseURL(playerPage, base);
}

// Starts the film after the page has loaded. If the page itself named the film, it would count as loading until the
// film has loaded. The film is stretched to fill the page, since the web view has the film's aspect ratio.
static constexpr char playerScript[] = R"js(
  const loading = 0, ready = 1, ended = 2, refused = 3, failed = 4;  // the values of FilmPlayback::State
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

  // Plays, pauses and seeks as the viewer has chosen. Returns the state for applyState.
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
void FilmPlayback::webViewDidFinishLoad(WebView) {
  isPageLoading_ = false;
  if (delegate() && !isRejected()) evaluateInPage(format(playerScript, URL()->absoluteString(), time_, shouldPlay_));
}
void FilmPlayback::webViewDidFailLoadWithError(WebView, const Ref<NSError>& error) {
  NSLog("%@: %@", URL()->path(), error->localizedDescription());
  isPageLoading_ = false;
  state_ = State::Failed;
  if (auto listener = delegate()) listener->filmDidFail();
}
void FilmPlayback::webViewIsRefusedFilmWithStatus(WebView, int64_t status) {
  // The player's page requests its film only after it has loaded, unless the film is opened directly. An earlier
  // refusal concerns the previous page, which repeats its request until it is replaced.
  if (isPageLoading_ && !isOpenedDirectly_) return;
  refusalStatus_ = status;
  if (auto listener = delegate(); listener && isRejected()) listener->serverDidRejectFilm();
}
bool FilmPlayback::isRejected() const { return refusalStatus_ && QVDWebRequest::isPermanentFailure(*refusalStatus_); }
bool FilmPlayback::isServerBusy() const { return refusalStatus_ && !isRejected(); }

// ---- playing

void FilmPlayback::setShouldPlay(bool shouldPlay) {
  shouldPlay_ = shouldPlay;
  updatePage();
}
void FilmPlayback::seekTo(double seconds) {
  time_ = seconds;  // if the film has to be loaded again, it starts here
  updatePage(seconds);
}
void FilmPlayback::update() {
  if (!isAwaitingScript_) updatePage();
}
void FilmPlayback::updatePage(const std::optional<double>& seekTarget) {
  if (isPageLoading_) return;  // the film will start with the current choices
  auto target = seekTarget ? format("%f", *seekTarget) : String("null");
  evaluateInPage(format("update(%d, %@)", shouldPlay_, target));
}
// Applies the state that the script returns, unless another script has been evaluated by then: it would undo what the
// viewer has chosen since.
void FilmPlayback::evaluateInPage(const String& script) {
  isAwaitingScript_ = true;
  auto onCompletion = [weak = Weak<FilmPlayback>(this), number = ++scriptNumber_](const String& result) {
    auto playback = weak.get();
    if (!playback || number != playback->scriptNumber_) return;
    playback->isAwaitingScript_ = false;
    if (auto listener = playback->delegate()) playback->applyState(result, *listener);
  };
  page_->evaluateJavaScriptCompletion(script, onCompletion);
}
void FilmPlayback::applyState(const String& result, FilmPlaybackDelegate& listener) {
  auto values = result->componentsSeparatedByString(" ");
  constexpr size_t valueCount = 5;
  if (values->count() != valueCount) {  // the page has no film, or changes the script's result
    state_ = State::Failed;
    return listener.filmDidFail();
  }
  auto number = [&](size_t i) { return as<NSString>(values[i])->doubleValue(); };
  auto previous = std::exchange(state_, State(number(0)));
  // If the server has refused the film, webViewIsRefusedFilmWithStatus is called a moment later, so this waits for the
  // next update.
  if (state_ == State::Refused && previous != state_) return;
  bool mayOpenDirectly = state_ == State::Refused && !refusalStatus_;
  if (mayOpenDirectly && !std::exchange(isOpenedDirectly_, true)) return loadPage();
  if (state_ == State::Refused || state_ == State::Failed) return listener.filmDidFail();
  time_ = number(1);
  if (number(2) >= 0) {  // a film that is loaded again keeps its duration meanwhile
    duration_ = number(2);
    canSeek_ = number(3) > 0;
  }
  aspectRatio_ = number(4);
  listener.filmDidUpdate();
}
