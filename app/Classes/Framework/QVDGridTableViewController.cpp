#include "app/Classes/Framework/QVDGridTableViewController.h"

#include <algorithm>
#include <cmath>

#include "app/Classes/Framework/EditButton.h"
#include "app/Classes/Framework/QVDGridPageViewController.h"
#include "app/Classes/Framework/QVDPlaceholder.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "framework/Classes/Bindings/Public/NSNotificationCenter+QWBindings.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Network/QWWebSource.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Web/NetworkReachability.h"
#include "platform/UIKit/Bars/UINavigationItem.h"

IMPLEMENT(QVDGridTableViewController)

using Grid = QVDGridTableViewController;

static Ref<QVDPersistentDocument> document() { return QVDPersistentDocument::sharedDocument(); }

// ---- life cycle

Object Grid::bindingsContext() const { return NSValue::valueWithNonretainedObject(self()); }

void Grid::dealloc() {
  if (numberOfSections())
    for (auto& column : sectionAtIndex(0)->cellControllers()) as<QVDGridCellController>(column)->clear();
  if (feedFetcher_) feedFetcher_->observeSource(nullptr);
  document()->removePageForKey(pageKey());
  removeAllBindingsForContext(bindingsContext());
  super::dealloc();
}

Ref<QVDViewTemplate> Grid::viewTemplateFor(const Object&) {
  assertionFailure("Not Implemented");
  return {};
}

void Grid::viewDidLoad() {
  setEdgesForExtendedLayout(UIRectEdgeNone);
  setIsLanguageDependent(true);
  setOnSelectedPageChange(make<QVDSignal>());
  setOnPageCountChange(make<QVDSignal>());
  setupGrid();
  setResizeOnKeyboardNotification(false);
  recreateDataSource();
  bindNotifications();
  super::viewDidLoad();  // calls setup, which shows the records
  setupSlider();
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(this, "ShowPartners", ShowPartners, nullptr);
}
void Grid::bindNotifications() {
  QWBindingsContext context(bindingsContext());
  bindNotificationNameWithBlock(kNetworkReachabilityChangedNotification, [this](auto&) { fetchMoreItems(); });
  bindNotificationNameWithBlock(kSelectedTabBarChangedNotification,
                                [this](auto& notification) { refreshAfterTabChange(notification); });
  bindNotificationNameWithBlock(kApplicationBecameActiveNotification, [this](auto&) { refreshIfOutOfDate(); });
  if (isLanguageDependent())
    bindWithBlock(Object(document()), "currentLanguage", [this](auto&) { recreateDataSource(); });
}
void Grid::viewDidUnload() {
  super::viewDidUnload();
  isSetUp_ = false;
  removeAllBindingsForContext(bindingsContext());
  if (feedFetcher_) feedFetcher_->observeSource(nullptr);
}

void Grid::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (!recordsPerPage()) return assertionFailure("Invalid grid size");
  fetchMoreItems();
  updatePlaceholderView();
  onSelectedPageChange()->setDisable(false);
  auto page = storedPage();
  scrollToPageAnimated(page, false);
  if (page >= 0) onSelectedPageChange()->send(arrayOf(page));
  if (editable()) showEditButton(*this, animated);
  if (auto title = navigationItem()->titleView()) {
    constexpr CGFloat titleWidth = 260;
    layoutBox(title).setFixedWidth(titleWidth);  // also after a rotation
    setWidth(*title, titleWidth);
    for (auto& view : title->subviews()) setWidth(*as<UIView>(view), titleWidth);
  }
  if (feedFetcher_) feedFetcher_->resumeFetching();
}
void Grid::viewWillDisappear(bool animated) {
  notifyPageChange();
  if (modelObserver()) modelObserver()->executeNow();
  super::viewWillDisappear(animated);
  if (dataSource()) dataSource()->cancelFetch();
}
bool Grid::shouldAutorotateToInterfaceOrientation(UIInterfaceOrientation orientation) const {
  return orientation == UIInterfaceOrientationLandscapeLeft || orientation == UIInterfaceOrientationLandscapeRight;
}

