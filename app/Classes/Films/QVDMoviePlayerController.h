// Plays a film on the full screen, with captions in the viewer's language. A tap shows the buttons, which are hidden
// again while the film plays. The player closes at the film's end. It shows the film in a <video> element of a web
// page, which it polls for the film's state.
//
//   playFilm(film, screen);  // see FilmScreens.h
#pragma once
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
  void look();  // polls the film's state, and schedules the next call
  void toggleButtons();
  void hideButtons();
  void playOrPause();
  void moveFilm();                                 // seeks to the slider's value
  void jump(const Ref<UIGestureRecognizer>& tap);  // seeks to the tapped position of the slider
  OPERATION("close", close)
  OPERATION("look", look)
  OPERATION("toggleButtons", toggleButtons)
  OPERATION("hideButtons", hideButtons)
  OPERATION("playOrPause", playOrPause)
  OPERATION("moveFilm", moveFilm)
  OPERATION("jump:", jump)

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
  void reachabilityChanged(const Object& notification) override;  // reloads the film only if it has failed

  // The space key plays and pauses.
  bool canBecomeFirstResponder() const override { return true; }
  void pressKey(const KeyInput& key) override;
  bool hasText() const override { return false; }
  void insertText(const String&) override {}
  void deleteBackward() override {}

 private:
  void scheduleLook();
  void applyFilmState(const Array& state);
  void handleFailure();
  void requestNewAddress();
  void continueAtNewAddress(bool hasDetails, const Ref<NSNumber>& quality);
  void updateSpinner();
  void showSpinner(bool shows);
  void makeButtons();
  void showButtons(bool shows);
  void setShouldPlay(bool shouldPlay);
  void seekTo(double seconds);
  void updateTime(double duration, bool canSeek);
  void fetchCaptions();
  void showCaption();

  // The first five are also returned by the page's script. Loading: data is missing, at the start or later. Refused: it
  // has failed before anything could be shown. ChangingAddress: the server has rejected the film's URL, so that a new
  // one is being requested from the catalogue.
  enum class FilmState : uint8_t { Loading, Ready, Ended, Refused, Failed, ChangingAddress };
  FilmState state_ = FilmState::Loading;
  bool isOpenedDirectly_ = false;     // the web view loads the film's URL itself instead of a page with a <video>
  bool shouldPlay_ = true;            // what the viewer has chosen, even while the film is loading
  double time_ = 0;                   // the current position in seconds
  double aspectRatio_ = 16 / 9.0;     // width / height
  Ref<QWFeedSource> detailsSource_;   // fetches the film's new address; null unless this is under way
  bool hasRequestedAddress_ = false;  // since the film was last ready; a second rejection is a failure

  Ref<UIActivityIndicatorView> spinner_;
  double spinnerWrongSince_ = 0;  // when the spinner stopped matching the film's state; 0 if it matches
  Object lastFrame_;              // the web view's contents when the spinner last matched
  Ref<UIBarButtonItem> playButton_, sliderItem_;
  Ref<UISlider> slider_;  // the position in seconds
  Ref<UILabel> timeLabel_;
};
