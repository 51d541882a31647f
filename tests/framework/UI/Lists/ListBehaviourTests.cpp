#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/QWCallback.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "framework/Classes/UI/Public/Controllers/Containers/QWContainerViewController.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWSheetController.h"
#include "framework/Classes/UI/Public/Controllers/QWBarSide.h"
#include "framework/Classes/UI/Public/Controllers/UINavigationController+QWBlockBasedDelegate.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "framework/Classes/UI/Public/Views/UIView+Positioning.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/UIKit/Lists/UITableViewCell.h"
#include "platform/UIKit/Text/Keyboard.h"
#include "tests/Finger.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

// A list of a hundred rows that are 80 points high.
class ListBehaviour : public testing::Test, protected Screen {
 protected:
  ListBehaviour() {
    factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [this](auto&, auto&) {
      auto row = make<QWTableViewCellController>();
      row->setSize({80, 80});
      row->setSizeBlock([](auto&...) { return CGSize{80, 80}; });
      row->setFlags(QWItemViewFlagAll);
      return row;
    });
    for (int i = 0; i < 100; ++i) films->addObject(String(std::to_string(i)));
    list->setupWithCollectionFactory(films, factory);
    list->objectController()->setAppendSpinnerAsFooterCell(false);
  }
  void show() {
    window->setRootViewController(navigationControllerWithRootViewController(list));
    clock.step(1);
    table = list->tableView();
  }
  static IndexPath at(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }
  std::string titles(QWBarSide side) {
    auto all = buttonsOnSide(*list->navigationItem(), side)->valueForKey("title");
    return as<NSArray>(all)->componentsJoinedByString(" ")->utf8();
  }
  std::string leftTitles() { return titles(QWBarSide::Left); }

  Ref<QWArrayCollection> films = make<QWArrayCollection>();
  Ref<QWCollectionCellControllerFactory> factory = make<QWCollectionCellControllerFactory>();
  Ref<QWTableCollectionViewController> list = make<QWTableCollectionViewController>();
  Ref<QWTableView> table;
};

TEST_F(ListBehaviour, CanScrollHorizontally) {
  list->setOrientation(1);
  show();
  auto cell = as<UITableViewCell>(table->visibleCells()->firstObject());
  EXPECT_EQ(list->tableViewContainer()->frame(), list->view()->bounds());
  auto frame = cell->contentView()->convertRectToView(cell->contentView()->bounds(), list->view());
  EXPECT_NEAR(frame.size.width, 80, 1) << "the width may differ by the separator";
  EXPECT_NEAR(frame.origin.x, 0, 0.01) << "the first row is on the left";
  EXPECT_NEAR(frame.size.height, height(*list->view()), 0.01);
  auto origin = cell->contentView()->convertPointToView({0, 0}, list->view());
  EXPECT_LT(origin.y, 1) << "the content is upright";
  finger.drag({300, 200}, {100, 200});
  clock.step(2);
  EXPECT_GT(table->contentOffset().y, 150);
}

TEST_F(ListBehaviour, KeepsRowsClearOfBars) {
  auto frameOf = [&](int64_t row) {
    return list->view()->convertRectFromView(table->rectForRowAtIndexPath(at(row)), table);
  };
  for (bool isContained : {false, true}) {
    Ref<UIViewController> screen = list;
    if (isContained) screen = make<QWContainerViewController>(arrayOf(list));
    auto navigation = make<UINavigationController>(screen);
    window->setRootViewController(navigation);
    clock.step(1);
    table = list->tableView();
    for (bool hidden : {true, false}) {
      navigation->setNavigationBarHiddenAnimated(hidden, true);
      clock.step(1);
      EXPECT_EQ(frameOf(0).origin.y, hidden ? 0 : 44);
    }
    navigation->setToolbarHiddenAnimated(false, true);
    clock.step(1);
    table->scrollToRowAtIndexPathAtScrollPositionAnimated(at(99), UITableViewScrollPositionBottom, false);
    EXPECT_LE(CGRectGetMaxY(frameOf(99)), 480 - 44);
    table->setContentOffset({0, -44});
  }
}

TEST_F(ListBehaviour, CanChangeItsOrientationWhileVisible) {
  show();
  for (int64_t orientation : {1, 0, 1}) {
    list->setOrientation(orientation);
    clock.step(1);
    EXPECT_EQ(list->tableViewContainer()->frame(), list->view()->bounds());
    for (auto& cell : table->visibleCells()) {
      auto content = as<UITableViewCell>(cell)->contentView();
      EXPECT_NEAR(content->convertPointToView({1, 0}, nullptr).x - content->convertPointToView({0, 0}, nullptr).x, 1,
                  0.01)
          << "the content must be upright, orientation " << orientation;
    }
  }
}

