#include <cmath>
#include <random>

#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Layout/QWBoxLayout.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionContentCellController.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewLayoutController.h"
#include "framework/Classes/UI/Public/Collection/QWSwipableCollectionCellContentViewController.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewContentCellController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/UIKit/Lists/UICollectionViewFlowLayout.h"
#include "tests/Finger.h"

namespace {

using Action = QWSwipableCollectionCellAction;
using Group = QWSwipableCollectionCellActionGroup;
constexpr auto reveal = QWSwipableCollectionCellActionGroupStyleReveal;
constexpr auto single = QWSwipableCollectionCellActionGroupStyleSingle;

class SwipedContent : public QWCollectionCellContentViewController {
  OBJECT(SwipedContent, QWCollectionCellContentViewController)
  void viewDidLoad() override {
    auto button = make<UIButton>(CGRectMake(10, 10, 40, 40));
    view()->addSubview(button);
    view()->setBackgroundColor(UIColor::whiteColor());
  }
  CGSize preferredSizeConstraintToSize(CGSize size) override { return {size.width, 100}; }
};
IMPLEMENT(SwipedContent)

class GrowingContent : public QWCollectionCellContentViewController {
  OBJECT(GrowingContent, QWCollectionCellContentViewController)
  void viewDidLoad() override {
    line = make<UIView>();
    layoutBox(line).setFixedSize({320, 60});
    layoutBox(view()).addLayoutBox(line);
  }
  void grow() { layoutBox(line).setFixedSize({320, 90}); }
  Ref<UIView> line;
};
IMPLEMENT(GrowingContent)

// A list of items that can be swiped, each 100 points high.
class Swipes : public testing::Test, protected Screen {
 protected:
  using Content = QWSwipableCollectionCellContentViewController;
  ~Swipes() override { window->setRootViewController(nullptr); }

  Ref<Action> action(const char* name, CGFloat width = 60) {
    auto result = Action::actionWithNameAction(name, [this, name] { calls += name; });
    result->setSetupActionViewAppearance([width](auto& button) {
      button->setContentEdgeInsets({0, width / 2, 0, width / 2});
    });
    return result;
  }
  void show(int count = 1) {
    auto factory = make<QWCollectionCellControllerFactory>();
    factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [this](auto& text, auto&) {
      auto content = make<Content>(make<SwipedContent>());
      if (prepare) prepare(content, as<NSString>(text)->utf8());
      auto item = make<QWCollectionContentCellController>(content);
      item->setSelectionCallback(QWCallback::callbackWithBlock([this](auto&) {
        calls += "chosen";
        return Object();
      }));
      return item;
    });
    for (int i = 0; i < count; ++i) items->addObject(format("%d", i));
    list = make<QWCollectionViewLayoutController>(make<UICollectionViewFlowLayout>(), items, factory);
    window->setRootViewController(list);
    clock.step(1);
  }
  Ref<QWCollectionCellController> item(int64_t index) const {
    return list->controllerAtIndexPath(NSIndexPath::indexPathForRowInSection(index, 0));
  }
  Ref<Content> content(int64_t index = 0) const {
    return as<Content>(as<QWCollectionContentCellController>(item(index))->contentViewController());
  }
  CGFloat offset() { return content()->scrollView()->contentOffset().x; }
  // Drags by this distance. The first ten points don't count, because they only distinguish a drag from a tap.
  void drag(CGFloat distance, double pause = 0.3) {
    finger.down({160, 50});
    auto threshold = distance < 0 ? -10 : 10;
    finger.move({CGFloat(160 + threshold), 50});
    finger.glide({160 + threshold + distance, 50}, 0.2);
    if (pause) finger.move({160 + threshold + distance, 50}, pause);
  }
  void swipe(CGFloat distance, double pause = 0.3) {
    drag(distance, pause);
    finger.up(pause ? 0.1 : 0);
    clock.step(1);
  }
  std::string takeCalls() { return std::exchange(calls, ""); }

  std::string calls;
  std::function<void(const Ref<Content>&, const std::string&)> prepare;
  Ref<QWArrayCollection> items = make<QWArrayCollection>();
  Ref<QWCollectionViewLayoutController> list;
};

