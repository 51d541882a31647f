// Feed sources that fill a list of the document. Each page that such a source delivers is stored there on a later turn
// of the main thread; only then does it fetch the next one, since what it has to ask for follows from the list. Nulls
// in a page are left out of the list, though the catalogue counts them, and so is what the list has already. The list
// ends with an empty page, or once the catalogue only repeats itself.
#pragma once
#include "app/Classes/Framework/QVDPersistentDocument.h"
#include "framework/Classes/Foundation/Public/Document/QWFeedSource.h"

inline constexpr Attached<Weak<QVDDocumentProtocol>> feedDocument{"document"};
inline constexpr Attached<String> objectsKey{"objectsKey"};
inline constexpr Attached<int64_t> currentIndex{"currentIndex"};  // how many objects the list has; observable

void initWithDocumentForKey(QWFeedSource& source, const Ref<QVDDocumentProtocol>& document, const String& key);
template <class T = QWFeedSource>
Ref<T> feedSourceWithDocumentForKey(const Ref<QVDDocumentProtocol>& document, const String& key) {
  auto source = Ref<T>::adopt(new T);
  initWithDocumentForKey(*source, document, key);
  return source;
}

Array items(const Ref<QWFeedSource>& source);  // the document's list
bool fetchNextItems(const Ref<QWFeedSource>& source, uint64_t count);
int64_t nextPage(const QWFeedSource& source);  // of a catalogue that counts pages from 1, however long they are

// Something is being fetched, or has come and is about to be in the list. Whoever shows that looks again at each change
// of isFetching and currentIndex.
bool awaitsItems(const QWFeedSource& source);

// Its list is empty because the catalogue doesn't answer. That stays so, however often it is asked, until it does.
bool isUnanswered(const QWFeedSource& source);

// Empties a list that is to be fetched again: from its beginning, and without what was still on its way.
void beginListAnew(QVDDocumentProtocol& document, const String& key);

// A list from the web is out of date two hours after a screen was given its source. The user defaults have the time.
void saveFeedStart(const QWFeedSource& source);
bool isOutOfDate(const QWFeedSource& source);
void forgetFeedStarts();  // at each start, since all lists begin anew

void registerAsDocumentObserver(const Ref<QWFeedSource>& source);
void unregisterAsDocumentObserver(const Ref<QWFeedSource>& source);
void dropDeliveredPages(QWFeedSource& source);  // those that are not in the list yet
