#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/UI/Public/Controllers/Dialogs/QWBlurModalDebugViewController.h"
#include "platform/Graphics/Qt.h"
#include "platform/UIKit/Controls/UISlider.h"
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
    blur->setBlurRadius(0);  // the change is animated
    blur->setAnimationDuration(0.1);
    clock.step(1);
  }
  void present() {
    blur->presentFromViewControllerAnimatedCompletion(root, true, [this] { events += "came "; });
  }
  void dismiss() {
    blur->dismissViewControllerAnimatedCompletion(true, [this] { events += "left "; });
  }
  QColor centerColor() { return pixelsOf(blur->blurView()->image()->CGImage()).pixelColor(100, 100); }

  Ref<UIViewController> root = make<UIViewController>();
  Ref<QWViewController> content = make<QWViewController>();
  Ref<QWBlurModalViewController> blur = make<QWBlurModalViewController>(content);
  std::string events;
};

TEST_F(Blurs, ShowTheDarkenedScreenBehindTheContent) {
  auto field = make<UITextField>(CGRectMake(0, 0, 100, 30));
  root->view()->addSubview(field);
  field->becomeFirstResponder();
  present();
  EXPECT_FALSE(field->isFirstResponder());
  EXPECT_EQ(centerColor(), QColor(Qt::red));
  clock.step(0.2);
  EXPECT_FALSE(blur->isPresented());
  clock.step(1);
  EXPECT_TRUE(blur->isPresented());
  EXPECT_EQ(content->view()->frame(), root->view()->bounds());
  EXPECT_EQ(content->state(), QWViewControllerStateDidAppear);
  EXPECT_NEAR(centerColor().red(), 128, 2);
  EXPECT_NEAR(blur->blurView()->frame().size.width, 0.9 * 320, 0.01);

  blur->setBlurTintColor(UIColor::colorWithRedGreenBlueAlpha(0, 0, 1, 0.5));
  EXPECT_NEAR(centerColor().blue(), 128, 2) << "changes are visible immediately";
  dismiss();
  dismiss();
  clock.step(1);
  EXPECT_EQ(events, "came left left ");
  EXPECT_FALSE(blur->view()->superview());
  EXPECT_EQ(content->state(), QWViewControllerStateDidDisappear);
}

TEST_F(Blurs, UpdateTheBackgroundAfterARotation) {
  present();
  clock.step(1);
  root->view()->setBackgroundColor(UIColor::blueColor());
  window->setFrame(CGRectMake(0, 0, 480, 320));
  clock.step();
  EXPECT_EQ(blur->blurView()->image()->size(), CGSizeMake(480, 320));
  EXPECT_NEAR(centerColor().blue(), 128, 2);
  EXPECT_NEAR(blur->blurView()->frame().origin.x, 24, 0.01);
  EXPECT_NEAR(blur->blurView()->frame().origin.y, 16, 0.01);
  dismiss();
  clock.step(1);
}

TEST_F(Blurs, CanBeDismissedWhileTheyAppear) {
  constexpr double whenContentAppears = -1;
  for (double delay : {whenContentAppears, 0.0, 0.05, 0.2}) {
    blur = make<QWBlurModalViewController>(content);
    blur->setBlurRadius(0);
    blur->setAnimationDuration(0.1);
    if (delay == whenContentAppears) content->setViewWillAppearBlock([this](auto&, bool) { dismiss(); });
    present();
    content->setViewWillAppearBlock(nullptr);
    clock.step(std::max(0.0, delay));
    if (delay != whenContentAppears) dismiss();
    clock.step(2);
    EXPECT_FALSE(blur->isPresented());
    EXPECT_FALSE(blur->view()->superview());
    EXPECT_EQ(std::exchange(events, ""), "left ");
    Weak<UIViewController> released = blur;
    blur = nullptr;
    clock.step();
    EXPECT_FALSE(released);
  }
}

TEST_F(Blurs, AreReleasedWithoutAnAnimation) {
  blur->setAnimationDuration(0);
  present();
  clock.step(0.1);
  EXPECT_TRUE(blur->isPresented());
  EXPECT_NEAR(centerColor().red(), 128, 2);
  dismiss();
  clock.step(0.1);
  EXPECT_EQ(events, "came left ");
  Weak<UIViewController> released = blur;
  blur = nullptr;
  clock.step();
  EXPECT_FALSE(released);
}

TEST_F(Blurs, CanBeAdjustedWhileTheyAreVisible) {
  auto attributes = CRBlurAttributes::sharedInstance();
  auto panel = make<QWBlurModalDebugViewController>(blur);
  blur->setBackgroundScale(0.7);
  window->addSubview(panel->view());
  clock.step(1);
  auto text = [&](const char* name) { return as<UILabel>(viewWithName(panel->view(), name))->text()->utf8(); };
  EXPECT_EQ(text("scaleLabel"), "0.90");
  EXPECT_EQ(blur->backgroundScale(), 0.7) << "the panel sets nothing before a slider is moved";

  auto slider = as<UISlider>(viewWithName(panel->view(), "alphaSlider"));
  slider->setValue(0.25);
  slider->sendActionsForControlEvents(UIControlEventValueChanged);
  EXPECT_EQ(CGColorGetAlpha(blur->blurTintColor()->CGColor()), 0.25);
  EXPECT_EQ(text("alphaLabel"), "0.25");

  panel->view()->removeFromSuperview();
  clock.step(1);
  attributes->setScale(0.5);
  EXPECT_EQ(blur->backgroundScale(), 0.7);
  setSharedInstance(CRBlurAttributes::theClass(), nullptr);
}

}  // namespace
