#include "platform/UIKit/WebPages/BrowserWindow.h"

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(BrowserWindow)

void BrowserWindow::dealloc() {
  close();
  NSObject::dealloc();
}

void BrowserWindow::notifyListeners(const std::function<void(Listener&)>& tell) {
  for (auto& each : std::vector(listeners_))
    if (auto listener = each.get()) tell(*listener);
}

// ---- opening and closing

static std::string nameOf(const Dictionary& opened) {
  return textIn(as<NSDictionary>(opened["targetInfo"]), "targetId");
}
void BrowserWindow::closeOpened(const Dictionary& opened) { browser_->close(nameOf(opened)); }
void BrowserWindow::refuse(const Dictionary& opened) {
  browser_->send("Runtime.evaluate", dictionaryOf({{"expression", "close()"}}), textIn(opened, "sessionId"));
  closeOpened(opened);
}

void BrowserWindow::open() {
  browser_ = Browser::running(scale_);
  auto made = [weak = Weak<BrowserWindow>(this), its = std::weak_ptr(browser_)](const Dictionary& target) {
    auto window = weak.get();
    auto browser = its.lock();
    if (!browser) return;
    if (!window || window->browser_ != browser)  // the window was closed meanwhile
      return target ? browser->close(textIn(target, "targetId")) : void();
    auto name = textIn(target, "targetId"), session = browser->sessionOf(name);
    session.empty() ? window->browserHasGone() : window->attachToWindow(name, session);
  };
  browser_->open(made);
}
void BrowserWindow::take(const Dictionary& opened, const BrowserWindow& opener) {
  browser_ = opener.browser_;
  attachToWindow(nameOf(opened), textIn(opened, "sessionId"));
}
void BrowserWindow::attachToWindow(const std::string& name, const std::string& session) {
  name_ = name;
  session_ = session;
  browser_->listen(session_, name_, [weak = Weak<BrowserWindow>(this)](auto& event, auto& values) {
    if (auto window = weak.get()) window->handleEvent(event, values);
  });
  browser_->letAsk(session_, mayAsk_);
  send("Page.enable");
  send("Network.enable", dictionaryOf({{"maxTotalBufferSize", box(0)}, {"maxResourceBufferSize", box(0)}}));
  send("Network.setBypassServiceWorker",
       dictionaryOf({{"bypass", box(true)}}));  // requests that a service worker answers can't be paused
  send("Emulation.setTouchEmulationEnabled", dictionaryOf({{"enabled", box(true)}, {"maxTouchPoints", box(5)}}));
  send("Emulation.setFocusEmulationEnabled", dictionaryOf({{"enabled", box(true)}}));
  send("Emulation.setLocaleOverride", dictionaryOf({{"locale", DeviceProfile::current().locale}}));
  notifyListeners([](auto& listener) { listener.windowOpens(); });
  browser_->send("Browser.getVersion", dictionaryOf({}), "", toldTo(this, [name](auto& window, auto& browser) {
                   if (!window.is(name)) return;
                   window.overrideClientHints(browser);
                   window.resumeWindow();
                 }));
}
// The browser crashes the window's initial empty page if it is left before it has loaded. So the window counts as open
// only after that page has run a script.
void BrowserWindow::resumeWindow() {
  send("Runtime.runIfWaitingForDebugger");
  send("Runtime.evaluate", dictionaryOf({{"expression", "1"}}), toldTo(this, [name = name_](auto& window, auto&) {
         if (!window.is(name)) return;
         window.isOpen_ = true;
         window.notifyListeners([](auto& listener) { listener.windowIsOpen(); });
       }));
}
// The browser's user agent is set when it starts, but its client hints would still call it a headless browser, so they
// are replaced here.
void BrowserWindow::overrideClientHints(const Dictionary& browser) {
  auto product = textIn(browser, "product");  // for example "Product/1.2.3.4"
  auto version = product.substr(product.find('/') + 1);
  auto called = [](const std::string& version) {
    return arrayOf(dictionaryOf({{"brand", "Chromium"}, {"version", version}}));
  };
  auto mainVersion = version.substr(0, version.find('.'));
  bool isMobile = !DeviceProfile::current().isTablet;
  hints_ = dictionaryOf(
      {{"sec-ch-ua", "\"Chromium\";v=\"" + mainVersion + "\""}, {"sec-ch-ua-mobile", isMobile ? "?1" : "?0"}});
  auto hints = dictionaryOf({{"brands", called(mainVersion)},
                             {"fullVersionList", called(version)},
                             {"mobile", box(isMobile)},
                             {"platform", "Linux"},
                             {"platformVersion", ""},
                             {"architecture", ""},
                             {"model", ""}});
  send("Emulation.setUserAgentOverride",
       dictionaryOf({{"userAgent", textIn(browser, "userAgent")}, {"userAgentMetadata", hints}}));
}
void BrowserWindow::close(const Ref<NSError>& why) {
  if (!session_.empty()) browser_->forget(session_);
  if (!name_.empty()) browser_->close(name_);
  browser_.reset();
  name_ = session_ = "";
  isOpen_ = false;
  reportLostPage(why);
}
void BrowserWindow::browserHasGone() {
  close(urlError(NSURLErrorUnknown,
                 "The browser that shows web pages (chromium-headless-shell) has ended, or is missing."));
}
void BrowserWindow::reportLostPage(const Ref<NSError>& why) {
  isStuck_ = false;
  notifyListeners([&](auto& listener) { listener.pageGoes(why); });
  hasPage_ = false;
}

