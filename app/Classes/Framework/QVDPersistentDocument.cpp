/*
 * Keeps lists of objects by key in one observable dictionary, and archives those whose keys are
 * persistent. Callers' edits end in changeList, which loads the list if necessary, writes it
 * inside a change notification with the affected indexes, and then saves it if autoSave is on.
 * Clients retain and release a key; the last release saves, empties and drops the list together
 * with its feed source. A key whose archive can't be read for now stays in unreadKeys_: each
 * access tries again, and saving is refused so that the archive isn't overwritten.
 */
#include "app/Classes/Framework/QVDPersistentDocument.h"

#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "platform/Foundation/Archives/NSKeyedArchiver.h"
#include "platform/Foundation/Archives/NSKeyedUnarchiver.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QVDPersistentDocument)

Ref<QVDPersistentDocument> QVDPersistentDocument::sharedDocument() {
  // The class is looked up by name, so it must be part of the program and derive from this one.
  return as<QVDPersistentDocument>(sharedInstance(*Class::named("QVDDocument")));
}
void QVDPersistentDocument::init() {
  setCurrentPageForViews(make<NSMutableDictionary>());
  setObjects(make<NSMutableDictionary>());
  setObjectsRefCount(make<NSMutableDictionary>());
  setDataSources(make<NSMutableDictionary>());
}

// ---- lists

Ref<NSMutableArray> QVDPersistentDocument::mutableObjectsForKey(const String& key) {
  if (!NSThread::isMainThread()) assertionFailure("The document is used off the main thread");
  auto known = as<NSMutableArray>(objects()[key]);
  // A list with an unread archive isn't returned directly but goes through loading again, which
  // merges the archive once it can be read.
  if (known && !unreadKeys_.contains(key->utf8())) return known;
  // The first access to a persistent key reads its file at once, even if the caller only wants to
  // count or append.
  if (isPersistent(key)) return loadObjectsForKey(key);
  auto list = make<NSMutableArray>();
  objects()->setObjectForKey(list, key);
  return list;
}

void QVDPersistentDocument::addObjectsForKey(const Array& objects, const String& key) {
  // Nothing to add means that the list isn't even created or loaded.
  if (objects && objects->count()) addObjectsAtIndexForKey(objects, mutableObjectsForKey(key)->count(), key);
}
void QVDPersistentDocument::addObjectsAtIndexForKey(const Array& objects, uint64_t index, const String& key) {
  if (!objects || !objects->count()) return;
  // Three objects at index 2 occupy the indexes 2, 3 and 4. The index may be at most the current
  // count, or the array throws an exception.
  auto indexes = make<NSIndexSet>(NSRange{index, objects->count()});
  changeList(key, NSKeyValueChangeInsertion, indexes,
             [&](NSMutableArray& list) { list.insertObjectsAtIndexes(objects, indexes); });
}

void QVDPersistentDocument::removeObjectsForKey(const Array& objects, const String& key) {
  auto list = mutableObjectsForKey(key);
  // The indexes all refer to the list before the removal, so the objects go in one step with one
  // notification. Equal objects count once: removing a and a from a, b, a removes only index 0.
  auto indexes = make<NSMutableIndexSet>();
  for (auto& object : *objects)
    if (auto index = list->indexOfObject(object); index != NSNotFound)
      indexes->addIndex(index);
    else
      NSLog("invalid object when remove");
  if (!indexes->count()) return;
  removeAtIndexes(indexes, key);
}
void QVDPersistentDocument::removeAllObjectsForKey(const String& key) {
  removeAtIndexes(make<NSIndexSet>(NSRange{0, mutableObjectsForKey(key)->count()}), key);
}
void QVDPersistentDocument::removeAtIndexes(const IndexSet& indexes, const String& key) {
  changeList(key, NSKeyValueChangeRemoval, indexes,
             [&](NSMutableArray& list) { list.removeObjectsAtIndexes(indexes); });
}

void QVDPersistentDocument::changeList(const String& key, NSKeyValueChangeKind kind, const IndexSet& indexes,
                                       FunctionRef<void(NSMutableArray&)> write) {
  // Observers run during the change and may release the last reference to the document.
  KeepAlive alive(this);
  auto list = mutableObjectsForKey(key);
  objects()->change(key, [&] { write(*list); }, {kind, indexes});
  // Each edit of a persistent key writes the whole list, so many small edits are better made with
  // autoSave off and one save at the end.
  if (autoSave() && isPersistent(key)) saveObjectsForKey(key);
}

