// Plays a film on the full screen, with captions in the viewer's language. A tap shows the buttons, which are hidden
// again while the film plays. The player closes at the film's end. It shows the film in a <video> element of a web
// page, which it polls for the film's state without ever waiting for the page. An interrupted film is loaded again
// after growing pauses and continues where it was. If that doesn't help, the player closes with an alert.
//
//   playFilm(film, screen);  // see FilmScreens.h
#pragma once
#include <optional>

#include "app/Classes/Framework/GrowingPause.h"
#include "app/Classes/Library/QVDWebService.h"
#include "app/Classes/Records/MovieCaption.h"
#include "app/Classes/Records/QVDMovie.h"
#include "framework/Classes/UI/Public/Controllers/QWWebViewController.h"
#include "platform/UIKit/Controls/UISlider.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "platform/UIKit/Views/UILabel.h"

class QVDMoviePlayerController : public QWWebViewController, public UIKeyInput {
  OBJECT(QVDMoviePlayerController, QWWebViewController)
  PROPERTY(Ref<QVDMovie>, movie, setMovie)  // null for a trailer
  PROPERTY(Ref<QVDMovie>, movieOfTrailer, setMovieOfTrailer)
  PROPERTY(Ref<MovieCaption>, captions, setCaptions)  // null until they have been fetched
  PROPERTY(Ref<UILabel>, captionLabel, setCaptionLabel)

  void close();
  void pollFilm();  // updates the screen, requests the film's state, and schedules the next call
  void retry();     // loads an interrupted film again
  void toggleButtons();
  void hideButtons();
  void playOrPause();
  void moveFilm();                                      // seeks to the slider's value
  void seekToTap(const Ref<UIGestureRecognizer>& tap);  // seeks to the tapped position of the slider
  OPERATION("close", close)
  OPERATION("pollFilm", pollFilm)
  OPERATION("retry", retry)
  OPERATION("toggleButtons", toggleButtons)
  OPERATION("hideButtons", hideButtons)
  OPERATION("playOrPause", playOrPause)
  OPERATION("moveFilm", moveFilm)
  OPERATION("seekToTap:", seekToTap)

  UIRectEdge edgesForExtendedLayout() const override { return UIRectEdgeAll; }  // the bars lie over the film
  void loadView() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void viewDidLayoutSubviews() override;

  bool loadCurrentURL() override;
  void webViewDidFinishLoad(WebView webView) override;
  void webViewDidFailLoadWithError(WebView webView, const Ref<NSError>& error) override;
  void webViewIsRefusedFilmWithStatus(WebView webView, int64_t status) override;
  void reachabilityChanged(const Object& notification) override;  // reloads the film only if it is interrupted

  // The space key plays and pauses.
  bool canBecomeFirstResponder() const override { return true; }
  void pressKey(const KeyInput& key) override;
  bool hasText() const override { return false; }
  void insertText(const String&) override {}
  void deleteBackward() override {}

 private:
  void schedulePoll();
  void evaluateInPage(const String& script);
  void updateFilm(const std::optional<double>& seekTarget = {});
  void applyPlaybackState(const String& state);
  bool isInterrupted() const { return isWaitingToRetry_ || detailsSource_; }
  void handleFailure();
  void closeWithFailureAlert();
  void requestNewAddress();
  void continueWithNewURL(QVDWebService::Description result, const Ref<NSNumber>& quality);
  void updateSpinner();
  void showSpinner(bool shows);
  void makeButtons();
  void showButtons(bool shows);
  void setShouldPlay(bool shouldPlay);
  void seekTo(double seconds);
  void updateTimeLabel();
  void fetchCaptions();
  void showCaption();

  // As returned by the page's script. Loading: data is missing, at the start or later. Refused: the film has failed
  // before anything could be shown.
  enum class FilmState : uint8_t { Loading, Ready, Ended, Refused, Failed };
  FilmState state_ = FilmState::Loading;
  bool isPageLoading_ = false;
  int scriptNumber_ = 0;           // of the last script in the page: results of earlier ones are ignored
  bool isAwaitingScript_ = false;  // it hasn't returned yet
  bool isOpenedDirectly_ = false;  // the web view loads the film's URL itself instead of a page with a <video>
  bool shouldPlay_ = true;         // the viewer's choice, even during loading; false once the screen has disappeared
  double time_ = 0;                // the current position in seconds
  double aspectRatio_ = 16 / 9.0;  // width / height

  GrowingPause retryPause_;
  bool isWaitingToRetry_ = false;  // for the end of a pause, or for the network
  double failureTime_ = 0;         // the position at the last failure
  bool isServerBusy_ = false;      // a server has reported a temporary failure since the film was last loaded
  // `Rejected`: the server has rejected the film's URL, so a new one is needed. `Renewed`: there is a new URL, but it
  // hasn't worked yet. If the server rejects this one, too, the film can't be played.
  enum class Address : uint8_t { Valid, Rejected, Renewed } addressState_ = Address::Valid;
  Ref<QWFeedSource> detailsSource_;  // fetches the film's new address; null unless that is being fetched

  Ref<UIActivityIndicatorView> spinner_;
  double spinnerWrongSince_ = 0;  // when the spinner stopped matching the film's state; 0 if it matches
  Object lastFrame_;              // the web view's contents when the spinner last matched
  Ref<UIBarButtonItem> playButton_, sliderItem_;
  Ref<UISlider> slider_;  // the position in seconds
  Ref<UILabel> timeLabel_;
};
