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

bool leadsToAnotherPage(const std::string& event, const Dictionary& values) {
  return event == "Page.frameStartedNavigating" && !textIn(values, "navigationType").ends_with("ameDocument");
}

static std::vector<std::weak_ptr<Browser>>& started() {
  static auto& browsers = *new std::vector<std::weak_ptr<Browser>>;
  return browsers;
}
static BrowserProcess::Device device() {
  auto& profile = DeviceProfile::current();
  std::string languages;
  for (auto& language : profile.languages) languages += (languages.empty() ? "" : ",") + language;
  return {profile.isTablet, languages};
}
std::shared_ptr<Browser> Browser::running(double scale) {
  BrowserProcess::Servers servers{BrowserAuthorities::current(), BrowserProxies::current(),
                                  WebTransfer::hostOverrides()};
  std::erase_if(started(), [](auto& each) { return each.expired(); });
  for (auto& each : started()) {
    auto browser = each.lock();
    bool fits = browser->servers_ == servers && browser->device_ == device() && browser->scale_ == scale;
    std::lock_guard guard(browser->lock_);
    if (fits && !browser->hasGone_) return browser;
  }
  std::shared_ptr<Browser> browser(new Browser(servers, device(), scale));
  started().push_back(browser);
  return browser;
}

Browser::Browser(const BrowserProcess::Servers& servers, const BrowserProcess::Device& device, double scale)
    : servers_(servers), device_(device), scale_(scale), process_(servers, device, scale) {
  // Stops the reading threads when the program exits, even if pages still own their browser.
  static const bool ends = !atexit([] {
    for (auto& each : started())
      if (auto browser = each.lock()) browser->stopReading();
  });
  (void)ends;
  reader_ = std::thread([this] { serve(); });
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
void Browser::stopReading() {
  process_.fallSilent();
  if (reader_.joinable()) reader_.join();
}

// ---- commands

void Browser::submit(const char* command, const Dictionary& values, const std::string& session, Answer answer,
                     bool isForPage) {
  MutableDictionary message =
      as<NSMutableDictionary>(dictionaryOf({{"method", command}, {"params", values}})->mutableCopy());
  if (!session.empty()) message->setObjectForKey(session, "sessionId");
  std::unique_lock guard(lock_);
  auto page = isForPage ? pages_.find(session) : pages_.end();
  bool isDeaf = page != pages_.end() && (page->second.makesWay || page->second.question == Page::Open);
  if (hasGone_ || isDeaf) {
    guard.unlock();
    return answer ? answer(nullptr) : void();
  }
  message->setObjectForKey(box(++commands_), "id");
  if (answer) answers_[commands_] = {std::move(answer), isForPage ? session : ""};
  process_.write(NSJSONSerialization::dataWithJSONObject(message)->string() + '\0');
}
static Browser::Answer onMainThread(Browser::Answer answer) {
  return [answer](auto& result) { DispatchQueue::mainQueue()->async([answer, result] { answer(result); }); };
}
void Browser::send(const char* command, const Dictionary& values, const std::string& session, Answer answer) {
  submit(command, values, session, answer ? onMainThread(answer) : nullptr);
}
void Browser::ask(const char* command, const Dictionary& values, const std::string& session, Answer answer) {
  submit(command, values, session, onMainThread(answer), true);
}
std::optional<Dictionary> Browser::ask(const char* command, const Dictionary& values, const std::string& session,
                                       double patience, bool isForPage) {
  auto promise = std::make_shared<std::promise<Dictionary>>();
  auto answer = promise->get_future();
  submit(
      command, values, session, [promise](auto& result) { promise->set_value(result); }, isForPage);
  bool came = answer.wait_for(std::chrono::duration<double>(patience)) == std::future_status::ready;
  return came ? std::optional(answer.get()) : std::nullopt;
}

bool Browser::makesWay(const std::string& session) {
  std::lock_guard guard(lock_);
  auto page = pages_.find(session);
  return page != pages_.end() && page->second.makesWay;
}

// ---- events

void Browser::listen(const std::string& session, const std::string& window, Listener listener) {
  bool isThere = false;
  {
    std::lock_guard guard(lock_);
    pages_[session] = {window, std::make_shared<Listener>(std::move(listener))};
    isThere = windows_.count(window);
  }
  if (!isThere) notifyPage(session, "Target.detachedFromTarget", nullptr);
}
void Browser::forget(const std::string& session) {
  std::vector<std::string> left;
  {
    std::lock_guard guard(lock_);
    auto page = pages_.extract(session);
    for (auto& [name, window] : windows_)
      if (page && window.opener == page.mapped().window && !pages_.count(window.session)) left.push_back(name);
  }
  for (auto& window : left) close(window);
}

void Browser::serve() {
  for (std::string message; process_.read(message);)
    if (auto values = as<NSDictionary>(NSJSONSerialization::JSONObjectWithData(make<NSData>(message))))
      handleMessage(values);
  decltype(answers_) waiting;
  std::vector<std::string> sessions;
  {
    std::lock_guard guard(lock_);
    hasGone_ = true;
    waiting.swap(answers_);
    for (auto& [session, page] : pages_) sessions.push_back(session);
  }
  for (auto& [number, each] : waiting) each.answer(nullptr);
  for (auto& session : sessions) notifyPage(session, "", nullptr);
}

void Browser::handleMessage(const Dictionary& message) {
  auto event = textIn(message, "method"), session = textIn(message, "sessionId");
  auto values = as<NSDictionary>(message["params"]);
  if (!event.empty()) {
    trackNavigation(event, values, session);
    return handleUrgentEvent(event, values, session) ? void() : notifyPage(session, event, values);
  }
  Answer answer;
  {
    std::lock_guard guard(lock_);
    auto number = as<NSNumber>(message["id"]);
    auto waiting = number ? answers_.find(int(number->integerValue())) : answers_.end();
    if (waiting == answers_.end()) return;
    answer = std::move(waiting->second.answer);
    answers_.erase(waiting);
  }
  answer(as<NSDictionary>(message["result"]));
}

// From the start of a navigation until the new page is there, the old page doesn't respond, so commands to it are
// cancelled. Its open dialog is closed, otherwise the new page would never respond.
void Browser::trackNavigation(const std::string& event, const Dictionary& values, const std::string& session) {
  bool begins = leadsToAnotherPage(event, values);
  if (!begins && event != "Page.frameNavigated" && event != "Page.frameStoppedLoading") return;
  auto shown = as<NSDictionary>(values["frame"]);
  auto frame = shown ? textIn(shown, "id") : textIn(values, "frameId");
  {
    std::lock_guard guard(lock_);
    auto page = pages_.find(session);
    if (page == pages_.end() || page->second.window != frame) return;
    if (begins) page->second.next = textIn(values, "loaderId");
    if (shown && page->second.next != textIn(shown, "loaderId")) return;  // a later navigation has already started
    page->second.makesWay = begins;
  }
  if (!begins) return;
  cancelCommands(session);
  answer(session, false);
}
void Browser::cancelCommands(const std::string& session) {
  std::vector<Answer> vain;
  {
    std::lock_guard guard(lock_);
    for (auto& [number, waiting] : answers_)
      if (waiting.session == session) vain.push_back(std::exchange(waiting.answer, [](auto&) {}));
  }
  for (auto& answer : vain) answer(nullptr);
}

void Browser::letAsk(const std::string& session, bool mayAsk) {
  {
    std::lock_guard guard(lock_);
    if (auto page = pages_.find(session); page != pages_.end()) page->second.mayAsk = mayAsk;
  }
  if (!mayAsk) answer(session, false);
}
void Browser::answer(const std::string& session, bool agrees) {
  {
    std::lock_guard guard(lock_);
    auto page = pages_.find(session);
    if (page == pages_.end() || page->second.question != Page::Open) return;
    page->second.question = Page::Answered;
  }
  send("Page.handleJavaScriptDialog", dictionaryOf({{"accept", box(agrees)}}), session);
}
// Handles the opening and closing of a dialog. Returns true if it is one that the viewer answers. A page that is being
// replaced may not ask the viewer: the browser wouldn't wait for the answer, and the next page would never respond.
bool Browser::trackDialog(const std::string& event, const Dictionary& values, const std::string& session) {
  bool opens = event == "Page.javascriptDialogOpening";
  auto kind = textIn(values, "type");
  {
    std::lock_guard guard(lock_);
    auto found = pages_.find(session);
    if (found == pages_.end()) return false;
    auto& page = found->second;
    if (!opens) return std::exchange(page.question, Page::None) != Page::None;
    if (!page.mayAsk || page.makesWay || (kind != "alert" && kind != "confirm")) return false;
    page.question = Page::Open;
  }
  cancelCommands(session);  // the main thread may be blocked by a script that waits for this dialog
  return true;
}

void Browser::notifyPage(const std::string& session, const std::string& event, const Dictionary& values) {
  std::weak_ptr<Listener> listener;
  {
    std::lock_guard guard(lock_);
    auto page = pages_.find(session);
    if (page == pages_.end()) return;
    listener = page->second.listener;
  }
  DispatchQueue::mainQueue()->async([listener, event, values] {
    if (auto listening = listener.lock()) (*listening)(event, values);
  });
}

void Browser::open(Answer answer) {
  {
    std::lock_guard guard(lock_);
    ++coming_;
  }
  send("Target.createTarget", dictionaryOf({{"url", "about:blank"}, {"newWindow", box(true)}}), "", std::move(answer));
}
std::string Browser::sessionOf(const std::string& window) {
  std::lock_guard guard(lock_);
  auto found = windows_.find(window);
  return found == windows_.end() ? "" : found->second.session;
}
void Browser::close(const std::string& window) {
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
// once it is done, so the window is closed again then. Repeating the command at other times would do harm: each one
// gives a page that hangs another half a second.
void Browser::closeAgain(const std::string& window) {
  {
    std::lock_guard guard(lock_);
    auto found = windows_.find(window);
    if (found == windows_.end() || !found->second.isClosing) return;
  }
  close(window);
}
std::string Browser::listeningSessionOf(const std::string& window) {
  auto session = sessionOf(window);
  std::lock_guard guard(lock_);
  return pages_.count(session) ? session : "";
}

std::string Browser::takeDownload(const std::string& name) const {
  auto path = process_.downloads() + "/" + name;
  std::error_code missing;
  // A fast download may be complete before it can be cancelled.
  bool isTooLong = std::filesystem::file_size(path, missing) > maxResponseSizeInMemory;
  auto data = isTooLong ? nullptr : NSData::dataWithContentsOfFile(path);
  std::filesystem::remove(path, missing);
  return data ? data->string() : "";
}
void Browser::limitDownload(const Dictionary& values) {
  auto isTooLong = [&](const char* key) {
    auto bytes = as<NSNumber>(values[key]);
    return bytes && bytes->doubleValue() > maxResponseSizeInMemory;
  };
  if (textIn(values, "state") == "inProgress" && (isTooLong("totalBytes") || isTooLong("receivedBytes")))
    send("Browser.cancelDownload", dictionaryOf({{"guid", values["guid"]}}));
}

// Handles the opening, closing and changing of windows. Returns false for all other events. The page that has opened a
// window is notified, and decides whether to show it. A window without such a page is closed.
bool Browser::handleWindowEvent(const std::string& event, const Dictionary& values) {
  auto session = textIn(values, "sessionId");
  if (event == "Target.detachedFromTarget") {
    {
      std::lock_guard guard(lock_);
      std::erase_if(windows_, [&](auto& each) { return each.second.session == session; });
    }
    notifyPage(session, event, values);
    return true;
  }
  bool hasChanged = event == "Target.targetInfoChanged";
  if (!hasChanged && event != "Target.attachedToTarget") return false;
  auto window = as<NSDictionary>(values["targetInfo"]);
  auto name = textIn(window, "targetId"), opener = textIn(window, "openerId");
  if (hasChanged) return closeAgain(name), true;
  {
    std::lock_guard guard(lock_);
    windows_[name] = {session, opener};
    if (opener.empty() && coming_) return --coming_, true;
  }
  auto opening = listeningSessionOf(opener);
  if (opening.empty()) return close(name), true;
  cancelCommands(opening);  // the main thread may be blocked by a script that waits for this window
  notifyPage(opening, event, values);
  return true;
}
// Returns false if `window` is the name of a frame within a page.
bool Browser::passToPage(const std::string& window, const std::string& event, const Dictionary& values) {
  if (sessionOf(window).empty()) return false;
  auto session = listeningSessionOf(window);
  session.empty() ? close(window) : notifyPage(session, event, values);
  return true;
}

// A proxy that asks a second time has refused the login, so the request is cancelled instead of sending the same login
// forever.
Dictionary Browser::responseToChallenge(const Dictionary& values) {
  auto login = servers_.proxies.loginFor(as<NSDictionary>(values["authChallenge"]));
  if (!login || !loggedIn_.insert(textIn(values, "requestId")).second)
    return dictionaryOf({{"response", "CancelAuth"}});
  return dictionaryOf({{"response", "ProvideCredentials"}, {"username", login->user}, {"password", login->password}});
}

// Handles events that can't wait for the main thread, which may be blocked by a script that waits for the answer.
// Returns false if the event must also be passed to its page.
bool Browser::handleUrgentEvent(const std::string& event, const Dictionary& values, const std::string& session) {
  if (event == "Page.javascriptDialogClosed") return !trackDialog(event, values, session);
  if (event == "Page.javascriptDialogOpening") {
    if (trackDialog(event, values, session)) return false;
    auto kind = textIn(values, "type");  // declines `confirm` and `prompt`, but lets the viewer leave the page
    bool accepts = kind == "alert" || kind == "beforeunload";
    // If the page is replaced at this very moment, the browser ignores the answer, and the next page waits for it
    // forever. The window can't be used any more, so its listener is notified as if the browser had ended.
    submit("Page.handleJavaScriptDialog", dictionaryOf({{"accept", box(accepts)}}), session, [=, this](auto& result) {
      if (!result && makesWay(session)) notifyPage(session, "", nullptr);
    });
    return true;
  }
  if (handleWindowEvent(event, values)) return true;
  if (event == "Browser.downloadProgress") return limitDownload(values), true;
  if (event == "Fetch.authRequired") {
    send("Fetch.continueWithAuth",
         dictionaryOf({{"requestId", values["requestId"]}, {"authChallengeResponse", responseToChallenge(values)}}));
    return true;
  }
  if (event == "Page.screencastFrame")  // without this, the browser stops sending frames after a few
    send("Page.screencastFrameAck", dictionaryOf({{"sessionId", values["sessionId"]}}), session);
  if (event != "Fetch.requestPaused") return false;

  // The page of a window decides about the documents that this window loads. All other requests are allowed, except for
  // local files in frames.
  bool isPage = textIn(values, "resourceType") == "Document";
  if (isPage && passToPage(textIn(values, "frameId"), event, values)) return true;
  bool isFile = textIn(as<NSDictionary>(values["request"]), "url").starts_with("file:");
  if (isPage && isFile)
    send("Fetch.failRequest", dictionaryOf({{"requestId", values["requestId"]}, {"errorReason", "AccessDenied"}}));
  else
    send("Fetch.continueRequest", dictionaryOf({{"requestId", values["requestId"]}}));
  return true;
}
