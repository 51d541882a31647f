// Compares tables with a row controller for each film, styled by a sheet, with Qt's list view.
#include "benchmarks/Comparison.h"
#include "benchmarks/platform/QtFilms.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Styles/QWStyleManager.h"
#include "framework/Classes/UI/Public/Table/QWTableCollectionViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "platform/CoreAnimation/ScreenPicture.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Graphics/Qt.h"
#include "platform/UIKit/Views/UIWindow.h"

namespace {

using namespace films;

constexpr char sheet[] = R"({
  "QWTableCollectionViewController" : { "UITableViewCell" : {
    "backgroundView" : { "backgroundGradientColors" : ["0xFFFFFF", "0xC0C0C0"] },
    "textLabel" : { "fontName" : "DejaVu Sans", "fontSize" : 14 },
    "detailTextLabel" : { "fontName" : "DejaVu Sans", "fontSize" : 14 } } } })";

struct ListScreen {
  ListScreen(Kind kind, int64_t count) {
    auto& device = DeviceProfile::current() = DeviceProfile::phone();
    device.width = phone.width();
    device.height = phone.height();
    device.scale = 1;
    auto file = NSTemporaryDirectory()->stringByAppendingPathComponent("rows.style");
    make<NSData>(std::string(sheet))->writeToFileAtomically(file);
    QWStyleManager::defaultManager()->loadContentOfFile(file);
    for (int64_t i = 0; i < count; ++i) texts->addObject(String(stories()[size_t(i) % stories().size()]));
    auto factory = make<QWCollectionCellControllerFactory>();
    factory->addItemForObjectOfClassWithControllerCreationBlock(NSString::theClass(), [=, this](auto& text, auto&) {
      auto row = make<QWTableViewCellController>();
      row->setCellStyle(kind == Kind::Plain ? QWTableViewCellStyleDefault : QWTableViewCellStyleSubtitle2);
      row->setText(as<NSString>(text));
      if (kind == Kind::Film) {
        row->setDetailText("In the cinema");
        row->setImage(image);
      }
      return row;
    });
    list->setupWithCollectionFactory(films, factory);
    list->objectController()->setAppendSpinnerAsFooterCell(false);
    films->setCollectionObjects(texts);
    window->setRootViewController(list);
    window->setHidden(false);
    picture.update();
  }
  ~ListScreen() {
    QWStyleManager::defaultManager()->setTree(nullptr);
    DeviceProfile::current() = DeviceProfile::tablet();
  }
  Ref<NSMutableArray> texts = make<NSMutableArray>();
  Ref<QWArrayCollection> films = make<QWArrayCollection>();
  Ref<UIImage> image = make<UIImage>(imageOf(films::picture()));
  Ref<QWTableCollectionViewController> list = make<QWTableCollectionViewController>();
  Ref<UIWindow> window = make<UIWindow>(CGRectMake(0, 0, phone.width(), phone.height()));
  ScreenPicture picture{window->layer(), 1};
};

void first(Run& run) {
  for (auto _ : run) {
    { ListScreen screen(Kind::Story, 10000); }
    NSRunLoop::mainRunLoop()->runFor(0);  // a closed list releases its rows only in the next pass of the run loop
  }
}
void scroll(Run& run) {
  ListScreen screen(Kind::Film, 1000);
  for (auto _ : run)
    for (int i = 0; i < frames; ++i) {
      screen.list->tableView()->setContentOffset({0, CGFloat(i * filmHeight)});
      screen.picture.update();
    }
}
void edit(Run& run) {
  ListScreen screen(Kind::Plain, 1000);
  screen.list->setRowInsertAnimation(UITableViewRowAnimationNone);
  screen.list->setRowRemoveAnimation(UITableViewRowAnimationNone);
  for (auto _ : run)
    for (int i = 0; i < edits; ++i) {
      i % 2 ? screen.films->removeObjectAtIndex(3) : screen.films->insertObjectAtIndex("another", 700);
      screen.window->layoutIfNeeded();
    }
}

const bool rows[] = {compare("rows-first", first, firstOfQt), compare("rows-scroll", scroll, scrollOfQt, frames),
                     compare("rows-edit", edit, editOfQt, edits)};

}  // namespace
