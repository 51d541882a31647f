#include <gtest/gtest.h>

#include <random>
#include <thread>

#include "platform/Runtime/Values/Values.h"
#include "tests/Log.h"
#include "tests/platform/Runtime/Movie.h"

namespace {

class Observer : public NSObject {  // records the changes that it is notified of
  OBJECT(Observer, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key path, const Object& object, const NSKeyValueChange& c,
                                                   const void*) override {
    if (retainsObject) retainedObject = object;
    changes.push_back(format("%s %d %@ > %@ %@", path, c.kind(), c.oldValue(), c.newValue(), c.indexes())->utf8());
    if (onChange) onChange();
  }
  std::vector<std::string> changes;
  std::function<void()> onChange;
  bool retainsObject = false;
  Object retainedObject;
};
IMPLEMENT(Observer)

constexpr int oldAndNew = NSKeyValueObservingOptionNew | NSKeyValueObservingOptionOld;
using Lines = std::vector<std::string>;

Ref<Movie> movie(const char* title) {
  auto m = make<Movie>();
  m->setTitle(title);
  return m;
}

TEST(KeyValueCoding, ConvertsSuitableValuesAndRejectsOthers) {
  auto m = movie("Alba");
  m->setValueForKey(box(90), "duration");
  m->setValueForKey(box(2), "genre");
  m->setValueForKey(box(Size{3, 4}), "posterSize");
  m->setValueForKey(box(Selector("play:")), "action");
  {
    Log log;
    m->setValueForKey("x", "duration");
    m->setValueForKey(box(1), "title");
    m->setValueForKey(nullptr, "duration");
    m->setValueForKey(box(NSRange{1, 2}), "posterSize");
    EXPECT_EQ(log.lines, (Lines{"Movie.duration does not take NSString", "Movie.title does not take NSNumber",
                                "Movie.duration does not take nil", "Movie.posterSize does not take NSValue"}));
  }
  EXPECT_EQ(m->duration(), 90);
  EXPECT_EQ(m->genre(), Genre::Comedy);
  EXPECT_TRUE(unboxed<bool>(box(0.5)));
  EXPECT_EQ(unboxed<Size>(m->valueForKey("posterSize")).height, 4);
  EXPECT_EQ(unboxed<Selector>(m->valueForKey("action")), Selector("play:"));
  EXPECT_TRUE(equal(m->title(), "Alba"));
  EXPECT_THROW(m->setValueForKey("x", "label"), NSException);
  EXPECT_THROW(m->valueForKey("nothing"), NSException);

  int played = 0;
  m->setWhenPlayed([&] { ++played; });
  auto other = make<Movie>();
  other->setValueForKey(m->valueForKey("whenPlayed"), "whenPlayed");
  other->whenPlayed()();
  EXPECT_EQ(played, 1);
}

class Shelves : public NSObject {  // computes its list on each call
  OBJECT(Shelves, NSObject)
  READONLY(Array, films)
  PROPERTY(Array, all, setAll)
};
Array Shelves::films() const { return all_ ? all_->copied() : arrayOf(movie("a"), movie("b")); }
IMPLEMENT(Shelves)

TEST(KeyValueCoding, ReadsComputedListsAndPathsThroughLists) {
  auto shelves = make<Shelves>();
  auto films = shelves->mutableArrayValueForKey("films");
  std::string titles;
  for (auto& film : films) titles += as<Movie>(film)->title()->utf8();  // each loop reads new objects

  shelves->setAll(arrayOf(movie("c"), movie("d")));
  for (auto& film : films) titles += as<Movie>(film)->title()->utf8() + std::to_string(films->indexOfObject(film));
  EXPECT_EQ(titles, "abc0d1");

  shelves->setAll(arrayOf(movie("a"), movie("b"), make<Movie>()));
  EXPECT_TRUE(equal(shelves->valueForKeyPath("all.title"), arrayOf("a", "b", NSNull::null())));
}

TEST(Observing, ReportsPathsWithoutAProperty) {
  auto m = movie("film"), next = movie("next");
  m->setSequel(next);
  auto observer = make<Observer>();
  Log log;
  m->addObserverForKeyPathOptionsContext(observer, "sequel.title", 0);
  make<NSMutableDictionary>()->addObserverForKeyPathOptionsContext(observer, "anything", 0);
  EXPECT_TRUE(log.lines.empty());
  m->addObserverForKeyPathOptionsContext(observer, "sequel.titel", 0);
  const std::string message = "Movie is observed for titel, which isn't one of its properties";
  EXPECT_EQ(log.lines, Lines{message});

  next->addObserverForKeyPathOptionsContext(observer, "sequel.titel", 0);  // `next` has no sequel to check yet
  EXPECT_EQ(log.lines.size(), 1u);
  for (auto title : {"third", "fourth"}) next->setSequel(movie(title));
  EXPECT_EQ(log.lines, (Lines{message, message})) << "once";
}

TEST(Observing, FollowsAPathWhoseObjectsChange) {
  auto m = movie("film"), one = movie("one"), two = movie("two");
  auto observer = make<Observer>();
  m->addObserverForKeyPathOptionsContext(observer, "sequel.title", oldAndNew);
  m->setSequel(one);
  one->setTitle("uno");
  m->setSequel(two);
  one->setTitle("lost");
  two->setTitle("due");
  m->setSequel(nullptr);
  EXPECT_EQ(observer->changes, (Lines{"sequel.title 1 <null> > one (null)", "sequel.title 1 one > uno (null)",
                                      "sequel.title 1 uno > two (null)", "sequel.title 1 two > due (null)",
                                      "sequel.title 1 due > <null> (null)"}));
  m->removeObserverForKeyPath(observer, "sequel.title");
  EXPECT_THROW(m->removeObserverForKeyPath(observer, "sequel.title"), NSException);
}

class Shutter : public NSObject {
  OBJECT(Shutter, NSObject)
  ACCESSORS(int, speed, setSpeed)
  int speed_ = 1;
};
int Shutter::speed() const { return speed_; }
void Shutter::setSpeed(int speed) { speed_ = speed; }
IMPLEMENT(Shutter)

TEST(Observing, ReportsWritesByNameEvenIfTheSetterDoesNot) {
  auto shutter = make<Shutter>();
  auto film = movie("Alba");
  auto observer = make<Observer>();
  shutter->addObserverForKeyPathOptionsContext(observer, "speed", oldAndNew);
  film->addObserverForKeyPathOptionsContext(observer, "title", oldAndNew);
  Log log;
  shutter->setValueForKey(box(2), "speed");
  shutter->setValueForKey("fast", "speed");  // rejected, because `speed` is a number
  film->setValueForKey("Notte", "title");
  EXPECT_EQ(observer->changes, (Lines{"speed 1 1 > 2 (null)", "title 1 Alba > Notte (null)"}));
}

TEST(Observing, ReportsEachListEditOnceWithItsIndexes) {
  auto m = make<Movie>();
  auto observer = make<Observer>();
  m->addObserverForKeyPathOptionsContext(observer, "actors", oldAndNew);
  auto list = m->mutableArrayValueForKey("actors");
  list->addObjectsFromArray(arrayOf("a", "b", "c"));
  list->replaceObjectAtIndexWithObject(1, "B");
  list->removeObjectsAtIndexes(make<NSIndexSet>(std::initializer_list<uint64_t>{0, 2}));
  EXPECT_EQ(observer->changes,
            (Lines{"actors 2 (null) > (a, b, c) {0-2}", "actors 4 (b) > (B) {1}", "actors 3 (a, c) > (null) {0, 2}"}));
  EXPECT_TRUE(equal(m->actors(), arrayOf("B")));
}

class Follower : public NSObject {  // applies every change that it observes to a list of its own
  OBJECT(Follower, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object& cast, const NSKeyValueChange& c,
                                                   const void*) override {
    auto newItems = as<NSArray>(c.newValue()), oldItems = as<NSArray>(c.oldValue());
    auto replacedItems = oldItems && c.indexes() ? list->objectsAtIndexes(c.indexes()) : list;
    EXPECT_TRUE(!oldItems || equal(oldItems, replacedItems));
    if (c.kind() == NSKeyValueChangeSetting) list->setArray(newItems);
    if (c.kind() == NSKeyValueChangeInsertion) list->insertObjectsAtIndexes(newItems, c.indexes());
    if (c.kind() == NSKeyValueChangeRemoval) list->removeObjectsAtIndexes(c.indexes());
    if (c.kind() == NSKeyValueChangeReplacement) list->replaceObjectsAtIndexesWithObjects(c.indexes(), newItems);
    EXPECT_TRUE(c.isOutdated() || equal(cast->valueForKey("actors"), list));
    if (edit) edit();
  }
  Ref<NSMutableArray> list = make<NSMutableArray>();
  std::function<void()> edit;
};
IMPLEMENT(Follower)

class Cast : public Follower {  // also observes its own list
  OBJECT(Cast, Follower)
  PROPERTY(Array, actors, setActors)  // edited in place if possible
  void init() override {
    setActors(make<NSMutableArray>());
    setObservesItself(true);
  }
  bool observesOwnKey(Key key) const override { return key == "actors"; }
};
IMPLEMENT(Cast)

TEST(Observing, KeepsObserversInStepWhenTheyEditTheList) {
  std::mt19937 random(1);
  auto randomBelow = [&](size_t below) { return size_t(random() % below); };
  for (int round = 0; round < 100; ++round) {
    auto cast = make<Cast>();
    int edits = 0;
    auto edit = [&] {
      auto list = cast->mutableArrayValueForKey("actors");
      auto count = list->count(), index = randomBelow(count + 1);
      Object actor = box(++edits);
      if (!randomBelow(9))
        return cast->setActors(randomBelow(2) ? arrayOf(actor) : make<NSMutableArray>(list->objects()));
      if (index == count || randomBelow(2)) return list->insertObjectAtIndex(actor, index);
      randomBelow(2) ? list->removeObjectAtIndex(index) : list->replaceObjectAtIndexWithObject(index, actor);
    };
    std::vector<Ref<Follower>> followers{cast, make<Follower>(), make<Follower>(), make<Follower>()};
    for (auto& follower : followers) {
      if (follower != cast) cast->addObserverForKeyPathOptionsContext(follower, "actors", oldAndNew);
      if (randomBelow(2))
        follower->edit = [&] {
          if (edits % 10 && randomBelow(2)) edit();
        };
    }
    for (int i = 0; i < 10; ++i) {
      edit();
      for (auto& follower : followers) ASSERT_TRUE(equal(follower->list, cast->actors())) << round;
    }
  }
}

TEST(Observing, SurvivesObserversThatUnregisterThrowOrRelease) {
  auto m = make<Movie>();
  auto first = make<Observer>(), second = make<Observer>(), third = make<Observer>();
  m->addObserverForKeyPathOptionsContext(first, "title", NSKeyValueObservingOptionNew);
  m->addObserverForKeyPathOptionsContext(second, "title", NSKeyValueObservingOptionNew);
  first->onChange = [&] {
    m->removeObserverForKeyPath(second, "title");
    m->addObserverForKeyPathOptionsContext(third, "title", NSKeyValueObservingOptionNew);
    first->onChange = nullptr;
  };
  m->setTitle("a");
  EXPECT_TRUE(second->changes.empty() && third->changes.empty());
  m->removeObserverForKeyPath(third, "title");

  m->addObserverForKeyPathOptionsContext(third, "duration", NSKeyValueObservingOptionNew);
  third->onChange = [] { throw NSException(NSGenericException, "no"); };
  EXPECT_THROW(m->setDuration(1), NSException);
  third->onChange = nullptr;
  m->setDuration(2);
  EXPECT_EQ(third->changes.size(), 2u);
  third = nullptr;  // an observer may be destroyed without being removed first
  m->setDuration(3);

  Weak<Movie> film = m;  // the observed object may be destroyed, too, unless an observer retains it
  m->addObserverForKeyPathOptionsContext(second, "title", oldAndNew);
  first->onChange = [&] {
    m->removeObserverForKeyPath(first, "title");
    m = nullptr;
  };
  second->retainsObject = true;
  m->setTitle("b");
  EXPECT_EQ(first->changes.size(), 2u);
  EXPECT_EQ(second->changes, Lines{"title 1 a > b (null)"});
  EXPECT_TRUE(film);
  second->retainedObject = nullptr;
  EXPECT_FALSE(film);
}

class ReleasedOnChange : public NSObject {  // `onChange` releases its last reference when `place` changes
  OBJECT(ReleasedOnChange, NSObject)
  PROPERTY(int, place, setPlace)
  void init() override { setObservesItself(true); }
  void dealloc() override {
    if (wasDestroyed) *wasDestroyed = true;
  }
  bool observesOwnKey(Key key) const override { return key == "place"; }
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    if (onChange) onChange();
  }
  std::function<void()> onChange;
  bool* wasDestroyed = nullptr;
};
IMPLEMENT(ReleasedOnChange)

