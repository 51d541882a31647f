/*
 * Connects a list controller to a carousel view as its data source and delegate, and keeps a page
 * control in step with it. The carousel asks for counts, sizes, headers and views, and the answers
 * come from the base class and its object controller. While isOnScreen_ is false, reloads don't
 * reach the carousel, and viewWillAppear catches up with a reload of its own. The bindings to the
 * page control share one context name, by which viewDidUnload and dealloc remove them.
 */
#include "framework/Classes/UI/Public/Carousel/QWCarouselCollectionViewController.h"

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/UI/Public/Carousel/UIViewWithIdentifier.h"
#include "platform/UIKit/Controls/UIPageControl.h"

IMPLEMENT(UIViewWithIdentifier)
IMPLEMENT(QWCarouselCollectionViewController)

// ---- the view

void QWCarouselCollectionViewController::loadView() {
  super::loadView();
  if (!carouselView()) setCarouselView(as<QWCarouselView>(view()));
  if (!carouselView()) {
    auto carousel = make<QWCarouselView>(view()->bounds());
    carousel->setDelegate(this);
    carousel->setDataSource(this);
    carousel->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    view()->addSubview(carousel);
    setCarouselView(carousel);
  }
  carouselView()->setClipsToBounds(true);
  carouselView()->setSpacing(20);
}
String QWCarouselCollectionViewController::pageControlBindingsContext() const {
  // The address gives each living controller a different name, so removing the bindings of one
  // leaves those of another alone.
  return format("<%p>_pageControl", this);
}
void QWCarouselCollectionViewController::viewDidLoad() {
  super::viewDidLoad();
  if (!pageControl()) return;
  QWBindingsContext context(pageControlBindingsContext(), QWBindingsContextPolicyKeepPreviousBindings);
  bindTargetAction(carouselView(), "currentPage", this, "updatePageControlPage:");
  bindToObjectWithKeyPath(carouselView(), "numberOfPages", pageControl(), "numberOfPages");
  bindEventTargetAction(pageControl(), UIControlEventTouchUpInside, this, "scrollToPage:");
}
void QWCarouselCollectionViewController::viewDidUnload() {
  super::viewDidUnload();
  // Removes the bindings while both views are still referenced here. Clearing the carousel
  // afterwards lets loadView set one up again.
  removeAllBindingsForContext(pageControlBindingsContext());
  setCarouselView(nullptr);
  setPageControl(nullptr);
}
void QWCarouselCollectionViewController::dealloc() {
  removeAllBindingsForContext(pageControlBindingsContext());
  super::dealloc();
}

void QWCarouselCollectionViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  updateVisibleViewsRotation();
  // Must be set before reload, because didReload reaches the carousel only while this is true. It
  // is set after the call to the base class, so that visibility updates made in there are dropped.
  isOnScreen_ = true;
  reload();
  // Otherwise more items are fetched when the view of a row is created, which doesn't happen in an
  // empty section. So the first path of each section is checked here.
  for (uint64_t s = 0; s < numberOfSections(); ++s) fetchMoreIfNeededFromIndexPath(pathAt(0, int64_t(s)));
}
void QWCarouselCollectionViewController::viewWillDisappear(bool animated) {
  // The base class runs while isOnScreen_ is still true, so a visibility update that it makes
  // still goes through.
  super::viewWillDisappear(animated);
  isOnScreen_ = false;
}
// While the view appears, the old pages are about to be replaced, so their controllers aren't notified.
void QWCarouselCollectionViewController::updateItemViewControllersVisibility(bool appear) {
  if (isOnScreen_) super::updateItemViewControllersVisibility(appear);
}
void QWCarouselCollectionViewController::willAnimateRotationToInterfaceOrientationDuration(UIInterfaceOrientation to,
                                                                                           double duration) {
  super::willAnimateRotationToInterfaceOrientationDuration(to, duration);
  // Reloads because the sizes may depend on the orientation, and the carousel reads them only in
  // reloadData.
  carouselView()->reloadData();
  carouselView()->updateViewsAnimated(true);
}

// ---- the list

Array QWCarouselCollectionViewController::visibleIndexPaths() const {
  return carouselView() ? carouselView()->visibleIndexPaths() : make<NSArray>();
}
Ref<UIView> QWCarouselCollectionViewController::dequeueReusableViewWithIdentifierForIndexPath(const String& identifier,
                                                                                              const IndexPath&) {
  return carouselView()->dequeueReusableViewWithIdentifier(identifier);
}
void QWCarouselCollectionViewController::didReload() {
  // A reload that comes while off screen is dropped, not remembered, because viewWillAppear
  // reloads anyway.
  if (auto carousel = isOnScreen_ ? carouselView() : nullptr) carousel->reloadData();
}
void QWCarouselCollectionViewController::scrollToRowAtIndexPathAnimated(const IndexPath& path, bool animated) {
  if (auto carousel = carouselView())
    carousel->setContentOffsetAnimated(double(carousel->pageForIndexPath(path)), animated);
}

// ---- data source and delegate of the carousel

int64_t QWCarouselCollectionViewController::carouselViewNumberOfRowsInSection(Carousel, int64_t section) {
  return int64_t(numberOfObjectsForSection(section));
}
Ref<UIView> QWCarouselCollectionViewController::carouselViewViewForRowAtIndexPath(Carousel, const IndexPath& path) {
  auto view = createViewAtIndexPath(path);
  // Fetches more as the user gets near this item. If that causes a reload at once, the carousel
  // postpones it until its current update is over.
  fetchMoreIfNeededFromIndexPath(path);
  return view;
}
CGSize QWCarouselCollectionViewController::carouselViewSizeForViewAtIndexPath(Carousel, const IndexPath& path) {
  return sizeForViewAtIndexPath(path);
}
Ref<UIView> QWCarouselCollectionViewController::carouselViewViewForHeaderInSection(Carousel, int64_t section) {
  // The reference lets the next line fill the cache in place. A null header doesn't count as
  // cached, so the object controller is asked again next time.
  auto& header = headerViewsForSections_[section];
  if (!header && objectController()) header = as<UIView>(objectController()->headerViewForSection(section));
  return header;
}
void QWCarouselCollectionViewController::carouselViewViewDidAppearAtIndexPath(Carousel, const IndexPath& path) {
  itemDidAppear(controllerAtIndexPath(path));
}
void QWCarouselCollectionViewController::carouselViewViewDidDisappearAtIndexPath(Carousel, const IndexPath& path) {
  if (auto controller = controllerAtIndexPath(path)) controller->viewDidDisappear();
}

// ---- the page control

// Sets another page first, so that observers see a change even if the page control already had the right page.
void QWCarouselCollectionViewController::updatePageControlPage(const Object&) {
  auto control = pageControl();
  auto carousel = carouselView();
  if (!control || !carousel) return;
  auto page = carousel->currentPage();
  // With 5 pages and both at page 2, the control goes to 3 and back to 2. If both are at the last
  // page, 4 + 1 < 5 is false, so it goes to 3 and back to 4.
  control->setCurrentPage(control->currentPage() + 1 < carousel->numberOfPages() ? page + 1 : page - 1);
  control->setCurrentPage(page);
}
void QWCarouselCollectionViewController::scrollToPage(const Object&) {
  if (carouselView() && pageControl())
    carouselView()->setContentOffsetAnimated(double(pageControl()->currentPage()), true);
}
