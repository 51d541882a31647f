/*
 * Works out which pages are in sight from one position, counted in pages, and gives views to just
 * those. reloadData reads the counts and sizes, moves the position back into range, and then calls
 * updateViewsAnimated, which removes views that are out of sight, asks the data source for new
 * ones and places them all. Pages can differ in width, so conversions between pages and points
 * walk from page to page and add up widths. Calls to the data source and delegate may lead back
 * into this code, so isUpdating_ blocks nested updates and postpones nested reloads.
 */
#include "framework/Classes/UI/Public/Carousel/QWCarouselView.h"

#include <algorithm>
#include <cmath>

#include "platform/CoreAnimation/CATransaction.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Log.h"

IMPLEMENT(QWCarouselViewLayer)
IMPLEMENT(QWCarouselView)

bool QWCarouselViewLayer::needsDisplayForKey(Key key) const {
  // Makes Core Animation redraw the layer whenever the position changes, also during an animation.
  // Without this, the number would change but the views would stay where they are.
  return key == "contentOffset" || super::needsDisplayForKey(key);
}
Ref<UIView> QWCarouselViewDelegate::carouselViewViewForHeaderInSection(Carousel carousel, int64_t) {
  return carousel->visibleHeaderView();
}

void QWCarouselView::init(CGRect frame) {
  super::init(frame);
  postInit();
}
void QWCarouselView::postInit() {
  setBackgroundColor(UIColor::clearColor());
  setShowsHorizontalScrollIndicator(false);
  setShowsVerticalScrollIndicator(false);
  panRecognizer_ = make<UIPanGestureRecognizer>(Object(this), "handlePanFrom:");
  panRecognizer_->setDelegate(this);
  addGestureRecognizer(panRecognizer_);
}
void QWCarouselView::setDelegate(Ref<UIScrollViewDelegate> delegate) {
  super::setDelegate(delegate);
  // Null if the delegate is of another type. The pages then have the default size, and the header
  // stays as it is.
  carouselDelegate_ = as<QWCarouselViewDelegate>(Object(delegate));
}

void QWCarouselView::setContentInset(UIEdgeInsets inset) {
  super::setContentInset(inset);
  setNeedsLayout();
}

// ---- pages

int64_t QWCarouselView::numberOfSections() const {
  auto source = dataSource();
  return source ? source->numberOfSectionsInCarouselView(const_cast<QWCarouselView*>(this)) : 0;
}
int64_t QWCarouselView::numberOfItemsInSection(int64_t section) const {
  auto source = dataSource();
  return source ? source->carouselViewNumberOfRowsInSection(const_cast<QWCarouselView*>(this), section) : 0;
}
bool QWCarouselView::hasItems() const {
  for (int64_t s = 0, n = numberOfSections(); s < n; ++s)
    if (numberOfItemsInSection(s) > 0) return true;
  return false;
}
// The inverse of pageForIndexPath. With sections of 2, 0 and 3 rows, page 3 becomes 1 after
// section 0, stays 1 after section 1, and so is row 1 of section 2. A page beyond either end gives
// null.
IndexPath QWCarouselView::indexPathForPage(int64_t page) const {
  for (int64_t s = 0, n = numberOfSections(); s < n && page >= 0; ++s) {
    auto rows = numberOfItemsInSection(s);
    if (page < rows) return NSIndexPath::indexPathForRowInSection(page, s);
    page -= rows;
  }
  return {};
}
int64_t QWCarouselView::pageForIndexPath(const IndexPath& path) const {
  if (!path) return 0;
  auto page = path->row();
  for (int64_t s = 0; s < path->section(); ++s) page += numberOfItemsInSection(s);
  return page;
}
int64_t QWCarouselView::nearestPage(double position) const {
  return std::llround(std::clamp(position, 0.0, double(std::max<int64_t>(0, numberOfPages() - 1))));
}

