// For tests that show web pages: a screen, a local server, and a delegate that records the calls of a web view.
#pragma once
#include "catalogue/Catalogue.h"
#include "platform/Foundation/Web/WebTransfer.h"
#include "platform/UIKit/WebPages/Browser.h"
#include "platform/UIKit/WebPages/UIWebView.h"
#include "tests/Finger.h"
#include "tests/Web.h"

class PageWatcher : public NSObject, public UIWebViewDelegate {
  OBJECT(PageWatcher, NSObject)
  bool webViewShouldStartLoadWithRequestNavigationType(WebView, const Ref<NSURLRequest>& request,
                                                       UIWebViewNavigationType type) override {
    auto url = request->URL();
    auto isWebAddress = url->scheme()->hasPrefix("http");
    told.push_back(std::to_string(type) + " " + (isWebAddress ? url->path() : url->absoluteString())->utf8());
    return url->path()->utf8() != refused;
  }
  bool answersWebViewShouldStartLoad() const override { return decides; }
  void webViewDidStartLoad(WebView) override { told.push_back("starts"); }
  void webViewDidFinishLoad(WebView) override { told.push_back("finishes"); }
  void webViewDidFailLoadWithError(WebView, const Ref<NSError>& failure) override {
    told.push_back("fails: " + failure->localizedDescription()->utf8());
    error = failure;
  }
  bool has(const std::string& what) const { return std::find(told.begin(), told.end(), what) != told.end(); }

  std::vector<std::string> told;
  std::string refused;
  bool decides = false;
  Ref<NSError> error;
};

// Returns a handler that responds with this HTML.
inline HTTPServer::Handler page(const std::string& html) {
  return [html](auto& exchange) { exchange.answer(200, html, "Content-Type: text/html; charset=utf-8\r\n"); };
}

class WebPageTests : public testing::Test, protected WebServer, protected Screen {
 protected:
  // All tests share one browser, because starting it takes a moment.
  WebPageTests() {
    WebTransfer::trustAuthorities(Catalogue::authority());
    static std::shared_ptr<Browser> sharedBrowser;
    sharedBrowser = Browser::running();
  }
};
