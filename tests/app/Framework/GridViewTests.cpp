/*
 * Runs the same dragging tests on QWGridView and QVDGridView, followed by separate tests for log
 * messages, layout and the long press on an old system. Letters fills two rows of three cells and
 * decides as delegate what may be lifted or moved. The finger and the clock drive a drag, and the
 * tests compare the order of the cells, their frames and the events that Letters has recorded.
 */
#include "app/Classes/Framework/QVDGridView.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

// Serves as data source and delegate at once. The string is read row by row and a space means an
// empty position, so "ABCDE " puts D at the start of the second row and leaves its last position
// free.
class Letters : public NSObject, public QWGridViewDataSource, public QWGridViewDelegate {
  OBJECT(Letters, NSObject)
  uint64_t numberOfRowsForGridView(Grid) override { return 2; }
  uint64_t numberOfColumnsForGridView(Grid) override { return 3; }
  Ref<UIView> gridViewViewAtIndexPath(Grid, const IndexPath& path) override {
    // Row 1, column 1 gives index 4 and thus E.
    auto letter = letters[size_t(path->row() * 3 + column(path))];
    if (letter == ' ') return {};
    auto label = make<UILabel>();
    label->setText(std::string(1, letter));
    return label;
  }
  bool gridViewCanEditViewAtIndexPath(Grid, const IndexPath&) override { return canEdit; }
  bool gridViewCanMoveViewFromIndexPathToIndexPath(Grid, const IndexPath&, const IndexPath&) override { return true; }
  // Only notes the move, as in "0,0>0,1 ". The letters stay as they were, so a reload after a swap
  // would bring back the former order.
  void gridViewDidMoveViewFromIndexPathToIndexPath(Grid, const IndexPath& from, const IndexPath& to) override {
    events += textOf(from) + ">" + textOf(to) + " ";
  }
  void gridViewDidMoveViewAtIndexPathToPoint(Grid, const IndexPath& path, CGPoint) override {
    events += "dropped at " + textOf(path) + " ";
  }
  bool gridViewShouldMoveDraggedViewToOriginFromPoint(Grid, CGPoint) override { return returns; }
  static std::string textOf(const IndexPath& path) {
    return std::to_string(path->row()) + "," + std::to_string(column(path));
  }
  std::string letters = "ABCDE ", events;
  bool gridViewCanMoveViewAtIndexPathToPoint(Grid, const IndexPath&, CGPoint) override { return canMove; }
  bool canEdit = true, canMove = true, returns = true;
};
IMPLEMENT(Letters)

// A grid with cells of 100 x 100 points, which start at (10, 100).
template <class T>
class Grids : public testing::Test, protected Screen {
 protected:
  // Data source and delegate are in place before the reload asks for cells. The grid must also be
  // in the window, or the finger wouldn't reach it.
  Grids() {
    grid->setDataSource(letters);
    grid->setDelegate(letters);
    grid->reloadData();
    grid->setEditing(true);
    window->addSubview(grid);
    clock.step();
  }
  ~Grids() override { grid->removeFromSuperview(); }
  // Reads the order from the grid rather than from Letters, since swaps happen only there.
  // Whatever isn't a label counts as an empty position and becomes a space.
  std::string order() {
    std::string all;
    auto views = grid->views();
    for (auto& view : *views) all += is<UILabel>(view) ? as<UILabel>(view)->text()->utf8() : " ";
    return all;
  }
  // Waits until a released cell has returned, then checks that each cell fills the place of its
  // index. Index 4, for example, belongs at (100, 100) within the grid.
  void expectCellsInPlace() {
    clock.step(1);
    for (uint64_t i = 0; i < 6; ++i) {
      auto view = grid->viewAtIndexPath(grid->indexPathForIndex(i));
      EXPECT_TRUE(!view || view->frame() == CGRectMake(CGFloat(i % 3) * 100, CGFloat(i / 3) * 100, 100, 100)) << i;
    }
    EXPECT_FALSE(grid->draggedView());
  }
  // In window coordinates: cell 0,0 has its centre at (10 + 50, 100 + 50), and cell 1,2 at (260,
  // 250).
  static CGPoint centerOf(int row, int column) { return {60.0 + 100 * column, 150.0 + 100 * row}; }

  // Declared before the grid and therefore destroyed after it, so the fixture's data source and
  // delegate are still there when the grid is released.
  Ref<Letters> letters = make<Letters>();
  Ref<T> grid = make<T>(CGRectMake(10, 100, 300, 200));
};
using BothGrids = testing::Types<QWGridView, QVDGridView>;
TYPED_TEST_SUITE(Grids, BothGrids);

