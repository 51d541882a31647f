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
    window->addSubview(dots);
    clock.step(1);
  }
  ~CarouselLists() override { window->setHidden(true); }
  static IndexPath at(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }
  void leave() {
    window->setRootViewController(make<UIViewController>());
    clock.step(1);
  }
  void comeBack() {
    window->setRootViewController(list);
    clock.step(1);
  }

  InSight inSight;
  Ref<QWArrayCollection> films = make<QWArrayCollection>(arrayOf("a", "b", "c"));
  Ref<UIPageControl> dots = make<UIPageControl>(CGRectMake(0, 440, 320, 40));
  Ref<QWCarouselCollectionViewController> list = make<QWCarouselCollectionViewController>();
  ScreenPicture picture{window->layer(), 1};
  NSRunLoop::PassCallback frames = NSRunLoop::mainRunLoop()->callAfterEachPass([this] { picture.update(); });
};

TEST_F(CarouselLists, KeepTheirPageControlInStep) {
  EXPECT_EQ(dots->numberOfPages(), 3);
  list->scrollToRowAtIndexPathAnimated(at(1), true);
  clock.step(1);
  EXPECT_EQ(dots->currentPage(), 1);
  finger.tap({300, 460});
  clock.step(1);
  EXPECT_EQ(list->carouselView()->currentPage(), 2);
  films->removeObjectsAtIndexes(make<NSIndexSet>(NSRange{1, 2}));
  clock.step(1);
  EXPECT_EQ(dots->numberOfPages(), 1);
  EXPECT_EQ(list->viewAtIndexPath(at(0))->frame().origin.x, 10);
}

TEST_F(CarouselLists, TellTheFilmInSight) {
  EXPECT_EQ(inSight.now(), "a ");
  list->scrollToRowAtIndexPathAnimated(at(2), true);
  clock.step(1);
  EXPECT_EQ(inSight.now(), "c ");
  films->insertObjectsAtIndexes(arrayOf("d", "e"), make<NSIndexSet>(NSRange{0, 2}));
  clock.step(1);
  EXPECT_EQ(inSight.now(), "a ") << "it has pushed the other one aside";
  inSight.told();
  films->removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(2)));
  clock.step(1);
  EXPECT_EQ(inSight.told(), "-a +b ");

  leave();
  films->removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(0)));
  list->reload();
  clock.step(1);
  EXPECT_EQ(inSight.told(), "-b ") << "nobody is seen on a screen that is away";
  comeBack();
  EXPECT_EQ(inSight.told(), "+c ");
  leave();
  EXPECT_EQ(inSight.told(), "-c ");
}

// Touches, changes, reloads and hides the list at random. At the end, each visible page must show the object at its
// position.
TEST_F(CarouselLists, ShowTheirCollectionWhateverHappens) {
  for (unsigned seed = 0; seed < 6; ++seed) {
    std::mt19937 random(seed);
    auto any = [&](int count) { return int(random() % unsigned(count)); };
    std::string walk;
    for (int i = 0; i < 25; ++i) {
      int step = any(9);
      walk += char('a' + step);
      CGPoint point{CGFloat(any(320)), CGFloat(any(400))};
      auto count = int(films->count());
      if (step == 0) finger.down(point);
      if (step == 1) finger.glide(point, 0.01 * any(20));
      if (step == 2) finger.up();
      if (step == 3 || step == 4)
        films->insertObjectsAtIndexes(arrayOf(format("%d", i)), make<NSIndexSet>(uint64_t(any(count + 1))));
      if (step == 5 && count) films->removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(any(count))));
      if (step == 6) list->reload();
      if (step == 7 && count) list->scrollToRowAtIndexPathAnimated(at(any(count)), true);
      if (step == 8) window->setRootViewController(any(2) ? Ref<UIViewController>(list) : make<UIViewController>());
      clock.step(0.01 * any(60));
    }
    finger.up();
    window->setRootViewController(list);
    clock.step(2);
    SCOPED_TRACE(testing::Message() << "seed " << seed << ", walk " << walk);
    auto carousel = list->carouselView();
    ASSERT_EQ(carousel->numberOfPages(), int64_t(films->count()));
    ASSERT_EQ(dots->currentPage(), carousel->currentPage());
    ASSERT_EQ(carousel->internalContentOffset(), double(carousel->currentPage()));
    ASSERT_EQ(carousel->visibleIndexPaths()->count() > 0, films->count() > 0);
    auto paths = carousel->visibleIndexPaths();
    std::string seen;
    for (auto& each : paths) {
      auto path = as<NSIndexPath>(each);
      auto shown = cellControllerOf(*carousel->viewAtIndexPath(path));
      ASSERT_TRUE(shown);
      ASSERT_EQ(shown->value(), films->objectAtIndex(uint64_t(path->row())));
      seen += as<NSString>(shown->value())->utf8() + " ";
    }
    ASSERT_EQ(inSight.now(), inOrder(seen));
  }
}

}  // namespace
