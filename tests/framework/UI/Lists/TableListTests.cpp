#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWFilteredCollection.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

class ListOfTexts : public QWTableCollectionViewController {
  OBJECT(ListOfTexts, QWTableCollectionViewController)
  CGFloat additionalBottomContentOffset() const override { return keyboard; }
  CGFloat tableViewHeightForRowAtIndexPath(TableView table, const IndexPath& path) override {
    measurements += path->row() == 0;
    return QWTableCollectionViewController::tableViewHeightForRowAtIndexPath(table, path);
  }
  void didReload() override {
    ++reloads;
    QWTableCollectionViewController::didReload();
  }
  int measurements = 0, reloads = 0;
  CGFloat keyboard = 0;
};
IMPLEMENT(ListOfTexts)

// An object controller with titles for two sections, and no rows.
class Headed : public NSObject, public QWObjectController {
  OBJECT(Headed, NSObject)
  uint64_t numberOfSections() const override { return 2; }
  Object headerTitleForSection(int64_t section) const override { return section ? "Films" : ""; }
};
IMPLEMENT(Headed)

class TableLists : public testing::Test {
 protected:
  TableLists() {
    factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [](auto& text, auto&) {
      auto row = make<QWTableViewCellController>();
      row->setFlags(QWItemViewFlagAll);
      row->setSetupCallback(QWCallback::callbackWithBlock([text](auto& row) {
        as<UITableViewCell>(as<QWTableViewCellController>(row)->view())->textLabel()->setText(as<NSString>(text));
        return Object();
      }));
      return row;
    });
    for (int i = 0; i < 30; ++i) films->addObject(std::to_string(i));
    list->setupWithCollectionFactory(films, factory);
    screen.window->setRootViewController(navigation);
  }
  ~TableLists() override { screen.window->setRootViewController(nullptr); }
  void show() {
    navigation->pushViewControllerAnimated(list, false);
    screen.clock.step(1);
  }
  void hideList() {
    navigation->popViewControllerAnimated(false);
    screen.clock.step(1);
  }
  std::string textAt(int64_t row) {
    auto cell = list->tableView()->cellForRowAtIndexPath(at(row));
    return cell ? cell->textLabel()->text()->utf8() : "";
  }
  int selectedRow() { return list->selectedIndexPath() ? int(list->selectedIndexPath()->row()) : -1; }
  static IndexPath at(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }

  Log log;
  Screen screen;
  Ref<QWArrayCollection> films = make<QWArrayCollection>();
  Ref<QWCollectionCellControllerFactory> factory = make<QWCollectionCellControllerFactory>();
  Ref<ListOfTexts> list = make<ListOfTexts>();
  Ref<UINavigationController> navigation =
      make<UINavigationController>(Ref<UIViewController>(make<UIViewController>()));
};

TEST_F(TableLists, ShowChangesThatWereMadeWhileTheyWereHidden) {
  show();
  EXPECT_EQ(textAt(0), "0");
  hideList();
  list->reloads = 0;
  films->removeObjectAtIndex(0);
  films->insertObjectAtIndex("new", 1);
  EXPECT_EQ(list->reloads, 0);
  show();
  EXPECT_EQ(list->reloads, 1);
  EXPECT_EQ(textAt(0) + textAt(1) + textAt(2), "1new2");

  list->setTableViewHasBeenReloaded(false);  // as if other code marked the visible list as outdated
  films->removeObjectAtIndex(0);
  screen.clock.step(1);
  EXPECT_EQ(textAt(0), "new");
}

TEST_F(TableLists, CombineUpdatesOfRowSizes) {
  show();
  list->measurements = 0;
  for (int i = 0; i < 10; ++i) {
    list->updateSizeForControllerAtIndexPath(at(i));
    screen.clock.step(0.05);
  }
  EXPECT_EQ(list->measurements, 0);
  screen.clock.step(0.1);
  EXPECT_EQ(list->measurements, 1);

  auto row = list->controllerAtIndexPath(at(0));
  row->setSizeNotifyingContainerForUpdate({320, 100}, true);
  screen.clock.step(1);
  EXPECT_EQ(list->tableView()->rectForRowAtIndexPath(at(1)).origin.y, 100);

  auto& table = *list->tableView();
  as<QWTableViewCellController>(row)->setSizeBlock([&](auto&) { return CGSize{0, table.bounds().size.width / 4}; });
  list->setTableViewInsets({0, 60, 0, 60});
  screen.clock.step(1);
  EXPECT_EQ(table.rectForRowAtIndexPath(at(1)).origin.y, 50) << "the table is narrower";

  list->measurements = 0;
  for (int i = 0; i < 3; ++i) table.beginUpdates();
  for (int i = 0; i < 3; ++i) table.endUpdates();
  EXPECT_EQ(list->measurements, 1);
}

