/*
 * Checks a table that manages sections of row controllers: inserting, deleting and moving rows,
 * collecting values by key, and lying on its side. RecordingTable is its own delegate and turns
 * each notification into a short text, so a test can compare what is visible with what was
 * reported. Deletions and moves by the viewer are simulated by calling the methods that a table
 * view would call on its data source and delegate.
 */
#include "app/Classes/Framework/QVDManagedTableViewController.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"

namespace {

// The events read "-a" for a deleted row, " 0>1" for a moved one and "=a" for a changed value,
// without separators in between.
class RecordingTable : public QVDManagedTableViewController, public QVDManagedTableViewDelegate {
  OBJECT(RecordingTable, QVDManagedTableViewController)
  void tableViewControllerCellControllerDidDelete(Table, Row row) override {
    events += "-" + textOf(row);
    // Called from within the deletion, so a test can change the sections before the table has
    // finished its own work.
    if (whenDeleted) whenDeleted();
  }
  void tableViewControllerCellControllerDidMoveFromIndexPathToIndexPath(Table, const IndexPath& from,
                                                                        const IndexPath& to) override {
    // Only the row numbers are noted, so a move into another section looks the same as one within
    // a section.
    events += format(" %d>%d", int(from->row()), int(to->row()))->utf8();
  }
  void tableViewControllerCellControllerValueDidChange(Table, Row row) override { events += "=" + textOf(row); }
  static std::string textOf(Row row) { return row->text()->utf8(); }
  std::string events;
  std::function<void()> whenDeleted;
};
IMPLEMENT(RecordingTable)

Ref<QWTableViewCellController> row(const char* text, uint64_t flags = QWItemViewFlagAll) {
  auto controller = make<QWTableViewCellController>();
  controller->setText(text);
  controller->setFlags(flags);
  return controller;
}

class ManagedTables : public testing::Test {
 protected:
  ManagedTables() { list->setManagedTableViewDelegate(list); }
  // Takes the table off the window while both still exist; the members are destroyed only after
  // this body.
  ~ManagedTables() override { screen.window->setRootViewController(nullptr); }
  void show() {
    screen.window->setRootViewController(list);
    screen.clock.step(1);
  }
  static IndexPath at(int64_t row, int64_t section = 0) { return NSIndexPath::indexPathForRowInSection(row, section); }
  // Returns the texts of the visible cells, section by section.
  std::string visibleTexts() {
    // Lets running row animations end, since cells are only complete after them.
    screen.clock.step(1);
    std::string all;
    auto& table = *list->tableView();
    // A bar follows each section, so "ab|" is one section and an empty string means none. The rows
    // must all fit on the screen, because a table view has no cell for a row outside it.
    for (int64_t s = 0; s < table.numberOfSections(); ++s, all += "|")
      for (int64_t r = 0; r < table.numberOfRowsInSection(s); ++r)
        all += table.cellForRowAtIndexPath(at(r, s))->textLabel()->text()->utf8();
    return all;
  }
  // Takes the path that a tap on the delete button takes, including the message to the delegate.
  // Removing a row controller directly is a different path.
  void remove(IndexPath path) {
    list->tableViewCommitEditingStyleForRowAtIndexPath(list->tableView(), UITableViewCellEditingStyleDelete, path);
  }

