#include "platform/UIKit/WebPages/PageLoads.h"

#include <algorithm>

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Runtime/Values/Values.h"
#include "platform/UIKit/Application/UIApplication.h"

IMPLEMENT(PageLoads)

// ---- history

int64_t PageLoads::destinationEntry() const {
  if (scheduled_) return scheduled_->entry;
  if (sent_) return sent_->entry;
  return isLoading_ ? load_.entry : 0;
}
// While the page of another history entry is loading, that entry counts as the current one. Entries that have failed
// are left out, so that the viewer gets past them. For example, the browser has no copy of a page that came from a
// form.
PageLoads::History PageLoads::historyWithoutFailedPages() const {
  constexpr double timeout = 1;
  auto history = window_->history(timeout);
  if (!history) return {};
  History reachable;
  auto destination = destinationEntry();
  for (size_t i = 0; i < history->entries.size(); ++i) {
    auto& entry = history->entries[i];
    bool isCurrent = destination ? entry.id == destination : int64_t(i) == history->current;
    if (!isCurrent && unreachable_.count(entry.id)) continue;
    if (isCurrent) reachable.current = int64_t(reachable.entries.size());
    reachable.entries.push_back(entry);
  }
  return reachable;
}
static bool hasEntry(const BrowserWindow::History& history, int64_t index) {
  if (index < 0 || index >= int64_t(history.entries.size())) return false;
  return index > 0 || history.entries[0].url != "about:blank";  // each window starts with this page
}
bool PageLoads::canMoveInHistory(int64_t steps) const {
  auto history = historyWithoutFailedPages();
  return hasEntry(history, history.current + steps);
}
void PageLoads::moveInHistory(int64_t steps) {
  auto history = historyWithoutFailedPages();
  if (!hasEntry(history, history.current + steps)) return;
  auto& entry = history.entries[size_t(history.current + steps)];
  scheduleLoad({UIWebViewNavigationTypeBackForward, requestFor(entry.url), entry.url, nullptr, entry.id});
}
void PageLoads::reload() {
  auto history = historyWithoutFailedPages();
  if (hasEntry(history, history.current))
    scheduleLoad({UIWebViewNavigationTypeReload, requestFor(history.entries[size_t(history.current)].url)});
  else if (latestRequest_)  // the browser has ended, and its history with it
    load(latestRequest_);
}

// ---- loads that the application requests

Ref<NSURLRequest> PageLoads::requestFor(const std::string& url) {
  return make<NSURLRequest>(NSURL::URLWithString(addMissingEscapes(url)));
}
static std::string stringOf(const Ref<NSURL>& url) { return url ? url->absoluteString()->utf8() : ""; }

void PageLoads::load(const Ref<NSURLRequest>& request) {
  latestRequest_ = as<NSURLRequest>(request->copy());  // the caller may change its request later
  scheduleLoad({UIWebViewNavigationTypeOther, latestRequest_, stringOf(latestRequest_->URL())});
}
void PageLoads::load(const String& html, const Ref<NSURL>& url) {
  auto baseURL = url ? url : NSURL::URLWithString("http://localhost/");  // no request is sent to this address
  scheduleLoad({UIWebViewNavigationTypeOther, make<NSURLRequest>(baseURL), stringOf(baseURL), html ? html : ""});
}
void PageLoads::expectLink(const std::string& url) { pageNavigation_ = {url, UIWebViewNavigationTypeLinkClicked}; }
void PageLoads::showDocument(const std::string& html, const std::string& url) {
  scheduled_ = {UIWebViewNavigationTypeOther, requestFor(url), url, html};
  scheduled_->isAllowed = true;
  startScheduledLoad();
}

void PageLoads::scheduleLoad(RequestedLoad load) {
  scheduled_ = std::move(load);
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "startScheduledLoad", nullptr);
  performSelectorWithObjectAfterDelayInModes(this, "startScheduledLoad", nullptr, 0, arrayOf(NSRunLoopCommonModes));
}
bool PageLoads::mayLoad(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) const {
  auto owner = owner_.get();
  return owner && owner->pageShouldLoad(request, type);
}
// Returns the path of a local file, or null for other addresses and for paths that aren't valid text.
static String pathOfFile(const Ref<NSURL>& url) { return url->isFileURL() ? url->path() : nullptr; }

