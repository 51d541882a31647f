#include <gtest/gtest.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QFocusEvent>
#include <QIcon>
#include <QKeyEvent>
#include <algorithm>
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
#include "tests/Environment.h"
#include "tests/Folder.h"
#include "tests/SteppedClock.h"

namespace {

std::string calls;

// An application delegate that records each step of the application's life and shows a window.
class Steps : public UIResponder, public UIApplicationDelegate {
  OBJECT(Steps, UIResponder)
  bool applicationDidFinishLaunchingWithOptions(Application, const Dictionary&) override {
    calls += "launched ";
    NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
        this, "receive:", UIApplicationDidEnterBackgroundNotification, nullptr);
    window = make<UIWindow>(UIScreen::mainScreen()->bounds());
    window->setBackgroundColor(UIColor::redColor());
    window->makeKeyAndVisible();
    afterEachPass = NSRunLoop::mainRunLoop()->callAfterEachPass([this] {
      if (std::exchange(isLaunching, false)) calls += "drawn ";
    });
    return true;
  }
  void applicationDidBecomeActive(Application) override { calls += "active "; }
  void applicationWillResignActive(Application) override { calls += "inactive "; }
  void applicationDidEnterBackground(Application) override { calls += "background "; }
  void applicationWillEnterForeground(Application) override { calls += "foreground "; }
  void applicationWillTerminate(Application) override { fprintf(stderr, "%send", calls.c_str()); }
  void receive(const Ref<NSNotification>& notice) { calls += "(" + notice->name()->utf8() + ") "; }
  OPERATION("receive:", receive)
  Ref<UIWindow> window;
  NSRunLoop::PassCallback afterEachPass;
  bool isLaunching = true;
};
IMPLEMENT(Steps)

// An application delegate whose window is destroyed as soon as the application has launched.
class Windowless : public UIResponder, public UIApplicationDelegate {
  OBJECT(Windowless, UIResponder)
  bool applicationDidFinishLaunchingWithOptions(Application, const Dictionary&) override {
    make<UIWindow>(UIScreen::mainScreen()->bounds())->makeKeyAndVisible();
    return true;
  }
};
IMPLEMENT(Windowless)

// Tests on a phone. The profile is set again for each test, because a desktop window changes the device's properties.
class Application : public testing::Test {
 protected:
  Application() { DeviceProfile::current() = DeviceProfile::phone(); }
  ~Application() override { DeviceProfile::current() = previousProfile_; }

 private:
  DeviceProfile previousProfile_ = DeviceProfile::current();
};

// Each of these tests runs in a separate process, which ends with the application.
class ApplicationDeathTest : public Application {
 protected:
  ApplicationDeathTest() { GTEST_FLAG_SET(death_test_style, "threadsafe"); }
  static void run(
      const char* delegate, std::function<void()> block = [] { UIApplication::sharedApplication()->terminate(); }) {
    NSRunLoop::mainRunLoop()->performBlock(std::move(block));
    UIApplicationMain(0, nullptr, nullptr, delegate);
  }
};

TEST_F(ApplicationDeathTest, ReportsItsStatesAndShowsItsWindows) {
  auto checkApplication = [] {
    auto application = UIApplication::sharedApplication();
    EXPECT_EQ(application->windows()->count(), 1u);
    EXPECT_TRUE(application->keyWindow()->isKeyWindow());
    EXPECT_TRUE(is<Steps>(application->nextResponder()));
    application->moveToState(UIApplicationStateBackground);
    QFocusEvent lateFocusLoss(QEvent::FocusOut);
    QCoreApplication::sendEvent(DesktopWindow::current(), &lateFocusLoss);
    application->moveToState(UIApplicationStateActive);
    NSRunLoop::mainRunLoop()->performBlock([application] {
      auto& pixels = DesktopWindow::current()->pixels();
      EXPECT_EQ(pixels.size(), QSize(375, 667));
      EXPECT_EQ(pixels.pixelColor(10, 10), Qt::red);
      EXPECT_EQ(DesktopWindow::current()->title(), "Films");
      EXPECT_FALSE(DesktopWindow::current()->icon().isNull());
      QKeyEvent rotationKey(QEvent::KeyPress, Qt::Key_R, Qt::ControlModifier);
      QCoreApplication::sendEvent(DesktopWindow::current(), &rotationKey);
      EXPECT_EQ(application->statusBarOrientation(), UIInterfaceOrientationLandscapeRight);
      for (int status : {HasFailure() ? 1 : 3, 4}) application->terminate(status);
    });
  };
  NSBundle::setMainBundle(NSBundle::bundleWithPath("resources"));
  EXPECT_EXIT(run("Steps", checkApplication), testing::ExitedWithCode(3),
              "launched active drawn inactive background \\(UIApplicationDidEnterBackgroundNotification\\) foreground "
              "active end");
  NSBundle::setMainBundle(nullptr);
}

