#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Runtime/QWProperty.h"
#include "framework/Classes/UI/Public/CollectionViewController/QWCollectionViewController.h"
#include "platform/UIKit/Views/UIWindow.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

class PlainItem : public QWCollectionCellController {
  OBJECT(PlainItem, QWCollectionCellController)
  Ref<UIView> loadView() override {
    auto view = make<UIView>();
    initView(view);
    return view;
  }
  void setupView(const Ref<UIView>& view) override {
    super::setupView(view);
    viewName.set(*view, as<NSString>(value()));
  }
};
IMPLEMENT(PlainItem)

// A list whose visible items are set by the test. It reuses the views of other items.
class PlainList : public QWCollectionViewController {
  OBJECT(PlainList, QWCollectionViewController)
  Ref<UIView> contentView() const override { return view(); }
  Array visibleIndexPaths() const override {
    auto paths = make<NSMutableArray>();
    for (auto row : visible) paths->addObject(pathAt(row, 0));
    return paths;
  }
  Ref<UIView> dequeueReusableViewWithIdentifierForIndexPath(const String&, const IndexPath&) override {
    return std::exchange(reusableView, nullptr);
  }
  void updateSizeForControllerAtIndexPath(const IndexPath& path) override {
    events += format("size %d ", path->row())->utf8();
  }
  void didReload() override { events += "reload "; }
  void didBeginUpdates() override { events += "( "; }
  void didEndUpdates() override { events += ") "; }
  void didInsertObjectsAtIndexPaths(const Array&, const Array& paths) override {
    events += format("+%d ", paths->count())->utf8();
  }
  void didRemoveObjectsAtIndexPaths(const Array&, const Array& paths) override {
    events += format("-%d ", paths->count())->utf8();
  }
  void fetchObjectsInRangeForSection(NSRange range, int64_t) override {
    events += format("more from %d ", range.location)->utf8();
  }

  std::vector<int> visible;
  Ref<UIView> reusableView;
  std::string events;
};
IMPLEMENT(PlainList)

class CollectionLists : public testing::Test {
 protected:
  CollectionLists() {
    factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [this](auto&, auto&) {
      if (auto nested = std::exchange(onCreation, nullptr)) nested();
      auto item = make<PlainItem>();
      auto callback = [this](const char* sign) {
        return QWCallback::callbackWithBlock([this, sign](auto& controller) {
          appearances += as<NSString>(as<QWCollectionCellController>(controller)->value())->utf8() + sign;
          return Object();
        });
      };
      item->setViewDidAppearCallback(callback("+"));
      item->setViewDidDisappearCallback(callback("-"));
      return item;
    });
    list->setAutoFetchCollections(false);
    list->setupWithCollectionFactory(films, factory);
  }
  ~CollectionLists() override { screen.window->setHidden(true); }
  void show() {
    screen.window->setRootViewController(list);
    screen.clock.step(1);
    list->reload();
    list->events.clear();
  }
  std::string rows() {
    std::string text;
    for (auto& section : list->sectionsToControllers())
      for (size_t r = 0; r < section.size(); ++r) {
        text += as<NSString>(section[r]->value())->utf8();
        if (section[r]->indexPath()->row() != int64_t(r)) text += "!";
      }
    return text;
  }
  std::string events() { return std::exchange(list->events, ""); }
  static IndexPath at(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }

  Screen screen;
  Ref<QWArrayCollection> films = make<QWArrayCollection>(arrayOf("a", "b", "c"));
  Ref<QWCollectionCellControllerFactory> factory = make<QWCollectionCellControllerFactory>();
  Ref<PlainList> list = make<PlainList>();
  std::function<void()> onCreation;
  std::string appearances;
};

