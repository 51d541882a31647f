#include "platform/UIKit/WebPages/PageLoads.h"

#include <algorithm>

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/Text/Base64.h"
#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(PageLoads)

// ---- loads that the application requests

Ref<NSURLRequest> PageLoads::requestFor(const std::string& address) {
  return make<NSURLRequest>(NSURL::URLWithString(addMissingEscapes(address)));
}
bool PageLoads::isOfPage(const std::string& address) {
  static constexpr std::string_view all[] = {"http:", "https:", "file:", "about:", "data:", "blob:", "chrome-error:"};
  return std::any_of(std::begin(all), std::end(all), [&](auto scheme) { return address.starts_with(scheme); });
}

void PageLoads::load(const Ref<NSURLRequest>& asked) {
  auto request = as<NSURLRequest>(asked->copy());  // the caller may change its request later
  latest_ = request;
  auto address = request->URL() ? request->URL()->absoluteString() : "";
  plan({UIWebViewNavigationTypeOther, request, nullptr, "Page.navigate", dictionaryOf({{"url", address}})});
}
void PageLoads::load(const String& html, const Ref<NSURL>& address) {
  auto at = address ? address : NSURL::URLWithString("http://localhost/");  // no request is sent to this address
  plan({UIWebViewNavigationTypeOther, make<NSURLRequest>(at), html ? html : "", "Page.navigate",
        dictionaryOf({{"url", at->absoluteString()}})});
}
void PageLoads::reload() {
  auto history = this->history();
  if (history.has(history.at))
    plan({UIWebViewNavigationTypeReload, requestFor(history.entries[size_t(history.at)].address), nullptr,
          "Page.reload", dictionaryOf({})});
  else if (latest_)  // the browser has ended, and its history with it
    load(latest_);
}

void PageLoads::beginsWith(const std::string& address) { wish_ = {address, "anchorClick"}; }
void PageLoads::show(const std::string& html, const std::string& address) {
  planned_ = {UIWebViewNavigationTypeOther, requestFor(address), html, "Page.navigate",
              dictionaryOf({{"url", address}})};
  planned_->isAllowed = true;
  begin();
}

int64_t PageLoads::destination() const {
  if (planned_) return planned_->entry;
  if (sent_) return sent_->entry;
  return isLoading_ ? load_.entry : 0;
}
// While a step through the history is loading, the next step starts from its destination. Entries that have failed are
// left out, so that the viewer gets past them. For example, the browser has no copy of a page that came from a form.
PageLoads::History PageLoads::history() const {
  constexpr double patience = 1;
  History history;
  auto told = window_->history(patience);
  if (!told || !*told) return history;
  auto current = as<NSNumber>((*told)["currentIndex"])->integerValue(), next = destination();
  auto entries = as<NSArray>((*told)["entries"]);
  for (size_t i = 0; i < entries->count(); ++i) {
    auto entry = as<NSDictionary>(entries[i]);
    auto number = as<NSNumber>(entry["id"])->integerValue();
    bool isHere = next ? number == next : int64_t(i) == current;
    if (!isHere && unreachable_.count(number)) continue;
    if (isHere) history.at = int64_t(history.entries.size());
    history.entries.push_back({number, textIn(entry, "url")});
  }
  return history;
}
bool PageLoads::History::has(int64_t index) const {
  if (index < 0 || index >= int64_t(entries.size())) return false;
  return index > 0 || entries[0].address != "about:blank";  // each window starts with this page
}
bool PageLoads::canMoveInHistory(int64_t steps) const {
  auto history = this->history();
  return history.has(history.at + steps);
}
void PageLoads::moveInHistory(int64_t steps) {
  auto history = this->history();
  if (!history.has(history.at + steps)) return;
  auto& entry = history.entries[size_t(history.at + steps)];
  plan({UIWebViewNavigationTypeBackForward, requestFor(entry.address), nullptr, "Page.navigateToHistoryEntry",
        dictionaryOf({{"entryId", box(entry.number)}}), entry.number});
}

