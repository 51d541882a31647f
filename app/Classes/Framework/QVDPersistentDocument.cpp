#include "app/Classes/Framework/QVDPersistentDocument.h"

#include <algorithm>

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "platform/Foundation/Archives/NSKeyedArchiver.h"
#include "platform/Foundation/Archives/NSKeyedUnarchiver.h"
#include "platform/Foundation/Files/NSFileManager.h"

IMPLEMENT(QVDPersistentDocument)

void QVDPersistentDocument::init() {
  setObjects(make<NSMutableDictionary>());
  setObjectsRefCount(make<NSMutableDictionary>());
  setDataSources(make<NSMutableDictionary>());
}

// ---- lists

Ref<NSMutableArray> QVDPersistentDocument::mutableObjectsForKey(const String& key) {
  if (auto list = as<NSMutableArray>(objects()[key])) return list;
  if (isPersistent(key)) return loadObjectsForKey(key);
  auto list = make<NSMutableArray>();
  objects()->setObjectForKey(list, key);
  return list;
}

void QVDPersistentDocument::addObjectsForKey(const Array& objects, const String& key) {
  if (objects && objects->count()) addObjectsAtIndexForKey(objects, mutableObjectsForKey(key)->count(), key);
}
void QVDPersistentDocument::addObjectsAtIndexForKey(const Array& objects, uint64_t index, const String& key) {
  if (!objects || !objects->count()) return;
  auto indexes = make<NSIndexSet>(NSRange{index, objects->count()});
  auto added = objects->copied();  // who observes the list may change what was given
  mutableObjectsForKey(key)->insertObjectsAtIndexes(added, indexes);
  didChange(key, {NSKeyValueChangeInsertion, indexes, added});
}

void QVDPersistentDocument::removeObjectsForKey(const Array& objects, const String& key) {
  auto list = mutableObjectsForKey(key);
  auto indexes = make<NSMutableIndexSet>();
  for (auto& object : *objects)
    if (auto index = list->indexOfObject(object); index != NSNotFound)
      indexes->addIndex(index);
    else
      NSLog("invalid object when remove");
  if (!indexes->count()) return;
  auto removed = list->objectsAtIndexes(indexes);
  list->removeObjectsAtIndexes(indexes);
  didChange(key, {NSKeyValueChangeRemoval, indexes, nullptr, removed});
}
void QVDPersistentDocument::removeAllObjectsForKey(const String& key) {
  auto list = mutableObjectsForKey(key);
  auto removed = list->copied();
  list->removeAllObjects();
  didChange(key, {NSKeyValueChangeRemoval, make<NSIndexSet>(NSRange{0, removed->count()}), nullptr, removed});
}

// ---- observers

void QVDPersistentDocument::addObserverForKey(const Object& observer, const String& key) {
  observers_[key->utf8()].push_back(observer);
}
void QVDPersistentDocument::removeObserverForKey(const Object& observer, const String& key) {
  auto& all = observers_[key->utf8()];
  auto i = std::find_if(all.begin(), all.end(), [&](auto& other) { return other.pointsTo(observer.root()); });
  if (i != all.end()) all.erase(i);
  if (all.empty()) observers_.erase(key->utf8());
}

void QVDPersistentDocument::didChange(const String& key, const NSKeyValueChange& change) {
  auto alive = self();
  auto lists = objects();
  auto isGone = [](auto& observer) { return !observer; };
  if (auto all = observers_.find(key->utf8()); all != observers_.end()) {
    std::erase_if(all->second, isGone);
    for (auto& observer : std::vector(all->second))
      if (auto to = observer.get()) to->observeValueForKeyPathOfObjectChangeContext(key, lists, change, nullptr);
  }
  if (autoSave() && isPersistent(key)) saveObjectsForKey(key);
}

// ---- how long lists are kept

void QVDPersistentDocument::retainObjectsForKey(const String& key) {
  auto count = as<NSNumber>(objectsRefCount()[key]);
  objectsRefCount()->setObjectForKey(box(int32_t(count ? count->intValue() + 1 : 1)), key);
}
void QVDPersistentDocument::releaseObjectsForKey(const String& key) {
  auto count = as<NSNumber>(objectsRefCount()[key]);
  if (!count) return assertionFailure(format("Try to release a non retained key '%@'", key)->utf8());
  if (count->intValue() > 1)
    objectsRefCount()->setObjectForKey(box(int32_t(count->intValue() - 1)), key);
  else
    drop(key);
}
void QVDPersistentDocument::drop(const String& key) {
  objectsRefCount()->removeObjectForKey(key);
  if (isPersistent(key)) saveObjectsForKey(key);
  bool saves = autoSave();
  setAutoSave(false);  // the archive keeps what the list is emptied of now
  removeAllObjectsForKey(key);
  setAutoSave(saves);
  objects()->removeObjectForKey(key);
  if (auto source = dataSourceForKey(key)) dropDeliveredPages(source);
  dataSources()->removeObjectForKey(key);
  NSLog("Removed Objects for key '%@'", key);
}

// ---- what fetches more

void QVDPersistentDocument::fetchRangeForKey(NSRange range, const String& key) {
  if (auto source = dataSourceForKey(key)) fetchNextItems(source, range.length);
}
void QVDPersistentDocument::setDataSourceForKey(const Ref<QWFeedSource>& source, const String& key) {
  if (auto former = dataSourceForKey(key)) {
    unregisterAsDocumentObserver(former);
    dropDeliveredPages(former);
    former->cancelFetch();
  }
  if (!source) return dataSources()->removeObjectForKey(key);
  dataSources()->setObjectForKey(source, key);
  registerAsDocumentObserver(source);
}
Ref<QWFeedSource> QVDPersistentDocument::dataSourceForKey(const String& key) {
  return as<QWFeedSource>(dataSources()[key]);
}

// ---- archives

bool QVDPersistentDocument::isPersistent(const String& key) const {
  return persistentKeys() && persistentKeys()->containsObject(key);
}
static String archivePath(const String& key) {
  return format("%@/%@.archive", NSSearchPathForDirectory(NSDocumentDirectory), key);
}

Ref<NSMutableArray> QVDPersistentDocument::loadObjectsForKey(const String& key) {
  auto path = archivePath(key);
  auto list = make<NSMutableArray>();
  if (NSFileManager::defaultManager()->fileExistsAtPath(path)) {
    if (auto saved = as<NSArray>(NSKeyedUnarchiver::unarchiveObjectWithFile(path))) {
      list->setArray(saved);
    } else {
      NSData::keepDamagedFile(path);
      assertionFailure(format("error when loading objects for key %@ in %@", key, path)->utf8());
    }
  }
  objects()->setObjectForKey(list, key);
  if (auto to = delegate()) to->documentDidLoadObjectsForKey(this, list, key);
  return list;
}

void QVDPersistentDocument::saveObjectsForKey(const String& key) {
  auto list = as<NSMutableArray>(objects()[key]);
  if (!list) return;
  auto path = archivePath(key);
  if (!NSKeyedArchiver::archiveRootObjectToFile(list, path))
    return NSLog("Unable to save objects for key %@ in %@", key, path);
  if (auto to = delegate()) to->documentDidSaveObjectsForKey(this, list, key);
}
void QVDPersistentDocument::save() {
  if (!persistentKeys()) return;
  for (auto& key : persistentKeys()->copied()) saveObjectsForKey(as<NSString>(key));
}
