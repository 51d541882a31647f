// Shows web pages, and films that stand alone at their address. The contentScaleFactor that it has at its first load
// holds for all its pictures. What a page tells and asks comes as an alert, for whose answer it waits.
#pragma once
#include "platform/UIKit/Bars/UINavigationBar.h"
#include "platform/UIKit/Controls/UIControl.h"
#include "platform/UIKit/WebPages/FrontPage.h"

class UIWebView;

class UIWebViewDelegate {
 public:
  using WebView = const Ref<UIWebView>&;
  // Before each load, and again wherever a server leads on. Where it leads to another program, such as this one,
  // nothing is loaded whatever the answer.
  virtual bool webViewShouldStartLoadWithRequestNavigationType(WebView, const Ref<NSURLRequest>&,
                                                               UIWebViewNavigationType) {
    return true;
  }
  virtual bool answersWebViewShouldStartLoad() const { return false; }  // for who passes the question on
  // Each start has one end, unless another load takes its place.
  virtual void webViewDidStartLoad(WebView) {}
  virtual void webViewDidFinishLoad(WebView) {}
  virtual void webViewDidFailLoadWithError(WebView, const Ref<NSError>&) {}
  // A server refuses a film within the page, or the rest of one, with that status. The browser may go on asking for
  // half a minute before the page hears of it.
  virtual void webViewIsRefusedFilmWithStatus(WebView, int64_t) {}

 protected:
  ~UIWebViewDelegate() = default;
};

// New windows and documents show in front of the page that has led to them, which stays as it is, below a bar with the
// way back. Whatever is said to the view and asked of it is meant for the page in front, and its delegate hears how
// that one loads. Places in the view are those on that page.
class UIWebView : public PageView, public UINavigationBarDelegate {
  OBJECT(UIWebView, PageView)
  PROPERTY(Weak<UIWebViewDelegate>, delegate, setDelegate)

  // Loads begin on the next turn of the run loop, and leave no other page in front. The fields of a request go to its
  // server alone, not to where that leads. Only what is loaded here may be a file, never what a page has a link to.
  void loadRequest(const Ref<NSURLRequest>& request);
  void loadHTMLStringBaseURL(const String& html, const Ref<NSURL>& baseURL);  // as if it stood there
  void reload();
  void goBack();  // from the first page in front, to the one behind it
  void goForward();
  READONLY(bool, canGoBack)
  READONLY(bool, canGoForward)
  READONLY(bool, loading)

  // Answers what the script results in, as a text; an empty one where it fails, or has to be stopped after a while, or
  // where the page waits for the viewer.
  String stringByEvaluatingJavaScriptFromString(const String& script);
  // Evaluates the script without waiting for a busy page. Then `completion` is called on the main thread with the same
  // result.
  void evaluateJavaScriptCompletion(const String& script, std::function<void(const String& result)> completion);

  void touchShield();
  OPERATION("touchShield", touchShield)

  bool becomeFirstResponder() override;
  void layoutSubviews() override;
  bool navigationBarShouldPopItem(Bar, Item) override;

  // For the pages in front.
  bool pageMayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) override;
  Ref<WebPage> pageOpens() override;
  void show(const Ref<FrontPage>& page);
  void close(const Ref<FrontPage>& page, const Ref<NSError>& why = nullptr);
  void begins(PageView& page);
  void ends(PageView& page, const Ref<NSError>& error);

 private:
  void pageBegins() override { begins(*this); }
  void pageEnds(const Ref<NSError>& error) override { ends(*this, error); }
  void pageIsRefusedFilm(int64_t status) override;
  PageView& front() const;
  void closeFrontPages();
  void updateBar();
  void updateShield();
  void notifyLoadStart();
  void notifyLoadEnd(const Ref<NSError>& error);

  std::vector<Ref<FrontPage>> others_;  // the one in front comes last, those that have yet to show themselves first
  Ref<UINavigationBar> bar_;            // while there are any
  Ref<UIControl> shield_;               // over the page in front, while another one is about to show
  double shieldedSince_ = 0;
  bool isToldToLoad_ = false;  // the delegate
};