void PageLoads::startScheduledLoad() {
  if (!scheduled_) return;
  auto load = *std::exchange(scheduled_, std::nullopt);
  if (!load.isAllowed && !mayLoad(load.request, load.type)) return;
  reportLoadStart();
  auto url = stringOf(load.request->URL());
  if (!isPageURL(url)) return reportLoadEnd(urlError(url.empty() ? NSURLErrorBadURL : NSURLErrorUnsupportedURL));
  if (auto file = pathOfFile(load.request->URL())) files_.push_back(file->utf8());
  performSelectorWithObjectAfterDelayInModes(this, "endAfterTimeout", nullptr, load.request->timeoutInterval(),
                                             arrayOf(NSRunLoopCommonModes));
  window_->stopScripts();
  sent_ = std::move(load);
  ++sentCount_;
  if (window_->isOpen()) return sendLoadToBrowser();
  if (!window_->isOpeningOrOpen()) window_->open();
}
void PageLoads::windowDidOpen() {
  if (sent_) sendLoadToBrowser();
}
void PageLoads::sendLoadToBrowser() {
  auto onRefusal = ifAlive(this, [count = sentCount_](auto& loads) {
    if (loads.sent_ && loads.sentCount_ == count) loads.reportLoadEnd(urlError(NSURLErrorBadURL));
  });
  if (sent_->type == UIWebViewNavigationTypeReload) return window_->reload(onRefusal);
  if (sent_->type == UIWebViewNavigationTypeBackForward)
    return window_->navigateToHistoryEntry(sent_->entry, onRefusal);
  window_->navigateTo(sent_->url, onRefusal);
}
void PageLoads::endAfterTimeout() {
  if (!isLoading_) return;
  window_->stopLoading();
  reportLoadEnd(urlError(NSURLErrorTimedOut));
}

void PageLoads::reportLoadStart() {
  isLoading_ = true;
  if (auto owner = owner_.get()) owner->pageDidStartLoad();
}
void PageLoads::reportLoadEnd(const Ref<NSError>& error) {
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "endAfterTimeout", nullptr);
  if (error) unreachable_.insert(sent_ ? sent_->entry : load_.entry);
  isLoading_ = false;
  sent_.reset();
  if (auto owner = owner_.get()) owner->pageDidEndLoad(error);
}

// ---- loads in the browser

void PageLoads::pageDidRequestNavigation(const PageNavigation& navigation) {
  if (navigation.replacesPage) pageNavigation_ = navigation;
}
void PageLoads::navigationDidStart(const StartedNavigation& navigation) {
  if (!navigation.isMainFrame) {
    // Going back may change just a frame inside the page, such as an embedded payment form. The page itself isn't
    // loaded again, so no other event would end this load.
    if (navigation.isHistoryStep && sent_ && sent_->entry) reportLoadEnd(nullptr);
    return;
  }
  auto requested = std::exchange(pageNavigation_, {});
  bool isRequestedByPage = requested.url == navigation.url;
  delayedURL_.reset();
  load_ = {};
  load_.id = navigation.load;
  loadIDs_.insert(load_.id);
  load_.type = navigation.isHistoryStep ? UIWebViewNavigationTypeBackForward : requested.type;
  if (!sent_ || isRequestedByPage) return;
  load_.requested = std::exchange(sent_, std::nullopt);
  load_.type = load_.requested->type;
  load_.entry = load_.requested->entry;
  load_.isWanted = true;
  load_.keepsPage = load_.type != UIWebViewNavigationTypeOther;
}

static std::string siteOf(const Ref<NSURL>& url) {
  auto scheme = url->scheme(), host = url->host();
  return (scheme ? scheme->utf8() : "") + "://" + (host ? host->lowercaseString()->utf8() : "");
}
static Ref<NSError> repeatedFormError() {
  return urlError(NSURLErrorResourceUnavailable, "The page came from a form, which isn't sent again.");
}
void PageLoads::requestDidPause(const PausedRequest& paused) {
  bool isDownload = !loadIDs_.count(paused.load);
  if (paused.load != load_.id && !isDownload) return;  // another load has replaced this one
  auto request = as<NSMutableURLRequest>(requestFor(paused.url)->mutableCopy());
  request->setHTTPMethod(paused.method);
  if (isDownload) {
    constexpr auto type = UIWebViewNavigationTypeLinkClicked;
    return mayLoad(request, type) ? continueRequest(paused, {type, request}) : window_->cancelRequest(paused);
  }
  if (!window_->isOpen())  // the first request was created before the window had its client hints
    for (auto& [name, value] : window_->clientHints()) request->setValueForHTTPHeaderField(value, String(name));
  // The browser doesn't report that a form has opened a window, so its request method tells.
  if (load_.type == UIWebViewNavigationTypeLinkClicked && paused.method == "POST")
    load_.type = UIWebViewNavigationTypeFormSubmitted;
  auto url = request->URL();
  if (load_.requested) {
    auto requested = *std::exchange(load_.requested, std::nullopt);
    if (requested.type == UIWebViewNavigationTypeReload && paused.method == "POST") {  // it might repeat a payment
      setLoadError(repeatedFormError());
      return window_->cancelRequest(paused);
    }
    load_.state = Load::Loading;
    // The header fields and the body that the application has set aren't sent to any other site.
    if (requested.html || siteOf(url) == siteOf(requested.request->URL())) return continueRequest(paused, requested);
  }
  auto file = pathOfFile(url);
  bool isForbiddenFile =
      url->isFileURL() && (!file || std::find(files_.begin(), files_.end(), file->utf8()) == files_.end());
  if (isForbiddenFile || !mayLoad(request, load_.type)) {
    load_.state = Load::Refused;
    return window_->cancelRequest(paused);
  }
  load_.isForm |= paused.method == "POST";
  bool isStarting = std::exchange(load_.state, Load::Loading) == Load::Starting;  // false after a redirect
  if (isStarting) reportLoadStart();
  continueRequest(paused, {load_.type, request});
}
void PageLoads::continueRequest(const PausedRequest& paused, const RequestedLoad& load) {
  load.html ? window_->answerRequest(paused, load.html->utf8()) : window_->continueRequest(paused, load.request);
}

