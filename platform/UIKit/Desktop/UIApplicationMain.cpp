#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <thread>

#include "platform/Foundation/Files/NSFileManager.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/UIApplication.h"
#include "platform/UIKit/Desktop/DesktopWindow.h"

// Terminates the application properly on SIGINT, SIGTERM and SIGHUP, so that it can save its data. Signals within the
// next second are ignored, since a terminal and a parent process may both send one. After that, another signal ends the
// process at once.
static void terminateOnSignals() {
  static constexpr int terminationSignals[] = {SIGINT, SIGTERM, SIGHUP};
  static int signalPipe[2];
  static const bool isListening = [] {
    if (pipe2(signalPipe, O_CLOEXEC)) return false;
    std::thread([] {
      char number;
      if (read(signalPipe[0], &number, 1) != 1) return;
      DispatchQueue::mainQueue()->async([=] { UIApplication::sharedApplication()->terminate(128 + number); });
      std::this_thread::sleep_for(std::chrono::seconds(1));
      for (int end : terminationSignals) signal(end, SIG_DFL);
    }).detach();
    return true;
  }();
  if (!isListening) return;
  struct sigaction action {};
  action.sa_flags = SA_RESTART;
  action.sa_handler = [](int signal) {
    auto number = char(signal);
    [[maybe_unused]] auto sent = write(signalPipe[1], &number, 1);
  };
  for (int end : terminationSignals) sigaction(end, &action, nullptr);
}

// Logs mistakes whose only effect would be an empty window.
static void checkWindows(const UIApplication& running) {
  auto windows = running.windows();
  if (!windows->count())
    logLine("No window is visible. The delegate must retain a window and call its makeKeyAndVisible().");
  for (auto& each : *windows)
    if (auto window = as<UIWindow>(each); !window->rootViewController() && !window->subviews()->count())
      logLine("A window is empty: it has no root view controller.");
}

int UIApplicationMain(int, char**, const String& principalClassName, const String& delegateClassName) {
  reserveHomeDirectory();
  auto create = [](const String& name) {
    auto named = name ? Class::named(name) : nullptr;
    if (name && !named) assertionFailure("there is no class " + name->utf8());
    return named ? named->create() : Object();
  };
  if (auto principal = as<UIApplication>(create(principalClassName))) UIApplication::shared() = principal;
  auto running = UIApplication::sharedApplication();
  auto delegate = as<UIApplicationDelegate>(create(delegateClassName));
  if (delegateClassName && !delegate) assertionFailure(delegateClassName->utf8() + " isn't an application delegate");
  running->setDelegate(delegate);

  terminateOnSignals();
  DesktopWindow desktop;
  running->state_ = UIApplicationStateInactive;
  // Launches in a normal pass of the run loop, because some code runs at the end of a pass. Other queued calls wait,
  // since they don't run in this mode.
  constexpr char launching[] = "UIApplicationLaunching";
  NSRunLoop::mainRunLoop()->performInModesBlock(arrayOf(launching), [&] {
    if (delegate) delegate->applicationDidFinishLaunchingWithOptions(running, nullptr);
    NSNotificationCenter::defaultCenter()->postNotificationNameObject(UIApplicationDidFinishLaunchingNotification,
                                                                      running);
    running->moveToState(UIApplicationStateActive);
    desktop.show();
  });
  NSRunLoop::mainRunLoop()->runModeBeforeDate(launching, NSDate::date());
  checkWindows(*running);
  NSRunLoop::mainRunLoop()->run();

  // Ends the process without destroying global objects, because other threads may still use them.
  fflush(stdout);
  std::quick_exit(running->status_);
}
