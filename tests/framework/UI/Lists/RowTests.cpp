#include <cmath>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "framework/Classes/Layout/QWBoxLayout.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/Styles/QWStyleView.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWViewCellCache.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "platform/Graphics/UIFont.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Log.h"
#include "tests/framework/UI/Lists/Rows.h"

namespace {

const std::string longText = "a text that goes on and on until it needs more than one line on a phone, or on any other";

TEST_F(Rows, ConfigureTheirCell) {
  prepare = [](auto& row, int64_t index) {
    row->setCellStyle(QWTableViewCellStyleSubtitle);
    row->setDetailText("detail");
    row->setAccessoryType(UITableViewCellAccessoryCheckmark);
    if (index) row->setFlags(QWItemViewFlagNone);
  };
  show(2);
  EXPECT_EQ(cell(0)->textLabel()->text()->utf8(), "row 0");
  EXPECT_EQ(cell(0)->detailTextLabel()->text()->utf8(), "detail");
  EXPECT_EQ(cell(0)->accessoryType(), UITableViewCellAccessoryCheckmark);
  EXPECT_EQ(cell(0)->selectionStyle(), UITableViewCellSelectionStyleBlue);
  EXPECT_EQ(cell(1)->selectionStyle(), UITableViewCellSelectionStyleNone);

  auto button = make<UIButton>(CGRectMake(0, 0, 30, 30));
  row(0)->setText("another");
  row(0)->setAccessoryView(button);
  row(1)->setFlags(QWItemViewFlagSelectable);
  EXPECT_EQ(cell(0)->textLabel()->text()->utf8(), "another");
  EXPECT_EQ(cell(0)->accessoryView(), button);
  EXPECT_EQ(cell(1)->selectionStyle(), UITableViewCellSelectionStyleBlue);
  row(0)->setAccessoryView(nullptr);
  EXPECT_FALSE(cell(0)->accessoryView());
}

TEST_F(Rows, ShareCellsWithRowsOfTheirKind) {
  auto identifier = [](QWTableViewCellStyle style, const char* name) {
    auto row = make<Row>();
    row->setCellStyle(style);
    row->setName(name);
    return row->identifier()->utf8();
  };
  auto one = identifier(QWTableViewCellStyleIPadForm, "film");
  EXPECT_EQ(one, identifier(QWTableViewCellStyleIPadForm, "film"));
  EXPECT_NE(one, identifier(QWTableViewCellStyleIPhoneForm, "film"));
  EXPECT_NE(one, identifier(QWTableViewCellStyleIPadForm, "channel"));

  int createdCells = 0, configuredCells = 0;
  prepare = [&](auto& row, int64_t) {
    row->setInitBlock([&](auto&, auto&) { ++createdCells; });
    row->setSetupBlock([&](auto& row, auto& cell) {
      ++configuredCells;
      EXPECT_EQ(cell->textLabel()->text(), row->text());
    });
  };
  show(100);
  for (int y = 0; y < 3000; y += 30) {
    list->tableView()->setContentOffset({0, double(y)});
    screen.clock.step();
    list->tableView()->layoutIfNeeded();
  }
  EXPECT_LE(createdCells, 14);
  EXPECT_GE(configuredCells, 70);
}

TEST_F(Rows, RemoveTheirBindingsFromReusedCells) {
  int changes = 0, rowsWithCells = 0;
  prepare = [&](auto& row, int64_t index) {
    if (index >= 20) return;
    row->setSetupBlock([&](auto&, auto& cell) {
      ++rowsWithCells;
      QWBindingsContext context(cell);
      bindWithBlock(texts, "count", [&](auto&) { ++changes; });
    });
    row->setLeaveBlock([&](auto&, auto& cell) { rowsWithCells -= bool(cell); });
  };
  show(60);
  EXPECT_GT(rowsWithCells, 5);
  screen.finger.drag({100, 400}, {100, 20}, 0.1);
  screen.clock.step(0.1);
  list->tableView()->setContentOffset({0, 44 * 40});
  screen.clock.step(1);
  EXPECT_EQ(rowsWithCells, 0);
  changes = 0;
  texts->addObject("another");
  EXPECT_EQ(changes, 0) << "the cells belong to other rows now";
}

TEST_F(Rows, CallTheirBlocks) {
  std::string calls;
  prepare = [&](auto& row, int64_t) {
    auto record = [&](const char* name) { return [&calls, name](auto&...) { calls += name; }; };
    row->setViewDidAppearBlock(record("appears "));
    row->setViewDidDisappearBlock(record("disappears "));
    row->setSelectionBlock(record("selected "));
    row->setDeallocBlock(record("gone "));
  };
  show(1);
  screen.finger.tap({100, 20});
  screen.clock.step(1);
  EXPECT_FALSE(list->tableView()->indexPathForSelectedRow());
  screen.window->setRootViewController(nullptr);
  screen.clock.step(1);
  texts->removeAllObjects();
  list = nullptr;
  factory = nullptr;
  screen.clock.step(1);
  EXPECT_TRUE(calls.ends_with("appears selected disappears gone ")) << calls;
}

TEST_F(Rows, AreAsHighAsTheirTexts) {
  prepare = [](auto& row, int64_t index) {
    row->setCellStyle(QWTableViewCellStyle(index));
    row->setDetailText(index % 2 ? longText : "detail");
  };
  show(7);
  for (int style : {4, 5, 6}) {
    auto styledCell = cell(style);
    styledCell->layoutIfNeeded();
    for (auto& label : {styledCell->textLabel(), styledCell->detailTextLabel()}) {
      auto frame = label->frame();
      auto needed = label->sizeThatFits({frame.size.width, 1e6});
      EXPECT_LE(needed.height, frame.size.height + 1) << "style " << style;
      EXPECT_LE(CGRectGetMaxY(frame), height(style)) << "style " << style;
      EXPECT_LE(CGRectGetMaxX(frame), 320) << "style " << style;
    }
  }
  EXPECT_EQ(height(0), 44);
  auto heightBefore = height(6);
  row(0)->setText(longText);
  row(6)->setText(longText);
  screen.clock.step(0.05);
  EXPECT_EQ(height(6), heightBefore);  // several changes are applied together
  screen.clock.step(1);
  EXPECT_EQ(height(0), 44);
  EXPECT_GT(height(6), heightBefore);
}

TEST_F(Rows, LeaveSpaceForEditingControls) {
  prepare = [](auto& row, int64_t index) {
    row->setCellStyle(QWTableViewCellStyleIPhoneForm);
    row->setDetailText("detail");
    row->setAccessoryType(UITableViewCellAccessoryCheckmark);
    if (index == 1) row->setEditingAccessoryType(UITableViewCellAccessoryDetailDisclosureButton);
    row->setFlags(index == 2 ? QWItemViewFlagSelectable
                             : QWItemViewFlagAll);  // the last row can't be edited, so it has no controls
  };
  show(3);
  list->setEditingAnimated(true, false);
  screen.clock.step(1);
  for (int64_t i = 0; i < 3; ++i)
    EXPECT_LE(CGRectGetMaxX(cell(i)->detailTextLabel()->frame()), cell(i)->contentView()->bounds().size.width) << i;
}

// A text that is set while a cell is being configured changes after the row was measured, so the row must be measured
// again.
TEST_F(Rows, FitTextsThatAreSetDuringTheirSetup) {
  prepare = [](auto& row, int64_t) {
    row->setCellStyle(QWTableViewCellStyleSubtitle2);
    row->setSetupBlock([](auto& row, auto&) { row->setDetailText(longText); });
  };
  show(1);
  auto label = cell(0)->detailTextLabel();
  EXPECT_GE(label->frame().size.height + 1, label->sizeThatFits({label->frame().size.width, 1e6}).height);
  EXPECT_LT(CGRectGetMaxY(label->frame()), height(0));
}

TEST_F(Rows, IndentTheirTextsAndTheirImage) {
  prepare = [](auto& row, int64_t level) {
    row->setCellStyle(QWTableViewCellStyleSubtitle2);
    row->setImage(imageWithColorSize(UIColor::redColor(), {30, 30}));
    row->setDetailText("a text that goes on and on, and so is longer than the line that there is room for");
    row->setIndentationLevel(level * 10);
  };
  show(2);
  for (auto part : {"imageView", "textLabel", "detailTextLabel"}) {
    auto left = [&](int64_t row) { return as<UIView>(cell(row)->valueForKey(part))->frame().origin.x; };
    EXPECT_EQ(left(1) - left(0), 100) << part;
  }
  EXPECT_GT(height(1), height(0));
}

TEST_F(Rows, AreMeasuredAgainInAnotherWidth) {
  prepare = [](auto& row, int64_t) {
    row->setCellStyle(QWTableViewCellStyleSubtitle2);
    row->setText(longText);
  };
  show(1);
  auto narrow = height(0);
  screen.window->setFrame({{}, {1000, 480}});
  screen.clock.step(1);
  EXPECT_LT(height(0), narrow);
}

// ---- rows of layout boxes

TEST_F(Rows, HaveTheSizeOfTheirLayout) {
  int createdCells = 0;
  prepare = [&](auto& row, int64_t) {
    row->setCellStyle(QWTableViewCellStyleCustomLayout);
    row->setInitBlock([&](auto&, auto& cell) {
      ++createdCells;
      auto label = make<UILabel>();
      label->setNumberOfLines(0);
      label->setTag(7);
      layoutBox(cell->contentView()).addLayoutBox(label);
    });
    row->setSetupBlock([](auto& row, auto& cell) {
      as<UILabel>(cell->contentView()->viewWithTag(7))->setText(as<NSString>(row->value()));
    });
  };
  auto cache = QWViewCellCache::sharedInstance();
  cache->clearCache();
  texts->addObject(longText);
  texts->addObject("short");
  for (int i = 0; i < 200; ++i) texts->addObject("another");
  show(0);
  EXPECT_LT(createdCells, 30);
  EXPECT_GT(height(0), height(1) + 10);
  auto label = as<UILabel>(cell(0)->contentView()->viewWithTag(7));
  EXPECT_GE(label->frame().size.height, label->sizeThatFits({320, 1e6}).height - 1);

  auto heightBefore = height(1);
  as<UILabel>(cell(1)->contentView()->viewWithTag(7))->setText(longText);
  screen.clock.step(1);
  EXPECT_GT(height(1), heightBefore + 10);

  auto identifier = row(0)->identifier();
  EXPECT_TRUE(cache->reusableViewWithIdentifier(identifier));
  list->setControllerFactory(nullptr);
  factory = nullptr;
  EXPECT_FALSE(cache->reusableViewWithIdentifier(identifier)) << "the cached cell is released with its factory";
}

// On old systems, groups had margins and round corners.
TEST(RowsOfOldSystemsDeathTest, HaveMarginsInGroupedTables) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto countDifferences = [] {
    DeviceProfile::current().systemVersion = "6.1";
    struct {
      UITableViewStyle style;
      CGFloat table, cell;
    } cases[] = {{UITableViewStylePlain, 768, 768},   {UITableViewStyleGrouped, 768, 678},
                 {UITableViewStyleGrouped, 700, 614}, {UITableViewStyleGrouped, 630, 554},
                 {UITableViewStyleGrouped, 600, 528}, {UITableViewStyleGrouped, 500, 438},
                 {UITableViewStyleGrouped, 320, 300}};
    int differences = 0;
    for (auto& c : cases) {
      auto table = make<UITableView>(CGRectMake(0, 0, c.table, 500), c.style);
      differences += Row::computeTableViewCellViewSizeUsingTableView(table) != c.cell;
      differences += Row::computeTableViewCellMarginUsingTableView(table) != (c.table - c.cell) / 2;
    }
    DeviceProfile::current() = DeviceProfile::phone();
    auto table = make<UITableView>(CGRectMake(0, 0, 320, 500), UITableViewStyleGrouped);
    return differences + (Row::computeTableViewCellViewSizeUsingTableView(table) != 302);
  };
  EXPECT_EXIT(_exit(countDifferences()), testing::ExitedWithCode(0), "");
}

