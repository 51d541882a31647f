/*
 * Checks collections, the feed sources that fill them page by page, and the filtered and aggregate
 * collections that follow others. An edit passes from a collection to its observers, its delegate
 * and its blocks; CollectionRecorder writes all of these into one text, so the tests can compare
 * their order. Meddler runs a block inside a notification, to edit, reassign or release the very
 * objects that are sending it. Two tests repeat random edits and compare the result with a list
 * that is kept or computed separately.
 */
#include <gtest/gtest.h>

#include <random>
#include <thread>

#include "framework/Classes/Foundation/Public/Document/Collection/QWAggregateCollection.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWFilteredCollection.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/RunLoops/NSThread.h"
#include "platform/Foundation/Text/NSPredicate.h"
#include "tests/Log.h"

namespace {

// Records everything that a collection reports.
class CollectionRecorder : public NSObject, public QWCollectionDelegate {
  OBJECT(CollectionRecorder, NSObject)
  void recordFrom(const Ref<QWCollection>& c) {
    collection = c;
    c->addObserver(this);
    c->setDelegate(this);
    // The blocks hold a bare `this`, so the recorder must live as long as the collection can still
    // report to it.
    c->setAddObjectsBlock([this](auto& objects, auto& indexes) { record("added %@ %@", objects, indexes); });
    c->setRemoveObjectsBlock([this](auto& objects, auto& indexes) { record("removed %@ %@", objects, indexes); });
    c->setReplaceObjectBlock(
        [this](auto& current, auto& old, int64_t index) { record("%@ for %@ at %ld", current, old, index); });
    c->setClearBlock([this] { record("cleared"); });
    c->setStartFetchingBlock([this](NSRange range) { record("start %@", make<NSIndexSet>(range)); });
    c->setEndFetchingBlock([this](auto& objects, auto& indexes) { record("end %@ %@", objects, indexes); });
  }
  void observeValueForKeyPathOfObjectChangeContext(Key path, const Object&, const NSKeyValueChange& c,
                                                   const void*) override {
    record("%s %d -%@ +%@ %@", path, c.kind(), c.oldValue(), c.newValue(), c.indexes());
  }
  void documentCollectionDidChange(const Ref<QWCollection>& c) override { record("count %ld", c->count()); }
  void documentCollectionDidFetchItemsAtRange(const Ref<QWCollection>& c, const Array&, NSRange range) override {
    // The suffix shows whether the collection still counts as fetching while the delegate is told
    // about the page.
    record("fetched %ld at %ld%s", range.length, range.location, c->isFetching() ? ", fetching" : "");
  }
  void documentCollectionFetchDidFailWithError(const Ref<QWCollection>&, const Ref<NSError>&) override {
    record("failed");
  }

  template <class... A>
  void record(Key pattern, const A&... arguments) {
    reports += format(pattern, arguments...)->utf8() + "\n";
  }
  // Empties the text as well, so each expectation sees only what was reported since the previous
  // one.
  std::string takeReports() { return std::exchange(reports, {}); }
  Weak<QWCollection> collection;
  std::string reports;
};
IMPLEMENT(CollectionRecorder)

class FilmRack : public NSObject {
  // The films are a list for a proxy collection to show. The title is a property that such a
  // collection has to refuse.
  OBJECT(FilmRack, NSObject)
  PROPERTY(Array, films, setFilms)
  PROPERTY(String, title, setTitle)
};
IMPLEMENT(FilmRack)

// An observer that runs a block when it is notified of the first change.
class Meddler : public NSObject {
  OBJECT(Meddler, NSObject)
  void init(std::function<void()> meddle) { once = std::move(meddle); }
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    // The block is taken out before it runs. A notification that it causes itself then finds
    // nothing to run, and the block stays alive even if it releases this observer.
    if (auto meddle = std::exchange(once, nullptr)) meddle();
  }
  std::function<void()> once;
};
IMPLEMENT(Meddler)

IndexSet indexes(std::initializer_list<uint64_t> all) { return make<NSIndexSet>(all); }

