/*
 * Checks a grid that shows a list of names four at a time and has to stay on the right page while
 * the list, the page or the orientation changes. The tests change the list "names" in the shared
 * document, step the clock to let the grid react, and compare what can be hit on the screen with
 * the part of the list that belongs to the page. The document, the application's orientation and
 * NameGrid::animates outlast a test, so they are put back at its end. NameGrid::animates has to be
 * set before show(), since the grid reads it during its setup.
 */
#include <random>

#include "app/Classes/Framework/QVDGridPageViewController.h"
#include "app/Classes/Framework/QWFeedSource+QVD.h"
#include "app/Classes/Framework/ZUVOdeNotifications.h"
#include "app/Classes/Library/QVDDocument.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Network/QWWebSource.h"
#include "framework/Classes/UI/Public/Controllers/UINavigationController+QWBlockBasedDelegate.h"
#include "platform/UIKit/Bars/UINavigationItem.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "tests/Finger.h"
#include "tests/Folder.h"

namespace {

// Notes the length of the latest request and delivers nothing, so the list changes only when a
// test changes it. The comma expression stores the length and then returns true, even for a length
// of 0.
class GridSource : public QWFeedSource {
  OBJECT(GridSource, QWFeedSource)
  bool fetchRange(NSRange range) override { return requestedLength = range.length, true; }
  uint64_t requestedLength = 0;
};
IMPLEMENT(GridSource)

// A grid that shows names in two rows and two columns.
class NameGrid : public QVDGridTableViewController {
  OBJECT(NameGrid, QVDGridTableViewController)
  void setupGrid() override {
    // The 4 in visibleNames() and expectedNames() depends on this size.
    setGridSize({2, 2});
    setEditable(animates);
    setEmptyContentMessage("No films");
    setFeedSourceCreationBlock([] {
      // A source that is already registered is used again. This lets a test install its own before
      // show(), and lets a second grid share the source of the first.
      auto source = QVDDocument::sharedDocument()->dataSourceForKey("names");
      if (source) return source;
      // Declared with the base class, because both return statements of the lambda must have the
      // same type.
      Ref<QWFeedSource> result = feedSourceWithDocumentForKey<GridSource>(QVDDocument::sharedDocument(), "names");
      QVDDocument::sharedDocument()->setDataSourceForKey(result, "names");
      return result;
    });
  }
  Ref<QVDViewTemplate> viewTemplateFor(const Object&) override { return name; }
  static inline bool animates = false;
  Ref<QVDViewTemplate> name = [] {
    auto result = make<QVDViewTemplate>();
    result->setViewCreationBlock([] { return make<UILabel>(); });
    result->setViewSetupBlock(
        [](auto& view, auto& record, auto&) { as<UILabel>(view)->setText(as<NSString>(record)); });
    return result;
  }();
};
IMPLEMENT(NameGrid)

class PagedGrids : public testing::Test, protected Screen {
 protected:
  // Balanced by the release in TearDown(), so the fixture holds the shared list for as long as the
  // test runs.
  void SetUp() override { QVDDocument::sharedDocument()->retainObjectsForKey("names"); }
  void TearDown() override {
    // The grid is taken off the screen and let go first, and the clock gives pending work a second
    // to finish. Then the source and the hold on the list are given up, which a grid that is still
    // at work might use.
    window->setRootViewController(nullptr);
    grid = nullptr;
    clock.step(1);
    lists()->setDataSourceForKey(nullptr, "names");
    lists()->releaseObjectsForKey("names");
    NameGrid::animates = false;
  }
  static Ref<QVDDocument> lists() { return QVDDocument::sharedDocument(); }
  static Object named(int i) {
    // The same number gives the same object each time, which the search by identity in the last
    // test relies on. The map is never deleted, so its objects aren't destroyed when the program
    // ends.
    static auto& cache = *new std::map<int, Object>;
    if (!cache[i]) cache[i] = String(std::to_string(i));
    return cache[i];
  }
  void add(int from, int count) {
    std::vector<Object> names;
    for (int i = 0; i < count; ++i) names.push_back(named(from + i));
    lists()->addObjectsForKey(make<NSArray>(std::move(names)), "names");
  }
  void show(int count) {
    // The names are in the list before the grid exists, so its first layout already has them.
    add(0, count);
    grid = make<NameGrid>();
    // Asking for the view loads it, and the background view below needs its bounds.
    grid->view();
    grid->setBackgroundView(make<UIView>(grid->view()->bounds()));
    window->setRootViewController(navigationControllerWithRootViewController(grid));
    clock.step(1);
  }
  void turnTo(int64_t page) {
    // The turn is animated, and a second is enough for it to come to rest.
    grid->scrollToPageAnimated(page, true);
    clock.step(1);
  }
  static void turnDevice() {
    auto application = UIApplication::sharedApplication();
    // Changes the orientation but not the window's frame, which tests set themselves where they
    // need it. From any orientation but portrait it goes to portrait, so two calls in a row end
    // where they began if the device was upright.
    bool isUpright = application->statusBarOrientation() == UIInterfaceOrientationPortrait;
    application->rotateToInterfaceOrientation(isUpright ? UIInterfaceOrientationLandscapeRight
                                                        : UIInterfaceOrientationPortrait);
  }
  int64_t currentDot() { return grid->sliderView()->pageControl()->currentPage(); }
  // Returns the visible names, row by row.
  std::string visibleNames() {
    auto size = grid->sizeOfSingleView();
    std::string text;
    for (int position = 0; position < 4; ++position) {
      // Aims at the middle of each cell: position 3 is in the second column and second row, at 1.5
      // widths and 1.5 heights.
      CGPoint center{(position % 2 + 0.5) * size.width, (position / 2 + 0.5) * size.height};
      // A hit test finds what the viewer could touch, so a name that is in the list but hidden on
      // the screen doesn't count.
      auto hit = grid->view()->hitTestWithEvent(center, nullptr);
      auto label = as<UILabel>(hit);
      // The hit may be a view around the label. Then the way leads up to the enclosing QVDView,
      // whose subview is the label. If there is none, the place counts as empty and becomes "-".
      for (auto v = hit; v && !label; v = v->superview())
        if (auto cell = as<QVDView>(v)) label = as<UILabel>(cell->subView());
      text += (label ? label->text()->utf8() : "-") + " ";
    }
    return text;
  }
  std::string expectedNames(int64_t page) {
    auto list = lists()->objectsForKey("names");
    std::string text;
    // Page 2 of ten names covers the indexes 8 to 11 and gives "8 9 - - ", with the same space
    // after each entry as in visibleNames().
    for (auto i = uint64_t(page) * 4; i < uint64_t(page) * 4 + 4; ++i)
      text += (i < list->count() ? as<NSString>(list->objectAtIndex(i))->utf8() : "-") + " ";
    return text;
  }
  Ref<NameGrid> grid;
};

TEST_F(PagedGrids, ShowTheirListPageByPage) {
  show(10);
  EXPECT_EQ(grid->pageCount(), 3);
  EXPECT_EQ(visibleNames(), "0 1 2 3 ");
  turnTo(2);
  EXPECT_EQ(grid->currentPage(), 2);
  EXPECT_EQ(visibleNames(), "8 9 - - ");
  EXPECT_EQ(grid->sliderView()->pageControl()->currentPage(), 2);
  // Ten names fill two places of page 2, so 2 are missing there and 4 on the page after it.
  EXPECT_EQ(as<GridSource>(grid->dataSource())->requestedLength, 6u)
      << "the next page and the missing part of this one";
  // Seven names are left, enough for two pages. The page on the screen no longer exists, so the
  // grid has to fall back to the new last one.
  lists()->removeObjectsForKey(arrayOf(named(0), named(1), named(2)), "names");
  clock.step(1);
  EXPECT_EQ(grid->pageCount(), 2);
  EXPECT_EQ(visibleNames(), "7 8 9 - ");
  finger.drag({100, 200}, {300, 200}, 0.1);
  clock.step(2);
  EXPECT_EQ(grid->currentPage(), 0);
  EXPECT_EQ(visibleNames(), "3 4 5 6 ");
}

TEST_F(PagedGrids, KeepTheirPageWhenTurnedAndCovered) {
  show(20);
  turnTo(2);
  // Pages lie along the y axis of the table, although a finger turns them sideways, so three
  // heights lead to page 3.
  grid->tableView()->setContentOffset(
      {0, 3 * grid->tableView()->bounds().size.height});  // the grid isn't notified of this
  clock.step();
  grid->navigationController()->pushViewControllerAnimated(make<UIViewController>(), false);
  clock.step(1);
  grid->navigationController()->popViewControllerAnimated(false);
  clock.step(1);
  EXPECT_EQ(visibleNames(), expectedNames(3));
  auto application = UIApplication::sharedApplication();
  // Kept for the end of the test, because the application is shared with the tests that follow.
  auto formerOrientation = application->statusBarOrientation();
  application->rotateToInterfaceOrientation(formerOrientation == UIInterfaceOrientationPortrait
                                                ? UIInterfaceOrientationLandscapeLeft
                                                : UIInterfaceOrientationPortrait);
  // The page now has another size, so the offset that belonged to page 3 has to be worked out
  // anew.
  window->setFrame(CGRectMake(0, 0, 480, 320));
  clock.step(1);
  EXPECT_EQ(grid->currentPage(), 3);
  EXPECT_EQ(visibleNames(), expectedNames(3));
  EXPECT_EQ(grid->navigationItem()->titleView()->bounds().size.width, 260) << "the title keeps its width";
  // Covered a second time, now in the other orientation, as the page has to survive both together.
  grid->navigationController()->pushViewControllerAnimated(make<UIViewController>(), false);
  clock.step(1);
  grid->navigationController()->popViewControllerAnimated(false);
  clock.step(1);
  EXPECT_EQ(visibleNames(), expectedNames(3));
  application->rotateToInterfaceOrientation(formerOrientation);
  clock.step(1);
}

TEST_F(PagedGrids, ShowTheCurrentPageAfterAnInterruptedAnimation) {
  show(20);
  grid->scrollToPageAnimated(3, true);
  // The clock hasn't moved since the animation began, so the grid is covered before the page has
  // got anywhere. On its return it has to show the target and not the page it started from.
  grid->navigationController()->pushViewControllerAnimated(make<UIViewController>(), false);
  clock.step(1);
  grid->navigationController()->popViewControllerAnimated(false);
  clock.step(1);
  EXPECT_EQ(visibleNames(), expectedNames(3));
  EXPECT_EQ(currentDot(), 3);
}

TEST_F(PagedGrids, ReturnToTheFirstPageWhenTheirListIsReplaced) {
  show(20);
  turnTo(4);
  // Fifteen names are left, which makes page 3 the last one, with three names on it.
  lists()->removeObjectsForKey(arrayOf(named(0), named(1), named(2), named(3), named(4)), "names");
  clock.step(1);
  EXPECT_EQ(visibleNames(), expectedNames(3)) << "the last remaining page";
  EXPECT_EQ(currentDot(), 3);
  // The list is emptied and filled again without a clock step in between. Its length alone
  // wouldn't bring the grid back to page 0, since 20 names have a page 3 as well.
  lists()->removeAllObjectsForKey("names");
  add(0, 20);
  clock.step(1);
  EXPECT_EQ(currentDot(), 0);
  // The rotation shows whether the former page is still remembered somewhere and comes back with
  // the new layout.
  turnDevice();
  window->setFrame(CGRectMake(0, 0, 480, 320));
  clock.step(1);
  EXPECT_EQ(visibleNames(), expectedNames(0));
  turnDevice();
  clock.step(1);
}

TEST_F(PagedGrids, CanBeRotatedWhileAPageIsMoving) {
  show(20);
  turnTo(1);
  // turnDevice() only toggles, so toUpright has to name the orientation that comes next; otherwise
  // frame and orientation disagree.
  auto turn = [&](bool toUpright) {
    turnDevice();
    window->setFrame(toUpright ? CGRectMake(0, 0, 320, 480) : CGRectMake(0, 0, 480, 320));
    clock.step(1);
  };
  finger.drag({250, 200}, {150, 200}, 0.1);
  // Without this the rotation might come after the page has settled, and the test would prove
  // nothing.
  ASSERT_TRUE(grid->tableView()->isDecelerating());
  turn(false);
  EXPECT_EQ(visibleNames(), expectedNames(2));
  EXPECT_EQ(currentDot(), 2);
  grid->scrollToPageAnimated(0, true);
  // A tenth of a second leaves the animated turn unfinished when the device is rotated.
  clock.step(0.1);
  turn(true);
  EXPECT_EQ(visibleNames(), expectedNames(0));
  EXPECT_EQ(currentDot(), 0);

  turnTo(3);
  finger.drag({250, 200}, {150, 200}, 0.1);
  // The drag leads from page 3 to page 4, which holds just these four names. With 16 names left,
  // the grid has to return to page 3.
  lists()->removeObjectsForKey(arrayOf(named(16), named(17), named(18), named(19)), "names");
  turn(false);
  EXPECT_EQ(visibleNames(), expectedNames(3)) << "the last page was removed while it was moving in";
  turn(true);

  // From page 3 back towards page 2, with two rotations before the clock moves. The offset has to
  // end at exactly two heights and not between two pages.
  finger.drag({150, 200}, {250, 200}, 0.1);
  turnDevice();
  turnDevice();
  clock.step(1);
  EXPECT_EQ(grid->tableView()->contentOffset().y, 2 * grid->tableView()->bounds().size.height);
}

TEST_F(PagedGrids, FetchTheNextPageWhileTheyAreStillMoving) {
  show(8);
  auto source = as<GridSource>(grid->dataSource());
  // Forgets what was requested while the grid appeared, so the value below comes from the drag.
  source->requestedLength = 0;
  finger.drag({250, 200}, {60, 200}, 0.1);
  EXPECT_TRUE(grid->tableView()->isDecelerating());
  // Both pages of the eight names are full, so the request is for the 4 places of the next page,
  // and it comes before the page has stopped.
  EXPECT_EQ(source->requestedLength, 4u);
}

TEST_F(PagedGrids, CanTurnPagesWhileFilmsArrive) {
  auto isAnyFilmMoving = [&] {
    // Films on their way to another position are image views directly in the grid's view, so one
    // such view is enough to tell.
    auto views = grid->view()->subviews();
    return std::any_of(views->begin(), views->end(), [](auto& view) { return is<UIImageView>(view); });
  };
  for (bool animates : {false, true}) {
    NameGrid::animates = animates;
    show(9);
    for (int arrival = 0; arrival < 5;
         ++arrival) {  // the first films arrive while the finger is down, the last one while the page is still moving
      turnTo(0);
      finger.down({250, 200});
      for (int step = 0; step < 5; ++step) {
        // Step 0 leaves the finger where it is, steps 1 to 3 move it to x = 200, 150 and 100, and
        // step 4 lifts it.
        if (step) step < 4 ? finger.move({250 - 50.0 * step, 200}) : finger.up(0);
        // Inserted at the front, the film shifts all others by one place, so the content of the
        // page that moves in changes as well.
        if (step == arrival) lists()->addObjectsAtIndexForKey(arrayOf(named(20 + step)), 0, "names");
      }
      EXPECT_FALSE(isAnyFilmMoving()) << "a film moves across a page that is being turned, at step " << arrival;
      clock.step(1);
      EXPECT_EQ(visibleNames(), expectedNames(1)) << "at step " << arrival << (animates ? ", animated" : "");
    }
    window->setRootViewController(nullptr);
    // Otherwise show() would append the same nine names to the old list in the second pass.
    lists()->removeAllObjectsForKey("names");
  }
}

TEST_F(PagedGrids, NumberTheirFilmsInTheBar) {
  show(40);
  auto numbers = [&] { return grid->sliderView()->pageLabel()->text()->utf8(); };
  // The bar counts from one, so page 9 begins with 9 * 4 + 1 = 37.
  turnTo(9);
  EXPECT_EQ(numbers(), "37 - 40");
  lists()->removeObjectsForKey(arrayOf(named(0)), "names");
  clock.step(1);
  EXPECT_EQ(numbers(), "37 - 39");
  // The source is replaced both in the document and in the grid. The removal after it shows that
  // the numbers still follow the list.
  auto another = feedSourceWithDocumentForKey<GridSource>(lists(), "names");
  lists()->setDataSourceForKey(another, "names");
  grid->setDataSource(another);
  lists()->removeObjectsForKey(arrayOf(named(1)), "names");
  clock.step(1);
  EXPECT_EQ(numbers(), "37 - 38");
}

TEST_F(PagedGrids, ShowAFilmThatReturnsWhileItDisappears) {
  NameGrid::animates = true;
  show(4);
  lists()->removeObjectsForKey(arrayOf(named(0)), "names");
  clock.step(0.1);
  // The same object returns at the end of the list while its removal is still being animated.
  add(0, 1);
  int moving = 0;
  // Only opaque image views count, so the film that was disappearing has to be fully visible
  // again, next to the three that move up.
  for (auto& view : grid->view()->subviews()) moving += is<UIImageView>(view) && as<UIView>(view)->alpha() == 1;
  EXPECT_EQ(moving, 4);
  clock.step(1);
  EXPECT_EQ(visibleNames(), "1 2 3 0 ");
}

// A film that has reached its position must stay visible while others are still moving.
TEST_F(PagedGrids, ShowEachFilmWhileItMoves) {
  NameGrid::animates = true;
  show(4);
  for (int frame = 0; frame < 40; ++frame) {
    if (frame == 0) lists()->moveObjectToIndexForKey(named(0), 1, "names");
    // Begins 10 frames, a sixth of a second, after the first move, so the two moves don't end
    // together. The list goes from 1 0 2 3 to 1 0 3 2.
    if (frame == 10) lists()->moveObjectToIndexForKey(named(3), 2, "names");
    clock.step(1 / 60.0);
    auto inPlace = visibleNames();
    // The four names have one digit each, so digits count the films that are visible in their
    // cells. With the opaque image views added below, the sum would be 3 if a film vanished for a
    // frame and 5 if it were shown twice.
    auto visibleCells = std::count_if(inPlace.begin(), inPlace.end(), isdigit);
    for (auto& view : grid->view()->subviews()) visibleCells += is<UIImageView>(view) && as<UIView>(view)->alpha() == 1;
    EXPECT_EQ(visibleCells, 4) << "in frame " << frame;
  }
  EXPECT_EQ(visibleNames(), "1 0 3 2 ");
}

TEST_F(PagedGrids, ShowWhetherFilmsAreLoading) {
  show(0);
  auto backgroundContent = [&] { return as<UIView>(grid->backgroundView()->subviews()->lastObject()); };
  grid->dataSource()->setIsFetching(true);
  EXPECT_TRUE(backgroundContent() && backgroundContent()->isa().name() == "UIActivityIndicatorView");
  // Set before the fetching ends, so at that moment the grid already knows that nothing more will
  // come and can show its message at once.
  grid->dataSource()->setHasMore(false);
  grid->dataSource()->setIsFetching(false);
  EXPECT_TRUE(is<UILabel>(backgroundContent()));
  add(0, 1);
  clock.step(1);
  EXPECT_FALSE(backgroundContent());

  grid->setDataSource(nullptr);  // nothing can be loaded, as in a search without words
  grid->navigationController()->pushViewControllerAnimated(make<UIViewController>(), false);
  clock.step(1);
  grid->navigationController()->popViewControllerAnimated(false);
  clock.step(1);
  // The list still holds a name, but a grid without a source shows neither that nor a message.
  EXPECT_EQ(visibleNames(), "- - - - ");
  EXPECT_FALSE(backgroundContent());
}

// A list of the catalogue may get new films, so it stays open. A library closes when its last film is removed.
TEST_F(PagedGrids, CloseWithTheLastFilmOfALibrary) {
  for (bool isFromTheWeb : {true, false}) {
    auto source = isFromTheWeb ? feedSourceWithDocumentForKey<QWWebSource>(lists(), "names")
                               : feedSourceWithDocumentForKey(lists(), "names");
    source->setHasMore(false);
    // Registered before show(), so the creation block of the grid finds this source and doesn't
    // make a GridSource.
    lists()->setDataSourceForKey(source, "names");
    show(1);
    auto above = make<NameGrid>();
    grid->navigationController()->pushViewControllerAnimated(above, false);
    clock.step(1);
    lists()->removeAllObjectsForKey("names");
    clock.step(1);
    // With a web source the second grid stays on top although the list is empty. Without one it
    // has to be gone.
    EXPECT_EQ(grid->navigationController()->topViewController() == above, isFromTheWeb);
  }
}

// Films are added and removed while the viewer turns pages and while others are still moving to their positions.
TEST_F(PagedGrids, AlwaysEndWithTheListOnTheScreen) {
  for (bool animates : {false, true}) {
    NameGrid::animates = animates;
    show(9);
    // The fixed seed gives both passes the same series of numbers, so a failing walk can be
    // repeated.
    std::mt19937 random(7);
    auto randomBelow = [&](uint64_t n) { return random() % n; };
    for (int walk = 0; walk < 60; ++walk) {
      for (int step = 0; step < 5; ++step) {
        auto list = lists()->objectsForKey("names");
        if (randomBelow(3) == 0) {
          // The page may lie past the end: nine names have the pages 0 to 2, but 3 can be drawn as
          // well.
          grid->scrollToPageAnimated(int64_t(randomBelow(4)), randomBelow(2));
        } else if (randomBelow(2) && list->count() > 1) {
          // Runs only with more than one name in the list, so the walk never empties it, which
          // could close the grid.
          lists()->removeObjectsForKey(arrayOf(list->objectAtIndex(randomBelow(list->count()))), "names");
        } else if (auto name = named(int(randomBelow(20))); list->indexOfObjectIdenticalTo(name) == NSNotFound) {
          // The index may equal the count, which appends the name. A name that is already in the
          // list isn't added twice; the step then just lets time pass.
          lists()->addObjectsAtIndexForKey(arrayOf(name), randomBelow(list->count() + 1), "names");
        }
        // At most 0.2 seconds, so the next change often meets a page or a film that is still
        // moving.
        clock.step(double(randomBelow(3)) * 0.1);
      }
      // Names are compared only after everything has had a second to settle.
      clock.step(1);
      auto page = grid->currentPage();
      ASSERT_EQ(visibleNames(), expectedNames(page))
          << "walk " << walk << ", page " << page << (animates ? ", animated" : "");
    }
    window->setRootViewController(nullptr);
    lists()->removeAllObjectsForKey("names");
  }
}

}  // namespace