TEST_F(ListBehaviour, ShowsNoNumberOfRowsWhenHorizontal) {
  for (int64_t orientation : {0, 1, 0}) {
    list->setOrientation(orientation);
    show();
    EXPECT_EQ(table->numberOfRowsInSection(0), orientation ? 100 : 101);
  }
}

TEST_F(ListBehaviour, CountsItsPages) {
  window->setFrame(CGRectMake(0, 0, 320, 400));
  show();
  EXPECT_EQ(list->numberOfPages(), 20);
  const struct {
    CGFloat offset;
    int64_t page;
  } cases[] = {{-300, 0}, {1000, 2}, {1004, 3}, {7600, 19}};
  for (auto& [offset, page] : cases) {
    table->setContentOffset({0, offset});
    EXPECT_EQ(list->currentPage(), page) << offset;
  }
}

TEST_F(ListBehaviour, FetchesMoreAfterADragWithoutSpeed) {
  int requests = 0;
  auto source = make<QWFeedSource>();
  source->setFetchBlock([&](auto&, NSRange) { ++requests; });
  show();
  table->setContentOffset({0, 7200});
  clock.step(1);
  films->setFeedSource(source);
  finger.down({100, 400});
  finger.glide({100, 200}, 0.3);
  finger.move({100, 200});
  clock.step(0.5);
  EXPECT_EQ(requests, 0);
  finger.up();
  EXPECT_EQ(requests, 1);

  requests = 0;
  list->setAutoFetchCollections(false);
  source->reset();
  films->removeAllObjects();
  list->reload();
  EXPECT_EQ(requests, 1) << "an empty list always fetches";
  films->setFeedSource(nullptr);
}

TEST_F(ListBehaviour, SelectsTheRowInTheMiddle) {
  list->setSnapPolicy(1);
  std::string chosen;
  list->setStickySelectionEnabled(true);
  show();
  finger.drag({100, 400}, {100, 200});
  clock.step(3);
  auto path = list->selectedIndexPath();
  ASSERT_TRUE(path);
  auto middleFrame = table->rectForRowAtIndexPath(path);
  EXPECT_NEAR(CGRectGetMidY(middleFrame), table->contentOffset().y + height(*table) / 2, 0.5);
  EXPECT_GT(path->row(), 0);
  list->scrollToRowAtIndexPathAnimated(at(0), false);
  EXPECT_NEAR(table->contentOffset().y, 40 - height(*table) / 2, 0.5) << "the first row can reach the middle, too";

  finger.drag({100, 400}, {100, 200}, 0.05);
  clock.step(0.1);
  list->selectRowAtIndexPathAnimated(at(3), true);  // while the list is still moving
  clock.step(3);
  EXPECT_EQ(list->selectedIndexPath()->row(), 3);
  EXPECT_EQ(table->indexPathForSelectedRow()->row(), 3);
}

TEST_F(ListBehaviour, ReturnsToTheTopAfterARotation) {
  show();
  finger.drag({100, 150}, {100, 400}, 0.1);
  ASSERT_LT(table->contentOffset().y, -table->contentInset().top);
  auto device = UIApplication::sharedApplication();
  auto previousOrientation = device->statusBarOrientation();
  device->rotateToInterfaceOrientation(previousOrientation == UIInterfaceOrientationPortrait
                                           ? UIInterfaceOrientationLandscapeLeft
                                           : UIInterfaceOrientationPortrait);
  clock.step(1);
  EXPECT_EQ(table->contentOffset().y, -table->contentInset().top);
  device->rotateToInterfaceOrientation(previousOrientation);
  clock.step(1);
}

TEST_F(ListBehaviour, KeepsTheTopRow) {
  show();
  table->scrollToRowAtIndexPathAtScrollPositionAnimated(at(40), UITableViewScrollPositionTop, false);
  window->setHidden(true);
  while (films->count() > 10) films->removeObjectAtIndex(films->count() - 1);
  window->setHidden(false);
  clock.step(1);
  auto lastVisible = as<NSIndexPath>(table->indexPathsForVisibleRows()->lastObject());
  EXPECT_EQ(lastVisible->row(), 9) << "the last remaining row";
}