void PageLoads::plan(Step step) {
  planned_ = std::move(step);
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "begin", nullptr);
  performSelectorWithObjectAfterDelayInModes(this, "begin", nullptr, 0, arrayOf(NSRunLoopCommonModes));
}
bool PageLoads::mayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) const {
  auto owner = owner_.get();
  return owner && owner->pageMayGo(request, type);
}
static String pathOfFile(const Ref<NSURL>& url) {
  return url->isFileURL() ? url->path() : nullptr;
}  // null if the path isn't valid text
void PageLoads::begin() {
  if (!planned_) return;
  auto step = *std::exchange(planned_, std::nullopt);
  if (!step.isAllowed && !mayGo(step.request, step.type)) return;
  beginLoading();
  auto address = step.request->URL() ? step.request->URL()->absoluteString()->utf8() : "";
  if (!isOfPage(address)) return end(urlError(address.empty() ? NSURLErrorBadURL : NSURLErrorUnsupportedURL));
  if (auto file = pathOfFile(step.request->URL())) files_.push_back(file->utf8());
  performSelectorWithObjectAfterDelayInModes(this, "giveUp", nullptr, step.request->timeoutInterval(),
                                             arrayOf(NSRunLoopCommonModes));
  window_->freeFromScripts();
  sent_ = std::move(step);
  if (window_->isOpen()) return sendStep();
  if (!window_->opens()) window_->open();
}
void PageLoads::windowIsOpen() {
  if (sent_) sendStep();
}
void PageLoads::sendStep() {
  window_->send(sent_->command, sent_->values, toldTo(this, [values = sent_->values](auto& loads, auto& result) {
                  bool isLatest = loads.sent_ && loads.sent_->values == values;
                  if (isLatest && !result)
                    loads.end(urlError(NSURLErrorBadURL));  // the browser has refused to start it
                }));
}
void PageLoads::giveUp() {
  if (!isLoading_) return;
  window_->send("Page.stopLoading");
  end(urlError(NSURLErrorTimedOut));
}

void PageLoads::beginLoading() {
  isLoading_ = true;
  if (auto owner = owner_.get()) owner->pageBegins();
}
void PageLoads::end(const Ref<NSError>& error) {
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "giveUp", nullptr);
  if (error) unreachable_.insert(sent_ ? sent_->entry : load_.entry);
  isLoading_ = false;
  sent_.reset();
  if (auto owner = owner_.get()) owner->pageEnds(error);
}

// ---- events

void PageLoads::hears(const std::string& event, const Dictionary& values) {
  static constexpr std::pair<std::string_view, void (PageLoads::*)(const Dictionary&)> hearings[] = {
      {"Page.frameRequestedNavigation", &PageLoads::handleRequestedNavigation},
      {"Page.frameStartedNavigating", &PageLoads::handleStartedNavigation},
      {"Fetch.requestPaused", &PageLoads::handlePausedRequest},
      {"Network.requestWillBeSent", &PageLoads::handleForeignAddress},
      {"Network.loadingFailed", &PageLoads::handleFailedLoad},
      {"Page.frameStoppedLoading", &PageLoads::handleStoppedLoading}};
  for (auto& [name, hearing] : hearings)
    if (name == event) return (this->*hearing)(values);
}

// A navigation causes three events: the page requests it (`handleRequestedNavigation`), the browser starts it
// (`handleStartedNavigation`), and its first request is paused until it is allowed (`handlePausedRequest`).
void PageLoads::handleRequestedNavigation(const Dictionary& values) {
  if (window_->is(textIn(values, "frameId")) && textIn(values, "disposition") == "currentTab")
    wish_ = {textIn(values, "url"), textIn(values, "reason")};
}
static UIWebViewNavigationType typeOf(std::string_view reason) {
  if (reason == "anchorClick") return UIWebViewNavigationTypeLinkClicked;
  if (reason.starts_with("formSubmission")) return UIWebViewNavigationTypeFormSubmitted;
  return reason == "reload" ? UIWebViewNavigationTypeReload : UIWebViewNavigationTypeOther;
}
void PageLoads::handleStartedNavigation(const Dictionary& values) {
  bool isMove = textIn(values, "navigationType").starts_with("history");
  if (!window_->is(textIn(values, "frameId"))) {
    // A step back may change only a frame, such as that of a bank. The page itself stays, so no other event ends this
    // load.
    if (isMove && sent_ && sent_->entry) end(nullptr);
    return;
  }
  auto wish = std::exchange(wish_, {});
  bool isWish = wish.address == textIn(values, "url");
  wayOut_.reset();
  load_ = {};
  load_.name = textIn(values, "loaderId");
  loads_.insert(load_.name);
  load_.type = isMove ? UIWebViewNavigationTypeBackForward : typeOf(wish.reason);
  if (!sent_ || isWish) return;
  load_.step = std::exchange(sent_, std::nullopt);
  load_.type = load_.step->type;
  load_.entry = load_.step->entry;
  load_.keepsPage = load_.type != UIWebViewNavigationTypeOther;
}

