#include <gtest/gtest.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QFocusEvent>
#include <QIcon>
#include <QInputMethodEvent>
#include <csignal>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/Files/NSBundle.h"
#include "platform/Foundation/Files/NSData.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Graphics/UIImage.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Desktop/DesktopWindow.h"
#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "tests/SteppedClock.h"

namespace {

std::string told;

// Writes down each step of the application's life, and puts a window on the screen.
class Steps : public UIResponder, public UIApplicationDelegate {
  OBJECT(Steps, UIResponder)
  bool applicationDidFinishLaunchingWithOptions(Application, const Dictionary&) override {
    told += "launched ";
    NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
        this, "hear:", UIApplicationDidEnterBackgroundNotification, nullptr);
    window = make<UIWindow>(UIScreen::mainScreen()->bounds());
    window->setBackgroundColor(UIColor::redColor());
    window->makeKeyAndVisible();
    turnEnds = NSRunLoop::mainRunLoop()->whenTurnsEnd([this] {
      if (std::exchange(isLaunching, false)) told += "drawn ";
    });
    return true;
  }
  void applicationDidBecomeActive(Application) override { told += "active "; }
  void applicationWillResignActive(Application) override { told += "inactive "; }
  void applicationDidEnterBackground(Application) override { told += "background "; }
  void applicationWillEnterForeground(Application) override { told += "foreground "; }
  void applicationWillTerminate(Application) override { fprintf(stderr, "%send", told.c_str()); }
  void hear(const Ref<NSNotification>& notice) { told += "(" + notice->name()->utf8() + ") "; }
  OPERATION("hear:", hear)
  Ref<UIWindow> window;
  NSRunLoop::TurnEnd turnEnds;
  bool isLaunching = true;
};
IMPLEMENT(Steps)

// Its window goes as soon as it has launched.
class Windowless : public UIResponder, public UIApplicationDelegate {
  OBJECT(Windowless, UIResponder)
  bool applicationDidFinishLaunchingWithOptions(Application, const Dictionary&) override {
    make<UIWindow>(UIScreen::mainScreen()->bounds())->makeKeyAndVisible();
    return true;
  }
};
IMPLEMENT(Windowless)

// On a phone; a window of the desktop changes what the device says of itself.
class Application : public testing::Test {
 protected:
  Application() { DeviceProfile::current() = DeviceProfile::phone(); }
  ~Application() override { DeviceProfile::current() = former_; }

 private:
  DeviceProfile former_ = DeviceProfile::current();
};

// Each runs in a process of its own, which ends with the application.
class ApplicationDeathTest : public Application {
 protected:
  ApplicationDeathTest() { GTEST_FLAG_SET(death_test_style, "threadsafe"); }
  static void run(
      const char* delegate, std::function<void()> once = [] { UIApplication::sharedApplication()->terminate(); }) {
    NSRunLoop::mainRunLoop()->performBlock(std::move(once));
    UIApplicationMain(0, nullptr, nullptr, delegate);
  }
};

TEST_F(ApplicationDeathTest, TellsWhatHappensToItAndShowsItsWindows) {
  auto look = [] {
    auto application = UIApplication::sharedApplication();
    EXPECT_EQ(application->windows()->count(), 1u);
    EXPECT_TRUE(application->keyWindow()->isKeyWindow());
    EXPECT_TRUE(is<Steps>(application->nextResponder()));
    application->moveToState(UIApplicationStateBackground);
    QFocusEvent late(QEvent::FocusOut);
    QCoreApplication::sendEvent(DesktopWindow::current(), &late);
    application->moveToState(UIApplicationStateActive);
    NSRunLoop::mainRunLoop()->performBlock([application] {
      auto& pixels = DesktopWindow::current()->pixels();
      EXPECT_EQ(pixels.size(), QSize(375, 667));
      EXPECT_EQ(pixels.pixelColor(10, 10), Qt::red);
      EXPECT_EQ(DesktopWindow::current()->title(), "Films");
      EXPECT_FALSE(DesktopWindow::current()->icon().isNull());
      QInputMethodEvent composed;
      composed.setCommitString("ê");
      DesktopInput::key = [](auto& key) { told += key.text + " "; };
      QCoreApplication::sendEvent(DesktopWindow::current(), &composed);
      QKeyEvent turn(QEvent::KeyPress, Qt::Key_R, Qt::ControlModifier);
      QCoreApplication::sendEvent(DesktopWindow::current(), &turn);
      EXPECT_EQ(application->statusBarOrientation(), UIInterfaceOrientationLandscapeRight);
      for (int status : {HasFailure() ? 1 : 3, 4}) application->terminate(status);
    });
  };
  NSBundle::setMainBundle(NSBundle::bundleWithPath("resources"));
  EXPECT_EXIT(run("Steps", look), testing::ExitedWithCode(3),
              "launched active drawn inactive background \\(UIApplicationDidEnterBackgroundNotification\\) foreground "
              "active ê end");
  NSBundle::setMainBundle(nullptr);
}

