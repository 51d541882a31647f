#include "framework/Classes/Layout/QWBoxLayout.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWViewCellCache.h"
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewContentCellController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWViewControllerCellController.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/framework/UI/Lists/Rows.h"

namespace {

class HostedScreen : public QWViewController {
  OBJECT(HostedScreen, QWViewController)
  void viewWillAppear(bool animated) override {
    super::viewWillAppear(animated);
    events += "will ";
  }
  void viewDidAppear(bool animated) override {
    super::viewDidAppear(animated);
    events += "did ";
  }
  void viewDidDisappear(bool animated) override {
    super::viewDidDisappear(animated);
    events += "gone ";
  }
  std::string events;
};
IMPLEMENT(HostedScreen)

TEST_F(Rows, ContainScreens) {
  std::vector<Ref<HostedScreen>> screens;
  makeRow = [&] {
    auto row = make<QWViewControllerCellController>();
    screens.push_back(make<HostedScreen>());
    row->setViewController(screens.back());
    return row;
  };
  show(40);
  auto screenIn = [&](int64_t index) {
    return as<HostedScreen>(as<QWViewControllerCellController>(row(index))->viewController());
  };
  EXPECT_EQ(screenIn(0)->events, "will did ");
  EXPECT_EQ(screenIn(30)->events, "");
  EXPECT_EQ(screenIn(0)->view()->frame().origin, (CGPoint{10, 10}));
  EXPECT_EQ(screenIn(0)->view()->frame().size.width, 300);
  row(0)->setupView(cell(0));
  EXPECT_EQ(screenIn(0)->events, "will did ");

  list->tableView()->setContentOffset({0, 1000});
  screen.clock.step(1);
  EXPECT_EQ(screenIn(0)->events, "will did gone ");
  for (auto& visible : list->tableView()->visibleCells()) {  // a reused row must not show its former screen
    auto content = as<UITableViewCell>(visible)->contentView()->subviews();
    EXPECT_EQ(
        std::count_if(content->begin(), content->end(), [](auto& v) { return as<UIView>(v)->owner() != nullptr; }), 1);
  }
  list->tableView()->setContentOffset({0, 0});
  screen.clock.step(1);
  EXPECT_EQ(screenIn(0)->events, "will did gone will did ");
  screen.window->setRootViewController(nullptr);
  screen.clock.step(1);
  EXPECT_EQ(screenIn(0)->events, "will did gone will did gone ");
}

TEST_F(Rows, NotifyTheirScreensOfAppearances) {
  makeRow = [] {
    auto row = make<QWViewControllerCellController>();
    row->setViewController(make<HostedScreen>());
    row->setSizeBlock([](auto& row) { return CGSize{320, row->indexPath()->row() % 4 ? 60.0 : 200.0}; });
    return row;
  };
  auto navigation = make<UINavigationController>(Ref<UIViewController>(list));
  screen.window->setRootViewController(navigation);
  for (int i = 0; i < 60; ++i) texts->addObject(format("row %d", i));
  auto eventsOf = [&](int64_t index) -> std::string& {
    return as<HostedScreen>(as<QWViewControllerCellController>(row(index))->viewController())->events;
  };
  auto wronglyNotifiedRows = [&] {
    std::string rows;
    auto& table = *list->tableView();
    for (int64_t i = 0; i < 60; ++i) {
      bool isVisible = CGRectIntersectsRect(table.rectForRowAtIndexPath(at(i)), table.bounds());
      if (eventsOf(i).ends_with("did ") != isVisible) rows += std::to_string(i) + " ";
    }
    return rows;
  };
  screen.clock.step(1);
  EXPECT_EQ(wronglyNotifiedRows(), "");
  for (CGFloat endY : {100, 100, 440, 440, 440}) {  // flicks forwards and back
    screen.finger.drag({100, 540 - endY}, {100, endY}, 0.05);
    screen.clock.step(6);
    EXPECT_EQ(wronglyNotifiedRows(), "");
  }

  auto first = as<NSIndexPath>(list->tableView()->indexPathsForVisibleRows()->firstObject())->row();
  eventsOf(first) = "";
  navigation->pushViewControllerAnimated(make<UIViewController>(), false);
  screen.clock.step(1);
  navigation->popViewControllerAnimated(false);
  screen.clock.step(1);
  EXPECT_EQ(eventsOf(first), "gone will did ") << "the screen is notified once, although the table is reloaded";
}

class TextContent : public QWCollectionCellContentViewController {
  OBJECT(TextContent, QWCollectionCellContentViewController)
  void viewDidLoad() override {
    super::viewDidLoad();
    ++loaded;
    auto label = make<UILabel>();
    label->setNumberOfLines(0);
    label->setTag(4);
    layoutBox(view()).addLayoutBox(label);
  }
  void viewWillAppear(bool animated) override {
    super::viewWillAppear(animated);
    as<UILabel>(view()->viewWithTag(4))->setText(as<NSString>(value()));
  }
  static inline int loaded = 0;
};
IMPLEMENT(TextContent)

TEST_F(Rows, AreAsHighAsTheirContent) {
  TextContent::loaded = 0;
  QWViewCellCache::sharedInstance()->clearCache();
  makeRow = [] { return make<QWTableViewContentCellController>(make<TextContent>()); };
  texts->addObject("a text that goes on and on until it needs more than one line on a phone, or on any other");
  show(100);
  EXPECT_GT(height(0), height(1) + 10);
  EXPECT_LT(TextContent::loaded, 40);
  auto label = as<UILabel>(cell(1)->contentView()->viewWithTag(4));
  EXPECT_EQ(label->text()->utf8(), "row 0");
  EXPECT_GE(label->frame().size.height, label->sizeThatFits({320, 1e6}).height - 1);

  auto lines = make<NSMutableString>("one");
  row(1)->setValue(lines);
  for (int i = 0; i < 3; ++i) {  // the row must adapt to each change of its content's height
    lines->appendString("\nmore");
    label->setText(lines);
    screen.clock.step(1);
    EXPECT_NEAR(height(1), label->sizeThatFits({320, 1e6}).height + 1, 1);
  }
}

}  // namespace
