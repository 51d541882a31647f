#include <cmath>

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"
#include "framework/Classes/Network/QWWebSource.h"
#include "platform/Foundation/Files/NSUserDefaults.h"
#include "platform/Runtime/Exchange.h"
#include "platform/Runtime/Values/NSNull.h"
#include "platform/Runtime/Values/NSSet.h"

static const bool known = QWFeedSource::theClass().extend({property<currentIndex>()});

static uint64_t count(const QWFeedSource& source) {
  auto document = feedDocument(source);
  return document ? document->objectsForKey(objectsKey(source))->count() : 0;
}

// The position in the catalogue's list. `leftOutCount` is the number of fetched objects that weren't added to the
// document's list, and `pagesListed` is the number of pages that have been added.
static constexpr Attached<int64_t> leftOutCount{"leftOut"}, pagesListed{"pagesListed"};
// The known objects that the catalogue has sent again since it last sent an unknown one.
static constexpr Attached<Ref<NSMutableSet>> repeatedObjects{"repeatedObjects"};
static uint64_t nextPosition(const QWFeedSource& source) { return count(source) + uint64_t(leftOutCount(source)); }
int64_t nextPage(const QWFeedSource& source) { return pagesListed(source) + 1; }

// Continues the list at the position that the previous source has reached.
static void continueList(QWFeedSource& source, const QWFeedSource& previous) {
  leftOutCount.set(source, leftOutCount(previous));
  pagesListed.set(source, pagesListed(previous));
  auto web = dynamic_cast<QWWebSource*>(&source);
  auto previousWeb = dynamic_cast<const QWWebSource*>(&previous);
  if (web && previousWeb) web->setHasFailed(previousWeb->hasFailed());
}

void initWithDocumentForKey(QWFeedSource& source, const Ref<QVDDocumentProtocol>& document, const String& key) {
  feedDocument.set(source, document);
  objectsKey.set(source, key);
  source.reset();
  if (auto previous = document ? document->dataSourceForKey(key) : nullptr) continueList(source, *previous);
  currentIndex.set(source, int64_t(count(source)));
  source.postInit();
}

Array items(const Ref<QWFeedSource>& source) {
  auto document = feedDocument(*source);
  if (!document) assertionFailure("Model is not assigned");
  return document ? document->objectsForKey(objectsKey(*source)) : nullptr;
}

// ---- observing the list

namespace {

class ListObserver : public NSObject {
  OBJECT(ListObserver, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    if (auto of = source.get()) currentIndex.set(*of, int64_t(count(*of)));
  }
  Weak<QWFeedSource> source;
};
IMPLEMENT(ListObserver)

constexpr Attached<Ref<ListObserver>> listObserver{"registeredAsObserver"};  // released with the source

}  // namespace

void registerAsDocumentObserver(const Ref<QWFeedSource>& source) {
  auto document = feedDocument(*source);
  if (listObserver(*source) || !document) return;
  auto observer = make<ListObserver>();
  observer->source = source;
  listObserver.set(*source, observer);
  document->addObserverForKey(observer, objectsKey(*source));
}
void unregisterAsDocumentObserver(const Ref<QWFeedSource>& source) {
  auto document = feedDocument(*source);
  if (listObserver(*source) && document) document->removeObserverForKey(listObserver(*source), objectsKey(*source));
  listObserver.set(*source, nullptr);
}

// Returns whether the document has removed the source's list, or fills it from another source.
static bool hasLostItsList(const QWFeedSource& source) {
  auto document = feedDocument(source);
  return listObserver(source) && document && document->dataSourceForKey(objectsKey(source)).root() != &source;
}

// ---- fetched pages that are not in the list yet

static constexpr Attached<Ref<NSMutableArray>> waitingPages{"waitingPages"};

