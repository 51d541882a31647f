// The first screen: the films that the catalogue recommends. The sheet has a view for each, called "film1" and so on.
#pragma once
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

class QVDFilmView;
class QWFeedSource;

class QVDFeaturedViewController : public QWViewController {
  OBJECT(QVDFeaturedViewController, QWViewController)
  void viewWillAppear(bool animated) override;
  void dealloc() override;

  // Films and pictures that could not be fetched are, once the network is back or the viewer returns to the
  // application.
  void tryAgain(const Object& notification);
  OPERATION("tryAgain:", tryAgain)

  // The list of films has changed.
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 private:
  void followFilms();
  void fetchFilms();
  void showFilms();
  Ref<QVDFilmView> place(size_t index);
  Ref<QWFeedSource> films_;
};