// ---- accessories of a cell

TEST(RowCells, HaveImagesForTheirAccessories) {
  auto picture = make<UIImage>();
  auto cell = make<QWUITableViewCell>(UITableViewCellStyleDefault, String("cell"));
  cell->setAccessoryType(UITableViewCellAccessoryDisclosureIndicator);
  cell->setCheckMarkImage(picture);
  EXPECT_FALSE(cell->accessoryView());
  cell->setAccessoryType(UITableViewCellAccessoryCheckmark);
  auto mark = as<UIImageView>(cell->accessoryView());
  ASSERT_TRUE(mark);
  EXPECT_EQ(mark->tag(), 8888992);
  cell->setHighlightedCheckMarkImage(picture);
  EXPECT_EQ(mark->highlightedImage(), picture);
  cell->setAccessoryType(UITableViewCellAccessoryNone);
  EXPECT_FALSE(cell->accessoryView());
  EXPECT_EQ(cell->preferedHeightConstraintToWidth(100), FLT_MAX);
}

// ---- styles

TEST_F(Rows, UseTheDefaultFontInsteadOfAnUnknownOne) {
  struct Case {
    std::string font, logged;
  };
  for (auto& c : {Case{"'NoSuchFont 40'", "There is no font named NoSuchFont"},
                  {"40", "object of type 'UIFont' can only be set from dictionary"}}) {
    SCOPED_TRACE(c.font);
    Log log;
    loadSheet(
        "{'QWTableCollectionViewController':{'QWTableViewCellController':{'cellStyle':'QWTableViewCellStyleSubtitle2',"
        "'tableViewCell':{'textLabel':{'font':" +
        c.font + "}}}}}");
    list = make<QWTableCollectionViewController>(texts, factory);
    show(1);
    EXPECT_TRUE(log.has(c.logged));
    EXPECT_EQ(cell(0)->textLabel()->font()->pointSize(), 17);
    EXPECT_EQ(as<UIFont>(row(0)->textStyle()->objectForKey(QWDynamicLayoutFont))->pointSize(), 17);
  }
}
TEST_F(Rows, AreStyledByTheirStyleSheet) {
  loadSheet(
      "{'QWTableCollectionViewController':{'QWTableViewCellController':{'cellStyle':'QWTableViewCellStyleSubtitle2',"
      "'contentInsets':'20 10 20 10','tableViewCell':{'backgroundView':{'backgroundColor':'0xFF0000'},"
      "'textLabel':{'fontName':'Helvetica','fontSize':30,'numberOfLines':1}}}}}");
  show(2);
  texts->addObject("below what was the last one");
  screen.clock.step(1);
  EXPECT_EQ(row(0)->cellStyle(), QWTableViewCellStyleSubtitle2);
  EXPECT_TRUE(row(0)->identifier()->hasSuffix("<6>"));
  EXPECT_EQ(cell(0)->textLabel()->font()->pointSize(), 30);
  EXPECT_GE(height(0), 40 + std::floor(cell(0)->textLabel()->font()->lineHeight()));

  struct {
    int64_t row, borders, separators;
  } cases[] = {{0, 26, 4}, {1, 24, 4}, {2, 28, 0}};
  auto expectBackgrounds = [&] {
    for (auto& c : cases) {
      auto background = as<QWStyleView>(cell(c.row)->backgroundView());
      ASSERT_TRUE(background);
      EXPECT_EQ(background->corners(), 0u);
      EXPECT_EQ(background->borderLocation(), c.borders) << c.row;
      EXPECT_EQ(background->separatorLocation(), c.separators) << c.row;
    }
  };
  expectBackgrounds();
  texts->removeObjectAtIndex(0);
  texts->insertObjectAtIndex("new", 0);
  screen.clock.step(1);
  expectBackgrounds();
}

