#include "app/Classes/Films/QVDSearchBar.h"

#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Runtime/Values/NSCharacterSet.h"

IMPLEMENT(QVDSearchBar)

void QVDSearchBar::init(const WordsBlock& search) {
  UISearchBar::init(CGRect());
  search_ = search;
  setWords("");
  setDelegate(this);
  textField()->setBorderStyle(UITextBorderStyleNone);
  setPlaceholder(QWLocalizedStringWithString("kSearchPlaceholder"));
}
void QVDSearchBar::dealloc() {
  cancelPreviousPerformRequestsWithTarget(self());
  super::dealloc();
}
// Makes the text field as wide as the bar, without the usual margins.
void QVDSearchBar::layoutSubviews() {
  super::layoutSubviews();
  textField()->setFrame(CGRectInset(bounds(), 0, 4));
}

void QVDSearchBar::searchBarTextDidChange(SearchBar, const String&) {
  constexpr double pause = 0.5;
  cancelPreviousPerformRequestsWithTarget(self());
  performSelectorWithObjectAfterDelay(self(), "search", nullptr, pause);
}
void QVDSearchBar::searchBarSearchButtonClicked(SearchBar) {
  resignFirstResponder();
  search();
}
void QVDSearchBar::search() {
  cancelPreviousPerformRequestsWithTarget(self());
  auto text = this->text() ? this->text() : String("");
  auto typed = text->stringByTrimmingCharactersInSet(NSCharacterSet::whitespaceAndNewlineCharacterSet());
  if (equal(typed, words())) return;
  setWords(typed);
  search_(typed);
}