TEST(Collection, ReportsEveryChangeInOrder) {
  auto films = make<QWArrayCollection>();
  auto recorder = make<CollectionRecorder>();
  recorder->recordFrom(films);

  // Adding nothing and emptying an empty list are no changes, so nobody is notified.
  films->addObjectsFromArray(make<NSArray>());
  films->removeAllObjects();
  EXPECT_EQ(recorder->takeReports(), "");
  // In the reports, 2 is the kind of an insertion and 3 that of a removal. The observer is told
  // first, then the delegate with the new count, then the block.
  films->addObject("a");
  EXPECT_EQ(recorder->takeReports(), "collectionObjects 2 -(null) +(a) {0}\ncount 1\nadded (a) {0}\n");
  // The indexes are those in the finished list: (a) becomes (b, a, c).
  films->insertObjectsAtIndexes(arrayOf("b", "c"), indexes({0, 2}));
  EXPECT_EQ(recorder->takeReports(), "collectionObjects 2 -(null) +(b, c) {0, 2}\ncount 3\nadded (b, c) {0, 2}\n");
  films->removeObject("a");  // an equal string, but another object
  EXPECT_EQ(films->indexOfObject("a"), 1);
  films->removeObject(films->objectAtIndex(1));
  EXPECT_EQ(recorder->takeReports(), "collectionObjects 3 -(a) +(null) {1}\ncount 2\nremoved (a) {1}\n");
  // Unlike an empty addition, a removal with no indexes still reaches the delegate and the block.
  films->removeObjectsAtIndexes(make<NSIndexSet>());
  EXPECT_TRUE(recorder->takeReports().ends_with("count 2\nremoved () {}\n"));
  // A replacement is reported to the delegate and the block, but the observer of the list hears
  // nothing.
  films->replaceObjectAtIndexByObject(1, "d");
  EXPECT_EQ(recorder->takeReports(), "count 2\nd for c at 1\n");
  films->removeAllObjects();
  EXPECT_EQ(recorder->takeReports(), "collectionObjects 3 -(b, d) +(null) {0-1}\ncount 0\ncleared\n");
  // This observer edits another collection in the middle of the notification, which must not
  // disturb the reports of the first one.
  auto other = make<QWArrayCollection>();
  auto meddler = make<Meddler>([&] { other->addObjectsFromArray(arrayOf("x")); });
  films->addObserver(meddler);
  films->addObject("e");
  EXPECT_EQ(recorder->takeReports(), "collectionObjects 2 -(null) +(e) {0}\ncount 1\nadded (e) {0}\n");
  // setObjects changes the list silently, in contrast to the other edits.
  films->setObjects(arrayOf("x", "y"));
  EXPECT_EQ(recorder->takeReports(), "");
  EXPECT_EQ(films->count(), 2);
  EXPECT_THROW(films->objectAtIndex(2), NSException);
  films->removeObserver(recorder);
  EXPECT_THROW(films->removeObserver(recorder), NSException);
}

TEST(Collection, CanShowTheListOfAnotherObject) {
  auto rack = make<FilmRack>();
  auto films = make<QWArrayProxyCollection>(make<QWProperty>(rack, "films"));
  auto recorder = make<CollectionRecorder>();
  recorder->recordFrom(films);
  films->addObjectsFromArray(arrayOf("a", "b"));
  EXPECT_EQ(recorder->takeReports(), "films 2 -(null) +(a, b) {0-1}\ncount 2\nadded (a, b) {0-1}\n");
  // The owner replaces its list without the collection. Observers get one change of kind 1 with
  // the old and new list and without indexes; delegate and blocks aren't told.
  rack->setFilms(arrayOf("c"));
  EXPECT_EQ(films->count(), 1);
  EXPECT_EQ(recorder->takeReports(), "films 1 -(a, b) +(c) (null)\n");
  films->removeAllObjects();
  EXPECT_EQ(rack->films()->count(), 0u);

  Log log;
  make<QWArrayProxyCollection>(make<QWProperty>(rack, "title"));
  EXPECT_TRUE(log.has("invalid property"));
  // The key of this entry is a number and can't serve as a key path, so observing it is only
  // logged.
  auto entry = QWProperty::propertyWithDictionaryKey(dictionaryOf({{box(7), arrayOf("a")}}), box(7));
  make<QWArrayProxyCollection>(entry)->addObserver(recorder);
  EXPECT_TRUE(log.has("could not observe non string keypath for array property : "));
}

TEST(Collection, IsEmptyWhenTheOwnerOfItsListIsDestroyed) {
  auto rack = make<FilmRack>();
  auto recorder = make<CollectionRecorder>();
  // The weak property doesn't keep the rack alive. It is destroyed below while the collection
  // still observes it.
  auto lost = make<QWArrayProxyCollection>(QWProperty::weakPropertyWithObjectKeyPath(rack, "films"));
  lost->addObserver(recorder);
  rack = nullptr;
  // A collection that lost its list and one that never had a property behave alike: additions
  // vanish, and observers can still be added and removed.
  for (auto& films : {lost, make<QWArrayProxyCollection>()}) {
    films->addObject("a");
    EXPECT_EQ(films->count(), 0);
    films->addObserver(recorder);
    films->removeObserver(recorder);
  }
}

TEST(Collection, RequiresASubclassThatStoresObjects) {
  Log log;
  make<QWCollection>()->addObject("a");
  EXPECT_TRUE(log.has("Abstract Implementation"));
}

