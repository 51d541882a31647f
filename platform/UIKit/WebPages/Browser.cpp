#include "platform/UIKit/WebPages/Browser.h"

#include <filesystem>
#include <future>

#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Foundation/Web/NSURLResponse.h"
#include "platform/Foundation/Web/WebTransfer.h"
#include "platform/Runtime/Values/Values.h"

std::string textIn(const Dictionary& values, const char* key) {
  auto text = values ? as<NSString>(values[key]) : nullptr;
  return text ? text->utf8() : "";
}

bool staysInDocument(const Dictionary& navigation) {
  auto type = textIn(navigation, "navigationType");
  return type == "sameDocument" || type == "historySameDocument";
}

static std::vector<std::weak_ptr<Browser>>& startedBrowsers() {
  static auto& browsers = *new std::vector<std::weak_ptr<Browser>>;
  return browsers;
}
static BrowserProcess::Device currentDevice() {
  auto& profile = DeviceProfile::current();
  std::string languages;
  for (auto& language : profile.languages) languages += (languages.empty() ? "" : ",") + language;
  return {profile.isTablet, languages};
}
std::shared_ptr<Browser> Browser::running(double scale) {
  BrowserProcess::Servers servers{BrowserAuthorities::current(), BrowserProxies::current(),
                                  WebTransfer::hostOverrides()};
  std::erase_if(startedBrowsers(), [](auto& each) { return each.expired(); });
  for (auto& each : startedBrowsers()) {
    auto browser = each.lock();
    bool fits = !browser->isClosedToNewPages_ && browser->servers_ == servers && browser->device_ == currentDevice() &&
                browser->scale_ == scale;
    std::lock_guard guard(browser->lock_);
    if (fits && !browser->hasEnded_) return browser;
  }
  std::shared_ptr<Browser> browser(new Browser(servers, currentDevice(), scale));
  startedBrowsers().push_back(browser);
  return browser;
}

Browser::Browser(const BrowserProcess::Servers& servers, const BrowserProcess::Device& device, double scale)
    : servers_(servers), device_(device), scale_(scale), process_(servers, device, scale) {
  [[maybe_unused]] static const bool isRegistered = !atexit(stopAll);
  reader_ = std::thread([this] { readMessages(); });
  send("Browser.setDownloadBehavior",
       dictionaryOf({{"behavior", "allowAndName"},  // files are named by ID, not as the page suggests
                     {"downloadPath", process_.downloads()},
                     {"eventsEnabled", box(true)}}));
  // The browser pauses each new window until it has been configured, and each request until it is allowed.
  auto windows = arrayOf(dictionaryOf({{"type", "page"}}));
  send("Target.setDiscoverTargets", dictionaryOf({{"discover", box(true)}, {"filter", windows}}));
  send("Target.setAutoAttach", dictionaryOf({{"autoAttach", box(true)},
                                             {"waitForDebuggerOnStart", box(true)},
                                             {"flatten", box(true)},
                                             {"filter", windows}}));
  send("Fetch.enable", dictionaryOf({{"handleAuthRequests", box(true)}}));
}
Browser::~Browser() { stopReading(); }
void Browser::stopAll() {
  for (auto& each : startedBrowsers())
    if (auto browser = each.lock()) browser->stopReading();
}
void Browser::closeToNewPages() {
  for (auto& each : startedBrowsers())
    if (auto browser = each.lock()) browser->isClosedToNewPages_ = true;
}
void Browser::deleteCookies() {
  closeToNewPages();
  for (auto& each : startedBrowsers())
    if (auto browser = each.lock()) browser->send("Storage.clearCookies", dictionaryOf({}));
}
void Browser::stopReading() {
  process_.stopReading();
  if (reader_.joinable()) reader_.join();
}

// ---- commands

