#include "platform/UIKit/WebPages/BrowserWindow.h"

#include "platform/Foundation/RunLoops/DispatchQueue.h"
#include "platform/Runtime/KeepAlive.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(BrowserWindow)

void BrowserWindow::dealloc() {
  close();
  BrowserCommands::dealloc();
}

void BrowserWindow::notifyListeners(const BrowserEvent& event) {
  for (auto& each : std::vector(listeners_))
    if (auto listener = each.get()) event(*listener);
}

// ---- opening and closing

void BrowserWindow::open() {
  browser_ = Browser::running(scale_);
  browser_->openWindow([weak = Weak<BrowserWindow>(this), opening = std::weak_ptr(browser_)](auto& name) {
    auto window = weak.get();
    auto browser = opening.lock();
    if (!browser) return;
    if (!window || window->browser_ != browser)  // the window was closed meanwhile
      return name.empty() ? void() : browser->closeWindow(name);
    auto session = browser->sessionOf(name);
    session.empty() ? window->handleBrowserEnd() : window->attachToWindow(name, session);
  });
}
void BrowserWindow::showOpenedWindow(const OpenedWindow& opened, const BrowserWindow& opener) {
  browser_ = opener.browser_;
  attachToWindow(opened.name, opened.session);
}
void BrowserWindow::closeOpenedWindow(const OpenedWindow& opened) { browser_->closeWindow(opened.name); }
void BrowserWindow::refuseOpenedWindow(const OpenedWindow& opened) {
  // With close(), the window could disappear before it is resumed, and the page that has opened it would wait forever.
  auto script = "Object.defineProperty(window, 'closed', {value: true})";
  browser_->send("Runtime.evaluate", dictionaryOf({{"expression", script}}), opened.session);
  closeOpenedWindow(opened);
}

void BrowserWindow::attachToWindow(const std::string& name, const std::string& session) {
  name_ = name;
  session_ = session;
  browser_->addPage(session_, name_, ifAlive(this, [](auto& window, auto& event, auto& parameters) {
                      window.handleEvent(event, parameters);
                    }));
  browser_->setAllowsDialogs(session_, allowsDialogs_);
  send("Page.enable");
  send("Network.enable", dictionaryOf({{"maxTotalBufferSize", box(0)}, {"maxResourceBufferSize", box(0)}}));
  send("Network.setBypassServiceWorker",
       dictionaryOf({{"bypass", box(true)}}));  // requests that a service worker answers can't be paused
  send("Emulation.setTouchEmulationEnabled", dictionaryOf({{"enabled", box(true)}, {"maxTouchPoints", box(5)}}));
  send("Emulation.setFocusEmulationEnabled", dictionaryOf({{"enabled", box(true)}}));
  send("Emulation.setLocaleOverride", dictionaryOf({{"locale", DeviceProfile::current().locale}}));
  notifyListeners([](auto& listener) { listener.windowWillOpen(); });
  sendToBrowser("Browser.getVersion", dictionaryOf({}), ifAlive(this, [name](auto& window, auto& version) {
                  if (window.name_ != name) return;
                  window.overrideClientHints(version);
                  window.resumeWindow();
                }));
}
// The browser crashes the window's initial empty page if it is left before it has loaded. So the window counts as open
// only after that page has run a script.
void BrowserWindow::resumeWindow() {
  send("Runtime.runIfWaitingForDebugger");
  waitForPage(ifAlive(this, [name = name_](auto& window) {
    if (window.name_ != name) return;
    window.isOpen_ = true;
    window.notifyListeners([](auto& listener) { listener.windowDidOpen(); });
  }));
}
// The browser's user agent is set when it starts, but its client hints would still call it a headless browser, so they
// are replaced here.
void BrowserWindow::overrideClientHints(const Dictionary& version) {
  auto product = textIn(version, "product");  // for example "Product/1.2.3.4"
  auto fullVersion = product.substr(product.find('/') + 1);
  auto mainVersion = fullVersion.substr(0, fullVersion.find('.'));
  bool isMobile = !DeviceProfile::current().isTablet;
  clientHints_.set("sec-ch-ua", "\"Chromium\";v=\"" + mainVersion + "\"");
  clientHints_.set("sec-ch-ua-mobile", isMobile ? "?1" : "?0");
  auto brands = [](const std::string& number) {
    return arrayOf(dictionaryOf({{"brand", "Chromium"}, {"version", number}}));
  };
  auto metadata = dictionaryOf({{"brands", brands(mainVersion)},
                                {"fullVersionList", brands(fullVersion)},
                                {"mobile", box(isMobile)},
                                {"platform", "Linux"},
                                {"platformVersion", ""},
                                {"architecture", ""},
                                {"model", ""}});
  send("Emulation.setUserAgentOverride",
       dictionaryOf({{"userAgent", textIn(version, "userAgent")}, {"userAgentMetadata", metadata}}));
}
void BrowserWindow::close(const Ref<NSError>& error) {
  if (!session_.empty()) browser_->removePage(session_);
  if (!name_.empty()) browser_->closeWindow(name_);
  browser_.reset();
  name_ = session_ = "";
  isOpen_ = false;
  reportPageEnd(error);
}
void BrowserWindow::handleBrowserEnd() {
  close(urlError(NSURLErrorUnknown,
                 "The browser that shows web pages (chromium-headless-shell) has ended, or is missing."));
}
void BrowserWindow::reportPageEnd(const Ref<NSError>& error) {
  isUnresponsive_ = false;
  notifyListeners([&](auto& listener) { listener.pageDidEnd(error); });
  hasPage_ = false;
}

