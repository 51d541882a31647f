// The first screen of the phone: the films that the catalogue recommends, one a page, side by side.
#pragma once
#include "app/Classes/Framework/QVDFeedTableViewController.h"

class QVDiPhoneFeaturedViewController : public QVDFeedTableViewController {
  OBJECT(QVDiPhoneFeaturedViewController, QVDFeedTableViewController)
  void postInit() override;
  void dealloc() override;
  void viewDidLoad() override;
  void feedHasChanged() override;

 private:
  void showPages();  // as dots in the bar
  void becameActive();
  Ref<UIView> placeholder_;  // while there are no films
};