TEST(Collection, CanReplaceABlockThatIsRunning) {
  auto films = make<QWArrayCollection>();
  std::string calls;
  // The length forces the text onto the heap. The block removes itself and then reads its captured
  // copy, which would be freed memory if the running block were destroyed with its replacement.
  auto word = std::string("a text that is too long to be kept in place;");
  films->setAddObjectsBlock([&, word](auto&, auto&) {
    films->setAddObjectsBlock(nullptr);
    calls += word;
  });
  films->addObject("a");
  films->addObject("b");
  EXPECT_EQ(calls, word);
}
TEST(Collection, SurvivesTheLossOfItsOwnerDuringAChange) {
  for (auto edit : {+[](QWCollection& c) { c.addObject("b"); }, +[](QWCollection& c) { c.removeObjectAtIndex(0); },
                    +[](QWCollection& c) { c.removeAllObjects(); }}) {
    auto films = make<QWArrayCollection>(arrayOf("a"));
    // The test holds the collection only through films, and the observer clears that in the middle
    // of the edit. The edit must keep the collection alive until it has finished.
    auto owner = make<Meddler>([&] { films = nullptr; });
    films->addObserver(owner);
    edit(*films);
    EXPECT_FALSE(films);
  }
}
// Observers and blocks each maintain a copy of the list with the notifications that they receive, while others edit the
// collection.
TEST(Collection, ReportsChangesCorrectlyWhileObserversEditIt) {
  // The fixed seed gives the same edits in each run, so a failing round can be repeated.
  std::mt19937 random(1);
  auto randomBelow = [&](int64_t below) { return int64_t(random() % uint64_t(below)); };
  for (int round = 0; round < 300; ++round) {
    auto films = make<QWArrayCollection>();
    int edits = 0;
    auto edit = [&] {
      auto count = films->count(), position = randomBelow(count + 1);
      Object film = box(++edits);
      // At the end of the list only an insertion is possible, since there is no object to remove
      // or replace. Elsewhere half of the edits insert, and a ninth of the rest empty the list.
      if (position == count || randomBelow(2))
        return films->insertObjectsAtIndexes(arrayOf(film), indexes({uint64_t(position)}));
      if (!randomBelow(9)) return films->removeAllObjects();
      randomBelow(2) ? films->removeObjectAtIndex(position) : films->replaceObjectAtIndexByObject(position, film);
    };
    auto meddle = [&] {
      // Each edit raises the counter, so a chain of nested edits ends at the latest when it
      // reaches a multiple of ten.
      if (edits % 10 && !randomBelow(3)) edit();
    };
    auto list = make<NSMutableArray>();
    films->setAddObjectsBlock([&](auto& added, auto& at) { list->insertObjectsAtIndexes(added, at), meddle(); });
    films->setRemoveObjectsBlock([&](auto&, auto& at) { list->removeObjectsAtIndexes(at), meddle(); });
    films->setReplaceObjectBlock([&](auto& current, auto& former, int64_t at) {
      // The copy must still hold the former object at this position. Reports that arrive out of
      // order fail here.
      EXPECT_EQ(list[size_t(at)], former);
      list->replaceObjectAtIndexWithObject(size_t(at), current);
      meddle();
    });
    films->setClearBlock([&] { list->removeAllObjects(), meddle(); });
    auto observer = make<Meddler>(), counter = make<Meddler>();
    films->addObserver(observer);
    // The second observer watches the count instead of the list, so edits also start from that
    // notification.
    films->addObserverForKeyPathOptionsContext(counter, "count", NSKeyValueObservingOptionNew);
    for (int i = 0; i < 10; ++i) {
      // Both observers lose their block when it runs and need a new one for each edit.
      observer->once = counter->once = meddle;
      edit();
      ASSERT_TRUE(equal(list, films->allObjects())) << round;
    }
  }
}
TEST(Collection, AcceptsNullAndItsOwnList) {
  auto films = make<QWArrayCollection>(Array());
  films->addObjectsFromArray(nullptr);
  films->setObjects(nullptr);
  EXPECT_EQ(films->count(), 0);
  films->setObjects(arrayOf("a", "b"));
  auto recorder = make<CollectionRecorder>();
  recorder->recordFrom(films);
  // The argument is the list that is being extended. Only the two objects it had at the start may
  // be added, giving 4 and not an endless list.
  films->addObjectsFromArray(films->collectionObjects());
  EXPECT_TRUE(recorder->takeReports().ends_with("count 4\nadded (a, b) {2-3}\n"));
}
TEST(Collection, CopiesHaveTheirOwnList) {
  auto films = make<QWArrayCollection>(arrayOf("a", "b"));
  auto copy = as<QWArrayCollection>(films->copy());
  copy->addObject("c");
  EXPECT_TRUE(equal(films->allObjects(), arrayOf("a", "b")));
  // The property of the copy must lead to the list of the copy, not to that of the original.
  EXPECT_TRUE(equal(copy->property()->value(), arrayOf("a", "b", "c")));
}

