#include <algorithm>
#include <cmath>
#include <random>

#include "framework/Classes/UI/Public/Collection/QWCollectionViewGridLayout.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewMorphableLayout.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "tests/Log.h"
#include "tests/framework/UI/Lists/Squares.h"

namespace {

class MorphListener : public NSObject, public QWCollectionViewMorphableLayoutDelegate {
  OBJECT(MorphListener, NSObject)
  void morphableLayoutWillMorphFormRatioToRatio(Morph, double from, double to) override { record("will", from, to); }
  void morphableLayoutIsMorphingWithRatioVelocity(Morph, double, double) override { ++changes; }
  void morphableLayoutDidMorphFormRatioToRatio(Morph, double from, double to) override { record("did", from, to); }
  void record(const char* step, double from, double to) {
    events += format("%@ %.4g-%.4g, ", String(step), from, to)->utf8();
  }
  std::string events;
  int changes = 0;
};
IMPLEMENT(MorphListener)

class Morphs : public SquaresOnScreen {
 protected:
  // Returns a layout with `side` rows of `side` cells on each page.
  static Ref<QWCollectionViewGridLayout> gridOf(int side) {
    auto row = make<NSMutableArray>(), page = make<NSMutableArray>();
    for (int i = 0; i < side; ++i) row->addObject(box(1.0 / side));
    for (int i = 0; i < side; ++i) page->addObject(row);
    auto grid = make<QWCollectionViewGridLayout>();
    grid->setPages(arrayOf(page));
    return grid;
  }
  Morphs() {
    morph->setDelegate(Ref<QWCollectionViewMorphableLayoutDelegate>(listener.get()));
    show(40, morph);
  }
  void morphTo(double ratio, int64_t item = -1, bool animated = true) {
    morph->morphToRatioCenterItemAnimatedCompletion(ratio, item < 0 ? nullptr : itemAt(item), animated,
                                                    [this] { ++completed; });
  }
  // Moves both fingers to the same distance from the middle.
  void placeFingers(CGPoint middle, CGFloat distance, PointerInput::Phase phase, double seconds = 0.02) {
    clock.step(seconds);
    std::vector<PointerInput> fingers;
    for (int i : {0, 1})
      fingers.push_back({phase, {middle.x + (i ? distance : -distance) / 2, middle.y}, CACurrentMediaTime(), i});
    Turn(), DesktopInput::pointers(fingers);
    clock.step();
  }
  void keepStill() {
    for (int i = 0; i < 3; ++i) placeFingers(middle, distance, PointerInput::Phase::Move, 0.1);
  }
  void pinch(CGFloat from, CGFloat to, double seconds = 0.4) {
    placeFingers(middle, from, PointerInput::Phase::Down);
    constexpr int steps = 20;
    for (int i = 1; i <= steps; ++i)
      placeFingers(middle, from + (to - from) * i / steps, PointerInput::Phase::Move, seconds / steps);
    distance = to;
  }
  void releaseFingers() { placeFingers(middle, distance, PointerInput::Phase::Up); }

