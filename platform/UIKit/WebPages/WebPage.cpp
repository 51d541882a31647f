#include "platform/UIKit/WebPages/WebPage.h"

#include <algorithm>

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/WebPages/Browser.h"

IMPLEMENT(WebPage)

void WebPage::close() {
  owner_ = nullptr;
  cancelPreviousPerformRequestsWithTarget(this);
  closeWindow();
}
void WebPage::dealloc() {
  closeWindow();
  NSObject::dealloc();
}

// ---- steps of the application

Ref<NSURLRequest> WebPage::requestFor(const std::string& address) {
  auto url = NSURL::URLWithString(address);
  return make<NSURLRequest>(url ? url : NSURL::URLWithString(addPercentEscapes(address, "%#")));
}
bool WebPage::isOfPage(const std::string& address) {
  static constexpr std::string_view all[] = {"http:", "https:", "file:", "about:", "data:", "blob:", "chrome-error:"};
  return std::any_of(std::begin(all), std::end(all), [&](auto scheme) { return address.starts_with(scheme); });
}

void WebPage::load(const Ref<NSURLRequest>& asked) {
  auto request = as<NSURLRequest>(asked->copy());  // as it is now
  latest_ = request;
  auto address = request->URL() ? request->URL()->absoluteString() : "";
  plan({UIWebViewNavigationTypeOther, request, nullptr, "Page.navigate", dictionaryOf({{"url", address}})});
}
void WebPage::load(const String& html, const Ref<NSURL>& address) {
  auto at = address ? address : NSURL::URLWithString("http://localhost/");  // nobody is asked for it
  plan({UIWebViewNavigationTypeOther, make<NSURLRequest>(at), html ? html : "", "Page.navigate",
        dictionaryOf({{"url", at->absoluteString()}})});
}
void WebPage::reload() {
  auto history = this->history();
  if (history.has(history.at))
    plan({UIWebViewNavigationTypeReload, requestFor(history.entries[size_t(history.at)].address), nullptr,
          "Page.reload", dictionaryOf({})});
  else if (latest_)  // the browser has gone
    load(latest_);
}

WebPage::History WebPage::history() const {
  constexpr double patience = 1;
  History history;
  auto told = session_.empty() ? std::nullopt
                               : browser_->ask("Page.getNavigationHistory", dictionaryOf({}), session_, patience);
  if (!told || !*told) return history;
  history.at = as<NSNumber>((*told)["currentIndex"])->integerValue();
  auto entries = as<NSArray>((*told)["entries"]);
  for (auto& each : entries) {
    auto entry = as<NSDictionary>(each);
    history.entries.push_back({as<NSNumber>(entry["id"])->integerValue(), textIn(entry, "url")});
    if (goesTo_ && history.entries.back().number == goesTo_) history.at = int64_t(history.entries.size()) - 1;
  }
  return history;
}
bool WebPage::History::has(int64_t index) const {
  if (index < 0 || index >= int64_t(entries.size())) return false;
  return index > 0 || entries[0].address != "about:blank";  // with which windows begin
}
bool WebPage::canMoveInHistory(int64_t steps) const {
  auto history = this->history();
  return history.has(history.at + steps);
}
void WebPage::moveInHistory(int64_t steps) {
  auto history = this->history();
  if (!history.has(history.at + steps)) return;
  auto& entry = history.entries[size_t(history.at + steps)];
  goesTo_ = entry.number;
  plan({UIWebViewNavigationTypeBackForward, requestFor(entry.address), nullptr, "Page.navigateToHistoryEntry",
        dictionaryOf({{"entryId", box(entry.number)}})});
}

void WebPage::plan(Step step) {
  planned_ = std::move(step);
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "begin", nullptr);
  performSelectorWithObjectAfterDelayInModes(this, "begin", nullptr, 0, arrayOf(NSRunLoopCommonModes));
}
void WebPage::begin() {
  if (!owner_ || !planned_) return;
  auto step = *std::exchange(planned_, std::nullopt);
  if (!owner_->pageMayGo(step.request, step.type) || !owner_) {
    goesTo_ = 0;
    return;
  }
  beginLoading();
  if (!owner_) return;
  auto address = step.request->URL() ? step.request->URL()->absoluteString()->utf8() : "";
  if (!isOfPage(address)) return end(urlError(address.empty() ? NSURLErrorBadURL : NSURLErrorUnsupportedURL));
  if (step.request->URL()->isFileURL()) files_.push_back(step.request->URL()->path()->utf8());
  performSelectorWithObjectAfterDelayInModes(this, "giveUp", nullptr, step.request->timeoutInterval(),
                                             arrayOf(NSRunLoopCommonModes));
  if (hasPage_) freeFromScripts();
  sent_ = std::move(step);
  if (!browser_)
    openWindow();
  else if (isOpen_)
    sendStep();
}
void WebPage::sendStep() {
  Weak<WebPage> weak = this;
  browser_->send(sent_->command, sent_->values, session_, [weak](auto& result) {
    auto page = weak.get();
    if (page && page->sent_ && !result) page->end(urlError(NSURLErrorBadURL));  // it hasn't even begun
  });
}
void WebPage::giveUp() {
  if (!isLoading_) return;
  send("Page.stopLoading", dictionaryOf({}));
  end(urlError(NSURLErrorTimedOut));
}

