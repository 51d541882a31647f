#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormBindedCollectionSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "framework/Classes/UI/Public/Table/Form/QWSectionHeaderView.h"
#include "framework/Classes/UI/Public/Table/Properties/QWOptionTableViewController.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

using Row = QWTableViewCellController;

Ref<Row> row(const std::string& text) {
  auto row = make<Row>();
  row->setText(text);
  return row;
}
Array rows(const std::string& names) {
  auto all = make<NSMutableArray>();
  for (char name : names) all->addObject(row(std::string(1, name)));
  return all;
}

class Forms : public testing::Test {
 protected:
  Forms() {
    screen.window->setFrame({{}, {320, 1000}});
    factory->addItemForObjectOfClassWithControllerCreationBlock(
        NSString::theClass(), [](auto& text, auto&) { return row(as<NSString>(text)->utf8()); });
  }
  ~Forms() override { screen.window->setHidden(true); }
  void show() {
    screen.window->setRootViewController(form);
    screen.clock.step(1);
  }
  // Returns the sections that the table shows, with their headers.
  std::string visibleRows() {
    screen.clock.step();
    auto table = form->tableView();
    std::string all;
    for (int64_t s = 0; s < table->numberOfSections(); ++s) {
      auto title = as<NSString>(form->objectController()->headerTitleForSection(s));
      all += (s ? " " : "") + (title ? title->utf8() : "") + "(";
      for (int64_t r = 0; r < table->numberOfRowsInSection(s); ++r) {
        auto cell = table->cellForRowAtIndexPath(NSIndexPath::indexPathForRowInSection(r, s));
        all += cell ? cell->textLabel()->text()->utf8() : "?";
      }
      all += ")";
    }
    return all;
  }

  Screen screen;
  Ref<QWFormSection> letters = QWFormSection::sectionWithCellControllersHeaderTitle(rows("abc"), "letters");
  Ref<QWArrayCollection> films = make<QWArrayCollection>(arrayOf("x", "y"));
  Ref<QWCollectionCellControllerFactory> factory = make<QWCollectionCellControllerFactory>();
  Ref<QWFormBindedCollectionSection> list =
      QWFormBindedCollectionSection::sectionWithCollectionFactoryHeaderTitle(films, factory, "films");
  Ref<QWFormTableViewController> form = make<QWFormTableViewController>(arrayOf(letters, list));
};

TEST_F(Forms, ShowTheCurrentSections) {
  show();
  EXPECT_EQ(visibleRows(), "letters(abc) films(xy)");
  letters->addCellController(row("d"));
  films->insertObjectAtIndex("w", 0);
  list->addHeaderCellController(row("<"));
  list->addFooterCellController(row(">"));
  EXPECT_EQ(visibleRows(), "letters(abcd) films(<wxy>)");
  letters->removeCellControllerAtIndex(1);
  list->setMaximumNumberOfObjectsToDisplay(2);
  films->removeObjectAtIndex(
      0);  // the next film becomes visible, although the notification of this change doesn't mention it
  letters->setHeaderTitle("some");
  EXPECT_EQ(visibleRows(), "some(acd) films(<xy>)");

  letters->setCollapsedWithRowAnimation(true, UITableViewRowAnimationTop);
  letters->addCellController(row("e"));
  EXPECT_EQ(visibleRows(), "some() films(<xy>)");
  letters->setCollapsedWithRowAnimation(false, UITableViewRowAnimationTop);
  form->setSectionsHidden(arrayOf(list), true);
  EXPECT_EQ(visibleRows(), "some(acde)");
  form->addSections(arrayOf(QWFormSection::sectionWithCellControllers(rows("12"))));
  form->setSectionsHidden(arrayOf(list), false);
  EXPECT_EQ(visibleRows(), "some(acde) films(<xy>) (12)");
  EXPECT_EQ(list->sectionVisibleIndex(), 1);

  EXPECT_EQ(form->removeSectionAtIndex(0), letters);
  EXPECT_FALSE(letters->parentController());
  form->insertSectionAtIndex(letters, 1);
  EXPECT_EQ(visibleRows(), "films(<xy>) some(acde) (12)");
  form->clear();
  EXPECT_EQ(visibleRows(), "");
}

TEST_F(Forms, SkipObjectsThatAreNoSections) {
  Log log;
  form = make<QWFormTableViewController>(rows("xy"));
  form->addSections(arrayOf(row("z"), letters));
  show();
  EXPECT_EQ(visibleRows(), "letters(abc)");
  EXPECT_TRUE(log.has("QWTableViewCellController isn't one"));
}

TEST_F(Forms, KeepTheirTitlesWhenAPhoneIsRotated) {
  form->setStyle(UITableViewStylePlain);
  DeviceProfile::current() = DeviceProfile::phone();
  screen.window->setFrame(UIScreen::mainScreen()->bounds());
  show();
  auto height = [&] { return form->tableView()->rectForHeaderInSection(1).size.height; };
  auto previousHeight = height();
  EXPECT_GT(previousHeight, 10);
  for (auto orientation : {UIInterfaceOrientationLandscapeLeft, UIInterfaceOrientationPortrait}) {
    UIApplication::sharedApplication()->rotateToInterfaceOrientation(orientation);
    screen.clock.step(1);
    EXPECT_EQ(height(), previousHeight);
  }
  DeviceProfile::current() = DeviceProfile::tablet();
}