void Browser::submit(const char* command, const Dictionary& parameters, const std::string& session,
                     Completion completion, IfPageIsBusy ifBusy) {
  auto message = as<NSMutableDictionary>(dictionaryOf({{"method", command}, {"params", parameters}})->mutableCopy());
  if (!session.empty()) message->setObjectForKey(session, "sessionId");
  std::unique_lock guard(lock_);
  auto page = ifBusy == IfPageIsBusy::Fail ? pages_.find(session) : pages_.end();
  bool isBusy = page != pages_.end() && (page->second.isBeingReplaced || page->second.dialog == Page::Open);
  if (hasEnded_ || isBusy) {
    guard.unlock();
    return completion ? completion(nullptr) : void();
  }
  message->setObjectForKey(box(++latestCommand_), "id");
  if (completion)
    pendingCommands_[latestCommand_] = {std::move(completion), ifBusy == IfPageIsBusy::Fail ? session : ""};
  process_.write(NSJSONSerialization::dataWithJSONObject(message)->string() + '\0');
}
void Browser::send(const char* command, const Dictionary& parameters, const std::string& session, Completion completion,
                   IfPageIsBusy ifBusy) {
  if (completion)
    completion = [completion](auto& result) {
      DispatchQueue::mainQueue()->async([completion, result] { completion(result); });
    };
  submit(command, parameters, session, std::move(completion), ifBusy);
}
std::optional<Dictionary> Browser::sendAndWait(const char* command, const Dictionary& parameters,
                                               const std::string& session, double timeout, IfPageIsBusy ifBusy) {
  auto promise = std::make_shared<std::promise<Dictionary>>();
  auto result = promise->get_future();
  submit(
      command, parameters, session, [promise](auto& value) { promise->set_value(value); }, ifBusy);
  bool hasResult = result.wait_for(std::chrono::duration<double>(timeout)) == std::future_status::ready;
  return hasResult ? std::optional(result.get()) : std::nullopt;
}
void Browser::cancelCommands(const std::string& session) {
  std::vector<Completion> cancelled;
  {
    std::lock_guard guard(lock_);
    for (auto& [number, command] : pendingCommands_)
      if (command.session == session) cancelled.push_back(std::exchange(command.completion, [](auto&) {}));
  }
  for (auto& completion : cancelled) completion(nullptr);
}

// ---- pages

void Browser::addPage(const std::string& session, const std::string& window, EventHandler handler) {
  bool isOpen = false;
  {
    std::lock_guard guard(lock_);
    pages_[session] = {window, std::make_shared<EventHandler>(std::move(handler))};
    isOpen = windows_.count(window);
  }
  if (!isOpen) notifyPage(session, "Target.detachedFromTarget", nullptr);
}
// Also closes the windows that this page has opened and whose own pages aren't registered.
void Browser::removePage(const std::string& session) {
  std::vector<std::string> unusedWindows;
  {
    std::lock_guard guard(lock_);
    auto page = pages_.extract(session);
    for (auto& [name, window] : windows_)
      if (page && window.opener == page.mapped().window && !pages_.count(window.session)) unusedWindows.push_back(name);
  }
  for (auto& window : unusedWindows) closeWindow(window);
}
bool Browser::hasPage(const std::string& session) const {
  std::lock_guard guard(lock_);
  return pages_.count(session);
}
bool Browser::isReplacingPage(const std::string& session) const {
  std::lock_guard guard(lock_);
  auto page = pages_.find(session);
  return page != pages_.end() && page->second.isBeingReplaced;
}
void Browser::notifyPage(const std::string& session, const std::string& event, const Dictionary& parameters) {
  std::weak_ptr<EventHandler> handler;
  {
    std::lock_guard guard(lock_);
    auto page = pages_.find(session);
    if (page == pages_.end()) return;
    handler = page->second.handler;
  }
  DispatchQueue::mainQueue()->async([handler, event, parameters] {
    if (auto handle = handler.lock()) (*handle)(event, parameters);
  });
}

// ---- events

void Browser::readMessages() {
  for (std::string message; process_.read(message);)
    if (auto values = as<NSDictionary>(NSJSONSerialization::JSONObjectWithData(make<NSData>(message))))
      handleMessage(values);
  decltype(pendingCommands_) unanswered;
  std::vector<std::string> sessions;
  {
    std::lock_guard guard(lock_);
    hasEnded_ = true;
    unanswered.swap(pendingCommands_);
    for (auto& [session, page] : pages_) sessions.push_back(session);
  }
  for (auto& [number, command] : unanswered) command.completion(nullptr);
  for (auto& session : sessions) notifyPage(session, "", nullptr);
}

void Browser::handleMessage(const Dictionary& message) {
  auto event = textIn(message, "method"), session = textIn(message, "sessionId");
  auto parameters = as<NSDictionary>(message["params"]);
  if (!event.empty()) {
    trackPageReplacement(event, parameters, session);
    return handleUrgentEvent(event, parameters, session) ? void() : notifyPage(session, event, parameters);
  }
  Completion completion;
  {
    std::lock_guard guard(lock_);
    auto number = as<NSNumber>(message["id"]);
    auto command = number ? pendingCommands_.find(int(number->integerValue())) : pendingCommands_.end();
    if (command == pendingCommands_.end()) return;
    completion = std::move(command->second.completion);
    pendingCommands_.erase(command);
  }
  completion(as<NSDictionary>(message["result"]));
}

