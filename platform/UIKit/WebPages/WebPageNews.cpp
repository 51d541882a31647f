// What the browser tells of a page.
#include <algorithm>

#include "platform/Foundation/Archives/NSJSONSerialization.h"
#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/Text/Base64.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "platform/UIKit/WebPages/WebPage.h"

void WebPage::hear(const std::string& event, const Dictionary& values) {
  using Hearing = void (WebPage::*)(const Dictionary&);
  static constexpr std::pair<std::string_view, Hearing> hearings[] = {
      {"Page.frameRequestedNavigation", &WebPage::wishes},
      {"Page.frameStartedNavigating", &WebPage::leaves},
      {"Fetch.requestPaused", &WebPage::asks},
      {"Network.requestWillBeSent", &WebPage::leadsElsewhere},
      {"Network.loadingFailed", &WebPage::breaksOff},
      {"Page.frameNavigated", &WebPage::arrives},
      {"Page.frameStoppedLoading", &WebPage::rests},
      {"Page.windowOpen", &WebPage::opensWindow},
      {"Page.screencastFrame", &WebPage::draws},
      {"Runtime.bindingCalled", &WebPage::isTypedIn},
      {"Inspector.targetCrashed", &WebPage::crashes}};
  Ref<WebPage> alive = this;
  if (event.empty()) return browserHasGone();
  for (auto& [name, hearing] : hearings)
    if (name == event) return (this->*hearing)(values);
}

// First the page says why it leaves, then the browser begins with it, then the first request waits to be let through.
void WebPage::wishes(const Dictionary& values) {
  if (textIn(values, "frameId") == window_ && textIn(values, "disposition") == "currentTab")
    wish_ = {textIn(values, "url"), textIn(values, "reason")};
}
static UIWebViewNavigationType typeOf(std::string_view reason) {
  if (reason == "anchorClick") return UIWebViewNavigationTypeLinkClicked;
  if (reason.starts_with("formSubmission")) return UIWebViewNavigationTypeFormSubmitted;
  return reason == "reload" ? UIWebViewNavigationTypeReload : UIWebViewNavigationTypeOther;
}
void WebPage::leaves(const Dictionary& values) {
  if (textIn(values, "frameId") != window_) return;
  auto wish = std::exchange(wish_, {});
  bool isWish = wish.address == textIn(values, "url");
  load_ = textIn(values, "loaderId");
  error_ = nullptr;
  first_.reset();
  if (sent_ && !isWish) first_ = std::exchange(sent_, std::nullopt);
  bool isMove = textIn(values, "navigationType").starts_with("history");
  type_ = first_ ? first_->type : isMove ? UIWebViewNavigationTypeBackForward : typeOf(wish.reason);
}

static std::string siteOf(const Ref<NSURL>& url) {
  auto scheme = url->scheme(), host = url->host();
  return (scheme ? scheme->utf8() : "") + "://" + (host ? host->lowercaseString()->utf8() : "");
}
void WebPage::asks(const Dictionary& values) {
  auto request = as<NSDictionary>(values["request"]);
  auto asked = as<NSMutableURLRequest>(requestFor(textIn(request, "url"))->mutableCopy());
  asked->setHTTPMethod(textIn(request, "method"));
  auto url = asked->URL();
  auto load = textIn(values, "networkId");
  if (first_ && load == load_) {
    auto step = *std::exchange(first_, std::nullopt);
    begun_ = load;
    auto meant = step.request->URL();  // whoever else is asked hears nothing that was meant for that one
    if (step.html || siteOf(url) == siteOf(meant)) return letThrough(values, step);
  }
  bool isStrange = url->isFileURL() && std::find(files_.begin(), files_.end(), url->path()->utf8()) == files_.end();
  if (!isStrange && owner_ && owner_->pageMayGo(asked, type_)) {
    if (std::exchange(begun_, load) != load) beginLoading();  // and not where a server leads on
    return letThrough(values, {type_, asked});
  }
  dropped_ = load;
  if (browser_)
    browser_->send("Fetch.failRequest", dictionaryOf({{"requestId", values["requestId"]}, {"errorReason", "Aborted"}}));
}

