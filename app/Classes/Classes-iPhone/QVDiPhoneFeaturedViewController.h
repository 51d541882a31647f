// The first screen on a phone. It shows the films that the catalogue recommends side by side, one per page.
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
  void addPageDots();  // show the current page in the navigation bar
};