void QVDPersistentDocument::moveObjectToIndexForKey(const Object& object, uint64_t index, const String& key) {
  auto moved = arrayOf(object);
  QVDPersistentDocument::removeObjectsForKey(moved, key);
  // The index counts in the list without the object: in a, b, c, moving a to 2 gives b, c, a, and
  // any larger index does the same. Observers see a removal and an insertion, not a move. An
  // object that wasn't in the list is inserted all the same.
  QVDPersistentDocument::addObjectsAtIndexForKey(moved, std::min(index, objectsForKey(key)->count()), key);
}

// ---- observers

void QVDPersistentDocument::addObserverForKey(const Object& observer, const String& key) {
  objects()->addObserverForKeyPathOptionsContext(
      observer, key, NSKeyValueObservingOptionNew | NSKeyValueObservingOptionOld | NSKeyValueObservingOptionWholeKey);
}
void QVDPersistentDocument::removeObserverForKey(const Object& observer, const String& key) {
  try {
    objects()->removeObserverForKeyPath(observer, key);
  } catch (const NSException&) {  // the observer wasn't registered
  }
}

// ---- retaining lists

void QVDPersistentDocument::retainObjectsForKey(const String& key) {
  // Only the count changes here. The list is created or loaded when it is first used.
  auto count = as<NSNumber>(objectsRefCount()[key]);
  objectsRefCount()->setObjectForKey(box(int32_t(count ? count->intValue() + 1 : 1)), key);
}
void QVDPersistentDocument::releaseObjectsForKey(const String& key) {
  auto count = as<NSNumber>(objectsRefCount()[key]);
  if (!count) return assertionFailure(format("Try to release a non retained key '%@'", key)->utf8());
  // A count of 0 is never stored: after two retains, the first release leaves 1, and the second
  // removes the entry and the list. A missing entry therefore means that the key isn't retained.
  if (count->intValue() > 1) return objectsRefCount()->setObjectForKey(box(int32_t(count->intValue() - 1)), key);
  objectsRefCount()->removeObjectForKey(key);
  removeList(key);
}
void QVDPersistentDocument::removeList(const String& key) {
  // Must happen while the list is still full, since it is emptied below.
  if (isPersistent(key)) saveObjectsForKey(key);
  bool saves = autoSave();
  setAutoSave(false);  // the archive must keep the objects that are removed here
  // Observers are told about the removal before the list itself disappears from the dictionary.
  removeAllObjectsForKey(key);
  setAutoSave(saves);
  objects()->removeObjectForKey(key);
  unreadKeys_.erase(key->utf8());
  if (auto source = dataSourceForKey(key)) dropDeliveredPages(*source);
  change("dataSources", [&] { dataSources()->removeObjectForKey(key); });
  NSLog("Removed Objects for key '%@'", key);
}

// ---- feed sources

void QVDPersistentDocument::fetchRangeForKey(NSRange range, const String& key) {
  // Only the length is passed on to the source. The location of the range has no effect.
  if (auto source = dataSourceForKey(key))
    fetchNextItems(source, range.length);
  else
    NSLog("There is no feed source for key '%@'", key);
}
void QVDPersistentDocument::setDataSourceForKey(const Ref<QWFeedSource>& source, const String& key) {
  // The old source is detached, and loses its pages and its running fetch, before the new one
  // takes the key. This also happens if the same source is set again. A null source just leaves
  // the key without one.
  if (auto previous = dataSourceForKey(key)) {
    unregisterAsDocumentObserver(previous);
    dropDeliveredPages(*previous);
    previous->cancelFetch();
  }
  change("dataSources", [&] {
    if (!source) return dataSources()->removeObjectForKey(key);
    dataSources()->setObjectForKey(source, key);
    registerAsDocumentObserver(source);
  });
}
Ref<QWFeedSource> QVDPersistentDocument::dataSourceForKey(const String& key) {
  return as<QWFeedSource>(dataSources()[key]);
}

// ---- archives

