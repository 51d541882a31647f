#include "framework/Classes/UI/Public/Controllers/QWWebViewController.h"

#include "platform/Foundation/NSNotificationCenter.h"
#include "platform/Foundation/Web/WebAddress.h"
#include "platform/Runtime/KeepAlive.h"

IMPLEMENT(QWWebViewController)

void QWWebViewController::init(const Ref<NSURL>& url, const QWWebViewDidFinishLoadingBlock& block) {
  super::init();
  setURL(url);
  setWebViewDidFinishLoadingBlock(block);
}
void QWWebViewController::dealloc() {
  if (auto view = webView()) view->setDelegate(nullptr);
  super::dealloc();
}

// ---- loading

void QWWebViewController::loadURL(const Ref<NSURL>& url) {
  setURL(url);
  loadCurrentURL();
}
bool QWWebViewController::loadCurrentURL() {
  if (!URL() || !webView()) return false;
  webView()->loadRequest(make<NSURLRequest>(URL()));
  return true;
}
Ref<NSURL> QWWebViewController::currentURL() const {
  auto address = webView() ? webView()->stringByEvaluatingJavaScriptFromString("window.location.href") : nullptr;
  // Escapes characters that aren't allowed in URLs, as browsers do.
  return address ? NSURL::URLWithString(addMissingEscapes(address)) : nullptr;
}

Ref<NetworkReachability> QWWebViewController::reachability() {
  static auto& monitor = *new Ref<NetworkReachability>([] {
    auto newMonitor = NetworkReachability::reachabilityForInternetConnection();
    newMonitor->startNotifier();
    return newMonitor;
  }());
  return monitor;
}
void QWWebViewController::reachabilityChanged(const Object&) {
  if (reachability()->currentReachabilityStatus() != NotReachable) loadCurrentURL();
}

// ---- view events

void QWWebViewController::loadView() {
  super::loadView();
  auto page = make<UIWebView>(view()->frame());
  page->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
  page->setScalesPageToFit(true);
  page->setDelegate(this);
  setWebView(page);
  setView(page);
}
void QWWebViewController::viewDidLoad() {
  super::viewDidLoad();
  loadCurrentURL();
}
void QWWebViewController::viewWillAppear(bool animated) {
  super::viewWillAppear(animated);
  NSNotificationCenter::defaultCenter()->addObserverSelectorNameObject(
      this, "reachabilityChanged:", kNetworkReachabilityChangedNotification, nullptr);
}
void QWWebViewController::viewWillDisappear(bool animated) {
  super::viewWillDisappear(animated);
  NSNotificationCenter::defaultCenter()->removeObserverNameObject(this, kNetworkReachabilityChangedNotification,
                                                                  nullptr);
}

// ---- calls from the web view

bool QWWebViewController::webViewShouldStartLoadWithRequestNavigationType(WebView, const Ref<NSURLRequest>& request,
                                                                          UIWebViewNavigationType type) {
  auto observer = delegate();
  if (observer && observer->answersWebViewShouldStartLoad())
    return observer->webViewShouldStartLoadWithRequestNavigationType(webView(), request, type);
  return type != UIWebViewNavigationTypeReload || !equal(request->URL(), NSURL::URLWithString("about:blank"));
}
void QWWebViewController::webViewDidStartLoad(WebView) {
  if (auto observer = delegate()) observer->webViewDidStartLoad(webView());
}
void QWWebViewController::webViewDidFinishLoad(WebView) {
  KeepAlive alive(this);
  auto height = webView()->stringByEvaluatingJavaScriptFromString("document.body.offsetHeight")->floatValue();
  if (height > 0) setContentSizeForViewInPopover({contentSizeForViewInPopover().width, height});
  if (auto block = webViewDidFinishLoadingBlock()) block(webView(), nullptr);
  if (auto observer = delegate()) observer->webViewDidFinishLoad(webView());
}
void QWWebViewController::webViewDidFailLoadWithError(WebView, const Ref<NSError>& error) {
  KeepAlive alive(this);
  if (auto block = webViewDidFinishLoadingBlock()) block(webView(), error);
  if (auto observer = delegate()) observer->webViewDidFailLoadWithError(webView(), error);
}
