#include "app/Classes/Framework/QVDGridPageViewController.h"

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "platform/Graphics/UIFont.h"

IMPLEMENT(QVDGridFollowingViewController)
IMPLEMENT(QVDGridPageViewController)

// ---- observing the grid

void QVDGridFollowingViewController::dealloc() {
  setGridController(nullptr);
  clearBindingsContext(this);
  super::dealloc();
}

Ref<QVDGridTableViewController> QVDGridFollowingViewController::gridController() const { return grid_.get(); }
void QVDGridFollowingViewController::setGridController(Ref<QVDGridTableViewController> grid) {
  if (auto previous = grid_.get()) {
    previous->unregisterOnPageCountChangeSelector(this, "pageCountChanged:");
    previous->unregisterOnSelectedPageChangeSelector(this, "pageChanged:");
  }
  QWBindingsContext context(gridBindingsContext());
  change("gridController", [&] { grid_ = grid; });
  if (!grid) return;
  grid->registerOnPageCountChangeSelector(this, "pageCountChanged:");
  grid->registerOnSelectedPageChangeSelector(this, "pageChanged:");
  bindWithBlock(grid, "dataSource", [this](auto& source) { updateDataSource(as<QWFeedSource>(source)); });
}

PageDisplay QVDGridFollowingViewController::displayMode() const {
  auto grid = gridController();
  return pageDisplayFor(grid ? grid->pageCount() : 0);
}
uint64_t QVDGridFollowingViewController::itemCount() const {
  auto grid = gridController();
  return grid && grid->dataSource() ? items(grid->dataSource())->count() : 0;
}

// ---- dots and numbers

PageDisplay pageDisplayFor(int64_t pages) {
  constexpr int64_t fewest = 2, mostDots = 7;
  return pages < fewest ? PageDisplay::Nothing : pages <= mostDots ? PageDisplay::Dots : PageDisplay::Numbers;
}

void QVDGridPageViewController::init(const Ref<QVDGridTableViewController>& grid) {
  super::init();
  setGridController(grid);
  if (!grid) return;
  constexpr CGFloat height = 36;
  view()->setFrame(CGRectMake(0, 0, 0, height));
  view()->setOpaque(false);
  view()->setBackgroundColor(UIColor::clearColor());
  auto label = make<UILabel>();
  label->setTextColor(UIColor::whiteColor());
  label->setTextAlignment(NSTextAlignmentCenter);
  label->setOpaque(false);
  label->setBackgroundColor(UIColor::clearColor());
  label->setFont(UIFont::fontWithNameSize("Helvetica-Bold", 17));
  label->setAlpha(0);
  setPageLabel(label);
  auto dots = make<UIPageControl>(CGRectMake(0, 0, 0, height));
  constexpr auto inTheMiddle = UIViewAutoresizingFlexibleTopMargin | UIViewAutoresizingFlexibleBottomMargin;
  dots->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | inTheMiddle);
  label->setAutoresizingMask(inTheMiddle);  // the navigation bar is higher than the label
  dots->setNumberOfPages(grid->pageCount());
  setPageControl(dots);
  view()->addSubview(label);
  view()->addSubview(dots);
  updateDataSource(grid->dataSource());
}
void QVDGridPageViewController::updateDataSource(const Ref<QWFeedSource>& source) {
  updateDisplay(false);
  QWBindingsContext context(this);
  if (source) bindWithBlock(source, "currentIndex", [this](auto&) { updatePageLabel(); });
  bindEventWithBlock(pageControl(), UIControlEventValueChanged, [this] {
    if (auto shown = gridController()) shown->scrollToPageAnimated(pageControl()->currentPage(), true);
  });
}
void QVDGridPageViewController::updateDisplay(bool animated) {
  auto show = [this] {
    pageControl()->setAlpha(displayMode() == PageDisplay::Dots);
    pageLabel()->setAlpha(displayMode() == PageDisplay::Numbers);
  };
  constexpr double duration = 0.2;
  animated ? UIView::animateWithDurationAnimations(duration, show) : show();
}
void QVDGridPageViewController::pageCountChanged(const Ref<NSNumber>& count) {
  auto page = pageControl()->currentPage();
  pageControl()->setNumberOfPages(count->intValue());
  setPosition(*pageControl(), page);
  updateDisplay(true);
}
void QVDGridPageViewController::pageChanged(const Ref<NSNumber>& page) {
  setPosition(*pageControl(), page->longLongValue());
  updatePageLabel();
}
// Shows the numbers of the first and the last item on the page, for example "13 - 24".
void QVDGridPageViewController::updatePageLabel() {
  auto grid = gridController();
  if (!grid) return;
  auto slots = int64_t(grid->gridSize().width * grid->gridSize().height);
  auto first = slots * pageControl()->currentPage() + 1;
  auto shown = std::min(int64_t(itemCount()) - first + 1, slots);
  pageLabel()->setHidden(shown == 1);
  auto films = Class::named("QVDMovieViewController");  // its pages need no numbers
  bool isFilm = films && grid->isa().isKindOf(*films);
  pageLabel()->setText(isFilm ? String("") : format("%ld - %ld", first, first + shown - 1));
  pageLabel()->sizeToFit();
  auto size = view()->bounds().size;
  pageLabel()->setCenter({size.width / 2, size.height / 2});
}