void QWCarouselView::reloadData() {
  KeepAlive alive(this);
  if (isUpdating_) return void(needsReload_ = true);
  updatePageCountAndSizes();
  auto previous = visibleIndexPaths();
  // Views of unchanged items go too, because an index path may now stand for another item. They
  // enter the reuse queues, and the delegate isn't told that they disappeared.
  for (auto& path : previous) removeViewAtIndexPath(as<NSIndexPath>(path));
  clampOffsetToPages();
  updateCurrentPage(nearestPage(internalContentOffset()));
  // Needed although updateCurrentPage can do this too: that method asks for a header only if the
  // section number changes, but a reload may bring a new header for the same section.
  updateHeader();
  CATransaction::begin();
  CATransaction::setDisableActions(true);
  updateViewsAnimated(true);
  CATransaction::commit();
}
void QWCarouselView::updatePageCountAndSizes() {
  auto listener = carouselDelegate_.get();
  bool hasSizes = listener && listener->carouselViewHasSizes(this);
  int64_t pages = 0;
  rowSizes_.clear();
  for (int64_t s = 0, n = numberOfSections(); s < n; ++s) {
    auto rows = numberOfItemsInSection(s);
    pages += rows;
    for (int64_t r = 0; r < rows && hasSizes; ++r) {
      auto size = listener->carouselViewSizeForViewAtIndexPath(this, NSIndexPath::indexPathForRowInSection(r, s));
      // Distances are sums of page widths, so a single NaN or infinite width would spoil the
      // position of other pages as well. Zero is allowed.
      bool isValid = std::isfinite(size.width) && std::isfinite(size.height) && size.width >= 0 && size.height >= 0;
      if (!isValid) logLine("a carousel page has an invalid size, so it gets the default size");
      rowSizes_.push_back(isValid ? size : defaultSize());
    }
  }
  setNumberOfPages(pages);
}
// Moves the position back between the first and the last page, because there may be fewer pages now. During a drag, the
// position may be up to half a page beyond the ends.
void QWCarouselView::clampOffsetToPages() {
  auto state = panRecognizer_->state();
  bool isDragged = state == UIGestureRecognizerStateBegan || state == UIGestureRecognizerStateChanged;
  double margin = isDragged && numberOfPages() ? 0.5 : 0, last = double(std::max<int64_t>(0, numberOfPages() - 1));
  double position = carouselLayer()->contentOffset(), clamped = std::clamp(position, -margin, last + margin);
  if (clamped == position) return;
  // Shifts the start of the drag by the same amount, so that the next finger movement continues
  // from the new position. If the position goes from 4 to 2, the start moves by -2.
  contentOffsetWhenStartPanning_ += clamped - position;
  setContentOffsetAnimated(clamped, false);
  setInternalContentOffset(clamped);
}

void QWCarouselView::updateCurrentPage(int64_t page) {
  setCurrentPage(page);
  auto path = indexPathForPage(page);
  auto section = path ? path->section() : 0;
  if (section == currentSection()) return;
  setCurrentSection(section);
  updateHeader();
}
void QWCarouselView::updateHeader() {
  auto listener = carouselDelegate_.get();
  auto previous = visibleHeaderView();
  auto header = listener ? listener->carouselViewViewForHeaderInSection(this, currentSection()) : previous;
  if (header == previous) return;
  // The old header normally stays until layOutHeader replaces it, but there is room for one
  // waiting view, so an earlier one is removed now. If the header changes from A to B and back
  // before a layout, A is removed here and layOutHeader adds it again.
  if (headerViewToRemove_) headerViewToRemove_->removeFromSuperview();
  headerViewToRemove_ = previous;
  setVisibleHeaderView(header);
}

// ---- sizes and positions

