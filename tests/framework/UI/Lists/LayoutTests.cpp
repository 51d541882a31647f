#include <cmath>

#include "framework/Classes/UI/Public/Collection/QWCollectionViewGridLayout.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewPageLayout.h"
#include "tests/Log.h"
#include "tests/framework/UI/Lists/Squares.h"

IMPLEMENT(Squares)

namespace {

// A layout that returns the frames that the test has set, and counts how often they are requested.
class FixedLayout : public QWCollectionViewLayout {
  OBJECT(FixedLayout, QWCollectionViewLayout)
  CGRect frameForViewAtIndexPath(const IndexPath& path) const override {
    ++requests;
    return path->item() == changedItem ? changedFrame
                                       : CGRectMake(0, CGFloat(50 * path->item() + 500 * path->section()), 100, 50);
  }
  CGSize collectionViewContentSize() const override { return {100, 1000}; }
  IndexPath indexPathForViewOfInterest() const override { return itemAt(1); }
  mutable int requests = 0;
  int64_t changedItem = -1;
  CGRect changedFrame;
};
IMPLEMENT(FixedLayout)

class Layouts : public SquaresOnScreen {
 protected:
  CGPoint targetAfter(CGPoint velocity) {
    return view->collectionViewLayout()->targetContentOffsetForProposedContentOffsetWithScrollingVelocity({7, 7},
                                                                                                          velocity);
  }
};

TEST_F(Layouts, RequestFramesOnlyAfterChangesOfItemsOrSize) {
  auto layout = make<FixedLayout>();
  show(4, layout);
  EXPECT_EQ(layout->requests, 4);
  layout->invalidateLayout();
  view->setContentOffset({0, 60});
  clock.step();
  EXPECT_EQ(layout->requests, 4);
  EXPECT_EQ(layout->layoutAttributesForItemAtIndexPath(itemAt(1))->zIndex(), 10);
  EXPECT_EQ(layout->layoutAttributesForItemAtIndexPath(itemAt(2))->zIndex(), 0);
  EXPECT_FALSE(layout->layoutAttributesForItemAtIndexPath(itemAt(4)));

  squares->numbers = {{1, 2}, {3, 4}};  // the same number of items at other positions
  view->reloadData();
  clock.step();
  EXPECT_EQ(layout->numberOfItems(), 4);
  EXPECT_EQ(layout->layoutAttributesForItemAtIndexPath(itemAt(1, 1))->frame().origin.y, 550);
  EXPECT_EQ(layout->indexPathForViewAtPoint({50, 550})->section(), 1);
  EXPECT_FALSE(layout->indexPathForViewAtPoint({100, 10})) << "the right edge isn't part of the frame";
}

TEST_F(Layouts, ReportItemsOutsideTheContentAndShowTheOthers) {
  for (auto frame : {CGRect(), CGRectMake(0, 0, HUGE_VAL, 50), CGRectMake(0, 5000, 100, 50)}) {
    Log log;
    auto layout = make<FixedLayout>();
    layout->changedItem = 2;
    layout->changedFrame = frame;
    show(4, layout);
    EXPECT_TRUE(log.has("FixedLayout places 1 items outside the content"));
    EXPECT_EQ(view->visibleCells()->count(), 3);
  }
}

TEST_F(Layouts, ShowPagesBetweenTheirNeighbours) {
  auto pages = make<QWCollectionViewPageLayout>();
  pages->setMargins(20);
  show(4, pages);
  EXPECT_EQ(view->contentSize(), (CGSize{4 * 280 + 40, 480}));
  view->setContentOffset({280, 0});
  EXPECT_EQ(frameOf(1), CGRectMake(300, 0, 280, 480));
  struct Case {
    CGFloat offset, velocity, target;
  };
  for (auto [offset, velocity, target] :
       {Case{280, 0, 280}, Case{400, 0.4, 280}, Case{430, 0, 560}, Case{280, 0.5, 560}, Case{280, -3, 0},
        Case{0, -1, 0}, Case{840, 1, 840}, Case{1100, 0, 840}}) {
    view->setContentOffset({offset, 0});
    EXPECT_EQ(targetAfter({velocity, 0}), (CGPoint{target, 0})) << "from " << offset << " at " << velocity;
  }
  show(0, pages);
  EXPECT_EQ(targetAfter({1, 0}), (CGPoint{-20, 0}));
  pages->setInsets({10, 5, 30, 15});
  EXPECT_EQ(pages->frameForViewAtIndexPath(itemAt(1)), CGRectMake(25 + 260, 10, 260, 450));
}

TEST_F(Layouts, DividePagesByTemplates) {
  auto grid = make<QWCollectionViewGridLayout>();
  grid->setPages(arrayOf(arrayOf(arrayOf(0.5, 0.5)), arrayOf(arrayOf(1.0), arrayOf(0.5, 0.5))));
  grid->setHorizontalSpace(10);
  grid->setVerticalSpace(10);
  grid->setOrientation(1);
  show(6, grid);
  const std::array<uint64_t, 3> positions[] = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {1, 1, 0},
                                               {1, 1, 1}, {2, 0, 0}, {2, 0, 1}, {3, 0, 0}};
  for (int i = 0; i < 8; ++i) {
    auto position = grid->gridIndexPathForViewAtIndexPath(itemAt(i));
    EXPECT_EQ((std::array{gridPage(position), gridRow(position), gridCell(position)}), positions[i]) << i;
  }
  EXPECT_EQ(grid->requieredNumberOfPages(), 3);
  EXPECT_EQ(view->contentSize(), (CGSize{960, 480}));
  EXPECT_EQ(grid->frameForViewAtIndexPath(itemAt(3)), CGRectMake(330, 245, 145, 225));
  EXPECT_EQ(grid->frameForViewAtIndexPath(itemAt(4)), CGRectMake(485, 245, 145, 225));
  EXPECT_EQ(grid->indexPathForViewAtPoint({479, 300})->item(), 3) << "half of the space belongs to each item";
  EXPECT_EQ(grid->indexPathForViewAtPoint({481, 300})->item(), 4);
  EXPECT_EQ(grid->numberOfViewsInPage(1), 3);
  EXPECT_EQ(grid->numberOfRowsInPage(1), 2);
  EXPECT_EQ(grid->percentOccupationForCellWithGridIndexPath(indexPathForGridPageRowCell(7, 0, 0)), 1);

