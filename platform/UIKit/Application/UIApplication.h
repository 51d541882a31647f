// The running application. It knows its windows, and notifies its delegate and observers when its state changes.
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
  READONLY(Array, windows)  // the visible windows, from back to front
  // Returns the windows, and the views of their controllers that have no superview, for example because another screen
  // covers them.
  std::vector<Ref<UIView>> outermostViews() const;
  // The window that was set, if it is visible, otherwise the front one.
  ACCESSORS(Ref<UIWindow>, keyWindow, setKeyWindow)
  READONLY(UIInterfaceOrientation, statusBarOrientation)
  // Rotates the device and the interface, unless the front controller of a window doesn't support the orientation.
  void rotateToInterfaceOrientation(UIInterfaceOrientation orientation);
  PROPERTY(bool, statusBarHidden, setStatusBarHidden)  // only stored, since the desktop has no status bar
  void setStatusBarHiddenWithAnimation(bool hidden, int64_t) { setStatusBarHidden(hidden); }

  // Calls `action` on `target` with the sender and the event. If `target` is null, the action is called on the first
  // object in the responder chain that implements it, starting with the sender. Returns false if no object implements
  // it.
  bool sendActionToFromForEvent(Selector action, const Object& target, const Object& sender, const Ref<UIEvent>& event);

  // `moveToState` passes through all states in between. For each of them, the delegate is called first, and then the
  // notification is posted.
  READONLY(UIApplicationState, applicationState)
  void moveToState(UIApplicationState state);
  void receiveMemoryWarning();
  void terminate(int status = 0);  // only the first call has an effect, so its status is the program's exit status

  // Tasks that should be finished even in the background. The caller ends each one with `endBackgroundTask`.
  using BackgroundTask = uint64_t;
  BackgroundTask beginBackgroundTaskWithExpirationHandler(const std::function<void()>& handler);
  void endBackgroundTask(BackgroundTask task);
  void expireBackgroundTasks();  // calls the expiration handlers of all tasks

  // Opens a web or mail address with the desktop's default program. Returns false for other addresses, or if the
  // program can't be started.
  bool openURL(const Ref<NSURL>& url);

  // True while a film plays: the screen stays on without any touch.
  PROPERTY(bool, idleTimerDisabled, setIdleTimerDisabled)
  ACCESSORS(bool, networkActivityIndicatorVisible, setNetworkActivityIndicatorVisible)  // shown as a busy cursor

  Ref<UIResponder> nextResponder() const override;  // the delegate if it is a responder, otherwise null

 private:
  friend int UIApplicationMain(int, char**, const String&, const String&);
  static Ref<UIApplication>& shared();
  using Step = void (UIApplicationDelegate::*)(const Ref<UIApplication>&);
  void notifyDelegate(Step step, const char* notification);

  Weak<UIWindow> keyWindow_;
  Object pendingRotation_;  // observer that rotates the interface when orientation changes are reported again
  UIApplicationState state_ = UIApplicationStateBackground;
  std::map<BackgroundTask, std::function<void()>> tasks_;
  BackgroundTask lastTask_ = UIBackgroundTaskInvalid;
  bool networkIsActive_ = false, isEnding_ = false;
  int status_ = 0;
};

// Creates the application and its delegate, shows the window and runs the main loop. Ends the process, so it never
// returns.
int UIApplicationMain(int argc, char** argv, const String& principalClassName, const String& delegateClassName);
