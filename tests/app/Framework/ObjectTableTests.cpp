/*
 * Checks a table controller that shows the objects of a two-section list held in memory. A factory
 * picks a row class from the class of the object, so strings become lines and numbers become gaps,
 * and these classes decide on flags and heights. Tests fill the lists first and then call show(),
 * which steps the clock so that the rows appear. PageParts writes down some of the calls it gets,
 * while LineRow keeps its records in static members that outlast a test and have to be reset.
 */
#include "app/Classes/Framework/QVDNSDictionary+TableViewAttributes.h"
#include "app/Classes/Framework/QVDObjectTableViewController.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

// Two sections like those of a film page. A string stands for a line of text, a number for a gap of that height.
class PageParts : public NSObject, public QVDObjectController {
  OBJECT(PageParts, NSObject)
  void viewWillAppear() override { events += "+"; }
  void viewWillDisappear() override { events += "-"; }
  void setDelegate(Ref<QVDObjectControllerDelegate> table) override { delegate = table; }
  int64_t numberOfSections() const override { return 2; }
  int64_t numberOfObjectsForSection(int64_t section) const override { return int64_t(parts[section]->count()); }
  Object objectAtIndexPath(const IndexPath& path) const override {
    return parts[path->section()]->objectAtIndex(uint64_t(path->row()));
  }
  // The first section gives a default String, for which a header height of 0 is expected; "Cast"
  // gets a header of 30.
  String headerTitleForSection(int64_t section) const override { return section ? "Cast" : String(); }
  void removeObjectAtIndexPath(const IndexPath& path) override {
    // Fetched before the removal, because afterwards the path leads to the next object or past the
    // end, and the delegate still needs the removed one.
    auto part = objectAtIndexPath(path);
    parts[path->section()]->removeObjectAtIndex(uint64_t(path->row()));
    // The list is already shorter when the table hears of it, so a count it asks for now agrees
    // with the removal.
    if (auto table = delegate.get()) table->objectControllerRemoveObjectAtIndexPath(this, part, path);
  }
  IndexPath targetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(const IndexPath& from,
                                                                        const IndexPath&) const override {
    // Whatever target is proposed, the answer is the start, so a dragged row goes back to its
    // place.
    return from;
  }
  void moveObjectFromIndexPathToIndexPath(const IndexPath& from, const IndexPath& to) override {
    auto part = objectAtIndexPath(from);
    // The target row counts in the list without the moved object. Moving row 0 of b, c, d to row 2
    // first leaves c, d and then gives c, d, b.
    parts[from->section()]->removeObjectAtIndex(uint64_t(from->row()));
    parts[to->section()]->insertObjectAtIndex(part, uint64_t(to->row()));
  }
  void fetchRangeForSection(NSRange range, int64_t) override {
    events += " " + std::to_string(range.location) + "," + std::to_string(range.length);
  }
  Ref<NSMutableArray> parts[2] = {make<NSMutableArray>(), make<NSMutableArray>()};
  // Weak, so the link back to the table doesn't keep the table alive; it has to be checked before
  // use.
  Weak<QVDObjectControllerDelegate> delegate;
  // A log in the order of the calls: "+ 10,7" means that the table appeared once and then asked
  // for 7 objects from index 10.
  std::string events;
};
IMPLEMENT(PageParts)

class LineRow : public QWTableViewCellController {
  OBJECT(LineRow, QWTableViewCellController)
  void postInit() override {
    QWTableViewCellController::postInit();
    // Counts the controllers that are made, not the rows that are shown, so a reused controller
    // doesn't raise it.
    ++createdRows;
  }
  void setupCell(Cell cell) override { cell->textLabel()->setText(as<NSString>(value())); }
  void didSelectRow() override { selectedText = as<NSString>(value())->utf8(); }
  // The text "fixed" gets no flags at all and can't be selected. Other lines are selectable, and
  // also removable if the params say that the table is editable.
  static uint64_t flagsFor(Class&, const Object& line, const Dictionary& params) {
    bool isFixed = as<NSString>(line)->isEqualToString("fixed");
    return isFixed ? QWItemViewFlagNone
                   : QWItemViewFlagSelectable | (editable(params) ? QWItemViewFlagRemovable : QWItemViewFlagNone);
  }
  static inline int createdRows = 0;
  static inline std::string selectedText;
};
IMPLEMENT(LineRow)
class GapRow : public QWTableViewCellController {
  // The number is passed on as the height without a check, so -1 reaches the table as it is and
  // the table has to deal with it.
  OBJECT(GapRow, QWTableViewCellController)
  static CGSize sizeFor(Class&, const Object& gap, const Dictionary&) { return {0, unboxed<double>(gap)}; }
};
IMPLEMENT(GapRow)
const bool extended = LineRow::theClass().extend({flagsForObjectWithParams.implementedBy<LineRow::flagsFor>()}) &&
                      GapRow::theClass().extend({rowSizeForObjectWithParams.implementedBy<GapRow::sizeFor>()});

