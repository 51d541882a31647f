#include "framework/Classes/UI/Public/Controllers/Dialogs/QWBlurModalViewController.h"
#include "platform/Graphics/Qt.h"
#include "platform/UIKit/Text/UITextField.h"
#include "platform/UIKit/Views/UIImageView.h"
#include "tests/Finger.h"

namespace {

class Blurs : public testing::Test, protected Screen {
 protected:
  Blurs() {
    window->setRootViewController(root);
    root->view()->setBackgroundColor(UIColor::redColor());
    content->view()->setBackgroundColor(nullptr);
    blur->setBlurRadius(0);  // which takes its time
    clock.step(1);
  }
  void present() {
    blur->presentFromViewControllerAnimatedCompletion(root, true, [this] { told += "came "; });
  }
  void dismiss() {
    blur->dismissViewControllerAnimatedCompletion(true, [this] { told += "left "; });
  }
  QColor middle() { return pixelsOf(blur->blurView()->image()->CGImage()).pixelColor(100, 100); }

  Ref<UIViewController> root = make<UIViewController>();
  Ref<QWViewController> content = make<QWViewController>();
  Ref<QWBlurModalViewController> blur = make<QWBlurModalViewController>(content);
  std::string told;
};

TEST_F(Blurs, ShowTheScreenDarkerBelowTheContent) {
  auto field = make<UITextField>(CGRectMake(0, 0, 100, 30));
  root->view()->addSubview(field);
  field->becomeFirstResponder();
  present();
  EXPECT_FALSE(field->isFirstResponder());
  EXPECT_EQ(middle(), QColor(Qt::red));
  clock.step(0.5);
  EXPECT_FALSE(blur->isPresented());
  clock.step(1);
  EXPECT_TRUE(blur->isPresented());
  EXPECT_EQ(content->view()->frame(), root->view()->bounds());
  EXPECT_EQ(content->state(), QWViewControllerStateDidAppear);
  EXPECT_NEAR(middle().red(), 128, 2);
  EXPECT_NEAR(blur->blurView()->frame().size.width, 0.9 * 320, 0.01);

  blur->setBlurTintColor(UIColor::colorWithRedGreenBlueAlpha(0, 0, 1, 0.5));
  EXPECT_NEAR(middle().blue(), 128, 2) << "changes show at once";
  dismiss();
  dismiss();
  clock.step(1);
  EXPECT_EQ(told, "came left left ");
  EXPECT_FALSE(blur->view()->superview());
  EXPECT_EQ(content->state(), QWViewControllerStateDidDisappear);
}

TEST_F(Blurs, LeaveAlsoWhileTheyCome) {
  for (double moment : {0.0, 0.1, 0.6}) {
    blur = make<QWBlurModalViewController>(content);
    blur->setBlurRadius(0);
    present();
    clock.step(moment);
    dismiss();
    clock.step(2);
    EXPECT_FALSE(blur->isPresented());
    EXPECT_FALSE(blur->view()->superview());
    EXPECT_EQ(std::exchange(told, ""), "left ");
    Weak<UIViewController> gone = blur;
    blur = nullptr;
    clock.step();
    EXPECT_FALSE(gone);
  }
}

}  // namespace
