#include "framework/Classes/Layout/QWBoxLayout.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionContentCellController.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewCell.h"
#include "platform/UIKit/Lists/UICollectionView.h"
#include "tests/Finger.h"

namespace {

// A content controller that records its calls, each with the text that it shows.
class RecordingContent : public QWCollectionCellContentViewController {
  OBJECT(RecordingContent, QWCollectionCellContentViewController)
  void viewDidLoad() override { ++loadedViews; }
  void viewWillAppear(bool animated) override {
    super::viewWillAppear(animated);
    events += "(" + as<NSString>(value())->utf8();
  }
  void viewWillDisappear(bool animated) override {
    super::viewWillDisappear(animated);
    events += ")";
  }
  std::string events;
  static inline int loadedViews = 0;
};
IMPLEMENT(RecordingContent)

Ref<QWCollectionContentCellController> itemOf(const Ref<RecordingContent>& content, const char* text) {
  auto item = make<QWCollectionContentCellController>(content);
  item->setValue(text);
  return item;
}

TEST(CellContents, AppearWithEachCell) {
  auto list = make<QWCollectionViewController>();
  auto content = make<RecordingContent>();
  {
    auto item = itemOf(content, "a");
    item->setContainerController(list);
    EXPECT_EQ(containerViewController(*content), list) << "the content uses the style and navigation of the list";
    auto first = make<QWCollectionViewCell>(), second = make<QWCollectionViewCell>();
    auto show = [&](auto& cell) {
      item->setView(cell);
      item->setupView(cell);
    };
    show(first);
    EXPECT_EQ(content->view(), first->contentView());
    item->setView(nullptr);  // the cell is reused for another item
    EXPECT_FALSE(content->isViewLoaded());
    show(second);
    EXPECT_EQ(content->view(), second->contentView());
    item->viewDidAppear(second);
    EXPECT_EQ(content->events, "(a)(a");
  }
  EXPECT_EQ(content->events, "(a)(a)");
  EXPECT_EQ(containerViewController(*content), nullptr);
}

TEST(CellContents, AreMeasuredInOneSharedCell) {
  RecordingContent::loadedViews = 0;
  auto contents = {make<RecordingContent>(), make<RecordingContent>()};
  for (auto& content : contents) {
    auto item = itemOf(content, "text");
    EXPECT_EQ(item->preferredSizeConstraintToSize({320, 100}), (CGSize{320, 100}));
    EXPECT_FALSE(content->isViewLoaded() || content->isComputingSize());
  }
  EXPECT_EQ(RecordingContent::loadedViews, 1);

  auto item = itemOf(*contents.begin(), "text");
  auto cell = make<QWCollectionViewCell>(CGRectMake(0, 0, 300, 80));
  item->setView(cell);
  EXPECT_EQ(item->preferredSizeConstraintToSize({320, 1000}), (CGSize{300, 80}));
  EXPECT_EQ(item->preferredSizeConstraintToSize({200, 50}), (CGSize{200, 50}));
  auto line = make<UIView>();
  layoutBox(line).setFixedSize({120, 30});
  layoutBox(cell->contentView()).addLayoutBox(line);
  EXPECT_EQ(item->preferredSizeConstraintToSize({320, 1000}), (CGSize{120, 30}));
  EXPECT_EQ(cell->preferredSizeConstraintToSize({320, 1000}), (CGSize{120, 30}));
}

TEST(CollectionCells, FindTheirCollectionView) {
  auto cell = make<QWCollectionViewCell>();
  EXPECT_FALSE(cell->parentCollectionView());
  auto container = make<UIView>();
  container->addSubview(cell);
  auto collection = make<UICollectionView>();
  collection->addSubview(container);
  EXPECT_EQ(cell->parentCollectionView(), collection);
}

}  // namespace