bool QVDPersistentDocument::isPersistent(const String& key) const {
  return persistentKeys() && persistentKeys()->containsObject(key);
}
static String archivePath(const String& key) {
  // The key becomes the file name, so it must not contain characters with a meaning in paths, such
  // as a slash.
  return format("%@/%@.archive", NSSearchPathForDirectory(NSDocumentDirectory), key);
}

// Returns null if a system error prevents reading the archive for now. A damaged archive is set aside and counts as
// empty.
static Array archivedObjects(const String& key) {
  auto path = archivePath(key);
  // A missing file is an empty list and not a failure; otherwise a new key could never be saved.
  if (!NSFileManager::defaultManager()->fileExistsAtPath(path)) return make<NSArray>();
  Ref<NSError> error;
  if (auto saved = as<NSArray>(NSKeyedUnarchiver::unarchiveObjectWithFile(path, &error))) return saved;
  assertionFailure(format("error when loading objects for key %@ in %@", key, path)->utf8());
  if (error && error->isSystemError()) return {};
  NSData::markFileAsDamaged(path);
  return make<NSArray>();
}

Ref<NSMutableArray> QVDPersistentDocument::loadObjectsForKey(const String& key) {
  auto saved = archivedObjects(key);
  // Null marks the key as unread, which blocks saving and makes the next access try again. A
  // successful read lifts both.
  saved ? unreadKeys_.erase(key->utf8()) : unreadKeys_.insert(key->utf8()).second;
  auto list = as<NSMutableArray>(objects()[key]);
  // A list that exists already comes from an earlier failed read. It is kept, because it may hold
  // objects added since then.
  if (!list) {
    list = make<NSMutableArray>();
    if (saved) list->setArray(saved);
    objects()->setObjectForKey(list, key);
  } else if (saved) {
    insertArchivedObjects(list, saved, key);
  }
  // The list is stored and marked as read by now, so the delegate can use the key without starting
  // another load.
  if (auto to = delegate(); to && saved) to->documentDidLoadObjectsForKey(this, list, key);
  return list;
}
// Inserts archived objects before those that were added while the archive could not be read.
void QVDPersistentDocument::insertArchivedObjects(const Ref<NSMutableArray>& list, const Array& saved,
                                                  const String& key) {
  // With a, b in the archive and b, c added meanwhile, only a is missing, and the list becomes a,
  // b, c.
  auto missing = make<NSMutableArray>();
  for (auto& object : *saved)
    if (!list->containsObject(object)) missing->addObject(object);
  auto indexes = make<NSIndexSet>(NSRange{0, missing->count()});
  // This doesn't go through changeList, so merging alone saves nothing. The next save writes the
  // merged list.
  objects()->change(key, [&] { list->insertObjectsAtIndexes(missing, indexes); }, {NSKeyValueChangeInsertion, indexes});
}

void QVDPersistentDocument::saveObjectsForKey(const String& key) {
  // A list that was never loaded has no changes to write, and its archive stays as it is.
  if (!objects()[key]) return;
  // For an unread key this tries the archive once more. If that succeeds, the key is no longer
  // unread in the check below, and the merged list is saved.
  auto list = mutableObjectsForKey(key);
  auto path = archivePath(key);
  bool isSaved = !unreadKeys_.contains(key->utf8()) && NSKeyedArchiver::archiveRootObjectToFile(list, path);
  if (!isSaved) NSLog("Unable to save objects for key %@ in %@", key, path);
  if (auto to = delegate())
    isSaved ? to->documentDidSaveObjectsForKey(this, list, key) : to->documentCouldNotSaveObjectsForKey(this, key);
}
void QVDPersistentDocument::save() {
  if (!persistentKeys()) return;
  // Works on a copy, because the delegate is called for each key and might change the set of
  // persistent keys.
  for (auto& key : persistentKeys()->copied()) saveObjectsForKey(as<NSString>(key));
}

// ---- pages

int32_t QVDPersistentDocument::currentPageForKey(const String& key) const {
  auto page = as<NSNumber>(currentPageForViews()[key]);
  // -1 means that no page is stored, as 0 is a valid page.
  return page ? page->intValue() : -1;
}
void QVDPersistentDocument::setCurrentPageForKey(int64_t page, const String& key) {
  currentPageForViews()->setObjectForKey(box(page), key);
}
void QVDPersistentDocument::removePageForKey(const String& key) { currentPageForViews()->removeObjectForKey(key); }
