// The search bar above a list, and its search scopes.
#include "framework/Classes/Foundation/Public/QWCallback.h"
#include "framework/Classes/Styles/UIView+QWStyle.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/UIKit/Device/UIDevice.h"

using List = QWTableCollectionViewController;

Array List::scopeLabels() const {
  return searchScopeDefinition() ? searchScopeDefinition()->allKeys() : make<NSArray>();
}

CGFloat List::searchBarHeight() const {
  bool isPad = isTablet();
  bool isNarrow =
      isPad ? width(*view()) <= 320
            : UIApplication::sharedApplication()->statusBarOrientation() <= UIInterfaceOrientationPortraitUpsideDown;
  return searchScopeDefinition() && isNarrow ? 2 * UISearchBar::rowHeight : UISearchBar::rowHeight;
}
CGFloat List::additionalTopContentOffset() const {
  if (searchBar()) return searchEnabled() ? searchBarHeight() : 0;
  return segmentedControl() ? height(*segmentedControl()) : 0;
}

void List::makeSearchBarIfNeeded() {
  if (!searchEnabled() || searchBar()) return;
  auto bar = make<UISearchBar>();
  setSearchBar(bar);
  bar->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
  bar->setDelegate(this);
  view()->addSubview(bar);
  applyStylePropertyName(bar, controllerStyle(this), "searchBar");
  if (searchScopeDefinition()) {
    bar->setShowsScopeBar(true);
    bar->setScopeButtonTitles(scopeLabels());
    if (defaultSearchScope())
      bar->setSelectedScopeButtonIndex(int64_t(scopeLabels()->indexOfObject(defaultSearchScope())));
  }
  viewDidLayoutSubviews();
}
void List::makeScopeControlIfNeeded() {
  if (searchEnabled() || segmentedControl() || !scopeLabels()->count()) return;
  auto control = make<UISegmentedControl>(scopeLabels());
  setSegmentedControl(control);
  if (defaultSearchScope())
    control->setSelectedSegmentIndex(int64_t(scopeLabels()->indexOfObject(defaultSearchScope())));
  control->setFrame(CGRectMake(0, 0, width(*tableView()), UISearchBar::rowHeight));
  control->setAutoresizingMask(UIViewAutoresizingFlexibleWidth);
  control->addTargetActionForControlEvents(this, "segmentedControlChange:", UIControlEventValueChanged);
  view()->addSubview(control);
  applyStylePropertyName(control, controllerStyle(this), "segmentedControl");
  viewDidLayoutSubviews();
}
// Places the search bar and the scope control below the navigation bar, one below the other.
void List::viewDidLayoutSubviews() {
  super::viewDidLayoutSubviews();
  if (!tableView()) return;
  CGFloat y = navigationControllerTransparencyInsets().top, tableWidth = width(*tableView());
  if (auto bar = searchBar()) {
    bar->setFrame(CGRectMake(0, y, tableWidth, searchBarHeight()));
    y += searchBarHeight();
  }
  if (auto control = segmentedControl()) control->setFrame(CGRectMake(0, y, tableWidth, UISearchBar::rowHeight));
  if (state() != QWViewControllerStateWillAppear || !indexPathToReachAfterRotation()) return;
  tableView()->layoutIfNeeded();  // updates the row heights, which may depend on the new width
  scrollToRememberedRow();
}
void List::viewDidUnload() {
  setSearchBar(nullptr);
  setSegmentedControl(nullptr);
  super::viewDidUnload();
}

// ---- searching

void List::cancelPendingSearch() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(self(), "searchLive", nullptr);
}
void List::searchBarTextDidChange(SearchBar, const String&) {
  cancelPendingSearch();
  if (liveSearchDelay() > 0) performSelectorWithObjectAfterDelay(self(), "searchLive", nullptr, liveSearchDelay());
}
void List::searchLive() {
  if (searchBar()) delayedSearchWithText(searchBar()->text());
}
void List::searchBarSearchButtonClicked(SearchBar bar) {
  cancelPendingSearch();
  bar->resignFirstResponder();
  if (bar->text() && bar->text()->length()) delayedSearchWithText(bar->text());
}
void List::delayedSearchWithText(const String& text) {
  if (auto listDelegate = as<QWTableCollectionViewControllerDelegate>(Object(delegate())))
    listDelegate->objectTableViewControllerDidSearch(this, text);
  if (auto search = searchBlock()) search(text);
  didSearch(text);
}
void List::segmentedControlChange(const Ref<UISegmentedControl>& control) {
  runScopeCallback(control->selectedSegmentIndex());
}
void List::runScopeCallback(int64_t index) {
  auto labels = scopeLabels();
  if (uint64_t(index) >= labels->count()) return;
  auto scope = as<QWCallback>(searchScopeDefinition()->objectForKey(labels->objectAtIndex(uint64_t(index))));
  if (!scope) throw NSException(NSGenericException, "invalid object in segmentDefinition");
  scope->execute(self());
}