TEST_F(ApplicationDeathTest, LogsWhyNothingIsVisible) {
  EXPECT_EXIT(run("Windowless"), testing::ExitedWithCode(0), "No window is visible");
  EXPECT_EXIT(run("NSObject"), testing::ExitedWithCode(0), "NSObject isn't an application delegate");
  EXPECT_EXIT(run("Steps"), testing::ExitedWithCode(0), "no root view");
}

TEST_F(ApplicationDeathTest, TerminatesProperlyOnASignal) {
  auto terminateTwice = [] {
    for (int i = 0; i < 2; ++i) raise(SIGTERM);
  };
  EXPECT_EXIT(run("Steps", terminateTwice), testing::ExitedWithCode(128 + SIGTERM), "end");
}

TEST_F(ApplicationDeathTest, CanEndWhilePicturesAreDecoded) {
  static void (*decode)() = [] {
    static auto& picture = *new Data(NSData::dataWithContentsOfFile("resources/pictures/film-remove.png"));
    UIImage::imageWithData(picture);
    DispatchQueue::globalQueue()->async(decode);
  };
  auto endWhileDecoding = [] {
    for (int i = 0; i < 3; ++i) decode();
    run("Steps");
  };
  EXPECT_EXIT(endWhileDecoding(), testing::ExitedWithCode(0), "");
}

TEST_F(ApplicationDeathTest, ReportsAMissingDisplay) {
  auto restartWithoutDisplay = [] {
    setenv("QT_QPA_PLATFORM", "xcb", true);
    setenv("DISPLAY", ":64999", true);
    execl("/proc/self/exe", "tests", "--gtest_list_tests", nullptr);
  };
  EXPECT_EXIT(restartWithoutDisplay(), testing::ExitedWithCode(1),
              "Could not connect to a display. DISPLAY is ':64999'");
}

// Starts an empty D-Bus session.
class BusSession {
 public:
  BusSession() {
    auto daemonOutput = popen("dbus-daemon --session --fork --print-address=1 --print-pid=1", "r");
    char address[256] = "";
    EXPECT_EQ(fscanf(daemonOutput, "%255s %d", address, &daemon_), 2);
    pclose(daemonOutput);
    setenv("DBUS_SESSION_BUS_ADDRESS", address, true);
  }
  ~BusSession() { kill(daemon_, SIGTERM); }

 private:
  pid_t daemon_ = 0;
};

// Simulates a desktop service that turns off the screen unless a program inhibits it. It responds when the test says
// so.
class FakeScreenSaver : public QDBusVirtualObject {
 public:
  FakeScreenSaver(const char* name) : bus_(QDBusConnection::connectToBus(QDBusConnection::SessionBus, name)) {
    EXPECT_TRUE(bus_.registerVirtualObject("/", this, QDBusConnection::SubPath) && bus_.registerService(name));
  }
  void respond() {
    for (auto& each : std::exchange(responses_, {})) bus_.send(each);
  }
  std::string lastRequest;
  std::set<uint> activeRequests;

