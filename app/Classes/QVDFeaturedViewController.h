// The first screen: the films that the catalogue recommends. The sheet has a view for each, called "film1" and so on.
#pragma once
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"

class QWFeedSource;

class QVDFeaturedViewController : public QWViewController {
  OBJECT(QVDFeaturedViewController, QWViewController)
  void viewWillAppear(bool animated) override;
  void dealloc() override;

  void networkChanged(const Object& notification);  // films that could not be fetched are, once it is back
  OPERATION("networkChanged:", networkChanged)

  // The list of films has changed.
  void observeValueForKeyPathOfObjectChangeContext(Key keyPath, const Object& object, const NSKeyValueChange& change,
                                                   const void* context) override;

 private:
  void showFilms();
  Ref<QWFeedSource> films_;
};
