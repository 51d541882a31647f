#include <gtest/gtest.h>

#include "platform/Runtime/Values/NSArray.h"
#include "platform/UIKit/Lists/UITableHeaderFooterView.h"
#include "platform/UIKit/Lists/UITableViewCell.h"

namespace {

TEST(TableParts, PlaceTheirHeaderFooterAndBackground) {
  auto table = make<UITableView>(CGRectMake(0, 0, 320, 200), UITableViewStylePlain);
  auto header = make<UIView>(CGRectMake(5, 5, 10, 150)), footer = make<UIView>(CGRectMake(0, 0, 0, 100));
  auto back = make<UIView>();
  table->setTableHeaderView(header);
  table->setTableFooterView(footer);
  table->setBackgroundView(back);
  table->setContentOffset({0, 30});
  table->layoutIfNeeded();
  EXPECT_EQ(header->frame(), CGRectMake(0, 0, 320, 150));
  EXPECT_EQ(footer->frame(), CGRectMake(0, 150, 320, 100));
  EXPECT_EQ(back->frame(), CGRectMake(0, 30, 320, 200));
  EXPECT_EQ(table->subviews()->firstObject(), Object(back));
  EXPECT_EQ(table->contentSize(), (CGSize{320, 250}));

  // A header's new height only takes effect when the header is set again.
  header->setFrame(CGRectMake(0, 0, 320, 50));
  table->setTableHeaderView(nullptr);
  table->setTableHeaderView(header);
  table->layoutIfNeeded();
  EXPECT_EQ(footer->frame().origin.y, 50);
  table->setTableFooterView(nullptr);
  EXPECT_FALSE(footer->superview());
  EXPECT_EQ(table->contentSize().height, 50);
}

TEST(TableParts, ShowTheirBackgroundsBehindTheContent) {
  auto cell = make<UITableViewCell>(CGRectMake(0, 0, 320, 44));
  auto back = make<UIView>(), selected = make<UIView>();
  cell->setSelectedBackgroundView(selected);
  cell->setBackgroundView(back);
  EXPECT_TRUE(selected->hidden());
  cell->setSelected(true);
  EXPECT_FALSE(selected->hidden());
  cell->layoutIfNeeded();
  auto subviews = cell->subviews();
  EXPECT_TRUE(subviews[0] == back && subviews[1] == selected && subviews[2] == cell->contentView());
  for (auto& view : subviews) EXPECT_EQ(as<UIView>(view)->frame(), cell->bounds());
}

TEST(TableParts, CanBeFoundByName) {
  EXPECT_EQ(Class::named("UITableViewCellContentView"), &make<UITableViewCell>()->contentView()->isa());
  EXPECT_EQ(UITableHeaderFooterView::theClass().property("tableView")->type(), &UITableView::theClass());
  EXPECT_TRUE(Class::named("UINavigationButton"));
}

}  // namespace