TEST(Observing, DestroysAReleasedObjectAfterNotifyingItsObservers) {
  for (bool onOtherThread : {false, true})
    for (bool isObserved : {false, true}) {
      bool wasDestroyed = false;
      auto observer = make<Observer>();
      auto owner = make<ReleasedOnChange>();
      owner->wasDestroyed = &wasDestroyed;
      owner->onChange = [&] {
        if (onOtherThread)
          std::thread([last = std::exchange(owner, nullptr)]() mutable { last = nullptr; }).join();
        else
          owner = nullptr;
        EXPECT_FALSE(wasDestroyed);
      };
      if (isObserved) owner->addObserverForKeyPathOptionsContext(observer, "place", oldAndNew);
      owner->setPlace(1);
      EXPECT_TRUE(wasDestroyed) << onOtherThread << isObserved;
      EXPECT_EQ(observer->changes.size(), isObserved);
    }
}

class Lodger : public Movie {  // stops observing in its destructor, which may run at the end of the run loop's pass
  OBJECT(Lodger, Movie)
  void deferDestruction() { defersDestruction_ = true; }
  void dealloc() override {
    if (host) host->removeObserverForKeyPath(self(), "anything");
    super::dealloc();
  }
  NSObject* host = nullptr;
};
class Host : public NSObject {
  OBJECT(Host, NSObject)
  PROPERTY(Object, anything, setAnything)
};
IMPLEMENT(Lodger)
IMPLEMENT(Host)

