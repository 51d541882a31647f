#include <gtest/gtest.h>

#include "framework/Classes/Bindings/Public/QWCollectionController.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "tests/Log.h"

namespace {

class ListOnScreen : public NSObject,
                     public QWObjectControllerDelegate {  // records the notifications that it gets
  OBJECT(ListOnScreen, NSObject)
  bool objectControllerReloadData(const Ref<QWObjectController>&) override {
    said += "reload ";
    return true;
  }
  void objectControllerDidBeginUpdating(const Ref<QWObjectController>&) override { said += "begin "; }
  void objectControllerDidEndUpdating(const Ref<QWObjectController>&) override { said += "end "; }
  void objectControllerInsertObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array& objects,
                                                 const Array& paths) override {
    note("+", objects, paths);
  }
  void objectControllerRemoveObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array& objects,
                                                 const Array& paths) override {
    note("-", objects, paths);
  }
  void note(const char* sign, const Array& objects, const Array& paths) {
    said += sign + objects->componentsJoinedByString(",")->utf8() + "@";
    for (auto& path : *paths) said += std::to_string(as<NSIndexPath>(path)->row());
    said += " ";
  }
  std::string take() { return std::exchange(said, {}); }
  std::string said;
};
IMPLEMENT(ListOnScreen)

struct Shown {
  explicit Shown(const Array& objects) : films(make<QWArrayCollection>(objects)) { controller->setDelegate(list); }
  Object row(int64_t row) { return controller->objectAtIndexPath(NSIndexPath::indexPathForRowInSection(row, 0)); }
  Ref<QWArrayCollection> films;
  Ref<QWCollectionController> controller = make<QWCollectionController>(films);
  Ref<ListOnScreen> list = make<ListOnScreen>();
};

TEST(CollectionController, TurnsChangesIntoRows) {
  Shown s(make<NSArray>());
  s.films->addObjectsFromArray(arrayOf("a", "b", "c"));
  s.films->removeObjectAtIndex(1);
  EXPECT_EQ(s.list->take(), "begin +a,b,c@012 end begin -b@1 end ");
  s.films->setCollectionObjects(arrayOf("x", "y", "z"));
  EXPECT_EQ(s.list->take(), "begin end ");

  auto path = [](int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); };
  s.controller->moveObjectFromIndexPathToIndexPath(path(0), path(2));
  EXPECT_TRUE(equal(s.films->allObjects(), arrayOf("y", "z", "x")));
  EXPECT_EQ(s.list->take(), "");
  s.controller->removeObjectAtIndexPath(path(2));
  EXPECT_EQ(s.list->take(), "begin -x@2 end ");

  s.controller->lock();
  s.films->addObject("a");
  s.films->removeAllObjects();
  EXPECT_EQ(s.list->take(), "");
  s.controller->unlock();
  s.controller->unlock();
  EXPECT_EQ(s.list->take(), "reload ");

  s.controller->setAnimateInsertionsOnReload(false);
  s.films->addObject("a");
  s.films->addObject("b");
  EXPECT_EQ(s.list->take(), "reload begin +b@1 end ");
}

class StrictList : public ListOnScreen {  // only accepts changes that result in the current rows
  OBJECT(StrictList, ListOnScreen)
  bool objectControllerReloadData(const Ref<QWObjectController>&) override {
    rows->setArray(films->allObjects());
    return true;
  }
  void objectControllerDidEndUpdating(const Ref<QWObjectController>&) override {
    EXPECT_TRUE(equal(rows, films->allObjects()));
  }
  void objectControllerInsertObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array& objects,
                                                 const Array& paths) override {
    for (size_t i = 0; i < paths->count(); ++i) rows->insertObjectAtIndex(objects[i], row(paths[i]));
  }
  void objectControllerRemoveObjectsAtIndexPaths(const Ref<QWObjectController>&, const Array&,
                                                 const Array& paths) override {
    for (size_t i = paths->count(); i--;) rows->removeObjectAtIndex(row(paths[i]));
  }
  static size_t row(const Object& path) { return size_t(as<NSIndexPath>(path)->row()); }
  Ref<NSMutableArray> rows = make<NSMutableArray>();
  Ref<QWCollection> films;
};
IMPLEMENT(StrictList)

class Trimmer : public NSObject {  // limits the length of a list by removing elements
  OBJECT(Trimmer, NSObject)
  void init(const Ref<QWCollection>& list) {
    films = list.get();
    films->addObserver(this);
  }
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    while (films->count() > 3) films->removeObjectAtIndex(1);
  }
  QWCollection* films = nullptr;
};
IMPLEMENT(Trimmer)

