#include "app/Classes/Classes-iPhone/QVDiPhoneSearchViewController.h"

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Catalogue/QVDUserDefaults.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "platform/UIKit/Bars/UINavigationItem.h"

IMPLEMENT(QVDiPhoneSearchViewController)

using Search = QVDiPhoneSearchViewController;

void Search::viewDidLoad() {
  super::viewDidLoad();
  setSearchBar(make<QVDSearchBar>([this](auto&) { setFeedSource(newSource()); }));
  navigationItem()->setTitleView(searchBar());
  QWBindingsContext context(this, QWBindingsContextPolicyKeepPreviousBindings);
  bindNotificationNameWithBlock(QVDMoviesLanguageDidChangeNotification, [this](auto&) {
    if (feedSource()) setFeedSource(newSource());
  });
}
void Search::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  if (searchBar()) searchBar()->setBounds({{}, {view()->bounds().size.width, UISearchBar::rowHeight}});
}

// Returns null if nothing but white space has been typed, so that there is no request.
Ref<QWFeedSource> Search::newSource() {
  auto words = searchBar() ? searchBar()->words() : nullptr;
  return words && words->length() ? QVDWebService::sourceForSearchQueryLanguage(words, CatalogueSite::moviesLanguage())
                                  : nullptr;
}
