// Shows web pages, and films that stand alone at their address. The contentScaleFactor that it has at its first load
// holds for all its pictures. What a page tells and asks comes as an alert, for whose answer it waits.
#pragma once
#include "platform/UIKit/Gestures/UITouch.h"
#include "platform/UIKit/Text/TypedText.h"
#include "platform/UIKit/Views/UIView.h"
#include "platform/UIKit/WebPages/WebPage.h"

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

 protected:
  ~UIWebViewDelegate() = default;
};

class UIWebView : public UIView, public TypedText, public WebPageOwner {
  OBJECT(UIWebView, UIView)
  void init(CGRect frame) override;
  PROPERTY(Weak<UIWebViewDelegate>, delegate, setDelegate)

  // Loads begin on the next turn of the run loop. The fields of a request go to its server alone, not to where that
  // leads. Only what is loaded here may be a file, never what a page has a link to.
  void loadRequest(const Ref<NSURLRequest>& request);
  void loadHTMLStringBaseURL(const String& html, const Ref<NSURL>& baseURL);  // as if it stood there
  void reload();
  void goBack();
  void goForward();
  READONLY(bool, canGoBack)
  READONLY(bool, canGoForward)
  READONLY(bool, loading)

  // Answers what the script results in, as a text; an empty one where it fails, or has to be stopped after a while, or
  // where the page waits for the viewer.
  String stringByEvaluatingJavaScriptFromString(const String& script);
  PROPERTY(bool, scalesPageToFit, setScalesPageToFit)  // pages that don't know small screens are shown smaller

  // What is typed goes to the page.
  bool canBecomeFirstResponder() const override { return true; }
  void didBecomeFirstResponder() override { pageIsTypedIn(); }
  void didResignFirstResponder() override;
  bool hasText() const override { return true; }
  void insertText(const String& text) override;
  void deleteBackward() override;
  void pressKey(const KeyInput& key) override;

  // That of the page's field, whose caret nobody knows: the field itself stands for it.
  bool takesText() const override { return page_->fields()->current() && !page_->questions()->areOpen(); }
  int64_t fieldNumber() const override { return page_->input()->fieldNumber(); }
  const KeyboardTraits& traits() const override;
  CGRect frameOnScreen() const override;
  CGRect caretOnScreen() const override { return frameOnScreen(); }
  void compose(const String& text, NSRange selection) override { page_->input()->compose(text, selection); }
  bool isComposing() const override { return page_->input()->isComposing(); }
  void keepComposed() override { page_->input()->keepComposed(); }

  void touchesBeganWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesMovedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesEndedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesCancelledWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  bool turnWheel(CGPoint way) override;

  void layoutSubviews() override;
  void didMoveToWindow() override;

 protected:
  void dealloc() override;
  void showChange() override;

 private:
  bool pageMayGo(const Ref<NSURLRequest>& request, UIWebViewNavigationType type) override;
  void pageBegins() override;
  void pageEnds(const Ref<NSError>& error) override;
  void pageShows(const CGImageRef& picture) override;
  void pageIsTypedIn() override;
  Ref<UIView> viewOfPage() override { return this; }
  void fitPage();
  void tellPage(const char* kind, const Ref<UIEvent>& event);
  int64_t numberOf(const Ref<UITouch>& touch);

  Ref<WebPage> page_;
  std::vector<Weak<UITouch>> fingers_;  // by the numbers that the page knows
};
