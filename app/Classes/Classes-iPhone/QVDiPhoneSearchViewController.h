// Searches films for the text in the navigation bar's search field, and shows the results.
#pragma once
#include "app/Classes/Classes-iPhone/QVDiPhoneFeedViewController.h"
#include "app/Classes/Films/QVDSearchBar.h"

class QVDiPhoneSearchViewController : public QVDiPhoneFeedViewController {
  OBJECT(QVDiPhoneSearchViewController, QVDiPhoneFeedViewController)
  void viewDidLoad() override;
  void viewDidLayoutSubviews() override;
  PROPERTY(Ref<QVDSearchBar>, searchBar, setSearchBar)

 protected:
  Ref<QWFeedSource> newSource() override;
};
