#include <random>

#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionContentCellController.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewGridLayout.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewLayoutController.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewPageLayout.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Lists/UICollectionViewFlowLayout.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "platform/UIKit/Views/UILabel.h"
#include "tests/Finger.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"
#include "tests/framework/UI/Lists/InSight.h"

namespace {

// A cell's content that shows a text, and records the calls that it receives during a morph.
class Word : public QWCollectionCellContentViewController, public QWCollectionViewMorphableLayoutDelegate {
  OBJECT(Word, QWCollectionCellContentViewController)
  void viewDidLoad() override {
    auto label = make<UILabel>(view()->bounds());
    label->setTag(1);
    label->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    view()->addSubview(label);
  }
  void viewWillAppear(bool animated) override {
    super::viewWillAppear(animated);
    as<UILabel>(view()->viewWithTag(1))->setText(as<NSString>(value()));
  }
  void morphableLayoutWillMorphFormRatioToRatio(Morph, double, double to) override { morphTarget = to; }
  void morphableLayoutIsMorphingWithRatioVelocity(Morph, double, double) override {}
  void morphableLayoutDidMorphFormRatioToRatio(Morph, double, double to) override { morphEnd = to; }
  CGSize preferredSizeConstraintToSize(CGSize size) override { return {size.width / 2, 40}; }
  double morphTarget = -1, morphEnd = -1;
};
IMPLEMENT(Word)

// A data source of sections with texts. The test reports each change to the list.
class Sections : public NSObject, public QWObjectController {
  OBJECT(Sections, NSObject)
  void setDelegate(Ref<QWObjectControllerDelegate> delegate) override { list = delegate; }
  uint64_t numberOfSections() const override { return texts.size(); }
  uint64_t numberOfObjectsForSection(int64_t section) const override { return texts[size_t(section)].size(); }
  Object objectAtIndexPath(const IndexPath& path) const override {
    return String(texts[size_t(path->section())][size_t(path->row())]);
  }
  Ref<QWObjectController> self() { return this; }
  std::vector<std::vector<std::string>> texts;
  Weak<QWObjectControllerDelegate> list;
};
IMPLEMENT(Sections)

class LayoutLists : public testing::Test, protected Screen {
 protected:
  LayoutLists() {
    DeviceProfile::current() = DeviceProfile::phone();
    window->setFrame(UIScreen::mainScreen()->bounds());
    factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [this](auto& word, auto&) {
      auto item = make<QWCollectionContentCellController>(make<Word>());
      inSight.watch(item, as<NSString>(word));
      return item;
    });
  }
  ~LayoutLists() override {
    window->setRootViewController(nullptr);
    DeviceProfile::current() = DeviceProfile::tablet();
  }
  void show(const Ref<UICollectionViewLayout>& layout, int count) {
    for (int i = 0; i < count; ++i) words->addObject(format("%d", i));
    list = make<QWCollectionViewLayoutController>(layout, words, factory);
    window->setRootViewController(list);
    clock.step(1);
  }
  static Ref<QWCollectionViewGridLayout> gridOf(int64_t rows) {
    auto page = make<NSMutableArray>();
    for (int64_t i = 0; i < rows; ++i) page->addObject(arrayOf(0.5, 0.5));
    auto grid = make<QWCollectionViewGridLayout>();
    grid->setPages(arrayOf(page));
    return grid;
  }
  static IndexPath at(int64_t item, int64_t section = 0) {
    return NSIndexPath::indexPathForRowInSection(item, section);
  }
  Ref<Word> word(int64_t item) const {
    return as<Word>(
        as<QWCollectionContentCellController>(list->controllerAtIndexPath(at(item)))->contentViewController());
  }
  std::string visibleTexts() const {
    std::string all;
    auto cells = list->collectionView()->visibleCells();
    for (auto& cell : cells) all += as<UILabel>(as<UIView>(cell)->viewWithTag(1))->text()->utf8() + " ";
    return all;
  }
  void rotateTo(UIInterfaceOrientation to) { UIApplication::sharedApplication()->rotateToInterfaceOrientation(to); }

  InSight inSight;
  Ref<QWArrayCollection> words = make<QWArrayCollection>();
  Ref<QWCollectionCellControllerFactory> factory = make<QWCollectionCellControllerFactory>();
  Ref<QWCollectionViewLayoutController> list;
};