// Until the browser has paused the first request of a form, its method isn't known, so each form counts.
bool PageLoads::isSendingForm() const {
  constexpr auto form = UIWebViewNavigationTypeFormSubmitted;
  bool isStarting = pageNavigation_.type == form || (load_.type == form && load_.state == Load::Starting);
  return (isStarting && window_->isReplacingPage()) || (load_.isForm && load_.state == Load::Loading);
}

void PageLoads::setLoadError(const Ref<NSError>& error) {
  if (load_.state == Load::Refused || load_.state == Load::Failed) return;  // the first error is the most exact one
  load_.state = Load::Failed;
  load_.error = error;
}
void PageLoads::responseDidPause(const PausedResponse& response) {
  constexpr int64_t noContent = 204;
  if (response.error) return handleFailedResponse(response);
  if (response.status == noContent && response.load == load_.id) load_.state = Load::Refused;
}
// Cancels the response if the viewer keeps the previous page. If the response continued, the browser would replace that
// page with an error page of its own.
void PageLoads::handleFailedResponse(const PausedResponse& response) {
  bool isLatest = response.load == load_.id;
  bool hasPage = window_->hasPage() && !window_->isBlank();
  if (!hasPage || (isLatest && !load_.keepsPage)) return window_->continueResponse(response);
  bool isRepeatedForm = response.method == "POST" && load_.type == UIWebViewNavigationTypeBackForward;
  if (isLatest) setLoadError(isRepeatedForm ? repeatedFormError() : response.error);
  window_->cancelRequest(response);
}
void PageLoads::requestDidFail(const std::string& id, const Ref<NSError>& error) {
  if (id == load_.id) setLoadError(error);
}
void PageLoads::frameDidStopLoading(bool isMainFrame) {
  if (!isMainFrame || !isLoading_ || sent_) return;
  if (load_.state != Load::Failed) return reportLoadEnd(nullptr);
  // A page may cancel one load to start the next, as when a form is sent twice. The page responds after the event for
  // the next load, so the error is reported only if there was none.
  window_->waitForPage(ifAlive(this, [id = load_.id](auto& loads) {
    if (loads.load_.id == id && loads.isLoading_ && !loads.sent_ && loads.pageNavigation_.url.empty())
      loads.reportLoadEnd(loads.load_.error);
  }));
}
void PageLoads::pageDidChange() {
  load_.isForm = false;
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "endAfterTimeout", nullptr);
  unreachable_.clear();
}
void PageLoads::pageDidEnd(const Ref<NSError>& error) {
  if (error && (isLoading_ || window_->hasPage())) reportLoadEnd(error);
}

// ---- addresses that other programs open

bool PageLoads::isPageURL(const std::string& url) {
  static constexpr std::string_view schemes[] = {
      "http:", "https:", "file:", "about:", "data:", "blob:", "chrome-error:"};
  return std::any_of(std::begin(schemes), std::end(schemes), [&](auto scheme) { return url.starts_with(scheme); });
}
// Other addresses, including the application's own, are never requested from a server. The browser cancels the load,
// which is no failure. They are only opened if the viewer has asked for it, for example to write a mail, and not for a
// script or a redirect.
void PageLoads::requestWillBeSent(const SentRequest& request) {
  if (request.id == load_.id && request.hasUserGesture) load_.isWanted = true;
  if (!request.isDocument || isPageURL(request.url)) return;
  bool isMeant = request.hasUserGesture && !request.isRedirect;
  if (request.isMainFrame) {
    if (request.id == load_.id) load_.state = Load::Refused;
    openInOtherProgram(request.url, load_.type, isMeant);
  } else if (isMeant && frameURLInput_ != window_->inputCount()) {
    // Otherwise a page could open hundreds of mails with one tap, since the browser counts the tap for each new frame.
    bool hasOpened = UIApplication::sharedApplication()->openURL(requestFor(request.url)->URL());
    if (hasOpened) frameURLInput_ = window_->inputCount();
  }
}
void PageLoads::openInOtherProgram(const std::string& url, UIWebViewNavigationType type, bool isMeant) {
  if (isCovered_) return void(delayedURL_ = {url, type, isMeant});
  auto request = requestFor(url);
  if (mayLoad(request, type) && isMeant) UIApplication::sharedApplication()->openURL(request->URL());
}
void PageLoads::setCovered(bool isCovered) {
  isCovered_ = isCovered;
  if (!isCovered && delayedURL_)
    performSelectorWithObjectAfterDelayInModes(this, "openDelayedURL", nullptr, 0, arrayOf(NSRunLoopCommonModes));
}
void PageLoads::openDelayedURL() {
  if (auto delayed = std::exchange(delayedURL_, std::nullopt))
    openInOtherProgram(delayed->url, delayed->type, delayed->isMeant);
}
