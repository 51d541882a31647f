#include <random>

#include "framework/Classes/UI/Public/Grid/QWGridCollectionViewController.h"
#include "framework/Classes/UI/Public/Grid/QWGridTableViewCellController.h"
#include "platform/UIKit/Views/UILabel.h"
#include "platform/UIKit/Views/UIWindow.h"
#include "tests/Finger.h"

namespace {

class GridsOfRows : public testing::Test {
 protected:
  GridsOfRows() {
    screen.window->setFrame({{}, {320, 500}});
    factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [this](auto& text, auto&) {
      auto column = make<QWTableViewCellController>();
      column->setText(as<NSString>(text));
      column->setSelectionBlock([this](auto& chosen) {
        told += chosen->text()->utf8() + " ";
        if (whenChosen) whenChosen();
      });
      column->setViewDidAppearBlock([this](auto& column, auto&) { appeared.insert(column->text()->utf8()); });
      column->setViewDidDisappearBlock([this](auto& column, auto&) { appeared.erase(column->text()->utf8()); });
      return column;
    });
  }
  ~GridsOfRows() override { screen.window->setHidden(true); }
  void show(int count) {
    for (int i = 0; i < count; ++i) texts->addObject(another());
    grid->setupWithCollectionFactory(texts, factory);
    screen.window->setRootViewController(grid);
    screen.clock.step(1);
  }
  String another() { return format("%d", ++made); }
  Array two() {
    auto first = another();
    return arrayOf(first, another());
  }
  // Returns the texts of the cells, row by row.
  std::string shown() {
    std::string all;
    for (auto& cell : grid->tableView()->visibleCells()) {
      for (int64_t column = 0; column < grid->numberOfColumns(); ++column) {
        auto its = as<QWUITableViewCell>(as<UITableViewCell>(cell)->contentView()->viewWithTag(3458 + column));
        if (its && !its->hidden()) all += its->textLabel()->text()->utf8() + " ";
      }
      all += "| ";
    }
    return all;
  }
  std::string expected() {
    std::string all;
    auto columns = grid->numberOfColumns();
    auto visible = grid->tableView()->indexPathsForVisibleRows();
    for (auto& each : visible) {
      for (auto i = as<NSIndexPath>(each)->row() * columns, end = i + columns; i < end && i < texts->count(); ++i)
        all += as<NSString>(texts->objectAtIndex(i))->utf8() + " ";
      all += "| ";
    }
    return all;
  }

  Screen screen;
  int made = 0;
  std::string told;
  std::function<void()> whenChosen;
  std::set<std::string> appeared;
  Ref<QWArrayCollection> texts = make<QWArrayCollection>();
  Ref<QWCollectionCellControllerFactory> factory = make<QWCollectionCellControllerFactory>();
  Ref<QWGridCollectionViewController> grid = make<QWGridCollectionViewController>();
};

TEST_F(GridsOfRows, ShowTheirObjectsSideBySide) {
  show(7);
  EXPECT_EQ(shown(), "1 2 | 3 4 | 5 6 | 7 | ");
  EXPECT_EQ(grid->tableView()->rectForRowAtIndexPath(NSIndexPath::indexPathForRowInSection(0, 0)).size.height, 100);
  texts->addObjectsFromArray(arrayOf("8", "9", "10"));
  screen.clock.step(1);
  EXPECT_EQ(shown(), "1 2 | 3 4 | 5 6 | 7 8 | 9 10 | ");
  texts->removeObjectAtIndex(0);
  screen.clock.step(1);
  EXPECT_EQ(shown(), "2 3 | 4 5 | 6 7 | 8 9 | 10 | ");
  grid->setSize({5, 3});
  screen.clock.step(1);
  EXPECT_EQ(shown(), "2 3 4 | 5 6 7 | 8 9 10 | ");
  grid->setSize({5, 0});
  EXPECT_EQ(grid->numberOfColumns(), 1);
}

TEST_F(GridsOfRows, StackTheirColumnsWhenTheyScrollSideways) {
  grid->setSize({4, 3});
  grid->setOrientation(1);
  show(10);
  EXPECT_EQ(grid->numberOfColumns(), 4);
  auto place = [&](int64_t column) {
    auto cell = grid->subControllerForRowColumn(0, column)->tableViewCell();
    return cell->convertRectToView(cell->bounds(), screen.window);
  };
  CGFloat above = 0;
  for (int64_t column = 0; column < 4; ++column) {
    EXPECT_GE(place(column).size.height, 100);
    EXPECT_LE(CGRectGetMaxX(place(column)), 107);
    EXPECT_GT(place(column).origin.y, above);
    above = CGRectGetMaxY(place(column));
  }
}

