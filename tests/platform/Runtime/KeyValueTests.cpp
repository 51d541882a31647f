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
    if (keeps) kept = object;
    seen.push_back(format("%s %d %@ > %@ %@", path, c.kind(), c.oldValue(), c.newValue(), c.indexes())->utf8());
    if (then) then();
  }
  std::vector<std::string> seen;
  std::function<void()> then;
  bool keeps = false;
  Object kept;
};
IMPLEMENT(Observer)

constexpr int both = NSKeyValueObservingOptionNew | NSKeyValueObservingOptionOld;
using Seen = std::vector<std::string>;

Ref<Movie> movie(const char* title) {
  auto m = make<Movie>();
  m->setTitle(title);
  return m;
}

TEST(KeyValueCoding, BoxesWhatFitsAndRefusesTheRest) {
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
    EXPECT_EQ(log.lines, (Seen{"Movie.duration does not take NSString", "Movie.title does not take NSNumber",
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

TEST(KeyValueCoding, LeadsThroughLists) {
  auto shelves = make<Shelves>();
  auto films = shelves->mutableArrayValueForKey("films");
  std::string seen;
  for (auto& film : films) seen += as<Movie>(film)->title()->utf8();  // the list consists of new objects each time

  shelves->setAll(arrayOf(movie("c"), movie("d")));
  for (auto& film : films) seen += as<Movie>(film)->title()->utf8() + std::to_string(films->indexOfObject(film));
  EXPECT_EQ(seen, "abc0d1");

  shelves->setAll(arrayOf(movie("a"), movie("b"), make<Movie>()));
  EXPECT_TRUE(equal(shelves->valueForKeyPath("all.title"), arrayOf("a", "b", NSNull::null())));
}

TEST(Observing, TellsWhenAPathLeadsToNoProperty) {
  auto m = movie("film"), next = movie("next");
  m->setSequel(next);
  auto w = make<Observer>();
  Log log;
  m->addObserverForKeyPathOptionsContext(w, "sequel.title", 0);
  make<NSMutableDictionary>()->addObserverForKeyPathOptionsContext(w, "anything", 0);
  EXPECT_TRUE(log.lines.empty());
  m->addObserverForKeyPathOptionsContext(w, "sequel.titel", 0);
  const std::string told = "Movie is observed for titel, which isn't one of its properties";
  EXPECT_EQ(log.lines, Seen{told});

  next->addObserverForKeyPathOptionsContext(w, "sequel.titel", 0);  // the path starts at a null value
  EXPECT_EQ(log.lines.size(), 1u);
  for (auto title : {"third", "fourth"}) next->setSequel(movie(title));
  EXPECT_EQ(log.lines, (Seen{told, told})) << "once";
}

TEST(Observing, FollowsAPathThroughChangingObjects) {
  auto m = movie("film"), one = movie("one"), two = movie("two");
  auto w = make<Observer>();
  m->addObserverForKeyPathOptionsContext(w, "sequel.title", both);
  m->setSequel(one);
  one->setTitle("uno");
  m->setSequel(two);
  one->setTitle("lost");
  two->setTitle("due");
  m->setSequel(nullptr);
  EXPECT_EQ(w->seen, (Seen{"sequel.title 1 <null> > one (null)", "sequel.title 1 one > uno (null)",
                           "sequel.title 1 uno > two (null)", "sequel.title 1 two > due (null)",
                           "sequel.title 1 due > <null> (null)"}));
  m->removeObserverForKeyPath(w, "sequel.title");
  EXPECT_THROW(m->removeObserverForKeyPath(w, "sequel.title"), NSException);
}

class Shutter : public NSObject {
  OBJECT(Shutter, NSObject)
  ACCESSORS(int, speed, setSpeed)
  int speed_ = 1;
};
int Shutter::speed() const { return speed_; }
void Shutter::setSpeed(int speed) { speed_ = speed; }
IMPLEMENT(Shutter)

TEST(Observing, HearsOfWhatIsWrittenByNameWhateverTheSetterTells) {
  auto shutter = make<Shutter>();
  auto film = movie("Alba");
  auto observer = make<Observer>();
  shutter->addObserverForKeyPathOptionsContext(observer, "speed", both);
  film->addObserverForKeyPathOptionsContext(observer, "title", both);
  Log log;
  shutter->setValueForKey(box(2), "speed");
  shutter->setValueForKey("fast", "speed");  // the setter refuses this value
  film->setValueForKey("Notte", "title");
  EXPECT_EQ(observer->seen, (Seen{"speed 1 1 > 2 (null)", "title 1 Alba > Notte (null)"}));
}

TEST(Observing, AnEditedListIsOneNoticeWithItsIndexes) {
  auto m = make<Movie>();
  auto w = make<Observer>();
  m->addObserverForKeyPathOptionsContext(w, "actors", both);
  auto list = m->mutableArrayValueForKey("actors");
  list->addObjectsFromArray(arrayOf("a", "b", "c"));
  list->replaceObjectAtIndexWithObject(1, "B");
  list->removeObjectsAtIndexes(make<NSIndexSet>(std::initializer_list<uint64_t>{0, 2}));
  EXPECT_EQ(w->seen,
            (Seen{"actors 2 (null) > (a, b, c) {0-2}", "actors 4 (b) > (B) {1}", "actors 3 (a, c) > (null) {0, 2}"}));
  EXPECT_TRUE(equal(m->actors(), arrayOf("B")));
}

class Follower : public NSObject {  // repeats every change that it observes in a list of its own
  OBJECT(Follower, NSObject)
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object& cast, const NSKeyValueChange& c,
                                                   const void*) override {
    auto now = as<NSArray>(c.newValue()), old = as<NSArray>(c.oldValue());
    auto gone = old && c.indexes() ? list->objectsAtIndexes(c.indexes()) : list;
    EXPECT_TRUE(!old || equal(old, gone));
    if (c.kind() == NSKeyValueChangeSetting) list->setArray(now);
    if (c.kind() == NSKeyValueChangeInsertion) list->insertObjectsAtIndexes(now, c.indexes());
    if (c.kind() == NSKeyValueChangeRemoval) list->removeObjectsAtIndexes(c.indexes());
    if (c.kind() == NSKeyValueChangeReplacement) list->replaceObjectsAtIndexesWithObjects(c.indexes(), now);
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

TEST(Observing, EachFollowsAListThatOthersEditMeanwhile) {
  std::mt19937 random(1);
  auto any = [&](size_t below) { return size_t(random() % below); };
  for (int round = 0; round < 100; ++round) {
    auto cast = make<Cast>();
    int edits = 0;
    auto edit = [&] {
      auto list = cast->mutableArrayValueForKey("actors");
      auto count = list->count(), place = any(count + 1);
      Object actor = box(++edits);
      if (!any(9)) return cast->setActors(any(2) ? arrayOf(actor) : make<NSMutableArray>(list->objects()));
      if (place == count || any(2)) return list->insertObjectAtIndex(actor, place);
      any(2) ? list->removeObjectAtIndex(place) : list->replaceObjectAtIndexWithObject(place, actor);
    };
    std::vector<Ref<Follower>> all{cast, make<Follower>(), make<Follower>(), make<Follower>()};
    for (auto& follower : all) {
      if (follower != cast) cast->addObserverForKeyPathOptionsContext(follower, "actors", both);
      if (any(2))
        follower->edit = [&] {
          if (edits % 10 && any(2)) edit();
        };
    }
    for (int i = 0; i < 10; ++i) {
      edit();
      for (auto& follower : all) ASSERT_TRUE(equal(follower->list, cast->actors())) << round;
    }
  }
}

TEST(Observing, SurvivesWhatObserversDo) {
  auto m = make<Movie>();
  auto first = make<Observer>(), second = make<Observer>(), third = make<Observer>();
  m->addObserverForKeyPathOptionsContext(first, "title", NSKeyValueObservingOptionNew);
  m->addObserverForKeyPathOptionsContext(second, "title", NSKeyValueObservingOptionNew);
  first->then = [&] {
    m->removeObserverForKeyPath(second, "title");
    m->addObserverForKeyPathOptionsContext(third, "title", NSKeyValueObservingOptionNew);
    first->then = nullptr;
  };
  m->setTitle("a");
  EXPECT_TRUE(second->seen.empty() && third->seen.empty());
  m->removeObserverForKeyPath(third, "title");

  m->addObserverForKeyPathOptionsContext(third, "duration", NSKeyValueObservingOptionNew);
  third->then = [] { throw NSException(NSGenericException, "no"); };
  EXPECT_THROW(m->setDuration(1), NSException);
  third->then = nullptr;
  m->setDuration(2);
  EXPECT_EQ(third->seen.size(), 2u);
  third = nullptr;  // an observer may be destroyed without being removed first
  m->setDuration(3);

  Weak<Movie> film = m;  // so may the observed object, unless the next observer retains it
  m->addObserverForKeyPathOptionsContext(second, "title", both);
  first->then = [&] {
    m->removeObserverForKeyPath(first, "title");
    m = nullptr;
  };
  second->keeps = true;
  m->setTitle("b");
  EXPECT_EQ(first->seen.size(), 2u);
  EXPECT_EQ(second->seen, Seen{"title 1 a > b (null)"});
  EXPECT_TRUE(film);
  second->kept = nullptr;
  EXPECT_FALSE(film);
}

class Parting : public NSObject {  // releases its last owner as soon as its position changes
  OBJECT(Parting, NSObject)
  PROPERTY(int, place, setPlace)
  void init() override { setObservesItself(true); }
  void dealloc() override {
    if (gone) *gone = true;
  }
  bool observesOwnKey(Key key) const override { return key == "place"; }
  void observeValueForKeyPathOfObjectChangeContext(Key, const Object&, const NSKeyValueChange&, const void*) override {
    if (leave) leave();
  }
  std::function<void()> leave;
  bool* gone = nullptr;
};
IMPLEMENT(Parting)

TEST(Observing, AnObjectEndsOnceAllHaveHeardWhoeverLetsGoOfItMeanwhile) {
  for (bool onOtherThread : {false, true})
    for (bool isObserved : {false, true}) {
      bool gone = false;
      auto observer = make<Observer>();
      auto owner = make<Parting>();
      owner->gone = &gone;
      owner->leave = [&] {
        if (onOtherThread)
          std::thread([last = std::exchange(owner, nullptr)]() mutable { last = nullptr; }).join();
        else
          owner = nullptr;
        EXPECT_FALSE(gone);
      };
      if (isObserved) owner->addObserverForKeyPathOptionsContext(observer, "place", both);
      owner->setPlace(1);
      EXPECT_TRUE(gone) << onOtherThread << isObserved;
      EXPECT_EQ(observer->seen.size(), isObserved);
    }
}

class Lodger : public Movie {  // stops observing in its destructor, which may run at the end of the run loop's pass
  OBJECT(Lodger, Movie)
  void linger() { defersDestruction_ = true; }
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

TEST(Observing, TheOldValueMayBeAnObserverThatGoes) {
  auto host = make<Host>();
  auto last = make<Observer>();
  auto lodger = make<Lodger>();
  lodger->host = host.get();
  host->setAnything(lodger);
  host->addObserverForKeyPathOptionsContext(lodger, "anything", NSKeyValueObservingOptionNew);
  host->addObserverForKeyPathOptionsContext(last, "anything", NSKeyValueObservingOptionNew);
  lodger = nullptr;
  host->setAnything(nullptr);
  EXPECT_EQ(last->seen, (Seen{"anything 1 (null) > <null> (null)"}));
}

TEST(Observing, WhoHasLostItsLastOwnerCanStillTakeItsLeave) {
  auto host = make<Host>();
  Turn turn;
  auto lodger = make<Lodger>();
  lodger->linger();
  lodger->host = host.get();
  host->addObserverForKeyPathOptionsContext(lodger, "anything", 0);
  lodger = nullptr;
  host->setAnything("another guest");
}  // the object is destroyed here

TEST(Observing, ThoseWhoStayHearOnWhileOthersComeAndGoWithoutAWord) {
  auto film = movie("film"), sequel = movie("sequel");
  film->setSequel(sequel);
  std::vector<Ref<Observer>> staying;
  for (int i = 0; i < 100; ++i) {
    auto observer = make<Observer>();
    film->addObserverForKeyPathOptionsContext(observer, i % 2 ? "sequel.title" : "duration", 0);
    if (i % 10 < 2) staying.push_back(observer);
  }
  film->removeObserverForKeyPath(staying[2], "duration");
  film->setDuration(1);
  sequel->setTitle("after all");
  std::string heard;
  for (auto& observer : staying) heard += std::to_string(observer->seen.size());
  EXPECT_EQ(heard, "11011111111111111111");
}

}  // namespace