  CGPoint middle{160, 240};
  CGFloat distance = 0;
  int completed = 0;
  Ref<MorphListener> listener = make<MorphListener>();
  Ref<QWCollectionViewMorphableLayout> morph =
      QWCollectionViewMorphableLayout::morphableLayoutWithLayouts(arrayOf(gridOf(1), gridOf(2), gridOf(4)));
  ScreenPicture picture{window->layer(), 1};
  NSRunLoop::PassCallback frames = NSRunLoop::mainRunLoop()->callAfterEachPass([this] { picture.update(); });
};

TEST_F(Morphs, ShowItemsBetweenTwoLayouts) {
  EXPECT_EQ(view->contentSize().height, 40 * 480);
  std::string blocks;
  morph->setIsMorphingLayoutBlock([&](auto&, bool morphs, auto&) { blocks += morphs ? "(" : ")"; });
  morph->setDidReachLayoutBlock(
      [&](auto&, auto& reached, auto&) { blocks += reached == morph->currentLayout() ? "!" : "?"; });
  morph->setMorphRatio(0.5);
  EXPECT_EQ(frameOf(0), CGRectMake(0, 0, 240, 360));
  EXPECT_EQ(morph->frameForViewAtIndexPath(itemAt(3)), CGRectMake(80, 840, 240, 360));
  EXPECT_EQ(view->contentSize().height, 25 * 480);
  EXPECT_EQ(morph->currentLayoutIndex(), 0);
  morph->setMorphRatio(0.6);
  EXPECT_EQ(morph->currentLayoutIndex(), 1);
  morph->setMorphRatio(1);
  EXPECT_EQ(frameOf(3), CGRectMake(160, 240, 160, 240));
  EXPECT_EQ(blocks, "(!)");
  EXPECT_EQ(listener->events, "");

  Log log;
  for (double invalid : {3.5, -1.0, double(NAN)}) morph->setMorphRatio(invalid);
  EXPECT_EQ(log.lines.size(), 3);
  EXPECT_EQ(morph->morphRatio(), 0);
}

TEST_F(Morphs, KeepAnItemVisible) {
  view->setContentOffset({0, 20 * 480});
  clock.step();
  morphTo(2);
  CGFloat previousOffset = view->contentOffset().y;
  for (int i = 0; i < 30; ++i) {
    clock.step(0.01);
    auto offset = view->contentOffset().y;
    EXPECT_LE(std::abs(offset - previousOffset), 900) << "the content moves without a jump";
    previousOffset = offset;
  }
  auto visibleAttributes = morph->layoutAttributesForElementsInRect(view->bounds());
  for (auto& each : visibleAttributes) {
    auto attributes = as<UICollectionViewLayoutAttributes>(each);
    EXPECT_EQ(attributes->zIndex() > 0, attributes->indexPath()->item() == 20)
        << "the item of interest is above the others";
  }
  clock.step(0.1);
  EXPECT_FALSE(morph->viewOfInterest());
  EXPECT_EQ(listener->events, "will 0-2, did 0-2, ");
  EXPECT_GT(listener->changes, 5);
  EXPECT_EQ(completed, 1);
  EXPECT_FALSE(morph->isMorphing());
  EXPECT_NE(frameOf(20), CGRect());

  morphTo(0, 20);
  clock.step(0.1);
  morphTo(0, 20);  // requested twice
  clock.step(1);
  EXPECT_EQ(view->contentOffset().y, 20 * 480);
  EXPECT_EQ(completed, 3);
  morphTo(1, 7, false);
  EXPECT_EQ(completed, 4);
  EXPECT_EQ(view->contentOffset().y, 480);
  morph->setToggleSlowAnimations(true);
  morphTo(0);
  clock.step(2.9);
  EXPECT_TRUE(morph->isMorphing());
  clock.step(0.2);
  EXPECT_FALSE(morph->isMorphing());
}

TEST_F(Morphs, KeepTheirItemWhenTheListChanges) {
  using Numbers = std::vector<std::vector<int>>;
  const Numbers before{{0, 1, 2, 3}, {10, 11, 12, 13}, {20, 21, 22, 23}};
  auto sections = [](uint64_t first, uint64_t count = 1) { return make<NSIndexSet>(NSRange{first, count}); };
  struct {
    const char* change;
    Numbers after;
    std::function<void()> update;
    int expected;  // 12 before
  } cases[] = {
      {"insert a section before the item",
       {{30, 31, 32}, before[0], before[1], before[2]},
       [&] { view->insertSections(sections(0)); },
       12},
      {"insert a section after the item",
       {before[0], before[1], {30, 31, 32}, before[2]},
       [&] { view->insertSections(sections(2)); },
       12},
      {"delete a section before the item", {before[1], before[2]}, [&] { view->deleteSections(sections(0)); }, 12},
      {"delete the item's section", {before[0], before[2]}, [&] { view->deleteSections(sections(1)); }, 20},
      {"delete the last two sections", {before[0]}, [&] { view->deleteSections(sections(1, 2)); }, 3},
      {"delete the item",
       {before[0], {10, 11, 13}, before[2]},
       [&] { view->deleteItemsAtIndexPaths(arrayOf(itemAt(2, 1))); },
       13},
      {"delete the last two items",
       {before[0], {10, 11}, before[2]},
       [&] { view->deleteItemsAtIndexPaths(arrayOf(itemAt(2, 1), itemAt(3, 1))); },
       11},
  };
  for (auto& c : cases) {
    squares->numbers = before;
    view->reloadData();
    clock.step();
    morph->setViewOfInterest(itemAt(2, 1));
    squares->numbers = c.after;
    c.update();
    auto path = morph->viewOfInterest();
    ASSERT_TRUE(path) << c.change;
    EXPECT_EQ(squares->numbers[size_t(path->section())][size_t(path->item())], c.expected) << c.change;
  }
  squares->numbers = {{0}, {}, {}};
  view->reloadData();
  EXPECT_TRUE(equal(morph->indexPathForViewOfInterest(), itemAt(0))) << "the fixed item doesn't exist any more";
  squares->numbers.clear();
  view->deleteSections(sections(0, 3));
  EXPECT_FALSE(morph->viewOfInterest());
}

TEST_F(Morphs, FollowTwoFingers) {
  pinch(100, 260);
  EXPECT_NEAR(morph->morphRatio(), 0.5, 0.05);
  EXPECT_EQ(listener->events, "will 0-1, ");
  placeFingers(middle, 600, PointerInput::Phase::Move);
  EXPECT_EQ(morph->morphRatio(), 1) << "each gesture morphs by one layout at most";
  EXPECT_EQ(listener->events, "will 0-1, did 0-1, will 1-2, ");
  releaseFingers();
  clock.step(1);
  EXPECT_FALSE(morph->isMorphing());

  listener->events.clear();
  pinch(300, 180);
  keepStill();
  EXPECT_NEAR(morph->morphRatio(), 0.63, 0.05) << "pinching morphs to the previous layout";
  releaseFingers();
  clock.step(1);
  EXPECT_EQ(morph->morphRatio(), 1);
  pinch(300, 180, 0.1);
  releaseFingers();
  clock.step(1);
  EXPECT_EQ(morph->morphRatio(), 0) << "a quick gesture continues to the layout";
}

TEST_F(Morphs, IgnoreFingersOfAnotherLayout) {
  auto other = QWCollectionViewMorphableLayout::morphableLayoutWithLayouts(arrayOf(gridOf(1), gridOf(2)));
  pinch(100, 220);
  view->setCollectionViewLayout(other);
  EXPECT_FALSE(morph->isMorphing());
  EXPECT_EQ(morph->morphRatio(), std::round(morph->morphRatio())) << "the former layout ends its morph";
  auto ratio = morph->morphRatio();
  releaseFingers();
  clock.step(1);
  pinch(100, 400);
  releaseFingers();
  clock.step(1);
  EXPECT_EQ(other->morphRatio(), 1);
  EXPECT_EQ(morph->morphRatio(), ratio);
  view->setCollectionViewLayout(morph);
  clock.step(1);
  pinch(300, 60);
  releaseFingers();
  clock.step(1);
  EXPECT_EQ(morph->morphRatio(), 0);
  EXPECT_EQ(other->morphRatio(), 1);
}

TEST_F(Morphs, FollowTheWheelWithTheControlKey) {
  auto turnWheel = [&](CGFloat distance) {
    for (int i = 0; i < 6; ++i) {
      DesktopInput::wheel({{160, 240}, {0, distance}, true});
      clock.step(0.03);
    }
    clock.step(1);
    return morph->morphRatio();
  };
  EXPECT_EQ(turnWheel(60), 1);
  EXPECT_EQ(turnWheel(60), 2);
  EXPECT_EQ(turnWheel(-60), 1);
  EXPECT_EQ(turnWheel(-60), 0);
  EXPECT_EQ(view->contentOffset().y, 11 * 480) << "the item below the pointer is visible";
}

TEST_F(Morphs, KeepTheirOffsetWhenAPinchIsCancelled) {
  view->setContentOffset({0, 5 * 480 + 200});
  clock.step();
  pinch(100, 200);
  placeFingers(middle, 100, PointerInput::Phase::Move, 0.3);
  distance = 100;
  keepStill();
  releaseFingers();
  clock.step(1);
  EXPECT_EQ(morph->morphRatio(), 0);
  EXPECT_TRUE(listener->events.ends_with("will 0-1, did 0-0, ")) << listener->events;
  EXPECT_EQ(view->contentOffset().y, 5 * 480 + 200);
  EXPECT_EQ(morph->indexPathForViewOfInterest()->item(), 5) << "this item was between the fingers";
  view->setContentOffset({0, 20 * 480});
  EXPECT_EQ(morph->indexPathForViewOfInterest()->item(), 20);
  view->setContentOffset({0, 5 * 480 + 200});

  morphTo(1);
  clock.step(0.15);
  placeFingers(middle, 100, PointerInput::Phase::Down);
  placeFingers(middle, 109, PointerInput::Phase::Move);
  distance = 109;
  releaseFingers();
  clock.step(1);
  EXPECT_EQ(morph->morphRatio(), std::round(morph->morphRatio())) << "a morph that was caught must still end";
  EXPECT_FALSE(morph->isMorphing());
  EXPECT_EQ(completed, 1);
}

// Pinches, edits, scrolls, rotates and morphs in random order. In the end, the items must be where the current layout
// places them.
TEST_F(Morphs, EndInALayoutAfterAnyEvents) {
  int lastNumber = 100;
  for (unsigned seed = 0; seed < 20; ++seed) {
    std::mt19937 random(seed);
    auto randomBelow = [&](int count) { return int(random() % unsigned(count)); };
    std::string walk;
    bool isDown = false;
    for (int i = 0; i < 30; ++i) {
      int step = randomBelow(9);
      walk += char('a' + step);
      auto& numbers = squares->numbers[0];
      if (step <= 1 && !isDown)
        placeFingers(middle, distance = CGFloat(50 + randomBelow(250)), PointerInput::Phase::Down), isDown = true;
      else if (step <= 2 && isDown)
        releaseFingers(), isDown = false;
      else if (step == 3 && isDown)
        placeFingers(middle, distance = CGFloat(10 + randomBelow(300)), PointerInput::Phase::Move);
      else if (step == 4)
        morphTo(randomBelow(3), randomBelow(2) ? randomBelow(int(numbers.size()) + 1) : -1, randomBelow(3));
      else if (step == 5) {
        auto index = randomBelow(int(numbers.size()) + 1);
        numbers.insert(numbers.begin() + index, ++lastNumber);
        view->insertItemsAtIndexPaths(oneItem(index));
      } else if (step == 6 && !numbers.empty()) {
        auto index = randomBelow(int(numbers.size()));
        numbers.erase(numbers.begin() + index);
        view->deleteItemsAtIndexPaths(oneItem(index));
      } else if (step == 7) {
        window->setFrame(randomBelow(2) ? CGRectMake(0, 0, 320, 480) : CGRectMake(0, 0, 480, 320));
      } else if (step == 8 && !isDown) {
        finger.drag(middle, {middle.x, CGFloat(randomBelow(480))}, 0.1);
      }
      clock.step(0.01 * randomBelow(30));
    }
    if (isDown) releaseFingers();
    clock.step(4);
    SCOPED_TRACE(testing::Message() << "seed " << seed << ", walk " << walk);
    ASSERT_EQ(morph->morphRatio(), std::round(morph->morphRatio()));
    ASSERT_FALSE(morph->isMorphing());
    auto layout = as<QWCollectionViewGridLayout>(morph->currentLayout());
    ASSERT_EQ(view->contentSize(), layout->collectionViewContentSize());
    auto offset = view->contentOffset();
    ASSERT_TRUE(offset.y >= 0 && offset.y <= std::max(0.0, view->contentSize().height - view->bounds().size.height));
    for (size_t i = 0; i < squares->numbers[0].size(); ++i) {
      auto frame = layout->frameForViewAtIndexPath(itemAt(int64_t(i)));
      auto cell = view->cellForItemAtIndexPath(itemAt(int64_t(i)));
      ASSERT_EQ(bool(cell), CGRectIntersectsRect(frame, view->bounds())) << i;
      if (!cell) continue;
      ASSERT_EQ(cell->frame(), frame);
      ASSERT_EQ(cell->tag(), squares->numbers[0][i]);
      ASSERT_EQ(cell->alpha(), 1);
    }
  }
}

}  // namespace
