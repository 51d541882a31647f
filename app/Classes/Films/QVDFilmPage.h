// The page of a film on a tablet or a phone: its picture, buttons, description and related films. Failed requests for
// the description and the related films are repeated after growing pauses, and each time that the page appears.
#pragma once
#include "app/Classes/Films/FilmActions.h"
#include "app/Classes/Framework/QVDFeedFetcher.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"

class FilmDownloadObserver;
class QVDPartner;

class QVDFilmPage : public UIScrollView, public QVDFeedScreen {
  OBJECT(QVDFilmPage, UIScrollView)
  static Ref<QVDFilmPage> pageFor(const Ref<UIViewController>& screen);  // creates it from the style sheet
  void dealloc() override;
  ACCESSORS(Ref<QVDMovie>, movie, setMovie)
  void didMoveToWindow() override;
  void layoutSubviews() override;

  bool isShown() const override { return bool(window()); }
  void fetchItemsIfNeeded() override;
  void feedHasChanged() override { updateRelatedFilms(); }
  void replaceSource(const Ref<QWFeedSource>& source) override { relatedFilmsSource_ = source; }

 private:
  template <class V>
  Ref<V> part(const char* name);  // the view with that name in the style sheet
  Ref<QVDMovie> downloadedCopyOrMovie() const;
  void bindButtonActions();
  void observeNetworkAndLanguage();

  void displayFilmData();
  void updateButtonsAndNote();
  void showText(const char* label, const String& text);
  String noteText() const;

  String detailsContext() const { return format("<%p>_details", this); }
  void fetchDetailsAndRelatedFilms();
  void fetchDetails();
  void handleDetailsResult(const Ref<NSError>& error);
  void fetchPartner();
  void setRelatedSource(const Ref<QWFeedSource>& source);
  void releaseRelatedFilms();
  void updateRelatedFilms();

  Weak<UIViewController> screen_;
  Ref<QVDMovie> movie_;
  Ref<FilmDownloadObserver> downloadObserver_;
  std::vector<FilmAction> actions_;
  Ref<QVDPartner> partner_;
  Ref<QWFeedSource> relatedFilmsSource_;
  Ref<QVDFeedFetcher> relatedFetcher_;  // fetches the related films, and repeats failed requests
  Array relatedFilms_;
  bool hasDetailsFailed_ = false;  // the last request for the film's details
  CGFloat pictureHeight_ = 0;      // from the style sheet; 0 until the first layout
};
