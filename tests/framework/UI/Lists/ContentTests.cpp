#include "framework/Classes/Layout/QWBoxLayout.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionContentCellController.h"
#include "framework/Classes/UI/Public/Collection/QWCollectionViewCell.h"
#include "platform/UIKit/Lists/UICollectionView.h"
#include "tests/Finger.h"

namespace {

// A content controller that records its calls, each with the text that it shows.
class Note : public QWCollectionCellContentViewController {
  OBJECT(Note, QWCollectionCellContentViewController)
  void viewDidLoad() override { ++made; }
  void viewWillAppear(bool animated) override {
    super::viewWillAppear(animated);
    told += "(" + as<NSString>(value())->utf8();
  }
  void viewWillDisappear(bool animated) override {
    super::viewWillDisappear(animated);
    told += ")";
  }
  std::string told;
  static inline int made = 0;
};
IMPLEMENT(Note)

Ref<QWCollectionContentCellController> itemOf(const Ref<Note>& note, const char* text) {
  auto item = make<QWCollectionContentCellController>(note);
  item->setValue(text);
  return item;
}

TEST(CellContents, AppearWithEachCell) {
  auto list = make<QWCollectionViewController>();
  auto note = make<Note>();
  {
    auto item = itemOf(note, "a");
    item->setContainerController(list);
    EXPECT_EQ(containerViewController(*note), list) << "it finds the list's style and navigation";
    auto first = make<QWCollectionViewCell>(), second = make<QWCollectionViewCell>();
    auto show = [&](auto& cell) {
      item->setView(cell);
      item->setupView(cell);
    };
    show(first);
    EXPECT_EQ(note->view(), first->contentView());
    item->setView(nullptr);  // the cell is reused for another item
    EXPECT_FALSE(note->isViewLoaded());
    show(second);
    EXPECT_EQ(note->view(), second->contentView());
    item->viewDidAppear(second);
    EXPECT_EQ(note->told, "(a)(a");
  }
  EXPECT_EQ(note->told, "(a)(a)");
  EXPECT_EQ(containerViewController(*note), nullptr);
}

TEST(CellContents, AreMeasuredInOneCellForAll) {
  Note::made = 0;
  auto notes = {make<Note>(), make<Note>()};
  for (auto& note : notes) {
    auto item = itemOf(note, "text");
    EXPECT_EQ(item->preferredSizeConstraintToSize({320, 100}), (CGSize{320, 100}));
    EXPECT_FALSE(note->isViewLoaded() || note->isComputingSize());
  }
  EXPECT_EQ(Note::made, 1);

  auto item = itemOf(*notes.begin(), "text");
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

TEST(CollectionCells, FindTheirCollection) {
  auto cell = make<QWCollectionViewCell>();
  EXPECT_FALSE(cell->parentCollectionView());
  auto around = make<UIView>();
  around->addSubview(cell);
  auto collection = make<UICollectionView>();
  collection->addSubview(around);
  EXPECT_EQ(cell->parentCollectionView(), collection);
}

}  // namespace
