/*
 * Renders views, whole screens and view controllers into images and checks size, scale and single
 * pixels. The first two kinds are returned directly, while a controller's image arrives through a
 * completion block, at once or after the controller has said that it is ready.
 */
#include "framework/Classes/UI/Public/Controllers/QWViewController.h"
#include "framework/Classes/UI/Public/Controllers/Snapshots/QWSnapshotController.h"
#include "framework/Classes/UI/Public/Controllers/Snapshots/Snapshot.h"
#include "platform/Foundation/DeviceProfile.h"
#include "platform/Graphics/Qt.h"
#include "platform/UIKit/Scrolling/UIScrollView.h"
#include "tests/Finger.h"

namespace {

// Takes a position in points and multiplies it by the scale, so at scale 2 the point 10 is read at
// pixel 20. The result has the form #AARRGGBB, where "#00000000" is fully transparent.
std::string colorAt(const Ref<UIImage>& image, int x, int y) {
  auto pixels = pixelsOf(image->CGImage());
  return pixels.pixelColor(int(x * image->scale()), int(y * image->scale())).name(QColor::HexArgb).toStdString();
}
Ref<UIView> patch(CGRect frame, const Ref<UIColor>& color) {
  auto view = make<UIView>(frame);
  view->setBackgroundColor(color);
  return view;
}

class Snapshots : public testing::Test, protected Screen {};

TEST_F(Snapshots, ShowTheVisibleContentOfAView) {
  auto list = make<UIScrollView>(CGRectMake(20, 20, 100, 50));
  list->setContentSize({100, 1000});
  list->addSubview(patch(CGRectMake(0, 300, 50, 50), UIColor::redColor()));
  window->addSubview(list);
  // The patch covers 300 to 350 of the content, so this offset moves it to the top left of the
  // visible area. It is 50 wide, which leaves x = 80 empty.
  list->setContentOffset({0, 300});
  auto image = snapshot(*list);
  EXPECT_EQ(image->size(), (CGSize{100, 50}));
  EXPECT_EQ(image->scale(), UIScreen::mainScreen()->scale());
  EXPECT_EQ(colorAt(image, 10, 10), "#ffff0000");
  EXPECT_EQ(colorAt(image, 80, 10), "#00000000") << "nothing is drawn there";
}

TEST_F(Snapshots, ShowAllWindowsOfTheScreen) {
  window->addSubview(patch(CGRectMake(0, 0, 100, 100), UIColor::redColor()));
  auto front = make<UIWindow>(CGRectMake(50, 50, 100, 100));
  front->setBackgroundColor(UIColor::greenColor());
  front->setHidden(false);
  auto image = snapshot(*UIScreen::mainScreen());
  EXPECT_EQ(image->size(), UIScreen::mainScreen()->bounds().size);
  EXPECT_EQ(colorAt(image, 10, 10), "#ffff0000");
  // This point lies in the red patch and in the front window, which has to win.
  EXPECT_EQ(colorAt(image, 60, 60), "#ff00ff00");
}

TEST_F(Snapshots, WaitForScreensThatNeedTime) {
  for (bool isDelayed : {false, true}) {
    auto screen = make<QWViewController>();
    screen->view()->setBackgroundColor(UIColor::blueColor());
    // Without the delay the completion runs before the call returns; with it, the view stays
    // displayed and no image exists until readyForSnapshot is called.
    requiersDelayBeforeSnapshot.set(*screen, isDelayed);
    Ref<UIImage> image;
    QWSnapshotController::snapshotController()->snapshotViewControllerSizeCompletion(
        screen, {50, 60}, [&](auto& result) { image = result; });
    if (isDelayed) {
      EXPECT_FALSE(image);
      EXPECT_TRUE(screen->isViewDisplayed());
      readyForSnapshot(*screen);
      // The block is gone once it has been used.
      EXPECT_FALSE(readyForSnapshotBlock(*screen));
    }
    ASSERT_TRUE(image);
    EXPECT_EQ(image->size(), (CGSize{50, 60}));
    EXPECT_EQ(colorAt(image, 10, 10), "#ff0000ff");
    EXPECT_FALSE(screen->isViewDisplayed());
  }
}

}  // namespace
