#include "platform/UIKit/Application/UIApplication.h"

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <thread>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/DesktopWindow.h"
#include "platform/UIKit/Controllers/UIViewController.h"

IMPLEMENT(UIApplication)

static Ref<UIApplication>& application() {
  static auto& shared = *new Ref<UIApplication>;
  return shared;
}
Ref<UIApplication> UIApplication::sharedApplication() {
  if (!application()) application() = make<UIApplication>();
  return application();
}

Array UIApplication::windows() const {
  std::vector<Object> shown;
  for (auto& layer : UIScreen::mainScreen()->stage()->sublayers())
    if (auto window = as<UIWindow>(as<CALayer>(layer)->delegate())) shown.push_back(window);
  return make<NSArray>(std::move(shown));
}

static void visit(UIViewController& controller, Passing<void(UIViewController&)> what) {
  what(controller);
  for (auto& c : controller.childViewControllers()->copied()) visit(*as<UIViewController>(c), what);
}
std::vector<Ref<UIView>> UIApplication::outermostViews() const {
  std::vector<Ref<UIView>> all;
  auto add = [&](UIViewController& controller) {
    if (controller.isViewLoaded() && !controller.view()->superview()) all.push_back(controller.view());
  };
  for (auto& w : windows()) {
    auto window = as<UIWindow>(w);
    all.push_back(window);
    for (auto& c : window->controllers()) visit(*c, add);
  }
  return all;
}

Ref<UIWindow> UIApplication::keyWindow() const {
  auto chosen = keyWindow_.get();
  return chosen && !chosen->hidden() ? chosen : as<UIWindow>(windows()->lastObject());
}
void UIApplication::setKeyWindow(Ref<UIWindow> window) {
  change("keyWindow", [&] { keyWindow_ = window; });
}
UIInterfaceOrientation UIApplication::statusBarOrientation() const {
  return UIInterfaceOrientation(DeviceProfile::current().orientation);
}
void UIApplication::turnToInterfaceOrientation(UIInterfaceOrientation to) {
  auto from = statusBarOrientation();
  std::vector<Ref<UIViewController>> told;
  for (auto& w : windows()) {
    auto controllers = as<UIWindow>(w)->controllers();
    if (controllers.empty()) continue;
    auto front = controllers.back();
    if (!front->shouldAutorotate() || !front->shouldAutorotateToInterfaceOrientation(to)) return;
    std::copy_if(controllers.begin(), controllers.end(), std::back_inserter(told),
                 [](auto& c) { return c->isViewLoaded() && c->view()->window(); });
  }
  if (from == to) return;

  constexpr double duration = 0.4;
  for (auto& c : told) c->willRotateToInterfaceOrientationDuration(to, duration);
  auto former = UIScreen::mainScreen()->bounds();
  change("statusBarOrientation", [&] { DeviceProfile::current().orientation = int(to); });
  // The screen has its new shape at once, so its content has too: on the way it would leave parts of the screen black.
  for (auto& w : windows()) {
    auto window = as<UIWindow>(w);
    if (window->frame() == former) window->setFrame(UIScreen::mainScreen()->bounds());
    window->layoutIfNeeded();
  }
  UIView::animateWithDurationAnimationsCompletion(
      duration,
      [&] {
        for (auto& c : told) c->willAnimateRotationToInterfaceOrientationDuration(to, duration);
      },
      [told, from](bool) {
        for (auto& c : told) c->didRotateFromInterfaceOrientation(from);
      });
}
Ref<UIResponder> UIApplication::nextResponder() const { return as<UIResponder>(Object(delegate())); }

bool UIApplication::sendActionToFromForEvent(Selector action, const Object& target, const Object& sender,
                                             const Ref<UIEvent>& event) {
  Object receiver = target;
  for (auto r = as<UIResponder>(sender); !receiver && r; r = r->nextResponder())
    if (answers(*r, action)) receiver = r;
  if (!receiver) return false;
  if (!answers(*receiver, action)) {
    assertionFailure(receiver->isa().name() + " does not answer " + action.name());
    return false;
  }
  send(*receiver, action, {sender, event});
  return true;
}

// ---- life

void UIApplication::tell(Step step, const char* notification) {
  if (auto told = delegate()) (told.get()->*step)(this);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(notification, this);
}

