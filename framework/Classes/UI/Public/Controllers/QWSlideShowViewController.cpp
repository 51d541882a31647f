#include "framework/Classes/UI/Public/Controllers/QWSlideShowViewController.h"

#include <algorithm>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/UI/Private/FrameworkImage.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "framework/Classes/UI/Public/Views/QWImageView.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Runtime/Log.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Controllers/UINavigationController.h"

IMPLEMENT(QWSlideShowViewController)

// ---- initialization

void QWSlideShowViewController::init(const Ref<QWCollection>& collection, int64_t start) {
  auto factory = QWCollectionCellControllerFactory::factory();
  factory->addItem(defaultItemForURL());
  init(collection, factory, start);
}
void QWSlideShowViewController::init(const Ref<QWCollection>& collection,
                                     const Ref<QWCollectionCellControllerFactory>& factory, int64_t start) {
  init(collection, factory);
  setIndexPathToReachAfterRotation(pathAt(start, 0));
}
void QWSlideShowViewController::init(const Array& imageURLs, int64_t start) {
  auto collection = make<QWArrayCollection>();
  collection->addObjectsFromArray(imageURLs);
  init(collection, start);
}

static Ref<NSURL> urlFromPath(const String& path) {
  if (!path || !path->length()) return {};
  auto url = NSURL::URLWithString(path);
  if (url && url->scheme()) return url;
  return path->utf8().find("://") == std::string::npos ? NSURL::fileURLWithPath(path) : nullptr;
}
QWSlideShowPictures QWSlideShowPictures::withPaths(const Array& paths, int64_t start) {
  auto urls = make<NSMutableArray>();
  int64_t adjustedStart = start;
  for (size_t i = 0; i < paths->count(); ++i) {
    if (auto url = urlFromPath(as<NSString>(paths[i]))) {
      urls->addObject(url);
      continue;
    }
    logLine("a slide show skips an invalid picture address");
    if (int64_t(i) < start) --adjustedStart;
  }
  return {urls, adjustedStart};
}

String QWSlideShowViewController::titleBindingContext() const { return format("<%@>_internal", description()); }
void QWSlideShowViewController::postInit() {
  super::postInit();
  setOrientation(1);
  setShouldHideControls(true);
  setOverrideTitleToDisplayCurrentPage(true);
  QWBindingsContext context(titleBindingContext());
  bindWithBlock(this, "currentPage", [this](auto&) { updateTitle(); });
}
void QWSlideShowViewController::dealloc() {
  removeAllBindingsForContext(titleBindingContext());
  super::dealloc();
}

// ---- pictures

Ref<QWCollectionCellControllerFactoryItem> QWSlideShowViewController::defaultItemForURL() {
  constexpr int64_t pictureTag = 55534;
  auto newRow = [](auto&, auto&) {
    auto row = make<QWTableViewCellController>();
    row->setName("QWSlideshowControllerURLCell");
    row->setFlags(QWTableViewCellFlagNone);
    row->setInitBlock([](auto&, auto& cell) {
      cell->setSelectionStyle(UITableViewCellSelectionStyleNone);
      auto picture = make<QWImageView>(cell->contentView()->bounds());
      picture->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
      picture->setTag(pictureTag);
      picture->setSpinnerStyle(QWImageViewSpinnerStyleWhiteLarge);
      picture->setImageViewContentMode(UIViewContentModeScaleAspectFit);
      picture->setClipsToBounds(true);
      cell->contentView()->addSubview(picture);
    });
    row->setSetupBlock([](auto& row, auto& cell) {
      auto picture = as<QWImageView>(cell->contentView()->viewWithTag(pictureTag));
      if (picture) picture->setImageURL(as<NSURL>(row->value()));
    });
    row->setSizeBlock([](auto& row) {  // each picture fills one page of the table
      auto size = row->parentTableView()->frame().size;
      auto table = row->parentTableViewController();
      return table && table->orientation() ? CGSize{size.height, size.width} : size;
    });
    return row;
  };
  return QWCollectionCellControllerFactoryItem::itemForObjectOfClassWithControllerCreationBlock(NSURL::theClass(),
                                                                                                newRow);
}