static Object headerField(const String& name, const String& value) {
  return dictionaryOf({{"name", name}, {"value", value}});
}
void WebPage::letThrough(const Dictionary& values, const Step& step) {
  if (!browser_) return;
  auto answer = as<NSMutableDictionary>(dictionaryOf({{"requestId", values["requestId"]}})->mutableCopy());
  if (step.html) {
    answer->setObjectForKey(box(200), "responseCode");
    answer->setObjectForKey(arrayOf(headerField("Content-Type", "text/html; charset=utf-8")), "responseHeaders");
    answer->setObjectForKey(encodeBase64(step.html->utf8()), "body");
    return browser_->send("Fetch.fulfillRequest", answer);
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
  browser_->send("Fetch.continueRequest", answer);
}

// Addresses of other programs, such as the application's own, are asked of nobody: the load breaks off here, and hasn't
// failed.
void WebPage::leadsElsewhere(const Dictionary& values) {
  auto address = textIn(as<NSDictionary>(values["request"]), "url");
  if (textIn(values, "type") != "Document" || textIn(values, "frameId") != window_ || isOfPage(address)) return;
  dropped_ = textIn(values, "requestId");
  if (owner_) owner_->pageMayGo(requestFor(address), type_);
}

static Ref<NSError> errorOf(std::string_view text) {
  static constexpr std::pair<std::string_view, NSURLErrorCode> codes[] = {
      {"NAME_NOT_RESOLVED", NSURLErrorCannotFindHost},
      {"CONNECTION_RE", NSURLErrorCannotConnectToHost},  // refused, reset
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
  Ref<NSError> error;  // a download, say
  auto said = text.find("ABORTED") != text.npos ? "What the server sends can't be shown." : std::string(text);
  NSError::report(&error, NSURLErrorDomain, NSURLErrorUnknown, said);
  return error;
}
void WebPage::breaksOff(const Dictionary& values) {
  auto load = textIn(values, "requestId");
  if (load == load_ && load != dropped_) error_ = errorOf(textIn(values, "errorText"));
}
void WebPage::arrives(const Dictionary& values) {
  if (textIn(as<NSDictionary>(values["frame"]), "id") != window_) return;
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "giveUp", nullptr);
  hasPage_ = true;
  leavesField();
  if (std::exchange(isLooking_, false)) showLook();  // at a page that has gone: nothing comes of it
  lookLater(true);
}
void WebPage::rests(const Dictionary& values) {
  if (textIn(values, "frameId") != window_ || !isLoading_ || sent_) return;
  if (!error_) return end(nullptr);
  // A page that gives up one load for the next, as when a form is sent twice, has said so before it answers.
  Weak<WebPage> weak = this;
  browser_->send("Runtime.evaluate", dictionaryOf({{"expression", "1"}}), session_, [weak, load = load_](auto&) {
    auto page = weak.get();
    if (page && page->load_ == load && page->isLoading_ && !page->sent_ && page->wish_.address.empty())
      page->end(std::exchange(page->error_, nullptr));
  });
}
void WebPage::crashes(const Dictionary&) {
  hasPage_ = isStuck_ = isFeeling_ = false;
  touches_.clear();  // it answers none
  leavesField();
  Ref<NSError> error;
  NSError::report(&error, NSURLErrorDomain, NSURLErrorUnknown, "The page has broken down.");
  end(error);
}

// What the user wants to see in a new window shows in this one.
void WebPage::opensWindow(const Dictionary& values) {
  auto isWanted = as<NSNumber>(values["userGesture"]);
  if (isWanted && isWanted->boolValue() && isOfPage(textIn(values, "url")))
    send("Runtime.evaluate",
         dictionaryOf({{"expression", "location.href=" + NSJSONSerialization::quoted(textIn(values, "url"))}}));
}