TEST_F(Rows, HaveSeparatorsWithinTheirSection) {
  loadSheet(
      "{'QWTableCollectionViewController':{'QWTableViewCellController':{'tableViewCell':{'backgroundView':"
      "{'backgroundColor':'0xFF0000'}}}}}");
  auto one = QWFormSection::sectionWithCellControllers(arrayOf(make<Row>()));
  auto two = QWFormSection::sectionWithCellControllers(arrayOf(make<Row>(), make<Row>()));
  auto form = make<QWFormTableViewController>(arrayOf(one, two));
  screen.window->setRootViewController(form);
  screen.clock.step(1);
  for (int64_t row : {0, 1}) {
    auto cell = form->tableView()->cellForRowAtIndexPath(NSIndexPath::indexPathForRowInSection(row, 1));
    EXPECT_EQ(as<QWStyleView>(cell->backgroundView())->separatorLocation(), row ? 0 : 4);
  }
}

TEST_F(Rows, KeepTheirBackgroundColorWithASelectedBackground) {
  loadSheet(
      "{'QWTableCollectionViewController':{'QWTableViewCellController':{'tableViewCell':{'backgroundColor':'0xFF0000',"
      "'selectedBackgroundView':{'backgroundColor':'0x0000FF'}}}}}");
  show(1);
  EXPECT_TRUE(equal(cell(0)->backgroundColor(), UIColor::redColor()));
}