CGSize QWCarouselView::sizeForPage(int64_t page) const {
  if (rowSizes_.empty()) return defaultSize();
  return rowSizes_[size_t(std::clamp<int64_t>(page, 0, int64_t(rowSizes_.size()) - 1))];
}
CGFloat QWCarouselView::convertToViewCoordinateOffset(double page, double amount) const {
  return (sizeForPage(int64_t(page)).width + spacing()) * amount;
}
double QWCarouselView::convertToPageCoordinateTranslation(double start, CGFloat translation) const {
  // A finger that moves left raises the position. `next` is the distance to the next page border,
  // and `covered` and `reached` are the distance and position of the last border passed. With
  // pages of 300 points, a spacing of 20, a start of 1 and a translation of -400, the first border
  // is at 160 points, position 1.5. The next is at 480, so the other 240 points add 240 / 320 =
  // 0.75. The position reached is 2.25, and the result is -1.25.
  int direction = translation < 0 ? 1 : -1;
  CGFloat length = std::abs(translation), covered = 0;
  auto page = std::llround(start);
  CGFloat next = convertToViewCoordinateOffset(double(page), 0.5);
  double reached = double(page);
  while (next < length) {
    page += direction;
    reached = double(page) - 0.5 * direction;
    covered = next;
    // The rest is measured with the width of the page at this end. The break also ends the loop if
    // the widths and spacing are zero and `next` doesn't grow.
    if (isBeyondEnd(page, direction)) break;
    next += convertToViewCoordinateOffset(double(page), 1);
  }
  auto width = convertToViewCoordinateOffset(double(page), 1);
  if (width > 0) reached += direction * (length - covered) / width;
  return start - reached;
}

// The distance between an item and the middle of the view consists of half of the item's own page, all pages in
// between, and a part of the page in the middle.
CGRect QWCarouselView::rectForRowAtIndexPath(const IndexPath& path) const {
  auto header = visibleHeaderView() ? visibleHeaderView()->frame().size.height : 0;
  auto visibleSize = UIEdgeInsetsInsetRect(bounds(), contentInset()).size;
  CGPoint centre{visibleSize.width / 2, header + (visibleSize.height - header) / 2};
  auto size = sizeForViewAtIndexPath(path);
  auto page = double(pageForIndexPath(path));
  double remainingPages = std::abs(page - internalContentOffset());
  int direction = page > internalContentOffset() ? 1 : -1;
  // For page 2 at position 0.25, with 320 points per page including spacing, 1.75 pages remain.
  // Half of page 2 gives 160 points, the whole of page 1 gives 320 and a quarter of page 0 gives
  // 80: 560 in total.
  CGFloat distance = convertToViewCoordinateOffset(page, direction * std::min(remainingPages, 0.5));
  for (remainingPages -= 0.5; remainingPages >= 0; --remainingPages) {
    page -= direction;
    // If the position lies beyond an end, the walk leaves the pages. All that remains is then
    // added in one step, as pages there have the same width.
    bool isLast = isBeyondEnd(int64_t(page), -direction);
    distance +=
        convertToViewCoordinateOffset(page, direction * (isLast ? remainingPages : std::min(remainingPages, 1.0)));
    if (isLast) break;
  }
  return CGRectIntegral({{centre.x + distance - size.width / 2, centre.y - size.height / 2}, size});
}
bool QWCarouselView::isVisibleAtIndexPath(const IndexPath& path) const {
  if (displayType()) return false;
  auto rect = rectForRowAtIndexPath(path);
  return rect.origin.x + rect.size.width > 0 && rect.origin.x < bounds().size.width;
}

// ---- views

static String reuseIdentifierOf(UIView& view) {
  // Checks for the property first, because valueForKey raises an exception for an unknown key.
  return view.isa().property("reuseIdentifier") ? as<NSString>(view.valueForKey("reuseIdentifier")) : nullptr;
}
void QWCarouselView::enqueueReusableView(const Ref<UIView>& view) {
  auto identifier = reuseIdentifierOf(*view);
  if (!identifier) return;
  auto queue = as<NSMutableArray>(reusableViews_[identifier]);
  if (!queue) reusableViews_->setObjectForKey(queue = make<NSMutableArray>(), identifier);
  queue->addObject(view);
}
Ref<UIView> QWCarouselView::dequeueReusableViewWithIdentifier(const String& identifier) {
  auto queue = identifier ? as<NSMutableArray>(reusableViews_[identifier]) : nullptr;
  if (!queue || !queue->count()) return {};
  auto view = as<UIView>(queue->lastObject());
  queue->removeLastObject();
  return view;
}
Array QWCarouselView::visibleViews() const {
  auto views = make<NSMutableArray>();
  for (auto& entry : visibleViewsForIndexPaths_) views->addObject(entry.value);
  return views;
}
Ref<UIView> QWCarouselView::viewAtIndexPath(const IndexPath& path) const {
  return path ? as<UIView>(visibleViewsForIndexPaths_[path]) : nullptr;
}

