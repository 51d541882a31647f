#include "app/Classes/Classes-iPhone/QVDiPhoneMyMoviesViewController.h"

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/UIKit/Bars/UIBarButtonItem.h"
#include "platform/UIKit/Bars/UINavigationItem.h"
#include "platform/UIKit/Controls/UISegmentedControl.h"

IMPLEMENT(QVDiPhoneMyMoviesViewController)

using MyFilms = QVDiPhoneMyMoviesViewController;

void MyFilms::postInit() {
  super::postInit();
  setEditable(true);
}
void MyFilms::viewDidLoad() {
  auto lists = make<UISegmentedControl>(
      arrayOf(QWLocalizedStringWithString("Favourites"), QWLocalizedStringWithString("Downloaded")));
  lists->setSelectedSegmentIndex(0);
  lists->addTargetActionForControlEvents(this, "showChosenList", UIControlEventValueChanged);
  setSegmentedControl(lists);
  navigationItem()->setTitleView(lists);
  super::viewDidLoad();
}
void MyFilms::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  segmentedControl()->sizeToFit();  // the language may have changed
  feedHasChanged();
}
// Disables the edit button while the list is empty.
void MyFilms::feedHasChanged() {
  super::feedHasChanged();
  if (editButton()) editButton()->setEnabled(items(feedSource())->count());
}
Ref<QWFeedSource> MyFilms::newSource() {
  bool isDownloaded = segmentedControl()->selectedSegmentIndex() == 1;
  setEmptyMessage(QWLocalizedStringWithString(isDownloaded ? "Nothing downloaded" : "No favorites yet"));
  return isDownloaded ? QVDWebService::downloaded() : QVDWebService::favorites();
}
void MyFilms::showChosenList() { setFeedSource(newSource()); }