static std::string siteOf(const Ref<NSURL>& url) {
  auto scheme = url->scheme(), host = url->host();
  return (scheme ? scheme->utf8() : "") + "://" + (host ? host->lowercaseString()->utf8() : "");
}
void PageLoads::handlePausedRequest(const Dictionary& values) {
  if (values["responseErrorReason"]) return handleFailedResponse(values);
  auto load = textIn(values, "networkId");
  auto status = as<NSNumber>(values["responseStatusCode"]);
  bool hasContent = !status || status->integerValue() != 204;
  if (!hasContent && load == load_.name) load_.state = Load::Refused;
  bool isFile = !loads_.count(load);
  if (isAnswer(values) || (load != load_.name && !isFile)) return;
  auto request = as<NSDictionary>(values["request"]);
  auto asked = as<NSMutableURLRequest>(requestFor(textIn(request, "url"))->mutableCopy());
  asked->setHTTPMethod(textIn(request, "method"));
  if (isFile) {
    constexpr auto type = UIWebViewNavigationTypeLinkClicked;
    return mayGo(asked, type) ? allowRequest(values, {type, asked}) : breakOff(values);
  }
  if (!window_->isOpen())  // the first request was created before the window had its headers
    for (auto& hint : *window_->hints())
      asked->setValueForHTTPHeaderField(as<NSString>(hint.value), as<NSString>(hint.key));
  // The browser doesn't report that a form has opened a window, so its request method tells.
  if (load_.type == UIWebViewNavigationTypeLinkClicked && textIn(request, "method") == "POST")
    load_.type = UIWebViewNavigationTypeFormSubmitted;
  auto url = asked->URL();
  if (load_.step) {
    auto step = *std::exchange(load_.step, std::nullopt);
    load_.state = Load::Loading;
    auto meant = step.request->URL();  // the step's headers and body aren't sent to any other site
    if (step.html || siteOf(url) == siteOf(meant)) return allowRequest(values, step);
  }
  auto file = pathOfFile(url);
  bool isStrange = url->isFileURL() && (!file || std::find(files_.begin(), files_.end(), file->utf8()) == files_.end());
  if (isStrange || !mayGo(asked, load_.type)) {
    load_.state = Load::Refused;
    return breakOff(values);
  }
  bool isStarting = std::exchange(load_.state, Load::Loading) == Load::Starting;  // false after a redirect
  if (isStarting) beginLoading();
  allowRequest(values, {load_.type, asked});
}

static Object headerField(const String& name, const String& value) {
  return dictionaryOf({{"name", name}, {"value", value}});
}
void PageLoads::allowRequest(const Dictionary& values, const Step& step) {
  auto answer = as<NSMutableDictionary>(dictionaryOf({{"requestId", values["requestId"]}})->mutableCopy());
  if (step.html) {
    answer->setObjectForKey(box(200), "responseCode");
    answer->setObjectForKey(arrayOf(headerField("Content-Type", "text/html; charset=utf-8")), "responseHeaders");
    answer->setObjectForKey(encodeBase64(step.html->utf8()), "body");
    return window_->sendToBrowser("Fetch.fulfillRequest", answer);
  }
  auto& fields = step.request->headerFields();
  if (fields.begin() != fields.end()) {
    std::vector<Object> all;
    auto usual = as<NSDictionary>(as<NSDictionary>(values["request"])["headers"]);
    for (auto& field : usual)
      if (auto name = as<NSString>(field.key); !step.request->valueForHTTPHeaderField(name))
        all.push_back(headerField(name, as<NSString>(field.value)));
    for (auto& [name, value] : fields) all.push_back(headerField(name, value));
    answer->setObjectForKey(make<NSArray>(std::move(all)), "headers");
  }
  if (auto body = step.request->HTTPBody()) {
    answer->setObjectForKey(step.request->HTTPMethod(), "method");
    answer->setObjectForKey(encodeBase64(body->string()), "postData");
  }
  answer->setObjectForKey(box(true), "interceptResponse");  // the response may be a document, such as a PDF
  window_->sendToBrowser("Fetch.continueRequest", answer);
}

// Addresses that other programs open, including the application's own, are never requested from a server. The load is
// cancelled here, which is no failure. Such an address is only opened if the viewer has asked for it, for example to
// write a mail, and not for a script or a redirect.
void PageLoads::handleForeignAddress(const Dictionary& values) {
  auto address = textIn(as<NSDictionary>(values["request"]), "url");
  if (textIn(values, "type") != "Document" || isOfPage(address)) return;
  auto gesture = as<NSNumber>(values["hasUserGesture"]);
  bool isMeant = gesture && gesture->boolValue() && !values["redirectResponse"];
  if (window_->is(textIn(values, "frameId"))) {
    if (textIn(values, "requestId") == load_.name) load_.state = Load::Refused;
    leaveTo(address, load_.type, isMeant);
  } else if (isMeant) {
    UIApplication::sharedApplication()->openURL(requestFor(address)->URL());
  }
}
void PageLoads::leaveTo(const std::string& address, UIWebViewNavigationType type, bool isMeant) {
  if (isCovered_) return void(wayOut_ = {address, type, isMeant});
  auto request = requestFor(address);
  if (mayGo(request, type) && isMeant) UIApplication::sharedApplication()->openURL(request->URL());
}

