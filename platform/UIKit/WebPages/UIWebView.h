// Shows web pages. It can also load the URL of a film file directly, without a page around the film. The
// contentScaleFactor must be set before the first load. A page's `alert` and `confirm` dialogs are shown as alert
// views, and the page waits for the answer.
#pragma once
#include "platform/UIKit/Bars/UINavigationBar.h"
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/WebPages/FrontPage.h"

class UIWebView;

class UIWebViewDelegate {
 public:
  using WebView = const Ref<UIWebView>&;
  // Called before each load, and again for each redirect. Addresses that belong to another program, or to this
  // application, are never loaded, whatever this returns.
  virtual bool webViewShouldStartLoadWithRequestNavigationType(WebView, const Ref<NSURLRequest>&,
                                                               UIWebViewNavigationType) {
    return true;
  }
  virtual bool answersWebViewShouldStartLoad() const {
    return false;
  }  // for delegates that forward the call above to another one
  // Each start is followed by one end, unless another load replaces this one. If a page crashes later, that is reported
  // as a failure without a start.
  virtual void webViewDidStartLoad(WebView) {}
  virtual void webViewDidFinishLoad(WebView) {}
  virtual void webViewDidFailLoadWithError(WebView, const Ref<NSError>&) {}
  // Called when a server refuses a film within the page, or the rest of one, with this status. The browser may retry
  // for half a minute before the page itself is notified.
  virtual void webViewIsRefusedFilmWithStatus(WebView, int64_t) {}

 protected:
  ~UIWebViewDelegate() = default;
};

// New windows and documents are shown in front of the page that has opened them, below a bar with a back button. That
// page stays as it is. All operations of the view apply to the page in front, and the delegate is notified of that
// page's loads. Positions in the view are relative to that page.
class UIWebView : public PageView, public FrontPageContainer, public UINavigationBarDelegate {
  OBJECT(UIWebView, PageView)
  PROPERTY(Weak<UIWebViewDelegate>, delegate, setDelegate)

  // Loads start on the next pass of the run loop. The first two functions also close all pages in front. The request's
  // header fields are sent to its own server only, not to redirects. Local files can be loaded here, but not by a link
  // in a page.
  void loadRequest(const Ref<NSURLRequest>& request);
  void loadHTMLStringBaseURL(const String& html, const Ref<NSURL>& baseURL);  // the page sees `baseURL` as its address
  void reload();
  void goBack() override;  // on the first page of a window in front, returns to the page behind
  void goForward();
  READONLY(bool, canGoBack)
  READONLY(bool, canGoForward)
  READONLY(bool, loading)

  // Returns the script's result as a string. Returns an empty string if the script fails, takes too long and is
  // stopped, or if the page waits for the viewer to answer a dialog.
  String stringByEvaluatingJavaScriptFromString(const String& script);
  // Evaluates the script without waiting for a busy page. `completion` is called on the main thread with the result.
  void evaluateJavaScriptCompletion(const String& script, std::function<void(const String& result)> completion);

  void removeStuckShield();
  OPERATION("removeStuckShield", removeStuckShield)

  bool becomeFirstResponder() override;
  void layoutSubviews() override;
  bool navigationBarShouldPopItem(Bar, Item) override;

  bool pageShouldLoad(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) override;
  Ref<WebPage> openFrontPage() override;
  void showFrontPage(const Ref<FrontPage>& page) override;
  void closeFrontPage(const Ref<FrontPage>& page, const Ref<NSError>& error = nullptr) override;
  void loadDidStart(PageView& page) override;
  void loadDidEnd(PageView& page, const Ref<NSError>& error) override;

 private:
  void pageDidStartLoad() override { loadDidStart(*this); }
  void pageDidEndLoad(const Ref<NSError>& error) override { loadDidEnd(*this, error); }
  void serverDidRefuseFilm(int64_t status) override;
  PageView& visiblePage() const;
  void closeFrontPages();
  void updateBar();
  void updateShield();
  void notifyLoadStart();
  void notifyLoadEnd(const Ref<NSError>& error);

  std::vector<Ref<FrontPage>> frontPages_;  // the visible one is last, those that aren't visible yet come first
  Ref<UINavigationBar> bar_;                // exists while a page is in front
  Ref<UIControl> shield_;                   // covers the page while another one is opening, so that it gets no touches
  double shieldTime_ = 0;                   // when the shield was added
  bool hasNotifiedStart_ = false;           // whether the delegate was notified of a start without an end
};