// ---- events

void BrowserWindow::handleEvent(const std::string& event, const Dictionary& parameters) {
  KeepAlive alive(this);
  if (event.empty()) return handleBrowserEnd();
  if (event == "Inspector.targetCrashed")
    return reportPageEnd(urlError(NSURLErrorUnknown, "The page has broken down."));
  if (event == "Page.frameNavigated")
    if (auto frame = as<NSDictionary>(parameters["frame"]); textIn(frame, "id") == name_) return handleNewPage(frame);
  if (event == "Page.documentOpened") isBlank_ = false;
  if (auto decoded = decodeEvent(event, parameters, name_)) notifyListeners(decoded);
}
void BrowserWindow::handleNewPage(const Dictionary& frame) {
  bool isErrorPage = !textIn(frame, "unreachableUrl").empty();  // the browser's own, since the page can't be loaded
  if (isErrorPage) return reportPageEnd(nullptr);
  hasPage_ = true;
  isBlank_ = isPlaceholder_ = textIn(frame, "url") == "about:blank";
  notifyListeners([](auto& listener) { listener.pageDidChange(); });
}

// ---- dialogs and scripts

void BrowserWindow::setAllowsDialogs(bool allowsDialogs) {
  allowsDialogs_ = allowsDialogs;
  if (!session_.empty()) browser_->setAllowsDialogs(session_, allowsDialogs);
}
void BrowserWindow::answerDialog(bool accepts) {
  if (!session_.empty()) browser_->answerDialog(session_, accepts);
}

// If the page doesn't respond in time, further scripts fail at once until it responds again, so that the application
// doesn't wait for each of them.
String BrowserWindow::evaluate(const String& script) {
  constexpr double timeout = 2, scriptLimit = 1000;  // in seconds, and in milliseconds
  if (session_.empty() || isUnresponsive_) return "";
  auto evaluation = browser_->sendAndWait(
      "Runtime.evaluate", dictionaryOf({{"expression", script}, {"timeout", box(scriptLimit)}}), session_, timeout);
  if (!evaluation) {
    isUnresponsive_ = true;
    waitForPage(ifAlive(this, [](auto& window) { window.isUnresponsive_ = false; }));
  }
  return resultOf(evaluation.value_or(nullptr));
}
void BrowserWindow::evaluate(const String& script, std::function<void(const String& result)> completion) {
  if (session_.empty()) return DispatchQueue::mainQueue()->async([completion] { completion(""); });
  send(
      "Runtime.evaluate", dictionaryOf({{"expression", script}}),
      [completion](auto& evaluation) { completion(resultOf(evaluation)); }, IfPageIsBusy::Fail);
}

void BrowserWindow::stopScripts() {
  if (!hasPage_) return;
  auto responds = [&](double timeout) {
    return browser_->sendAndWait("Runtime.evaluate", dictionaryOf({{"expression", "1"}}), session_, timeout);
  };
  browser_->setAllowsDialogs(session_, false);
  if (isUnresponsive_ || !responds(0.5)) {
    send("Runtime.terminateExecution");
    if (!responds(1)) return close();
  }
  browser_->setAllowsDialogs(session_, allowsDialogs_);
}