TEST(CollectionController, FollowsAListThatObserversEdit) {
  auto films = make<QWArrayCollection>();
  auto early = make<QWCollectionController>(films), late = make<QWCollectionController>(films);
  auto first = make<StrictList>(), second = make<StrictList>();
  first->films = second->films = films;
  early->setDelegate(first);
  auto trimmer = make<Trimmer>(films);
  late->setDelegate(second);
  for (auto& more : {arrayOf("a", "b"), arrayOf("c", "d", "e"), arrayOf("f")}) {
    films->addObjectsFromArray(more);
    for (auto& list : {first, second}) EXPECT_TRUE(equal(list->rows, films->allObjects()));
  }
  EXPECT_TRUE(equal(films->allObjects(), arrayOf("a", "e", "f")));
}

TEST(CollectionController, KeepsEveryRowThatIsMoved) {
  Shown s(arrayOf("a", "b", "c"));
  auto move = [&](int64_t from, int64_t to) {
    s.controller->moveObjectFromIndexPathToIndexPath(NSIndexPath::indexPathForRowInSection(from, 0),
                                                     NSIndexPath::indexPathForRowInSection(to, 0));
  };
  move(0, 3);  // below the last row, where a spinner may be
  move(3, 0);
  move(0, -1);
  EXPECT_TRUE(equal(s.films->allObjects(), arrayOf("b", "c", "a")));
  auto source = make<QWFeedSource>();
  s.films->setFeedSource(source);
  s.controller->fetchRangeForSection({0, 9}, 0);
  s.films->setRemoveObjectsBlock([&](auto&, auto&) { s.controller->setDelegate(nullptr); });
  move(0, 1);
  EXPECT_FALSE(source->isFetching()) << "nobody waits for more";
  s.films->addObject("d");
  EXPECT_TRUE(equal(s.films->allObjects(), arrayOf("c", "b", "a", "d")));
  EXPECT_EQ(s.list->take(), "");
}

TEST(CollectionController, CapsItsRows) {
  Shown s(arrayOf("a", "b", "c", "d", "e", "f", "g", "h"));
  s.controller->setMaximumNumberOfObjectsToDisplay(5);
  EXPECT_FALSE(s.row(5));
  s.controller->setAppendSpinnerAsFooterCell(true);
  EXPECT_EQ(s.controller->numberOfObjectsForSection(0), 6u);
  EXPECT_TRUE(equal(s.row(4), "e"));
  EXPECT_EQ(s.row(5), s.films);
  auto places = make<NSIndexSet>(std::initializer_list<uint64_t>{3, 7});
  s.films->insertObjectsAtIndexes(arrayOf("X", "Y"), places);
  s.films->removeObjectsAtIndexes(places);
  EXPECT_EQ(s.list->take(), "begin +X@3 end begin -X,Y@37 end ");
}

TEST(CollectionController, AsksForWhatItWillShow) {
  struct Case {
    int64_t cap;
    NSRange wanted, asked;
  } cases[] = {{0, {10, 10}, {2, 18}}, {15, {10, 10}, {2, 13}}, {1, {2, 10}, {0, 0}}};
  for (auto& c : cases) {
    Shown s(arrayOf("a", "b"));
    s.films->setFeedSource(make<QWFeedSource>());
    s.controller->setMaximumNumberOfObjectsToDisplay(c.cap);
    s.controller->fetchRangeForSection(c.wanted, 0);
    EXPECT_EQ(s.films->feedSource()->range(), c.asked) << c.cap;
  }
  Log log;
  Shown(arrayOf("a")).controller->fetchRangeForSection({0, 1}, 1);
  EXPECT_TRUE(log.has("Invalid section"));
}

TEST(CollectionController, IsEmptyWithoutACollection) {
  auto controller = make<QWCollectionController>(nullptr);
  EXPECT_EQ(controller->numberOfObjectsForSection(0), 0u);
  EXPECT_FALSE(controller->objectAtIndexPath(NSIndexPath::indexPathForRowInSection(0, 0)));
  controller->fetchRangeForSection({0, 10}, 0);
  controller->removeObjectAtIndexPath(NSIndexPath::indexPathForRowInSection(0, 0));

  Shown s(arrayOf("a"));
  s.controller->setCollection(nullptr);
  s.films->addObject("b");
  EXPECT_EQ(s.list->take(), "begin +b@1 end ");
}
TEST(CollectionController, StopsWithItsDelegate) {
  Shown s(arrayOf("a"));
  auto source = make<QWFeedSource>();
  s.films->setFeedSource(source);
  s.films->fetchRange({0, 2});
  s.controller->setDelegate(nullptr);
  EXPECT_TRUE(source->isFetching()) << "another list waits for it";
  source->cancelFetch();
  s.controller->setDelegate(s.list);
  s.controller->fetchRangeForSection({0, 2}, 0);
  s.list = nullptr;
  EXPECT_FALSE(source->isFetching());
  EXPECT_FALSE(s.controller->delegate());
  EXPECT_THROW(s.films->removeObserver(s.controller), NSException);
}

}  // namespace
