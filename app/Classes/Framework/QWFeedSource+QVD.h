// Feed sources that fill a list of the document. Each page that such a source delivers is stored there on a later turn
// of the main thread; only then does it fetch the next one, since what it has to ask for follows from the list.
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
uint64_t deliveredItems(const QWFeedSource& source);  // since it was made or reset, whatever else the list holds

void registerAsDocumentObserver(const Ref<QWFeedSource>& source);
void unregisterAsDocumentObserver(const Ref<QWFeedSource>& source);
void dropDeliveredPages(const Ref<QWFeedSource>& source);  // those that are not in the list yet
