/*
 * Runs collection views against a small recording layout and against the flow layout, and checks
 * cells, frames and the order of callbacks. The data source tags each cell with its item's id, so
 * a test can tell which item a cell shows after indexes have shifted. The layout and the delegate
 * write to one common list of calls, which outlasts a single test and is emptied before the part
 * to be checked. Edits follow a fixed order: the ids change first, then the view is told, then the
 * results are compared.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "platform/Runtime/NSException.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Lists/UICollectionViewController.h"
#include "platform/UIKit/Lists/UICollectionViewFlowLayout.h"
#include "tests/Finger.h"

namespace {

IndexPath at(int64_t item, int64_t section = 0) { return NSIndexPath::indexPathForRowInSection(item, section); }
Array paths(std::initializer_list<IndexPath> all) { return make<NSArray>(std::vector<Object>(all.begin(), all.end())); }
// A null path becomes "none", as for the position of a deleted item after the update.
std::string text(const IndexPath& path) { return path ? std::to_string(path->item()) : "none"; }

std::vector<std::string>& calls() {
  // The list is allocated once and not destroyed, so callbacks can still record while other static
  // objects are being torn down.
  static auto& recordedCalls = *new std::vector<std::string>;
  return recordedCalls;
}
std::vector<std::string> takeCalls() { return std::exchange(calls(), {}); }
using Calls = std::vector<std::string>;

// A layout with three items per line, each 100 by 100 points. It records the calls that it receives.
class Grid : public UICollectionViewLayout {
  OBJECT(Grid, UICollectionViewLayout)
  int64_t count = 0;
  // Negative values switch both settings off: a proposed offset is kept as it is, and no item's
  // index equals -1.
  CGFloat targetOffset = -1, invalidItem = -1;

  void prepareLayout() override {
    calls().push_back("prepare");
    // The other methods use this stored count, so they answer for the state at the last
    // preparation even if the data source has changed since.
    count = collectionView()->numberOfItemsInSection(0);
  }
  CGSize collectionViewContentSize() const override {
    calls().push_back("size");
    // Adding 2 before the integer division rounds up to whole lines: 5 items give 7 / 3 = 2 lines
    // and a height of 200, no items give 0.
    return {300, CGFloat((count + 2) / 3 * 100)};
  }
  // The rectangle is ignored and the attributes of the whole list are returned. The view itself
  // must leave out what is not in sight.
  Array layoutAttributesForElementsInRect(CGRect) override {
    calls().push_back("what is in sight");
    std::vector<Object> all;
    for (int64_t i = 0; i < count; ++i) all.push_back(layoutAttributesForItemAtIndexPath(at(i)));
    return make<NSArray>(std::move(all));
  }
  LayoutAttributes layoutAttributesForItemAtIndexPath(const IndexPath& path) override {
    auto i = path->item();
    // An index past the end gets null attributes instead of a frame below the content.
    if (i >= count) return {};
    auto attributes = UICollectionViewLayoutAttributes::layoutAttributesForCellWithIndexPath(path);
    CGFloat side = CGFloat(i) == invalidItem ? NAN : 100;
    attributes->setFrame(CGRectMake(CGFloat(i % 3 * 100), CGFloat(i / 3 * 100), side, side));
    return attributes;
  }
  CGPoint targetContentOffsetForProposedContentOffsetWithScrollingVelocity(CGPoint proposed, CGPoint) override {
    return targetOffset < 0 ? proposed : CGPoint{0, targetOffset};
  }
  void prepareForCollectionViewUpdates(const Array& items) override {
    for (auto& object : items) {
      auto item = as<UICollectionViewUpdateItem>(object);
      // A nonzero action is written as a deletion, which is enough here because the tests insert
      // and delete but don't move or reload items.
      calls().push_back((item->updateAction() ? "delete " : "insert ") + text(item->indexPathBeforeUpdate()) + " " +
                        text(item->indexPathAfterUpdate()));
    }
  }
  void finalizeCollectionViewUpdates() override { calls().push_back("finalize"); }
};
IMPLEMENT(Grid)

class Pictures : public NSObject, public UICollectionViewDataSource, public UICollectionViewDelegateFlowLayout {
  OBJECT(Pictures, NSObject)
  std::vector<int> ids;
  bool allowsSelection = true;

  int64_t collectionViewNumberOfItemsInSection(CollectionView, int64_t) override { return int64_t(ids.size()); }
  Ref<UICollectionViewCell> collectionViewCellForItemAtIndexPath(CollectionView view, const IndexPath& path) override {
    auto cell = view->dequeueReusableCellWithReuseIdentifierForIndexPath("film", path);
    // The cell may have been used for another item before, so the tag must be set each time.
    cell->setTag(ids[size_t(path->item())]);
    return cell;
  }
  bool collectionViewShouldSelectItemAtIndexPath(CollectionView, const IndexPath&) override { return allowsSelection; }
  void collectionViewDidSelectItemAtIndexPath(CollectionView, const IndexPath& path) override {
    calls().push_back("select " + text(path));
  }
  void collectionViewDidDeselectItemAtIndexPath(CollectionView, const IndexPath& path) override {
    calls().push_back("deselect " + text(path));
  }
  void collectionViewDidEndDisplayingCellForItemAtIndexPath(CollectionView, const Ref<UICollectionViewCell>& cell,
                                                            const IndexPath& path) override {
    // The tag names the item that the cell showed, and the path its place. They can differ once
    // earlier items have been deleted.
    calls().push_back("hide " + std::to_string(cell->tag()) + " at " + text(path));
  }
};
IMPLEMENT(Pictures)

struct CollectionViews : testing::Test {
  // The ids start out equal to the indexes. The view is 300 by 200 points, so the grid shows two
  // lines of three items. The cell class must be registered before the step of the clock, which
  // lays out the view and asks for cells.
  void show(int count, const Ref<UICollectionViewLayout>& layout) {
    for (int i = 0; i < count; ++i) films->ids.push_back(i);
    view = make<UICollectionView>(CGRectMake(0, 0, 300, 200), layout);
    view->registerClassForCellWithReuseIdentifier(UICollectionViewCell::theClass(), "film");
    view->setDataSource(Ref<UICollectionViewDataSource>(films.get()));
    view->setDelegate(Ref<UIScrollViewDelegate>(films.get()));
    screen.window->addSubview(view);
    screen.clock.step();
  }
  // Members are destroyed in reverse order, so the fixture lets go of the view before its layout
  // and data source, and the screen goes last.
  Screen screen;
  Ref<Pictures> films = make<Pictures>();
  Ref<Grid> grid = make<Grid>();
  Ref<UICollectionView> view;
};

TEST_F(CollectionViews, CallTheirLayoutInOrderAndOnlyWhenNeeded) {
  takeCalls();
  show(30, grid);
  EXPECT_EQ(takeCalls(), (Calls{"prepare", "size", "what is in sight"}));
  EXPECT_EQ(view->visibleCells()->count(), 6);
  // Scrolling changes neither the items nor the size of the content, so the layout must not be
  // prepared again.
  view->setContentOffset({0, 50});
  screen.clock.step();
  EXPECT_EQ(takeCalls(), Calls{"what is in sight"});
  grid->invalidateLayout();
  screen.clock.step();
  EXPECT_EQ(takeCalls(), (Calls{"prepare", "size", "what is in sight"}));
  view->setFrame(CGRectMake(0, 0, 300, 150));
  screen.clock.step();
  EXPECT_EQ(takeCalls().front(), "prepare");
}

TEST_F(CollectionViews, AnimateInsertedAndDeletedItems) {
  show(5, grid);
  takeCalls();
  // The id goes before the view is told, because the view asks for the new count during the
  // update. The layout is thus prepared for four items by the time it hears of the deletion.
  films->ids.erase(films->ids.begin() + 1);
  view->deleteItemsAtIndexPaths(paths({at(1)}));
  EXPECT_EQ(takeCalls(), (Calls{"prepare", "delete 1 none", "size", "what is in sight", "finalize"}));
  // The model is up to date without a step of the clock: the item with id 2 has moved to index 1
  // and its frame is already the final one. The deleted cell is reported as hidden later, under
  // the path it had before.
  auto neighbour = view->cellForItemAtIndexPath(at(1));
  EXPECT_EQ(neighbour->tag(), 2);
  EXPECT_EQ(neighbour->frame().origin.x, 100);
  screen.clock.step(1);
  auto callsAfterDeletion = takeCalls();
  EXPECT_EQ(std::count(callsAfterDeletion.begin(), callsAfterDeletion.end(), "hide 1 at 1"), 1);

  films->ids.push_back(9);
  view->insertItemsAtIndexPaths(paths({at(4)}));
  // The new cell fades in, so its presentation is still mostly transparent while its own alpha is
  // 1 in the end.
  EXPECT_LT(view->cellForItemAtIndexPath(at(4))->layer()->presentationLayer()->opacity(), 0.5);
  screen.clock.step(1);
  EXPECT_EQ(view->cellForItemAtIndexPath(at(4))->alpha(), 1);
  // No id was added, so the counts don't match: 5 items plus 1 insertion are not 5. The view must
  // throw and still show its five cells afterwards.
  EXPECT_THROW(view->insertItemsAtIndexPaths(paths({at(0)})), NSException);
  screen.clock.step();
  EXPECT_EQ(view->visibleCells()->count(), 5);
}

TEST_F(CollectionViews, ReportSelectedAndDeselectedItems) {
  show(5, grid);
  takeCalls();
  screen.finger.tap({50, 50});
  screen.finger.tap({150, 50});
  EXPECT_EQ(takeCalls(), (Calls{"select 0", "deselect 0", "select 1"}));
  EXPECT_TRUE(view->cellForItemAtIndexPath(at(1))->selected());
  // A refused selection must cause no callbacks and must leave the earlier item selected.
  films->allowsSelection = false;
  screen.finger.tap({250, 50});
  EXPECT_EQ(takeCalls(), Calls());
  EXPECT_EQ(text(as<NSIndexPath>(view->indexPathsForSelectedItems()->firstObject())), "1");
}

TEST_F(CollectionViews, EndADragAtTheLayoutsTarget) {
  show(60, grid);
  grid->targetOffset = 300;
  screen.finger.drag({100, 180}, {100, 100});
  screen.clock.step(5);
  EXPECT_EQ(view->contentOffset().y, 300);
  // The content is 20 lines or 2000 points high, so the view must stop at 2000 - 200 = 1800.
  grid->targetOffset = 1e6;  // beyond the end of the content
  screen.finger.drag({100, 180}, {100, 100});
  screen.clock.step(5);
  EXPECT_EQ(view->contentOffset().y, 1800);
}

TEST_F(CollectionViews, LeaveOutItemsWithAnInvalidFrame) {
  // This is set before show(), which already lays out the view. The four valid items must appear
  // as usual.
  grid->invalidItem = 2;
  show(5, grid);
  EXPECT_EQ(view->visibleCells()->count(), 4);
}

TEST_F(CollectionViews, MoveTheirItemsToANewLayout) {
  show(60, grid);
  auto flow = make<UICollectionViewFlowLayout>();
  flow->setItemSize({140, 80});
  view->setCollectionViewLayoutAnimated(flow, true);
  auto second = view->cellForItemAtIndexPath(at(1));
  // Two items of 140 and a gap of 10 fit into 300, so the second one is pushed to the right edge
  // at 300 - 140 = 160. It has this frame at once, while its presentation still starts from 100,
  // its place in the grid.
  EXPECT_EQ(second->frame(), CGRectMake(160, 0, 140, 80));
  EXPECT_LT(second->layer()->presentationLayer()->frame().origin.x, 159);
  screen.clock.step(1);
  EXPECT_EQ(second->layer()->presentationLayer()->frame().origin.x, 160);
  EXPECT_EQ(view->contentSize(), (CGSize{300, 30 * 80 + 29 * 10}));
  view->scrollToItemAtIndexPathAtScrollPositionAnimated(
      at(30), UICollectionViewScrollPositionCenteredVertically | UICollectionViewScrollPositionCenteredHorizontally,
      false);
  EXPECT_EQ(view->contentOffset(), (CGPoint{0, 15 * 90 - 60}));
}

TEST_F(CollectionViews, MatchTheirListAfterRandomEdits) {
  show(20, grid);
  // The fixed seed makes each run perform the same edits.
  std::mt19937 random(1);
  auto randomBelow = [&](size_t n) { return size_t(random() % n); };
  for (int round = 0; round < 800; ++round) {
    auto& ids = films->ids;
    // The index may equal the count, which allows insertion at the end. Nothing can be deleted
    // there, so that case always inserts, and so does an empty list.
    if (auto index = randomBelow(ids.size() + 1); index == ids.size() || randomBelow(2)) {
      ids.insert(ids.begin() + long(index), 100 + round);
      view->insertItemsAtIndexPaths(paths({at(int64_t(index))}));
    } else {
      ids.erase(ids.begin() + long(index));
      view->deleteItemsAtIndexPaths(paths({at(int64_t(index))}));
    }
    if (randomBelow(3) == 0) view->setContentOffset({0, CGFloat(randomBelow(800))});
    // Time passes in only some of the rounds, so new edits also arrive while earlier ones are
    // still being animated.
    if (randomBelow(3) == 0) screen.clock.step(0.1);
    view->layoutIfNeeded();
    size_t visibleCount = 0;
    for (size_t i = 0; i < ids.size(); ++i) {
      auto cell = view->cellForItemAtIndexPath(at(int64_t(i)));
      auto frame = CGRectMake(CGFloat(i % 3 * 100), CGFloat(i / 3 * 100), 100, 100);
      // A cell must exist exactly if its frame overlaps the visible part, whose origin is the
      // content offset. Checking both directions finds missing cells as well as leftover ones.
      ASSERT_EQ(bool(cell), CGRectIntersectsRect(frame, view->bounds())) << "round " << round << " item " << i;
      if (!cell) continue;
      ++visibleCount;
      ASSERT_EQ(cell->tag(), ids[i]);
      ASSERT_EQ(cell->frame(), frame);
    }
    // A deleted cell that is still fading out must not be counted as visible.
    ASSERT_EQ(view->visibleCells()->count(), visibleCount);
  }
}

// ---- the flow layout

TEST(FlowLayouts, FillLineAfterLine) {
  // The insets leave 300 - 20 = 280 points. Three items of 90 with gaps of 5 fill them exactly, so
  // they start at 10, 105 and 200, and a shorter last line keeps these places. A single item of
  // 200 is centred at 10 + 80 / 2 = 50, but one of 400 starts at the inset. Lines are 10 points
  // apart.
  struct Case {
    const char* name;
    int count;
    CGSize item;
    std::vector<CGRect> frames;
  } cases[] = {
      {"items share the remaining space",
       5,
       {90, 40},
       {{{10, 0}, {90, 40}}, {{105, 0}, {90, 40}}, {{200, 0}, {90, 40}}, {{10, 50}, {90, 40}}, {{105, 50}, {90, 40}}}},
      {"a single item per line is centred", 2, {200, 40}, {{{50, 0}, {200, 40}}, {{50, 50}, {200, 40}}}},
      {"an item that is wider than the view", 1, {400, 40}, {{{10, 0}, {400, 40}}}},
      {"none", 0, {90, 40}, {}}};
  for (auto& c : cases) {
    auto films = make<Pictures>();
    films->ids.resize(size_t(c.count));
    auto flow = make<UICollectionViewFlowLayout>();
    flow->setItemSize(c.item);
    flow->setMinimumInteritemSpacing(5);
    flow->setSectionInset({0, 10, 0, 10});
    auto view = make<UICollectionView>(CGRectMake(0, 0, 300, 200), flow);
    view->setDataSource(Ref<UICollectionViewDataSource>(films.get()));
    EXPECT_EQ(view->numberOfItemsInSection(0), c.count);
    // The layout is asked directly, so no cell class has to be registered.
    for (int i = 0; i < c.count; ++i)
      EXPECT_EQ(flow->layoutAttributesForItemAtIndexPath(at(i))->frame(), c.frames[size_t(i)]) << c.name << " " << i;
  }
}

TEST(FlowLayouts, FillColumnsIfTheyScrollHorizontally) {
  auto films = make<Pictures>();
  films->ids.resize(3);
  auto flow = make<UICollectionViewFlowLayout>();
  flow->setItemSize({60, 90});
  // The insets leave 200 - 10 = 190 points of height, just enough for two items of 90 and a gap of
  // 10. The third item opens a new column at 20 + 60 + 10 = 90, and the content ends at 90 + 60 +
  // 20 = 170.
  flow->setSectionInset({5, 20, 5, 20});
  flow->setScrollDirection(UICollectionViewScrollDirectionHorizontal);
  auto view = make<UICollectionView>(CGRectMake(0, 0, 300, 200), flow);
  view->registerClassForCellWithReuseIdentifier(UICollectionViewCell::theClass(), "film");
  view->setDataSource(Ref<UICollectionViewDataSource>(films.get()));
  view->layoutIfNeeded();
  EXPECT_EQ(flow->layoutAttributesForItemAtIndexPath(at(1))->frame(), CGRectMake(20, 105, 60, 90));
  EXPECT_EQ(flow->layoutAttributesForItemAtIndexPath(at(2))->frame(), CGRectMake(90, 5, 60, 90));
  EXPECT_EQ(view->contentSize(), (CGSize{170, 200}));
}

class Cards : public UICollectionViewController {
  OBJECT(Cards, UICollectionViewController)
  int64_t collectionViewNumberOfItemsInSection(CollectionView, int64_t) override { return 3; }
  Ref<UICollectionViewCell> collectionViewCellForItemAtIndexPath(CollectionView, const IndexPath&) override {
    return make<UICollectionViewCell>();
  }
};
IMPLEMENT(Cards)

TEST(CollectionViewControllers, ProvideTheItemsOfTheirView) {
  // No data source is set here: the view must get its items from the controller itself, and
  // without a window or a clock.
  auto cards = make<Cards>(Ref<UICollectionViewLayout>(make<UICollectionViewFlowLayout>()));
  cards->view()->layoutIfNeeded();
  EXPECT_EQ(cards->collectionView()->visibleCells()->count(), 3);
}

}  // namespace
