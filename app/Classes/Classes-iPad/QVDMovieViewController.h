// The tablet's pages of films: one for each film of a list, side by side.
#pragma once
#include "app/Classes/Framework/QVDGridTableViewController.h"
#include "app/Classes/Records/QVDMovie.h"

class QVDMovieViewController : public QVDGridTableViewController {
  OBJECT(QVDMovieViewController, QVDGridTableViewController)
  void init(const FeedSourceCreationBlock& list, const Ref<QVDMovie>& film);  // which is shown first
  void setupGrid() override;
  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void showTitleOfPage(const Ref<NSNumber>& page);
  OPERATION("showTitleOfPage:", showTitleOfPage)
  Ref<QVDViewTemplate> viewTemplateFor(const Object&) override { return page_; }

 private:
  Ref<QWFeedSource> sourceOfFilms();
  void scrollListToFilm(const Ref<QVDMovie>& film);

  FeedSourceCreationBlock list_;
  Ref<QVDMovie> film_;
  Ref<QVDPersistentDocument> films_;  // a list of its own, which no other screen empties
  Ref<QVDViewTemplate> page_;
};

// The one that opens from the member's rentals.
class QVDPartnerMovieViewController : public QVDMovieViewController {
  OBJECT(QVDPartnerMovieViewController, QVDMovieViewController)
  static Ref<QVDPartnerMovieViewController> controllerForDataSourceFocusOn(const FeedSourceCreationBlock& list,
                                                                           const Ref<QVDMovie>& film);
  PROPERTY(Dictionary, selectedMovie, setSelectedMovie)  // as the catalogue describes it
};