struct Paged {
  // The fetch block only notes the requested range. A page arrives when a test calls addItems,
  // which lets it act while the page is pending. The block holds `this`, so the struct must not be
  // moved.
  Paged() {
    source->setFetchBlock([this](auto&, NSRange range) { requestedRanges.push_back(range); });
    recorder->recordFrom(films);
  }
  Ref<QWFeedSource> source = make<QWFeedSource>();
  // Uses the source above and must therefore be declared after it.
  Ref<QWArrayCollection> films = make<QWArrayCollection>(source);
  Ref<CollectionRecorder> recorder = make<CollectionRecorder>();
  std::vector<NSRange> requestedRanges;
};

// These classes don't call the `init` of their superclass. The collection has no list then, and the source refuses
// every page.
class HastyCollection : public QWArrayCollection {
  OBJECT(HastyCollection, QWArrayCollection)
  void init() override {}
};
IMPLEMENT(HastyCollection)
class HastySource : public QWFeedSource {
  OBJECT(HastySource, QWFeedSource)
  void init() override {}
};
IMPLEMENT(HastySource)
TEST(Collection, LogsAMissingCallOfInit) {
  Log log;
  make<HastyCollection>();
  make<HastySource>();
  // An ordinary collection and source add no line, so two lines remain.
  make<QWArrayCollection>(make<QWFeedSource>());
  EXPECT_EQ(log.lines.size(), 2u);
  EXPECT_TRUE(log.has("HastyCollection: its init") && log.has("HastySource: its init"));
}

TEST(FeedSource, FetchesOnePageAtATime) {
  Paged p;
  EXPECT_TRUE(p.source->fetchRange({0, 2}));
  // The first page is still pending. addItems ends it and allows the next request.
  EXPECT_FALSE(p.source->fetchRange({2, 2}));
  p.source->addItems(arrayOf("a", "b"));
  EXPECT_TRUE(p.source->fetchRange({2, 3}));
  // One object came where three were requested, which marks the end of the feed. Further requests
  // are refused until reset is called.
  p.source->addItems(arrayOf("c"));
  EXPECT_FALSE(p.source->fetchRange({3, 1}));
  p.source->reset();
  // No objects for a range of length 0 make a full page, so the feed doesn't count as finished.
  EXPECT_TRUE(p.source->fetchRange({3, 0}));
  p.source->addItems(make<NSArray>());
  EXPECT_TRUE(p.source->hasMore());
  EXPECT_EQ(p.requestedRanges, (std::vector<NSRange>{{0, 2}, {2, 3}, {3, 0}}));
}

TEST(FeedSource, FillsTheCollection) {
  Paged p;
  p.films->setObjects(arrayOf("a", "b"));
  // Both objects are already there, so the source isn't asked.
  p.films->fetchRange({0, 2});
  EXPECT_TRUE(p.requestedRanges.empty());
  // Of the positions 1 to 4 the collection has the first, so only {2, 3} is requested. The start
  // block still receives the whole range, even for the refused call.
  p.films->fetchRange({1, 4});
  p.films->fetchRange({1, 4});  // the source refuses this range
  EXPECT_EQ(p.requestedRanges, (std::vector<NSRange>{{2, 3}}));
  EXPECT_EQ(p.recorder->takeReports(), "start {1-4}\nstart {1-4}\n");
  EXPECT_TRUE(p.films->isFetching());
  p.source->addItems(arrayOf("c"));
  // The delegate hears of the page while the collection is still fetching, and the end block is
  // called last.
  EXPECT_EQ(p.recorder->takeReports(),
            "collectionObjects 2 -(null) +(c) {2}\ncount 3\nadded (c) {2}\nfetched 1 at 2, fetching\n"
            "end (c) {2}\n");
  EXPECT_FALSE(p.films->isFetching());
  p.source->addItems(make<NSArray>());
  EXPECT_EQ(p.recorder->takeReports(), "fetched 0 at 2\nend () {}\n");
  p.films->feedSourceDidFailWithError(p.source, nullptr);
  EXPECT_EQ(p.recorder->takeReports(), "failed\n");

  Log log;
  // Pages from a source that isn't the collection's own are logged and left out.
  p.films->feedSourceDidFetchItemsRange(make<QWFeedSource>(), arrayOf("x"), {0, 1});
  EXPECT_TRUE(log.has("Not registered on the right feedSource"));
  EXPECT_EQ(p.films->count(), 3);
}