// ---- events

void BrowserWindow::handleEvent(const std::string& event, const Dictionary& values) {
  KeepAlive alive(this);
  if (event.empty()) return browserHasGone();
  if (event == "Inspector.targetCrashed")
    return reportLostPage(urlError(NSURLErrorUnknown, "The page has broken down."));
  if (event == "Page.frameNavigated")
    if (auto frame = as<NSDictionary>(values["frame"]); is(textIn(frame, "id"))) return handleNewPage(frame);
  if (event == "Page.documentOpened") isBlank_ = false;
  notifyListeners([&](auto& listener) { listener.hears(event, values); });
}
void BrowserWindow::handleNewPage(const Dictionary& frame) {
  bool isMissing = !textIn(frame, "unreachableUrl").empty();  // the browser shows an error page of its own
  if (isMissing) return reportLostPage(nullptr);
  hasPage_ = true;
  isBlank_ = isPlaceholder_ = textIn(frame, "url") == "about:blank";
  notifyListeners([](auto& listener) { listener.pageArrives(); });
}

// ---- commands

void BrowserWindow::send(const char* command, const Dictionary& values, Browser::Answer answer) {
  if (!session_.empty()) browser_->send(command, values ? values : dictionaryOf({}), session_, std::move(answer));
}
void BrowserWindow::ask(const char* command, const Dictionary& values, Browser::Answer answer) {
  if (!session_.empty()) browser_->ask(command, values, session_, std::move(answer));
}
std::optional<Dictionary> BrowserWindow::ask(const char* command, const Dictionary& values, double patience) {
  return session_.empty() ? std::nullopt : browser_->ask(command, values, session_, patience);
}
std::optional<Dictionary> BrowserWindow::history(double patience) {
  if (session_.empty()) return {};
  return browser_->ask("Page.getNavigationHistory", dictionaryOf({}), session_, patience, false);
}
void BrowserWindow::sendToBrowser(const char* command, const Dictionary& values, Browser::Answer answer) {
  if (browser_) browser_->send(command, values, "", std::move(answer));
}

void BrowserWindow::letAsk(bool mayAsk) {
  mayAsk_ = mayAsk;
  if (!session_.empty()) browser_->letAsk(session_, mayAsk);
}
void BrowserWindow::answer(bool agrees) {
  if (!session_.empty()) browser_->answer(session_, agrees);
}

// Returns the result in the browser's answer to a script as a string. An answer to a script that has failed has none.
static String resultIn(const Dictionary& answer) {
  auto result = answer && !answer["exceptionDetails"] ? as<NSDictionary>(answer["result"]) : nullptr;
  auto kind = textIn(result, "type");
  if (kind == "string") return textIn(result, "value");
  if (kind == "number") return textIn(result, "description");
  if (kind == "boolean") return as<NSNumber>(result["value"])->boolValue() ? "true" : "false";
  return "";
}
// If the page doesn't respond in time, further scripts fail at once until it responds again, so that the application
// doesn't wait for each of them.
String BrowserWindow::evaluate(const String& script) {
  constexpr double patience = 2;
  if (session_.empty() || isStuck_) return "";
  auto told = ask("Runtime.evaluate",
                  dictionaryOf({{"expression", script}, {"userGesture", box(true)}, {"timeout", box(patience * 500)}}),
                  patience);
  if (!told) {
    isStuck_ = true;
    send("Runtime.evaluate", dictionaryOf({{"expression", "1"}}),
         toldTo(this, [](auto& window, auto&) { window.isStuck_ = false; }));
  }
  return resultIn(told.value_or(nullptr));
}
void BrowserWindow::evaluate(const String& script, std::function<void(const String& result)> completion) {
  if (session_.empty()) return DispatchQueue::mainQueue()->async([completion] { completion(""); });
  ask("Runtime.evaluate", dictionaryOf({{"expression", script}, {"userGesture", box(true)}}),
      [completion](auto& answer) { completion(resultIn(answer)); });
}

// Closes the page's dialog and stops a script that never ends, since both would keep the next page from loading. If the
// page still doesn't respond, its window is closed.
void BrowserWindow::freeFromScripts() {
  if (!hasPage_) return;
  auto answers = [&](double patience) {
    return ask("Runtime.evaluate", dictionaryOf({{"expression", "1"}}), patience).has_value();
  };
  browser_->letAsk(session_, false);
  if (isStuck_ || !answers(0.5)) {
    send("Runtime.terminateExecution");
    if (!answers(1)) return close();
  }
  browser_->letAsk(session_, mayAsk_);
}
