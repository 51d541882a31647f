// Finds films by what the viewer types: a moment after the last letter, or at once with return.
#pragma once
#include "app/Classes/Classes-iPad/QVDThumbnailsViewController.h"
#include "platform/UIKit/Bars/UISearchBar.h"

class QVDSearchViewController : public QVDThumbnailsViewController, public UISearchBarDelegate {
  OBJECT(QVDSearchViewController, QVDThumbnailsViewController)
  void searchBarTextDidChange(SearchBar bar, const String& text) override;
  void searchBarSearchButtonClicked(SearchBar bar) override;
  void search();
  OPERATION("search", search)

 protected:
  Ref<UIView> newHeader() override;

 private:
  Ref<UISearchBar> field_;
  String asked_;
};
