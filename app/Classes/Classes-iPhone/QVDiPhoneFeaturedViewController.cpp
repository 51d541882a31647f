#include "app/Classes/Classes-iPhone/QVDiPhoneFeaturedViewController.h"

#include "app/Classes/Classes-iPad/ZUVOdeNotifications.h"
#include "app/Classes/Classes-iPhone/QVDiPhoneFeaturedViewCellController.h"
#include "app/Classes/Framework/QVDPlaceholder.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/QVDMovie.h"
#include "app/Classes/QVDWebService.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "platform/UIKit/Bars/UINavigationItem.h"
#include "platform/UIKit/Controls/UIPageControl.h"

IMPLEMENT(QVDiPhoneFeaturedViewController)

using Screen = QVDiPhoneFeaturedViewController;

void Screen::postInit() {
  super::postInit();
  setOrientation(1);
  setEdgesForExtendedLayout(UIRectEdgeNone);
  setNumberOfObjectsToprefetch(7);
}
void Screen::dealloc() {
  clearBindingsContext(this);
  super::dealloc();
}
void Screen::viewDidLoad() {
  super::viewDidLoad();
  tableView()->setPagingEnabled(true);
  tableView()->setSeparatorStyle(UITableViewCellSeparatorStyleNone);
  tableView()->setShowsVerticalScrollIndicator(false);
  auto background = make<UIView>(view()->bounds());
  background->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  setBackgroundView(background);
  setEmptyMessage(QWLocalizedStringWithString("No films"));
  auto rows = rowsFor({{&QVDMovie::theClass(), &QVDiPhoneFeaturedViewCellController::theClass()}});
  setFeedSourceMappingsStyles(QVDWebService::sourceForFeaturedMovies(), rows, nullptr);
  QWBindingsContext context(this);
  showPages();
  bindNotificationNameWithBlock(kApplicationBecameActiveNotification, [this](auto&) { becameActive(); });
}
void Screen::feedHasChanged() {
  exchangePlaceholder(placeholder_, placeholderFor(feedSource(), emptyMessage(), placeholder_), backgroundView());
}
void Screen::showPages() {
  auto dots = make<UIPageControl>();
  dots->setHidesForSinglePage(true);
  auto follow = [this, dots = Weak<UIPageControl>(dots)](auto&) {
    auto shown = dots.get();
    if (!shown) return;
    shown->setNumberOfPages(numberOfPages());
    shown->setCurrentPage(currentPage());
    shown->sizeToFit();
  };
  bindWithBlock(Object(this), "numberOfPages", follow);
  bindWithBlock(Object(this), "currentPage", follow);
  bindEventWithBlock(dots, UIControlEventValueChanged, [this, dots = Weak<UIPageControl>(dots)] {
    auto page = dots.get()->currentPage();
    tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(at(page, 0), UITableViewScrollPositionTop, true);
  });
  navigationItem()->setTitleView(dots);
}
void Screen::becameActive() {
  if (feedSource()->isFetching() || !isOutOfDate(*feedSource())) return;
  beginListAnew(*feedDocument(*feedSource()), objectsKey(*feedSource()));
  setFeedSource(QVDWebService::sourceForFeaturedMovies());
}
