#include <gtest/gtest.h>

#include <random>

#include "app/Classes/Framework/QVDModelObserver.h"
#include "tests/Log.h"
#include "tests/SteppedClock.h"

namespace {

// Records the changes that a screen would show, and keeps the positions of its items.
class ModelObservers : public testing::Test {
 protected:
  ModelObservers() {
    document->retainObjectsForKey("list");
    observer = make<QVDModelObserver>(document, "list");
    observer->setPreChangeNotificationBlock([this](auto&) { steps += "< "; });
    observer->setPostChangeNotificationBlock([this](auto&) { steps += ">"; });
    observer->setInsertBlock([this](auto& c) { note("+", c); });
    observer->setRemoveBlock([this](auto& c) { note("-", c); });
    observer->setMoveBlock([this](auto& c) { note(as<QVDModelObserverMoveCommand>(c)->initialIndex(), c); });
  }
  void note(auto what, const Ref<QVDModelObserverCommand>& command) {
    steps += format("%@%@:%d ", String(text(what)), command->model(), int(command->index()))->utf8();
  }
  static std::string text(const char* t) { return t; }
  static std::string text(int64_t from) { return std::to_string(from) + ">"; }

  void insert(uint64_t index, std::initializer_list<const char*> names) {
    std::vector<Object> all;
    for (auto name : names) all.push_back(named(name));
    document->addObjectsAtIndexForKey(make<NSArray>(std::move(all)), index, "list");
  }
  void remove(std::initializer_list<const char*> names) {
    std::vector<Object> all;
    for (auto name : names) all.push_back(named(name));
    document->removeObjectsForKey(make<NSArray>(std::move(all)), "list");
  }
  Object named(const std::string& name) {
    auto& object = objects[name];
    if (!object) object = String(name);
    return object;
  }
  std::string took() { return std::exchange(steps, ""); }

  // Starts animations that end when the test says so, or when the next animation of the same record starts.
  void animate() {
    auto begin = [this](auto& command) {
      auto former = std::exchange(ends[command->model()->description()->utf8()], command->animationCompletion());
      if (former) former(false);
    };
    observer->setInsertAnimationBlock(begin);
    observer->setRemoveAnimationBlock(begin);
    observer->setMoveAnimationBlock(begin);
  }
  void end(const std::string& name, bool finished = true) {
    if (auto end = std::exchange(ends[name], nullptr)) end(finished);
  }

  std::map<std::string, Object> objects;
  std::map<std::string, std::function<void(bool)>> ends;
  Ref<QVDPersistentDocument> document = make<QVDPersistentDocument>();
  Ref<QVDModelObserver> observer;
  std::string steps;
};

TEST_F(ModelObservers, HearNothingWithoutASource) {
  insert(0, {"a"});
  took();
  observer->setDataSource(nullptr);
  insert(1, {"b"});
  EXPECT_EQ(took(), "");
  document->releaseObjectsForKey("list");
  EXPECT_EQ(document->objectsForKey("list")->count(), 0u) << "nobody else holds the list";
  document->retainObjectsForKey("list");
}

TEST_F(ModelObservers, TellOfEachRecordThatGetsAnotherPlace) {
  insert(0, {"a", "b", "c", "d", "e"});
  EXPECT_EQ(took(), "< +a:0 +b:1 +c:2 +d:3 +e:4 >");
  insert(2, {"x"});
  EXPECT_EQ(took(), "< +x:2 2>c:3 3>d:4 4>e:5 >");
  remove({"b", "c"});
  EXPECT_EQ(took(), "< -b:1 2>x:1 -c:3 4>d:2 5>e:3 >");
}

TEST_F(ModelObservers, WaitUntilAllAnimationsHaveEnded) {
  insert(0, {"a", "b", "c"});
  animate();
  took();
  remove({"a"});
  end("a");
  end("b");
  EXPECT_EQ(took(), "< ");
  insert(2, {"a"});  // it returns at another position: this is a move, which must be shown, too
  for (auto name : {"a", "b"}) end(name);
  EXPECT_EQ(took(), "< ");
  end("c");
  EXPECT_EQ(took(), "0>a:2 1>b:0 2>c:1 >");

  remove({"b"});
  insert(0, {"d"});
  for (auto name : {"a", "b", "d"}) end(name);
  EXPECT_EQ(took(), "< < ");
  end("c", false);  // not stopped by another animation
  EXPECT_EQ(took(), "-b:0 +d:0 1>c:1 2>a:2 >");
}

TEST_F(ModelObservers, DropWhatIsPendingWhenTheListIsEmptied) {
  insert(0, {"a", "b"});
  animate();
  observer->setClearAllBlock([this](auto&) { steps += "cleared "; });
  took();
  auto moved = make<UIView>(), screen = make<UIView>();
  observer->setRemoveAnimationBlock([&](auto& command) {
    screen->addSubview(moved);
    command->setView(moved);
  });
  remove({"a"});
  EXPECT_EQ(moved->superview(), screen);
  remove({"b"});
  EXPECT_EQ(took(), "< < cleared >");
  EXPECT_FALSE(moved->superview());
}

// Blocks edit the list themselves, animations end in any order, and some screens don't wait for them.
TEST_F(ModelObservers, AlwaysEndWithTheListOnTheScreen) {
  animate();
  for (unsigned seed = 0; seed < 300; ++seed) {
    std::mt19937 random(seed);
    auto upTo = [&](size_t n) { return size_t(random() % n); };
    std::vector<Object> shown;
    int nested = 0;
    auto put = [&](const Ref<QVDModelObserverCommand>& command) {
      if (shown.size() <= size_t(command->index())) shown.resize(size_t(command->index()) + 1);
      shown[size_t(command->index())] = command->model();
    };
    std::function<void()> edit;
    auto maybeEdit = [&] {
      if (nested < 2 && upTo(10) == 0) ++nested, edit(), --nested;
    };
    edit = [&] {
      auto list = document->objectsForKey("list");
      if (upTo(2) && list->count()) {
        auto some = list->subarrayWithRange({upTo(list->count()), 1});
        document->removeObjectsForKey(some, "list");
      } else {
        auto name = "film" + std::to_string(upTo(12));
        if (list->indexOfObjectIdenticalTo(named(name)) == NSNotFound) insert(upTo(list->count() + 1), {name.c_str()});
      }
    };
    observer->setInsertBlock([&](auto& command) { put(command), maybeEdit(); });
    observer->setMoveBlock([&](auto& command) { put(command), maybeEdit(); });
    observer->setRemoveBlock([&](auto&) { maybeEdit(); });
    observer->setClearAllBlock([&](auto&) { shown.clear(); });
    for (size_t step = 0; step < 12; ++step) {
      if (upTo(3)) edit();
      for (auto& [name, its] : std::map(ends))
        if (upTo(3) == 0) end(name, upTo(4));
      if (upTo(8) == 0) observer->executeNow();
    }
    for (int round = 0; round < 50; ++round)
      for (auto& [name, its] : std::map(ends)) end(name);
    auto list = document->objectsForKey("list");
    shown.resize(list->count());
    ASSERT_EQ(shown, std::vector<Object>(list->begin(), list->end())) << "seed " << seed;
    document->removeAllObjectsForKey("list");
  }
}

}  // namespace
