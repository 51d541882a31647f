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

// Whoever ends the program from outside lets it save what it has. They may say so several times at once: a terminal
// tells all that runs in it, and who has started the program passes it on. Whoever insists later ends it at once.
static void terminateOnSignals() {
  static constexpr int ends[] = {SIGINT, SIGTERM, SIGHUP};
  static int told[2];
  static const bool listens = [] {
    if (pipe2(told, O_CLOEXEC)) return false;
    std::thread([] {
      char number;
      if (read(told[0], &number, 1) != 1) return;
      DispatchQueue::mainQueue()->async([=] { UIApplication::sharedApplication()->terminate(128 + number); });
      std::this_thread::sleep_for(std::chrono::seconds(1));
      for (int end : ends) signal(end, SIG_DFL);
    }).detach();
    return true;
  }();
  if (!listens) return;
  struct sigaction action {};
  action.sa_flags = SA_RESTART;
  action.sa_handler = [](int signal) {
    auto number = char(signal);
    [[maybe_unused]] auto sent = write(told[1], &number, 1);
  };
  for (int end : ends) sigaction(end, &action, nullptr);
}

// What was forgotten can't be seen in an empty window.
static void checkWindows(const UIApplication& running) {
  auto windows = running.windows();
  if (!windows->count()) logLine("No window shows. The delegate keeps one, and calls its makeKeyAndVisible().");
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
  if (delegateClassName && !delegate) assertionFailure(delegateClassName->utf8() + " is no delegate of applications");
  running->setDelegate(delegate);

  terminateOnSignals();
  DesktopWindow desktop;
  running->state_ = UIApplicationStateInactive;
  // A turn of the run loop like any other, for what ends with a turn; its mode lets all that is queued wait.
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

  // Other threads may still decode pictures or read answers: whatever they work with, libraries included, stays.
  fflush(stdout);
  std::quick_exit(running->status_);
}
