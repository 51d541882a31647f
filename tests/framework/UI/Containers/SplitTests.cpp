#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWSplitViewController.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWStackViewController.h"
#include "tests/framework/UI/Containers/Screens.h"

namespace {

constexpr auto flexible = QWSplitViewConstraintsTypeFlexibleSize;
constexpr auto points = QWSplitViewConstraintsTypeFixedSizeInPixels;
constexpr auto ratio = QWSplitViewConstraintsTypeFixedSizeRatio;

Ref<QWSplitViewConstraints> constraintsOf(QWSplitViewConstraintsType type, CGFloat size = -1) {
  auto constraints = QWSplitViewConstraints::constraints();
  constraints->setType(type);
  constraints->setSize(size);
  return constraints;
}

TEST(SplitViews, DivideTheirLength) {
  using All = std::vector<Ref<QWSplitViewConstraints>>;
  const std::pair<All, const char*> cases[] = {
      {{constraintsOf(points, 300), constraintsOf(flexible), constraintsOf(flexible)}, "0+300 300+350 650+350 "},
      {{constraintsOf(ratio, 0.5), constraintsOf(flexible)}, "0+500 500+500 "},
      {{constraintsOf(points, 100), constraintsOf(ratio, 0.25)}, "0+100 100+250 "},
      {{constraintsOf(points, 800), constraintsOf(flexible), constraintsOf(points, 300)}, "0+800 800+-100 700+300 "}};
  auto split = make<QWSplitView>(CGRectMake(0, 0, 1000, 1000));
  for (auto orientation : {QWSplitViewOrientationHorizontal, QWSplitViewOrientationVertical})
    for (auto& [constraints, expected] : cases) {
      bool isVertical = orientation == QWSplitViewOrientationVertical;
      split->setOrientation(orientation);
      std::string ranges;
      for (auto& f : split->computeFramesForViewsWithConstraints(constraints)) {
        ranges +=
            format("%g+%g ", isVertical ? f.origin.y : f.origin.x, isVertical ? f.size.height : f.size.width)->utf8();
        EXPECT_EQ(isVertical ? f.size.width : f.size.height, 1000);
      }
      EXPECT_EQ(ranges, expected);
    }
}

class Splits : public ContainerTest {
 protected:
  Splits() { setSplitViewConstraints(*menu, constraintsOf(points, 100)); }
  // Returns the positions of the visible children.
  std::string positions() {
    std::string text;
    for (auto& view : split->splitView()->subviews())
      for (auto& c : {menu, films, notes})
        if (c->isViewLoaded() && c->view() == view)
          text += format("%s:%g+%g ", c->title()->utf8().c_str(), as<UIView>(view)->frame().origin.x,
                         as<UIView>(view)->frame().size.width)
                      ->utf8();
    return text;
  }
  void change(const Array& children, double duration = 0.4) {
    split->setViewControllersAnimationDurationStartAnimationBlockAnimationBlockEndAnimationBlock(
        children, duration, nullptr, nullptr, nullptr);
  }

