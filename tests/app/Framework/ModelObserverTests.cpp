/*
 * Checks how QVDModelObserver translates edits of a document's list into commands to remove, move
 * and insert records, enclosed by a notification before and after. The fixture writes these into
 * one string, where "<" and ">" mark the enclosing notifications. Once a test has called animate,
 * it decides itself when animations end, so several edits can overlap before their commands are
 * carried out. The last test replaces the string with a simulated screen and compares that with
 * the list after random edits.
 */
#include <gtest/gtest.h>

#include <random>

#include "app/Classes/Framework/QVDModelObserver.h"
#include "tests/Log.h"
#include "tests/SteppedClock.h"

namespace {

// Records the changes that a screen would show. `named` returns the same object for equal names, because lists compare
// identities.
class ModelObservers : public testing::Test {
 protected:
  ModelObservers() {
    document->retainObjectsForKey("list");
    observer = make<QVDModelObserver>(document, "list");
    observer->setPreChangeNotificationBlock([this](auto&) { steps += "< "; });
    observer->setPostChangeNotificationBlock([this](auto&) { steps += ">"; });
    observer->setInsertBlock([this](auto& c) { note("+", c); });
    observer->setRemoveBlock([this](auto& c) { note("-", c); });
    // Only a move knows where the record came from, hence the cast. The starting index takes the
    // place of the sign, as in "2>c:3".
    observer->setMoveBlock([this](auto& c) { note(as<QVDModelObserverMoveCommand>(c)->initialIndex(), c); });
  }
  // Adds one command as sign or starting index, record, colon and new index. The overloads of text
  // choose the form by the type of the first argument.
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
  std::string takeSteps() { return std::exchange(steps, ""); }

  // Starts animations that end when the test says so, or when the next animation of the same record starts.
  void animate() {
    // Keeps the completion under the record's name. The new one is stored before the former one is
    // called, so that a call leading back here doesn't find the old completion again.
    auto begin = [this](auto& command) {
      auto formerCompletion =
          std::exchange(completions[command->model()->description()->utf8()], command->animationCompletion());
      if (formerCompletion) formerCompletion(false);
    };
    observer->setInsertAnimationBlock(begin);
    observer->setRemoveAnimationBlock(begin);
    observer->setMoveAnimationBlock(begin);
  }
  void endAnimation(const std::string& name, bool finished = true) {
    // Takes the completion out before calling it, so ending the same animation twice has no
    // effect. A record that isn't animated has none and is skipped.
    if (auto completion = std::exchange(completions[name], nullptr)) completion(finished);
  }