 private:
  QString introspect(const QString&) const override { return {}; }
  bool handleMessage(const QDBusMessage& call, const QDBusConnection&) override {
    auto first = call.arguments()[0];
    if (call.signature() == "u") return activeRequests.erase(first.toUInt());
    lastRequest = (call.path() + " " + call.signature() + " " + first.toString()).toStdString();
    activeRequests.insert(++last_);
    responses_.push_back(call.createReply(last_));
    return true;
  }

  QDBusConnection bus_;
  std::vector<QDBusMessage> responses_;
  uint last_ = 0;
};

TEST_F(ApplicationDeathTest, KeepsTheScreenOnWhileTheIdleTimerIsDisabled) {
  auto watch = [] {
    BusSession busSession;
    SteppedClock clock;
    NSBundle::setMainBundle(NSBundle::bundleWithPath("resources"));
    DesktopWindow window;
    FakeScreenSaver screenSavers[] = {"org.freedesktop.ScreenSaver", "org.freedesktop.PowerManagement",
                                      "org.gnome.SessionManager"};
    auto setWatched = [](bool watched) { UIApplication::sharedApplication()->setIdleTimerDisabled(watched); };
    auto eachHas = [&](size_t activeRequests) {
      return clock.await([&] {
        return std::all_of(std::begin(screenSavers), std::end(screenSavers),
                           [&](auto& screenSaver) { return screenSaver.activeRequests.size() == activeRequests; });
      });
    };
    setWatched(true);
    EXPECT_TRUE(eachHas(1));
    EXPECT_EQ(screenSavers[0].lastRequest, "/org/freedesktop/ScreenSaver ss Films");
    EXPECT_EQ(screenSavers[1].lastRequest, "/org/freedesktop/PowerManagement/Inhibit ss Films");
    EXPECT_EQ(screenSavers[2].lastRequest, "/org/gnome/SessionManager susu Films");
    setWatched(false);
    clock.step();
    setWatched(true);
    EXPECT_TRUE(eachHas(2)) << "the first requests have no responses yet";
    for (auto& screenSaver : screenSavers) screenSaver.respond();
    EXPECT_TRUE(eachHas(1));
    setWatched(false);
    EXPECT_TRUE(eachHas(0));
  };
  EXPECT_EXIT((watch(), std::_Exit(HasFailure())), testing::ExitedWithCode(0), "");
}

TEST_F(Application, IsScaledToItsWindow) {
  DesktopWindow window;
  window.show();
  window.resize(250, 600);
  QCoreApplication::processEvents();
  EXPECT_EQ(window.pixels().size(), QSize(250, 445)) << "the rest stays black";
  CGPoint touched;
  auto previousHandler = std::exchange(DesktopInput::pointers, [&](auto& inputs) { touched = inputs[0].point; });
  QPointF middle(125, 300);
  QMouseEvent press(QEvent::MouseButtonPress, middle, middle, Qt::LeftButton, Qt::LeftButton, {});
  QCoreApplication::sendEvent(&window, &press);
  DesktopInput::pointers = previousHandler;
  EXPECT_NEAR(touched.x, 375 / 2.0, 1);
  EXPECT_NEAR(touched.y, 667 / 2.0, 1);
  for (QSize size : {QSize(250, 445), QSize(500, 889)}) {
    window.resize(size);
    for (auto orientation : {UIInterfaceOrientationLandscapeLeft, UIInterfaceOrientationPortrait}) {
      UIApplication::sharedApplication()->rotateToInterfaceOrientation(orientation);
      NSRunLoop::mainRunLoop()->runFor(0);
    }
    EXPECT_EQ(window.size(), size) << "rotations must keep the size that the user chose";
  }
  window.showMaximized();
  QCoreApplication::processEvents();
  auto maximizedSize = window.size();
  UIApplication::sharedApplication()->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  NSRunLoop::mainRunLoop()->runFor(0);
  EXPECT_EQ(window.size(), maximizedSize);
  window.showNormal();
  QCoreApplication::processEvents();
  EXPECT_EQ(window.size(), QSize(889, 500)) << "the restored window must have the current orientation";
}

