/*
 * Checks a document that keeps named lists, loads and saves the persistent ones, and is filled
 * page by page by feed sources. ListReader turns notifications and delegate calls into one text,
 * so a test can compare what was reported and in which order. A document from another call of
 * open() knows only what has been saved, which is how the tests read an archive back. Items given
 * to a source wait until the clock is stepped; then they enter the list and the source's
 * currentIndex moves on, unless the list or the source has changed in the meantime.
 */
#include <gtest/gtest.h>

#include <thread>

#include "app/Classes/Framework/QVDPersistentDocument.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Records/QVDChannel.h"
#include "platform/Foundation/Archives/NSKeyedArchiver.h"
#include "tests/Folder.h"
#include "tests/Log.h"
#include "tests/SteppedClock.h"

namespace {

// An observer and delegate that records the changes of a list.
class ListReader : public NSObject, public QVDPersistentDocumentDelegate {
  OBJECT(ListReader, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key key, const Object&, const NSKeyValueChange& change,
                                                   const void*) override {
    // Writes key, kind, indexes, removed and added objects. Kind 2 is an insertion and 3 a
    // removal, so "new 3 {0} -(a) +(null);" says that a was removed from index 0 of the list
    // "new".
    changes +=
        format("%s %d %@ -%@ +%@;", key, change.kind(), change.indexes(), change.oldValue(), change.newValue())->utf8();
  }
  void documentDidLoadObjectsForKey(const Ref<QVDPersistentDocument>&, const Array& objects,
                                    const String& key) override {
    changes += format("loaded %@ %ld;", key, objects->count())->utf8();
  }
  void documentDidSaveObjectsForKey(const Ref<QVDPersistentDocument>&, const Array& objects,
                                    const String& key) override {
    changes += format("saved %@ %ld;", key, objects->count())->utf8();
  }
  // Also empties the record, so each expectation covers what has happened since the last call.
  std::string takeChanges() { return std::exchange(changes, {}); }
  std::string changes;
};
IMPLEMENT(ListReader)

class ListShortener : public NSObject {  // limits the length of a list by removing an element
  OBJECT(ListShortener, NSObject)
  void init(const Ref<QVDPersistentDocument>& owner) { document = owner.get(); }
  void observeValueForKeyPathOfObjectChangeContext(Key key, const Object&, const NSKeyValueChange&,
                                                   const void*) override {
    // Changes the list from within a notification about it. The removal notifies this observer
    // again, but then one element is left and the chain ends.
    if (document->objectsForKey(std::string(key))->count() > 1)
      document->removeObjectsForKey(arrayOf("a"), std::string(key));
  }
  // A plain pointer that doesn't keep the document alive, so the document has to exist for as long
  // as this observer is notified.
  QVDPersistentDocument* document = nullptr;
};
IMPLEMENT(ListShortener)

struct PersistentDocument : testing::Test {
  Ref<QVDPersistentDocument> open(const String& persistent = "kept") {
    auto document = make<QVDPersistentDocument>();
    document->setPersistentKeys(make<NSMutableArray>());
    document->persistentKeys()->addObject(persistent);
    // Set before any list is used, because the first use of a persistent list loads it and reports
    // that.
    document->setDelegate(reader);
    return document;
  }
  String archive() {
    return NSSearchPathForDirectory(NSDocumentDirectory)->stringByAppendingPathComponent("kept.archive");
  }