void PageLoads::setCovered(bool isCovered) {
  isCovered_ = isCovered;
  if (!isCovered && wayOut_)
    performSelectorWithObjectAfterDelayInModes(this, "leave", nullptr, 0, arrayOf(NSRunLoopCommonModes));
}
void PageLoads::leave() {
  if (auto way = std::exchange(wayOut_, std::nullopt)) leaveTo(way->address, way->type, way->isMeant);
}

// Converts an error to the browser's other spelling: "ConnectionReset" becomes "CONNECTION_RESET".
static std::string inCapitals(const std::string& reason) {
  std::string text;
  for (char each : reason) {
    if (isupper(each) && !text.empty()) text += '_';
    text += char(toupper(each));
  }
  return text;
}
static Ref<NSError> errorOf(std::string_view text) {
  static constexpr std::pair<std::string_view, NSURLErrorCode> codes[] = {
      {"NAME_NOT_RESOLVED", NSURLErrorCannotFindHost},
      {"CONNECTION_RE", NSURLErrorCannotConnectToHost},  // REFUSED or RESET
      {"CONNECTION_FAILED", NSURLErrorCannotConnectToHost},
      {"ADDRESS_UNREACHABLE", NSURLErrorCannotConnectToHost},
      {"CONNECTION_", NSURLErrorNetworkConnectionLost},
      {"TIMED_OUT", NSURLErrorTimedOut},
      {"TOO_MANY_REDIRECTS", NSURLErrorHTTPTooManyRedirects},
      {"INTERNET_DISCONNECTED", NSURLErrorNotConnectedToInternet},
      {"FILE_NOT_FOUND", NSURLErrorFileDoesNotExist},
      {"EMPTY_RESPONSE", NSURLErrorBadServerResponse},
      {"CERT_", NSURLErrorServerCertificateUntrusted},
      {"SSL_", NSURLErrorSecureConnectionFailed}};
  for (auto& [part, code] : codes)
    if (text.find(part) != text.npos) return urlError(code);
  if (text.find("ABORTED") == text.npos) return urlError(NSURLErrorUnknown, std::string(text));
  return WebPagePart::cantBeShown();
}
void PageLoads::fail(const Ref<NSError>& error) {
  if (load_.state == Load::Refused || load_.state == Load::Failed) return;  // the first error is the most exact one
  load_.state = Load::Failed;
  load_.error = error;
}
// If this response continued, the browser would replace the page with an error page of its own.
void PageLoads::handleFailedResponse(const Dictionary& values) {
  bool isLatest = textIn(values, "networkId") == load_.name;
  bool hasPage = window_->hasPage() && !window_->isBlank();
  if (!hasPage || (isLatest && !load_.keepsPage))
    return window_->sendToBrowser("Fetch.continueResponse", dictionaryOf({{"requestId", values["requestId"]}}));
  auto reason = textIn(values, "responseErrorReason");
  bool isForm = textIn(as<NSDictionary>(values["request"]), "method") == "POST";
  if (isLatest && isForm && load_.type == UIWebViewNavigationTypeBackForward)
    fail(urlError(NSURLErrorResourceUnavailable, "The page came from a form, which isn't sent again."));
  else if (isLatest)
    fail(reason == "Failed" ? urlError(NSURLErrorUnknown, "The server sends no page, or can't be trusted.")
                            : errorOf(inCapitals(reason)));
  breakOff(values);
}
void PageLoads::handleFailedLoad(const Dictionary& values) {
  if (textIn(values, "requestId") == load_.name) fail(errorOf(textIn(values, "errorText")));
}
void PageLoads::pageArrives() {
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "giveUp", nullptr);
  unreachable_.clear();
}
void PageLoads::pageGoes(const Ref<NSError>& why) {
  if (why && (isLoading_ || window_->hasPage())) end(why);
}
void PageLoads::handleStoppedLoading(const Dictionary& values) {
  if (!window_->is(textIn(values, "frameId")) || !isLoading_ || sent_) return;
  if (load_.state != Load::Failed) return end(nullptr);
  // A page may cancel one load to start the next, as when a form is sent twice. The page's answer to this script
  // arrives after the event for the next load, so the error is reported only if there was none.
  window_->send("Runtime.evaluate", dictionaryOf({{"expression", "1"}}),
                toldTo(this, [load = load_.name](auto& loads, auto&) {
                  if (loads.load_.name == load && loads.isLoading_ && !loads.sent_ && loads.wish_.address.empty())
                    loads.end(loads.load_.error);
                }));
}