// The pointer is hidden while a viewer watches without moving it.
TEST_F(Application, HidesThePointerOnceItRests) {
  EnvironmentVariable noDesktop("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere");
  SteppedClock clock;
  DesktopWindow window;
  auto application = UIApplication::sharedApplication();
  auto showsAfter = [&](double seconds) {
    clock.step(seconds);
    clock.step();
    return window.cursor().shape();
  };
  clock.step(10);
  application->setNetworkActivityIndicatorVisible(true);
  EXPECT_EQ(showsAfter(1), Qt::BusyCursor);
  EXPECT_EQ(showsAfter(5), Qt::ArrowCursor);
  application->setIdleTimerDisabled(true);
  EXPECT_EQ(showsAfter(0), Qt::BlankCursor);
  for (auto type : {QEvent::MouseMove, QEvent::MouseButtonPress}) {
    QMouseEvent used(type, {5, 5}, {5, 5}, Qt::RightButton, Qt::RightButton, {});
    QCoreApplication::sendEvent(&window, &used);
    EXPECT_EQ(showsAfter(2), Qt::ArrowCursor);
    EXPECT_EQ(showsAfter(2), Qt::BlankCursor);
  }
  application->setIdleTimerDisabled(false);
  EXPECT_EQ(showsAfter(0), Qt::ArrowCursor);
  application->setNetworkActivityIndicatorVisible(false);
}

TEST_F(Application, RestoresItsSizeAfterBeingMaximized) {
  DesktopWindow window;
  window.show();
  window.resize(250, 445);
  NSRunLoop::mainRunLoop()->runFor(0);
  window.resize(800, 790);  // the new size may arrive before the new state
  window.showMaximized();
  NSRunLoop::mainRunLoop()->runFor(0);
  UIApplication::sharedApplication()->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  NSRunLoop::mainRunLoop()->runFor(0);
  window.showNormal();
  NSRunLoop::mainRunLoop()->runFor(0);
  EXPECT_EQ(window.size(), QSize(445, 250));
}

TEST_F(ApplicationDeathTest, UsesTheResolutionOfItsScreen) {
  Folder folder;
  auto screens = folder.write("screens", R"({"screens": [
      {"name": "one", "width": 800, "height": 800},
      {"name": "two", "x": 800, "width": 1600, "height": 1600, "logicalDpi": 192}]})");
  EnvironmentVariable platform("QT_QPA_PLATFORM", "offscreen:configfile=" + screens->utf8());
  auto move = [] {
    DesktopWindow window;
    window.show();
    for (int screen : {0, 1, 0}) {
      window.setPosition(10 + screen * 800, 10);
      NSRunLoop::mainRunLoop()->runFor(0);
      EXPECT_EQ(window.pixels().width(), window.width() * (screen + 1));
    }
  };
  EXPECT_EXIT((move(), std::_Exit(HasFailure())), testing::ExitedWithCode(0), "");
}

TEST_F(Application, ExpiresUnfinishedBackgroundTasks) {
  auto application = UIApplication::sharedApplication();
  std::string calls;
  auto begin = [&](const char* name) {
    return application->beginBackgroundTaskWithExpirationHandler([&calls, name] { calls += name; });
  };
  auto done = begin("done "), late = begin("late ");
  EXPECT_NE(done, UIBackgroundTaskInvalid);
  application->endBackgroundTask(done);
  application->expireBackgroundTasks();
  application->endBackgroundTask(late);
  application->expireBackgroundTasks();
  EXPECT_EQ(calls, "late ");
}

TEST(Windows, NeedAScreenToBeVisible) {
  auto window = make<UIWindow>();
  window->setScreen(nullptr);
  window->setHidden(false);
  window->setWindowLevel(1);
  EXPECT_FALSE(window->layer()->superlayer());
}

TEST(Device, ReflectsItsProfile) {
  auto previousProfile = DeviceProfile::current();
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
  DeviceProfile::current() = previousProfile;
}

}  // namespace