// If the table is still scrolling to a page, that page is shown after the rotation.
void Grid::willRotateToInterfaceOrientationDuration(UIInterfaceOrientation to, double duration) {
  auto page = tableView() && tableView()->isDecelerating() ? nearestExistingPage(targetPage_) : storedPage();
  stopScrolling();
  updateSelectedPage(page);
  columnWidth_ = 0;  // moves the table exactly to its page, even if the width stays the same
  super::willRotateToInterfaceOrientationDuration(to, duration);
}

// ---- the source

Ref<QWFeedSource> Grid::dataSource() const { return dataSource_; }
void Grid::setDataSource(Ref<QWFeedSource> source) {
  if (dataSource_) dataSource_->cancelFetch();
  if (!feedFetcher_) feedFetcher_ = make<QVDFeedFetcher>(Ref<QVDFeedScreen>(this));
  setModelObserver(nullptr);  // releases the previous list, which is removed if no other screen uses it
  change("dataSource", [&] { dataSource_ = source; });
  setModelObserver(make<QVDModelObserver>());
  initializeModelObserver();
  feedFetcher_->observeSource(source);
  if (!source) return showEmptyGrid();
  modelObserver()->setDataSource(source);
  if (isSetUp_) showAllRecords();
  fetchMoreItems();
  saveFeedStart(*source);
}
// The new source fills the same list, so the cells stay as they are.
void Grid::replaceSource(const Ref<QWFeedSource>& source) {
  change("dataSource", [&] { dataSource_ = source; });
  saveFeedStart(*source);
  updatePlaceholderView();
}
void Grid::recreateDataSource() {
  auto create = feedSourceCreationBlock();
  auto source = create ? create() : nullptr;
  if (source && source != dataSource()) setDataSource(source);
}
// Does nothing without a network, otherwise the records would disappear without a replacement.
void Grid::refreshDataSource() {
  if (make<NetworkReachability>()->currentReachabilityStatus() == NotReachable) return;
  if (auto lists = feedDocument(*dataSource())) beginListAnew(*lists, objectsKey(*dataSource()));
  recreateDataSource();
}
void Grid::fetchMoreItems() { fetchItemsFromPage(currentPage()); }
void Grid::fetchItemsFromPage(int64_t page) {
  if (!dataSource()) return;
  auto ahead = std::max(numberOfPagesToPrefetch(), 2);  // at least this page and the next
  auto wanted = recordsPerPage() * (page + ahead) - int64_t(items(dataSource())->count());
  if (wanted > 0) fetchNextItems(dataSource(), uint64_t(wanted));
}

void Grid::refreshAfterTabChange(const Object& notification) {
  auto change = as<NSNotification>(notification);
  auto from = change && change->userInfo() ? change->userInfo()->objectForKey("FromController") : Object();
  if (from.root() == this && is<QWWebSource>(dataSource())) refreshDataSource();
}
void Grid::refreshIfOutOfDate() {
  if (dataSource() && !dataSource()->isFetching() && isOutOfDate(*dataSource())) refreshDataSource();
}

// ---- pages

int64_t Grid::pageCount() const {
  auto count = dataSource() ? int64_t(items(dataSource())->count()) : 0;
  return recordsPerPage() ? (count + recordsPerPage() - 1) / recordsPerPage() : count > 0;
}
int64_t Grid::nearestExistingPage(int64_t page) const {
  return std::clamp<int64_t>(page, 0, std::max<int64_t>(pageCount() - 1, 0));
}
int64_t Grid::pageIndexForModelIndex(int64_t index) const { return recordsPerPage() ? index / recordsPerPage() : 0; }
IndexPath Grid::controllerIndexForModelIndex(int64_t index) const {
  auto columns = int64_t(gridSize().width), page = pageIndexForModelIndex(index),
       indexOnPage = index - page * recordsPerPage();
  return indexPathForRowColumn(uint64_t(indexOnPage / columns), uint64_t(page * columns + indexOnPage % columns));
}
int64_t Grid::currentPage() const {
  if (!tableView() || !recordsPerPage()) return 0;
  if (!tableViewHasBeenReloaded())
    return std::max<int64_t>(storedPage(), 0);  // the table is about to return to the stored page
  auto paths = tableView()->indexPathsForVisibleRows();
  if (!paths->count()) return 0;
  float sum = 0;
  for (auto& path : paths) sum += float(as<NSIndexPath>(path)->row());
  return int64_t(sum / float(paths->count()) / float(gridSize().width));
}