  Ref<QWViewController> menu = child("menu"), films = child("films"), notes = child("notes");
  Ref<QWSplitViewController> split = make<QWSplitViewController>(arrayOf(menu, films));
};

TEST_F(Splits, ApplyTheConstraintsOfTheirChildren) {
  show(split);
  EXPECT_EQ(positions(), "menu:0+100 films:100+220 ");
  EXPECT_EQ(takeEvents(), "+menu +films menu! films! ");
  splitViewConstraints(*menu)->setSize(50.5);
  screen.clock.step();
  EXPECT_EQ(positions(), "menu:0+51 films:50+270 ") << "frames have whole pixels and no gaps";
}

TEST_F(Splits, ShowAndHideAPanel) {
  show(split);
  takeEvents();
  change(arrayOf(films));
  screen.clock.step(0.2);
  EXPECT_EQ(takeEvents(), "-menu ");
  EXPECT_EQ(containerViewController(*menu), split);
  settle();
  EXPECT_EQ(takeEvents(), "menu. ");
  EXPECT_EQ(positions(), "films:0+320 ");
  EXPECT_FALSE(containerViewController(*menu));
  EXPECT_EQ(films->view()->layer()->zPosition(), 0);

  // Shows the panel again before it has disappeared.
  change(arrayOf(menu, films));
  settle();
  change(arrayOf(films));
  screen.clock.step(0.2);
  change(arrayOf(menu, films));
  EXPECT_NEAR(menu->view()->layer()->presentationLayer()->frame().size.width, 50, 25)
      << "the animation continues from the current frame";
  settle();
  EXPECT_EQ(positions(), "menu:0+100 films:100+220 ");
  EXPECT_TRUE(menu->hasAppeared());
  EXPECT_EQ(films->view()->layer()->zPosition(), 0);

  change(nullptr);
  settle();
  EXPECT_EQ(positions(), "");
}

TEST_F(Splits, ApplyASizeThatIsSetDuringAnAnimation) {
  show(split);
  change(arrayOf(menu, films, notes));
  screen.clock.step(0.1);
  splitViewConstraints(*menu)->setSize(60);
  screen.clock.step(0.1);
  screen.window->setFrame(CGRectMake(0, 0, 480, 320));
  settle();
  EXPECT_EQ(positions(), "menu:0+60 films:60+210 notes:270+210 ");
}

TEST_F(Splits, AcceptAnotherListWhileTheyAreCovered) {
  show(split);
  navigation->pushViewControllerAnimated(make<UIViewController>(), false);
  settle();
  takeEvents();
  change(arrayOf(films, notes));
  screen.clock.step();
  EXPECT_EQ(takeEvents(), "");
  navigation->popViewControllerAnimated(false);
  settle();
  EXPECT_EQ(positions(), "films:0+160 notes:160+160 ");
  EXPECT_FALSE(containerViewController(*menu));
}

TEST_F(Splits, CallTheirBlocksForEachChild) {
  show(split);
  std::string calls;
  auto record = [&](const char* step) {
    return [&calls, step](const Ref<UIViewController>& child, QWSplitViewTransition state, CGRect start, CGRect end) {
      calls +=
          format("%s %s %d %g>%g, ", step, child->title()->utf8().c_str(), int(state), start.size.width, end.size.width)
              ->utf8();
    };
  };
  split->setViewControllersAnimationDurationStartAnimationBlockAnimationBlockEndAnimationBlock(
      arrayOf(films, notes), 0.4, record("from"), record("to"), record("end"));
  EXPECT_EQ(calls,
            "from menu 0 100>0, from films 2 220>160, from notes 1 0>160, "
            "to menu 0 100>0, to films 2 220>160, to notes 1 0>160, ");
  calls = "";
  settle();
  EXPECT_EQ(calls, "end menu 0 100>0, end films 2 220>160, end notes 1 0>160, ");
  EXPECT_EQ(positions(), "films:0+160 notes:160+160 ");
}

TEST_F(Splits, ShowTheBarItemsOfAnInnerContainer) {
  auto button = make<UIBarButtonItem>("Play", UIBarButtonItemStylePlain, nullptr, Selector());
  auto other = make<UIBarButtonItem>("Sort", UIBarButtonItemStylePlain, nullptr, Selector());
  films->setToolbarItems(arrayOf(button));
  films->navigationItem()->setRightBarButtonItem(button);
  menu->setToolbarItems(arrayOf(other));
  auto container = make<QWContainerViewController>(arrayOf(films));
  split->setViewControllers(arrayOf(menu, container));
  show(split);
  EXPECT_EQ(barOf(*split), "films: Play");
  EXPECT_TRUE(equal(split->toolbarItems(), arrayOf(other, button)));
  EXPECT_TRUE(equal(navigation->toolbar()->items(), arrayOf(other, button)));
}

// ---- stacks

TEST_F(Splits, AsStacksShowAllChildrenInLayers) {
  auto stack = make<QWStackViewController>(arrayOf(menu, films));
  EXPECT_FALSE(menu->isViewLoaded());
  show(stack);
  EXPECT_EQ(takeEvents(), "+menu +films menu! films! ");
  stack->setViewControllers(arrayOf(films, notes));
  settle();
  EXPECT_EQ(takeEvents(), "-menu menu. +notes notes! ");
  EXPECT_FALSE(containerViewController(*menu));
  EXPECT_TRUE(equal(stack->view()->subviews(), arrayOf(films->view(), notes->view())));
  screen.window->setFrame(CGRectMake(0, 0, 480, 320));
  settle();
  EXPECT_EQ(films->view()->frame(), stack->view()->bounds());

  auto close = make<UIView>(CGRectMake(0, 0, 44, 44));
  stack->view()->addSubview(close);
  navigation->pushViewControllerAnimated(make<UIViewController>(), true);
  settle();
  navigation->popViewControllerAnimated(true);
  settle();
  EXPECT_TRUE(equal(stack->view()->subviews(), arrayOf(films->view(), notes->view(), close)));
}

// A panel without content may remove itself while it loads.
TEST_F(Splits, AndStacksCanChangeWhileTheirChildrenLoad) {
  auto stack = make<QWStackViewController>(arrayOf(menu, films));
  menu->setViewDidLoadBlock([&](auto&) { stack->setViewControllers(arrayOf(films)); });
  show(stack);
  EXPECT_TRUE(equal(stack->view()->subviews(), arrayOf(films->view())));

  menu = child("menu");
  menu->setViewDidLoadBlock([&](auto&) { change(arrayOf(films, notes)); });
  split->setViewControllers(arrayOf(films, menu));
  show(split);
  EXPECT_EQ(positions(), "films:0+160 notes:160+160 ");
  auto additional = child("late");
  additional->setViewDidLoadBlock([&](auto&) { change(arrayOf(notes)); });
  change(arrayOf(additional, films));
  settle();
  EXPECT_EQ(positions(), "notes:0+320 ");
  EXPECT_TRUE(notes->hasAppeared() && !films->isShown() && !additional->isShown() && !menu->isShown());
}

TEST_F(Splits, AndStacksCanChangeWhileAChildAppears) {
  auto stack = make<QWStackViewController>(arrayOf(films));
  show(stack);
  menu->setViewWillAppearBlock([&](auto&, bool) { stack->setViewControllers(arrayOf(notes)); });
  stack->setViewControllers(arrayOf(menu));
  settle();
  EXPECT_TRUE(equal(stack->view()->subviews(), arrayOf(notes->view())));
  EXPECT_TRUE(notes->hasAppeared() && !menu->isShown() && !films->isShown());
}

TEST_F(Splits, AndStacksCanLoseAChildWhileTheyAppear) {
  for (bool removesItself : {true, false}) {
    menu = child("menu"), films = child("films");
    auto stack = make<QWStackViewController>(arrayOf(films, menu));
    auto& remover = removesItself ? menu : films;
    remover->setViewWillAppearBlock([&](auto&, bool) { stack->setViewControllers(arrayOf(films)); });
    show(stack);
    EXPECT_TRUE(films->hasAppeared() && !menu->isShown()) << removesItself;
    films->setViewWillAppearBlock(nullptr);
  }
}

}  // namespace