TEST_F(CollectionLists, ShowTheirCollection) {
  ASSERT_EQ(list->controllerAtIndexPath(at(1))->value(),
            films->objectAtIndex(1));  // this controller is created before the first reload
  EXPECT_EQ(list->sectionsToControllers()[0].size(), 2u);
  show();
  EXPECT_EQ(rows(), "abc");
  films->insertObjectsAtIndexes(arrayOf("x", "y"), make<NSIndexSet>(NSRange{1, 2}));
  EXPECT_EQ(rows(), "axybc");
  films->removeObjectAtIndex(0);
  EXPECT_EQ(rows(), "xybc");
  EXPECT_EQ(events(), "( +2 ) ( -1 ) ");

  films->setCollectionObjects(arrayOf("d"));  // reported without index paths
  EXPECT_EQ(rows(), "d");
  EXPECT_EQ(events(), "reload ");
}

TEST_F(CollectionLists, ReloadAfterChangesDuringAnUpdate) {
  show();
  onCreation = [&] { films->addObject("z"); };
  films->insertObjectAtIndex("x", 0);
  EXPECT_EQ(rows(), "xabcz");
  EXPECT_EQ(events(), "( +1 ) reload ");
}

TEST_F(CollectionLists, ApplyALimitThatRemovesRows) {
  auto limited = make<QWCollectionController>(films);
  limited->setMaximumNumberOfObjectsToDisplay(2);
  list->setObjectController(limited);
  show();
  films->insertObjectAtIndex("x", 0);
  EXPECT_EQ(rows(), "xa");
  films->removeObjectAtIndex(0);
  EXPECT_EQ(rows(), "ab");
}

TEST_F(CollectionLists, ReuseViews) {
  show();
  auto view = list->createViewAtIndexPath(at(0));
  EXPECT_EQ(list->viewAtIndexPath(at(0)), view);
  list->reusableView = view;
  EXPECT_EQ(list->createViewAtIndexPath(at(2)), view);
  EXPECT_EQ(viewName(*view)->utf8(), "c");
  EXPECT_EQ(list->viewAtIndexPath(at(0)), nullptr);
  films->removeObjectAtIndex(0);
  EXPECT_EQ(list->indexPathForView(view)->row(), 1);
  films->removeObjectAtIndex(1);
  EXPECT_EQ(list->indexPathForView(view), nullptr);
}

TEST_F(CollectionLists, NotifyItemsThatAppearAndDisappear) {
  show();
  std::vector<Ref<UIView>> views;
  auto showRows = [&](std::vector<int> rows) {
    for (int row : rows)
      if (!list->viewAtIndexPath(at(row))) views.push_back(list->createViewAtIndexPath(at(row)));
    list->visible = rows;
    list->updateViewsVisibility(true);
    return std::exchange(appearances, "");
  };
  EXPECT_EQ(showRows({0, 1}), "a+b+");
  EXPECT_EQ(showRows({1, 2}), "a-c+");
  films->insertObjectAtIndex("x", 0);
  list->visible = {2};
  screen.clock.step();
  EXPECT_EQ(std::exchange(appearances, ""), "c-");  // the inserted row has pushed it out of the visible area
  list->viewWillDisappear(false);
  EXPECT_EQ(std::exchange(appearances, ""), "b-");
  EXPECT_EQ(showRows({1}), "");  // no item appears in a list that isn't visible
}

TEST_F(CollectionLists, FetchMoreNearTheEnd) {
  for (int i = 0; i < 22; ++i) films->addObject("f");
  show();
  list->fetchMoreIfNeededFromIndexPath(at(15));
  EXPECT_EQ(events(), "");
  list->fetchMoreIfNeededFromIndexPath(at(16));
  EXPECT_EQ(events(), "more from 25 ");
  as<QWCollectionController>(Object(list->objectController()))->setAppendSpinnerAsFooterCell(true);
  list->visible = {3, 16, 4};
  list->fetchMoreData();
  EXPECT_EQ(events(), "more from 25 ");
}