void QWSlideShowViewController::updateTitle() {
  if (!overrideTitleToDisplayCurrentPage()) return;
  auto pageNumber = std::min(currentPage() + 1, pictureCount());
  setTitle(format(QWLocalizedStringWithString("%d of %d"), int(pageNumber), int(pictureCount())));
}
void QWSlideShowViewController::nextImage(const Object&) {
  if (currentPage() < pictureCount() - 1) scrollToPicture(currentPage() + 1);
}
void QWSlideShowViewController::previousImage(const Object&) {
  if (currentPage()) scrollToPicture(currentPage() - 1);
}
void QWSlideShowViewController::scrollToPicture(int64_t page) {
  scrollToRowAtIndexPathAnimated(pathAt(page, 0), true);
  cancelPreviousPerformRequestsWithTarget(this);
  hideControlsAfterDelay(5);
}

// ---- navigation bar and toolbar

void QWSlideShowViewController::fadeBarsToAlpha(CGFloat alpha) {
  auto navigation = navigationController();
  if (!navigation) return;
  UIView::beginAnimationsContext(nullptr, nullptr);
  navigation->navigationBar()->setAlpha(alpha);
  navigation->toolbar()->setAlpha(alpha);
  UIView::commitAnimations();
}
void QWSlideShowViewController::showControls() {
  auto navigation = navigationController();
  if (navigation && !navigation->navigationBar()->alpha()) fadeBarsToAlpha(1);
  cancelPreviousPerformRequestsWithTarget(this);
  hideControlsAfterDelay(5);
  setControlsAreDisplayed(true);
}
void QWSlideShowViewController::hideControls() {
  if (!shouldHideControls() || !controlsAreDisplayed()) return;
  fadeBarsToAlpha(0);
  setControlsAreDisplayed(false);
}
void QWSlideShowViewController::hideControlsAfterDelay(double seconds) {
  performSelectorWithObjectAfterDelay(this, "hideControls", nullptr, seconds);
}
IndexPath QWSlideShowViewController::tableViewWillSelectRowAtIndexPath(TableView table, const IndexPath& path) {
  constexpr double delay = 0.5;
  if (shouldHideControls())
    performSelectorWithObjectAfterDelay(this, controlsAreDisplayed() ? "hideControls" : "showControls", nullptr, delay);
  return super::tableViewWillSelectRowAtIndexPath(table, path);
}

// ---- view events

void QWSlideShowViewController::viewDidLoad() {
  super::viewDidLoad();
  tableView()->setPagingEnabled(true);
  tableView()->setShowsVerticalScrollIndicator(false);
  tableView()->setSeparatorStyle(UITableViewCellSeparatorStyleNone);
  auto space = [] { return make<UIBarButtonItem>(UIBarButtonSystemItemFlexibleSpace, nullptr, nullptr); };
  auto arrow = [this](const char* image, Selector action) {
    return make<UIBarButtonItem>(frameworkImage(image), UIBarButtonItemStylePlain, Object(this), action);
  };
  setToolbarItemsAnimated(arrayOf(space(), arrow("QWSlideShowViewControllerArrowLeft.png", "previousImage:"), space(),
                                  arrow("QWSlideShowViewControllerArrowRight.png", "nextImage:"), space()),
                          true);
}
void QWSlideShowViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  setControlsAreDisplayed(true);
  if (auto navigation = navigationController(); navigation && pictureCount() > 1)
    navigation->setToolbarHiddenAnimated(false, animated);
  updateTitle();
}
void QWSlideShowViewController::viewDidAppear(bool animated) {
  super::viewDidAppear(animated);
  if (shouldHideControls()) hideControlsAfterDelay(5);
}
void QWSlideShowViewController::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  cancelPreviousPerformRequestsWithTarget(this);
  auto navigation = navigationController();
  if (!navigation) return;
  navigation->navigationBar()->setAlpha(1);
  navigation->toolbar()->setAlpha(1);
  navigation->setToolbarHiddenAnimated(true, animated);
}

void QWSlideShowViewController::didReload() {
  super::didReload();
  updateToolbarAndTitle();
}
void QWSlideShowViewController::didEndUpdates() {
  super::didEndUpdates();
  updateToolbarAndTitle();
}
void QWSlideShowViewController::updateToolbarAndTitle() {
  auto navigation = navigationController();
  if (navigation && isViewDisplayed()) navigation->setToolbarHiddenAnimated(pictureCount() < 2, true);
  updateTitle();
}
