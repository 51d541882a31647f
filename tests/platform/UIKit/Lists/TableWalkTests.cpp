// Edits tables at random while they scroll, and compares them with the plain lists that they show.
#include <gtest/gtest.h>

#include <random>

#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UITableView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"

namespace {

struct Row {
  int id;
  CGFloat height;
};

class Lists : public NSObject, public UITableViewDataSource, public UITableViewDelegate {
  OBJECT(Lists, NSObject)
  std::vector<std::vector<Row>> sections;
  int createdCells = 0;

  int64_t numberOfSectionsInTableView(TableView) override { return int64_t(sections.size()); }
  int64_t tableViewNumberOfRowsInSection(TableView, int64_t s) override { return int64_t(sections[size_t(s)].size()); }
  Row& at(const IndexPath& path) { return sections[size_t(path->section())][size_t(path->row())]; }
  CGFloat tableViewHeightForRowAtIndexPath(TableView, const IndexPath& path) override { return at(path).height; }
  CGFloat tableViewHeightForHeaderInSection(TableView, int64_t) override { return 20; }
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) override {
    auto cell = table->dequeueReusableCellWithIdentifier("row");
    if (!cell) {
      ++createdCells;
      cell = make<UITableViewCell>(UITableViewCellStyleDefault, String("row"));
    }
    cell->setTag(at(path).id);
    return cell;
  }
};
IMPLEMENT(Lists)

class Walk {
 public:
  explicit Walk(unsigned seed) : random_(seed) {
    lists->sections = {newRows(30), newRows(3)};
    table->setRowHeight(30);
    table->setDelegate(Ref<UIScrollViewDelegate>(lists.get()));
    table->setDataSource(Ref<UITableViewDataSource>(lists.get()));
    screen.window->addSubview(table);
    screen.clock.step();
  }

  void step() {
    switch (randomBelow(6)) {
      case 0: table->setContentOffset({0, CGFloat(randomBelow(1500))}); break;
      case 1: select(); break;
      case 2: screen.clock.step(randomBelow(4) * 0.1); break;
      default: edit();
    }
    if (randomBelow(2)) table->layoutIfNeeded();
  }

  void check() {
    table->layoutIfNeeded();
    CGFloat y = 0, top = table->bounds().origin.y, bottom = top + table->bounds().size.height;
    size_t visibleCount = 0;
    for (size_t s = 0; s < lists->sections.size(); ++s) {
      y += 20;
      for (size_t r = 0; r < lists->sections[s].size(); ++r) {
        auto& row = lists->sections[s][r];
        auto path = NSIndexPath::indexPathForRowInSection(int64_t(r), int64_t(s));
        auto cell = table->cellForRowAtIndexPath(path);
        bool isVisible = row.height > 0 && y + row.height > top && y < bottom;
        ASSERT_EQ(bool(cell), isVisible) << "row " << r << " of section " << s;
        if (cell) {
          ++visibleCount;
          ASSERT_EQ(cell->tag(), row.id);
          ASSERT_EQ(cell->frame(), CGRectMake(0, y, 300, row.height));
          ASSERT_EQ(cell->selected(), row.id == selected_);
          ASSERT_EQ(cell->superview(), table);
        }
        if (row.id == selected_) {
          ASSERT_EQ(table->indexPathForSelectedRow()->compare(path), 0);
        }
        y += row.height;
      }
    }
    ASSERT_EQ(table->contentSize().height, y);
    ASSERT_EQ(bool(table->indexPathForSelectedRow()), selected_ >= 0);
    ASSERT_EQ(table->visibleCells()->count(), visibleCount);
  }

  Screen screen;
  Ref<Lists> lists = make<Lists>();
  Ref<UITableView> table = make<UITableView>(CGRectMake(0, 0, 300, 200), UITableViewStylePlain);

 private:
  int randomBelow(int n) { return int(random_() % unsigned(n)); }
  std::vector<Row> newRows(int maximum) {
    std::vector<Row> rows;
    for (int n = randomBelow(maximum + 1); n > 0; --n) rows.push_back(newRow());
    return rows;
  }
  Row newRow() { return {next_++, CGFloat(randomBelow(8) * 10)}; }
  void select() {
    auto section = randomBelow(int(lists->sections.size()));
    auto& rows = lists->sections[size_t(section)];
    if (rows.empty()) return;
    auto row = randomBelow(int(rows.size()));
    selected_ = rows[size_t(row)].id;
    table->selectRowAtIndexPathAnimatedScrollPosition(NSIndexPath::indexPathForRowInSection(row, section),
                                                      randomBelow(2), UITableViewScrollPositionNone);
  }
  void forgetSelectionOf(const Row& row) {
    if (row.id == selected_) selected_ = -1;
  }

  // Makes one block of updates: deletes some rows and sections, inserts others, and changes the heights of some rows.
  void edit() {
    static constexpr UITableViewRowAnimation animations[] = {UITableViewRowAnimationFade, UITableViewRowAnimationLeft,
                                                             UITableViewRowAnimationTop, UITableViewRowAnimationNone};
    auto animation = animations[randomBelow(4)];
    std::vector<Object> deletedRows, insertedRows;
    auto deletedSections = make<NSMutableIndexSet>(), insertedSections = make<NSMutableIndexSet>();
    auto& all = lists->sections;
    std::vector<std::vector<Row>> remaining;
    for (size_t s = 0; s < all.size(); ++s) {
      if (all.size() > 1 && randomBelow(15) == 0) {
        deletedSections->addIndex(s);
        for (auto& row : all[s]) forgetSelectionOf(row);
        continue;
      }
      remaining.emplace_back();
      for (size_t r = 0; r < all[s].size(); ++r)
        if (randomBelow(12) == 0) {
          deletedRows.push_back(NSIndexPath::indexPathForRowInSection(int64_t(r), int64_t(s)));
          forgetSelectionOf(all[s][r]);
        } else {
          remaining.back().push_back(all[s][r]);
        }
    }
    for (size_t s = 0; s <= remaining.size(); ++s)
      if (remaining.empty() || randomBelow(15) == 0) {
        remaining.insert(remaining.begin() + long(s), newRows(6));
        insertedSections->addIndex(s);
        ++s;
      }
    for (size_t s = 0; s < remaining.size(); ++s)
      for (size_t r = 0; r <= remaining[s].size(); ++r) {
        if (randomBelow(12) == 0) {
          remaining[s].insert(remaining[s].begin() + long(r), newRow());
          insertedRows.push_back(NSIndexPath::indexPathForRowInSection(int64_t(r), int64_t(s)));
        } else if (r < remaining[s].size() && randomBelow(20) == 0) {
          remaining[s][r].height = randomBelow(8) * 10;
        }
      }
    table->beginUpdates();
    all = remaining;
    table->insertRowsAtIndexPathsWithRowAnimation(make<NSArray>(std::move(insertedRows)), animation);
    table->deleteSectionsWithRowAnimation(deletedSections, animation);
    table->deleteRowsAtIndexPathsWithRowAnimation(make<NSArray>(std::move(deletedRows)), animation);
    table->insertSectionsWithRowAnimation(insertedSections, animation);
    table->endUpdates();
  }

  std::mt19937 random_;
  int next_ = 0, selected_ = -1;
};

TEST(TableWalks, MatchTheirListsAfterRandomEdits) {
  for (unsigned seed = 0; seed < 60 && !testing::Test::HasFatalFailure(); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    Walk walk(seed);
    for (int i = 0; i < 60 && !testing::Test::HasFatalFailure(); ++i) {
      walk.step();
      walk.check();
    }
  }
}

}  // namespace
