/*
 * Checks the credits footer on a simulated screen: which version texts its label cycles through,
 * what a long press copies and how swipes turn its plate. The fixture makes a temporary folder the
 * main bundle before a test creates its footer, and puts the former bundle back afterwards. Tests
 * step the clock by hand to let layout and animations finish.
 */
#include "framework/Classes/UI/Public/Views/QWCreditsFooterView.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/UIKit/Device/UIPasteboard.h"
#include "tests/Finger.h"
#include "tests/Folder.h"

namespace {

class Credits : public testing::Test, protected Screen {
 protected:
  Credits() {
    // A build that differs from the version is shown as it is, "2.1 (45)". An equal one, 3.0 and
    // 3.0, is shown as "3.0 (dev)".
    auto info = [](const char* version, const char* build) {
      return std::string("<plist><dict><key>CFBundleShortVersionString</key><string>") + version +
             "</string><key>CFBundleVersion</key><string>" + build + "</string></dict></plist>";
    };
    bundle.write("Info.plist", info("2.1", "45"));
    bundle.write("Ferncast.plist", info("3.0", "3.0"));
    NSBundle::setMainBundle(NSBundle::bundleWithPath(bundle.path));
  }
  ~Credits() override { NSBundle::setMainBundle(previousBundle_); }
  Folder bundle;

 private:
  // Initialised before the constructor body replaces the main bundle, so it holds the one to
  // restore.
  Ref<NSBundle> previousBundle_ = NSBundle::mainBundle();
};

TEST_F(Credits, ShowEachVersionInTurn) {
  auto footer = make<QWCreditsFooterView>(CGRectMake(0, 0, 50, 50));
  window->addSubview(footer);
  clock.step();
  EXPECT_EQ(footer->frame().size.width, 320);
  auto lightText = footer->versionLabel()->textColor();
  footer->setStyle(QWCreditsViewStyleDark);
  EXPECT_FALSE(equal(footer->versionLabel()->textColor(), lightText));
  auto line = footer->versionLabelSwitchButton()->center();
  // Each text is checked before its tap. The fifth tap therefore leaves the label on the second
  // text, which the long press below copies.
  for (auto expected : {"Version 2.1 (45)", "Ferncast version: 3.0 (dev)", "ve:", "ad:", "Version 2.1 (45)"}) {
    EXPECT_EQ(footer->versionLabel()->text()->utf8(), expected);
    finger.tap(line);
  }
  finger.down(line);
  clock.step(1);
  finger.up();
  EXPECT_EQ(UIPasteboard::generalPasteboard()->string()->utf8(), "Ferncast version: 3.0 (dev)");
  EXPECT_EQ(footer->versionLabel()->text()->utf8(), "Ferncast version: 3.0 (dev)")
      << "a long press doesn't count as a tap";
}

TEST_F(Credits, FlipTheirPlate) {
  auto footer = QWCreditsFooterView::creditsViewWithStyle(QWCreditsViewStyleDark);
  window->addSubview(footer);
  footer->handleLeftSwipeGesture(nullptr);
  footer->handleLeftSwipeGesture(nullptr);
  clock.step(1);
  EXPECT_FALSE(footer->displayingFrontPlate()) << "the second swipe came during the animation";
  EXPECT_TRUE(footer->plateBackView()->superview() && !footer->plateView()->superview());
  footer->handleRightSwipeGesture(nullptr);
  clock.step(1);
  EXPECT_TRUE(footer->displayingFrontPlate() && footer->plateView()->superview());
}

}  // namespace