TEST_F(Swipes, RevealButtons) {
  auto a = action("a"), b = action("b"), c = action("c");
  prepare = [&](auto& content, auto&) {
    content->setRightActions(Group::actionGroupWithStyleActions(reveal, arrayOf(a, b)));
    content->setLeftActions(Group::actionGroupWithStyleActions(reveal, arrayOf(c)));
  };
  show();
  EXPECT_EQ(width(*content()->rightActionsViewContainer()), 120);
  struct Case {
    CGFloat distance;
    double pause;
    CGFloat expectedOffset;
  };
  for (auto [distance, pause, expectedOffset] : {Case{-70, 0.3, 120}, Case{60, 0.3, 0}, Case{-50, 0.3, 0},
                                                 Case{-30, 0, 120}, Case{30, 0, 0}, Case{40, 0.3, -60}}) {
    content()->scrollView()->setContentOffset({expectedOffset == 0 && distance > 0 ? 100.0 : 0.0, 0});
    swipe(distance, pause);
    EXPECT_EQ(offset(), expectedOffset) << "dragged by " << distance;
  }
  finger.tap({30, 50});
  clock.step(1);
  EXPECT_EQ(takeCalls(), "c");
  EXPECT_EQ(offset(), 0);

  swipe(-70);
  finger.tap({100, 50});
  clock.step(1);
  EXPECT_EQ(offset(), 0) << "a tap on the content hides the buttons";
  EXPECT_EQ(takeCalls(), "");
  finger.tap({100, 50});
  EXPECT_EQ(takeCalls(), "chosen");
  finger.tap({30, 30});
  EXPECT_EQ(takeCalls(), "") << "a button in the content handles its touches itself";
  item(0)->setFlags(QWItemViewFlagNone);
  finger.tap({100, 50});
  EXPECT_EQ(takeCalls(), "") << "the item can't be selected";

  window->setFrame(CGRectMake(0, 0, 480, 320));
  clock.step(1);
  swipe(-70);
  finger.tap({470, 50});
  EXPECT_EQ(takeCalls(), "b") << "the buttons stay at the edge";
  window->setFrame(CGRectMake(0, 0, 320, 480));
  clock.step(1);

  swipe(-70);
  a->setEnabled(false);
  clock.step();
  EXPECT_EQ(offset(), 60);
  finger.tap({290, 50});
  clock.step(1);
  EXPECT_EQ(takeCalls(), "b");
  content()->setEnabled(false);
  swipe(-70);
  EXPECT_EQ(offset(), 0);
  EXPECT_TRUE(content()->rightActionsViewContainer()->hidden());
}

TEST_F(Swipes, PressNoButtonInTheContent) {
  prepare = [&](auto& content, auto&) {
    content->setRightActions(Group::actionGroupWithStyleActions(reveal, arrayOf(action("a"))));
  };
  show();
  auto button = as<UIButton>(list->view()->hitTestWithEvent({30, 30}, nullptr));
  ASSERT_TRUE(button);
  finger.down({30, 30});
  EXPECT_FALSE(button->highlighted()) << "the finger may be about to swipe, although the list is too short to scroll";
  clock.step(0.2);
  EXPECT_TRUE(button->highlighted());
  finger.up();
}

TEST_F(Swipes, CloseAgainWhileTheyAreStillOpening) {
  prepare = [&](auto& content, auto&) {
    content->setRightActions(Group::actionGroupWithStyleActions(reveal, arrayOf(action("a"), action("b"))));
  };
  show();
  finger.drag({160, 50}, {100, 50}, 0.1);
  ASSERT_TRUE(content()->scrollView()->isTooFastToTouch());
  swipe(50, 0);
  EXPECT_EQ(offset(), 0);
}

TEST_F(Swipes, StayOpenWhenItemsAreAdded) {
  prepare = [&](auto& content, auto&) {
    content->setRightActions(Group::actionGroupWithStyleActions(reveal, arrayOf(action("a"), action("b"))));
  };
  show(3);
  swipe(-70);
  items->addObject("new");
  list->collectionView()->collectionViewLayout()->invalidateLayout();
  clock.step(1);
  EXPECT_EQ(offset(), 120);
  finger.tap({310, 50});
  items->addObject("while it closes");
  clock.step(1);
  EXPECT_EQ(takeCalls(), "b");
  EXPECT_EQ(offset(), 0);
}

TEST_F(Swipes, SelectActionsByDistance) {
  auto a = action("a", 80), b = action("b", 30), c = action("c", 80);
  b->setEnabled(false);
  prepare = [&](auto& content, auto&) {
    content->setRightActions(Group::actionGroupWithStyleActions(single, arrayOf(a, b, c)));
  };
  show();
  EXPECT_EQ(width(*content()->rightActionsViewContainer()), 100);
  struct Case {
    CGFloat distance;
    const char* expectedAction;
  };
  for (auto [distance, expectedAction] : {Case{-90, ""}, Case{-110, "a"}, Case{-280, "c"}, Case{110, ""}}) {
    drag(distance);
    if (*expectedAction) {
      auto button = viewWithName(content()->rightActionsViewContainer(), expectedAction);
      EXPECT_EQ(button->frame().origin.x, 0) << "the button has moved in";
    }
    finger.up(0.1);
    clock.step(1);
    EXPECT_EQ(takeCalls(), expectedAction) << "dragged by " << distance;
    EXPECT_EQ(offset(), 0);
  }
}

