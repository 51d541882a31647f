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
  int made = 0;

  int64_t numberOfSectionsInTableView(TableView) override { return int64_t(sections.size()); }
  int64_t tableViewNumberOfRowsInSection(TableView, int64_t s) override { return int64_t(sections[size_t(s)].size()); }
  Row& at(const IndexPath& path) { return sections[size_t(path->section())][size_t(path->row())]; }
  CGFloat tableViewHeightForRowAtIndexPath(TableView, const IndexPath& path) override { return at(path).height; }
  CGFloat tableViewHeightForHeaderInSection(TableView, int64_t) override { return 20; }
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView table, const IndexPath& path) override {
    auto cell = table->dequeueReusableCellWithIdentifier("row");
    if (!cell) {
      ++made;
      cell = make<UITableViewCell>(UITableViewCellStyleDefault, String("row"));
    }
    cell->setTag(at(path).id);
    return cell;
  }
};
IMPLEMENT(Lists)

class Walk {
 public:
  explicit Walk(unsigned seed) : dice_(seed) {
    lists->sections = {some(30), some(3)};
    table->setRowHeight(30);
    table->setDelegate(Ref<UIScrollViewDelegate>(lists.get()));
    table->setDataSource(Ref<UITableViewDataSource>(lists.get()));
    screen.window->addSubview(table);
    screen.clock.step();
  }

  void step() {
    switch (upTo(6)) {
      case 0: table->setContentOffset({0, CGFloat(upTo(1500))}); break;
      case 1: select(); break;
      case 2: screen.clock.step(upTo(4) * 0.1); break;
      default: edit();
    }
    if (upTo(2)) table->layoutIfNeeded();
  }

  void check() {
    table->layoutIfNeeded();
    CGFloat y = 0, top = table->bounds().origin.y, bottom = top + table->bounds().size.height;
    size_t shown = 0;
    for (size_t s = 0; s < lists->sections.size(); ++s) {
      y += 20;
      for (size_t r = 0; r < lists->sections[s].size(); ++r) {
        auto& row = lists->sections[s][r];
        auto path = NSIndexPath::indexPathForRowInSection(int64_t(r), int64_t(s));
        auto cell = table->cellForRowAtIndexPath(path);
        bool isInSight = row.height > 0 && y + row.height > top && y < bottom;
        ASSERT_EQ(bool(cell), isInSight) << "row " << r << " of section " << s;
        if (cell) {
          ++shown;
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
    ASSERT_EQ(table->visibleCells()->count(), shown);
  }

  Screen screen;
  Ref<Lists> lists = make<Lists>();
  Ref<UITableView> table = make<UITableView>(CGRectMake(0, 0, 300, 200), UITableViewStylePlain);

 private:
  int upTo(int n) { return int(dice_() % unsigned(n)); }
  std::vector<Row> some(int most) {
    std::vector<Row> rows;
    for (int n = upTo(most + 1); n > 0; --n) rows.push_back(one());
    return rows;
  }
  Row one() { return {next_++, CGFloat(upTo(8) * 10)}; }
  void select() {
    auto section = upTo(int(lists->sections.size()));
    auto& rows = lists->sections[size_t(section)];
    if (rows.empty()) return;
    auto row = upTo(int(rows.size()));
    selected_ = rows[size_t(row)].id;
    table->selectRowAtIndexPathAnimatedScrollPosition(NSIndexPath::indexPathForRowInSection(row, section), upTo(2),
                                                      UITableViewScrollPositionNone);
  }
  void drop(const Row& row) {
    if (row.id == selected_) selected_ = -1;
  }

  // Makes one block of updates: deletes some rows and sections, inserts others, and changes the heights of some rows.
  void edit() {
    static constexpr UITableViewRowAnimation ways[] = {UITableViewRowAnimationFade, UITableViewRowAnimationLeft,
                                                       UITableViewRowAnimationTop, UITableViewRowAnimationNone};
    auto way = ways[upTo(4)];
    std::vector<Object> gone, come;
    auto goneSections = make<NSMutableIndexSet>(), newSections = make<NSMutableIndexSet>();
    auto& all = lists->sections;
    std::vector<std::vector<Row>> kept;
    for (size_t s = 0; s < all.size(); ++s) {
      if (all.size() > 1 && upTo(15) == 0) {
        goneSections->addIndex(s);
        for (auto& row : all[s]) drop(row);
        continue;
      }
      kept.emplace_back();
      for (size_t r = 0; r < all[s].size(); ++r)
        if (upTo(12) == 0) {
          gone.push_back(NSIndexPath::indexPathForRowInSection(int64_t(r), int64_t(s)));
          drop(all[s][r]);
        } else {
          kept.back().push_back(all[s][r]);
        }
    }
    for (size_t s = 0; s <= kept.size(); ++s)
      if (kept.empty() || upTo(15) == 0) {
        kept.insert(kept.begin() + long(s), some(6));
        newSections->addIndex(s);
        ++s;
      }
    for (size_t s = 0; s < kept.size(); ++s)
      for (size_t r = 0; r <= kept[s].size(); ++r) {
        if (upTo(12) == 0) {
          kept[s].insert(kept[s].begin() + long(r), one());
          come.push_back(NSIndexPath::indexPathForRowInSection(int64_t(r), int64_t(s)));
        } else if (r < kept[s].size() && upTo(20) == 0) {
          kept[s][r].height = upTo(8) * 10;
        }
      }
    table->beginUpdates();
    all = kept;
    table->insertRowsAtIndexPathsWithRowAnimation(make<NSArray>(std::move(come)), way);
    table->deleteSectionsWithRowAnimation(goneSections, way);
    table->deleteRowsAtIndexPathsWithRowAnimation(make<NSArray>(std::move(gone)), way);
    table->insertSectionsWithRowAnimation(newSections, way);
    table->endUpdates();
  }

  std::mt19937 dice_;
  int next_ = 0, selected_ = -1;
};

TEST(TableWalks, AlwaysShowWhatTheListsHold) {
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