TEST(FeedSource, LeavesNoGapBeforeALatePage) {
  Paged p;
  p.films->setObjects(arrayOf("a", "b"));
  // Requests {2, 2}. The list is emptied before the page comes, so its objects must go to 0 and 1
  // instead of 2 and 3.
  p.films->fetchRange({0, 4});
  p.films->removeAllObjects();
  p.films->cancelFetch();
  p.recorder->takeReports();
  p.source->addItems(arrayOf("c", "d"));
  EXPECT_TRUE(p.recorder->takeReports().ends_with("fetched 2 at 0\nend (c, d) {0-1}\n"));
  p.source->addItems(arrayOf("c", "d"));
  EXPECT_EQ(p.films->count(), 4);
  p.films->removeAllObjects();
  p.source->addItems(arrayOf("e"));  // the collection hasn't requested this page
  EXPECT_EQ(p.films->count(), 1);
}
TEST(FeedSource, AddsItsPageAtTheEndOfAChangedCollection) {
  Paged p;
  p.films->setObjects(arrayOf("a", "b"));
  p.films->fetchRange({0, 4});
  // Moves "b" to position 2, where the pending page was to start. The page must follow "b" at
  // position 3, and the refused request below must not change that.
  p.films->insertObjectAtIndex("new", 0);
  p.films->fetchRange({0, 6});  // refused
  p.source->addItems(arrayOf("c", "d"));
  EXPECT_TRUE(equal(p.films->allObjects(), arrayOf("new", "a", "b", "c", "d")));
  p.source->fetchRange({0, 1});  // requested by others, not by the collection
  p.source->addItems(arrayOf("first"));
  EXPECT_TRUE(equal(p.films->objectAtIndex(0), "first"));
}
TEST(FeedSource, CanFetchAgainWhileItsPageIsAdded) {
  Paged p;
  // Starts the next fetch while addItems is still finishing the previous page. What remains of
  // that call must not stop the new fetch.
  p.films->setEndFetchingBlock([&](auto&, auto&) {
    p.films->cancelFetch();
    p.films->fetchRange({0, 5});
  });
  p.films->fetchRange({0, 1});
  p.source->addItems(arrayOf("a"));
  EXPECT_TRUE(p.source->isFetching());
  EXPECT_TRUE(p.source->hasMore());
  // A single object is a short page and would mark the end of the feed, but the reset inside the
  // block has to win.
  p.films->setEndFetchingBlock([&](auto&, auto&) { p.source->reset(); });
  p.source->addItems(arrayOf("b"));
  EXPECT_TRUE(p.source->hasMore());
}

TEST(FeedSource, SurvivesTheLossOfItsOwnerDuringAFetch) {
  Paged p;
  // Leaves the source to the collection alone. The observer then releases it as soon as the fetch
  // begins, in the middle of fetchRange.
  p.source = nullptr;
  auto drop = make<Meddler>([&] { p.films->setFeedSource(nullptr); });
  p.films->addObserverForKeyPathOptionsContext(drop, "isFetching", NSKeyValueObservingOptionNew);
  p.films->fetchRange({0, 2});
  EXPECT_FALSE(p.films->isFetching());

  p.films->setFeedSource(make<QWFeedSource>());
  // The collection lets go of its source while that source is still adding the page.
  p.films->setAddObjectsBlock([&](auto&, auto&) { p.films->setFeedSource(nullptr); });
  p.films->feedSource().get()->addItems(arrayOf("a"));
  EXPECT_FALSE(p.films->feedSource());

  p.source = make<QWFeedSource>();
  p.films->setFeedSource(p.source);
  // Answers at once with an empty page and then destroys the collection that is still inside
  // fetchRange. The source itself survives in p.source and has noted the end of the feed.
  p.source->setFetchBlock([&](auto& source, NSRange) {
    source->addItems(nullptr);  // an empty page
    p.films = nullptr;
  });
  p.films->fetchRange({0, 3});
  EXPECT_FALSE(p.source->hasMore());
}

TEST(FeedSource, CanBeReplacedByAnObserver) {
  Paged p;
  auto other = make<QWFeedSource>();
  // The observer puts the first source back while the second is being set. The inner assignment
  // must last, and only the source in use may keep its delegate.
  auto back = make<Meddler>([&] { p.films->setFeedSource(p.source); });
  p.films->addObserverForKeyPathOptionsContext(back, "feedSource", NSKeyValueObservingOptionNew);
  p.films->setFeedSource(other);
  EXPECT_EQ(p.films->feedSource(), p.source);
  EXPECT_TRUE(p.source->delegate());
  EXPECT_FALSE(other->delegate());
}

TEST(FeedSource, IsOnlyStoppedByItsOwnCollection) {
  Paged p;
  // The copy shares the source and its fetching state, but the source reports to the original.
  // Cancelling or destroying the copy therefore leaves the fetch running.
  auto copy = as<QWArrayCollection>(p.films->copy());
  p.films->fetchRange({0, 2});
  EXPECT_EQ(copy->feedSource(), p.source);
  EXPECT_TRUE(copy->isFetching());
  copy->cancelFetch();
  copy = nullptr;
  EXPECT_TRUE(p.source->isFetching());

  p.films->setFeedSource(p.source);  // sets the same source again
  EXPECT_FALSE(p.source->isFetching());
  p.films->fetchRange({0, 2});
  // Destroying the collection that the source belongs to stops the fetch and clears the delegate.
  p.films = nullptr;
  EXPECT_FALSE(p.source->isFetching());
  EXPECT_FALSE(p.source->delegate());
}

