#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/UI/Public/Controllers/QWSlideShowViewController.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/QWTableViewCellController.h"
#include "framework/Classes/UI/Public/Views/QWImageView.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/UIKit/Bars/UIToolbar.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "tests/Finger.h"
#include "tests/Log.h"

namespace {

class SlideShows : public testing::Test, protected Screen {
 protected:
  ~SlideShows() override { window->setHidden(true); }
  void show(const Ref<QWSlideShowViewController>& slides) {
    show_ = slides;
    navigation = make<UINavigationController>(make<UIViewController>());
    window->setRootViewController(navigation);
    clock.step(1);
    navigation->pushViewControllerAnimated(slides, true);
    clock.step(1);
  }
  std::string title() { return show_->title()->utf8(); }
  CGFloat barAlpha() { return navigation->navigationBar()->alpha() + navigation->toolbar()->alpha(); }
  void turnPage(bool forward) {
    forward ? show_->nextImage(nullptr) : show_->previousImage(nullptr);
    clock.step(1);
  }
  static Array stills(int count) {
    auto paths = make<NSMutableArray>();
    for (int i = 0; i < count; ++i) paths->addObject(format("/stills/%d.png", i));
    return paths;
  }
  Log log;  // suppresses the messages about the images, which don't exist
  Ref<QWSlideShowViewController> show_;
  Ref<UINavigationController> navigation;
};

TEST_F(SlideShows, AreNavigatedByButtonsAndGestures) {
  show(slideShowControllerWithImagePaths(stills(5), 2));
  EXPECT_EQ(title(), "3 of 5");
  auto cells = show_->tableView()->visibleCells();
  ASSERT_EQ(cells->count(), 1u);
  auto cell = as<UITableViewCell>(cells[0]);
  auto onScreen = cell->convertRectToView(cell->bounds(), nullptr);
  EXPECT_NEAR(onScreen.size.width, 320, 1e-6);
  EXPECT_NEAR(onScreen.origin.x, 0, 1e-6);
  turnPage(true);
  turnPage(true);
  EXPECT_EQ(title(), "5 of 5");
  turnPage(true);
  EXPECT_EQ(title(), "5 of 5");
  finger.drag({100, 240}, {250, 240});
  clock.step(1);
  EXPECT_EQ(title(), "4 of 5");
  show_->setOverrideTitleToDisplayCurrentPage(false);
  show_->setTitle("Stills");
  turnPage(false);
  EXPECT_EQ(title(), "Stills");
}

TEST_F(SlideShows, HideTheirBarsUntilATap) {
  show(slideShowControllerWithImagePaths(stills(3)));
  EXPECT_EQ(barAlpha(), 2);
  clock.step(5);
  EXPECT_EQ(barAlpha(), 0);
  finger.tap({160, 240});
  clock.step(1);
  EXPECT_EQ(barAlpha(), 2);
  clock.step(5);
  EXPECT_EQ(barAlpha(), 0) << "the bars are hidden again after a pause";
  finger.tap({160, 240});
  clock.step(1);
  finger.tap({160, 240});
  clock.step(1);
  EXPECT_EQ(barAlpha(), 0);
  navigation->popViewControllerAnimated(true);
  clock.step(1);
  EXPECT_EQ(barAlpha(), 2);
  EXPECT_TRUE(navigation->toolbarHidden());
  clock.step(10);
  EXPECT_EQ(barAlpha(), 2);

  show(slideShowControllerWithImagePaths(stills(3)));
  show_->setShouldHideControls(false);
  clock.step(6);
  finger.tap({160, 240});
  clock.step(1);
  EXPECT_EQ(barAlpha(), 2);
}

TEST_F(SlideShows, HaveButtonsForMoreThanOnePicture) {
  auto collection = make<QWArrayCollection>(arrayOf(NSURL::fileURLWithPath("/stills/0.png")));
  show(make<QWSlideShowViewController>(collection));
  EXPECT_TRUE(navigation->toolbarHidden());
  collection->addObject(NSURL::fileURLWithPath("/stills/1.png"));
  clock.step(1);
  EXPECT_FALSE(navigation->toolbarHidden());
  EXPECT_EQ(title(), "1 of 2");
  collection->removeAllObjects();
  clock.step(1);
  EXPECT_TRUE(navigation->toolbarHidden());
  EXPECT_EQ(title(), "0 of 0");
}

TEST_F(SlideShows, AcceptAddressesAndFiles) {
  auto paths = arrayOf("http://films.test/a.png", "", "http://films test/", "/Été à la mer/b c.png");
  auto pictures = QWSlideShowPictures::withPaths(paths, 3);
  ASSERT_EQ(pictures.urls->count(), 2u);
  EXPECT_EQ(pictures.start, 1);
  EXPECT_EQ(as<NSURL>(pictures.urls[1])->path()->utf8(), "/Été à la mer/b c.png");
}

}  // namespace
