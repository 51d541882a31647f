#include "app/Classes/Classes-iPhone/QVDiPhoneFeaturedViewController.h"

#include "app/Classes/Classes-iPhone/QVDiPhoneFeaturedViewCellController.h"
#include "app/Classes/Library/QVDWebService.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "platform/UIKit/Bars/UINavigationItem.h"
#include "platform/UIKit/Controls/UIPageControl.h"

IMPLEMENT(QVDiPhoneFeaturedViewController)

using Screen = QVDiPhoneFeaturedViewController;

void Screen::postInit() {
  super::postInit();
  setOrientation(1);
  setEdgesForExtendedLayout(UIRectEdgeNone);
}
void Screen::viewDidLoad() {
  super::viewDidLoad();
  tableView()->setPagingEnabled(true);
  tableView()->setShowsVerticalScrollIndicator(false);
  addPageDots();
}
Ref<QWFeedSource> Screen::newSource() { return QVDWebService::sourceForFeaturedMovies(); }
MutableDictionary Screen::rowClasses() const {
  return rowsFor({{&QVDMovie::theClass(), &QVDiPhoneFeaturedViewCellController::theClass()}});
}

void Screen::addPageDots() {
  QWBindingsContext context(this, QWBindingsContextPolicyKeepPreviousBindings);
  auto dots = make<UIPageControl>();
  dots->setHidesForSinglePage(true);
  auto updateDots = [this, dots = Weak<UIPageControl>(dots)](auto&) {
    auto shown = dots.get();
    if (!shown) return;
    shown->setNumberOfPages(numberOfPages());
    shown->setCurrentPage(currentPage());
    shown->sizeToFit();
  };
  bindWithBlock(Object(this), "numberOfPages", updateDots);
  bindWithBlock(Object(this), "currentPage", updateDots);
  bindEventWithBlock(dots, UIControlEventValueChanged, [this, dots = Weak<UIPageControl>(dots)] {
    auto page = dots.get()->currentPage();
    tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(pathAt(page, 0), UITableViewScrollPositionTop, true);
  });
  navigationItem()->setTitleView(dots);
}
