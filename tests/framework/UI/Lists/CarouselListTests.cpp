/*
 * Checks that a carousel list, its page control and the visibility events of its items keep in
 * step with the collection while it is scrolled, changed, reloaded or hidden. A factory makes an
 * item for each string and registers it under that string, so the tests can tell by name what is
 * in sight. Changes are followed by clock steps, as the checks need the animations to have ended.
 * The last test mixes all these events at random and examines only the settled state.
 */
#include <random>

#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/UI/Public/Carousel/QWCarouselCollectionViewController.h"
#include "framework/Classes/UI/Public/Carousel/UIViewWithIdentifier.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/UIKit/Controls/UIPageControl.h"
#include "tests/Finger.h"
#include "tests/framework/UI/Lists/InSight.h"

namespace {

class CarouselItem : public QWCollectionCellController {
  OBJECT(CarouselItem, QWCollectionCellController)
  Ref<UIView> loadView() override {
    auto view = make<UIViewWithIdentifier>();
    view->setReuseIdentifier(identifier());
    initView(view);
    return view;
  }
};
IMPLEMENT(CarouselItem)

class CarouselLists : public testing::Test, protected Screen {
 protected:
  CarouselLists() {
    auto factory = QWCollectionCellControllerFactory::factory();
    factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [this](auto& film, auto&) {
      auto item = make<CarouselItem>();
      item->setSize({300, 200});
      inSight.watch(item, as<NSString>(film));
      return item;
    });
    list->setupWithCollectionFactory(films, factory);
    list->setPageControl(dots);
    window->setRootViewController(list);
    // Added after the list, so that the dots lie in front of it and receive the taps.
    window->addSubview(dots);
    clock.step(1);
  }
  // Hides the window while the members still exist, as they are destroyed only after this body.
  ~CarouselLists() override { window->setHidden(true); }
  static IndexPath at(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }
  void hideList() {
    window->setRootViewController(make<UIViewController>());
    clock.step(1);
  }
  void showList() {
    window->setRootViewController(list);
    clock.step(1);
  }

  // Declared first and therefore destroyed last, because the factory's block uses it for as long
  // as the list may create items.
  InSight inSight;
  Ref<QWArrayCollection> films = make<QWArrayCollection>(arrayOf("a", "b", "c"));
  Ref<UIPageControl> dots = make<UIPageControl>(CGRectMake(0, 440, 320, 40));
  Ref<QWCarouselCollectionViewController> list = make<QWCarouselCollectionViewController>();
  ScreenPicture picture{window->layer(), 1};
  // Updates the picture after each pass of the run loop, so states in the middle of an animation
  // are drawn too. It is declared after the picture and so is destroyed before it.
  NSRunLoop::PassCallback frames = NSRunLoop::mainRunLoop()->callAfterEachPass([this] { picture.update(); });
};

TEST_F(CarouselLists, UpdateTheirPageControl) {
  EXPECT_EQ(dots->numberOfPages(), 3);
  list->scrollToRowAtIndexPathAnimated(at(1), true);
  clock.step(1);
  EXPECT_EQ(dots->currentPage(), 1);
  // The point lies to the right of the dots' middle, which asks for the next page.
  finger.tap({300, 460});
  clock.step(1);
  EXPECT_EQ(list->carouselView()->currentPage(), 2);
  films->removeObjectsAtIndexes(make<NSIndexSet>(NSRange{1, 2}));
  clock.step(1);
  EXPECT_EQ(dots->numberOfPages(), 1);
  // Removing the last two pages also removes the current one, so the list must return to the
  // first. Its item is 300 wide and centered in 320, hence 10.
  EXPECT_EQ(list->viewAtIndexPath(at(0))->frame().origin.x, 10);
}