// Handles events that can't wait for the main thread, which may be blocked by a script that waits for the answer.
// Returns false if the event must also be passed to its page.
bool Browser::handleUrgentEvent(const std::string& event, const Dictionary& parameters, const std::string& session) {
  if (event == "Page.javascriptDialogClosed") return !trackDialog(event, parameters, session);
  if (event == "Page.javascriptDialogOpening") {
    if (trackDialog(event, parameters, session)) return false;
    auto type = textIn(parameters, "type");  // declines `confirm` and `prompt`, but lets the viewer leave the page
    bool accepts = type == "alert" || type == "beforeunload";
    // If the page is replaced at this very moment, the browser ignores the answer, and the next page waits for it
    // forever. The window can't be used any more, so its page is notified as if the browser had ended.
    submit("Page.handleJavaScriptDialog", dictionaryOf({{"accept", box(accepts)}}), session, [=, this](auto& result) {
      if (!result && isReplacingPage(session)) notifyPage(session, "", nullptr);
    });
    return true;
  }
  if (handleWindowEvent(event, parameters)) return true;
  if (event == "Browser.downloadProgress") return limitDownload(parameters), true;
  if (event == "Fetch.authRequired") {
    send("Fetch.continueWithAuth", dictionaryOf({{"requestId", parameters["requestId"]},
                                                 {"authChallengeResponse", responseToChallenge(parameters)}}));
    return true;
  }
  if (event == "Fetch.requestPaused") return handlePausedRequest(parameters), true;
  if (event == "Page.screencastFrame")  // the browser stops sending images unless each is acknowledged
    send("Page.screencastFrameAck", dictionaryOf({{"sessionId", parameters["sessionId"]}}), session);
  return false;
}

// From the start of a navigation until the new page is there, the old page doesn't respond, so commands that were sent
// to it with `Fail` are cancelled. Its open dialog is closed, otherwise the new page would never respond.
void Browser::trackPageReplacement(const std::string& event, const Dictionary& parameters, const std::string& session) {
  bool isStart = event == "Page.frameStartedNavigating" && !staysInDocument(parameters);
  if (!isStart && event != "Page.frameNavigated" && event != "Page.frameStoppedLoading") return;
  auto newFrame = as<NSDictionary>(parameters["frame"]);  // only "Page.frameNavigated" has it
  auto frame = newFrame ? textIn(newFrame, "id") : textIn(parameters, "frameId");
  {
    std::lock_guard guard(lock_);
    auto page = pages_.find(session);
    if (page == pages_.end() || page->second.window != frame) return;
    if (isStart) page->second.nextLoad = textIn(parameters, "loaderId");
    if (newFrame && page->second.nextLoad != textIn(newFrame, "loaderId")) return;  // a later navigation has started
    page->second.isBeingReplaced = isStart;
  }
  if (!isStart) return;
  cancelCommands(session);
  answerDialog(session, false);
}

// ---- dialogs

void Browser::setAllowsDialogs(const std::string& session, bool allowsDialogs) {
  {
    std::lock_guard guard(lock_);
    if (auto page = pages_.find(session); page != pages_.end()) page->second.allowsDialogs = allowsDialogs;
  }
  if (!allowsDialogs) answerDialog(session, false);
}
void Browser::answerDialog(const std::string& session, bool accepts) {
  {
    std::lock_guard guard(lock_);
    auto page = pages_.find(session);
    if (page == pages_.end() || page->second.dialog != Page::Open) return;
    page->second.dialog = Page::Answered;
  }
  send("Page.handleJavaScriptDialog", dictionaryOf({{"accept", box(accepts)}}), session);
}
// Records that a dialog has opened or closed. Returns true if it is one that the viewer answers. A page that is being
// replaced may not ask the viewer: the browser wouldn't wait for the answer, and the next page would never respond.
bool Browser::trackDialog(const std::string& event, const Dictionary& parameters, const std::string& session) {
  bool isOpening = event == "Page.javascriptDialogOpening";
  auto type = textIn(parameters, "type");
  {
    std::lock_guard guard(lock_);
    auto found = pages_.find(session);
    if (found == pages_.end()) return false;
    auto& page = found->second;
    if (!isOpening) return std::exchange(page.dialog, Page::None) != Page::None;
    if (!page.allowsDialogs || page.isBeingReplaced || (type != "alert" && type != "confirm")) return false;
    page.dialog = Page::Open;
  }
  cancelCommands(session);  // the main thread may be blocked by a script that waits for this dialog
  return true;
}

// ---- windows

