// Plays a film, with captions in the viewer's language. It has the whole screen: a touch brings its buttons, and they
// go again while it runs. A film that is over leads back. The browser plays it, in a page of the player's own.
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
  PROPERTY(Ref<QVDMovie>, movie, setMovie)  // whose stream it is; none for a trailer
  PROPERTY(Ref<QVDMovie>, movieOfTrailer, setMovieOfTrailer)
  PROPERTY(Ref<MovieCaption>, captions, setCaptions)  // none until they have come
  PROPERTY(Ref<UILabel>, captionLabel, setCaptionLabel)

  void close();
  void look();  // at the film, again and again: how far it is, and what it does
  void toggleButtons();
  void hideButtons();
  void playOrPause();
  void moveFilm();                                 // to where the slider stands
  void jump(const Ref<UIGestureRecognizer>& tap);  // to where the slider was tapped
  OPERATION("close", close)
  OPERATION("look", look)
  OPERATION("toggleButtons", toggleButtons)
  OPERATION("hideButtons", hideButtons)
  OPERATION("playOrPause", playOrPause)
  OPERATION("moveFilm", moveFilm)
  OPERATION("jump:", jump)

  UIRectEdge edgesForExtendedLayout() const override { return UIRectEdgeAll; }  // the bar lies over the film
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
  void reachabilityChanged(const Object& notification) override;  // only a film that has failed is loaded again

  // The space key pauses.
  bool canBecomeFirstResponder() const override { return true; }
  void pressKey(const KeyInput& key) override;
  bool hasText() const override { return false; }
  void insertText(const String&) override {}
  void deleteBackward() override {}

 private:
  void lookLater();
  void follow(const Array& told);
  void fail();
  void askForAddress();
  void followDescription(bool hasCome, const Ref<NSNumber>& quality);
  void showWhetherAwaited();
  void showSpinner(bool shows);
  void makeButtons();
  void showButtons(bool shows);
  void setPlays(bool plays);
  void goTo(double place);
  void showTime(double length, bool canMove);
  void fetchCaptions();
  void showCaption();

  enum class Film : uint8_t { Awaited, Shows, Over, Refused, Failed, Moves };
  Film film_ = Film::Awaited;      // what it does
  bool isAlone_ = false;           // in the browser's own page, at its address
  bool plays_ = true;              // what the viewer wants
  double time_ = 0;                // that it has come to, in seconds
  double shape_ = 16 / 9.0;        // the film's width by its height
  Ref<QWFeedSource> description_;  // of the film, with its next address
  bool hasAsked_ = false;          // for it, since the film has shown something

  Ref<UIActivityIndicatorView> spinner_;
  double wrongSince_ = 0;  // when the spinner began to differ from the film, if it does
  Object picture_;         // that was seen before
  Ref<UIBarButtonItem> playButton_, sliderItem_;
  Ref<UISlider> slider_;  // from its beginning to its end, in seconds
  Ref<UILabel> clock_;
};