// Adds the page's objects to `repeatedObjects`. Returns false if it contained all of them already, or if the page is
// empty.
static bool addRepeatedObjects(QWFeedSource& source, const Array& page) {
  if (!repeatedObjects(source)) repeatedObjects.set(source, make<NSMutableSet>());
  auto repeated = repeatedObjects(source);
  auto count = repeated->count();
  repeated->addObjectsFromArray(page);
  return repeated->count() > count;
}
// A page without new objects doesn't end the list: films that were added at the top of the catalogue move known ones
// into the next page. But a catalogue may ignore page numbers, or send its last page for ever, so the list ends with a
// page whose objects have all been repeated already.
static void storePage(QWFeedSource& source, const Array& page) {
  auto document = feedDocument(source);
  auto listed = make<NSMutableSet>();
  listed->addObjectsFromArray(document->objectsForKey(objectsKey(source)));
  auto objects = make<NSMutableArray>();
  for (auto& object : *page) {
    if (is<NSNull>(object) || listed->containsObject(object)) continue;
    listed->addObject(object);
    objects->addObject(object);
  }
  leftOutCount.set(source, leftOutCount(source) + int64_t(page->count() - objects->count()));
  pagesListed.set(source, nextPage(source));
  if (objects->count())
    repeatedObjects.set(source, nullptr);
  else if (!addRepeatedObjects(source, page))
    source.setHasMore(false);
  document->addObjectsForKey(objects, objectsKey(source));
}
static void storePageLater(QWFeedSource& source, const Array& page) {
  auto document = feedDocument(source);
  if (!document || !page) return;
  if (!waitingPages(source)) waitingPages.set(source, make<NSMutableArray>());
  waitingPages(source)->addObject(page);
  performBlockOnMainThread(document, [source = Ref<QWFeedSource>(&source), page, first = source.range().location] {
    auto waiting = waitingPages(*source);
    auto index = waiting->indexOfObjectIdenticalTo(page);
    if (index == NSNotFound) return;  // it was dropped meanwhile
    waiting->removeObjectAtIndex(index);
    // If the list was emptied meanwhile, the objects before this page are missing. The page is discarded then.
    if (first > nextPosition(*source) || hasLostItsList(*source))
      source->setHasMore(true);
    else
      storePage(*source, page);
    currentIndex.set(*source, int64_t(count(*source)));  // notifies observers even if nothing was added
  });
}
static const bool storesPages =
    exchange<QWFeedSource, &QWFeedSource::addItems>([](QWFeedSource& source, auto& original, const Array& page) {
      storePageLater(source, page);
      original(page);
    });

void dropDeliveredPages(QWFeedSource& source) {
  auto waiting = waitingPages(source);
  if (!waiting || !waiting->count()) return;
  waiting->removeAllObjects();
  currentIndex.set(source, int64_t(count(source)));
}
static const bool dropsPagesOnReset =
    exchange<QWFeedSource, &QWFeedSource::reset>([](QWFeedSource& source, auto& original) {
      dropDeliveredPages(source);
      leftOutCount.set(source, 0);
      pagesListed.set(source, 0);
      repeatedObjects.set(source, nullptr);
      original();
    });

bool awaitsItems(const QWFeedSource& source) {
  if (source.isFetching()) return true;
  if (auto waiting = waitingPages(source))
    for (auto& page : *waiting)
      if (as<NSArray>(page)->count()) return true;
  return false;
}
bool hasNoResponse(const QWFeedSource& source) {
  auto web = dynamic_cast<const QWWebSource*>(&source);
  return web && web->hasFailed() && !count(source);
}
void beginListAnew(QVDDocumentProtocol& document, const String& key) {
  if (auto source = document.dataSourceForKey(key)) source->reset();
  document.removeAllObjectsForKey(key);
}

static constexpr char dates[] = "lastFeedSourceDateFor:";
static String dateKey(const QWFeedSource& source) { return format("%s%@", dates, objectsKey(source)); }
void saveFeedStart(const QWFeedSource& source) {
  auto document = feedDocument(source);
  if (document && document->dataSourceForKey(objectsKey(source)).root() ==
                      &source)  // other sources are released with their screens
    NSUserDefaults::standardUserDefaults()->setObjectForKey(NSDate::date(), dateKey(source));
}
void forgetFeedStarts() {
  auto& defaults = *NSUserDefaults::standardUserDefaults();
  for (auto& entry : defaults.dictionaryRepresentation())
    if (auto key = as<NSString>(entry.key); key->hasPrefix(dates)) defaults.removeObjectForKey(key);
}
// Uses the absolute difference, because the device's clock may have been set back since.
bool isOutOfDate(const QWFeedSource& source) {
  constexpr double lifetime = 7200;
  auto since = as<NSDate>(NSUserDefaults::standardUserDefaults()->objectForKey(dateKey(source)));
  return dynamic_cast<const QWWebSource*>(&source) && since && std::abs(since->timeIntervalSinceNow()) > lifetime;
}

bool fetchNextItems(const Ref<QWFeedSource>& source, uint64_t length) {
  if (hasLostItsList(*source)) {  // the source starts a new list
    source->reset();
    feedDocument(*source)->setDataSourceForKey(source, objectsKey(*source));
  }
  auto waiting = waitingPages(*source);
  return !(waiting && waiting->count()) && source->fetchRange({nextPosition(*source), length});
}
