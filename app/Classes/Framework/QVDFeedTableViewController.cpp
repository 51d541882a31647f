#include "app/Classes/Framework/QVDFeedTableViewController.h"

#include "app/Classes/Framework/QVDDocumentController.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"

IMPLEMENT(QVDFeedTableViewController)

using Table = QVDFeedTableViewController;

static constexpr uint64_t firstPage = 10;

void Table::init(const Ref<QWFeedSource>& source, const MutableDictionary& mappings, const Dictionary& styles) {
  QVDObjectTableViewController::init();
  setFeedSourceMappingsStyles(source, mappings, styles);
}
void Table::setFeedSourceMappingsStyles(const Ref<QWFeedSource>& source, const MutableDictionary& mappings,
                                        const Dictionary& styles) {
  setQvdControllerFactory(QVDObjectViewControllerFactory::factoryWithMappingsWithStyles(mappings, styles));
  setFeedSource(source);
}
void Table::dealloc() {
  if (feedFetcher_) feedFetcher_->observeSource(nullptr);
  super::dealloc();
}

Ref<QWFeedSource> Table::feedSource() const { return feedSource_; }
void Table::setFeedSource(Ref<QWFeedSource> source) {
  if (!feedFetcher_) feedFetcher_ = make<QVDFeedFetcher>(Ref<QVDFeedScreen>(this));
  if (source) saveFeedStart(*source);
  change("feedSource", [&] { feedSource_ = source; });
  feedFetcher_->observeSource(source);
  setQvdObjectController(source ? newObjectController(source) : nullptr);
  if (source) fetchNextItems(source, firstPage);
  feedHasChanged();
}
Ref<QVDDocumentController> Table::newObjectController(const Ref<QWFeedSource>& source) {
  return make<QVDDocumentController>(feedDocument(*source), objectsKey(*source));
}
void Table::replaceSource(const Ref<QWFeedSource>& source) {
  change("feedSource", [&] { feedSource_ = source; });
  reload();  // the last row shows the source
}

void Table::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  if (feedSource_) feedFetcher_->resumeFetching();
  feedHasChanged();  // the language may have changed while the table was hidden
}
void Table::fetchItemsIfNeeded() {
  if (!items(feedSource_)->count()) return void(fetchNextItems(feedSource_, firstPage));
  auto rows = tableView()->indexPathsForVisibleRows();
  if (!rows->count()) return;
  auto last = as<NSIndexPath>(rows->lastObject());
  for (int64_t section = 0; section < last->section();
       ++section)  // the viewer has scrolled past the ends of these sections
    fetchMoreIfNeededAtIndexPath(pathAt(int64_t(numberOfObjectsForSection(section)) - 1, section));
  fetchMoreIfNeededAtIndexPath(last);
}