Ref<QWArrayCollection> collectionOf(const Array& objects) { return make<QWArrayCollection>(objects); }

TEST(FilteredCollection, IsUpdatedWithItsSource) {
  auto source = collectionOf(arrayOf("A", "b", "C"));
  auto capitals = [](const Object& text) { return isupper(as<NSString>(text)->utf8()[0]); };
  auto view = make<QWFilteredCollection>(source, NSPredicate::predicateWithBlock(capitals));
  auto recorder = make<CollectionRecorder>();
  view->addObserver(recorder);
  EXPECT_TRUE(equal(view->allObjects(), arrayOf("A", "C")));

  // The source becomes X y A b C Y. The view shows X A C Y, so the new rows are 0 and 3, and "y"
  // isn't reported.
  source->insertObjectsAtIndexes(arrayOf("X", "y", "Y"), indexes({0, 1, 5}));
  EXPECT_EQ(recorder->takeReports(), "collectionObjects 2 -(null) +(X, Y) {0, 3}\n");
  // Lowercase texts never enter the view, so neither edit is reported.
  source->insertObjectAtIndex("n", 0);
  source->removeObjectAtIndex(0);
  EXPECT_EQ(recorder->takeReports(), "");
  source->removeObjectsAtIndexes(indexes({1, 2}));  // y, A
  EXPECT_EQ(recorder->takeReports(), "collectionObjects 3 -(A) +(null) {1}\n");
  // A new list is reported as the removal of all rows followed by the insertion of the matching
  // ones.
  source->setCollectionObjects(arrayOf("B", "c", "D"));
  EXPECT_EQ(recorder->takeReports(),
            "collectionObjects 3 -(X, C, Y) +(null) {0-2}\ncollectionObjects 2 -(null) +(B, D) {0-1}\n");
  view->setPredicate(NSPredicate::predicateWithValue(false));
  EXPECT_EQ(recorder->takeReports(), "collectionObjects 3 -(B, D) +(null) {0-1}\n");
  // Without a predicate every object passes, here B, c and D.
  view->setPredicate(nullptr);
  EXPECT_EQ(view->count(), 3);

  Log log;
  view->addObject("Z");
  EXPECT_TRUE(
      log.has("QWFilteredCollection insertObjects Not Supported! You must insert in the non filtered collection "
              "directly."));
  // The view is empty from now on and no longer follows its former source.
  view->setCollection(nullptr);
  source->addObject("Z");
  EXPECT_EQ(view->count(), 0);
}

// An object that has changed without a notification is filtered again with the next one, and no row is duplicated or
// lost.
TEST(FilteredCollection, CatchesUpWithUnreportedChanges) {
  auto text = [](const char* t) {
    auto s = make<NSMutableString>();
    s->setString(t);
    return s;
  };
  auto a = text("A"), b = text("b"), c = text("C");
  auto source = collectionOf(arrayOf(a, b, c));
  auto view = make<QWFilteredCollection>(
      source, NSPredicate::predicateWithBlock([](auto& t) { return isupper(as<NSString>(t)->utf8()[0]); }));
  // These two changes aren't notified: "a" should leave the view and "b" should enter it. The
  // addition below makes the view catch up with both.
  a->setString("a");
  b->setString("B");
  source->addObject("D");
  EXPECT_TRUE(equal(view->allObjects(), arrayOf("B", "C", "D")));
  b->setString("b");
  a->setString("A");
  // The rows have changed silently once more, so a row computed from the former state of the view
  // could remove the wrong object.
  source->removeObject(c);
  EXPECT_TRUE(equal(view->allObjects(), arrayOf("A", "D")));
}

TEST(AggregateCollection, IsUpdatedWithItsMembers) {
  auto one = collectionOf(arrayOf("a", "b")), two = collectionOf(arrayOf("c"));
  auto all = make<QWAggregateCollection>(arrayOf(one, two));
  auto recorder = make<CollectionRecorder>();
  all->addObserver(recorder);
  // The index is shifted by the two objects of the first member: 1 becomes 3.
  two->insertObjectAtIndex("d", 1);
  EXPECT_EQ(recorder->takeReports(), "collectionObjects 2 -(null) +(d) {3}\n");
  one->removeObjectAtIndex(0);
  EXPECT_EQ(recorder->takeReports(), "collectionObjects 3 -(a) +(null) {0}\n");
  // The aggregate doesn't learn of this list yet and still shows b, c, d, so the removal of "c" is
  // reported at 1. The next edit of this member brings in x, y and z.
  one->setObjects(arrayOf("x", "y", "z"));  // without notifications
  two->removeObjectAtIndex(0);
  EXPECT_EQ(recorder->takeReports(), "collectionObjects 3 -(c) +(null) {1}\n");
  one->addObject("!");
  EXPECT_TRUE(equal(all->allObjects(), arrayOf("x", "y", "z", "!", "d")));
  two->setCollectionObjects(arrayOf("e"));
  EXPECT_TRUE(equal(all->allObjects(), arrayOf("x", "y", "z", "!", "e")));

  // Objects that aren't collections are skipped, and a member may occur twice. Its new object then
  // appears in both places.
  all->setCollections(arrayOf(two, "no collection", two));
  two->addObject("f");
  EXPECT_TRUE(equal(all->allObjects(), arrayOf("e", "f", "e", "f")));
  Log log;
  all->removeAllObjects();
  EXPECT_TRUE(log.has("QWAggregateCollection removeAllObjects Not Supported!"));
}