TYPED_TEST(Grids, SwapADraggedCellWithOthers) {
  // Members of a base class that depends on the type parameter are only found through this, here
  // and in the other typed tests.
  auto& finger = this->finger;
  finger.down(this->centerOf(0, 0));
  ASSERT_TRUE(this->grid->draggedView());
  this->clock.step(0.2);
  EXPECT_EQ(this->grid->draggedView()->bounds().size, (CGSize{200, 200})) << "the lifted cell is enlarged";
  finger.move(this->centerOf(0, 1));
  this->clock.step(0.3);
  // The first move has swapped A with B, giving "BACDE ". This one swaps A with E, giving "BECDA
  // ".
  finger.move(this->centerOf(1, 1));
  // A layout in the middle of a drag must not put the lifted cell back.
  this->grid->setNeedsLayout();
  this->clock.step(0.3);
  EXPECT_EQ(this->order(), "BECDA ");
  this->letters->canMove = false;
  finger.move(this->centerOf(0, 0));
  this->clock.step(0.3);
  EXPECT_EQ(this->order(), "BECDA ") << "the delegate doesn't allow this move";
  this->letters->canMove = true;
  // The target is empty, so the cell falls back to 1,1, the last position it has taken.
  finger.move(this->centerOf(1, 2));
  finger.up();
  EXPECT_EQ(this->letters->events, "0,0>0,1 0,1>1,1 dropped at 1,1 ") << "a cell isn't swapped with an empty position";
  this->expectCellsInPlace();
}

TYPED_TEST(Grids, LiftOnlyEditableCells) {
  auto lifts = [&](CGPoint at) {
    // A cell that is still returning would make the grid ignore the touch, so each attempt starts
    // and ends with a pause.
    this->clock.step(1);
    this->finger.down(at);
    bool lifted = bool(this->grid->draggedView());
    this->finger.up();
    this->clock.step(1);
    return lifted;
  };
  EXPECT_TRUE(lifts(this->centerOf(0, 0)));
  EXPECT_FALSE(lifts(this->centerOf(1, 2))) << "an empty position";
  this->letters->canEdit = false;
  EXPECT_FALSE(lifts(this->centerOf(0, 0)));
  this->letters->canEdit = true;
  // The point is relative to the grid and hits cell 0,0. Labels don't take touches by default, so
  // this has to be switched on.
  this->grid->viewAtPoint({10, 10})->setUserInteractionEnabled(true);
  EXPECT_FALSE(lifts(this->centerOf(0, 0))) << "the cell handles its touches itself";
  this->grid->setEditing(false);
  // Uses another cell, because 0,0 would refuse anyway after the change above.
  EXPECT_FALSE(lifts(this->centerOf(0, 1)));

  this->grid->longPressBeganAtPoint({-5, -5});
  EXPECT_FALSE(this->grid->draggedView());
  // A point outside is mapped to the nearest cell and not to null, so an index path alone doesn't
  // prove that a cell was hit.
  EXPECT_EQ(Letters::textOf(this->grid->indexPathForPoint({-99, -99})), "0,0");
}

TYPED_TEST(Grids, WaitForALongPress) {
  this->grid->setMinimumPressDuration(0.5);
  this->finger.tap(this->centerOf(0, 0));
  this->clock.step(1);
  EXPECT_FALSE(this->grid->draggedView()) << "a tap is too short to lift a cell";
  this->finger.down(this->centerOf(0, 0));
  // 0.4 seconds are below the limit of 0.5; the next step brings the sum to 0.6.
  this->clock.step(0.4);
  EXPECT_FALSE(this->grid->draggedView());
  this->clock.step(0.2);
  EXPECT_TRUE(this->grid->draggedView());
  this->grid->setEditing(false);  // a lifted cell can still be released
  this->letters->returns = false;
  this->finger.up();
  this->clock.step(1);
  EXPECT_FALSE(this->grid->draggedView());
}

TYPED_TEST(Grids, DragCellsInsideAScrollView) {
  auto list = make<UIScrollView>(this->window->bounds());
  // The content is much higher than the window, so the list can compete with the grid for vertical
  // movements.
  list->setContentSize({320, 2000});
  this->window->addSubview(list);
  list->addSubview(this->grid);
  this->finger.down(this->centerOf(0, 0));
  // Resting before the movement lets the grid take the touch. The quick drag further down has no
  // such rest and goes to the list.
  this->clock.step(0.3);
  this->finger.glide(this->centerOf(1, 0), 0.3);
  this->clock.step(0.3);
  EXPECT_EQ(this->order(), "DBCAE ");
  this->finger.up();
  this->clock.step(1);
  EXPECT_EQ(list->contentOffset().y, 0);
  this->finger.drag(this->centerOf(1, 1), this->centerOf(0, 1), 0.1);
  EXPECT_GT(list->contentOffset().y, 50) << "a quick movement scrolls";
  EXPECT_EQ(this->order(), "DBCAE ");
}

