// The first screen of the phone: the films that the catalogue recommends, one a page, side by side.
#pragma once
#include "app/Classes/Classes-iPhone/QVDiPhoneFeedViewController.h"

class QVDiPhoneFeaturedViewController : public QVDiPhoneFeedViewController {
  OBJECT(QVDiPhoneFeaturedViewController, QVDiPhoneFeedViewController)
  void postInit() override;
  void viewDidLoad() override;

 protected:
  Ref<QWFeedSource> newSource() override;
  MutableDictionary rowClasses() const override;

 private:
  void addPageDots();  // as dots in the bar
};
