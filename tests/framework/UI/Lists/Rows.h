// A table on a phone's screen. A test can configure its rows before they are displayed.
#pragma once
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/Foundation/DeviceProfile.h"
#include "tests/Finger.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

using Row = QWTableViewCellController;

class Rows : public testing::Test {
 protected:
  Rows() {
    screen.window->setFrame({{}, {320, 480}});
    factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [this](auto& text, auto& path) {
      auto row = makeRow();
      if (prepare) prepare(row, path->row());
      if (!row->text()) row->setText(as<NSString>(text));
      return row;
    });
    list->setupWithCollectionFactory(texts, factory);
    list->objectController()->setAppendSpinnerAsFooterCell(false);
  }
  ~Rows() override {
    screen.window->setHidden(true);
    QWStyleManager::defaultManager()->setTree(nullptr);
    DeviceProfile::current() = DeviceProfile::tablet();
  }
  void show(int count) {
    for (int i = 0; i < count; ++i) texts->addObject(format("row %d", i));
    screen.window->setRootViewController(list);
    screen.clock.step(1);
  }
  void loadSheet(const std::string& text) {
    QWStyleManager::defaultManager()->loadContentOfFile(folder.write(format("rows%d.style", ++sheets), text));
  }
  static IndexPath at(int64_t row) { return NSIndexPath::indexPathForRowInSection(row, 0); }
  Ref<Row> row(int64_t row) const { return as<Row>(list->controllerAtIndexPath(at(row))); }
  Ref<QWUITableViewCell> cell(int64_t index) const { return row(index)->tableViewCell(); }
  CGFloat height(int64_t row) const { return list->tableView()->rectForRowAtIndexPath(at(row)).size.height; }

  Screen screen;
  TreeFolder folder;
  static inline int sheets = 0;
  Ref<QWArrayCollection> texts = make<QWArrayCollection>();
  Ref<QWCollectionCellControllerFactory> factory = make<QWCollectionCellControllerFactory>();
  Ref<QWTableCollectionViewController> list = make<QWTableCollectionViewController>();
  std::function<Ref<Row>()> makeRow = [] { return make<Row>(); };
  std::function<void(const Ref<Row>&, int64_t)> prepare;
};