// Observers may replace the source collections while they are notified of a change. The last assignment must win.
TEST(DerivedCollection, CanBeReassignedDuringANotification) {
  auto one = collectionOf(arrayOf("a", "b")), two = collectionOf(arrayOf("c"));
  // The two keys are notified at different moments of the same assignment, and the nested one has
  // to win in both cases.
  for (auto key : {"collection", "collectionObjects"}) {
    auto view = make<QWFilteredCollection>(one, nullptr);
    auto back = make<Meddler>([&] { view->setCollection(one); });
    view->addObserverForKeyPathOptionsContext(back, key, NSKeyValueObservingOptionNew);
    view->setCollection(two);
    EXPECT_TRUE(equal(view->allObjects(), arrayOf("a", "b"))) << key;
  }
  for (auto key : {"collections", "collectionObjects"}) {
    auto all = make<QWAggregateCollection>(arrayOf(one, "no collection"));
    auto back = make<Meddler>([&] { all->setCollections(arrayOf(one)); });
    all->addObserverForKeyPathOptionsContext(back, key, NSKeyValueObservingOptionNew);
    all->setCollections(arrayOf(two));
    EXPECT_TRUE(equal(all->allObjects(), arrayOf("a", "b"))) << key;
  }
  auto view = make<QWFilteredCollection>(one, nullptr);
  // Empties the source on the first call, while the view is being filtered. Rows of the former
  // list must not remain.
  auto clear = [&, first = true](auto&) mutable {
    if (std::exchange(first, false)) one->removeAllObjects();
    return true;
  };
  view->setPredicate(NSPredicate::predicateWithBlock(clear));
  EXPECT_EQ(view->count(), 0);
}
TEST(DerivedCollection, SurvivesTheLossOfItsOwnerDuringAnAssignment) {
  Ref<QWArrayCollection> view;
  auto films = collectionOf(arrayOf("a"));
  // Moves the only reference into view, which the observer clears during the assignment. The
  // setter has to finish on an object that nobody else holds.
  auto dropAt = [&](const char* key, Ref<QWArrayCollection> collection, const Object& value) {
    view = std::move(collection);
    auto drop = make<Meddler>([&] { view = nullptr; });
    view->addObserverForKeyPathOptionsContext(drop, key, NSKeyValueObservingOptionNew);
    view->setValueForKey(value, key);
    EXPECT_FALSE(view) << key;
  };
  dropAt("collection", make<QWFilteredCollection>(films, nullptr), films);
  dropAt("predicate", make<QWFilteredCollection>(films, nullptr), NSPredicate::predicateWithValue(false));
  dropAt("collections", make<QWAggregateCollection>(arrayOf(films)), arrayOf(films));
  dropAt("feedSource", make<QWArrayCollection>(), make<QWFeedSource>());
}
TEST(DerivedCollection, IsCorrectAfterAnyEdits) {
  std::mt19937 random(1);
  auto randomBelow = [&](int64_t below) { return int64_t(random() % uint64_t(below)); };
  for (int round = 0; round < 300; ++round) {
    auto one = collectionOf(nullptr), two = collectionOf(nullptr);
    auto isEven = NSPredicate::predicateWithBlock([](auto& n) { return as<NSNumber>(n)->intValue() % 2 == 0; });
    auto even = make<QWFilteredCollection>(one, isEven);
    // The filtered collection occurs twice and depends on the first member, so one edit can change
    // the aggregate in three places.
    auto all = make<QWAggregateCollection>(arrayOf(one, even, two, even));
    auto edit = [&] {
      auto& list = randomBelow(2) ? one : two;
      if (auto count = list->count(); !count || randomBelow(2))
        list->insertObjectAtIndex(box(randomBelow(4)), randomBelow(count + 1));
      else
        randomBelow(4) ? list->removeObjectAtIndex(randomBelow(count))
                       : list->setCollectionObjects(arrayOf(randomBelow(4), randomBelow(4)));
    };
    auto meddler = make<Meddler>();
    for (Ref<QWCollection> list : {Ref<QWCollection>(one), Ref<QWCollection>(even), Ref<QWCollection>(all)})
      if (randomBelow(2)) list->addObserver(meddler);
    for (int i = 0; i < 20; ++i) {
      // In about half of the steps, a second edit runs inside the notifications of the first,
      // provided that the observer is attached.
      if (randomBelow(2)) meddler->once = edit;
      edit();
      // The expected lists are computed anew from the two sources and don't depend on earlier
      // notifications.
      auto evens = filteredArrayUsingPredicate(one->allObjects(), isEven);
      auto expected = make<NSMutableArray>();
      for (auto& part : {one->allObjects(), evens, two->allObjects(), evens}) expected->addObjectsFromArray(part);
      ASSERT_TRUE(equal(even->allObjects(), evens)) << round;
      ASSERT_TRUE(equal(all->allObjects(), expected)) << round;
    }
  }
}