TEST(Observing, AcceptsAnOldValueThatIsADestroyedObserver) {
  auto host = make<Host>();
  auto otherObserver = make<Observer>();
  auto lodger = make<Lodger>();
  lodger->host = host.get();
  host->setAnything(lodger);
  host->addObserverForKeyPathOptionsContext(lodger, "anything", NSKeyValueObservingOptionNew);
  host->addObserverForKeyPathOptionsContext(otherObserver, "anything", NSKeyValueObservingOptionNew);
  lodger = nullptr;
  host->setAnything(nullptr);
  EXPECT_EQ(otherObserver->changes, (Lines{"anything 1 (null) > <null> (null)"}));
}

TEST(Observing, LetsAnObserverUnregisterWhileItIsDestroyed) {
  auto host = make<Host>();
  Turn turn;
  auto lodger = make<Lodger>();
  lodger->deferDestruction();
  lodger->host = host.get();
  host->addObserverForKeyPathOptionsContext(lodger, "anything", 0);
  lodger = nullptr;
  host->setAnything("another guest");
}  // the object is destroyed here

TEST(Observing, NotifiesRemainingObserversAfterOthersWereDestroyed) {
  auto film = movie("film"), sequel = movie("sequel");
  film->setSequel(sequel);
  std::vector<Ref<Observer>> remaining;
  for (int i = 0; i < 100; ++i) {
    auto observer = make<Observer>();
    film->addObserverForKeyPathOptionsContext(observer, i % 2 ? "sequel.title" : "duration", 0);
    if (i % 10 < 2) remaining.push_back(observer);
  }
  film->removeObserverForKeyPath(remaining[2], "duration");
  film->setDuration(1);
  sequel->setTitle("after all");
  std::string counts;
  for (auto& observer : remaining) counts += std::to_string(observer->changes.size());
  EXPECT_EQ(counts, "11011111111111111111");
}

}  // namespace