// If the rows have become lower, the former offset lies far below the row that was visible.
TEST_F(ListBehaviour, KeepsTheTopRowInAnotherSize) {
  show();
  for (int64_t i = 0; i < 100; ++i)
    as<QWTableViewCellController>(list->controllerAtIndexPath(at(i)))->setSizeBlock([this](auto&) {
      return CGSize{80, width(*table) > 400 ? 40.0 : 80.0};
    });
  table->scrollToRowAtIndexPathAtScrollPositionAnimated(at(40), UITableViewScrollPositionTop, false);
  clock.step(1);
  list->navigationController()->pushViewControllerAnimated(make<UIViewController>(), false);
  clock.step(1);
  window->setFrame(CGRectMake(0, 0, 480, 320));
  clock.step(1);
  list->navigationController()->popViewControllerAnimated(true);
  clock.step(1);
  EXPECT_TRUE(table->indexPathsForVisibleRows()->containsObject(at(40)));
}

TEST_F(ListBehaviour, KeepsItsOffsetWhileItIsCovered) {
  list->setSearchEnabled(true);
  show();
  auto navigation = list->navigationController();
  CGFloat height = 80;
  for (auto& text : films->allObjects()) {
    auto row = as<QWTableViewCellController>(list->controllerAtIndexPath(at(films->indexOfObject(text))));
    row->setSizeBlock([&](auto&) { return CGSize{320, height}; });
  }
  for (CGFloat rowHeight : {80, 1000}) {  // also with rows that are higher than the screen
    height = rowHeight;
    for (int visit = 0; visit < 3; ++visit) {
      navigation->pushViewControllerAnimated(make<UIViewController>(), false);
      clock.step(1);
      navigation->popViewControllerAnimated(false);
      clock.step(1);
      if (visit == 0) table->setContentOffset({0, 1250});
      EXPECT_EQ(table->contentOffset().y, 1250) << rowHeight;
    }
  }
}

TEST_F(ListBehaviour, AddsInsetsForKeyboardAndSheets) {
  auto sheet = make<QWSheetController>(make<QWViewController>());
  sheet->contentViewController()->setContentSizeForViewInPopover({320, 100});
  auto field = make<UITextField>(CGRectMake(0, 0, 100, 30));
  show();
  list->view()->addSubview(field);
  auto bottomInset = [&] { return clock.step(1), table->contentInset().bottom; };
  EXPECT_EQ(bottomInset(), 0);
  field->becomeFirstResponder();
  auto keyboard = bottomInset();
  EXPECT_GT(keyboard, 100);
  sheet->showFromRectInViewAnimated(window->bounds(), window, true);
  EXPECT_EQ(bottomInset(), 100) << "the sheet has dismissed the keyboard";
  field->becomeFirstResponder();
  EXPECT_EQ(bottomInset(), keyboard);
  field->resignFirstResponder();
  EXPECT_EQ(bottomInset(), 0);

  list->setResizeOnKeyboardNotification(false);
  field->becomeFirstResponder();
  EXPECT_EQ(bottomInset(), 0);
}

TEST_F(ListBehaviour, SearchesAfterAPause) {
  std::string searched;
  list->setSearchEnabled(true);
  list->setSearchBlock([&](auto& text) { searched += "[" + (text ? text->utf8() : "") + "]"; });
  show();
  EXPECT_EQ(table->contentInset().top, 44 + list->navigationControllerTransparencyInsets().top);
  list->searchBar()->becomeFirstResponder();
  type("sea");
  clock.step(0.4);
  EXPECT_EQ(searched, "");
  clock.step(0.2);
  EXPECT_EQ(searched, "[sea]");
  type("l");
  press(KeyInput::Key::Return);
  clock.step(1);
  EXPECT_EQ(searched, "[sea][seal]") << "the return key searches immediately, and only once";
  EXPECT_FALSE(list->searchBar()->textField()->isFirstResponder());
}

TEST_F(ListBehaviour, OffersSearchScopes) {
  std::string searchedScope;
  auto scope = [&](const char* name) {
    return QWCallback::callbackWithBlock([&, name](auto& from) {
      searchedScope = name + std::string(from == list ? "" : " from elsewhere");
      return Object();
    });
  };
  list->setSearchScopeDefinition(dictionaryOf({{"Films", scope("films")}, {"Channels", scope("channels")}}));
  list->setDefaultSearchScope("Channels");
  show();
  auto control = list->segmentedControl();
  ASSERT_TRUE(control);
  auto selected = uint64_t(control->selectedSegmentIndex());
  EXPECT_EQ(control->titleForSegmentAtIndex(selected)->utf8(), "Channels");
  control->setSelectedSegmentIndex(int64_t(1 - selected));
  control->sendActionsForControlEvents(UIControlEventValueChanged);
  EXPECT_EQ(searchedScope, "films");
  EXPECT_EQ(table->rectForRowAtIndexPath(at(0)).origin.y - table->contentOffset().y, CGRectGetMaxY(control->frame()))
      << "the first row is below the control";
}