TEST_F(Swipes, RunNoActionWhenTheFingerStopsTheList) {
  prepare = [&](auto& content, auto&) {
    content->setRightActions(Group::actionGroupWithStyleActions(single, arrayOf(action("a"))));
  };
  show(100);
  for (bool glides : {true, false}) {
    finger.drag({160, 400}, {160, 200}, 0.1);
    clock.step(glides ? 0.1 : 3);
    ASSERT_EQ(list->collectionView()->isTooFastToTouch(), glides);
    swipe(-110);
    EXPECT_EQ(takeCalls(), glides ? "" : "a");
  }
}

TEST_F(Swipes, PlayTheirAnimationFirst) {
  auto style = QWSwipableCollectionCellActionAnimationStyleBoundAndHighlight;
  auto a = Action::actionWithNameAnimationStyleAction("a", style, [this] { calls += "a"; });
  a->setSetupActionViewAppearance([](auto& button) { button->setContentEdgeInsets({0, 40, 0, 40}); });
  prepare = [&](auto& content, auto&) {
    content->setLeftActions(Group::actionGroupWithStyleActions(single, arrayOf(a)));
  };
  show();
  drag(130);
  finger.up(0.1);
  clock.step(0.5);
  EXPECT_TRUE(content()->isAnimatingPendingAction());
  EXPECT_EQ(offset(), -100);
  EXPECT_EQ(takeCalls(), "");
  swipe(130);
  clock.step(1);
  EXPECT_EQ(takeCalls(), "a") << "the action runs once, because touches are ignored during the animation";
  EXPECT_FALSE(content()->isAnimatingPendingAction());
  EXPECT_EQ(offset(), 0);
  EXPECT_TRUE(content()->scrollView()->bounces());

  a->setAnimationStyle(QWSwipableCollectionCellActionAnimationStyleSwipeContentRight);
  a->setAction([this] { items->removeAllObjects(); });
  swipe(130);
  EXPECT_EQ(items->count(), 0);
}

// Changes the size of an item while it opens or closes, in both kinds of lists.
TEST_F(Swipes, CompleteWhenTheirSizeChanges) {
  Ref<GrowingContent> growing;
  Ref<Content> swiped;
  items->addObject("row");
  for (bool inTable : {false, true}) {
    auto factory = make<QWCollectionCellControllerFactory>();
    factory->addItemForObjectOfClassWithControllerCreationBlock(
        NSString::theClass(), [&](auto&, auto&) -> Ref<QWCollectionCellController> {
          swiped = make<Content>(growing = make<GrowingContent>());
          swiped->setRightActions(Group::actionGroupWithStyleActions(reveal, arrayOf(action("a", 100))));
          if (inTable) return make<QWTableViewContentCellController>(swiped);
          return make<QWCollectionContentCellController>(swiped);
        });
    for (bool opens : {true, false})
      for (bool rotates : {true, false}) {
        SCOPED_TRACE(testing::Message() << (inTable ? "table" : "collection") << (opens ? ", opens" : ", closes")
                                        << (rotates ? ", turned" : ", grows"));
        window->setFrame(CGRectMake(0, 0, 320, 480));
        window->setRootViewController(
            inTable ? Ref<UIViewController>(make<QWTableCollectionViewController>(items, factory))
                    : make<QWCollectionViewLayoutController>(make<UICollectionViewFlowLayout>(), items, factory));
        clock.step(1);
        if (!opens) swipe(-70);
        finger.drag({160, 30}, {CGFloat(opens ? 80 : 240), 30}, 0.2);
        clock.step(0.1);
        auto currentOffset = swiped->scrollView()->contentOffset().x;
        ASSERT_TRUE(currentOffset > 0 && currentOffset < 100) << "the item must still be moving";
        rotates ? window->setFrame(CGRectMake(0, 0, 480, 320)) : growing->grow();
        clock.step(1);
        EXPECT_EQ(swiped->scrollView()->contentOffset().x, opens ? 100 : 0);
      }
  }
  window->setFrame(CGRectMake(0, 0, 320, 480));
}

