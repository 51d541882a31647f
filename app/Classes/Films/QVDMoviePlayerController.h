// Plays a film on the full screen, with captions in the viewer's language. A tap shows the buttons, which are hidden
// again while the film plays. The player closes at the film's end, or with an alert if the film can't be played.
//
//   playFilm(film, screen);  // see FilmScreens.h
#pragma once
#include "app/Classes/Films/PlaybackRecovery.h"
#include "app/Classes/Records/MovieCaption.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "platform/UIKit/Controls/UISlider.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "platform/UIKit/Views/UILabel.h"

class CaptionsFetcher;

class QVDMoviePlayerController : public QWViewController, public PlaybackRecoveryDelegate, public UIKeyInput {
  OBJECT(QVDMoviePlayerController, QWViewController)
  PROPERTY(Ref<FilmPlayback>, playback, setPlayback)
  PROPERTY(Ref<QVDMovie>, movie, setMovie)
  PROPERTY(bool, showsTrailer, setShowsTrailer)       // plays the film's trailer instead, without captions
  PROPERTY(Ref<MovieCaption>, captions, setCaptions)  // null until they have been fetched
  PROPERTY(Ref<UILabel>, captionLabel, setCaptionLabel)

  void close();
  void pollFilm();  // updates the screen, requests the film's state, and schedules the next call
  void toggleButtons();
  void hideButtons();
  void playOrPause();
  void moveFilm();                                      // seeks to the slider's value
  void seekToTap(const Ref<UIGestureRecognizer>& tap);  // seeks to the tapped position of the slider
  OPERATION("close", close)
  OPERATION("pollFilm", pollFilm)
  OPERATION("toggleButtons", toggleButtons)
  OPERATION("hideButtons", hideButtons)
  OPERATION("playOrPause", playOrPause)
  OPERATION("moveFilm", moveFilm)
  OPERATION("seekToTap:", seekToTap)

  UIRectEdge edgesForExtendedLayout() const override { return UIRectEdgeAll; }  // the bars lie over the film
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  void viewDidLayoutSubviews() override;

  void filmDidUpdate() override;
  void filmWasInterrupted() override;
  void filmDetailsDidChange() override;
  void filmCannotContinue() override;

  // The space key plays and pauses.
  bool canBecomeFirstResponder() const override { return true; }
  void pressKey(const KeyInput& key) override;
  bool hasText() const override { return false; }
  void insertText(const String&) override {}
  void deleteBackward() override {}

 private:
  void schedulePoll();
  void updateSpinner();
  void showSpinner(bool shows);
  void makeButtons();
  void showButtons(bool shows);
  void setShouldPlay(bool shouldPlay);
  void seekTo(double seconds);
  void updateTimeLabel();
  void fetchCaptions();
  void showCaption();

  Ref<PlaybackRecovery> recovery_;  // null unless the player is shown
  Ref<CaptionsFetcher> captionsFetcher_;

  double aspectRatio_ = 0;  // of the film at the last layout
  Ref<UIActivityIndicatorView> spinner_;
  double spinnerWrongSince_ = 0;  // when the spinner stopped matching the film's state; 0 if it matches
  Object lastFrame_;              // the film's frame when the spinner last matched
  Ref<UIBarButtonItem> playButton_, sliderItem_;
  Ref<UISlider> slider_;  // the position in seconds
  Ref<UILabel> timeLabel_;
};