  Screen screen;
  Ref<RecordingTable> list = make<RecordingTable>();
};

TEST_F(ManagedTables, ShowTheirRows) {
  list->addSectionWithCellControllers(arrayOf(row("a"), row("b")), "First");
  show();
  EXPECT_EQ(visibleTexts(), "ab|");
  list->insertCellControllerAtIndexInSectionAnimated(row("c"), 1, 0, true);
  EXPECT_EQ(visibleTexts(), "acb|");
  list->removeCellControllerAtIndexInSectionAnimated(0, 0, true);
  list->addSectionWithCellControllers(arrayOf(row("d")));
  // A section added while the table is visible only appears after a reload, in contrast to the
  // animated insertion above.
  list->tableView()->reloadData();
  EXPECT_EQ(visibleTexts(), "cb|d|");

  remove(at(0, 1));
  EXPECT_EQ(visibleTexts(), "cb|") << "a section is removed with its last row";
  remove(at(0));
  EXPECT_EQ(visibleTexts(), "b|");
  // The row a is missing here, because it was removed by code and not by the viewer.
  EXPECT_EQ(list->events, "-d-c");

  list->clear();
  list->tableView()->reloadData();
  // The result "0" has no bar in front, so the table view has no section left either.
  EXPECT_EQ(visibleTexts() + std::to_string(list->sections()->count()), "0");
}

TEST_F(ManagedTables, MayBeChangedByTheirDelegateAfterADeletion) {
  list->addSectionWithCellControllers(arrayOf(row("a"), row("b"), row("c")));
  show();
  // Replaces all sections during the notification. The table must not go on with the index path of
  // the deleted row, or it would remove another row from the new section.
  list->whenDeleted = [&] {
    list->clear();
    list->addSectionWithCellControllers(arrayOf(row("b"), row("c")));
    list->tableView()->reloadData();
  };
  remove(at(0));
  EXPECT_EQ(visibleTexts(), "bc|");
  list->whenDeleted = [&] { list->insertCellControllerAtIndexInSectionAnimated(row("new"), 0, 0, false); };
  // Deletes c from "bc". The delegate has meanwhile inserted a row at the top, so c is at 2 and
  // the former position 1 belongs to b, which has to stay.
  remove(at(1));
  EXPECT_EQ(visibleTexts(), "newb|") << "the deleted row has moved down";
}

TEST_F(ManagedTables, KeepTheValuesOfRowsWithAKey) {
  auto name = row("name"), town = row("town"), plain = row("plain");
  rowKey.set(*name, "name");
  rowKey.set(*town, "town");
  // Set before the row is in the table. The value is collected when the row is added, but no
  // change is reported.
  name->setValue("Ada");
  list->addSectionWithCellControllers(arrayOf(name, town, plain));
  EXPECT_EQ(list->valuesForKeys()->count(), 1);
  town->setValue("Paris");
  // A row without a key is neither collected nor reported, as the events below show.
  plain->setValue("unseen");
  EXPECT_TRUE(list->valuesForKeys()->objectForKey("town")->isEqual(String("Paris")));
  // A null value removes the entry for the key and still counts as a change, hence the second
  // "=town".
  town->setValue(nullptr);
  EXPECT_FALSE(list->valuesForKeys()->objectForKey("town"));
  EXPECT_EQ(list->events, "=town=town");

  list->removeCellControllerAtIndexInSectionAnimated(0, 0, false);
  name->setValue("Eve");
  EXPECT_TRUE(list->valuesForKeys()->objectForKey("name")->isEqual(String("Ada")))
      << "a removed row isn't observed any more";
  list->clear();
  // Clearing the table drops the collected values and ends the observation of the remaining rows.
  town->setValue("Rome");
  EXPECT_EQ(list->valuesForKeys()->count(), 0);
}

TEST_F(ManagedTables, MoveRowsOnlyWhereAllowed) {
  // Row c has only the flag for being movable, so it can't give its place to another row.
  auto open = list->addSectionWithCellControllers(arrayOf(row("a"), row("b"), row("c", QWItemViewFlagMovable)));
  auto closed = list->addSectionWithCellControllers(arrayOf(row("d")));
  auto free = list->addSectionWithCellControllers(arrayOf(row("e")));
  // Nothing may enter or leave this section.
  closed->setCanMoveRowsIn(false);
  closed->setCanMoveRowsOut(false);
  show();
  // The first three targets are a row with all flags, row c and the closed section. Then come a
  // move out of the closed section and two into the last one, where row 1 is the place behind e.
  const struct {
    IndexPath from, proposed;
    bool allowed;
  } moves[] = {{at(0), at(1), true},     {at(0), at(2), false},   {at(0), at(0, 1), false},
               {at(0, 1), at(0), false}, {at(0), at(0, 2), true}, {at(0), at(1, 2), true}};
  for (auto& [from, proposed, allowed] : moves) {
    // A refusal is expressed by returning the starting path, which sends the dragged row back to
    // where it was.
    auto target =
        list->tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(list->tableView(), from, proposed);
    EXPECT_TRUE(target->isEqual(allowed ? proposed : from)) << proposed->description()->utf8();
  }
  list->tableViewMoveRowAtIndexPathToIndexPath(list->tableView(), at(0), at(1, 2));
  list->tableView()->reloadData();
  EXPECT_EQ(visibleTexts() + list->events, "bc|d|ea| 0>1");
}

TEST_F(ManagedTables, ScrollHorizontallyWithUprightCells) {
  list->setOrientation(1);
  auto wide = row("wide");
  // The table is rotated, so the height of a row becomes its width on the screen.
  setRowHeight(*wide, 200);
  list->setStyle(UITableViewStylePlain);
  list->addSectionWithCellControllers(arrayOf(wide, row("next")));
  show();
  list->tableView()->setSeparatorStyle(UITableViewCellSeparatorStyleNone);
  list->tableView()->reloadData();
  screen.clock.step();
  auto frame = [&](int64_t i) {
    auto content = list->tableView()->cellForRowAtIndexPath(at(i))->contentView();
    // One point to the right within the cell must be one point to the right in the window. In a
    // cell turned with the table, the difference would be 0.
    EXPECT_EQ(content->convertPointToView({1, 0}, nullptr).x - content->convertPointToView({0, 0}, nullptr).x, 1);
    return CGRectIntegral(content->convertRectToView(CGRectInset(content->bounds(), 0.1, 0.1), nullptr));
  };
  EXPECT_EQ(frame(0), CGRectMake(0, 0, 200, 480));
  // Begins where the first row ends. Its width of 44 is the default row height.
  EXPECT_EQ(frame(1), CGRectMake(200, 0, 44, 480));
}

TEST_F(ManagedTables, NotifyRowsWhenTheirCellsAppearAndDisappear) {
  std::string events;
  auto visibleRow = row("a");
  visibleRow->setViewDidAppearBlock([&](auto&, auto&) { events += "+"; });
  visibleRow->setViewDidDisappearBlock([&](auto&, auto&) { events += "-"; });
  list->addSectionWithCellControllers(arrayOf(visibleRow));
  show();
  // The row must count one appearance in total, even though the table was already shown before
  // this call.
  list->notifiesCellControllersForVisibleRows();
  EXPECT_EQ(events, "+");
  // Leaving the window makes the cell disappear. This happens while the string that the blocks
  // write to still exists.
  screen.window->setRootViewController(nullptr);
  screen.clock.step(1);
  EXPECT_EQ(events, "+-");
}

}  // namespace