void Browser::openWindow(std::function<void(const std::string& window)> completion) {
  {
    std::lock_guard guard(lock_);
    ++requestedWindows_;
  }
  send("Target.createTarget", dictionaryOf({{"url", "about:blank"}, {"newWindow", box(true)}}), "",
       [completion](auto& result) { completion(textIn(result, "targetId")); });
}
std::string Browser::sessionOf(const std::string& window) const {
  std::lock_guard guard(lock_);
  auto found = windows_.find(window);
  return found == windows_.end() ? "" : found->second.session;
}
void Browser::closeWindow(const std::string& window) {
  std::string session;
  {
    std::lock_guard guard(lock_);
    if (auto found = windows_.find(window); found != windows_.end()) {
      found->second.isClosing = true;
      session = found->second.session;
    }
  }
  // Resumes a window that is still paused, otherwise the page that has opened it would wait forever.
  if (!session.empty()) send("Runtime.runIfWaitingForDebugger", dictionaryOf({}), session);
  send("Target.closeTarget", dictionaryOf({{"targetId", window}}));
}
// The browser drops the command to close a window while one page replaces another there. It reports each replacement
// once it is done, so the window is closed again then. The command isn't repeated at other times, because each one
// gives a page that hangs another half a second.
void Browser::repeatClosing(const std::string& window) {
  {
    std::lock_guard guard(lock_);
    auto found = windows_.find(window);
    if (found == windows_.end() || !found->second.isClosing) return;
  }
  closeWindow(window);
}
// Handles the opening, closing and changing of windows. Returns false for all other events. The page that has opened a
// window is notified, and decides whether to show it. A window that neither such a page nor `openWindow` has opened is
// closed.
bool Browser::handleWindowEvent(const std::string& event, const Dictionary& parameters) {
  auto session = textIn(parameters, "sessionId");
  if (event == "Target.detachedFromTarget") {
    {
      std::lock_guard guard(lock_);
      std::erase_if(windows_, [&](auto& each) { return each.second.session == session; });
    }
    notifyPage(session, event, parameters);
    return true;
  }
  bool hasChanged = event == "Target.targetInfoChanged";
  if (!hasChanged && event != "Target.attachedToTarget") return false;
  auto window = as<NSDictionary>(parameters["targetInfo"]);
  auto name = textIn(window, "targetId"), opener = textIn(window, "openerId");
  if (hasChanged) return repeatClosing(name), true;
  {
    std::lock_guard guard(lock_);
    windows_[name] = {session, opener};
    if (opener.empty() && requestedWindows_) return --requestedWindows_, true;
  }
  auto openingPage = sessionOf(opener);
  if (!hasPage(openingPage)) return closeWindow(name), true;
  cancelCommands(openingPage);  // the main thread may be blocked by a script that waits for this window
  notifyPage(openingPage, event, parameters);
  return true;
}

// ---- requests and downloads

// The page of a window decides about the documents that this window loads. All other requests are allowed, except for
// local files in frames.
void Browser::handlePausedRequest(const Dictionary& parameters) {
  bool isDocument = textIn(parameters, "resourceType") == "Document";
  auto frame = textIn(parameters, "frameId");
  auto session = isDocument ? sessionOf(frame) : "";  // empty for a frame within a page
  if (!session.empty())
    return hasPage(session) ? notifyPage(session, "Fetch.requestPaused", parameters) : closeWindow(frame);
  bool isFile = textIn(as<NSDictionary>(parameters["request"]), "url").starts_with("file:");
  auto request = parameters["requestId"];
  if (isDocument && isFile)
    send("Fetch.failRequest", dictionaryOf({{"requestId", request}, {"errorReason", "AccessDenied"}}));
  else
    send("Fetch.continueRequest", dictionaryOf({{"requestId", request}}));
}

// A proxy that asks a second time has refused the login, so the request is cancelled instead of sending the same login
// forever.
Dictionary Browser::responseToChallenge(const Dictionary& parameters) {
  auto login = servers_.proxies.loginFor(as<NSDictionary>(parameters["authChallenge"]));
  if (!login || !sentProxyLogin_.insert(textIn(parameters, "requestId")).second)
    return dictionaryOf({{"response", "CancelAuth"}});
  return dictionaryOf({{"response", "ProvideCredentials"}, {"username", login->user}, {"password", login->password}});
}

void Browser::limitDownload(const Dictionary& parameters) {
  auto isTooLong = [&](const char* key) {
    auto bytes = as<NSNumber>(parameters[key]);
    return bytes && bytes->doubleValue() > maxResponseSizeInMemory;
  };
  if (textIn(parameters, "state") == "inProgress" && (isTooLong("totalBytes") || isTooLong("receivedBytes")))
    send("Browser.cancelDownload", dictionaryOf({{"guid", parameters["guid"]}}));
}
std::string Browser::extractDownload(const std::string& name) const {
  auto path = process_.downloads() + "/" + name;
  std::error_code missing;
  // A fast download may be complete before `limitDownload` can cancel it.
  bool isTooLong = std::filesystem::file_size(path, missing) > maxResponseSizeInMemory;
  auto data = isTooLong ? nullptr : NSData::dataWithContentsOfFile(path);
  std::filesystem::remove(path, missing);
  return data ? data->string() : "";
}