TYPED_TEST(Grids, IgnoreTouchesWhileAReleasedCellReturns) {
  // Touches and releases A on the spot within 0.05 seconds, so its return is still running when
  // the next finger comes down.
  this->finger.drag(this->centerOf(0, 0), this->centerOf(0, 0), 0.05);
  ASSERT_TRUE(this->grid->draggedView()) << "the cell is still returning to its position";
  this->finger.drag(this->centerOf(0, 1), this->centerOf(1, 1), 0.1);
  this->expectCellsInPlace();
  EXPECT_EQ(this->order(), "ABCDE ");
  EXPECT_EQ(this->letters->events, "dropped at 0,0 ");
}

TYPED_TEST(Grids, SurviveAReloadDuringADrag) {
  this->finger.down(this->centerOf(0, 0));
  this->finger.move(this->centerOf(0, 1));
  // Replaces all cells while A is held. The later release must cope with a drag whose cell no
  // longer belongs to the grid.
  this->letters->letters = "XYZ   ";
  this->grid->reloadData();
  this->clock.step(1);
  EXPECT_EQ(this->order(), "XYZ   ");
  this->finger.up();
  this->expectCellsInPlace();
}

TEST(GridView, ReportsInvalidPositions) {
  Log log;
  auto grid = make<QVDGridView>(CGRectMake(0, 0, 300, 200), CGSize{3, 2});
  EXPECT_EQ(grid->columns(), 3u);
  // Three columns and two rows have the indexes 0 to 5, so 6 is the first invalid one.
  EXPECT_FALSE(grid->indexPathForIndex(6));
  EXPECT_TRUE(log.has("invalid row column"));
  auto letters = make<Letters>();
  grid->setDataSource(letters);
  // Position 0,0 is still empty, and cells have to be inserted in order.
  grid->insertViewAtIndexPathAnimated(indexPathForRowColumn(0, 1), false);
  EXPECT_TRUE(log.has("invalid view insertion order in QVDGridView"));
}

TEST(GridView, OfTheApplicationLoadsItsCellsInLayout) {
  auto letters = make<Letters>();
  auto grid = make<QVDGridView>(CGRectMake(0, 0, 300, 200));
  grid->setDataSource(letters);
  grid->layoutIfNeeded();
  // Five views for six positions, as the last letter is a space. No reload was requested; the
  // layout has loaded them.
  ASSERT_EQ(grid->viewCount(), 5u);
  auto first = grid->viewAtPoint({});
  EXPECT_EQ(first->frame(), CGRectMake(0, 0, 100, 100));
  // Serves as a mark: if the next layout set frames again, the empty frame would be gone.
  first->setFrame({});
  grid->setNeedsLayout();
  grid->layoutIfNeeded();
  EXPECT_EQ(first->frame(), CGRect()) << "frames are only set after views were added or the size has changed";
  // The cells now measure 200 x 50, so the point (250, 60) lies in the second column of the second
  // row.
  grid->setFrame(CGRectMake(0, 0, 600, 100));
  grid->layoutIfNeeded();
  EXPECT_EQ(grid->viewAtPoint({250, 60})->frame(), CGRectMake(200, 50, 200, 50));
}

TEST(GridOfOldSystemsDeathTest, RecognizesALongPressByItsGesture) {
  // This style starts the test program anew for the child process instead of only forking it.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto reportsMove = [] {
    // Set before screen and grid exist, so that both are created under the old version. The change
    // stays in the child process and doesn't reach other tests.
    DeviceProfile::current().systemVersion = "4.3";
    Screen screen;
    auto letters = make<Letters>();
    auto grid = make<QWGridView>(CGRectMake(0, 0, 300, 200));
    grid->setDataSource(letters);
    grid->setDelegate(letters);
    grid->reloadData();
    grid->setMinimumPressDuration(0.3);
    grid->setEditing(true);
    screen.window->addSubview(grid);
    screen.clock.step();
    screen.finger.down({50, 50});
    screen.clock.step(0.4);
    screen.finger.move({150, 50});
    screen.clock.step(0.3);
    screen.finger.up();
    return letters->events == "0,0>0,1 dropped at 0,1 ";
  };
  // The child reports its result as exit code, 0 for the expected events. _exit ends it without
  // running static destructors.
  EXPECT_EXIT(_exit(reportsMove() ? 0 : 1), testing::ExitedWithCode(0), "");
}

}  // namespace
