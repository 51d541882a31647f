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
      column->setSelectionBlock([this](auto& column) {
        selections += column->text()->utf8() + " ";
        if (onSelection) onSelection();
      });
      column->setViewDidAppearBlock([this](auto& column, auto&) { appeared.insert(column->text()->utf8()); });
      column->setViewDidDisappearBlock([this](auto& column, auto&) { appeared.erase(column->text()->utf8()); });
      return column;
    });
  }
  ~GridsOfRows() override { screen.window->setHidden(true); }
  void show(int count) {
    for (int i = 0; i < count; ++i) texts->addObject(newText());
    grid->setupWithCollectionFactory(texts, factory);
    screen.window->setRootViewController(grid);
    screen.clock.step(1);
  }
  String newText() { return format("%d", ++createdTexts); }
  Array twoTexts() {
    auto first = newText();
    return arrayOf(first, newText());
  }
  // Returns the texts of the visible cells, row by row.
  std::string cellTexts() {
    std::string all;
    for (auto& cell : grid->tableView()->visibleCells()) {
      for (int64_t column = 0; column < grid->numberOfColumns(); ++column) {
        auto columnCell = as<QWUITableViewCell>(as<UITableViewCell>(cell)->contentView()->viewWithTag(3458 + column));
        if (columnCell && !columnCell->hidden()) all += columnCell->textLabel()->text()->utf8() + " ";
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
  int createdTexts = 0;
  std::string selections;
  std::function<void()> onSelection;
  std::set<std::string> appeared;
  Ref<QWArrayCollection> texts = make<QWArrayCollection>();
  Ref<QWCollectionCellControllerFactory> factory = make<QWCollectionCellControllerFactory>();
  Ref<QWGridCollectionViewController> grid = make<QWGridCollectionViewController>();
};

TEST_F(GridsOfRows, ShowTheirObjectsSideBySide) {
  show(7);
  EXPECT_EQ(cellTexts(), "1 2 | 3 4 | 5 6 | 7 | ");
  EXPECT_EQ(grid->tableView()->rectForRowAtIndexPath(NSIndexPath::indexPathForRowInSection(0, 0)).size.height, 100);
  texts->addObjectsFromArray(arrayOf("8", "9", "10"));
  screen.clock.step(1);
  EXPECT_EQ(cellTexts(), "1 2 | 3 4 | 5 6 | 7 8 | 9 10 | ");
  texts->removeObjectAtIndex(0);
  screen.clock.step(1);
  EXPECT_EQ(cellTexts(), "2 3 | 4 5 | 6 7 | 8 9 | 10 | ");
  grid->setSize({5, 3});
  screen.clock.step(1);
  EXPECT_EQ(cellTexts(), "2 3 4 | 5 6 7 | 8 9 10 | ");
  grid->setSize({5, 0});
  EXPECT_EQ(grid->numberOfColumns(), 1);
}

TEST_F(GridsOfRows, StackTheirColumnsWhenTheyScrollHorizontally) {
  grid->setSize({4, 3});
  grid->setOrientation(1);
  show(10);
  EXPECT_EQ(grid->numberOfColumns(), 4);
  auto frameOf = [&](int64_t column) {
    auto cell = grid->subControllerForRowColumn(0, column)->tableViewCell();
    return cell->convertRectToView(cell->bounds(), screen.window);
  };
  CGFloat previousBottom = 0;
  for (int64_t column = 0; column < 4; ++column) {
    EXPECT_GE(frameOf(column).size.height, 100);
    EXPECT_LE(CGRectGetMaxX(frameOf(column)), 107);
    EXPECT_GT(frameOf(column).origin.y, previousBottom);
    previousBottom = CGRectGetMaxY(frameOf(column));
  }
}

TEST_F(GridsOfRows, SelectOneColumn) {
  show(4);
  screen.finger.tap({240, 50});
  EXPECT_EQ(selections, "2 ");
  screen.finger.drag({240, 50}, {200, 50});
  EXPECT_EQ(selections, "2 ");
}

TEST_F(GridsOfRows, KeepTheSelectionOnItsObject) {
  grid->setStickySelectionEnabled(true);
  show(10);
  screen.finger.tap({240, 150});
  auto selectedText = [&] {
    auto path = grid->gridItemSelectedIndexPath();
    return path ? grid->subControllerForRowColumn(path->row(), path->indexAtPosition(2))->text()->utf8() : "none";
  };
  EXPECT_EQ(selectedText(), "4");
  EXPECT_TRUE(grid->subControllerForRowColumn(1, 1)->tableViewCell()->selected());
  texts->removeObjectAtIndex(0);
  screen.clock.step(1);
  EXPECT_EQ(selectedText(), "4");
  EXPECT_TRUE(grid->subControllerForRowColumn(1, 0)->tableViewCell()->selected());
  EXPECT_FALSE(grid->subControllerForRowColumn(1, 1)->tableViewCell()->selected());
  texts->removeAllObjects();
  EXPECT_EQ(selectedText(), "none");
}

// The tapped item must stay selected, however the list changes.
TEST_F(GridsOfRows, HighlightTheSelectedItem) {
  grid->setStickySelectionEnabled(true);
  show(10);
  auto refresh = [&] { texts->setCollectionObjects(texts->allObjects()->copied()), screen.clock.step(1); };
  auto selectedTexts = [&] {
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
  EXPECT_EQ(selectedTexts(), "4 ");
  screen.finger.drag({240, 150}, {240, 142});
  EXPECT_EQ(selectedTexts(), "4 ") << "a short drag selects nothing";
  grid->subControllerForRowColumn(1, 1)->setText("new");
  EXPECT_NE(cellTexts().find("3 new "), std::string::npos);

  onSelection = [&] { texts->insertObjectAtIndex("first", 0); };
  screen.finger.tap({80, 150});
  screen.clock.step(1);
  EXPECT_EQ(selectedTexts(), "3 ");
  onSelection = [&] { texts->removeObjectAtIndex(0); };
  screen.finger.tap({80, 50});
  screen.clock.step(1);
  EXPECT_EQ(selectedTexts(), "") << "the selected item has removed itself";
}

// Edits, scrolls and resizes the grid, also from within its own rows. In the end, it must show the collection.
TEST_F(GridsOfRows, AlwaysShowTheirCollection) {
  show(40);
  std::mt19937 random(1);
  auto randomBelow = [&](int64_t n) { return int64_t(random() % uint64_t(std::max<int64_t>(1, n))); };
  for (int step = 0; step < 300; ++step) {
    switch (randomBelow(8)) {
      case 0: texts->insertObjectAtIndex(newText(), randomBelow(texts->count() + 1)); break;
      case 1: texts->addObjectsFromArray(twoTexts()); break;
      case 2:
        if (texts->count()) texts->removeObjectAtIndex(randomBelow(texts->count()));
        break;
      case 3: grid->tableView()->setContentOffset({0, double(randomBelow(1000))}); break;
      case 4: grid->setSize({5, double(1 + randomBelow(4))}); break;
      case 5:
        if (randomBelow(4) == 0)
          texts->setCollectionObjects(randomBelow(2) ? twoTexts() : texts->allObjects()->copied());
        break;
      case 6: screen.clock.step(0.1); break;
      default: screen.clock.step(1);
    }
    if (randomBelow(3)) continue;
    screen.clock.step(1);
    ASSERT_EQ(cellTexts(), expected()) << "step " << step;
    std::set<NSObject*> cells;
    auto isShared = [&](auto& column) {
      auto cell = as<QWTableViewCellController>(column)->view();
      return cell && !cells.insert(cell.root()).second;
    };
    auto columns = grid->subControllers();
    ASSERT_TRUE(std::none_of(columns->begin(), columns->end(), isShared)) << "step " << step;
  }
  screen.clock.step(1);
  std::set<std::string> visibleTexts;
  auto rows = expected();
  for (size_t from = 0, to; (to = rows.find(' ', from)) != rows.npos; from = to + 1)
    if (rows[from] != '|') visibleTexts.insert(rows.substr(from, to - from));
  EXPECT_EQ(appeared, visibleTexts);
}

}  // namespace