// Searches from the current position to both sides, up to the first page that isn't visible.
std::vector<IndexPath> QWCarouselView::findVisibleIndexPaths() const {
  std::vector<IndexPath> visible;
  auto last = numberOfPages() - 1;
  if (last < 0) return visible;
  auto addVisiblePages = [&](int64_t page, int direction) {
    // At the last page, the search to the right starts one page too far and is moved back to a
    // page that the first search may have found already. The check for equal paths skips it.
    for (page = std::clamp<int64_t>(page, 0, last); page >= 0 && page <= last; page += direction) {
      auto path = indexPathForPage(page);
      auto isSame = [&](auto& other) { return other->isEqual(path); };
      if (!path || std::any_of(visible.begin(), visible.end(), isSame)) continue;
      if (!isVisibleAtIndexPath(path)) return;
      visible.insert(direction < 0 ? visible.begin() : visible.end(), path);
    }
  };
  auto position = int64_t(std::clamp(internalContentOffset(), 0.0, double(last)));
  addVisiblePages(position, -1);
  addVisiblePages(position + 1, 1);
  return visible;
}

void QWCarouselView::updateViewsAnimated(bool animated) {
  if (isUpdating_) return;
  KeepAlive alive(this);
  isUpdating_ = true;
  // Comes before the pages, because rectForRowAtIndexPath centres them in the space below the
  // header.
  layOutHeader();
  auto visible = findVisibleIndexPaths();
  auto previous = visibleIndexPaths();
  for (auto& each : previous) {
    auto path = as<NSIndexPath>(each);
    if (std::any_of(visible.begin(), visible.end(), [&](auto& v) { return v->isEqual(path); })) continue;
    removeViewAtIndexPath(path);
    if (auto listener = carouselDelegate_.get()) listener->carouselViewViewDidDisappearAtIndexPath(this, path);
  }
  for (auto& path : visible)
    if (!viewAtIndexPath(path)) addViewAtIndexPath(path, animated);
  // Places old and new views alike. isUpdating_ must still be set here, because a nested reload
  // would change the dictionary during the loop.
  for (auto& entry : visibleViewsForIndexPaths_)
    layoutSubViewAtIndexPath(as<UIView>(entry.value), as<NSIndexPath>(entry.key));
  isUpdating_ = false;
  // Clears the flag before the reload, so that a request made during that reload is noted again.
  if (std::exchange(needsReload_, false)) reloadData();
}
void QWCarouselView::layOutHeader() {
  if (auto previous = std::exchange(headerViewToRemove_, nullptr)) previous->removeFromSuperview();
  auto header = visibleHeaderView();
  if (!header) return;
  header->setFrame(CGRectIntegral({{0, 0}, {bounds().size.width, header->bounds().size.height}}));
  if (header->superview() != this) addSubview(header);
}
void QWCarouselView::removeViewAtIndexPath(const IndexPath& path) {
  // The path must have a view. This reference keeps the view alive after the dictionary and the
  // superview let go of it, until it is queued.
  auto view = viewAtIndexPath(path);
  visibleViewsForIndexPaths_->removeObjectForKey(path);
  view->removeFromSuperview();
  enqueueReusableView(view);
}
void QWCarouselView::addViewAtIndexPath(const IndexPath& path, bool animated) {
  auto source = dataSource();
  auto view = source ? source->carouselViewViewForRowAtIndexPath(this, path) : nullptr;
  if (!view) return;
  // Reused views pass this check too, because removeViewAtIndexPath has taken them out of the
  // carousel.
  if (view->superview() != this) {
    addSubview(view);
    visibleViewsForIndexPaths_->setObjectForKey(view, path);
  }
  if (auto listener = carouselDelegate_.get()) listener->carouselViewViewDidAppearAtIndexPath(this, path);
  if (!animated) return;
  // Set before the animation block begins, so that just the change back to 1 is animated.
  view->setAlpha(0);
  UIView::beginAnimationsContext("carouselAppear", view);
  view->setAlpha(1);
  UIView::commitAnimations();
}
void QWCarouselView::layoutSubViewAtIndexPath(const Ref<UIView>& view, const IndexPath& path) {
  view->setFrame(rectForRowAtIndexPath(path));
}
