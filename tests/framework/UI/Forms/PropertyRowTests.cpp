#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormTableViewController.h"
#include "framework/Classes/UI/Public/Table/Properties/QWPropertyTableViewCellController.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Controls/UISwitch.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "tests/Finger.h"

namespace {

class Subscriber : public QWObject {
  OBJECT(Subscriber, QWObject)
  PROPERTY(int, age, setAge)
  void ageExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    attributes.setValidationPredicate(
        NSPredicate::predicateWithBlock([](const Object& age) { return unboxed<int>(age) > 17; }));
  }
  OPERATION("ageExtendedAttributes:", ageExtendedAttributes)
  PROPERTY(Ref<QWArrayCollection>, films, setFilms)
  void filmsExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    attributes.setValidationPredicate(
        NSPredicate::predicateWithBlock([](const Object& films) { return as<QWCollection>(films)->count() < 2; }));
  }
  OPERATION("filmsExtendedAttributes:", filmsExtendedAttributes)
};
IMPLEMENT(Subscriber)

class AgeRow : public QWPropertyTableViewCellController {
  OBJECT(AgeRow, QWPropertyTableViewCellController)
  Ref<UITextField> field = make<UITextField>(CGRectMake(100, 0, 100, 40));
  void setupCell(Cell cell) override {
    super::setupCell(cell);
    cell->contentView()->addSubview(field);
  }
  bool hasResponder() override { return true; }
  Ref<UIView> nextResponder(const Ref<UIView>&) override { return field; }
};
IMPLEMENT(AgeRow)

class PropertyRows : public testing::Test {
 protected:
  PropertyRows() { NSBundle::setMainBundle(NSBundle::bundleWithPath("resources")); }  // contains the image of the mark
  ~PropertyRows() override {
    screen.window->setHidden(true);
    NSBundle::setMainBundle(formerBundle);
    DeviceProfile::current() = DeviceProfile::tablet();
  }
  Ref<AgeRow> add(const char* key) {
    auto row = make<AgeRow>();
    row->setValue(make<QWProperty>(subscriber, key));
    section->addCellController(row);
    return row;
  }
  void show() {
    form->addSections(arrayOf(section));
    form->setValidationEnabled(true);
    screen.window->setRootViewController(form);
    screen.clock.step(1);
  }
  static bool isMarked(const Ref<AgeRow>& row) {
    row->tableViewCell()->layoutIfNeeded();
    auto mark = row->validationImageView();
    return mark && mark->isDescendantOfView(row->tableViewCell());
  }

  Screen screen;
  Ref<NSBundle> formerBundle = NSBundle::mainBundle();
  Ref<Subscriber> subscriber = make<Subscriber>();
  Ref<QWFormSection> section = QWFormSection::section();
  Ref<QWFormTableViewController> form = make<QWFormTableViewController>();
};

TEST_F(PropertyRows, MarkInvalidValues) {
  auto age = add("age"), films = add("films");
  show();
  EXPECT_TRUE(isMarked(age));
  EXPECT_FALSE(isMarked(films));
  age->setValueInObjectProperty("18");
  EXPECT_EQ(subscriber->age(), 18);
  EXPECT_FALSE(isMarked(age));
  age->setValueInObjectProperty("7");
  EXPECT_EQ(subscriber->age(), 7);  // the invalid value is stored nevertheless
  EXPECT_TRUE(isMarked(age));
  subscriber->setAge(30);  // changed by other code
  EXPECT_FALSE(isMarked(age));
  subscriber->films()->addObjectsFromArray(arrayOf("a", "b"));
  EXPECT_TRUE(isMarked(films));
  films->validationInfos(nullptr);
  screen.clock.step(1);
  screen.tapButton(QWLocalizedStringWithString("Ok")->utf8());
  screen.clock.step(1);
  form->setValidationEnabled(false);
  EXPECT_FALSE(isMarked(films));
  EXPECT_EQ(form->allEditingProperties()->count(), 2u);
}