TEST_F(LayoutLists, FetchMoreAfterADragWithoutSpeed) {
  show(make<UICollectionViewFlowLayout>(), 60);
  list->collectionView()->setContentOffset({0, 100});
  clock.step(1);
  int requests = 0;
  auto source = make<QWFeedSource>();
  source->setFetchBlock([&](auto&, NSRange) { ++requests; });
  words->setFeedSource(source);
  finger.down({100, 500});
  finger.glide({100, 100}, 0.3);
  finger.move({100, 100});
  clock.step(0.5);
  finger.up();
  EXPECT_EQ(requests, 1);
  EXPECT_FALSE(list->scrolling());
  words->setFeedSource(nullptr);
}

TEST_F(LayoutLists, ShowTheirCollection) {
  show(gridOf(2), 10);
  EXPECT_EQ(visibleTexts(), "0 1 2 3 ");
  words->removeObjectsAtIndexes(make<NSIndexSet>(NSRange{1, 2}));
  clock.step(1);
  EXPECT_EQ(visibleTexts(), "0 3 4 5 ");
  EXPECT_TRUE(word(1)->contentViewCell()) << "the next item keeps its content";

  auto other = make<UIViewController>();
  window->setRootViewController(other);
  clock.step(1);
  words->removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(0)));
  EXPECT_FALSE(list->collectionViewHasBeenReloaded());
  window->setRootViewController(list);
  clock.step(1);
  EXPECT_EQ(visibleTexts(), "3 4 5 6 ");
}

TEST_F(LayoutLists, NotifyItemsThatAppearAndDisappear) {
  show(gridOf(2), 10);
  EXPECT_EQ(inSight.names(), "0 1 2 3 ");
  list->reload();
  clock.step(1);
  EXPECT_EQ(inSight.names(), "0 1 2 3 ");
  auto page = window->bounds().size.height;
  finger.drag({100, page - 20}, {100, 20}, 0.3);
  clock.step(2);
  EXPECT_EQ(inSight.names(), sorted(visibleTexts()));
  EXPECT_NE(inSight.names(), "0 1 2 3 ");
  list->collectionView()->setContentOffset({0, page});
  clock.step(1);
  EXPECT_EQ(inSight.names(), "4 5 6 7 ");
  words->insertObjectsAtIndexes(arrayOf("a", "b", "c"), make<NSIndexSet>(NSRange{0, 3}));
  clock.step(1);
  EXPECT_EQ(inSight.names(), "1 2 3 4 ");
  words->removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(4)));
  clock.step(1);
  EXPECT_EQ(inSight.names(), "2 3 4 5 ");
}

TEST_F(LayoutLists, ShowInsertedAndRemovedSections) {
  auto sections = make<Sections>();
  sections->texts = {{"a", "b"}};
  show(make<UICollectionViewFlowLayout>(), 0);
  list->setObjectController(sections->self());
  Ref<QWObjectControllerDelegate> listDelegate = sections->list;
  clock.step(1);
  sections->texts = {{"a", "b"}, {}};
  listDelegate->objectControllerInsertSectionAtIndex(sections->self(), 1);
  sections->texts = {{"a", "b"}, {"c"}};
  listDelegate->objectControllerInsertObjectsAtIndexPaths(sections->self(), arrayOf("c"), arrayOf(at(0, 1)));
  clock.step(1);
  EXPECT_EQ(visibleTexts(), "a b c ");
  EXPECT_EQ(list->collectionView()->cellForItemAtIndexPath(at(1))->frame(), CGRectMake(187.5, 0, 187.5, 40));
  sections->texts = {{"c"}};
  listDelegate->objectControllerRemoveSectionAtIndex(sections->self(), 0);
  clock.step(1);
  EXPECT_EQ(visibleTexts(), "c ");
  auto last = list->controllerAtIndexPath(at(0));
  sections->texts = {{}, {"c"}};
  listDelegate->objectControllerInsertSectionAtIndex(sections->self(), 0);
  EXPECT_EQ(list->controllerAtIndexPath(at(0, 1)), last);
}

TEST_F(LayoutLists, StyleContentsWithTheNearestRule) {
  TreeFolder folder;
  auto manager = QWStyleManager::defaultManager();
  manager->loadContentOfFile(folder.write(
      "words.style", "{'UILabel':{'textColor':'0x00FF00'}, 'Word':{'view':{'UILabel':{'textColor':'0xFF0000'}}}}"));
  show(gridOf(2), 1);
  EXPECT_TRUE(equal(as<UILabel>(word(0)->view()->viewWithTag(1))->textColor(), UIColor::redColor()));
  manager->setTree(nullptr);
}