TEST_F(GridsOfRows, SelectOneColumn) {
  show(4);
  screen.finger.tap({240, 50});
  EXPECT_EQ(told, "2 ");
  screen.finger.drag({240, 50}, {200, 50});
  EXPECT_EQ(told, "2 ");
}

TEST_F(GridsOfRows, KeepTheSelectionOnItsObject) {
  grid->setStickySelectionEnabled(true);
  show(10);
  screen.finger.tap({240, 150});
  auto chosen = [&] {
    auto path = grid->gridItemSelectedIndexPath();
    return path ? grid->subControllerForRowColumn(path->row(), path->indexAtPosition(2))->text()->utf8() : "none";
  };
  EXPECT_EQ(chosen(), "4");
  EXPECT_TRUE(grid->subControllerForRowColumn(1, 1)->tableViewCell()->selected());
  texts->removeObjectAtIndex(0);
  screen.clock.step(1);
  EXPECT_EQ(chosen(), "4");
  EXPECT_TRUE(grid->subControllerForRowColumn(1, 0)->tableViewCell()->selected());
  EXPECT_FALSE(grid->subControllerForRowColumn(1, 1)->tableViewCell()->selected());
  texts->removeAllObjects();
  EXPECT_EQ(chosen(), "none");
}

// The tapped item must stay the marked one, however the list changes.
TEST_F(GridsOfRows, MarkTheChosenItem) {
  grid->setStickySelectionEnabled(true);
  show(10);
  auto refresh = [&] { texts->setCollectionObjects(texts->allObjects()->copied()), screen.clock.step(1); };
  auto marked = [&] {
    std::string all;
    auto columns = grid->subControllers();
    for (auto& each : columns) {
      auto column = as<QWTableViewCellController>(each);
      if (auto cell = column->tableViewCell(); cell && cell->selected()) all += column->text()->utf8() + " ";
    }
    return all;
  };
  refresh();
  screen.finger.tap({240, 150});
  EXPECT_EQ(marked(), "4 ");
  screen.finger.drag({240, 150}, {240, 142});
  EXPECT_EQ(marked(), "4 ") << "a short drag chooses nothing";
  grid->subControllerForRowColumn(1, 1)->setText("new");
  EXPECT_NE(shown().find("3 new "), std::string::npos);

  whenChosen = [&] { texts->insertObjectAtIndex("first", 0); };
  screen.finger.tap({80, 150});
  screen.clock.step(1);
  EXPECT_EQ(marked(), "3 ");
  whenChosen = [&] { texts->removeObjectAtIndex(0); };
  screen.finger.tap({80, 50});
  screen.clock.step(1);
  EXPECT_EQ(marked(), "") << "it has removed itself";
}

// Edits, scrolls and resizes the grid, also from within its own rows, and compares it with the collection.
TEST_F(GridsOfRows, AlwaysShowTheirCollection) {
  show(40);
  std::mt19937 random(1);
  auto below = [&](int64_t n) { return int64_t(random() % uint64_t(std::max<int64_t>(1, n))); };
  for (int step = 0; step < 300; ++step) {
    switch (below(8)) {
      case 0: texts->insertObjectAtIndex(another(), below(texts->count() + 1)); break;
      case 1: texts->addObjectsFromArray(two()); break;
      case 2:
        if (texts->count()) texts->removeObjectAtIndex(below(texts->count()));
        break;
      case 3: grid->tableView()->setContentOffset({0, double(below(1000))}); break;
      case 4: grid->setSize({5, double(1 + below(4))}); break;
      case 5:
        if (below(4) == 0) texts->setCollectionObjects(below(2) ? two() : texts->allObjects()->copied());
        break;
      case 6: screen.clock.step(0.1); break;
      default: screen.clock.step(1);
    }
    if (below(3)) continue;
    screen.clock.step(1);
    ASSERT_EQ(shown(), expected()) << "step " << step;
    std::set<NSObject*> cells;
    auto isShared = [&](auto& column) {
      auto cell = as<QWTableViewCellController>(column)->view();
      return cell && !cells.insert(cell.root()).second;
    };
    auto columns = grid->subControllers();
    ASSERT_TRUE(std::none_of(columns->begin(), columns->end(), isShared)) << "step " << step;
  }
  screen.clock.step(1);
  std::set<std::string> inSight;
  auto rows = expected();
  for (size_t from = 0, to; (to = rows.find(' ', from)) != rows.npos; from = to + 1)
    if (rows[from] != '|') inSight.insert(rows.substr(from, to - from));
  EXPECT_EQ(appeared, inSight);
}

}  // namespace