String Grid::pageKey() const { return format("%p", this); }
int64_t Grid::storedPage() const { return document()->currentPageForKey(pageKey()); }
void Grid::storePage(int64_t page) { document()->setCurrentPageForKey(page, pageKey()); }

void Grid::scrollToPageAnimated(int64_t page, bool animated) {
  page = nearestExistingPage(page);
  if (page == currentPage()) return;
  storePage(page);
  auto column = page * int64_t(gridSize().width);
  if (uint64_t(column) >= columnCount()) return;
  bool moves = animated && view()->window();
  if (moves) onSelectedPageChange()->setDisable(true);
  tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(pathAt(column, 0), UITableViewScrollPositionTop, moves);
}
void Grid::scrollToModelObjectAtIndexAnimated(int64_t index, bool animated) {
  scrollToPageAnimated(pageIndexForModelIndex(index), animated);
}
// The current page is computed from the visible cells. After scrolling without animation, they exist only after a
// layout.
void Grid::notifyPageChange() {
  if (tableView()) tableView()->layoutIfNeeded();
  updateSelectedPage(currentPage());
}
void Grid::updateSelectedPage(int64_t page) {
  if (page == storedPage()) return;
  storePage(page);
  onSelectedPageChange()->send(arrayOf(page));
}
void Grid::scrollViewWillEndDraggingWithVelocityTargetContentOffset(ScrollView table, CGPoint, CGPoint& target) {
  targetPage_ = std::llround(target.y / height(*table));
  fetchItemsFromPage(targetPage_);  // the viewer may swipe again before the table stops
}
void Grid::scrollViewDidEndDecelerating(ScrollView) {
  notifyPageChange();
  fetchMoreItems();
}
// The signal was disabled during the animation, so the page is sent now.
void Grid::scrollViewDidEndScrollingAnimation(ScrollView) {
  onSelectedPageChange()->setDisable(false);
  notifyPageChange();
  onSelectedPageChange()->send(arrayOf(currentPage()));
  fetchMoreItems();
}

static Ref<QVDSignal> made(const Ref<QVDSignal>& signal) { return signal ? signal : make<QVDSignal>(); }
void Grid::registerOnSelectedPageChangeSelector(const Object& target, Selector selector) {
  setOnSelectedPageChange(made(onSelectedPageChange()));
  onSelectedPageChange()->addSlotSelector(target, selector);
}
void Grid::registerOnPageCountChangeSelector(const Object& target, Selector selector) {
  setOnPageCountChange(made(onPageCountChange()));
  onPageCountChange()->addSlotSelector(target, selector);
}
void Grid::unregisterOnSelectedPageChangeSelector(const Object& target, Selector selector) {
  if (onSelectedPageChange()) onSelectedPageChange()->removeSlotSelector(target, selector);
}
void Grid::unregisterOnPageCountChangeSelector(const Object& target, Selector selector) {
  if (onPageCountChange()) onPageCountChange()->removeSlotSelector(target, selector);
}
void Grid::setupSlider() {
  setSliderView(make<QVDGridPageViewController>(this));
  navigationItem()->setTitleView(sliderView()->view());
}

// ---- placeholder

Ref<UIView> Grid::backgroundView() const { return backgroundView_; }
void Grid::setBackgroundView(Ref<UIView> background) {
  if (backgroundView_) backgroundView_->removeFromSuperview();
  change("backgroundView", [&] { backgroundView_ = background; });
  if (background) view()->insertSubviewBelowSubview(background, tableViewContainer());
}
void Grid::updatePlaceholderView() {
  setPlaceholderView(placeholderFor(dataSource(), emptyContentMessage(), placeholder_));
}
void Grid::setPlaceholderView(const Ref<UIView>& view) { replacePlaceholder(placeholder_, view, backgroundView_); }

// ---- editing

void Grid::edit(const Object&) {
  setEditing(!editing());
  showEditButton(*this, true);
}