TEST_F(PropertyRows, ReplaceAnIndicatorByTheirMarkOnAPhone) {
  DeviceProfile::current() = DeviceProfile::phone();
  auto withIndicator = add("age"), withSwitch = add("age");
  auto control = make<UISwitch>();
  withIndicator->setAccessoryType(UITableViewCellAccessoryDisclosureIndicator);
  withSwitch->setAccessoryView(control);
  show();
  EXPECT_EQ(withIndicator->tableViewCell()->accessoryView(), withIndicator->validationImageView());
  EXPECT_EQ(withSwitch->tableViewCell()->accessoryView(), control);
  EXPECT_TRUE(isMarked(withSwitch));
  EXPECT_LT(CGRectGetMaxX(withSwitch->validationImageView()->frame()), control->frame().origin.x);
  withSwitch->setAccessoryView(nullptr);
  withSwitch->setReadOnly(true);
  EXPECT_EQ(withSwitch->tableViewCell()->accessoryView(), withSwitch->validationImageView())
      << "the mark replaces the removed switch";
  withIndicator->setAccessoryType(UITableViewCellAccessoryDetailDisclosureButton);
  subscriber->setAge(20);
  EXPECT_FALSE(withIndicator->tableViewCell()->accessoryView());
  EXPECT_EQ(withIndicator->tableViewCell()->accessoryType(), UITableViewCellAccessoryDetailDisclosureButton);
}

// Cells are reused by other rows, which must not show the mark.
TEST_F(PropertyRows, RemoveTheirMarkFromReusedCells) {
  for (int i = 0; i < 30; ++i) {
    auto row = add(i % 2 ? "age" : "films");
    if (i % 4 > 1) row->setAccessoryView(make<UISwitch>());
    row->setName("one");
  }
  show();
  for (int y = 0; y < 800; y += 70) {
    form->tableView()->setContentOffset({0, double(y)});
    screen.clock.step();
    for (auto cells = form->tableView()->visibleCells(); auto& each : cells) {
      auto cell = as<QWUITableViewCell>(each);
      int marks = 0;
      for (auto views = cell->subviews(); auto& view : views) marks += is<UIImageView>(view);
      ASSERT_EQ(marks, form->tableView()->indexPathForCell(cell)->row() % 2);
    }
  }
}

TEST_F(PropertyRows, DoNotChangeTheirPropertyWhenTheyAreReadOnly) {
  subscriber->setAge(20);
  auto age = add("age");
  show();
  ASSERT_TRUE(age->becomeFirstResponder());
  age->setReadOnly(true);
  EXPECT_FALSE(age->field->isFirstResponder());
  age->setValueInObjectProperty("30");
  EXPECT_EQ(subscriber->age(), 20);
}

TEST_F(PropertyRows, NavigateFromOneToTheNext) {
  auto first = add("age"), last = add("age");
  EXPECT_FALSE(first->navigationToolbar());
  for (auto& each : {first, last}) each->setEnableNavigationToolbar(true);
  EXPECT_FALSE(first->navigationToolbar()->items());  // the toolbar isn't visible yet
  show();
  auto item = [](const Ref<AgeRow>& row, size_t i) {
    return as<UIBarButtonItem>(row->navigationToolbar()->items()[i]);
  };
  EXPECT_FALSE(item(first, 0)->enabled());
  first->becomeFirstResponder();
  item(first, 1)->press();
  EXPECT_TRUE(last->field->isFirstResponder());
  item(last, 0)->press();
  EXPECT_TRUE(first->field->isFirstResponder());
  item(first, 1)->press();

  bool isSheetClosed = false;
  auto token = NSNotificationCenter::defaultCenter()->addObserverForNameObjectUsingBlock(
      QWSheetResignNotification, nullptr, [&](auto&) { isSheetClosed = true; });
  item(last, 1)->press();
  EXPECT_TRUE(isSheetClosed);
  EXPECT_FALSE(last->field->isFirstResponder());
}

TEST_F(PropertyRows, ShowTheirMarkInTheMargin) {
  auto age = add("age");
  show();
  auto cell = make<QWUITableViewCell>(UITableViewCellStyleDefault, String());
  cell->setFrame(CGRectMake(0, 0, 700, 44));
  for (auto [margin, x] : {std::pair(44, 668), {10, 680}}) {
    cell->contentView()->setFrame(CGRectMake(margin, 0, 600, 44));
    EXPECT_EQ(age->rectForValidationButtonWithCell(cell), CGRectMake(x, 12, 20, 20));
  }
}

}  // namespace