// The style sheet's section for this screen contains nothing about rows, so the surrounding styles apply.
TEST_F(Rows, AreMeasuredWithTheSurroundingStyles) {
  loadSheet("{'QWTableCollectionViewController':{'x':1},'UITableViewCell':{'detailTextLabel':{'fontSize':30}}}");
  prepare = [](auto& row, int64_t) {
    row->setCellStyle(QWTableViewCellStyleSubtitle2);
    row->setDetailText(longText);
  };
  show(1);
  auto label = cell(0)->detailTextLabel();
  EXPECT_EQ(label->font()->pointSize(), 30);
  EXPECT_NEAR(label->frame().size.height, label->sizeThatFits({label->frame().size.width, 1e6}).height, 2);
}

TEST_F(Rows, KeepTheAccessoryOfTheirStyleSheet) {
  loadSheet("{'QWTableCollectionViewController':{'x':1},'UITableViewCell':{'y':1}}");
  UIGraphicsBeginImageContextWithOptions({50, 20}, false, 1);
  auto style = as<NSMutableDictionary>(QWStyleManager::defaultManager()->dictionaryForKey("UITableViewCell"));
  style->setObjectForKey(UIGraphicsGetImageFromCurrentImageContext(), "accessoryImage");
  UIGraphicsEndImageContext();
  prepare = [](auto& row, int64_t) {
    row->setCellStyle(QWTableViewCellStyleSubtitle2);
    row->setText(longText);
  };
  show(1);
  auto arrow = as<UIImageView>(cell(0)->accessoryView());
  ASSERT_TRUE(arrow);
  EXPECT_LE(CGRectGetMaxX(cell(0)->textLabel()->frame()), 270);
  row(0)->setAccessoryView(make<UIView>(CGRectMake(0, 0, 10, 10)));
  EXPECT_NE(cell(0)->accessoryView(), arrow);
  row(0)->setAccessoryView(nullptr);
  EXPECT_EQ(cell(0)->accessoryView(), arrow);
}