  std::map<std::string, Object> objects;
  std::map<std::string, std::function<void(bool)>> completions;
  Ref<QVDPersistentDocument> document = make<QVDPersistentDocument>();
  Ref<QVDModelObserver> observer;
  std::string steps;
};

TEST_F(ModelObservers, ReportNothingWithoutASource) {
  insert(0, {"a"});
  takeSteps();
  observer->setDataSource(nullptr);
  insert(1, {"b"});
  EXPECT_EQ(takeSteps(), "");
  // Gives up the hold taken in the constructor. If the observer still retained the list without a
  // source, its record would remain.
  document->releaseObjectsForKey("list");
  EXPECT_EQ(document->objectsForKey("list")->count(), 0u) << "nothing else retains the list";
  document->retainObjectsForKey("list");
}

TEST_F(ModelObservers, ReportEachRecordWhosePositionChanges) {
  insert(0, {"a", "b", "c", "d", "e"});
  EXPECT_EQ(takeSteps(), "< +a:0 +b:1 +c:2 +d:3 +e:4 >");
  insert(2, {"x"});
  // x pushes c, d and e one place down, while a and b keep their places and aren't mentioned.
  EXPECT_EQ(takeSteps(), "< +x:2 2>c:3 3>d:4 4>e:5 >");
  remove({"b", "c"});
  // The list was a, b, x, c, d, e. Removed records are named with their former index, so c has 3,
  // while x, d and e show both the old and the new one.
  EXPECT_EQ(takeSteps(), "< -b:1 2>x:1 -c:3 4>d:2 5>e:3 >");
}

TEST_F(ModelObservers, WaitUntilAllAnimationsHaveEnded) {
  insert(0, {"a", "b", "c"});
  animate();
  takeSteps();
  // b and c move up because of this, so three animations are running and the commands wait for the
  // last of them.
  remove({"a"});
  endAnimation("a");
  endAnimation("b");
  EXPECT_EQ(takeSteps(), "< ");
  insert(2, {"a"});  // the record returns at another position, which counts as a move
  for (auto name : {"a", "b"}) endAnimation(name);
  EXPECT_EQ(takeSteps(), "< ");
  endAnimation("c");
  // Both edits are merged into one set of commands, counted from the last state shown: a, b, c has
  // become b, c, a.
  EXPECT_EQ(takeSteps(), "0>a:2 1>b:0 2>c:1 >");

  remove({"b"});
  insert(0, {"d"});
  for (auto name : {"a", "b", "d"}) endAnimation(name);
  EXPECT_EQ(takeSteps(), "< < ");
  endAnimation("c", false);  // the animation was interrupted, but not by another one
  // From b, c, a to d, c, a. The record c went from 1 to 0 and back, and is reported although it
  // ends at its former index.
  EXPECT_EQ(takeSteps(), "-b:0 +d:0 1>c:1 2>a:2 >");
}

TEST_F(ModelObservers, DropPendingChangesWhenTheListIsEmptied) {
  insert(0, {"a", "b"});
  animate();
  observer->setClearAllBlock([this](auto&) { steps += "cleared "; });
  takeSteps();
  auto moved = make<UIView>(), screen = make<UIView>();
  // Replaces the block from animate and never keeps the completion, so this removal would wait for
  // ever if emptying the list didn't settle it.
  observer->setRemoveAnimationBlock([&](auto& command) {
    screen->addSubview(moved);
    // Tells the command which view is being animated, so the observer can take it off the screen
    // when it drops the command.
    command->setView(moved);
  });
  remove({"a"});
  EXPECT_EQ(moved->superview(), screen);
  remove({"b"});
  EXPECT_EQ(takeSteps(), "< < cleared >");
  EXPECT_FALSE(moved->superview());
}

// Blocks edit the list themselves, animations end in any order, and the observer is sometimes told not to wait for
// them.
TEST_F(ModelObservers, AlwaysEndWithTheListOnTheScreen) {
  animate();
  for (unsigned seed = 0; seed < 300; ++seed) {
    std::mt19937 random(seed);
    auto randomBelow = [&](size_t n) { return size_t(random() % n); };
    std::vector<Object> visibleModels;
    int nested = 0;
    // Writes the record to its new index and leaves old entries alone. That suffices because each
    // shifted record is reported: a, b, c without a first becomes b, c, c, and the final resize
    // cuts off the surplus.
    auto show = [&](const Ref<QVDModelObserverCommand>& command) {
      if (visibleModels.size() <= size_t(command->index())) visibleModels.resize(size_t(command->index()) + 1);
      visibleModels[size_t(command->index())] = command->model();
    };
    std::function<void()> edit;
    auto maybeEdit = [&] {
      // Edits from within a block may nest two deep at most, or one edit could trigger the next
      // without end.
      if (nested < 2 && randomBelow(10) == 0) ++nested, edit(), --nested;
    };
    edit = [&] {
      auto list = document->objectsForKey("list");
      if (randomBelow(2) && list->count()) {
        auto removed = list->subarrayWithRange({randomBelow(list->count()), 1});
        document->removeObjectsForKey(removed, "list");
      } else {
        auto name = "film" + std::to_string(randomBelow(12));
        // Names repeat among twelve films, and a record must not be in the list twice.
        if (list->indexOfObjectIdenticalTo(named(name)) == NSNotFound)
          insert(randomBelow(list->count() + 1), {name.c_str()});
      }
    };
    // The blocks refer to variables of this walk, so each walk has to set them anew.
    observer->setInsertBlock([&](auto& command) { show(command), maybeEdit(); });
    observer->setMoveBlock([&](auto& command) { show(command), maybeEdit(); });
    observer->setRemoveBlock([&](auto&) { maybeEdit(); });
    observer->setClearAllBlock([&](auto&) { visibleModels.clear(); });
    for (size_t step = 0; step < 12; ++step) {
      if (randomBelow(3)) edit();
      // Goes through a copy, because ending an animation can start others and thereby change the
      // map. One in four of the ended animations counts as interrupted.
      for (auto& [name, completion] : std::map(completions))
        if (randomBelow(3) == 0) endAnimation(name, randomBelow(4));
      // Carries out the waiting commands although animations are still running; their completions
      // may arrive later.
      if (randomBelow(8) == 0) observer->executeNow();
    }
    // Completions can lead to edits and these to new animations, so a single round wouldn't be
    // enough.
    for (int round = 0; round < 50; ++round)
      for (auto& [name, completion] : std::map(completions)) endAnimation(name);
    auto list = document->objectsForKey("list");
    visibleModels.resize(list->count());
    ASSERT_EQ(visibleModels, std::vector<Object>(list->begin(), list->end())) << "seed " << seed;
    // Emptied while the variables of this walk still exist, because the block for clearing refers
    // to them.
    document->removeAllObjectsForKey("list");
  }
}

}  // namespace