// Cells are reused for items with other actions.
TEST_F(Swipes, ShowTheActionsOfTheirOwnItem) {
  std::map<std::string, Ref<Action>> actions;
  prepare = [&](auto& content, auto& name) {
    actions[name] = action("x");
    actions[name]->setName(name);
    content->setRightActions(Group::actionGroupWithStyleActions(reveal, arrayOf(actions[name])));
  };
  show(30);
  for (int i = 0; i <= 25; ++i) {
    list->collectionView()->setContentOffset({0, CGFloat(100 * i)});
    clock.step();
    auto scroll = content(i)->scrollView();
    scroll->setContentOffset({60, 0});
    std::string visibleActions;
    auto buttons = content(i)->rightActionsViewContainer()->subviews();
    for (auto& button : buttons)
      if (!as<UIView>(button)->hidden()) visibleActions += viewName(*button)->utf8() + " ";
    ASSERT_EQ(visibleActions, std::to_string(i) + " ");
  }
}

TEST_F(Swipes, WorkInTables) {
  auto a = action("a");
  auto content = make<Content>(make<SwipedContent>());
  content->setRightActions(Group::actionGroupWithStyleActions(reveal, arrayOf(a)));
  auto factory = make<QWCollectionCellControllerFactory>();
  factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [&](auto&, auto&) {
    auto row = make<QWTableViewContentCellController>(content);
    row->setSelectionCallback(QWCallback::callbackWithBlock([this](auto&) {
      calls += "chosen";
      return Object();
    }));
    return row;
  });
  items->addObject("row");
  auto table = make<QWTableCollectionViewController>(items, factory);
  window->setRootViewController(table);
  clock.step(1);
  swipe(-50);
  EXPECT_EQ(content->scrollView()->contentOffset().x, 60);
  finger.tap({300, 50});
  clock.step(1);
  EXPECT_EQ(takeCalls(), "a");
  EXPECT_EQ(content->scrollView()->contentOffset().x, 0);
  finger.tap({100, 50});
  EXPECT_EQ(takeCalls(), "chosen");
}

// Drags, taps, edits and rotates at random. In the end, every item must be at a position that its buttons allow, and
// respond to touches.
TEST_F(Swipes, StayUsableAfterAnyEvents) {
  int createdItems = 0;
  prepare = [&](auto& content, auto&) {
    auto first = action("a"), other = action("b");
    first->setAnimationStyle(QWSwipableCollectionCellActionAnimationStyle(++createdItems % 4));
    content->setRightActions(
        Group::actionGroupWithStyleActions(createdItems % 2 ? reveal : single, arrayOf(first, other)));
    content->setLeftActions(
        Group::actionGroupWithStyleActions(createdItems % 3 ? reveal : single, arrayOf(other, first)));
  };
  show(12);
  for (unsigned seed = 0; seed < 15; ++seed) {
    std::mt19937 random(seed);
    auto randomBelow = [&](int count) { return int(random() % unsigned(count)); };
    std::string walk;
    for (int i = 0; i < 30; ++i) {
      int step = randomBelow(7);
      walk += char('a' + step);
      CGPoint from{CGFloat(randomBelow(320)), CGFloat(randomBelow(480))};
      if (step <= 2) finger.drag(from, {CGFloat(randomBelow(320)), from.y + randomBelow(20)}, 0.01 * randomBelow(40));
      if (step == 3) finger.tap(from);
      if (step == 4) finger.drag(from, {from.x, CGFloat(randomBelow(480))});
      if (step == 5) items->insertObjectsAtIndexes(arrayOf(format("n%d", createdItems)), make<NSIndexSet>(uint64_t(0)));
      if (step == 6 && items->count() > 8) items->removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(randomBelow(8))));
      clock.step(0.01 * randomBelow(60));
    }
    clock.step(3);
    SCOPED_TRACE(testing::Message() << "seed " << seed << ", walk " << walk);
    auto paths = list->visibleIndexPaths();
    for (auto& path : paths) {
      auto each = content(as<NSIndexPath>(path)->item());
      ASSERT_FALSE(each->isAnimatingPendingAction());
      ASSERT_EQ(each->scrollView()->delegate(), Ref<UIScrollViewDelegate>(each));
      auto currentOffset = each->scrollView()->contentOffset().x;
      auto left = width(*each->leftActionsViewContainer()), right = width(*each->rightActionsViewContainer());
      ASSERT_TRUE((currentOffset >= -left && currentOffset <= right) || std::abs(currentOffset) == 320)
          << currentOffset;
    }
  }
}

}  // namespace