TEST_F(Rows, MoveToTheFrontWhenTouched) {
  show(3);
  auto isInFront = [&](int64_t index) {
    auto all = list->tableView()->visibleCells(), subviews = list->tableView()->subviews();
    auto indexOf = [&](const Object& view) { return subviews->indexOfObjectIdenticalTo(view); };
    return std::all_of(all->begin(), all->end(), [&](auto& other) { return indexOf(other) <= indexOf(cell(index)); });
  };
  screen.finger.down({100, 20});
  screen.clock.step(0.5);
  EXPECT_TRUE(isInFront(0));
  screen.finger.up();
  screen.clock.step(1);
  screen.finger.tap({100, 60});
  EXPECT_TRUE(isInFront(1));
}

// ---- the focus

class FieldRow : public Row {
  OBJECT(FieldRow, QWTableViewCellController)
  void initTableViewCell(Cell cell) override {
    super::initTableViewCell(cell);
    auto field = make<UITextField>(CGRectMake(150, 0, 100, 44));
    field->setTag(9);
    cell->contentView()->addSubview(field);
  }
  bool hasResponder() override { return takesFocus; }
  Ref<UIView> nextResponder(const Ref<UIView>&) override {
    auto cell = tableViewCell();
    return cell && !isLocked ? cell->viewWithTag(9) : nullptr;
  }
  bool isEdited() { return nextResponder(nullptr) && nextResponder(nullptr)->isFirstResponder(); }
  bool takesFocus = true, isLocked = false;
};
IMPLEMENT(FieldRow)

class FieldRows : public Rows {
 protected:
  FieldRows() {
    makeRow = [] { return make<FieldRow>(); };
    prepare = [](auto& row, int64_t index) { as<FieldRow>(row)->takesFocus = index != 1; };
  }
  Ref<FieldRow> field(int64_t index) const { return as<FieldRow>(row(index)); }
};

TEST_F(FieldRows, MoveTheFocus) {
  show(40);
  EXPECT_EQ(field(0)->findNextResponderWithScrollEnabled()->row(), 2);
  EXPECT_EQ(field(2)->findPreviousResponderWithScrollEnabled()->row(), 0);
  EXPECT_FALSE(field(0)->hasPreviousResponder());
  EXPECT_FALSE(field(39)->hasNextResponder());

  field(3)->isLocked = true;
  EXPECT_TRUE(field(2)->activateNextResponder());
  EXPECT_TRUE(field(4)->isEdited());
}

TEST_F(FieldRows, WaitUntilTheNextRowIsVisible) {
  prepare = [](auto& row, int64_t index) { as<FieldRow>(row)->takesFocus = index % 25 == 0; };
  show(40);
  auto activateNextFromFirst = [&] {
    screen.window->endEditing(true);
    list->tableView()->setContentOffset({0, 0});
    screen.clock.step(1);
    ASSERT_TRUE(field(0)->becomeFirstResponder());
    EXPECT_TRUE(field(0)->activateNextResponder());
    EXPECT_FALSE(field(25)->isEdited());
  };
  activateNextFromFirst();
  screen.clock.step(1);
  EXPECT_TRUE(field(25)->isEdited());

  activateNextFromFirst();
  screen.window->endEditing(true);  // the viewer stops typing
  screen.clock.step(1);
  EXPECT_FALSE(field(25)->isEdited());
}

}  // namespace