TEST_F(CollectionLists, LetTheViewerMoveAndRemoveItems) {
  show();
  auto movedController = list->controllerAtIndexPath(at(0));
  list->didMoveViewAtIndexPathToIndexPath(at(0), at(2));
  EXPECT_EQ(rows(), "bca");
  EXPECT_EQ(list->controllerAtIndexPath(at(2)), movedController);
  EXPECT_EQ(films->objectAtIndex(2), movedController->value());
  films->setAddObjectsBlock([this](auto&, auto&) {
    films->setAddObjectsBlock(nullptr);
    films->addObject("z");  // other code edits the collection during the move
  });
  list->didMoveViewAtIndexPathToIndexPath(at(2), at(0));
  EXPECT_EQ(rows(), "abcz");

  list->didRemoveViewAtIndexPath(at(0));
  EXPECT_EQ(rows(), "bcz");
  list->controllerAtIndexPath(at(0))->setRemoveCallback(QWCallback::callbackWithBlock([](auto&) { return Object(); }));
  list->didRemoveViewAtIndexPath(at(0));
  EXPECT_EQ(rows(), "bcz");
}

TEST_F(CollectionLists, ShowAnEmptyItemForUnknownObjects) {
  Log log;
  films->addObject(make<NSMutableArray>());
  EXPECT_EQ(list->controllerAtIndexPath(at(3)), nullptr);
  EXPECT_FALSE(list->isValidIndexPath(at(9)));
  show();
  EXPECT_TRUE(log.has("no rule creates a controller"));
  EXPECT_EQ(list->flagsForViewAtIndexPath(at(3)), QWItemViewFlagNone);
}

TEST(CellControllers, ReportTheirChanges) {
  auto list = make<PlainList>();
  auto item = make<PlainItem>();
  item->setIndexPath(make<NSIndexPath>(std::vector<int64_t>{2, 1, 7}));
  EXPECT_EQ(item->indexPath()->length(), 2u);
  item->setSize({320, 44});
  item->setContainerController(list);
  item->setSize({320, 44});
  EXPECT_EQ(list->events, "");
  item->setSize({320, 50});
  item->invalidateSize();
  EXPECT_EQ(list->events, "size 1 size 1 ");

  make<QWProperty>(item, "flags")->setValue("QWItemViewFlagSelectable|QWItemViewFlagMovable");
  EXPECT_EQ(item->flags(), 18u);
}

TEST(CellControllers, PrepareNewViewsInACallback) {
  auto item = make<PlainItem>();
  Ref<UIView> prepared;
  item->setViewInitCallback(QWCallback::callbackWithBlock([&](auto&) {
    prepared = item->view();
    return Object();
  }));
  auto view = item->loadView();
  EXPECT_TRUE(view && prepared == view);
}

TEST(CellControllerFactories, UseTheFirstMatchingRule) {
  auto factory = make<QWCollectionCellControllerFactory>();
  auto plain = [](auto&, auto&) { return make<PlainItem>(); };
  auto text = factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), plain);
  auto anyObject = factory->addItemForObjectWithPredicateWithControllerCreationBlock(
      NSPredicate::predicateWithValue(true), [](auto&, auto&) {
        auto item = make<PlainItem>();
        item->setName("named");
        return item;
      });
  EXPECT_EQ(factory->factoryItemForObjectAtIndexPath("text", nullptr), text);
  EXPECT_EQ(factory->factoryItemForObjectAtIndexPath(make<QWArrayCollection>(), nullptr).root(),
            factory->items()[0].root());
  auto name = [&](const Object& object) {
    return factory->controllerForObjectAtIndexPath(object, nullptr)->name()->utf8();
  };
  EXPECT_EQ(name("text"), name("other text"));
  EXPECT_NE(name("text"), format("<%p>", text.root())->utf8())
      << "an identifier must not be an address, which another rule may get later";
  EXPECT_EQ(name(make<NSMutableArray>()), "named");
  factory->setItems(make<NSMutableArray>());
  EXPECT_EQ(factory->items()->count(), 1u);
}

}  // namespace