void WebPage::beginLoading() {
  isLoading_ = true;
  if (owner_) owner_->pageBegins();
}
void WebPage::end(const Ref<NSError>& error) {
  Ref<WebPage> alive = this;
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "giveUp", nullptr);
  isLoading_ = false;
  sent_.reset();
  goesTo_ = 0;
  if (owner_) owner_->pageEnds(error);
}

// ---- its window in the browser

void WebPage::openWindow() {
  browser_ = Browser::running(look_->scale);
  Weak<WebPage> weak = this;
  std::weak_ptr<Browser> its = browser_;
  auto attach = [weak, its](const Dictionary& made) {
    auto page = weak.get();
    auto browser = its.lock();
    if (!browser) return;
    if (!page || !page->owner_) return browser->send("Target.closeTarget", made ? made : dictionaryOf({}));
    if (!made) return page->browserHasGone();
    page->window_ = textIn(made, "targetId");
    browser->send("Target.attachToTarget", dictionaryOf({{"targetId", made["targetId"]}, {"flatten", box(true)}}), "",
                  [weak](auto& attached) {
                    auto page = weak.get();
                    if (page && page->owner_)
                      attached ? page->windowIsOpen(textIn(attached, "sessionId")) : page->browserHasGone();
                  });
  };
  browser_->send("Target.createTarget", dictionaryOf({{"url", "about:blank"}, {"newWindow", box(true)}}), "", attach);
}
void WebPage::windowIsOpen(const std::string& session) {
  session_ = session;
  Weak<WebPage> weak = this;
  browser_->listen(session_, window_, [weak](auto& event, auto& values) {
    if (auto page = weak.get()) page->hear(event, values);
  });
  send("Page.enable", dictionaryOf({}));
  send("Network.enable", dictionaryOf({{"maxTotalBufferSize", box(0)}, {"maxResourceBufferSize", box(0)}}));
  send("Emulation.setTouchEmulationEnabled", dictionaryOf({{"enabled", box(true)}, {"maxTouchPoints", box(5)}}));
  send("Emulation.setFocusEmulationEnabled", dictionaryOf({{"enabled", box(true)}}));
  watchFields();
  showLook();
  if (isShown_) showPictures();
  // The empty page that it begins with breaks down when it is left before it is there.
  browser_->send("Runtime.evaluate", dictionaryOf({{"expression", "1"}}), session_, [weak](auto&) {
    auto page = weak.get();
    if (!page || !page->owner_) return;
    page->isOpen_ = true;
    if (page->sent_) page->sendStep();
  });
}
void WebPage::closeWindow() {
  if (browser_ && !session_.empty()) {
    browser_->forget(session_);
    browser_->send("Target.closeTarget", dictionaryOf({{"targetId", window_}}));
  }
  browser_.reset();
  window_ = session_ = "";
  isOpen_ = hasPage_ = isStuck_ = isLooking_ = isFeeling_ = false;
  touches_.clear();
  leavesField();
}
void WebPage::browserHasGone() {
  bool mattered = isLoading_ || hasPage_;
  closeWindow();
  if (!mattered) return;
  Ref<NSError> error;
  NSError::report(&error, NSURLErrorDomain, NSURLErrorUnknown,
                  "The browser that shows web pages (chromium-headless-shell) has ended, or is missing.");
  end(error);
}
void WebPage::send(const char* command, const Dictionary& values) {
  if (!session_.empty()) browser_->send(command, values, session_);
}

// ---- scripts

// One that doesn't end is stopped. When the page is too busy to begin with it, others needn't wait as long.
String WebPage::evaluate(const String& script) {
  constexpr double patience = 2;
  if (session_.empty() || isStuck_) return "";
  auto told = browser_->ask(
      "Runtime.evaluate",
      dictionaryOf({{"expression", script}, {"userGesture", box(true)}, {"timeout", box(patience * 500)}}), session_,
      patience);
  if (!told) {
    isStuck_ = true;
    Weak<WebPage> weak = this;
    browser_->send("Runtime.evaluate", dictionaryOf({{"expression", "1"}}), session_, [weak](auto&) {
      if (auto page = weak.get()) page->isStuck_ = false;
    });
  }
  auto result = told && *told && !(*told)["exceptionDetails"] ? as<NSDictionary>((*told)["result"]) : nullptr;
  auto kind = textIn(result, "type");
  if (kind == "string") return textIn(result, "value");
  if (kind == "number") return textIn(result, "description");
  if (kind == "boolean") return as<NSNumber>(result["value"])->boolValue() ? "true" : "false";
  return "";
}

// A page that never comes to an end would keep the next one from coming. One that can't be stopped loses its window.
void WebPage::freeFromScripts() {
  auto answers = [&](double patience) {
    return browser_->ask("Runtime.evaluate", dictionaryOf({{"expression", "1"}}), session_, patience).has_value();
  };
  if (!isStuck_ && answers(0.5)) return;
  send("Runtime.terminateExecution", dictionaryOf({}));
  if (!answers(1)) closeWindow();
}
