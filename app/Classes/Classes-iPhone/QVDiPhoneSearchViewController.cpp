#include "app/Classes/Classes-iPhone/QVDiPhoneSearchViewController.h"

#include "app/Classes/CatalogueSite.h"
#include "app/Classes/QVDWebService.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Runtime/Values/NSCharacterSet.h"
#include "platform/UIKit/Bars/UINavigationItem.h"

IMPLEMENT(QVDiPhoneSearchViewController)

using Search = QVDiPhoneSearchViewController;

void Search::dealloc() {
  cancelPreviousPerformRequestsWithTarget(self());
  super::dealloc();
}
void Search::viewDidLoad() {
  super::viewDidLoad();
  auto bar = make<UISearchBar>(CGRectMake(0, 0, view()->bounds().size.width, UISearchBar::rowHeight));
  bar->setPlaceholder(QWLocalizedStringWithString("kSearchPlaceholder"));
  bar->setDelegate(this);
  bar->textField()->setBorderStyle(UITextBorderStyleNone);
  setSearchBar(bar);
  navigationItem()->setTitleView(bar);
  QWBindingsContext context(this, QWBindingsContextPolicyKeepPreviousBindings);
  bindNotificationNameWithBlock("RESET", [this](auto&) { searchAnew(); });
}
void Search::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  if (searchBar()) searchBar()->setBounds({{}, {view()->bounds().size.width, UISearchBar::rowHeight}});
}

String Search::words() const {
  auto text = searchBar()->text();
  return text ? text->stringByTrimmingCharactersInSet(NSCharacterSet::whitespaceAndNewlineCharacterSet()) : "";
}

void Search::searchBarTextDidChange(SearchBar, const String&) {
  cancelPreviousPerformRequestsWithTarget(self());
  performSelectorWithObjectAfterDelay(self(), "search", nullptr, 0.5);
}
void Search::searchBarSearchButtonClicked(SearchBar bar) {
  bar->resignFirstResponder();
  search();
}
// Blanks find nothing, and nobody is asked for them.
void Search::search() {
  cancelPreviousPerformRequestsWithTarget(self());
  if (equal(words(), asked_)) return;
  asked_ = words();
  setFeedSource(newSource());
}
Ref<QWFeedSource> Search::newSource() {
  return asked_ && asked_->length()
             ? QVDWebService::sourceForSearchQueryLanguage(asked_, CatalogueSite::moviesLanguage())
             : nullptr;
}
void Search::searchAnew() {
  if (feedSource()) setFeedSource(newSource());
}
