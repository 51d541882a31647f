// The running program: it knows its windows, and tells its delegate and everybody who listens what happens to it.
#pragma once
#include <map>

#include "platform/UIKit/Views/UIWindow.h"

class NSURL;
class UIApplication;

inline constexpr char UIApplicationDidFinishLaunchingNotification[] = "UIApplicationDidFinishLaunchingNotification";
inline constexpr char UIApplicationDidBecomeActiveNotification[] = "UIApplicationDidBecomeActiveNotification";
inline constexpr char UIApplicationWillResignActiveNotification[] = "UIApplicationWillResignActiveNotification";
inline constexpr char UIApplicationDidEnterBackgroundNotification[] = "UIApplicationDidEnterBackgroundNotification";
inline constexpr char UIApplicationWillEnterForegroundNotification[] = "UIApplicationWillEnterForegroundNotification";
inline constexpr char UIApplicationWillTerminateNotification[] = "UIApplicationWillTerminateNotification";
inline constexpr char UIApplicationDidReceiveMemoryWarningNotification[] =
    "UIApplicationDidReceiveMemoryWarningNotification";

enum UIApplicationState : int64_t {
  UIApplicationStateActive,
  UIApplicationStateInactive,
  UIApplicationStateBackground
};
inline constexpr uint64_t UIBackgroundTaskInvalid = 0;
enum UIInterfaceOrientation : int64_t {
  UIInterfaceOrientationPortrait = 1,
  UIInterfaceOrientationPortraitUpsideDown,
  UIInterfaceOrientationLandscapeRight,
  UIInterfaceOrientationLandscapeLeft
};

class UIApplicationDelegate {
 public:
  using Application = const Ref<UIApplication>&;
  virtual bool applicationDidFinishLaunchingWithOptions(Application, const Dictionary&) { return true; }
  virtual void applicationDidBecomeActive(Application) {}
  virtual void applicationWillResignActive(Application) {}
  virtual void applicationDidEnterBackground(Application) {}
  virtual void applicationWillEnterForeground(Application) {}
  virtual void applicationWillTerminate(Application) {}
  virtual void applicationDidReceiveMemoryWarning(Application) {}

 protected:
  ~UIApplicationDelegate() = default;
};

class UIApplication : public UIResponder {
  OBJECT(UIApplication, UIResponder)
  static Ref<UIApplication> sharedApplication();

  PROPERTY(Weak<UIApplicationDelegate>, delegate, setDelegate)
  READONLY(Array, windows)                           // those that show, from back to front
  std::vector<Ref<UIView>> outermostViews() const;   // the same windows, and the screens that are covered just now
  ACCESSORS(Ref<UIWindow>, keyWindow, setKeyWindow)  // the front one unless one is chosen that shows
  READONLY(UIInterfaceOrientation, statusBarOrientation)
  // The device is turned. The screen follows, unless a controller in front does not support it.
  void turnToInterfaceOrientation(UIInterfaceOrientation orientation);
  PROPERTY(bool, statusBarHidden, setStatusBarHidden)  // the desktop has none: kept for who asks
  void setStatusBarHiddenWithAnimation(bool hidden, int64_t) { setStatusBarHidden(hidden); }

  // Sends an action with its sender and event. Without a target, the first one that answers it gets it, from the sender
  // on. False when nobody does.
  bool sendActionToFromForEvent(Selector action, const Object& target, const Object& sender, const Ref<UIEvent>& event);

  // Coming to the front and going to the background take all the steps between, each told to the delegate first.
  READONLY(UIApplicationState, applicationState)
  void moveToState(UIApplicationState state);
  void receiveMemoryWarning();
  void terminate(int status = 0);  // once: the program ends with the first status

  // Work that should be finished in the background too. Whoever begins it ends it, also after its time has run out.
  using BackgroundTask = uint64_t;
  BackgroundTask beginBackgroundTaskWithExpirationHandler(const std::function<void()>& handler);
  void endBackgroundTask(BackgroundTask task);
  void expireBackgroundTasks();  // their time has run out

  // Leaves an address of the web or of mail to the desktop. False for any other, or when nobody takes it.
  bool openURL(const Ref<NSURL>& url);

  PROPERTY(bool, idleTimerDisabled, setIdleTimerDisabled)  // somebody watches: the screen stays on without a touch
  ACCESSORS(bool, networkActivityIndicatorVisible, setNetworkActivityIndicatorVisible)  // the pointer shows it

  Ref<UIResponder> nextResponder() const override;  // the delegate, if it is a responder

 private:
  friend int UIApplicationMain(int, char**, const String&, const String&);
  static Ref<UIApplication>& shared();
  using Step = void (UIApplicationDelegate::*)(const Ref<UIApplication>&);
  void notifyDelegate(Step step, const char* notification);

  Weak<UIWindow> keyWindow_;
  Object pendingRotation_;  // waits until the device tells of turns again
  UIApplicationState state_ = UIApplicationStateBackground;
  std::map<BackgroundTask, std::function<void()>> tasks_;
  BackgroundTask lastTask_ = UIBackgroundTaskInvalid;
  bool networkIsActive_ = false, isEnding_ = false;
  int status_ = 0;
};

// Makes the delegate, shows the desktop's window, and serves events. It ends the program, and never returns.
int UIApplicationMain(int argc, char** argv, const String& principalClassName, const String& delegateClassName);
