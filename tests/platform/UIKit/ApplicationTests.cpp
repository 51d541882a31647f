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

std::string told;

// An application delegate that records each step of the application's life and shows a window.
class Steps : public UIResponder, public UIApplicationDelegate {
  OBJECT(Steps, UIResponder)
  bool applicationDidFinishLaunchingWithOptions(Application, const Dictionary&) override {
    told += "launched ";
    NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
        this, "hear:", UIApplicationDidEnterBackgroundNotification, nullptr);
    window = make<UIWindow>(UIScreen::mainScreen()->bounds());
    window->setBackgroundColor(UIColor::redColor());
    window->makeKeyAndVisible();
    turnEnds = NSRunLoop::mainRunLoop()->callAfterEachPass([this] {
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
  NSRunLoop::PassCallback turnEnds;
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
  ~Application() override { DeviceProfile::current() = former_; }

 private:
  DeviceProfile former_ = DeviceProfile::current();
};

// Each of these tests runs in a separate process, which ends with the application.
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
      QKeyEvent turn(QEvent::KeyPress, Qt::Key_R, Qt::ControlModifier);
      QCoreApplication::sendEvent(DesktopWindow::current(), &turn);
      EXPECT_EQ(application->statusBarOrientation(), UIInterfaceOrientationLandscapeRight);
      for (int status : {HasFailure() ? 1 : 3, 4}) application->terminate(status);
    });
  };
  NSBundle::setMainBundle(NSBundle::bundleWithPath("resources"));
  EXPECT_EXIT(run("Steps", look), testing::ExitedWithCode(3),
              "launched active drawn inactive background \\(UIApplicationDidEnterBackgroundNotification\\) foreground "
              "active end");
  NSBundle::setMainBundle(nullptr);
}

TEST_F(ApplicationDeathTest, SaysWhyNothingShows) {
  EXPECT_EXIT(run("Windowless"), testing::ExitedWithCode(0), "No window is visible");
  EXPECT_EXIT(run("NSObject"), testing::ExitedWithCode(0), "NSObject isn't an application delegate");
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
  EXPECT_EXIT(beginAgain(), testing::ExitedWithCode(1), "Could not connect to a display. DISPLAY is ':64999'");
}

// Starts an empty D-Bus session.
class Session {
 public:
  Session() {
    auto begins = popen("dbus-daemon --session --fork --print-address=1 --print-pid=1", "r");
    char address[256] = "";
    EXPECT_EQ(fscanf(begins, "%255s %d", address, &daemon_), 2);
    pclose(begins);
    setenv("DBUS_SESSION_BUS_ADDRESS", address, true);
  }
  ~Session() { kill(daemon_, SIGTERM); }

 private:
  pid_t daemon_ = 0;
};

// Simulates a desktop service that turns off the screen unless a program inhibits it. It responds when the test says
// so.
class Janitor : public QDBusVirtualObject {
 public:
  Janitor(const char* name) : bus_(QDBusConnection::connectToBus(QDBusConnection::SessionBus, name)) {
    EXPECT_TRUE(bus_.registerVirtualObject("/", this, QDBusConnection::SubPath) && bus_.registerService(name));
  }
  void answer() {
    for (auto& each : std::exchange(answers_, {})) bus_.send(each);
  }
  std::string asked;        // the last request
  std::set<uint> requests;  // the requests that are in force

 private:
  QString introspect(const QString&) const override { return {}; }
  bool handleMessage(const QDBusMessage& call, const QDBusConnection&) override {
    auto first = call.arguments()[0];
    if (call.signature() == "u") return requests.erase(first.toUInt());
    asked = (call.path() + " " + call.signature() + " " + first.toString()).toStdString();
    requests.insert(++last_);
    answers_.push_back(call.createReply(last_));
    return true;
  }

  QDBusConnection bus_;
  std::vector<QDBusMessage> answers_;
  uint last_ = 0;
};

TEST_F(ApplicationDeathTest, KeepsTheScreenOnWhileSomebodyWatches) {
  auto watch = [] {
    Session session;
    SteppedClock clock;
    NSBundle::setMainBundle(NSBundle::bundleWithPath("resources"));
    DesktopWindow window;
    Janitor janitors[] = {"org.freedesktop.ScreenSaver", "org.freedesktop.PowerManagement", "org.gnome.SessionManager"};
    auto setWatched = [](bool watched) { UIApplication::sharedApplication()->setIdleTimerDisabled(watched); };
    auto eachHas = [&](size_t requests) {
      return clock.await([&] {
        return std::all_of(std::begin(janitors), std::end(janitors),
                           [&](auto& janitor) { return janitor.requests.size() == requests; });
      });
    };
    setWatched(true);
    EXPECT_TRUE(eachHas(1));
    EXPECT_EQ(janitors[0].asked, "/org/freedesktop/ScreenSaver ss Films");
    EXPECT_EQ(janitors[1].asked, "/org/freedesktop/PowerManagement/Inhibit ss Films");
    EXPECT_EQ(janitors[2].asked, "/org/gnome/SessionManager susu Films");
    setWatched(false);
    clock.step();
    setWatched(true);
    EXPECT_TRUE(eachHas(2)) << "nobody has answered yet";
    for (auto& janitor : janitors) janitor.answer();
    EXPECT_TRUE(eachHas(1));
    setWatched(false);
    EXPECT_TRUE(eachHas(0));
  };
  EXPECT_EXIT((watch(), std::_Exit(HasFailure())), testing::ExitedWithCode(0), "");
}

TEST_F(Application, IsDrawnAsLargeAsItsWindow) {
  DesktopWindow window;
  window.show();
  window.resize(250, 600);
  QCoreApplication::processEvents();
  EXPECT_EQ(window.pixels().size(), QSize(250, 445)) << "the rest stays black";
  CGPoint touched;
  auto listening = std::exchange(DesktopInput::pointers, [&](auto& inputs) { touched = inputs[0].point; });
  QPointF middle(125, 300);
  QMouseEvent press(QEvent::MouseButtonPress, middle, middle, Qt::LeftButton, Qt::LeftButton, {});
  QCoreApplication::sendEvent(&window, &press);
  DesktopInput::pointers = listening;
  EXPECT_NEAR(touched.x, 375 / 2.0, 1);
  EXPECT_NEAR(touched.y, 667 / 2.0, 1);
  for (QSize size : {QSize(250, 445), QSize(500, 889)}) {
    window.resize(size);
    for (auto way : {UIInterfaceOrientationLandscapeLeft, UIInterfaceOrientationPortrait}) {
      UIApplication::sharedApplication()->rotateToInterfaceOrientation(way);
      NSRunLoop::mainRunLoop()->runFor(0);
    }
    EXPECT_EQ(window.size(), size) << "turned, it is as large as its user made it";
  }
  window.showMaximized();
  QCoreApplication::processEvents();
  auto whole = window.size();
  UIApplication::sharedApplication()->rotateToInterfaceOrientation(UIInterfaceOrientationLandscapeLeft);
  NSRunLoop::mainRunLoop()->runFor(0);
  EXPECT_EQ(window.size(), whole);
  window.showNormal();
  QCoreApplication::processEvents();
  EXPECT_EQ(window.size(), QSize(889, 500)) << "as it lies now";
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

TEST_F(Application, ComesBackFromTheWholeDesktopAsItWas) {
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

TEST_F(ApplicationDeathTest, IsAsSharpAsTheScreenWhereItIs) {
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