TEST_F(ApplicationDeathTest, SaysWhyNothingShows) {
  EXPECT_EXIT(run("Windowless"), testing::ExitedWithCode(0), "No window shows");
  EXPECT_EXIT(run("NSObject"), testing::ExitedWithCode(0), "NSObject is no delegate");
  EXPECT_EXIT(run("Steps"), testing::ExitedWithCode(0), "no root view");
}

TEST_F(ApplicationDeathTest, SavesWhenItIsEndedFromOutside) {
  auto tellTwice = [] {
    for (int i = 0; i < 2; ++i) raise(SIGTERM);
  };
  EXPECT_EXIT(run("Steps", tellTwice), testing::ExitedWithCode(128 + SIGTERM), "end");
}

TEST_F(ApplicationDeathTest, EndsWhilePicturesAreDecoded) {
  static void (*decode)() = [] {
    static auto& picture = *new Data(NSData::dataWithContentsOfFile("resources/pictures/film-remove.png"));
    UIImage::imageWithData(picture);
    DispatchQueue::globalQueue()->async(decode);
  };
  auto leave = [] {
    for (int i = 0; i < 3; ++i) decode();
    run("Steps");
  };
  EXPECT_EXIT(leave(), testing::ExitedWithCode(0), "");
}

TEST_F(ApplicationDeathTest, SaysThatNoDisplayAnswers) {
  auto beginAgain = [] {
    setenv("QT_QPA_PLATFORM", "xcb", true);
    setenv("DISPLAY", ":64999", true);
    execl("/proc/self/exe", "tests", "--gtest_list_tests", nullptr);
  };
  EXPECT_EXIT(beginAgain(), testing::ExitedWithCode(1), "No display answers. DISPLAY is ':64999'");
}

TEST_F(Application, IsDrawnAsLargeAsItsWindow) {
  DesktopWindow window;
  window.show();
  window.resize(250, 600);
  QCoreApplication::processEvents();
  EXPECT_EQ(window.pixels().size(), QSize(250, 445)) << "the rest stays black";
  CGPoint touched;
  auto listening = std::exchange(DesktopInput::pointer, [&](auto& input) { touched = input.point; });
  QPointF middle(125, 300);
  QMouseEvent press(QEvent::MouseButtonPress, middle, middle, Qt::LeftButton, Qt::LeftButton, {});
  QCoreApplication::sendEvent(&window, &press);
  DesktopInput::pointer = listening;
  EXPECT_NEAR(touched.x, 375 / 2.0, 1);
  EXPECT_NEAR(touched.y, 667 / 2.0, 1);
  for (QSize size : {QSize(250, 445), QSize(500, 889)}) {
    window.resize(size);
    for (auto way : {UIInterfaceOrientationLandscapeLeft, UIInterfaceOrientationPortrait}) {
      UIApplication::sharedApplication()->turnToInterfaceOrientation(way);
      NSRunLoop::mainRunLoop()->runFor(0);
    }
    EXPECT_EQ(window.size(), size) << "turned, it is as large as its user made it";
  }
  window.showMaximized();
  QCoreApplication::processEvents();
  auto whole = window.size();
  UIApplication::sharedApplication()->turnToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  NSRunLoop::mainRunLoop()->runFor(0);
  EXPECT_EQ(window.size(), whole);
  window.showNormal();
  QCoreApplication::processEvents();
  EXPECT_EQ(window.size(), QSize(889, 500)) << "as it lies now";
}

TEST_F(Application, LetsWorkGoOnInTheBackgroundForAWhile) {
  auto application = UIApplication::sharedApplication();
  std::string told;
  auto begin = [&](const char* name) {
    return application->beginBackgroundTaskWithExpirationHandler([&told, name] { told += name; });
  };
  auto done = begin("done "), late = begin("late ");
  EXPECT_NE(done, UIBackgroundTaskInvalid);
  application->endBackgroundTask(done);
  application->expireBackgroundTasks();
  application->endBackgroundTask(late);
  application->expireBackgroundTasks();
  EXPECT_EQ(told, "late ");
}

TEST(Windows, ShowNowhereWithoutAScreen) {
  auto window = make<UIWindow>();
  window->setScreen(nullptr);
  window->setHidden(false);
  window->setWindowLevel(1);
  EXPECT_FALSE(window->layer()->superlayer());
}

TEST(Device, AnswersWhatItsProfileSays) {
  auto former = DeviceProfile::current();
  auto device = UIDevice::currentDevice();
  auto screen = UIScreen::mainScreen();
  EXPECT_EQ(device->userInterfaceIdiom(), UIUserInterfaceIdiomPad);
  EXPECT_TRUE(equal(device->systemVersion(), "8.1"));
  EXPECT_EQ(screen->bounds().size.width, 1024);
  DeviceProfile::current() = DeviceProfile::phone();
  EXPECT_EQ(device->userInterfaceIdiom(), UIUserInterfaceIdiomPhone);
  EXPECT_EQ(screen->bounds().size, (CGSize{375, 667}));
  DeviceProfile::current().orientation = 4;
  EXPECT_EQ(screen->bounds().size, (CGSize{667, 375}));
  EXPECT_EQ(screen->nativeBounds().size, (CGSize{750, 1334}));
  DeviceProfile::current() = former;
}

}  // namespace
