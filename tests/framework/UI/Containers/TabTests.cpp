#include <cmath>

#include "framework/Classes/UI/Public/Controllers/Containers/QWBreadCrumbViewController.h"
#include "tests/Log.h"
#include "tests/framework/UI/Containers/Screens.h"

namespace {

// ---- the row of tab items

Ref<QWTabViewItem> itemOfWidth(CGFloat width) {
  auto item = make<QWTabViewItem>(CGRect());
  item->setContentEdgeInsets({10, width, 10, 0});
  return item;
}
std::string positionsOf(const Ref<QWTabView>& tabs) {
  std::string positions;
  for (auto& item : tabs->items()) {
    auto frame = as<UIView>(item)->frame();
    positions += format("%g+%g ", frame.origin.x, frame.size.width)->utf8();
  }
  return positions;
}

TEST(TabViews, ArrangeTheirItems) {
  auto tabs = make<QWTabView>(CGRectMake(0, 0, 320, 30));
  EXPECT_EQ(tabs->frame().size.height, 49);
  tabs->setItemsSpace(10);
  const struct {
    QWTabViewStyle style;
    UIEdgeInsets insets;
    const char* positions;
  } cases[] = {{QWTabViewStyleFill, {}, "0+100 110+100 220+100 "},
               {QWTabViewStyleFill, {0, 10, 0, 20}, "10+90 110+90 210+90 "},
               {QWTabViewStyleCenter, {}, "50+60 120+80 210+60 "},
               {QWTabViewStyleLeft, {}, "0+60 70+80 160+60 "},
               {QWTabViewStyleRight, {}, "260+60 170+80 100+60 "}};
  for (auto& c : cases) {
    tabs->setStyle(c.style);
    tabs->setContentInsets(c.insets);
    tabs->setItems(arrayOf(itemOfWidth(60), itemOfWidth(80), itemOfWidth(60)));
    EXPECT_EQ(positionsOf(tabs), c.positions) << c.style;
  }
  Log log;
  tabs->setItems(arrayOf(make<UIButton>(CGRect())));
  EXPECT_TRUE(log.has("Items must be of class QWTabViewItem."));
  EXPECT_EQ(tabs->items()->count(), 0);
}

// ---- tabs

class Tabs : public ContainerTest {
 protected:
  static std::string rowOf(QWTabViewController& tabs) {
    std::string row;
    for (auto& object : tabs.tabBar()->items()) {
      auto item = as<QWTabViewItem>(object);
      row += format("%s%d%s ", item->titleForState(UIControlStateNormal)->utf8().c_str(), int(item->position()),
                    item->selected() ? "*" : "")
                 ->utf8();
    }
    return row;
  }
  Ref<QWViewController> a = child("Aa"), b = child("Bb"), c = child("Cc");
};

TEST_F(Tabs, ShowTheChildWhoseItemIsTapped) {
  auto tabs = make<QWTabViewController>(arrayOf(a, b, c));
  std::string order;
  tabs->setWillSelectViewControllerBlock([&](auto&, uint64_t i) {
    order += format("will %d from %d, ", int(i), int(tabs->tabBar()->selectedIndex()))->utf8();
  });
  tabs->setDidSelectViewControllerBlock([&](auto&, uint64_t i) { order += format("did %d, ", int(i))->utf8(); });
  show(tabs);
  EXPECT_EQ(rowOf(*tabs), "Aa1* Bb2 Cc4 ");
  screen.tapButton("Bb");
  screen.finger.tapAgain();
  settle();
  EXPECT_EQ(rowOf(*tabs), "Aa1 Bb2* Cc4 ");
  EXPECT_EQ(order, "will 1 from 0, did 1, will 1 from 1, did 1, ");
  EXPECT_TRUE(b->hasAppeared() && !a->isShown());
  b->setTitle("Other");
  EXPECT_EQ(rowOf(*tabs), "Aa1 Other2* Cc4 ");

  auto size = tabs->view()->bounds().size;
  EXPECT_EQ(tabs->tabBar()->frame(), CGRectMake(0, size.height - 49, size.width, 49));
  tabs->setStyle(QWTabViewControllerStyleTop);
  EXPECT_EQ(tabs->tabBar()->frame(), CGRectMake(0, 0, size.width, 49));
  EXPECT_EQ(tabs->containerView()->frame(), CGRectMake(0, 49, size.width, size.height - 49));
}

TEST_F(Tabs, FormARowWithAnyTitles) {
  for (auto& tabs : {make<QWTabViewController>(arrayOf(a, b, c)),
                     Ref<QWTabViewController>(make<QWBreadCrumbViewController>(arrayOf(a, b, c)))}) {
    a->setTitle("Aa");
    show(tabs);
    a->setTitle("A far longer title");
    settle();
    CGFloat end = 0;
    for (auto& object : tabs->tabBar()->items()) {
      auto frame = as<UIView>(object)->frame();
      EXPECT_NEAR(frame.origin.x, end, 1);
      EXPECT_NEAR(CGRectGetMidY(frame), 49 / 2., 1);
      end = CGRectGetMaxX(frame);
    }
  }
}

TEST_F(Tabs, HaveAnIndicatorForTheSelectedOne) {
  auto tabs = make<QWTabViewController>(arrayOf(a, b));
  show(tabs);
  auto indicator = make<UIView>(CGRectMake(0, 0, 20, 4));
  tabs->tabBar()->setSelectedTabIndicatorView(indicator);
  settle();
  EXPECT_EQ(indicator->center().x, 80);
  tabs->setSelectedIndex(1);
  settle();
  EXPECT_EQ(indicator->center().x, 240);
}

TEST_F(Tabs, CanRemoveABlockWhileItRuns) {
  auto tabs = make<QWTabViewController>(arrayOf(a, b));
  int times = 0;
  tabs->setViewWillAppearEndBlock([&](auto& self, bool) {
    ++times;
    self->setViewWillAppearEndBlock(nullptr);
  });
  show(tabs);
  tabs->viewWillAppear(false);
  EXPECT_EQ(times, 1);
}

TEST_F(Tabs, AreStyledByTheBarOrByTheirScreens) {
  auto sheet =
      "{'QWTabViewController':{'tabBar':{%s}},"
      "'QWViewController':{'tabViewItem':{'defaultTextColor':'0x00FF00'}}}";
  const std::pair<const char*, Ref<UIColor>> cases[] = {
      {"'QWTabViewItem[position=QWTabViewItemPositionFirst]':{'defaultTextColor':'0xFF0000'}", UIColor::redColor()},
      {"", UIColor::greenColor()}};
  for (auto& [bar, color] : cases) {
    static int sheets = 0;
    QWStyleManager::defaultManager()->setTree(nullptr);
    auto text = format(sheet, bar)->utf8();
    QWStyleManager::defaultManager()->loadContentOfFile(folder.write(format("tabs%d.style", ++sheets), text));
    auto tabs = make<QWTabViewController>(arrayOf(child("Aa"), child("Bb")));
    show(tabs);
    auto first = as<UIButton>(tabs->tabBar()->items()->firstObject());
    EXPECT_TRUE(equal(first->titleColorForState(UIControlStateNormal), color)) << bar;
  }
}

// ---- bread crumbs

TEST_F(Tabs, OfBreadCrumbsNavigateAPath) {
  auto path = make<QWBreadCrumbViewController>(arrayOf(a, b));
  show(path);
  EXPECT_EQ(rowOf(*path), "Aa1 Bb4* ");
  auto width = tabViewItem(*a)->sizeThatFits({}).width;
  EXPECT_EQ(tabViewItem(*a)->frame().size.width, width);
  EXPECT_EQ(tabViewItem(*b)->frame().origin.x, std::floor(width));
  EXPECT_EQ(takeEvents(), "+Bb Bb! ") << "the screens before the last one don't appear";
  path->pushViewControllerAnimated(c, true);
  screen.clock.step(0.1);
  EXPECT_EQ(takeEvents(), "-Bb +Cc ");
  settle();
  EXPECT_EQ(takeEvents(), "Bb. Cc! ");
  EXPECT_EQ(rowOf(*path), "Aa1 Bb2 Cc4* ");

  path->popViewControllerAnimated(true);
  path->popViewControllerAnimated(true);
  path->popViewControllerAnimated(true);
  settle();
  EXPECT_EQ(rowOf(*path), "Aa8* ");
  EXPECT_TRUE(a->hasAppeared() && !b->isShown() && !c->isShown());
  EXPECT_FALSE(containerViewController(*b) || containerViewController(*c));

  path->setViewControllers(arrayOf(a, b, c));
  settle();
  screen.tapButton("Bb");
  screen.finger.tapAgain();
  settle();
  EXPECT_EQ(rowOf(*path), "Aa1 Bb4* ");
  path->popToRootViewControllerAnimated(false);
  path->popToRootViewControllerAnimated(true);
  settle();
  EXPECT_EQ(rowOf(*path), "Aa8* ");
}

TEST_F(Tabs, OfBreadCrumbsSupportAnyPath) {
  auto path = make<QWBreadCrumbViewController>(arrayOf(a, b, c));
  path->presentViewControllerAtIndexWithTransition(7, 0);
  path->popViewControllerAnimated(true);
  EXPECT_TRUE(equal(path->viewControllers(), arrayOf(a, b)));
  show(path);
  path->setViewControllers(make<NSArray>());
  path->popViewControllerAnimated(true);
  path->popToRootViewControllerAnimated(true);
  EXPECT_EQ(path->viewControllers()->count(), 0u);

  path->setViewControllers(arrayOf(a, b));
  settle();
  a->setViewWillAppearBlock([&](auto&, bool) { path->pushViewControllerAnimated(c, true); });
  path->popViewControllerAnimated(true);
  settle();
  EXPECT_EQ(rowOf(*path), "Aa1 Cc4* ") << "the first screen has pushed another one";
  EXPECT_TRUE(c->hasAppeared());
}

}  // namespace