TEST_F(ListBehaviour, StartsBelowTheSearchBarAndItsScopes) {
  auto emptyCallback = QWCallback::callbackWithBlock([](auto&) { return Object(); });
  list->setSearchScopeDefinition(dictionaryOf({{"Films", emptyCallback}, {"Channels", emptyCallback}}));
  list->setSearchEnabled(true);
  show();
  for (CGFloat width : {320, 768}) {
    window->setFrame({{}, {width, 480}});
    clock.step(1);
    auto top = table->convertPointToView(table->rectForRowAtIndexPath(at(0)).origin, nullptr).y;
    for (auto& part : list->searchBar()->subviews()) {
      auto frame = as<UIView>(part)->convertRectToView(as<UIView>(part)->bounds(), nullptr);
      EXPECT_LE(CGRectGetMaxY(frame), top) << width;
      EXPECT_LE(CGRectGetMaxX(frame), width);
    }
  }
}

TEST_F(ListBehaviour, CanBeEditedFromTheStart) {
  list->setEditableType(QWTableCollectionViewControllerEditingTypeLeft);
  list->setEditing(true);
  show();
  EXPECT_EQ(leftTitles(), "Done");
  EXPECT_TRUE(table->editing());
}

TEST_F(ListBehaviour, CanBeEditedAgainAfterASwipedRowIsRemoved) {
  list->setEditableType(QWTableCollectionViewControllerEditingTypeLeft);
  show();
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"removed", [&] { films->removeObjectAtIndex(1); }},
      {"replaced", [&] { films->setCollectionObjects(films->allObjects()->copied()); }},
      {"reloaded", [&] { list->reload(); }},
      {"scrolled away", [&] {
         table->setContentOffset({0, 2000});
       }}};
  for (auto& [name, change] : changes) {
    table->setContentOffset({0, -table->contentInset().top});
    clock.step(1);
    finger.drag({250, 44 + 120}, {100, 44 + 120});
    clock.step(1);
    EXPECT_FALSE(list->editButton()->enabled()) << name;
    change();
    clock.step(1);
    EXPECT_TRUE(list->editButton()->enabled()) << name;
  }
}

TEST_F(ListBehaviour, ReplacesItsButtonWhileItIsEdited) {
  auto ownButton = make<UIBarButtonItem>("Mine", UIBarButtonItemStyleBordered, nullptr, Selector());
  list->setLeftButton(ownButton);
  list->setEditableType(QWTableCollectionViewControllerEditingTypeLeft);
  show();
  EXPECT_EQ(leftTitles(), "Edit");
  tapButton("Edit");
  clock.step(1);
  EXPECT_TRUE(table->editing());
  EXPECT_EQ(leftTitles(), "Done");
  window->setHidden(true);
  window->setHidden(false);
  clock.step(1);
  EXPECT_EQ(leftTitles(), "Done");
  list->setEditableType(QWTableCollectionViewControllerEditingTypeNone);
  EXPECT_EQ(leftTitles(), "Mine");
}

TEST_F(ListBehaviour, KeepsItsEditButtonWhenTheBarChanges) {
  TreeFolder folder;
  auto sheet = "{'UIViewController':{'navigationController':{'navigationBar':{'titleView':{'fontSize':17}}}}}";
  QWStyleManager::defaultManager()->loadContentOfFile(folder.write("bar.style", sheet));
  auto button = [](const char* title) {
    return make<UIBarButtonItem>(title, UIBarButtonItemStyleBordered, nullptr, Selector());
  };
  auto item = list->navigationItem();
  item->setLeftBarButtonItems(arrayOf(button("Mine"), button("More")));
  list->setEditableType(QWTableCollectionViewControllerEditingTypeLeft);
  show();
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"the style sheet is applied again", [&] { list->reapplyStylesheet(); }},
      {"the list gets another left button", [&] { list->setLeftButton(button("Mine, too")); }},
      {"the back button is hidden when the device is rotated", [&] {
         item->setHidesBackButton(true);
         list->applyStyleForNavigation();
       }}};
  for (auto& [name, change] : changes)
    for (bool isEditing : {true, false}) {
      list->setEditing(isEditing);
      change();
      EXPECT_EQ(leftTitles(), isEditing ? "Done More" : "Edit More") << name;
    }
  item->setHidesBackButton(false);
  window->setHidden(true);
  list->setEditableType(QWTableCollectionViewControllerEditingTypeRight);
  window->setHidden(false);
  EXPECT_EQ(titles(QWBarSide::Left), "Mine, too More");
  EXPECT_EQ(titles(QWBarSide::Right), "Edit");
  QWStyleManager::defaultManager()->setTree(nullptr);
}

}  // namespace
