// Plays a film, with captions in the viewer's language. The browser brings the player: it opens the film's address.
//
//   playFilm(film, screen);  // see FilmScreens.h
#pragma once
#include "app/Classes/Records/MovieCaption.h"
#include "app/Classes/Records/QVDMovie.h"
#include "framework/Classes/UI/Public/Controllers/QWWebViewController.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "platform/UIKit/Views/UILabel.h"

class QVDMoviePlayerController : public QWWebViewController {
  OBJECT(QVDMoviePlayerController, QWWebViewController)
  PROPERTY(Ref<QVDMovie>, movie, setMovie)            // whose stream it is; none for a trailer
  PROPERTY(Ref<MovieCaption>, captions, setCaptions)  // none until they have come
  PROPERTY(Ref<UILabel>, captionLabel, setCaptionLabel)

  void close();
  void look();  // at the film, again and again: how far it is, and whether it still runs
  OPERATION("close", close)
  OPERATION("look", look)

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewDidDisappear(bool animated) override;

  void webViewDidFinishLoad(WebView webView) override;
  void webViewDidFailLoadWithError(WebView webView, const Ref<NSError>& error) override;
  void reachabilityChanged(const Object& notification) override;  // only a film that has failed is loaded again

 private:
  void stop();
  void lookLater();
  void fail();
  void coverPage(bool covers);  // until the film has a picture
  void fetchCaptions();
  void showCaption();

  double time_ = 0;  // that it has come to, in seconds
  bool runs_ = false;
  bool hasFailed_ = false;
  Ref<UIActivityIndicatorView> cover_;
};