  // Declared first, so it is there before the other members and goes after them.
  Home home;
  SteppedClock clock;
  Log log;
  Ref<ListReader> reader = make<ListReader>();
};

TEST_F(PersistentDocument, ReportsEachChangeOnceAndExactly) {
  auto document = open();
  auto key = String("../a.b");  // the catalogue may choose any name for its lists
  // Key-value observing would split a key path at its dots, so the observer is registered for the
  // key as a whole.
  document->addObserverForKey(reader, key);
  document->addObjectsForKey(arrayOf("a", "b", "a"), key);
  // An empty addition isn't reported: the text expected below has no entry for it.
  document->addObjectsForKey(arrayOf(), key);
  document->addObjectsAtIndexForKey(arrayOf("c"), 1, key);
  EXPECT_EQ(reader->takeChanges(), "../a.b 2 {0-2} -(null) +(a, b, a);../a.b 2 {1} -(null) +(c);");
  // The list is a, c, b, a here. The indexes 0 and 2 are those before the removal, the second a
  // stays, and x is merely logged.
  document->removeObjectsForKey(arrayOf("a", "x", "b"), key);  // of equal objects, only the first is removed
  EXPECT_EQ(reader->takeChanges(), "../a.b 3 {0, 2} -(a, b) +(null);");
  EXPECT_TRUE(log.has("invalid object when remove"));
  document->removeObjectsForKey(arrayOf("x"), key);
  EXPECT_EQ(reader->takeChanges(), "");
  document->removeAllObjectsForKey(key);
  // Emptying an empty list is still reported, with no indexes, unlike the removal of an unknown
  // object above.
  document->removeAllObjectsForKey(key);
  EXPECT_EQ(reader->takeChanges(), "../a.b 3 {0-1} -(c, a) +(null);../a.b 3 {} -() +(null);");
  document->removeObserverForKey(reader, key);
  document->addObjectsForKey(arrayOf("d"), key);
  EXPECT_EQ(reader->takeChanges(), "");
}

TEST_F(PersistentDocument, NotifiesEachObserverOfChangesInOrder) {
  auto document = open();
  // Observes before the reader does, so it removes "a" while the reader hasn't yet heard of the
  // insertion. The reader must still get the insertion first, or its indexes wouldn't fit the list
  // it knows.
  auto trimmer = make<ListShortener>(document);
  document->removeObserverForKey(reader, "new");  // the reader never observed this list
  document->addObserverForKey(trimmer, "new");
  document->addObserverForKey(reader, "new");
  document->addObjectsForKey(arrayOf("a", "b"), "new");
  EXPECT_EQ(reader->takeChanges(), "new 2 {0-1} -(null) +(a, b);new 3 {0} -(a) +(null);");
}

TEST_F(PersistentDocument, KeepsListsUntilTheLastRelease) {
  auto document = open();
  document->addObserverForKey(reader, "kept");
  document->save();  // nothing has been loaded yet
  // The first use loads the list, which is reported as empty, before the object is inserted.
  // Observing and saving alone didn't load it.
  document->addObjectsForKey(arrayOf("a"), "kept");
  EXPECT_EQ(reader->takeChanges(), "loaded kept 0;kept 2 {0} -(null) +(a);");
  EXPECT_FALSE(NSFileManager::defaultManager()->fileExistsAtPath(archive()));
  document->setAutoSave(true);
  document->retainObjectsForKey("kept");
  document->retainObjectsForKey("kept");
  // One of two holds is left, so nothing is saved or emptied yet.
  document->releaseObjectsForKey("kept");
  EXPECT_EQ(reader->takeChanges(), "");
  document->releaseObjectsForKey("kept");  // the list is saved before it is emptied, but not again afterwards
  EXPECT_EQ(reader->takeChanges(), "saved kept 1;kept 3 {0} -(a) +(null);");
  // The list was emptied in memory only. This use reads it back from the archive, and the load is
  // reported with the next changes.
  EXPECT_EQ(document->objectsForKey("kept")->count(), 1u);
  document->addObjectsForKey(arrayOf("b"), "kept");
  EXPECT_EQ(reader->takeChanges(), "loaded kept 1;kept 2 {1} -(null) +(b);saved kept 2;");
  // The earlier releases have used up both holds, so this one has no counterpart and is logged.
  document->releaseObjectsForKey("kept");
  EXPECT_TRUE(log.has("Try to release a non retained key 'kept'"));
}

TEST_F(PersistentDocument, ReadsSavedListsAndKeepsDamagedFiles) {
  auto document = open();
  auto channel = make<QVDChannel>(dictionaryOf({{"slug", "drama"}, {"thumbnail", "https://example.org/a.png"}}));
  document->addObjectsForKey(arrayOf(channel), "kept");
  document->save();
  // Read by another document, so the channel and its values come from the archive and not from
  // memory.
  auto read = as<QVDChannel>(open()->objectsForKey("kept")->firstObject());
  EXPECT_TRUE(read && equal(read->slug(), "drama") && equal(read->thumbnail(), channel->thumbnail()));

  auto files = NSFileManager::defaultManager();
  auto damaged = archive()->stringByAppendingString(".damaged");
  auto noList = NSKeyedArchiver::archivedDataWithRootObject("a");
  // Two kinds of damage: text that breaks off in the middle, and a complete archive whose root is
  // a string and not a list.
  for (auto& content : {make<NSData>("{\"root\": [0], \"objects\": [{\"cla"), noList}) {
    // Takes away the file that the round before has set aside, so each kind of damage has to
    // produce its own.
    files->removeItemAtPath(damaged);
    content->writeToFileAtomically(archive());
    auto next = open();
    EXPECT_EQ(next->objectsForKey("kept")->count(), 0u);
    EXPECT_TRUE(log.has("error when loading objects for key kept in "));
    // Saving the list must not destroy the content that couldn't be read. It is kept under another
    // name, and the new archive can be opened again.
    next->save();
    EXPECT_EQ(open()->objectsForKey("kept")->count(), 0u);
    EXPECT_TRUE(files->fileExistsAtPath(damaged)) << content->string();
  }
}

TEST_F(PersistentDocument, ReadsAnArchiveLaterIfItCanNotBeOpenedNow) {
  auto formerDocument = open();
  formerDocument->addObjectsForKey(arrayOf("a", "b"), "kept");
  formerDocument->save();
  auto document = open();
  document->addObserverForKey(reader, "kept");
  // The former document reported its load and save to the same reader; those entries are dropped
  // here.
  reader->takeChanges();
  {
    NoFreeHandles none;
    // The objects are accepted although the archive can't be read. Nothing is reported as saved,
    // since writing b and c now would lose the a that is on the disk.
    document->addObjectsForKey(arrayOf("b", "c"), "kept");
    document->save();
    EXPECT_EQ(reader->takeChanges(), "kept 2 {0-1} -(null) +(b, c);");
  }
  // Now the archive with a, b can be read and is joined with b, c. Only a is missing, so it is
  // inserted at index 0, and b isn't doubled.
  document->save();
  EXPECT_EQ(reader->takeChanges(), "kept 2 {0} -(null) +(a);loaded kept 3;saved kept 3;");
  EXPECT_TRUE(equal(open()->objectsForKey("kept"), arrayOf("a", "b", "c")));
}

TEST_F(PersistentDocument, LogsThatItCouldNotSave) {
  // The key becomes part of the path, and its folders don't exist, so the archive can't be
  // written.
  auto document = open("no/such/folder");
  document->addObjectsForKey(arrayOf("a"), "no/such/folder");
  reader->takeChanges();
  document->save();
  EXPECT_EQ(reader->takeChanges(), "");
  EXPECT_TRUE(log.has("Unable to save objects for key no/such/folder in "));
}

TEST_F(PersistentDocument, WarnsAboutUseOffTheMainThread) {
  auto document = open();
  auto source = feedSourceWithDocumentForKey(document, "films");
  // Waits for the thread to end, so the log is complete when it is checked and the document isn't
  // used by two threads at once.
  auto runOnAnotherThread = [](auto use) { std::thread(use).join(); };
  // The same call on the main thread must log nothing, or the warnings below would prove little.
  document->objectsForKey("films");
  EXPECT_TRUE(log.lines.empty());
  runOnAnotherThread([&] { document->objectsForKey("films"); });
  EXPECT_TRUE(log.has("The document is used off the main thread"));
  runOnAnotherThread([&] { source->fetchRange({0, 3}); });
  EXPECT_TRUE(log.has("A feed source must fetch on the main thread"));
  runOnAnotherThread([&] { source->addItems(arrayOf("a")); });
  EXPECT_TRUE(log.has("Items must be added to a feed source on the main thread"));
}

TEST_F(PersistentDocument, AddsPagesInTheNextPassOfTheRunLoop) {
  auto document = open();
  document->addObjectsForKey(arrayOf("a", "b"), "films");
  auto source = feedSourceWithDocumentForKey(document, "films");
  document->setDataSourceForKey(source, "films");
  EXPECT_EQ(currentIndex(*source), 2);
  // The requested start of 40 is replaced by the source's own index, 2, because a page from 40 on
  // would leave a gap in the list.
  document->fetchRangeForKey({40, 3}, "films");
  EXPECT_EQ(source->range(), (NSRange{2, 3}));
  source->addItems(arrayOf("c", "d", "e"));
  // The fetch is over but the page isn't in the list yet. This state in between is what
  // awaitsItems() tells and isFetching() doesn't.
  EXPECT_TRUE(source->hasMore() && !source->isFetching() && awaitsItems(*source));
  EXPECT_EQ(items(source)->count(), 2u);
  EXPECT_FALSE(fetchNextItems(source, 3)) << "the same page would be fetched again";
  clock.step();
  // Two objects and a page of three make 5, which is also where the next fetch begins.
  EXPECT_EQ(source->valueForKey("currentIndex")->description()->utf8(), "5");
  EXPECT_TRUE(fetchNextItems(source, 3));
  EXPECT_EQ(source->range().location, 5u);
  source->addItems(arrayOf());
  EXPECT_FALSE(awaitsItems(*source)) << "an empty page adds nothing to the list";
}

// Observes a source like a screen that shows whether films are loading.
class SourceReader : public NSObject {
  OBJECT(SourceReader, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object& object, const NSKeyValueChange&,
                                                   const void*) override {
    auto source = as<QWFeedSource>(object);
    // The object may also be a document, as in the test of "dataSources". Then nothing counts as
    // awaited and only the number of notifications matters. The flag keeps the state at the last
    // notification, so it stays wrong if no notification follows a change.
    isAwaitingItems = source && awaitsItems(*source);
    ++notifications;
  }
  bool isAwaitingItems = false;
  int notifications = 0;
};
IMPLEMENT(SourceReader)

TEST_F(PersistentDocument, NotifiesObserversWhenNoPageIsAwaitedAnyMore) {
  auto document = open();
  auto source = feedSourceWithDocumentForKey(document, "films");
  document->setDataSourceForKey(source, "films");
  auto reader = make<SourceReader>();
  // A page is still awaited after its fetch has ended, so observing isFetching alone wouldn't tell
  // when it is in the list.
  for (auto key : {"isFetching", "currentIndex"}) source->addObserverForKeyPathOptionsContext(reader, key, 0);
  // Fetches a page and answers at once, but leaves the clock alone, so the page is still waiting
  // afterwards.
  auto deliver = [&] {
    fetchNextItems(source, 1);
    source->addItems(arrayOf("a"));
    EXPECT_TRUE(reader->isAwaitingItems) << "it isn't in the list yet";
  };
  deliver();
  clock.step();
  EXPECT_FALSE(reader->isAwaitingItems);
  deliver();
  document->removeAllObjectsForKey("films");  // the delivered page doesn't fit the emptied list, so it is dropped
  clock.step();
  EXPECT_FALSE(reader->isAwaitingItems);
  deliver();
  // Ends the wait at once, without a clock step. The step below shows that the dropped page
  // doesn't turn up later either.
  beginListAnew(*document, "films");
  EXPECT_FALSE(reader->isAwaitingItems);
  clock.step();
  EXPECT_EQ(document->objectsForKey("films")->count(), 0u);
}

TEST_F(PersistentDocument, NotifiesObserversWhenAListGetsAnotherSource) {
  auto document = open();
  auto reader = make<SourceReader>();
  document->addObserverForKeyPathOptionsContext(reader, "dataSources", 0);
  document->setDataSourceForKey(feedSourceWithDocumentForKey(document, "a.b"), "a.b");
  EXPECT_EQ(reader->notifications, 1);
  document->retainObjectsForKey("a.b");
  // The last release also takes the source away from the list, which is the second change that
  // observers hear of.
  document->releaseObjectsForKey("a.b");
  EXPECT_EQ(reader->notifications, 2);
}

TEST_F(PersistentDocument, DropsThePagesOfSourcesThatAreResetOrReplaced) {
  auto document = open();
  auto first = feedSourceWithDocumentForKey(document, "films");
  document->setDataSourceForKey(first, "films");
  first->addItems(arrayOf("old"));
  EXPECT_TRUE(awaitsItems(*first));
  // Drops the page that was delivered but not yet added, so "old" never reaches the list.
  first->reset();
  EXPECT_FALSE(awaitsItems(*first));
  first->addItems(arrayOf("replaced"));
  // When it is replaced, the first source has both a page that waits and a fetch that is running.
  // Neither may reach the list of the second source.
  first->fetchRange({1, 1});
  auto second = feedSourceWithDocumentForKey(document, "films");
  document->setDataSourceForKey(second, "films");
  EXPECT_FALSE(first->isFetching()) << "its page would be added to the other source's list";
  second->addItems(arrayOf("new"));
  clock.step();
  EXPECT_EQ(document->objectsForKey("films")->description()->utf8(), "(new)");
  // A dropped page doesn't move the index: the first source stays at 0, while the second has added
  // one object.
  EXPECT_EQ(currentIndex(*first), 0);
  EXPECT_EQ(currentIndex(*second), 1);
  document->retainObjectsForKey("films");
  second->addItems(arrayOf("late"));
  // The last release empties the list before the waiting page gets its turn, so that page must not
  // fill it again.
  document->releaseObjectsForKey("films");
  clock.step();
  EXPECT_EQ(document->objectsForKey("films")->count(), 0u);
}

TEST_F(PersistentDocument, LeavesNoGapWhereAListWasEmptied) {
  auto document = open();
  document->addObjectsForKey(arrayOf("a", "b"), "films");
  auto source = feedSourceWithDocumentForKey(document, "films");
  // Asks for the page from index 2 on. When it arrives the list is empty, and c at its start would
  // take the place of the objects 0 and 1, so the page is dropped.
  fetchNextItems(source, 2);
  document->removeAllObjectsForKey("films");
  source->addItems(arrayOf("c"));
  clock.step();
  EXPECT_EQ(document->objectsForKey("films")->count(), 0u);
  // The source must not wait for the dropped page for ever; it can fetch again.
  EXPECT_TRUE(fetchNextItems(source, 2));
}

TEST_F(PersistentDocument, IsOptionalForASource) {
  auto source = make<QWFeedSource>();
  EXPECT_TRUE(fetchNextItems(source, 5));
  EXPECT_EQ(source->range(), (NSRange{0, 5}));
  // Without a document there is no list to take the items, so the source logs this and reports
  // that it has no more, which ends further fetching.
  source->addItems(arrayOf("a"));
  EXPECT_FALSE(source->hasMore());
  EXPECT_FALSE(items(source));
  EXPECT_TRUE(log.has("Model is not assigned"));
}

}  // namespace
