// Finds films by what is typed into the field in its bar: while the viewer pauses, and with the return key.
#pragma once
#include "app/Classes/Classes-iPhone/QVDiPhoneFeedViewController.h"
#include "platform/UIKit/Bars/UISearchBar.h"

class QVDiPhoneSearchViewController : public QVDiPhoneFeedViewController, public UISearchBarDelegate {
  OBJECT(QVDiPhoneSearchViewController, QVDiPhoneFeedViewController)
  void dealloc() override;
  void viewDidLoad() override;
  void viewDidLayoutSubviews() override;
  PROPERTY(Ref<UISearchBar>, searchBar, setSearchBar)

  void searchBarTextDidChange(SearchBar bar, const String& text) override;
  void searchBarSearchButtonClicked(SearchBar bar) override;
  void search();
  OPERATION("search", search)

 protected:
  Ref<QWFeedSource> newSource() override;

 private:
  String words() const;
  void searchAnew();
  String asked_;
};
