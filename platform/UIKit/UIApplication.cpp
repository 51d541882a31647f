#include "platform/UIKit/UIApplication.h"

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/NSRunLoop.h"
#include "platform/Graphics/Qt.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values.h"
#include "platform/UIKit/DesktopWindow.h"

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
Ref<UIResponder> UIApplication::nextResponder() const { return as<UIResponder>(Object(delegate())); }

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
}
void UIApplication::terminate(int status) {
  status_ = status;
  tell(&UIApplicationDelegate::applicationWillTerminate, UIApplicationWillTerminateNotification);
  NSRunLoop::mainRunLoop()->stop();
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

  needQt();
  DesktopWindow desktop;
  if (delegate) delegate->applicationDidFinishLaunchingWithOptions(running, nullptr);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(UIApplicationDidFinishLaunchingNotification,
                                                                    running);
  running->state_ = UIApplicationStateInactive;
  running->moveToState(UIApplicationStateActive);
  desktop.show();
  NSRunLoop::mainRunLoop()->run();
  return running->status_;
}