TEST_F(TableLists, AvoidBarsAndKeyboard) {
  navigation->setToolbarHidden(false);
  show();
  auto& table = *list->tableView();
  auto isUncovered = [&](int64_t row, CGFloat covered) {
    auto frame = list->view()->convertRectFromView(table.rectForRowAtIndexPath(at(row)), list->tableView());
    return frame.origin.y >= 44 && CGRectGetMaxY(frame) <= 480 - covered;
  };
  EXPECT_TRUE(isUncovered(0, 44)) << "the first row starts below the navigation bar";
  auto last = films->count();
  table.scrollToRowAtIndexPathAtScrollPositionAnimated(at(last), UITableViewScrollPositionBottom, false);
  EXPECT_TRUE(isUncovered(last, 44));
  EXPECT_EQ(table.scrollIndicatorInsets().bottom, 44);

  list->keyboard = 216;  // the keyboard also covers the toolbar
  list->sizeToFit();
  EXPECT_EQ(table.contentInset().bottom, 216);
  EXPECT_TRUE(isUncovered(last, 216)) << "the last row stays visible above the keyboard";
  list->setTableViewInsets({10, 20, 0, 0});
  EXPECT_EQ(table.contentInset().top, 54);
  EXPECT_EQ(list->tableViewContainer()->frame(), CGRectMake(20, 0, 300, 480));
}

TEST_F(TableLists, KeepTheirSelectedObject) {
  list->setStickySelectionEnabled(true);
  show();
  list->selectRowAtIndexPathAnimated(at(5), false);
  films->insertObjectsAtIndexes(arrayOf("a", "b"), make<NSIndexSet>(std::initializer_list<uint64_t>{2, 5}));
  EXPECT_EQ(selectedRow(), 7);
  films->insertObjectAtIndex("c", 8);
  films->removeObjectsAtIndexes(make<NSIndexSet>(std::initializer_list<uint64_t>{1, 3}));
  EXPECT_EQ(selectedRow(), 5);
  hideList();
  films->removeObjectAtIndex(0);
  show();
  EXPECT_EQ(selectedRow(), 4);
  EXPECT_TRUE(equal(list->tableView()->indexPathForSelectedRow(), at(4)));
  hideList();
  auto selectedFilm = films->objectAtIndex(4);
  films->setCollectionObjects(arrayOf("x", selectedFilm, "y", "z", "another one at its former place"));
  films->removeObjectAtIndex(4);
  show();
  EXPECT_EQ(selectedRow(), 1);
  films->removeObjectAtIndex(1);
  EXPECT_EQ(selectedRow(), -1);
}

TEST_F(TableLists, KeepTheirOrderIfItCannotBeChanged) {
  list->setObjectController(make<QWCollectionController>(make<QWFilteredCollection>(films, nullptr)));
  show();
  list->setEditingAnimated(true, false);
  screen.clock.step(1);
  screen.finger.drag({300, 44 + 44 + 22}, {300, 44 + 4 * 44 + 22});
  screen.clock.step(1);
  EXPECT_EQ(textAt(0) + textAt(1) + textAt(2) + textAt(3) + textAt(4), "01234");
}

TEST_F(TableLists, HaveHeadersForSectionsWithTitles) {
  show();
  auto sections = make<Headed>();
  list->setObjectController(sections);
  EXPECT_EQ(list->tableViewHeightForHeaderInSection(list->tableView(), 0), 0);
  EXPECT_EQ(list->tableViewHeightForHeaderInSection(list->tableView(), 1), UITableViewAutomaticDimension);
  EXPECT_EQ(list->tableViewTitleForHeaderInSection(list->tableView(), 1)->utf8(), "Films");
}

TEST_F(TableLists, AllowWhatTheFlagsOfTheirRowsPermit) {
  show();
  auto row = list->controllerAtIndexPath(at(0));
  auto table = list->tableView();
  struct {
    uint64_t flags;
    bool selects, edits, deletes, moves;
  } cases[] = {{QWItemViewFlagNone, false, false, false, false},
               {QWItemViewFlagSelectable, true, false, false, false},
               {QWItemViewFlagEditable, false, true, false, false},
               {QWItemViewFlagRemovable, false, true, true, false},
               {QWItemViewFlagMovable, false, true, false, true}};
  list->setEditingAnimated(true, false);
  for (auto& c : cases) {
    row->setFlags(c.flags);
    EXPECT_EQ(bool(list->tableViewWillSelectRowAtIndexPath(table, at(0))), c.selects) << c.flags;
    EXPECT_EQ(list->tableViewCanEditRowAtIndexPath(table, at(0)), c.edits) << c.flags;
    EXPECT_EQ(list->tableViewEditingStyleForRowAtIndexPath(table, at(0)) == UITableViewCellEditingStyleDelete,
              c.deletes);
    EXPECT_EQ(list->tableViewCanMoveRowAtIndexPath(table, at(0)), c.moves) << c.flags;
  }
  EXPECT_EQ(list->tableViewTargetIndexPathForMoveFromRowAtIndexPathToProposedIndexPath(table, at(0), at(30))->row(), 29)
      << "no row can be moved below the one with the number of objects";
}

}  // namespace