TEST(DerivedCollection, IsCopiedAndDestroyedWithoutNotifications) {
  auto source = collectionOf(arrayOf("a", "b"));
  auto onlyB = NSPredicate::predicateWithBlock([](const Object& text) { return equal(text, "b"); });
  for (Ref<QWArrayCollection> view : {Ref<QWArrayCollection>(make<QWAggregateCollection>(arrayOf(source))),
                                      Ref<QWArrayCollection>(make<QWFilteredCollection>(source, onlyB))}) {
    auto recorder = make<CollectionRecorder>();
    view->addObserver(recorder);
    auto copy = as<QWArrayCollection>(view->copy());
    EXPECT_TRUE(equal(copy->allObjects(), view->allObjects()));
    EXPECT_EQ(recorder->takeReports(), "");
    // The copy is destroyed with rows in it. This must not look like a removal, neither to its own
    // blocks nor to the observer of the original.
    copy->setRemoveObjectsBlock([&](auto&, auto&) { recorder->record("removed"); });
    copy->setClearBlock([&] { recorder->record("cleared"); });
    copy = nullptr;
    EXPECT_EQ(recorder->takeReports(), "");
  }
}
TEST(AggregateCollection, FetchesWithAllItsMembers) {
  auto one = make<QWFeedSource>(), two = make<QWFeedSource>();
  auto all = make<QWAggregateCollection>(arrayOf(make<QWArrayCollection>(one), make<QWArrayCollection>(two)));
  // Both members are empty, so each source receives the range unchanged.
  all->fetchRange({0, 3});
  EXPECT_EQ(two->range(), (NSRange{0, 3}));
  one->addItems(arrayOf("a"));
  // The aggregate counts as fetching as long as one of its members does.
  EXPECT_TRUE(all->isFetching());
  two->addItems(arrayOf("b"));
  EXPECT_FALSE(all->isFetching());
}
TEST(AggregateCollection, CanLoseItsMembersWhenAFetchStartsOrStops) {
  for (bool starts : {true, false}) {
    auto member = [] { return make<QWArrayCollection>(make<QWFeedSource>()); };
    auto all = make<QWAggregateCollection>(arrayOf(member(), member(), member()));
    // Only the first member is fetching before the cancellation, which is enough for the aggregate
    // to report a stop.
    if (!starts) as<QWCollection>(all->collections()[0])->fetchRange({0, 3});
    // Takes away all members while the aggregate is still starting or stopping them one after
    // another.
    auto removeMembers = make<Meddler>([&] { all->setCollections(nullptr); });
    all->addObserverForKeyPathOptionsContext(removeMembers, "isFetching", NSKeyValueObservingOptionNew);
    starts ? all->fetchRange({0, 3}) : all->cancelFetch();
    EXPECT_FALSE(all->isFetching());
    EXPECT_EQ(all->collections()->count(), 0u);
  }
}

TEST(AggregateCollection, IsChangedOnTheMainThread) {
  auto one = collectionOf(arrayOf("a")), two = collectionOf(arrayOf("b"));
  auto all = make<QWAggregateCollection>(arrayOf(one, two));
  bool isOnMainThread = true;
  int changes = 0;
  // The members are edited on two other threads, but the block must run on the main thread. Its
  // counter needs no lock for that reason.
  all->setAddObjectsBlock([&](auto&, auto&) {
    isOnMainThread &= NSThread::isMainThread();
    // Each thread adds 50 objects, so the hundredth change ends the run loop.
    if (++changes == 100) NSRunLoop::mainRunLoop()->stop();
  });
  auto fill = [](auto& collection) {
    return std::thread([&] {
      for (int i = 0; i < 50; ++i) collection->addObject("x");
    });
  };
  auto first = fill(one), second = fill(two);
  // The run loop has to run before the threads are joined, because the changes are handled on this
  // thread.
  NSRunLoop::mainRunLoop()->run();
  first.join();
  second.join();
  EXPECT_TRUE(isOnMainThread);
  EXPECT_EQ(all->count(), 102);
  // "b" follows "a" and the 50 objects added to the first member, whatever the order in which the
  // threads ran.
  EXPECT_EQ(all->indexOfObject("b"), 51);
}

}  // namespace