TEST_F(LayoutLists, SelectOnlySelectableItems) {
  show(gridOf(2), 4);
  std::string selections;
  for (int i : {0, 1})
    list->controllerAtIndexPath(at(i))->setSelectionCallback(QWCallback::callbackWithBlock([&, i](auto&) {
      selections += std::to_string(i);
      return Object();
    }));
  list->controllerAtIndexPath(at(1))->setFlags(QWItemViewFlagNone);
  finger.tap({50, 50});
  finger.tap({250, 50});
  EXPECT_EQ(selections, "0");
  EXPECT_EQ(list->collectionView()->indexPathsForSelectedItems()->count(), 0);
}

TEST_F(LayoutLists, KeepTheVisibleItemWhenTheDeviceIsRotated) {
  for (bool isOptimized : {true, false}) {
    rotateTo(UIInterfaceOrientationPortrait);
    words->removeAllObjects();
    show(make<QWCollectionViewPageLayout>(), 9);
    list->setOptimizedOrientationChangedEnabled(isOptimized);
    list->collectionView()->setContentOffset({5 * window->bounds().size.width, 0});
    clock.step(1);
    rotateTo(UIInterfaceOrientationLandscapeLeft);
    clock.step(0.1);
    EXPECT_EQ(list->collectionView()->hidden(), isOptimized);
    EXPECT_EQ(bool(list->afterRotationImageView()->image()), isOptimized);
    rotateTo(UIInterfaceOrientationPortrait);
    rotateTo(UIInterfaceOrientationLandscapeLeft);
    clock.step(1);
    EXPECT_FALSE(list->collectionView()->hidden());
    EXPECT_TRUE(list->beforeRotationImageView()->hidden() && list->afterRotationImageView()->hidden());
    EXPECT_EQ(visibleTexts(), "5 ");
    EXPECT_EQ(list->collectionView()->contentOffset().x, 5 * UIScreen::mainScreen()->bounds().size.width);
  }
  rotateTo(UIInterfaceOrientationPortrait);
}

TEST_F(LayoutLists, DoNotPutTheirPagesBelowBars) {
  show(gridOf(2), 8);
  window->setRootViewController(make<UINavigationController>(Ref<UIViewController>(list)));
  clock.step(1);
  auto view = list->collectionView();
  auto top = view->convertPointToView({}, nullptr).y, height = view->bounds().size.height;
  EXPECT_GT(top, 0);
  EXPECT_EQ(top + height, window->bounds().size.height);
  EXPECT_EQ(view->contentOffset(), CGPoint());
  EXPECT_EQ(view->contentSize().height, 2 * height);
  list->setLayout(make<UICollectionViewFlowLayout>());
  clock.step(1);
  EXPECT_EQ(view->bounds().size.height, window->bounds().size.height) << "rows scroll below the bars";

  list->setLayout(make<QWCollectionViewPageLayout>());
  clock.step(1);
  for (int i = 0; i < 3; ++i) finger.drag({300, 300}, {100, 300}, 0.1);
  ASSERT_TRUE(view->isDecelerating());
  list->setLayout(make<UICollectionViewFlowLayout>());
  clock.step(2);
  EXPECT_EQ(view->contentOffset(), CGPointMake(0, -top)) << "the layout was changed while a page was moving in";
}

TEST_F(LayoutLists, NotifyTheContentsOfAMorph) {
  auto morph = QWCollectionViewMorphableLayout::morphableLayoutWithLayouts(arrayOf(gridOf(1), gridOf(3)));
  show(morph, 9);
  EXPECT_EQ(word(0)->morphEnd, 0);
  morph->morphToRatioCenterItemAnimatedCompletion(1, nullptr, true, nullptr);
  EXPECT_EQ(word(0)->morphTarget, 1);
  clock.step(0.2);
  EXPECT_EQ(word(3)->morphTarget, 1) << "the item has become visible during the morph";
  clock.step(1);
  EXPECT_EQ(word(3)->morphEnd, 1);
  list->setLayout(gridOf(2));
  clock.step(1);
  EXPECT_FALSE(morph->delegate());
  EXPECT_EQ(visibleTexts(), "0 1 2 3 ");
}