TEST_F(CarouselLists, NotifyTheVisibleItem) {
  EXPECT_EQ(inSight.names(), "a ");
  list->scrollToRowAtIndexPathAnimated(at(2), true);
  clock.step(1);
  EXPECT_EQ(inSight.names(), "c ");
  // The collection becomes d, e, a, b, c. The list keeps its position 2, not its object, so "a"
  // replaces "c" in sight.
  films->insertObjectsAtIndexes(arrayOf("d", "e"), make<NSIndexSet>(NSRange{0, 2}));
  clock.step(1);
  EXPECT_EQ(inSight.names(), "a ") << "the inserted items have moved the other one away";
  inSight.takeEvents();
  // Removes "a" and leaves d, e, b, c, which moves "b" to the current position.
  films->removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(2)));
  clock.step(1);
  EXPECT_EQ(inSight.takeEvents(), "-a +b ");

  hideList();
  // Leaves e, b, c, so "c" now has position 2, but it may be announced only when the list is shown
  // again.
  films->removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(0)));
  list->reload();
  clock.step(1);
  EXPECT_EQ(inSight.takeEvents(), "-b ") << "no item is visible while the list is hidden";
  showList();
  EXPECT_EQ(inSight.takeEvents(), "+c ");
  hideList();
  EXPECT_EQ(inSight.takeEvents(), "-c ");
}

// Touches, changes, reloads and hides the list at random. In the end, each visible page must show the object at its
// position.
TEST_F(CarouselLists, ShowTheirCollectionAfterAnyEvents) {
  // The seed alone determines a walk, so the seed in a failure message is enough to repeat it.
  for (unsigned seed = 0; seed < 6; ++seed) {
    std::mt19937 random(seed);
    auto randomBelow = [&](int count) { return int(random() % unsigned(count)); };
    std::string walk;
    for (int i = 0; i < 25; ++i) {
      int step = randomBelow(9);
      // Steps 0 to 8 become the letters a to i, so "d" in a message stands for step 3, an
      // insertion.
      walk += char('a' + step);
      // Braces evaluate their contents from left to right, which fixes the order of the two random
      // numbers.
      CGPoint point{CGFloat(randomBelow(320)), CGFloat(randomBelow(400))};
      // Removing and scrolling are skipped at zero, where the random position would need a
      // division by zero. Inserting uses one more than the count, so that it can also append.
      auto count = int(films->count());
      if (step == 0) finger.down(point);
      if (step == 1) finger.glide(point, 0.01 * randomBelow(20));
      if (step == 2) finger.up();
      if (step == 3 || step == 4)
        films->insertObjectsAtIndexes(arrayOf(format("%d", i)), make<NSIndexSet>(uint64_t(randomBelow(count + 1))));
      if (step == 5 && count) films->removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(randomBelow(count))));
      if (step == 6) list->reload();
      if (step == 7 && count) list->scrollToRowAtIndexPathAnimated(at(randomBelow(count)), true);
      if (step == 8)
        window->setRootViewController(randomBelow(2) ? Ref<UIViewController>(list) : make<UIViewController>());
      // Waits between 0 and 0.59 seconds, so the next step may come in the middle of an animation.
      clock.step(0.01 * randomBelow(60));
    }
    // A walk can end with the finger down or the list hidden. Both are undone, and two seconds let
    // all movement end before the checks.
    finger.up();
    window->setRootViewController(list);
    clock.step(2);
    SCOPED_TRACE(testing::Message() << "seed " << seed << ", walk " << walk);
    auto carousel = list->carouselView();
    ASSERT_EQ(carousel->numberOfPages(), int64_t(films->count()));
    ASSERT_EQ(dots->currentPage(), carousel->currentPage());
    // The offset is measured in pages, so equality means that no page has stopped halfway.
    ASSERT_EQ(carousel->internalContentOffset(), double(carousel->currentPage()));
    ASSERT_EQ(carousel->visibleIndexPaths()->count() > 0, films->count() > 0);
    auto paths = carousel->visibleIndexPaths();
    std::string visibleNames;
    for (auto& each : paths) {
      auto path = as<NSIndexPath>(each);
      auto controller = cellControllerOf(*carousel->viewAtIndexPath(path));
      ASSERT_TRUE(controller);
      ASSERT_EQ(controller->value(), films->objectAtIndex(uint64_t(path->row())));
      visibleNames += as<NSString>(controller->value())->utf8() + " ";
    }
    // The items that were told they are visible must be exactly those on the visible pages.
    // Sorting removes the influence of the order of the paths.
    ASSERT_EQ(inSight.names(), sorted(visibleNames));
  }
}

}  // namespace
