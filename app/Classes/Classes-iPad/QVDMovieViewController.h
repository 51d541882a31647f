// The film pages on a tablet. The films of a list are shown side by side, one per page.
#pragma once
#include "app/Classes/Framework/QVDGridTableViewController.h"
#include "app/Classes/Records/QVDMovie.h"

class QVDMovieViewController : public QVDGridTableViewController {
  OBJECT(QVDMovieViewController, QVDGridTableViewController)
  void init(const FeedSourceCreationBlock& list, const Ref<QVDMovie>& film);  // starts with the page of `film`
  void setupGrid() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void showTitleOfPage(const Ref<NSNumber>& page);
  OPERATION("showTitleOfPage:", showTitleOfPage)
  Ref<QVDViewTemplate> viewTemplateFor(const Object&) override { return pageTemplate_; }

 private:
  Ref<QWFeedSource> createFilmSource();
  void scrollListToFilm(const Ref<QVDMovie>& film);

  FeedSourceCreationBlock list_;
  Ref<QVDMovie> film_;
  Ref<QVDPersistentDocument> films_;  // has its own list of films, so that other screens can't empty it
  Ref<QVDViewTemplate> pageTemplate_;
};

// The film page that is opened from the member's rentals.
class QVDPartnerMovieViewController : public QVDMovieViewController {
  OBJECT(QVDPartnerMovieViewController, QVDMovieViewController)
  static Ref<QVDPartnerMovieViewController> controllerForDataSourceFocusOn(const FeedSourceCreationBlock& list,
                                                                           const Ref<QVDMovie>& film);
  PROPERTY(Dictionary, selectedMovie, setSelectedMovie)  // the catalogue's description of the film
};