class ObjectTables : public testing::Test, protected Screen {
 protected:
  ObjectTables() {
    // There is no mapping for other classes, which is why the NSDate in the first test gets no row
    // controller and leaves a message in the log.
    auto factory = QVDObjectViewControllerFactory::factoryWithMappingsWithStyles(
        rowsFor({{&NSString::theClass(), &LineRow::theClass()}, {&NSNumber::theClass(), &GapRow::theClass()}}),
        nullptr);
    table = make<QVDObjectTableViewController>(Ref<QVDObjectController>(parts), factory);
  }
  // The window belongs to the base class and still exists here. Its root is cleared before the
  // members of this fixture are released.
  ~ObjectTables() override { window->setRootViewController(nullptr); }
  void show() {
    // The navigation controller supplies the bar whose Edit and Done buttons are tapped in the
    // removal test.
    window->setRootViewController(make<UINavigationController>(Ref<UIViewController>(table)));
    clock.step(1);
  }
  static IndexPath at(int64_t row, int64_t section = 0) { return NSIndexPath::indexPathForRowInSection(row, section); }
  CGFloat heightAt(int64_t row) { return table->tableView()->rectForRowAtIndexPath(at(row)).size.height; }

  Log log;
  Ref<PageParts> parts = make<PageParts>();
  Ref<QVDObjectTableViewController> table;
};

TEST_F(ObjectTables, GetFlagsAndSizesFromTheClassesOfTheirRows) {
  parts->parts[0]->setArray(arrayOf("line", 30.0, -1.0, "fixed", make<NSDate>()));
  parts->parts[1]->setArray(arrayOf("actor"));
  show();
  EXPECT_EQ(heightAt(0), table->tableView()->rowHeight());
  EXPECT_EQ(heightAt(1), 30);
  EXPECT_EQ(heightAt(2), 0) << "a negative height counts as 0, not as the standard height";
  EXPECT_TRUE(log.has("Returned nil!")) << "no class displays a date";
  EXPECT_EQ(table->tableView()->rectForHeaderInSection(0).size.height, 0);
  EXPECT_EQ(table->tableView()->rectForHeaderInSection(1).size.height, 30);

  auto tap = [&](int64_t row) {
    // Cleared before the tap, so an empty result means that didSelectRow() didn't run and not that
    // an earlier selection is still there.
    LineRow::selectedText = "";
    auto cell = table->tableView()->cellForRowAtIndexPath(at(row));
    finger.tap(cell->convertPointToView({20, 10}, nullptr));
    return LineRow::selectedText;
  };
  EXPECT_EQ(tap(0), "line");
  EXPECT_EQ(tap(3), "");
}

TEST_F(ObjectTables, ReuseTheirRows) {
  for (int i = 0; i < 200; ++i) parts->parts[0]->addObject(String(std::to_string(i)));
  // Earlier tests have raised this static count too.
  LineRow::createdRows = 0;
  show();
  for (int row = 0; row < 200; row += 5) {
    table->tableView()->scrollToRowAtIndexPathAtScrollPositionAnimated(at(row), UITableViewScrollPositionTop, false);
    clock.step();
    auto cell = table->tableView()->cellForRowAtIndexPath(at(row));
    ASSERT_EQ(cell->textLabel()->text()->utf8(), std::to_string(row));
  }
  // The loop visits 40 rows, so with a controller of its own for each row the count would be at
  // least 40.
  EXPECT_LT(LineRow::createdRows, 30);
}

TEST_F(ObjectTables, UpdateTheIndexPathsOfTheirRows) {
  parts->parts[0]->setArray(arrayOf("a", "b", "c", "d"));
  show();
  auto expectIndexPaths = [&] {
    // The removal or the move gets a second to finish before the rows are asked for their
    // positions.
    clock.step(1);
    for (int64_t i = 0; i < table->tableView()->numberOfRowsInSection(0); ++i)
      EXPECT_EQ(table->controllerForRowAtIndexPath(at(i))->indexPath()->row(), i);
  };
  parts->removeObjectAtIndexPath(at(0));
  expectIndexPaths();
  // The first call moves the row in the view. The second is the one a table view makes to its data
  // source when the viewer drops a row.
  table->tableView()->moveRowAtIndexPathToIndexPath(at(0), at(2));
  table->tableViewMoveRowAtIndexPathToIndexPath(table->tableView(), at(0), at(2));
  expectIndexPaths();
}

TEST_F(ObjectTables, PrefetchTheNextRows) {
  for (int i = 0; i < 10; ++i) parts->parts[0]->addObject("film");
  show();
  EXPECT_EQ(parts->events, "+");
  // With 10 objects and 7 to prefetch, row 3 needs nothing yet, as 3 + 7 = 10, but row 4 reaches
  // past the end with 4 + 7 = 11. The request then starts at the count, 10.
  table->setNumberOfObjectsToprefetch(7);
  table->fetchMoreIfNeededAtIndexPath(at(3));
  EXPECT_EQ(parts->events, "+");
  table->fetchMoreIfNeededAtIndexPath(at(4));
  EXPECT_EQ(parts->events, "+ 10,7");
}

TEST_F(ObjectTables, LetTheViewerRemoveRows) {
  parts->parts[0]->setArray(arrayOf("a", "b"));
  table->setEditable(true);
  show();
  tapButton("Edit");
  EXPECT_TRUE(table->tableView()->editing());
  auto style = [&](int64_t row) { return table->tableViewEditingStyleForRowAtIndexPath(table->tableView(), at(row)); };
  EXPECT_EQ(style(0), UITableViewCellEditingStyleDelete);
  // This is the call a table view makes when the viewer confirms a deletion. The view has to lose
  // the row without a reload by the test.
  table->tableViewCommitEditingStyleForRowAtIndexPath(table->tableView(), style(0), at(0));
  clock.step(1);
  EXPECT_EQ(table->tableView()->numberOfRowsInSection(0), 1);
  tapButton("Done");
  EXPECT_FALSE(table->tableView()->editing());
}

}  // namespace
