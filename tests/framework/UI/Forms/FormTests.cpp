#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormBindedCollectionSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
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
    factory->addItemForObjectOfClassWithControllerCreationBlock(
        NSString::theClass(), [](auto& text, auto&) { return row(as<NSString>(text)->utf8()); });
  }
  ~Forms() override { screen.window->setHidden(true); }
  void show() {
    screen.window->setRootViewController(form);
    screen.clock.step(1);
  }
  // The sections that the table shows, with their headers.
  std::string shown() {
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

TEST_F(Forms, ShowWhatTheirSectionsHold) {
  show();
  EXPECT_EQ(shown(), "letters(abc) films(xy)");
  letters->addCellController(row("d"));
  films->insertObjectAtIndex("w", 0);
  list->addHeaderCellController(row("<"));
  list->addFooterCellController(row(">"));
  EXPECT_EQ(shown(), "letters(abcd) films(<wxy>)");
}

}  // namespace
