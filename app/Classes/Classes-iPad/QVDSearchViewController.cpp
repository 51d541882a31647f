#include "app/Classes/Classes-iPad/QVDSearchViewController.h"

#include "app/Classes/QVDUserDefaults.h"
#include "app/Classes/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"

IMPLEMENT(QVDSearchViewController)

using Search = QVDSearchViewController;

Ref<UIView> Search::newHeader() {
  constexpr CGRect place{{14, 6}, {440, UISearchBar::rowHeight}};  // the field begins where the films do
  field_ = make<UISearchBar>(place);
  field_->setPlaceholder(QWLocalizedStringWithString("kSearchPlaceholder"));
  field_->setDelegate(this);
  auto header = make<UIView>(CGRect());
  header->addSubview(field_);
  return header;
}
void Search::searchBarTextDidChange(SearchBar, const String&) {
  constexpr double pause = 0.5;
  cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "search", nullptr);
  performSelectorWithObjectAfterDelay(self(), "search", nullptr, pause);
}
void Search::searchBarSearchButtonClicked(SearchBar bar) {
  bar->resignFirstResponder();
  search();
}

// The same words ask nothing new, blanks nothing at all.
void Search::search() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "search", nullptr);
  auto text = field_->text();
  auto words =
      text ? text->stringByTrimmingCharactersInSet(NSCharacterSet::whitespaceAndNewlineCharacterSet()) : String("");
  if (equal(words, asked_)) return;
  asked_ = words;
  setFeedSourceCreationBlock(nullptr);
  if (!words->length()) return setDataSource(nullptr);
  setFeedSourceCreationBlock([words] {
    return QVDWebService::sourceForSearchQueryLanguage(words, sharedInstance<QVDUserDefaults>()->moviesLanguage());
  });
  recreateDataSource();
}
