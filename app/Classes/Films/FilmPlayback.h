// Plays a film in a <video> element of a web page, and never waits for that page. The rest of the player doesn't know
// that it is a web page, so another video engine only has to replace this class.
//
//   auto playback = make<FilmPlayback>(url);
//   playback->setDelegate(delegate);
//   playback->load();
//   playback->update();  // call this several times a second
#pragma once
#include <optional>

#include "platform/UIKit/WebPages/UIWebView.h"

class FilmPlaybackDelegate {
 public:
  virtual void filmDidUpdate() = 0;  // the film's state, position and other properties may have changed
  virtual void filmDidFail() = 0;    // called after each update until the film is loaded again
  // The film's URL may have expired. The film plays on, as far as its data has arrived. May be called repeatedly.
  virtual void serverDidRejectFilm() = 0;

 protected:
  ~FilmPlaybackDelegate() = default;
};

class FilmPlayback : public NSObject, public UIWebViewDelegate {
  OBJECT(FilmPlayback, NSObject)
  void init() override { init(nullptr); }
  void init(const Ref<NSURL>& url);
  void dealloc() override;

  // Starts the browser that plays films, and keeps it running for a second, unless `owner` is destroyed. Call this when
  // a play button is touched, to save time after the tap.
  static void prepare(const Object& owner);

  PROPERTY(Weak<FilmPlaybackDelegate>, delegate, setDelegate)  // without one, the film doesn't start
  PROPERTY(Ref<NSURL>, URL, setURL)
  Ref<UIView> view() const { return page_; }  // its superview has to give it the film's aspect ratio

  void load();    // the film starts at `time`
  void update();  // requests the film's state. The delegate is notified when it arrives
  void seekTo(double seconds);
  void setShouldPlay(bool shouldPlay);
  bool shouldPlay() const { return shouldPlay_; }  // the viewer's choice, even during loading

  // Loading: data is missing, at the start or later. Refused: the film has failed before anything could be shown.
  enum class State : uint8_t { Loading, Ready, Ended, Refused, Failed };
  State state() const { return state_; }
  bool isServerBusy() const;  // whether a server has reported a temporary failure since the film was last loaded
  double time() const { return time_; }
  double duration() const { return duration_; }  // 0 while it is unknown, and for endless streams
  bool canSeek() const { return canSeek_; }
  double aspectRatio() const { return aspectRatio_; }  // width / height
  Object frame() const;                                // another object for each frame of the film

  void webViewDidFinishLoad(WebView webView) override;
  void webViewDidFailLoadWithError(WebView webView, const Ref<NSError>& error) override;
  void webViewIsRefusedFilmWithStatus(WebView webView, int64_t status) override;

 private:
  void loadPage();
  void updatePage(const std::optional<double>& seekTarget = {});
  void evaluateInPage(const String& script);
  void applyState(const String& result, FilmPlaybackDelegate& listener);
  bool isRejected() const;

  Ref<UIWebView> page_;
  bool isPageLoading_ = false;
  bool isOpenedDirectly_ = false;  // the web view loads the film's URL itself instead of a page with a <video>
  int scriptNumber_ = 0;           // of the last script in the page: results of earlier ones are ignored
  bool isAwaitingScript_ = false;  // it hasn't returned yet

  State state_ = State::Loading;
  std::optional<int64_t> refusalStatus_;  // if the server has refused the film since it was last loaded
  bool shouldPlay_ = true;
  double time_ = 0, duration_ = 0;  // in seconds
  bool canSeek_ = false;
  double aspectRatio_ = 16 / 9.0;
};
