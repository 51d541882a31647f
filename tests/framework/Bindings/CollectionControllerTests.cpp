/*
 * Checks how a QWCollectionController passes the changes of a collection on to its delegate, as
 * rows of section 0. The tests edit the collection or the controller and compare the calls that
 * reach the delegate, which either notes them as text or replays them on a copy of the rows.
 * Reading the recorded text also empties it, so an expectation covers what happened since the
 * reading before it. Further tests cover moved rows, a row limit, the ranges to fetch and an
 * absent delegate or collection.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Bindings/Public/QWCollectionController.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "tests/Log.h"

namespace {

class RecordingList : public NSObject,
                      public QWObjectControllerDelegate {  // records the notifications that it receives
  OBJECT(RecordingList, NSObject)
  bool objectControllerReloadData(const Ref<QWObjectController>&) override {
    events += "reload ";
    return true;
  }
  void objectControllerDidBeginUpdating(const Ref<QWObjectController>&) override { events += "begin "; }
  void objectControllerDidEndUpdating(const Ref<QWObjectController>&) override { events += "end "; }
  void objectControllerInsertObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array& objects,
                                                 const Array& paths) override {
    note("+", objects, paths);
  }
  void objectControllerRemoveObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array& objects,
                                                 const Array& paths) override {
    note("-", objects, paths);
  }
  // Row numbers are written without a separator, so rows 3 and 7 read "@37"; the text is clear as
  // long as the rows stay below 10.
  void note(const char* sign, const Array& objects, const Array& paths) {
    events += sign + objects->componentsJoinedByString(",")->utf8() + "@";
    for (auto& path : *paths) events += std::to_string(as<NSIndexPath>(path)->row());
    events += " ";
  }
  std::string takeEvents() { return std::exchange(events, {}); }
  std::string events;
};
IMPLEMENT(RecordingList)

struct ListFixture {
  explicit ListFixture(const Array& objects) : films(make<QWArrayCollection>(objects)) {
    controller->setDelegate(list);
  }
  Object row(int64_t row) { return controller->objectAtIndexPath(NSIndexPath::indexPathForRowInSection(row, 0)); }
  // The order of these members matters: the controller is built from films, so films must be
  // declared first.
  Ref<QWArrayCollection> films;
  Ref<QWCollectionController> controller = make<QWCollectionController>(films);
  Ref<RecordingList> list = make<RecordingList>();
};

TEST(CollectionController, ReportsChangesAsRows) {
  ListFixture s(make<NSArray>());
  s.films->addObjectsFromArray(arrayOf("a", "b", "c"));
  s.films->removeObjectAtIndex(1);
  EXPECT_EQ(s.list->takeEvents(), "begin +a,b,c@012 end begin -b@1 end ");
  s.films->setCollectionObjects(arrayOf("x", "y", "z"));
  EXPECT_EQ(s.list->takeEvents(), "begin end ");

  auto path = [](int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); };
  // Taking "x" from row 0 leaves y, z, so target row 2 counts after the removal. The delegate
  // hears nothing of this move, unlike the removal below.
  s.controller->moveObjectFromIndexPathToIndexPath(path(0), path(2));
  EXPECT_TRUE(equal(s.films->allObjects(), arrayOf("y", "z", "x")));
  EXPECT_EQ(s.list->takeEvents(), "");
  s.controller->removeObjectAtIndexPath(path(2));
  EXPECT_EQ(s.list->takeEvents(), "begin -x@2 end ");

  // Changes made under the lock reach the delegate as one reload after the first unlock; the
  // second unlock adds nothing.
  s.controller->lock();
  s.films->addObject("a");
  s.films->removeAllObjects();
  EXPECT_EQ(s.list->takeEvents(), "");
  s.controller->unlock();
  s.controller->unlock();
  EXPECT_EQ(s.list->takeEvents(), "reload ");

  s.controller->setAnimateInsertionsOnReload(false);
  s.films->addObject("a");
  s.films->addObject("b");
  EXPECT_EQ(s.list->takeEvents(), "reload begin +b@1 end ");
}

class StrictList : public RecordingList {  // applies all changes and checks that they lead to the current rows
  OBJECT(StrictList, RecordingList)
  bool objectControllerReloadData(const Ref<QWObjectController>&) override {
    rows->setArray(films->allObjects());
    return true;
  }
  void objectControllerDidEndUpdating(const Ref<QWObjectController>&) override {
    EXPECT_TRUE(equal(rows, films->allObjects()));
  }
  void objectControllerInsertObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array& objects,
                                                 const Array& paths) override {
    // Paths give the rows as they are after the insertion, so the lower ones must go in first.
    for (size_t i = 0; i < paths->count(); ++i) rows->insertObjectAtIndex(objects[i], row(paths[i]));
  }
  void objectControllerRemoveObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array&,
                                                 const Array& paths) override {
    // Paths give the rows as they were before the removal, so the loop runs backwards: with rows 3
    // and 7, removing 3 first would shift 7 to 6.
    for (size_t i = paths->count(); i--;) rows->removeObjectAtIndex(row(paths[i]));
  }
  static size_t row(const Object& path) { return size_t(as<NSIndexPath>(path)->row()); }
  Ref<NSMutableArray> rows = make<NSMutableArray>();
  Ref<QWCollection> films;
};
IMPLEMENT(StrictList)

class CollectionShortener : public NSObject {  // limits the length of a list by removing elements
  OBJECT(CollectionShortener, NSObject)
  void init(const Ref<QWCollection>& list) {
    films = list.get();
    films->addObserver(this);
  }
  // Removing an element notifies the observers again while this call still runs; the loop checks
  // the count anew, so nested calls end at three elements.
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    while (films->count() > 3) films->removeObjectAtIndex(1);
  }
  QWCollection* films = nullptr;
};
IMPLEMENT(CollectionShortener)

TEST(CollectionController, FollowsAListThatObserversEdit) {
  auto films = make<QWArrayCollection>();
  auto early = make<QWCollectionController>(films), late = make<QWCollectionController>(films);
  auto first = make<StrictList>(), second = make<StrictList>();
  first->films = second->films = films;
  early->setDelegate(first);
  auto shortener = make<CollectionShortener>(films);
  late->setDelegate(second);
  // Adding c, d, e to a, b gives five elements, and two removals at index 1 leave a, d, e. Adding
  // f then drops d, which gives a, e, f.
  for (auto& more : {arrayOf("a", "b"), arrayOf("c", "d", "e"), arrayOf("f")}) {
    films->addObjectsFromArray(more);
    for (auto& list : {first, second}) EXPECT_TRUE(equal(list->rows, films->allObjects()));
  }
  EXPECT_TRUE(equal(films->allObjects(), arrayOf("a", "e", "f")));
}

TEST(CollectionController, KeepsMovedRows) {
  ListFixture s(arrayOf("a", "b", "c"));
  auto move = [&](int64_t from, int64_t to) {
    s.controller->moveObjectFromIndexPathToIndexPath(NSIndexPath::indexPathForRowInSection(from, 0),
                                                     NSIndexPath::indexPathForRowInSection(to, 0));
  };
  move(0, 3);  // below the last row, where a spinner may be
  // A source row outside the list or a negative target changes nothing, so the order stays b, c,
  // a.
  move(3, 0);
  move(0, -1);
  EXPECT_TRUE(equal(s.films->allObjects(), arrayOf("b", "c", "a")));
  auto source = make<QWFeedSource>();
  s.films->setFeedSource(source);
  s.controller->fetchRangeForSection({0, 9}, 0);
  // Takes the delegate away in the middle of the move below. The move must still finish, giving c,
  // b, a, and the fetch started for the list must end.
  s.films->setRemoveObjectsBlock([&](auto&, auto&) { s.controller->setDelegate(nullptr); });
  move(0, 1);
  EXPECT_FALSE(source->isFetching()) << "no list waits for more rows";
  s.films->addObject("d");
  EXPECT_TRUE(equal(s.films->allObjects(), arrayOf("c", "b", "a", "d")));
  EXPECT_EQ(s.list->takeEvents(), "");
}

TEST(CollectionController, LimitsItsRows) {
  ListFixture s(arrayOf("a", "b", "c", "d", "e", "f", "g", "h"));
  s.controller->setMaximumNumberOfObjectsToDisplay(5);
  EXPECT_FALSE(s.row(5));
  s.controller->setAppendSpinnerAsFooterCell(true);
  EXPECT_EQ(s.controller->numberOfObjectsForSection(0), 6u);
  EXPECT_TRUE(equal(s.row(4), "e"));
  EXPECT_EQ(s.row(5), s.films);
  // X goes to row 3 and Y to row 7, beyond the limit of 5, so the insertion reports X alone. The
  // removal reports both rows.
  auto positions = make<NSIndexSet>(std::initializer_list<uint64_t>{3, 7});
  s.films->insertObjectsAtIndexes(arrayOf("X", "Y"), positions);
  s.films->removeObjectsAtIndexes(positions);
  EXPECT_EQ(s.list->takeEvents(), "begin +X@3 end begin -X,Y@37 end ");
}

TEST(CollectionController, FetchesOnlyRowsThatItWillShow) {
  struct Case {
    int64_t limit;
    // Two elements are loaded, so {10, 10} becomes {2, 18}, which still ends at 20 but leaves no
    // gap; a limit of 15 cuts it to {2, 13}. A limit of 0 means no limit, and a limit of 1 is
    // already reached.
    NSRange range, fetched;
  } cases[] = {{0, {10, 10}, {2, 18}}, {15, {10, 10}, {2, 13}}, {1, {2, 10}, {0, 0}}};
  for (auto& c : cases) {
    ListFixture s(arrayOf("a", "b"));
    s.films->setFeedSource(make<QWFeedSource>());
    s.controller->setMaximumNumberOfObjectsToDisplay(c.limit);
    s.controller->fetchRangeForSection(c.range, 0);
    EXPECT_EQ(s.films->feedSource()->range(), c.fetched) << c.limit;
  }
  Log log;
  ListFixture(arrayOf("a")).controller->fetchRangeForSection({0, 1}, 1);
  EXPECT_TRUE(log.has("Invalid section"));
}

TEST(CollectionController, IsEmptyWithoutACollection) {
  auto controller = make<QWCollectionController>(nullptr);
  EXPECT_EQ(controller->numberOfObjectsForSection(0), 0u);
  EXPECT_FALSE(controller->objectAtIndexPath(NSIndexPath::indexPathForRowInSection(0, 0)));
  controller->fetchRangeForSection({0, 10}, 0);
  controller->removeObjectAtIndexPath(NSIndexPath::indexPathForRowInSection(0, 0));

  ListFixture s(arrayOf("a"));
  // A null collection doesn't replace the former one, so the addition to films is still reported.
  s.controller->setCollection(nullptr);
  s.films->addObject("b");
  EXPECT_EQ(s.list->takeEvents(), "begin +b@1 end ");
}
TEST(CollectionController, StopsFetchingWithoutADelegate) {
  ListFixture s(arrayOf("a"));
  auto source = make<QWFeedSource>();
  s.films->setFeedSource(source);
  s.films->fetchRange({0, 2});
  s.controller->setDelegate(nullptr);
  EXPECT_TRUE(source->isFetching()) << "the controller hasn't started this fetch";
  source->cancelFetch();
  s.controller->setDelegate(s.list);
  s.controller->fetchRangeForSection({0, 2}, 0);
  // Releases the last reference to the list. The controller doesn't keep its delegate alive, so
  // the fetch it started stops and it no longer observes the films, which is why removeObserver
  // throws.
  s.list = nullptr;
  EXPECT_FALSE(source->isFetching());
  EXPECT_FALSE(s.controller->delegate());
  EXPECT_THROW(s.films->removeObserver(s.controller), NSException);
}

}  // namespace
