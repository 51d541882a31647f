#include "framework/Classes/Foundation/Public/Document/QWFeedSource.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/UI/Public/Table/Form/QWSectionHeaderView.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Factory.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/UIKit/Views/UIActivityIndicatorView.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Folder.h"
#include "tests/framework/UI/Lists/Rows.h"

namespace {

Ref<UIImage> picture(CGSize size) {
  UIGraphicsBeginImageContextWithOptions(size, false, 1);
  auto image = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return image;
}

// ---- menus

TEST(MenuRows, CallTheirAction) {
  int calls = 0;
  auto row = cellControllerWithTitleSubtitleAction("Title", "more", [&](auto&) { ++calls; });
  EXPECT_EQ(row->cellStyle(), QWTableViewCellStyleSubtitle);
  EXPECT_EQ(row->flags(), QWItemViewFlagSelectable);
  EXPECT_EQ(row->accessoryType(), UITableViewCellAccessoryDisclosureIndicator);
  row->didSelect();
  EXPECT_EQ(calls, 1);

  auto withoutAction = cellControllerWithTitleAction("Title", nullptr);
  EXPECT_EQ(withoutAction->cellStyle(), QWTableViewCellStyleDefault);
  EXPECT_EQ(withoutAction->flags(), QWItemViewFlagNone);
  EXPECT_EQ(withoutAction->selectionStyle(), UITableViewCellSelectionStyleNone);
}

TEST(MenuRows, FitTheirImages) {
  auto image = picture({60, 30});
  EXPECT_EQ(cellControllerForMenu({.image = image, .imageSize = {40, 40}})->image()->size(), (CGSize{40, 40}));
  EXPECT_EQ(cellControllerForMenu({.image = image})->image(), image);
  EXPECT_EQ(cellControllerForMenu({.image = image, .imageSize = {40, -1}})->image(), image);
}

TEST_F(Rows, LoadImagesFromURLs) {
  auto spinner = [&] { return bool(cell(0)->contentView()->viewWithTag(9823659235)); };
  auto missing = NSURL::fileURLWithPath("/nowhere.png");
  makeRow = [&] { return cellControllerForMenu({.title = "Film", .imageURL = missing, .spinnerStyle = 2}); };
  show(1);
  EXPECT_TRUE(spinner());
  EXPECT_FALSE(cell(0)->imageView()->image());

  Folder pictures;
  auto file = pictures.at("film.png");
  UIImagePNGRepresentation(picture({60, 30}))->writeToFileAtomically(file);
  auto existing = NSURL::fileURLWithPath(file);
  makeRow = [&] {
    return cellControllerForMenu({.title = "Film", .imageURL = existing, .imageSize = {20, 20}, .spinnerStyle = 2});
  };
  list->reload();
  screen.clock.step(1);
  EXPECT_FALSE(spinner());
  ASSERT_TRUE(cell(0)->imageView()->image());
  EXPECT_EQ(cell(0)->imageView()->frame().size, (CGSize{20, 20}));
  EXPECT_GT(cell(0)->textLabel()->frame().origin.x, 35);
}

TEST_F(Rows, DoNotShowSpinnersOfOtherRows) {
  int rows = 0;
  makeRow = [&] {
    bool hasPicture = rows++ < 20;
    return cellControllerForMenu({.title = "Film",
                                  .imageURL = hasPicture ? NSURL::fileURLWithPath("/nowhere.png") : nullptr,
                                  .spinnerStyle = 2});
  };
  show(60);
  for (int y = 0; y <= 44 * 40; y += 44) {  // scrolls so fast that the rows aren't notified that they appear
    list->tableView()->setContentOffset({0, double(y)});
    list->tableView()->layoutIfNeeded();
  }
  for (int64_t i = 40; i < 50; ++i) EXPECT_FALSE(cell(i)->contentView()->viewWithTag(9823659235)) << i;
}

// ---- rows that are bound to an object

class BoundFilm : public QWObject {
  OBJECT(BoundFilm, QWObject)
  PROPERTY(String, title, setTitle)
};
IMPLEMENT(BoundFilm)

TEST_F(Rows, BindTheirValue) {
  auto film = make<BoundFilm>();
  film->setTitle("Alba");
  int played = 0, setUp = 0;
  makeRow = [&] {
    auto row = cellControllerWith<Row>(
        {.name = "film",
         .value = film,
         .bindings = dictionaryOf({{"about.text", "title"}}),
         .controlActions = {{"play", [&](auto&, auto&) { ++played; }}, {"missing", [](auto&, auto&) {}}},
         .setup = [&](auto&, auto&) { ++setUp; }});
    row->setInitBlock([](auto&, auto& cell) {
      auto about = make<UILabel>(CGRectMake(0, 0, 100, 20));
      auto play = UIButton::buttonWithType(UIButtonTypeCustom);
      viewName.set(*about, "about");
      viewName.set(*play, "play");
      cell->addSubview(about);
      cell->addSubview(play);
    });
    return row;
  };
  factory->addItemForObjectOfClassWithControllerCreationBlock(BoundFilm::theClass(),
                                                              [&](auto&, auto&) { return makeRow(); });
  texts->addObject(film);
  show(0);
  auto about = as<UILabel>(viewWithName(cell(0), "about"));
  EXPECT_EQ(about->text()->utf8(), "Alba");
  film->setTitle("Night");
  EXPECT_EQ(about->text()->utf8(), "Night");
  as<UIButton>(viewWithName(cell(0), "play"))->sendActionsForControlEvents(UIControlEventTouchUpInside);
  EXPECT_EQ(played, 1);
  EXPECT_EQ(setUp, 1);
}

// ---- buttons in rows

TEST_F(Rows, DontPressTheirButtons) {
  Ref<UIButton> button = UIButton::buttonWithType(UIButtonTypeCustom);
  prepare = [&](auto& row, int64_t) {
    row->setInitBlock([&](auto&, auto& cell) {
      auto container = make<UIView>(CGRectMake(250, 0, 50, 44));
      container->addSubview(button);
      cell->contentView()->addSubview(container);
    });
  };
  show(1);
  screen.finger.down({100, 20});
  screen.clock.step(0.5);
  EXPECT_TRUE(cell(0)->highlighted());
  EXPECT_TRUE(cell(0)->textLabel()->highlighted());
  EXPECT_FALSE(button->highlighted());
  screen.finger.up();
}

// ---- the row that shows the number of objects

TEST_F(Rows, EndWithTheNumberOfObjects) {
  list->objectController()->setAppendSpinnerAsFooterCell(true);
  texts->setFeedSource(make<QWFeedSource>());
  show(0);
  auto spinner = as<UIActivityIndicatorView>(cell(0)->contentView()->viewWithTag(98634));
  EXPECT_TRUE(spinner->isAnimating());
  EXPECT_EQ(cell(0)->textLabel()->text()->utf8(), " ");
  texts->feedSource()->cancelFetch();
  texts->setFeedSource(nullptr);
  screen.clock.step(1);
  EXPECT_TRUE(spinner->hidden());
  auto textOf = [&](int64_t row) { return cell(row)->textLabel()->text()->utf8(); };
  EXPECT_EQ(textOf(0), "No results");
  texts->addObject("a");
  screen.clock.step(1);
  EXPECT_EQ(textOf(1), "1 result");
  texts->addObjectsFromArray(arrayOf("b", "c"));
  screen.clock.step(1);
  EXPECT_EQ(textOf(3), "3 results");
  EXPECT_EQ(cell(3)->selectionStyle(), UITableViewCellSelectionStyleNone);
}

// ---- section titles

class SectionTitles : public testing::TestWithParam<bool> {
 protected:
  SectionTitles() {
    if (!GetParam()) DeviceProfile::current() = DeviceProfile::phone();
  }
  ~SectionTitles() override { DeviceProfile::current() = DeviceProfile::tablet(); }
  template <class Title>
  Ref<Title> title(UITableViewStyle style, const std::string& text) {
    list = make<QWTableViewController>(style);
    list->view()->setFrame({{}, {320, 480}});
    list->view()->layoutIfNeeded();
    list->tableView()->setFrame({{}, {320, 480}});
    auto title = make<Title>();
    title->setText(text);
    title->setTableViewController(list);
    return title;
  }
  Ref<QWTableViewController> list;
};

TEST_P(SectionTitles, AreAsHighAsTheirText) {
  bool isTablet = GetParam();
  auto grouped = title<QWSectionHeaderView>(UITableViewStyleGrouped, "Title");
  auto label = grouped->label()->frame();
  EXPECT_EQ(label.origin, (CGPoint{9, isTablet ? 5.0 : 7.0}));
  EXPECT_EQ(grouped->frame().size, (CGSize{320, label.size.height + (isTablet ? 13 : 14)}));
  EXPECT_FALSE(equal(grouped->label()->textColor(), UIColor::whiteColor()))
      << "grouped sections have a light background";

  auto plain = title<QWSectionHeaderView>(UITableViewStylePlain, "Title");
  EXPECT_EQ(plain->label()->frame().origin, (CGPoint{12, 1}));
  EXPECT_EQ(plain->frame().size.height, plain->label()->frame().size.height);
  EXPECT_TRUE(plain->gradientColors());
}
TEST_P(SectionTitles, HaveOneLineBelowPlainSections) {
  auto plain = title<QWSectionFooterView>(UITableViewStylePlain, "one\ntwo");
  EXPECT_EQ(plain->label()->text()->utf8(), "one two");
  auto grouped = title<QWSectionFooterView>(UITableViewStyleGrouped, "one\ntwo");
  EXPECT_EQ(grouped->label()->text()->utf8(), "one\ntwo");
  EXPECT_GT(grouped->label()->frame().size.height, 30);
  auto frame = grouped->frame();
  list = nullptr;
  grouped->layoutSubviews();
  EXPECT_EQ(grouped->frame(), frame);
}
INSTANTIATE_TEST_SUITE_P(OnEachDevice, SectionTitles, testing::Bool());

}  // namespace