  view->setContentOffset({320, 0});
  clock.step();
  grid->setHorizontalSpace(0);
  grid->setVerticalSpace(5);
  EXPECT_EQ(frameOf(3), CGRectMake(320, 241, 160, 233)) << "new spaces are applied immediately";
  grid->setOrientation(0);
  EXPECT_EQ(view->contentOffset(), (CGPoint{0, 480})) << "the page stays visible";
  EXPECT_EQ(frameOf(2).origin.y, 484);
}

TEST_F(Layouts, StopAtPagesOfAGrid) {
  auto grid = make<QWCollectionViewGridLayout>();
  grid->setPages(arrayOf(arrayOf(arrayOf(0.5, 0.5), arrayOf(0.5, 0.5))));
  show(10, grid);
  EXPECT_EQ(targetAfter({0, 2}), (CGPoint{7, 7}));
  grid->setPagingEnabled(true);
  struct Case {
    CGFloat offset, velocity, target;
  };
  for (auto [offset, velocity, target] :
       {Case{480, 0, 480}, Case{600, 0.4, 480}, Case{600, 0.5, 960}, Case{600, -1, 480}, Case{960, 1, 960}}) {
    view->setContentOffset({0, offset});
    EXPECT_EQ(targetAfter({0, velocity}), (CGPoint{0, target})) << "from " << offset << " at " << velocity;
  }
}

TEST_F(Layouts, SurviveInvalidGrids) {
  Log log;
  for (auto& pages : {Array(), make<NSArray>(), arrayOf("page"), arrayOf(arrayOf(make<NSArray>()))}) {
    auto grid = make<QWCollectionViewGridLayout>();
    grid->setPages(pages);
    grid->setPagingEnabled(true);
    show(3, grid);
    EXPECT_EQ(view->visibleCells()->count(), 0);
    EXPECT_EQ(targetAfter({0, 1}), CGPoint());
  }
  EXPECT_TRUE(log.has("a grid layout without cells in its pages shows no items"));
  auto grid = make<QWCollectionViewGridLayout>();
  grid->setPages(arrayOf(arrayOf(make<NSArray>(), arrayOf(1))));
  grid->setOrientation(2);
  show(3, grid);
  EXPECT_EQ(view->contentSize(), CGSize());
  grid->setOrientation(0);
  EXPECT_EQ(frameOf(0), CGRectMake(0, 240, 320, 240)) << "a row may be empty";
}

}  // namespace