UIApplicationState UIApplication::applicationState() const { return state_; }
void UIApplication::moveToState(UIApplicationState state) {
  static constexpr struct {
    UIApplicationState from, to;
    Step step;
    const char* notification;
  } steps[] = {{UIApplicationStateActive, UIApplicationStateInactive,
                &UIApplicationDelegate::applicationWillResignActive, UIApplicationWillResignActiveNotification},
               {UIApplicationStateInactive, UIApplicationStateBackground,
                &UIApplicationDelegate::applicationDidEnterBackground, UIApplicationDidEnterBackgroundNotification},
               {UIApplicationStateBackground, UIApplicationStateInactive,
                &UIApplicationDelegate::applicationWillEnterForeground, UIApplicationWillEnterForegroundNotification},
               {UIApplicationStateInactive, UIApplicationStateActive,
                &UIApplicationDelegate::applicationDidBecomeActive, UIApplicationDidBecomeActiveNotification}};
  while (state_ != state)
    for (auto& s : steps)
      if (s.from == state_ && (s.to > s.from) == (state > state_)) {
        state_ = s.to;
        tell(s.step, s.notification);
        break;
      }
}
void UIApplication::receiveMemoryWarning() {
  tell(&UIApplicationDelegate::applicationDidReceiveMemoryWarning, UIApplicationDidReceiveMemoryWarningNotification);
  for (auto& w : windows())
    for (auto& c : as<UIWindow>(w)->controllers()) visit(*c, [](auto& each) { each.didReceiveMemoryWarning(); });
}
void UIApplication::terminate(int status) {
  if (std::exchange(isEnding_, true)) return;
  status_ = status;
  expireBackgroundTasks();
  tell(&UIApplicationDelegate::applicationWillTerminate, UIApplicationWillTerminateNotification);
  NSRunLoop::mainRunLoop()->stop();
}

UIApplication::BackgroundTask UIApplication::beginBackgroundTaskWithExpirationHandler(
    const std::function<void()>& handler) {
  tasks_[++lastTask_] = handler;
  return lastTask_;
}
void UIApplication::endBackgroundTask(BackgroundTask task) { tasks_.erase(task); }
void UIApplication::expireBackgroundTasks() {
  for (auto& [task, handler] : std::exchange(tasks_, {}))
    if (handler) handler();
}

bool UIApplication::networkActivityIndicatorVisible() const { return networkIsActive_; }
void UIApplication::setNetworkActivityIndicatorVisible(bool visible) {
  change("networkActivityIndicatorVisible", [&] { networkIsActive_ = visible; });
  if (auto desktop = DesktopWindow::current()) desktop->showActivity(visible);
}

// Whoever ends the program from outside lets it save what it has. Whoever insists ends it at once.
static void terminateOnSignals() {
  static int told[2];
  static const bool listens = [] {
    if (pipe2(told, O_CLOEXEC)) return false;
    std::thread([] {
      for (char signal; read(told[0], &signal, 1) == 1;)
        DispatchQueue::mainQueue()->async([=] { UIApplication::sharedApplication()->terminate(128 + signal); });
    }).detach();
    return true;
  }();
  if (!listens) return;
  struct sigaction action {};
  action.sa_flags = SA_RESETHAND | SA_RESTART;
  action.sa_handler = [](int signal) {
    auto number = char(signal);
    [[maybe_unused]] auto sent = write(told[1], &number, 1);
  };
  for (int end : {SIGINT, SIGTERM, SIGHUP}) sigaction(end, &action, nullptr);
}

int UIApplicationMain(int, char**, const String& principalClassName, const String& delegateClassName) {
  auto create = [](const String& name) {
    auto named = name ? Class::named(name) : nullptr;
    if (name && !named) assertionFailure("there is no class " + name->utf8());
    return named ? named->create() : Object();
  };
  if (auto principal = as<UIApplication>(create(principalClassName))) application() = principal;
  auto running = UIApplication::sharedApplication();
  auto delegate = as<UIApplicationDelegate>(create(delegateClassName));  // kept until the end
  running->setDelegate(delegate);

  terminateOnSignals();
  DesktopWindow desktop;
  running->state_ = UIApplicationStateInactive;
  running->isEnding_ = false;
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
  NSRunLoop::mainRunLoop()->run();
  return running->status_;
}