TEST_F(LayoutLists, ScrollBackIntoTheirContent) {
  show(make<UICollectionViewFlowLayout>(), 60);
  finger.drag({100, 100}, {100, 500}, 0.1);
  ASSERT_LT(list->collectionView()->contentOffset().y, 0);
  rotateTo(UIInterfaceOrientationLandscapeLeft);
  clock.step(1);
  EXPECT_EQ(list->collectionView()->contentOffset(), CGPoint());
  rotateTo(UIInterfaceOrientationPortrait);

  auto morph = QWCollectionViewMorphableLayout::morphableLayoutWithLayouts(arrayOf(gridOf(1), gridOf(5)));
  list->setLayout(morph);
  morph->morphToRatioCenterItemAnimatedCompletion(1, nullptr, false, nullptr);
  clock.step(1);
  list->collectionView()->setContentOffset({0, 600});
  window->setRootViewController(make<UIViewController>());
  clock.step(1);
  words->removeObjectsAtIndexes(make<NSIndexSet>(NSRange{2, 58}));
  morph->morphToRatioCenterItemAnimatedCompletion(0, nullptr, true, nullptr);
  window->setRootViewController(list);
  clock.step(1);
  EXPECT_EQ(visibleTexts(), "0 1 ");
}

// Edits, drags, rotates, hides and shows the list, and changes its layout. In the end, it must show its collection.
TEST_F(LayoutLists, ShowTheirCollectionAfterAnyEvents) {
  show(gridOf(2), 8);
  auto morph = QWCollectionViewMorphableLayout::morphableLayoutWithLayouts(arrayOf(gridOf(1), gridOf(3)));
  int lastNumber = 100;
  for (unsigned seed = 0; seed < 20; ++seed) {
    std::mt19937 random(seed);
    auto randomBelow = [&](int count) { return int(random() % unsigned(count)); };
    std::string walk;
    for (int i = 0; i < 30; ++i) {
      int step = randomBelow(10);
      walk += char('a' + step);
      auto count = int(words->count());
      if (step <= 2)
        words->insertObjectsAtIndexes(arrayOf(format("%d", ++lastNumber)),
                                      make<NSIndexSet>(uint64_t(randomBelow(count + 1))));
      if (step == 3 || step == 4)
        if (count) words->removeObjectsAtIndexes(make<NSIndexSet>(uint64_t(randomBelow(count))));
      if (step == 5) finger.drag({160, 240}, {CGFloat(randomBelow(320)), CGFloat(randomBelow(480))}, 0.1);
      if (step == 6) rotateTo(randomBelow(2) ? UIInterfaceOrientationPortrait : UIInterfaceOrientationLandscapeLeft);
      if (step == 7) {
        Ref<UICollectionViewLayout> layouts[] = {gridOf(2), make<QWCollectionViewPageLayout>(),
                                                 make<UICollectionViewFlowLayout>(), morph};
        list->setLayout(layouts[randomBelow(4)]);
      }
      if (step == 8 && list->layout() == morph)
        morph->morphToRatioCenterItemAnimatedCompletion(randomBelow(2), nullptr, true, {});
      if (step == 9)
        window->setRootViewController(window->rootViewController() == list ? make<UIViewController>()
                                                                           : Ref<UIViewController>(list));
      clock.step(0.01 * randomBelow(40));
    }
    window->setRootViewController(list);
    clock.step(5);
    SCOPED_TRACE(testing::Message() << "seed " << seed << ", walk " << walk);
    auto view = list->collectionView();
    ASSERT_FALSE(view->hidden());
    ASSERT_EQ(view->numberOfItemsInSection(0), words->count());
    ASSERT_EQ(view->visibleCells()->count() > 0, words->count() > 0);
    ASSERT_EQ(inSight.names(), sorted(visibleTexts()));
    auto paths = view->indexPathsForVisibleItems();
    for (auto& each : paths) {
      auto path = as<NSIndexPath>(each);
      auto cell = view->cellForItemAtIndexPath(path);
      ASSERT_EQ(cellControllerOf(*cell), list->controllerAtIndexPath(path));
      ASSERT_EQ(word(path->item())->view(), cell->contentView());
      ASSERT_EQ(as<UILabel>(cell->viewWithTag(1))->text(), as<NSString>(words->objectAtIndex(uint64_t(path->item()))));
      ASSERT_EQ(cell->frame(), list->layout()->layoutAttributesForItemAtIndexPath(path)->frame());
    }
  }
  rotateTo(UIInterfaceOrientationPortrait);
}

}  // namespace
