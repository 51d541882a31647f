// Feed sources that fill a list of the document. Each fetched page is added to the list in a later pass of the run
// loop. Only then is the next page fetched, because its position depends on the length of the list. Nulls and objects
// that are already in the list are left out. The list ends with an empty page, or when the catalogue only repeats
// objects.
#pragma once
#include "app/Classes/Framework/QVDPersistentDocument.h"
#include "framework/Classes/Foundation/Public/Document/QWFeedSource.h"

inline constexpr Attached<Weak<QVDDocumentProtocol>> feedDocument{"document"};
inline constexpr Attached<String> objectsKey{"objectsKey"};
inline constexpr Attached<int64_t> currentIndex{"currentIndex"};  // length of the list; observable

void initWithDocumentForKey(QWFeedSource& source, const Ref<QVDDocumentProtocol>& document, const String& key);
template <class T = QWFeedSource>
Ref<T> feedSourceWithDocumentForKey(const Ref<QVDDocumentProtocol>& document, const String& key) {
  auto source = Ref<T>::adopt(new T);
  initWithDocumentForKey(*source, document, key);
  return source;
}

Array items(const Ref<QWFeedSource>& source);  // the document's list
bool fetchNextItems(const Ref<QWFeedSource>& source, uint64_t count);
int64_t nextPage(const QWFeedSource& source);  // for catalogues that number their pages from 1

// Returns true while items are being fetched, and until fetched items are in the list. Observe isFetching and
// currentIndex to notice changes.
bool awaitsItems(const QWFeedSource& source);

// Returns whether the list is empty because a request has failed or takes long. This stays true during further
// attempts, until one succeeds.
bool hasNoResponse(const QWFeedSource& source);

// Empties a list and resets its source, so that the next fetch starts from the beginning. Fetched pages that are not in
// the list yet are discarded.
void beginListAnew(QVDDocumentProtocol& document, const String& key);

// A list from the web is out of date two hours after a screen has started or refreshed it. That time is saved in the
// user defaults.
void saveFeedStart(const QWFeedSource& source);
bool isOutOfDate(const QWFeedSource& source);
void forgetFeedStarts();  // called at launch, because all lists start empty

void registerAsDocumentObserver(const Ref<QWFeedSource>& source);
void unregisterAsDocumentObserver(const Ref<QWFeedSource>& source);
void dropDeliveredPages(QWFeedSource& source);  // discards fetched pages that are not in the list yet
