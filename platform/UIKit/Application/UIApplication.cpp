/*
 * Keeps the state of the running application and passes its events on to the delegate, to
 * observers and to other programs. State changes and termination go through `notifyDelegate`,
 * which calls the delegate before it posts the notification. Actions without a target climb the
 * responder chain, which can lead from a window to the application and on to its delegate. The
 * window list is read from the layers on the screen's stage, not stored here.
 */
#include "platform/UIKit/Application/UIApplication.h"

#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <sstream>
#include <thread>

#include "platform/Foundation/DeviceProfile.h"
#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/Web/NSURL.h"
#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(UIApplication)

Ref<UIApplication>& UIApplication::shared() {
  // The reference is allocated and not deleted, so no static destructor releases the application
  // at exit, when objects it uses may already be gone.
  static auto& application = *new Ref<UIApplication>;
  return application;
}
Ref<UIApplication> UIApplication::sharedApplication() {
  if (!shared()) shared() = make<UIApplication>();
  return shared();
}

Array UIApplication::windows() const {
  // Hiding a window takes its layer off the stage, so the layers found here belong to shown
  // windows. Layers whose delegate isn't a window are skipped.
  std::vector<Object> shown;
  for (auto& layer : UIScreen::mainScreen()->stage()->sublayers())
    if (auto window = as<UIWindow>(as<CALayer>(layer)->delegate())) shown.push_back(window);
  return make<NSArray>(std::move(shown));
}

Ref<UIWindow> UIApplication::keyWindow() const {
  // The weak reference is null once the window is destroyed. The front window then takes over, as
  // it does while the chosen one is hidden, but `keyWindow_` keeps its value, so a hidden window
  // is key again when it reappears.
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

bool UIApplication::sendActionToFromForEvent(Selector action, const Object& target, const Object& sender,
                                             const Ref<UIEvent>& event) {
  Object receiver = target;
  // A sender that isn't a responder gives a null `r`, so without a target the action stays unsent.
  for (auto r = as<UIResponder>(sender); !receiver && r; r = r->nextResponder())
    if (hasOperation(*r, action)) receiver = r;
  if (!receiver) return false;
  // Only a target given by the caller can fail here, since the search picks just receivers that
  // have the operation.
  if (!hasOperation(*receiver, action)) {
    assertionFailure(receiver->isa().name() + " does not answer " + action.name());
    return false;
  }
  send(*receiver, action, {sender, event});
  return true;
}

// ---- life cycle

void UIApplication::notifyDelegate(Step step, const char* notification) {
  if (auto listener = delegate()) (listener.get()->*step)(this);
  NSNotificationCenter::defaultCenter()->postNotificationNameObject(notification, this);
}

UIApplicationState UIApplication::applicationState() const { return state_; }
// Takes one step per round: the entry that starts at the current state and leads in the direction
// of the target. From background (2) to active (0), the third entry leads to inactive (1) and the
// fourth to active. This relies on the numeric order of the enum.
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
        // Set before notifying, so listeners see the new state. If one of them calls `moveToState`
        // itself, the outer loop continues from wherever that call ended.
        state_ = s.to;
        notifyDelegate(s.step, s.notification);
        break;
      }
}
void UIApplication::terminate(int status) {
  // Set first, so that an expiration handler or delegate that calls `terminate` again returns at
  // once. The run loop is stopped last, after both have been told.
  if (std::exchange(isEnding_, true)) return;
  status_ = status;
  expireBackgroundTasks();
  notifyDelegate(&UIApplicationDelegate::applicationWillTerminate, UIApplicationWillTerminateNotification);
  NSRunLoop::mainRunLoop()->stop();
}

UIApplication::BackgroundTask UIApplication::beginBackgroundTaskWithExpirationHandler(
    const std::function<void()>& handler) {
  // Counting up before use makes the first task 1, so 0 remains free for
  // `UIBackgroundTaskInvalid`.
  tasks_[++lastTask_] = handler;
  return lastTask_;
}
void UIApplication::endBackgroundTask(BackgroundTask task) { tasks_.erase(task); }
void UIApplication::expireBackgroundTasks() {
  // The map is emptied before the handlers run. A handler can thus call `endBackgroundTask`
  // without disturbing the loop, and a task that it begins is kept in the new map.
  for (auto& [task, handler] : std::exchange(tasks_, {}))
    if (handler) handler();
}

bool UIApplication::networkActivityIndicatorVisible() const { return networkIsActive_; }
void UIApplication::setNetworkActivityIndicatorVisible(bool visible) {
  change("networkActivityIndicatorVisible", [&] { networkIsActive_ = visible; });
}

// ---- windows

void UIWindow::makeKeyWindow() { UIApplication::sharedApplication()->setKeyWindow(this); }
bool UIWindow::isKeyWindow() const { return UIApplication::sharedApplication()->keyWindow().root() == this; }
Ref<UIResponder> UIWindow::nextResponder() const { return UIApplication::sharedApplication(); }

// ---- other programs

// Keeps only the address and the text fields of a mailto URL. Mail programs also accept others, such as files to
// attach, which the user might not notice.
static std::string withTextFieldsOnly(const std::string& mail) {
  static constexpr std::string_view allowed[] = {"to", "cc", "bcc", "subject", "body"};
  // Without a question mark, `end` is the length of the text, and the list of fields is empty.
  auto end = std::min(mail.find('?'), mail.size());
  auto text = mail.substr(0, end);
  std::istringstream fields(mail.substr(std::min(end + 1, mail.size())));
  // `link` is a question mark for the first field that is kept and an ampersand afterwards. So
  // "?attach=f&Subject=Hi&body=Yo" becomes "?Subject=Hi&body=Yo". Names are compared in lower
  // case, but fields are copied unchanged. An allowed name written with percent escapes doesn't
  // match and is dropped.
  for (std::string field, link = "?"; std::getline(fields, field, '&');) {
    auto name = String(field.substr(0, field.find('=')))->lowercaseString()->utf8();
    if (std::ranges::find(allowed, name) != std::end(allowed)) text += std::exchange(link, "&") + field;
  }
  return text;
}
// The URL is passed as a program argument, so no shell interprets it.
bool UIApplication::openURL(const Ref<NSURL>& url) {
  auto scheme = url && url->scheme() ? url->scheme()->lowercaseString()->utf8() : "";
  // A null URL or one without a scheme gives an empty text here and is refused too.
  if (scheme != "http" && scheme != "https" && scheme != "mailto") return false;
  auto address = url->absoluteString()->utf8();
  if (scheme == "mailto") address = withTextFieldsOnly(address);
  char program[] = "xdg-open";
  char* arguments[] = {program, address.data(), nullptr};
  pid_t child;
  // Success only means that the program was started, not that it could open the address.
  if (posix_spawnp(&child, program, nullptr, nullptr, arguments, environ)) return false;
  // Waiting for the child keeps it from remaining as a zombie process. A separate thread does so,
  // because the program may run for long and the caller must not block.
  std::thread([child] { waitpid(child, nullptr, 0); }).detach();
  return true;
}