TEST_F(Forms, AdjustTheHeightOfTitlesAfterARotation) {
  DeviceProfile::current() = DeviceProfile::phone();
  screen.window->setFrame(UIScreen::mainScreen()->bounds());
  letters->setFooterTitle(
      "Films that are watched on the way use up what your contract allows. Choose a lower quality.");
  auto navigation = make<UINavigationController>(Ref<UIViewController>(form));
  screen.window->setRootViewController(navigation);
  screen.clock.step(1);
  auto height = [&] { return form->tableView()->rectForFooterInSection(0).size.height; };
  auto portraitHeight = height();
  Log log;
  for (auto orientation : {UIInterfaceOrientationLandscapeLeft, UIInterfaceOrientationPortrait}) {
    navigation->pushViewControllerAnimated(make<UIViewController>(), true);
    screen.clock.step(1);
    UIApplication::sharedApplication()->rotateToInterfaceOrientation(orientation);
    navigation->popViewControllerAnimated(true);
    screen.clock.step(1);
    EXPECT_EQ(height() < portraitHeight, orientation != UIInterfaceOrientationPortrait);
    EXPECT_EQ(letters->footerView()->frame().size.height, height());
  }
  EXPECT_TRUE(log.lines.empty()) << log.lines.front();
  DeviceProfile::current() = DeviceProfile::tablet();
}

TEST_F(Forms, HideSectionsOfCollectionsWhileTheyAreEmpty) {
  form->setAutoHideSections(true);
  form->setAutoHideSectionHeaders(true);
  films->removeAllObjects();
  show();
  EXPECT_EQ(visibleRows(), "(abc)");
  films->addObject("x");
  EXPECT_EQ(visibleRows(), "letters(abc) films(x)");
  films->removeObjectAtIndex(0);
  EXPECT_EQ(visibleRows(), "(abc)");
  list->addFooterCellController(row(">"));
  EXPECT_EQ(visibleRows(), "letters(abc) films(>)");
}

// Only an explicit reload shows hidden sections again.
TEST_F(Forms, ShowHiddenCollectionsWhenTheyAreReloaded) {
  form->setSectionsHidden(arrayOf(letters, list), true);
  show();
  form->viewWillDisappear(false);
  films->addObject("z");
  form->viewWillAppear(false);
  form->viewDidAppear(false);
  EXPECT_EQ(visibleRows(), "");
  form->reload();
  EXPECT_EQ(visibleRows(), "films(xyz)");
}

TEST_F(Forms, FetchTheFirstPageOfEmptyCollections) {
  auto source = make<QWFeedSource>();
  auto other = make<QWCollectionController>(films);
  films->removeAllObjects();
  films->setFeedSource(source);
  form->setAutoHideSections(true);
  show();
  ASSERT_TRUE(source->isFetching());
  source->addItems(arrayOf("a", "b", "c", "d", "e", "f", "g", "h", "i", "j"));
  EXPECT_EQ(visibleRows(), "letters(abc) films(abcdefghij)");
  screen.clock.step(1);
  source->cancelFetch();
  films->removeAllObjects();
  screen.clock.step(1);
  EXPECT_TRUE(source->isFetching());
  form->removeSectionAtIndex(1);
  EXPECT_FALSE(source->isFetching());

  other->fetchRangeForSection({0, 10}, 0);  // requested by another screen
  form->addSections(arrayOf(list));
  form->removeSectionAtIndex(1);
  EXPECT_TRUE(source->isFetching());
}

TEST_F(Forms, RemoveRowsOnlyFromTheirCollections) {
  Log log;
  show();
  auto at = [](int64_t row, int64_t section) { return NSIndexPath::indexPathForRowInSection(row, section); };
  list->addHeaderCellController(row("<"));
  form->tableView()->commitEditing(form->tableView()->cellForRowAtIndexPath(at(1, 1)),
                                   UITableViewCellEditingStyleDelete);
  EXPECT_EQ(visibleRows(), "letters(abc) films(<y)");
  EXPECT_TRUE(log.lines.empty());
  form->objectController()->removeObjectAtIndexPath(at(0, 1));
  letters->removeCellController(row("?"));
  EXPECT_TRUE(log.has("NOT IMPLEMENTED"));
  EXPECT_TRUE(log.has("cannot find"));
  EXPECT_EQ(visibleRows(), "letters(abc) films(<y)");
}

TEST_F(Forms, TreatNullAsAnEmptyList) {
  show();
  letters->addCellControllers(nullptr);
  letters->removeCellControllers(nullptr);
  form->addSections(nullptr);
  form->setSectionsHidden(nullptr, true);
  EXPECT_EQ(visibleRows(), "letters(abc) films(xy)");
  EXPECT_FALSE(make<QWFormTableViewController>(Array())->sections()->count());
  EXPECT_FALSE(make<QWOptionTableViewController>(Array(), Array(), 0)->values()->count());
}

TEST(FormSections, CreateAViewForTheirTitle) {
  auto section = QWFormSection::section();
  EXPECT_FALSE(section->headerView());
  section->setHeaderTitle("one");
  auto view = as<QWSectionHeaderView>(section->headerView());
  section->setHeaderTitle("two");
  EXPECT_EQ(section->headerView(), view);
  EXPECT_EQ(view->text()->utf8(), "two");
  section->setHeaderTitle("");
  EXPECT_FALSE(section->headerView());

  auto customView = make<UIView>();
  section->setFooterView(customView);
  section->setFooterTitle("below");
  EXPECT_EQ(section->footerView(), customView);
}

}  // namespace
