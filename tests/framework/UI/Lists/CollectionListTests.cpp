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
    return std::exchange(free, nullptr);
  }
  void updateSizeForControllerAtIndexPath(const IndexPath& path) override {
    heard += format("size %d ", path->row())->utf8();
  }
  void didReload() override { heard += "reload "; }
  void didBeginUpdates() override { heard += "( "; }
  void didEndUpdates() override { heard += ") "; }
  void didInsertObjectsAtIndexPaths(const Array&, const Array& paths) override {
    heard += format("+%d ", paths->count())->utf8();
  }
  void didRemoveObjectsAtIndexPaths(const Array&, const Array& paths) override {
    heard += format("-%d ", paths->count())->utf8();
  }
  void fetchObjectsInRangeForSection(NSRange range, int64_t) override {
    heard += format("more from %d ", range.location)->utf8();
  }

  std::vector<int> visible;
  Ref<UIView> free;
  std::string heard;
};
IMPLEMENT(PlainList)

class CollectionLists : public testing::Test {
 protected:
  CollectionLists() {
    factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [this](auto&, auto&) {
      if (auto nested = std::exchange(whenMade, nullptr)) nested();
      auto item = make<PlainItem>();
      auto note = [this](const char* what) {
        return QWCallback::callbackWithBlock([this, what](auto& controller) {
          told += as<NSString>(as<QWCollectionCellController>(controller)->value())->utf8() + what;
          return Object();
        });
      };
      item->setViewDidAppearCallback(note("+"));
      item->setViewDidDisappearCallback(note("-"));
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
    list->heard.clear();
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
  std::string heard() { return std::exchange(list->heard, ""); }
  static IndexPath at(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }

  Screen screen;
  Ref<QWArrayCollection> films = make<QWArrayCollection>(arrayOf("a", "b", "c"));
  Ref<QWCollectionCellControllerFactory> factory = make<QWCollectionCellControllerFactory>();
  Ref<PlainList> list = make<PlainList>();
  std::function<void()> whenMade;
  std::string told;
};

TEST_F(CollectionLists, FollowTheirCollection) {
  ASSERT_EQ(list->controllerAtIndexPath(at(1))->value(), films->objectAtIndex(1));  // created before the first reload
  EXPECT_EQ(list->sectionsToControllers()[0].size(), 2u);
  show();
  EXPECT_EQ(rows(), "abc");
  films->insertObjectsAtIndexes(arrayOf("x", "y"), make<NSIndexSet>(NSRange{1, 2}));
  EXPECT_EQ(rows(), "axybc");
  films->removeObjectAtIndex(0);
  EXPECT_EQ(rows(), "xybc");
  EXPECT_EQ(heard(), "( +2 ) ( -1 ) ");

  films->setCollectionObjects(arrayOf("d"));  // reported without index paths
  EXPECT_EQ(rows(), "d");
  EXPECT_EQ(heard(), "reload ");
}

TEST_F(CollectionLists, MakeUpForWhatChangesWhileTheyWork) {
  show();
  whenMade = [&] { films->addObject("z"); };
  films->insertObjectAtIndex("x", 0);
  EXPECT_EQ(rows(), "xabcz");
  EXPECT_EQ(heard(), "( +1 ) reload ");
}

TEST_F(CollectionLists, FollowACapThatPushesRowsOut) {
  auto capped = make<QWCollectionController>(films);
  capped->setMaximumNumberOfObjectsToDisplay(2);
  list->setObjectController(capped);
  show();
  films->insertObjectAtIndex("x", 0);
  EXPECT_EQ(rows(), "xa");
  films->removeObjectAtIndex(0);
  EXPECT_EQ(rows(), "ab");
}

TEST_F(CollectionLists, UseViewsAgain) {
  show();
  auto view = list->createViewAtIndexPath(at(0));
  EXPECT_EQ(list->viewAtIndexPath(at(0)), view);
  list->free = view;
  EXPECT_EQ(list->createViewAtIndexPath(at(2)), view);
  EXPECT_EQ(viewName(*view)->utf8(), "c");
  EXPECT_EQ(list->viewAtIndexPath(at(0)), nullptr);
  films->removeObjectAtIndex(0);
  EXPECT_EQ(list->indexPathForView(view)->row(), 1);
  films->removeObjectAtIndex(1);
  EXPECT_EQ(list->indexPathForView(view), nullptr);
}

TEST_F(CollectionLists, TellItemsThatComeAndGo) {
  show();
  std::vector<Ref<UIView>> views;
  auto see = [&](std::vector<int> rows) {
    for (int row : rows)
      if (!list->viewAtIndexPath(at(row))) views.push_back(list->createViewAtIndexPath(at(row)));
    list->visible = rows;
    list->updateViewsVisibility(true);
    return std::exchange(told, "");
  };
  EXPECT_EQ(see({0, 1}), "a+b+");
  EXPECT_EQ(see({1, 2}), "a-c+");
  films->insertObjectAtIndex("x", 0);
  list->visible = {2};
  screen.clock.step();
  EXPECT_EQ(std::exchange(told, ""), "c-");  // pushed out of the visible area
  list->viewWillDisappear(false);
  EXPECT_EQ(std::exchange(told, ""), "b-");
  EXPECT_EQ(see({1}), "");  // no item appears in a list that isn't visible
}

TEST_F(CollectionLists, AskForMoreNearTheEnd) {
  for (int i = 0; i < 22; ++i) films->addObject("f");
  show();
  list->fetchMoreIfNeededFromIndexPath(at(15));
  EXPECT_EQ(heard(), "");
  list->fetchMoreIfNeededFromIndexPath(at(16));
  EXPECT_EQ(heard(), "more from 25 ");
  as<QWCollectionController>(Object(list->objectController()))->setAppendSpinnerAsFooterCell(true);
  list->visible = {3, 16, 4};
  list->fetchMoreData();
  EXPECT_EQ(heard(), "more from 25 ");
}

TEST_F(CollectionLists, LetTheUserMoveAndRemove) {
  show();
  auto moved = list->controllerAtIndexPath(at(0));
  list->didMoveViewAtIndexPathToIndexPath(at(0), at(2));
  EXPECT_EQ(rows(), "bca");
  EXPECT_EQ(list->controllerAtIndexPath(at(2)), moved);
  EXPECT_EQ(films->objectAtIndex(2), moved->value());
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

TEST_F(CollectionLists, ShowAnEmptyItemForWhatNoRuleKnows) {
  Log log;
  films->addObject(make<NSMutableArray>());
  EXPECT_EQ(list->controllerAtIndexPath(at(3)), nullptr);
  EXPECT_FALSE(list->isValidIndexPath(at(9)));
  show();
  EXPECT_TRUE(log.has("no rule creates a controller"));
  EXPECT_EQ(list->flagsForViewAtIndexPath(at(3)), QWItemViewFlagNone);
}

TEST(CellControllers, TellWhatChanges) {
  auto list = make<PlainList>();
  auto item = make<PlainItem>();
  item->setIndexPath(make<NSIndexPath>(std::vector<int64_t>{2, 1, 7}));
  EXPECT_EQ(item->indexPath()->length(), 2u);
  item->setSize({320, 44});
  item->setContainerController(list);
  item->setSize({320, 44});
  EXPECT_EQ(list->heard, "");
  item->setSize({320, 50});
  item->invalidateSize();
  EXPECT_EQ(list->heard, "size 1 size 1 ");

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

TEST(CellControllerFactories, TakeTheFirstRuleThatFits) {
  auto factory = make<QWCollectionCellControllerFactory>();
  auto plain = [](auto&, auto&) { return make<PlainItem>(); };
  auto text = factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), plain);
  auto any = factory->addItemForObjectWithPredicateWithControllerCreationBlock(NSPredicate::predicateWithValue(true),
                                                                               [](auto&, auto&) {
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
  EXPECT_NE(name("text"), format("<%p>", text.root())->utf8()) << "where another rule may stand one day";
  EXPECT_EQ(name(make<NSMutableArray>()), "named");
  factory->setItems(make<NSMutableArray>());
  EXPECT_EQ(factory->items()->count(), 1u);
}

}  // namespace
